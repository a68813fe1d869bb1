#include "files/ini.h"
#include "files/json.h"

#include <gtest/gtest.h>

TEST(Ini, ReadsWhatPeopleWrite)
{
    const struct {
        const char* what;
        const char* value;
        Value expected;
    } CASES[] = {
        {"text with everything special", R"("Anna#4711 = \"a;b\" [c]\n" ; Rufmark)", "Anna#4711 = \"a;b\" [c]\n"},
        {"text over two lines", "\"a\nb\"", "a\nb"},
        {"whole", "-12 # zwölf", -12},
        {"real", "1.5", 1.5},
        {"flag", "true", true},
        {"list over several lines", "[1,\n  \"zwei\", ; zwei\n  [],\n]", Array{1, "zwei", Array()}},
        {"record", "{\"a\": {\"b\": [0.5]},\n\"c\": false}", Record{{"a", Record{{"b", Array{0.5}}}}, {"c", false}}},
    };
    for (const auto& c : CASES) {
        IniFile file = parse_ini("; Kopf\n\n[eins]\nschluessel = " + std::string(c.value) + "\r\nnoch=1\n[zwei]\n");
        ASSERT_TRUE(file) << c.what << ", line " << file.problem;
        EXPECT_EQ(file.sections.record("eins")["schluessel"], c.expected) << c.what;
        EXPECT_EQ(file.sections.record("eins").whole("noch"), 1) << c.what;
        EXPECT_TRUE(file.sections.has("zwei")) << c.what;
    }
}

TEST(Ini, SaysWhereItStopsUnderstanding)
{
    const struct {
        const char* text;
        int line;
    } CASES[] = {
        {"[a]\nx = 1\nname = Anna\n", 3}, // a text without its quotes
        {"[a\nx = 1\n", 1},
        {"[a]\nx = [1, 2\n", 3},
        {"[a]\nx = \"offen\n", 3},
        {"[a]\nx = 1 2\n", 2},
        {"[a]\nx\n", 2},
    };
    for (const auto& c : CASES) {
        IniFile file = parse_ini(c.text);
        EXPECT_EQ(file.problem, c.line) << c.text;
        EXPECT_TRUE(file.sections.is_empty()) << c.text;
    }
    EXPECT_EQ(parse_ini("[a]\nx = " + std::string(100'000, '[')).problem, 2);
}

TEST(Ini, KeepsEverythingWhenWrittenAndReadAgain)
{
    Record sections{
        {"login/Beta [Test]", Record{{"user", "Anna#4711\n[x]"}, {"a=b", 1}, {" ", 0.1}}},
        {"liste", Record{{"l", Array{Record{{"\"", -1}}, true, 5.0}}}},
    };
    IniFile again = parse_ini(to_ini(sections));
    ASSERT_TRUE(again);
    EXPECT_EQ(to_json(again.sections), to_json(sections));
}
