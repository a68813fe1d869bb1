#include "files/json.h"

#include <gtest/gtest.h>

TEST(Json, GoesBothWaysUnchanged)
{
    for (const char* text : {R"({"z":1,"a":[true,null,-2.5,9007199254740993,1.0],"ü":"\"\\\n\u0001ß"})", "[]", "{}"})
        EXPECT_EQ(to_json(parse_json(text)), text);
    EXPECT_EQ(to_json(Record{{"a", Array{1}}, {"b", Record()}}, JsonStyle::INDENTED),
        "{\n\t\"a\": [\n\t\t1\n\t],\n\t\"b\": {}\n}\n");
}

TEST(Json, RefusesWhatIsBroken)
{
    std::string deep(100'000, '[');
    for (const std::string& text : {std::string("{\"a\":1"), std::string("{} x"), std::string("\"\xff\""), deep})
        EXPECT_TRUE(parse_json(text).is(Value::NOTHING)) << text.substr(0, 20);
}
