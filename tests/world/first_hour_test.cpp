#include "game/core/input/actions.h"
#include "game/core/layers.h"
#include "game/people/bots/way_search.h"
#include "game/people/enemies/street_enemy.h"
#include "game/people/npc/quest_areas.h"
#include "game/people/npc/quest_manager.h"
#include "game/play/items/bag_of.h"
#include "game/play/items/player_inventory.h"
#include "game/play/items/street_pickup.h"
#include "own_home.h"
#include "play/match.h"
#include "real_programs.h"

#include <gtest/gtest.h>

namespace {

// Somebody who plays on a realm of his own, on foot and through the keys, as fast as the machine can.
class Newcomer {
public:
    explicit Newcomer(const std::string& faction)
    {
        const std::string port = "--port=" + std::to_string(free_port());
        _enter(_server, {"--server", port, "--realm", "--data-dir=" + _home.folder, "--daylight-time=12:00"});
        _enter(_client,
            {"--join=127.0.0.1", port, "--user=Anna", "--register", "--password=geheim12", "--char=Anna",
                "--team=" + faction});
        EXPECT_TRUE(hears([&] { return _player(); }));
    }

    double seconds = 0;
    int level() { return _me().state.level; }
    int count(const char* item) { return bag_of(_me())->count_item(item); }
    QuestState state_of(const std::string& quest) { return _quests().state_of(quest); }

    // The game runs a hundred times as fast as the clock, by which lines carry so much a second and passwords are
    // checked. Nobody plays while they are waited for.
    template<class Condition>
    bool hears(Condition is_so)
    {
        for (int i = 0; i < 5000 && !is_so(); ++i) {
            _step();
            usleep(2000);
        }
        return is_so();
    }
    void take(const std::string& npc, const std::string& quest)
    {
        _go_to(_npc(npc).position, 2.5f);
        _quests().accept(_npc(npc), *_quests().quest(quest));
        EXPECT_TRUE(hears([&] { return state_of(quest) != QuestState::NONE; })) << quest;
    }
    void hand_in(const std::string& npc, const std::string& quest)
    {
        EXPECT_TRUE(hears([&] { return state_of(quest) == QuestState::READY; })) << quest;
        _go_to(_npc(npc).position, 2.5f);
        _quests().turn_in(_npc(npc), *_quests().quest(quest));
        EXPECT_TRUE(hears([&] { return state_of(quest) == QuestState::DONE; })) << quest;
    }
    void enter(const std::string& area)
    {
        const Vector2 middle = quest_areas(_world()).at(area).centre;
        _go_to({float(middle.x), 0, float(middle.y)}, 3);
    }
    void pick_up(const std::string& quest)
    {
        for (const StreetPickup& thing : _world().all(PICKUPS))
            if (thing.quest.find(quest) != std::string::npos)
                return _go_to(thing.position, 0.4f);
        ADD_FAILURE() << "nothing lies there for " << quest;
    }
    void fight_until_done(const std::string& quest, const std::string& area)
    {
        for (const double end = seconds + 180; state_of(quest) == QuestState::ACTIVE && seconds < end;)
            if (!_fight())
                enter(area); // who was down begins again at the camp
    }

private:
    static void _enter(Tree& tree, std::vector<std::string> switches)
    {
        tree.keep<CommandLine>().game = std::move(switches);
        tree.change_scene([] { return Owned<Node>(make<GameWorld>()); });
    }
    void _run(double time)
    {
        for (const double end = seconds + time; seconds < end; seconds += Tree::STEP)
            _step();
        for (int i = 0; !_me().is_alive() && i < 3600; ++i, seconds += Tree::STEP) { // down: begins again at the camp
            Match::press(_me(), JUMP, i % 2);
            _step();
        }
    }
    void _step()
    {
        _server.advance(Tree::STEP);
        _client.advance(Tree::STEP);
    }
    GameWorld& _world() { return *_client.scene<GameWorld>(); }
    PlayerCharacter* _player() { return _client.scene() ? _world().find_player(_client.network().own_id()) : nullptr; }
    PlayerCharacter& _me() { return *_player(); }
    QuestManager& _quests() { return *_world().part<QuestManager>(); }
    QuestNpc& _npc(const std::string& id) { return *dynamic_cast<QuestNpc*>(_world().find_npc(id)); }

    // Shoots at whom one sees for a moment; false: nobody is there.
    bool _fight(float reach = 40)
    {
        StreetEnemy* nearest = nullptr;
        for (StreetEnemy& enemy : _world().all(STREET_ENEMIES))
            if (const float distance = enemy.position.distance(_me().position);
                enemy.is_alive() && distance < reach && !physics(_world()).ray(_me().eye(), enemy.middle(), WORLD)) {
                nearest = &enemy;
                reach = distance;
            }
        if (nearest)
            Match::look_at(_me(), nearest->middle());
        Match::press(_me(), SHOOT, nearest);
        _run(0.1);
        return nearest;
    }
    void _go_to(Vector3 goal, float near)
    {
        const double end = seconds + 300;
        Match::press(_me(), SPRINT);
        float cell = WaySearch::TOWN_CELL; // small ones find through narrow places, but not far
        while (_me().position.flat_distance(goal) > near && seconds < end) {
            WaySearch way(_me(), _me().position, goal, std::exchange(cell, cell == 1 ? WaySearch::TOWN_CELL : 1.0f));
            while (!way.step(1000)) {}
            std::vector<Vector3> points = way.points();
            points.push_back(goal);
            const auto is_at = [&](Vector3 place, float reach) { return _me().position.flat_distance(place) <= reach; };
            for (const Vector3& point : points) {
                const double late = seconds + 10;
                while (seconds < late && !is_at(goal, near) && !is_at(point, std::min(near, 1.2f))) {
                    const double enough = seconds + 8; // some stand behind things
                    while (seconds < enough && _fight(12)) {}
                    Match::look_at(_me(), {point.x, _me().eye().y, point.z});
                    Match::press(_me(), MOVE_FORWARD);
                    _run(0.05);
                    Match::press(_me(), JUMP, _me().velocity.flat().length() < 1); // over hedges and fences
                }
                if (seconds < late)
                    continue;
                Match::look_at(_me(), _me().eye() + direction_of(float(seconds)) * 9); // out of a corner, and anew
                _run(1);
                break;
            }
        }
        for (const Action* action : {&MOVE_FORWARD, &SPRINT, &JUMP})
            Match::press(_me(), *action, false);
        EXPECT_LT(_me().position.flat_distance(goal), near + 0.5f)
            << "stuck at " << _me().position.x << ", " << _me().position.z << " on the way to " << goal.x << ", "
            << goal.z;
    }

    OwnHome _home;
    Tree _server, _client;
};

struct Camp {
    const char *faction, *quartermaster, *ending; // of its quests' names
};
// Else ctest names it by its addresses, another name in each run.
void PrintTo(const Camp& camp, std::ostream* out) { *out << camp.faction; }

} // namespace

class FirstHour : public testing::TestWithParam<Camp> {};

// The way on which every newcomer is led: the first gun, the first fight, a parcel for Zorize, a letter for Greta.
TEST_P(FirstHour, LeadsFromTheCampToTheOldMarket)
{
    const auto [faction, quartermaster, ending] = GetParam();
    const auto own = [&, ending = ending](const char* quest) { return std::string(quest) + ending; };
    Newcomer anna(faction);
    anna.take(quartermaster, own("ausruestung"));
    EXPECT_TRUE(anna.hears([&] { return anna.count("waffe") >= 1; }));

    anna.take(quartermaster, own("feuertaufe"));
    const std::string meadow = std::string("wiese_") + faction;
    anna.enter(meadow);
    anna.fight_until_done(own("feuertaufe"), meadow);
    anna.hand_in(quartermaster, own("feuertaufe"));
    EXPECT_TRUE(anna.hears([&] { return anna.level() >= 2; }));
    EXPECT_LT(anna.seconds, 150);

    anna.take(quartermaster, own("zorize_paeckchen"));
    anna.pick_up(own("zorize_paeckchen"));
    anna.hand_in("zorize_001", own("zorize_paeckchen"));

    anna.take("zorize_001", "zorize_brief");
    anna.enter("alter_markt");
    anna.hand_in("marktfrau_greta", "zorize_brief");
    EXPECT_TRUE(anna.hears([&] { return anna.count("paket_stiefel") == 1; }));
    EXPECT_LT(anna.seconds, 900);
}

INSTANTIATE_TEST_SUITE_P(Camps, FirstHour,
    testing::Values(Camp{"blau", "zeugwart_blau", ""}, Camp{"rot", "zeugwart_rot", "_rt"},
        Camp{"gelb", "zeugwart_gelb", "_gb"}, Camp{"gruen", "zeugwart_gruen", "_gn"}),
    [](const auto& camp) { return std::string(camp.param.faction); });
