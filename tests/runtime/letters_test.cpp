#include "base/letters.h"

#include <gtest/gtest.h>

TEST(Letters, AreCountedAndCutWhole)
{
    EXPECT_EQ(letter_count("Größe 🙂"), 7);
    EXPECT_EQ(first_letters("Größe", 3), "Grö");
    EXPECT_EQ(lower_case("ÄÖÜ Émile ŁÓDŹ ЖУК"), "äöü émile łódź жук");
    EXPECT_EQ(upper_case("äöü émile łódź жук"), "ÄÖÜ ÉMILE ŁÓDŹ ЖУК");
    for (const char* broken : {"\xff", "\xc3", "\xed\xa0\x80", "\xc0\xaf", "a\xe2\x82"})
        EXPECT_FALSE(is_utf8(broken));
    EXPECT_TRUE(is_utf8("\xEF\xBF\xBD ok")); // the sign for an unreadable letter is one itself
}

TEST(Letters, SortAsPeopleLookThingsUp)
{
    const char* const ORDER[] = {"Äpfel", "Apfelsine", "lampe 2", "Lampe 10", "Lampe 10 b", "Zange"};
    for (const char* const* a = std::begin(ORDER); a + 1 < std::end(ORDER); ++a) {
        EXPECT_TRUE(comes_before(a[0], a[1])) << a[0];
        EXPECT_FALSE(comes_before(a[1], a[0])) << a[0];
    }
}

TEST(Letters, ListsFromPeople)
{
    EXPECT_EQ(split_list(" a , ,b,"), (std::vector<std::string>{"a", "b"}));
    EXPECT_EQ(split("a,,b", ','), (std::vector<std::string>{"a", "", "b"}));
    EXPECT_EQ(joined({"a", "b"}, ", "), "a, b");
    EXPECT_EQ(one_line("a\nb\x1b[0m"), "a b [0m");
}

TEST(Letters, NumbersFromPeople)
{
    int number = 7;
    for (const char* text : {"", "x", "3a", "1 2", "99999999999"})
        EXPECT_FALSE(read_whole(text, number)) << text;
    EXPECT_EQ(number, 7);
    EXPECT_TRUE(read_whole(" +12 ", number));
    EXPECT_EQ(number, 12);
    double real = 7;
    for (const char* text : {"", ".", "+-1", "nan", "1,5"})
        EXPECT_FALSE(read_real(text, real)) << text;
    EXPECT_TRUE(read_real("+2.5E1", real));
    EXPECT_EQ(real, 25);
}
