#include "game/play/chat/chat_manager.h"
#include "play/match.h"

#include <gtest/gtest.h>

namespace {

TEST(Chat, CleansWhatIsSent)
{
    const struct {
        std::string text, cleaned;
    } CASES[] = {
        {" a\tb\nc\r ", "a b c"},
        {"\x01\x02 \x7f", ""},
        {std::string(450, 'x'), std::string(200, 'x')},
        {"Grüße", "Grüße"},
    };
    for (const auto& c : CASES)
        EXPECT_EQ(ChatManager::cleaned(c.text), c.cleaned);
}

// Who hears what is said: team mates, near ones or all, and nobody too often.
TEST(Chat, ReachesThoseItIsFor)
{
    Match match;
    PlayerCharacter& anna = match.add(10, 0, {});
    PlayerCharacter& near = match.add(11, 0, {20, 0, 0});
    PlayerCharacter& far = match.add(12, 0, {60, 0, 0});
    PlayerCharacter& enemy = match.add(13, 1, {1, 0, 0});
    std::string heard;
    const auto chat_of = [&](PlayerCharacter& player) { return world_of(player).part<ChatManager>(); };
    for (PlayerCharacter* player : {&anna, &near, &far, &enemy}) {
        ASSERT_TRUE(chat_of(*player));
        chat_of(*player)->heard.connect(
            *player, [&heard, player](const std::string& kind, const std::string&, int, const std::string& text) {
                heard += player->player_name + kind + ":" + text + " ";
            });
    }
    const auto say = [&](const char* kind, const char* target, const char* text) {
        heard.clear();
        chat_of(anna)->send(kind, target, text);
        match.run(0.3);
        return heard;
    };
    EXPECT_EQ(say("s", "", "hallo"), "P10s:hallo P11s:hallo ");
    EXPECT_EQ(say("t", "", "an alle"), "P10t:an alle P11t:an alle P12t:an alle ");
    EXPECT_EQ(say("w", "p12", "psst"), "P10wo:psst P12w:psst ");
    EXPECT_EQ(say("s", "", "zu viel"), "P10n:Bitte warte kurz. ");
    match.run(2.5);
    EXPECT_EQ(say("w", "P13", "psst"), "P10n:Spieler \"P13\" nicht gefunden. ");
    match.run(2.5);
    EXPECT_EQ(say("w", "P99", "psst"), "P10n:Spieler \"P99\" nicht gefunden. ");
    EXPECT_EQ(say("x", "", "unsinn"), "");
    EXPECT_EQ(say("s", "", " \t "), "");
}

} // namespace
