#include "base/calendar.h"
#include "files/file.h"
#include "game/core/input/actions.h"
#include "game/play/items/item_bag.h"
#include "game/play/player/player_character.h"
#include "game/play/realm/account_characters.h"
#include "game/play/realm/account_login.h"
#include "input/input.h"
#include "real_programs.h"
#include "real_time.h"

#include <gtest/gtest.h>

namespace {

constexpr const char* PACE = "--pace=4"; // of all clocks: whoever comes is safe for a while

void create_soldier(const std::string& folder, const std::string& name)
{
    AccountStore store({folder});
    const std::string id = AccountLogin::create(store, {name, "geheim-" + name}).account.text("id");
    AccountCharacters::create(store, id, {name, "soldier", 0, 0, "w"});
    store.change(id, [](Record account) -> std::string {
        Record character = account.array("chars")[0].record();
        BagEntry(character.array("bag")[0].record()).put("waffe", 1);
        character.array("bar").set(0, "waffe");
        return "";
    });
}

std::vector<std::string> soldier(const std::string& name, int port)
{
    return {"--join=127.0.0.1", "--port=" + std::to_string(port), "--user=" + name, "--password=geheim-" + name,
        "--char=" + name, "--accept-legal", PACE};
}

struct Soldier : ClientHere {
    using ClientHere::ClientHere;
    void press(const Action& action, bool down = true) { tree.keep<Input>().feed(action, *figure(), down ? 1 : 0); }
    void look_at(Vector3 point)
    {
        const Vector3 way = point - figure()->eye();
        figure()->rotation.y = yaw_of(way);
        figure()->head.rotation.x = pitch_of(way);
    }
};

} // namespace

// In the town, with a real server between them: two of one faction, who may hurt each other here. The whole story of
// being down is told in simulated time (player_test.cpp).
TEST(Shooting, HitDownAndRevived)
{
    const std::string folder = testing::TempDir() + "shooting-" + std::to_string(own_process_id());
    for (const char* name : {"Schuetze", "Ziel"})
        create_soldier(folder, name);
    const int port = free_port();
    RealProgram server(
        {"--server", "--realm", "--port=" + std::to_string(port), "--data-dir=" + folder, "--friendly-fire=on", PACE});
    ASSERT_TRUE(server.wait_for("Server laeuft auf Port"));

    Soldier shooter(soldier("Schuetze", port)), target(soldier("Ziel", port));
    double last = passed_seconds();
    auto run_until = [&](auto is_done, double seconds) {
        return shooter.run_until(
            [&] {
                const double now = passed_seconds();
                target.tree.advance((now - std::exchange(last, now)) * MainLoop::pace(target.tree));
                return is_done();
            },
            seconds);
    };
    ASSERT_TRUE(run_until([&] { return shooter.figure() && target.figure(); }, 40));
    auto is_safe = [&] { return target.figure()->state.protection_left > 0; };
    run_until([&] { return !is_safe(); }, 15);
    shooter.press(SHOOT);
    const bool is_down = run_until(
        [&] {
            shooter.look_at(target.figure()->position + UP * 1.2f);
            return !target.figure()->is_alive();
        },
        5);
    shooter.press(SHOOT, false);
    ASSERT_TRUE(is_down);

    shooter.press(INTERACT);
    shooter.press(MOVE_FORWARD);
    EXPECT_TRUE(run_until(
        [&] {
            shooter.look_at(target.figure()->position + UP * 1.2f);
            return target.figure()->is_alive();
        },
        8))
        << "a mate helps";
    EXPECT_EQ(target.figure()->state.health, 50);
    shooter.press(INTERACT, false);
    shooter.press(MOVE_FORWARD, false);
    delete_folder(folder);
}
