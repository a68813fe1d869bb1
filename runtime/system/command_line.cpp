#include "system/command_line.h"

#include "base/text.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

// What the player says of his screen and device counts on either side of the "--".
static bool is_of_device(std::string_view word)
{
    return word == "--pi" || word == "--touch" || word == "--windowed" || word.starts_with("--resolution=");
}

void CommandLine::read(int count, char** words)
{
    program = count > 0 ? words[0] : "";
    int i = 1;
    for (; i < count && std::string_view(words[i]) != "--"; ++i) {
        std::string_view word = words[i];
        if (word == "--headless")
            headless = true;
        else if (word == "--help" || word == "-h")
            asks_help = true;
        else if (word == "--version")
            asks_version = true;
        else if (word == "--main-pack" && i + 1 < count)
            main_pack = words[++i];
        else if (word == "--scene") // without a name: no scene is called so, and all are listed
            scene = i + 1 < count && std::string_view(words[i + 1]) != "--" ? words[++i] : "?";
        else if (word.starts_with("--scene="))
            scene = word.substr(8);
        else if (word == "--resolution" && i + 1 < count)
            game.push_back("--resolution=" + std::string(words[++i]));
        else if (is_of_device(word))
            game.push_back(words[i]);
        else
            warn("Unbekannter Schalter \"%s\". Schalter des Spiels stehen hinter einem einzelnen \"--\".", word);
    }
    for (++i; i < count; ++i)
        game.push_back(words[i]);
    asks_help |= has("help");
    asks_version |= has("version");
}

const std::string* CommandLine::_find(std::string_view key) const
{
    const std::string* found = nullptr; // the last one counts
    for (const std::string& word : game) {
        std::string_view rest = word;
        rest.remove_prefix(rest.starts_with("--") ? 2 : 0);
        if (rest.starts_with(key) && (rest.size() == key.size() || rest[key.size()] == '='))
            found = &word;
    }
    if (found && std::find(known.begin(), known.end(), *found) == known.end())
        known.push_back(*found);
    return found;
}

std::vector<std::string> CommandLine::unread() const
{
    std::vector<std::string> words;
    for (const std::string& word : game)
        if (word.starts_with("--") && std::find(known.begin(), known.end(), word) == known.end())
            words.push_back(word);
    return words;
}

bool CommandLine::has(std::string_view key) const { return _find(key); }

std::string CommandLine::text(std::string_view key, std::string_view otherwise) const
{
    const std::string* word = _find(key);
    std::size_t equals = word ? word->find('=') : std::string::npos;
    return equals == std::string::npos ? std::string(otherwise) : word->substr(equals + 1);
}

std::vector<std::string> CommandLine::texts(std::string_view key) const
{
    std::vector<std::string> values;
    const std::string start = "--" + std::string(key) + "=";
    for (const std::string& word : game)
        if (word.starts_with(start)) {
            values.push_back(word.substr(start.size()));
            known.push_back(word);
        }
    return values;
}

double CommandLine::number(std::string_view key, double otherwise) const
{
    std::string value = text(key);
    char* end = nullptr;
    double number = std::strtod(value.c_str(), &end);
    return value.empty() || *end || !std::isfinite(number) ? otherwise : number;
}

int CommandLine::whole(std::string_view key, int otherwise) const
{
    double value = number(key, otherwise);
    return value >= -2147483648.0 && value <= 2147483647.0 ? static_cast<int>(value) : otherwise;
}
