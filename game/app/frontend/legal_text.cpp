#include "game/app/frontend/legal_text.h"

#include "base/letters.h"
#include "gui/rich_text.h"

#include <algorithm>

namespace {

constexpr int SHORT_LINE = 45; // the writer broke it on purpose

bool is_blank(char c) { return c == ' ' || c == '\t'; }
bool is_digit(char c) { return c >= '0' && c <= '9'; }

bool is_rule(std::string_view line)
{
    line = trimmed(line);
    return line.size() >= 5
        && (line.find_first_not_of('=') == std::string_view::npos
            || line.find_first_not_of('-') == std::string_view::npos);
}

// "1. ", "2.3 ", "a) ", "- ", "(c) ", "© "
bool is_item(std::string_view line)
{
    while (!line.empty() && is_blank(line.front()))
        line.remove_prefix(1);
    const std::size_t digits = std::find_if_not(line.begin(), line.end(), is_digit) - line.begin();
    return (digits > 0 && digits < line.size() && line[digits] == '.')
        || (line.size() > 1 && line[0] >= 'a' && line[0] <= 'z' && line[1] == ')')
        || (line.size() > 1 && line[0] == '-' && is_blank(line[1])) || line.starts_with("(c)") || line.starts_with("©");
}

} // namespace

std::string legal_bbcode(std::string_view text)
{
    const std::vector<std::string> lines = split(replaced(text, "\r", ""), '\n');
    const auto rule_at = [&](std::size_t i) { return i < lines.size() && is_rule(lines[i]); };

    std::size_t first = 0;
    if (rule_at(0)) // the title, which the page shows itself
        for (std::size_t i = 1; i < lines.size() && first == 0; ++i)
            if (rule_at(i))
                first = i + 1;

    std::vector<std::string> blocks;
    std::string paragraph;
    int last_length = 0;
    const auto close = [&] {
        if (!paragraph.empty())
            blocks.push_back(std::move(paragraph));
        paragraph.clear();
    };
    for (std::size_t i = first; i < lines.size(); ++i) {
        if (is_rule(lines[i]))
            continue;
        const std::string_view line = trimmed(lines[i]);
        const std::string shown = RichText::escaped(line);
        if (line.empty()) {
            close();
        } else if (i > 0 && rule_at(i - 1) && rule_at(i + 1)) {
            close();
            blocks.push_back("[b][color=#ffd64d]" + shown + "[/color][/b]");
        } else {
            if (is_item(lines[i]))
                close();
            paragraph += paragraph.empty() ? "" : last_length < SHORT_LINE ? "\n" : " ";
            paragraph += shown;
            last_length = letter_count(line);
        }
    }
    close();
    return joined(blocks, "\n\n");
}
