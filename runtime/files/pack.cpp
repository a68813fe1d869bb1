#include "files/pack.h"

#include "files/content.h"
#include "files/file.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <vector>

static constexpr const char* MARK = "WPACK 1\n";
static constexpr long long LARGEST = 1LL << 32;

static bool copy_part(std::FILE* from, std::FILE* to, long long bytes)
{
    std::vector<char> buffer(1 << 16);
    while (bytes > 0) {
        const std::size_t part = std::size_t(bytes < (long long)buffer.size() ? bytes : (long long)buffer.size());
        if (std::fread(buffer.data(), 1, part, from) != part || std::fwrite(buffer.data(), 1, part, to) != part)
            return false;
        bytes -= (long long)part;
    }
    return true;
}

static bool unpack_from(std::FILE* pack, const std::string& folder)
{
    char line[1024];
    if (!std::fgets(line, sizeof line, pack) || std::strcmp(line, MARK) != 0)
        return false;
    bool has_files = false;
    while (std::fgets(line, sizeof line, pack)) {
        char* end = nullptr;
        const long long length = std::strtoll(line, &end, 10);
        const std::size_t size = std::strlen(line);
        if (end == line || *end != ' ' || length < 0 || length > LARGEST || line[size - 1] != '\n')
            return false;
        const std::string name(end + 1, line + size - 1);
        const std::string path = folder + '/' + name;
        if (!is_content_name(name) || !make_folder(folder_of(path)))
            return false;
        std::FILE* file = std::fopen(path.c_str(), "wb");
        if (!file)
            return false;
        const bool is_copied = copy_part(pack, file, length);
        if (std::fclose(file) != 0 || !is_copied)
            return false;
        has_files = true;
    }
    return has_files;
}

bool unpack(const std::string& pack, const std::string& folder)
{
    std::FILE* file = std::fopen(pack.c_str(), "rb");
    if (!file)
        return false;
    const bool is_done = unpack_from(file, folder);
    std::fclose(file);
    return is_done;
}
