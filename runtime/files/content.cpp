#include "files/content.h"

#include "files/file.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>

namespace {

std::string environment(const char* name)
{
    const char* value = std::getenv(name);
    return value ? value : "";
}

// A build folder lies inside the source folder, a packaged program beside or below its content.
std::string find_content()
{
    if (std::string named = environment("WENDELMOOR_CONTENT"); !named.empty())
        return absolute_path(named);
    std::string beside = folder_of(program_path());
    for (std::string folder = beside; folder.size() > 1; folder = folder_of(folder))
        for (const char* place : {"/content", "/share/wendelmoor/content"})
            if (folder_exists(folder + place))
                return folder + place;
    return beside + "/content";
}

// The packaged folder first, what stands in for it later.
std::vector<std::string>& layers()
{
    static std::vector<std::string> folders{find_content()};
    return folders;
}

std::string join(const std::string& folder, std::string_view name) { return folder + '/' + std::string(name); }

} // namespace

bool is_content_name(std::string_view name)
{
    if (name.empty() || name.front() == '/' || name.find('\\') != name.npos || name.find('\0') != name.npos)
        return false;
    for (std::size_t from = 0; from <= name.size();) {
        std::size_t to = std::min(name.find('/', from), name.size());
        if (name.substr(from, to - from) == "..")
            return false;
        from = to + 1;
    }
    return true;
}

std::string content_path(std::string_view name)
{
    if (!is_content_name(name))
        return "";
    for (std::size_t i = layers().size(); i-- > 1;)
        if (std::string path = join(layers()[i], name); file_exists(path))
            return path;
    return join(layers().front(), name);
}

bool has_content(std::string_view name)
{
    std::string path = content_path(name);
    return !path.empty() && file_exists(path);
}

std::string read_content(std::string_view name)
{
    std::string path = content_path(name);
    return path.empty() ? "" : read_file(path);
}

std::vector<std::string> content_files(std::string_view folder, std::string_view ending)
{
    std::vector<std::string> names;
    if (!is_content_name(folder))
        return names;
    for (const std::string& layer : layers())
        for (std::string& name : files_in(join(layer, folder), ending))
            names.push_back(std::move(name));
    std::sort(names.begin(), names.end());
    names.erase(std::unique(names.begin(), names.end()), names.end());
    return names;
}

void replace_content(const std::string& folder) { layers() = {absolute_path(folder)}; }

void add_content_layer(const std::string& folder) { layers().push_back(absolute_path(folder)); }

std::string user_folder()
{
    if (std::string named = environment("WENDELMOOR_HOME"); !named.empty())
        return absolute_path(named);
    if (std::string data = environment("XDG_DATA_HOME"); !data.empty())
        return data + "/wendelmoor";
    std::string home = environment("HOME");
    return (home.empty() ? "/tmp" : home + "/.local/share") + "/wendelmoor";
}

std::string user_path(std::string_view name) { return join(user_folder(), name); }

std::string program_path()
{
    std::error_code problem;
    return std::filesystem::read_symlink("/proc/self/exe", problem).string();
}
