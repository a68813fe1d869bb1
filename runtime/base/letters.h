#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

// Texts are UTF-8. Lengths that people see are counted in letters, not in bytes.

bool is_utf8(std::string_view text);
int letter_count(std::string_view text);
std::string first_letters(std::string_view text, int count); // never half a letter
char32_t take_letter(std::string_view& text);                // U+FFFD for what isn't one; 0 at the end
std::string letter(char32_t code);

std::string lower_case(std::string_view text); // with umlauts, accents, Greek and Cyrillic
std::string upper_case(std::string_view text); // "ß" stays

std::string_view trimmed(std::string_view text);       // without white space at both ends
bool read_whole(std::string_view text, int& number);   // " 12 ", "+3"; false when it is none, and the number stays
bool read_real(std::string_view text, double& number); // "1.5", "+2e3" as well
// Without line breaks and other control characters: for texts from outside that go into logs and lists.
std::string one_line(std::string_view text);

std::vector<std::string> split(std::string_view text, char separator); // "a,,b" has three parts, "" has one
// The parts of lists that people write: trimmed, empty ones left out.
std::vector<std::string> split_list(std::string_view text, char separator = ',');
std::string joined(const std::vector<std::string>& parts, std::string_view between);
std::string replaced(std::string_view text, std::string_view what, std::string_view with);

bool same_ignoring_case(std::string_view a, std::string_view b);

// Of a table, or of words right there: is_one_of(word, {"a", "b"}).
template<class Word, std::size_t COUNT>
bool is_one_of(std::string_view word, const Word (&words)[COUNT])
{
    for (const Word& one : words)
        if (one == word)
            return true;
    return false;
}
bool contains_ignoring_case(std::string_view text, std::string_view part);
// For lists that people read: without regard to case, umlauts beside their vowel, "Lampe 2" before "Lampe 10".
bool comes_before(std::string_view a, std::string_view b);
