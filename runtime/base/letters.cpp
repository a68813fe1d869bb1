#include "base/letters.h"

#include <charconv>
#include <cmath>

namespace {

constexpr char32_t NO_LETTER = 0xFFFD;

// Pairs whose small letter follows a fixed way from the capital one. Enough for every European name.
char32_t lower(char32_t c)
{
    if ((c >= 'A' && c <= 'Z') || (c >= 0xC0 && c <= 0xDE && c != 0xD7) || (c >= 0x391 && c <= 0x3A9)
        || (c >= 0x410 && c <= 0x42F))
        return c + 32;
    if (c >= 0x400 && c <= 0x40F)
        return c + 80;
    if (c == 0x178)
        return 0xFF;
    if (c == 0x1E9E)
        return 0xDF;
    bool even_is_capital = (c >= 0x100 && c <= 0x137) || (c >= 0x14A && c <= 0x177) || (c >= 0x1E00 && c <= 0x1EFF);
    bool odd_is_capital = (c >= 0x139 && c <= 0x148) || (c >= 0x179 && c <= 0x17E);
    if (c == 0x130 || c == 0x131)
        return 'i';
    return (even_is_capital && c % 2 == 0) || (odd_is_capital && c % 2 == 1) ? c + 1 : c;
}

char32_t upper(char32_t c)
{
    if (c == 0xFF)
        return 0x178;
    for (char32_t capital : {c - 32, c - 80, c - 1})
        if (capital < c && c != 0xDF && lower(capital) == c)
            return capital;
    return c;
}

template<class Change>
std::string changed(std::string_view text, Change change)
{
    std::string result;
    result.reserve(text.size());
    while (!text.empty())
        result += letter(change(take_letter(text)));
    return result;
}

bool is_space(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }
bool is_digit(char32_t c) { return c >= '0' && c <= '9'; }

// Where people look for a letter: "ä" with "a".
char32_t place_in_alphabet(char32_t c)
{
    static constexpr std::u32string_view ACCENTED = U"äàáâãåçèéêëìíîïñöòóôõøüùúûýß";
    static constexpr std::u32string_view PLAIN = U"aaaaaaceeeeiiiinoooooouuuuys";
    c = lower(c);
    std::size_t at = c < 0x80 ? ACCENTED.npos : ACCENTED.find(c);
    return at == ACCENTED.npos ? c : PLAIN[at];
}

} // namespace

char32_t take_letter(std::string_view& text)
{
    if (text.empty())
        return 0;
    auto first = static_cast<unsigned char>(text.front());
    std::size_t length = first < 0x80 ? 1 : first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : 2;
    char32_t code = length == 1 ? first : first & (0x7F >> length);
    bool is_sound = length == 1 || (first >= 0xC2 && first <= 0xF4 && text.size() >= length);
    for (std::size_t i = 1; is_sound && i < length; ++i) {
        auto next = static_cast<unsigned char>(text[i]);
        is_sound = (next & 0xC0) == 0x80;
        code = code << 6 | (next & 0x3F);
    }
    // Longer than needed, half of a pair, or beyond the last letter
    is_sound = is_sound && !(length == 3 && code < 0x800) && !(length == 4 && (code < 0x10000 || code > 0x10FFFF))
        && !(code >= 0xD800 && code <= 0xDFFF);
    text.remove_prefix(is_sound ? length : 1);
    return is_sound ? code : NO_LETTER;
}

std::string letter(char32_t c)
{
    auto tail = [c](int shift) { return static_cast<char>(0x80 | (c >> shift & 0x3F)); };
    if (c < 0x80)
        return {static_cast<char>(c)};
    if (c < 0x800)
        return {static_cast<char>(0xC0 | c >> 6), tail(0)};
    if (c < 0x10000)
        return {static_cast<char>(0xE0 | c >> 12), tail(6), tail(0)};
    return {static_cast<char>(0xF0 | c >> 18), tail(12), tail(6), tail(0)};
}

bool is_utf8(std::string_view text)
{
    while (!text.empty())
        if (std::size_t before = text.size(); take_letter(text) == NO_LETTER && before - text.size() == 1)
            return false;
    return true;
}

int letter_count(std::string_view text)
{
    int count = 0;
    for (; !text.empty(); ++count)
        take_letter(text);
    return count;
}

std::string first_letters(std::string_view text, int count)
{
    std::string_view rest = text;
    while (count-- > 0 && !rest.empty())
        take_letter(rest);
    return std::string(text.substr(0, text.size() - rest.size()));
}

std::string lower_case(std::string_view text) { return changed(text, lower); }
std::string upper_case(std::string_view text) { return changed(text, upper); }

std::string_view trimmed(std::string_view text)
{
    while (!text.empty() && is_space(text.front()))
        text.remove_prefix(1);
    while (!text.empty() && is_space(text.back()))
        text.remove_suffix(1);
    return text;
}

template<class Number>
static bool read_number(std::string_view text, Number& number)
{
    text = trimmed(text);
    if (text.starts_with('+') && !text.starts_with("+-"))
        text.remove_prefix(1);
    Number read = 0;
    const auto [end, problem] = std::from_chars(text.data(), text.data() + text.size(), read);
    if (problem != std::errc() || end != text.data() + text.size() || !std::isfinite(static_cast<double>(read)))
        return false;
    number = read;
    return true;
}

bool read_whole(std::string_view text, int& number) { return read_number(text, number); }
bool read_real(std::string_view text, double& number) { return read_number(text, number); }

std::string one_line(std::string_view text)
{
    return changed(text, [](char32_t c) -> char32_t { return c < 0x20 || (c >= 0x7F && c < 0xA0) ? ' ' : c; });
}

std::vector<std::string> split(std::string_view text, char separator)
{
    std::vector<std::string> parts;
    for (std::size_t from = 0;;) {
        std::size_t to = text.find(separator, from);
        parts.emplace_back(text.substr(from, to - from));
        if (to == text.npos)
            return parts;
        from = to + 1;
    }
}

std::vector<std::string> split_list(std::string_view text, char separator)
{
    std::vector<std::string> parts;
    for (const std::string& part : split(text, separator))
        if (std::string_view name = trimmed(part); !name.empty())
            parts.emplace_back(name);
    return parts;
}

std::string joined(const std::vector<std::string>& parts, std::string_view between)
{
    std::string text;
    for (const std::string& part : parts) {
        if (&part != &parts.front())
            text += between;
        text += part;
    }
    return text;
}

std::string replaced(std::string_view text, std::string_view what, std::string_view with)
{
    std::string result;
    for (std::size_t from = 0;;) {
        std::size_t at = what.empty() ? text.npos : text.find(what, from);
        result += text.substr(from, at - from);
        if (at == text.npos)
            return result;
        result += with;
        from = at + what.size();
    }
}

bool same_ignoring_case(std::string_view a, std::string_view b)
{
    while (!a.empty() && !b.empty())
        if (lower(take_letter(a)) != lower(take_letter(b)))
            return false;
    return a.empty() && b.empty();
}

bool contains_ignoring_case(std::string_view text, std::string_view part)
{
    return lower_case(text).find(lower_case(part)) != std::string::npos;
}

bool comes_before(std::string_view a, std::string_view b)
{
    std::string_view whole_a = a, whole_b = b;
    auto take_number = [](std::string_view& text) {
        while (text.size() > 1 && text.front() == '0' && is_digit(static_cast<unsigned char>(text[1])))
            text.remove_prefix(1);
        std::size_t length = 0;
        while (length < text.size() && is_digit(static_cast<unsigned char>(text[length])))
            ++length;
        std::string_view digits = text.substr(0, length);
        text.remove_prefix(length);
        return digits;
    };
    while (!a.empty() && !b.empty()) {
        if (is_digit(static_cast<unsigned char>(a.front())) && is_digit(static_cast<unsigned char>(b.front()))) {
            std::string_view first = take_number(a), second = take_number(b);
            if (first != second)
                return first.size() != second.size() ? first.size() < second.size() : first < second;
            continue;
        }
        char32_t first = place_in_alphabet(take_letter(a)), second = place_in_alphabet(take_letter(b));
        if (first != second)
            return first < second;
    }
    if (a.empty() != b.empty())
        return a.empty();
    return whole_a < whole_b;
}
