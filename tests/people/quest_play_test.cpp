#include "base/letters.h"
#include "base/text.h"
#include "files/content.h"
#include "files/file.h"
#include "files/ini.h"
#include "game/core/environment/day_cycle.h"
#include "game/core/input/actions.h"
#include "game/core/map_content.h"
#include "game/core/map_object.h"
#include "game/core/map_object_list.h"
#include "game/core/map_profile.h"
#include "game/looks/clothing/andenken.h"
#include "game/maps/town/map_override.h"
#include "game/people/enemies/street_enemy.h"
#include "game/people/npc/npc_files.h"
#include "game/people/npc/npc_placement.h"
#include "game/people/npc/quest_areas.h"
#include "game/people/npc/quest_manager.h"
#include "game/people/npc/quest_server.h"
#include "game/people/npc/quest_tally.h"
#include "game/people/npc/readable_sign.h"
#include "game/play/items/bag_of.h"
#include "game/play/items/dungeon_carry.h"
#include "game/play/items/item_bag.h"
#include "game/play/items/loot_placement.h"
#include "game/play/items/loot_point.h"
#include "game/play/items/player_inventory.h"
#include "game/play/items/street_pickup.h"
#include "game/play/player/player_forces.h"
#include "game/play/player/player_health.h"
#include "game/play/realm/realm_bags.h"
#include "game/play/realm/realm_experience.h"
#include "game/play/session/admission.h"
#include "input/input.h"
#include "math/transform.h"
#include "net/spawn_root.h"
#include "play/realm_party.h"
#include "system/command_line.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>

namespace {

// Play a map's quests one after the other, as people would who need no time for the ways. There is one for each
// faction.
class Players {
public:
    explicit Players(const char* map, const std::vector<std::string>& switches = {}) : _realm(switches)
    {
        std::vector<Tree*> programs{&_realm.party.server};
        for (const char* name : {"Anna", "Bert", "Cora", "Dirk"}) // maps share the folder of accounts
            programs.push_back(&_realm.play((switches.empty() ? std::string(map, 3) : "Gast") + name).tree);
        for (Tree* program : programs) {
            map_profile(program->root()).current = map;
            program->scene()->add<StaticBody>(Shape::box({6000, 1, 6000}, {0, -0.5f, 0}), WORLD, "Land");
        }
        _world().part<MapOverride>()->server_start();
        for (const Record& thing : map_objects(_world()))
            if (const std::string sign = thing.text("tafel"); !sign.empty())
                _add_sign(sign, thing.number("x"), thing.number("z"));
        if (map_profile(_world()).is_zeitreise())
            for (const char* legend : {"sage_schweifstern", "sage_uhrmacher", "sage_fuhrwerk"})
                _add_sign(legend, 0, 0);
        // Some are here at Christmas only: they are asked today.
        for (const MapFile& file : map_files(_realm.party.server.keep<CommandLine>(), "npc", map)) {
            Record sections = read_ini(file.path).sections;
            for (const char* season : {"sichtbar_von", "sichtbar_bis", "schlitten"})
                sections.record("npc").remove(season);
            const NpcDefinition npc = NpcDefinition::read(file.id, sections);
            const NpcPlace place = place_of(_world(), npc);
            _world().spawn(_world().npcs, QuestNpc::spawn_record(file.id, sections, place.place, place.yaw));
        }
        _server().adopt_npcs();
        for (const Owned<RealmParty::Client>& client : _realm.clients) {
            _client = client.get();
            _realm.server().bags.prepare(*_realm.server().player(_peer()));
            _realm.server().bags.attach(_figure());
            _world().part<Admission>()->player_joined(_peer(), {});
            _figure().health.is_invulnerable = true;
        }
        _run(0.5);
    }

    std::vector<const QuestDefinition*> quests() { return _server().quests(); }

    // False: it can't be had yet. What goes wrong on the way is a failure.
    bool play(const QuestDefinition& quest)
    {
        for (const Owned<RealmParty::Client>& client : _realm.clients)
            if (_client = client.get(); quest.allows(_figure().team))
                break;
        // As somebody does who hasn't begun yet with what it excludes.
        QuestProgress& progress = _server().players().at(_peer()).progress;
        std::vector<QuestState> excluded;
        for (const std::string& other : quest.excludes) {
            excluded.push_back(progress.state(other));
            progress.set_state(other, QuestState::NONE);
        }
        const bool is_done = _play(quest);
        for (std::size_t i = 0; i < excluded.size(); ++i)
            progress.set_state(quest.excludes[i], excluded[i]);
        return is_done;
    }

    // Those who would stand in the world of a server on that map, and what it says about their files.
    int place_people(const char* map, std::string& warnings)
    {
        map_profile(_world()).current = map;
        _world().npcs.remove_children();
        testing::internal::CaptureStderr();
        place_npcs(_world());
        warnings = testing::internal::GetCapturedStderr();
        return _world().count(QUEST_NPCS);
    }

private:
    bool _play(const QuestDefinition& quest)
    {
        _realm.server().experience.set_level(_peer(), quest.least_level);
        for (const std::string& needed : quest.needs_one)
            if (is_foreign(needed)) // has been to 1862
                _server().players().at(_peer()).progress.set_state(needed, QuestState::DONE);
        _set_hour(quest.only_at_night ? 23 : 12);
        bag().server_clear_all();
        _go_to(*_npc(quest.npc));
        QuestManager& client = _quests();
        if (!quest.group.empty())
            _server().new_life(_peer()); // in which one may choose again
        if (quest.least_level > 60)      // nobody can ask for it: it comes from shooting before the line
            _server().make_ready(_peer(), quest.id);
        client.accept(*_npc_on_client(quest.npc), *client.quest(quest.id));
        _run(0.3);
        if (client.state_of(quest.id) == QuestState::NONE && quest.repeat != QuestRepeat::ALWAYS)
            return false;
        _do(quest);
        if (!quest.is_done_by_talking() || client.state_of(quest.id) == QuestState::READY) {
            EXPECT_EQ(client.state_of(quest.id), QuestState::READY) << quest.id;
            bag().server_clear_all();
            if (quest.counts_bag) {
                _go_to(*_npc(quest.turn_in_npcs.front()));
                client.turn_in(*_npc_on_client(quest.turn_in_npcs.front()), *client.quest(quest.id));
                _run(0.3);
                EXPECT_EQ(client.state_of(quest.id), QuestState::READY) << quest.id << " was paid for with nothing";
                _fill_bag(quest);
            }
            _set_hour(quest.only_at_night ? 23 : 12);
            _go_to(*_npc(quest.turn_in_npcs.front()));
            client.turn_in(*_npc_on_client(quest.turn_in_npcs.front()), *client.quest(quest.id));
            _run(0.3);
        }
        const bool is_always_there = quest.repeat == QuestRepeat::ALWAYS;
        EXPECT_EQ(client.raw_state_of(quest.id), is_always_there ? QuestState::NONE : QuestState::DONE) << quest.id;
        _expect_rewards(quest);
        _world().enemies.remove_children();
        return true;
    }

    GameWorld& _world() { return *_realm.party.server.scene<GameWorld>(); }
    QuestServer& _server() { return _world().part<QuestManager>()->server; }
    QuestManager& _quests() { return *_client->tree.scene<GameWorld>()->part<QuestManager>(); }
    PlayerCharacter& _figure() { return *_realm.figure(*_client); }
    PlayerInventory& bag() { return *bag_of(_figure()); }
    int _peer() { return _figure().peer_id; }
    QuestNpc* _npc(const std::string& id) { return dynamic_cast<QuestNpc*>(_world().find_npc(id)); }
    QuestNpc* _npc_on_client(const std::string& id)
    {
        return dynamic_cast<QuestNpc*>(_client->tree.scene<GameWorld>()->find_npc(id));
    }
    void _run(double seconds) { _realm.party.run(seconds); }
    void _set_hour(int hour)
    {
        _world().part<DayCycle>()->configure({.game = {format("--daylight-time=%d:00", hour)}});
    }
    void _press(const Action& action, bool down)
    {
        _client->tree.keep<Input>().feed(action, *_client->figure(), down ? 1 : 0);
    }
    void _add_sign(const std::string& id, double x, double z)
    {
        _world().add<ReadableSign>(id, id, "...").position = {static_cast<float>(x), 0, static_cast<float>(z)};
    }
    void _go_to(Vector3 place)
    {
        _figure().forces.server_move_to(place + UP * 0.1f);
        _run(0.4);
    }
    void _go_to(const QuestNpc& npc) { _go_to(npc.position + Vector3{0.5f, 0, 0.5f}); }
    Vector3 _middle(const std::string& area)
    {
        const MapArea& found = quest_areas(_world()).at(area);
        return {static_cast<float>(found.centre.x), 0, static_cast<float>(found.centre.y)};
    }

    // What lies about for that quest, found at the player's feet.
    void _collect_loot(const std::string& quest)
    {
        const ItemCatalog& items = ItemCatalog::of(_world());
        for (LootPoint point : load_loot(_realm.party.server.keep<CommandLine>(), items, map_profile(_world()).current))
            if (std::ranges::count(split_list(point.quest), quest) > 0) {
                Record record = StreetPickup::item_record(items, point.item, point.count);
                for (auto [key, value] : pickup_look(items, point.item, &point))
                    record.set(key, value);
                record.set("loot", point.id);
                record.set("quest", point.quest);
                record.set("p", _figure().position);
                const Handle<Node> pickup(&_world().spawn(_world().pickups, record)); // taken, it goes by itself
                _run(0.3);
                if (pickup)
                    pickup->remove();
            }
    }
    void _fill_bag(const QuestDefinition& quest)
    {
        if (quest.counts_bag)
            bag().server_add(quest.items.front(), quest.count);
    }

    void _do(const QuestDefinition& quest)
    {
        if (quest.goal == QuestGoal::KILLS)
            for (int i = 0; i < quest.count; ++i)
                _server().tally.enemy_killed({_peer()});
        if (quest.goal == QuestGoal::RED_HOUSE)
            _server().tally.red_house_escaped(_peer());
        if (quest.goal == QuestGoal::COLLECT && quest.counts_bag)
            _fill_bag(quest);
        else if (quest.goal == QuestGoal::COLLECT)
            _collect_loot(quest.id);
        for (int step = 0; step < static_cast<int>(quest.steps.size()); ++step) {
            if (_quests().step_of(quest.id) > step) // some stand where they are sent
                continue;
            EXPECT_EQ(_quests().step_of(quest.id), step) << quest.id << " before \"" << quest.steps[step].title << '"';
            for (const StepCondition& condition : quest.steps[step].wanted)
                _meet(quest, condition);
            _press(CROUCH, false);
            _run(0.3);
        }
        _run(0.3);
    }

    void _meet(const QuestDefinition& quest, const StepCondition& condition)
    {
        const std::string_view word = condition.word();
        if (word == "im_bereich") {
            _go_to(_middle(condition.area));
        } else if (word == "ausserhalb_bereich") {
            _go_to(_middle(condition.area) + Vector3{60, 0, 0});
        } else if (word == "gegner_getoetet") {
            for (int i = 0; i < condition.count; ++i)
                _server().tally.enemy_killed({_peer()});
        } else if (word == "item_gesammelt") {
            _collect_loot(quest.id);
        } else if (word == "item_in_tasche") {
            _collect_loot(quest.id);
            bag().server_add(condition.item, condition.count - bag().count_item(condition.item)); // from another map
        } else if (word == "npc_gesprochen") {
            _go_to(*_npc(condition.npc));
            _client->figure()->rotation.y = yaw_of(_npc(condition.npc)->position - _client->figure()->position);
            _press(INTERACT, true);
            _run(0.1);
            _press(INTERACT, false);
        } else if (word == "daemmerung" || word == "nachts") { // somebody may also wait for the night
            _set_hour(23);
        } else if (word == "nicht_nachts") {
            _set_hour(12);
        } else if (word == "scheibe_treffer") {
            for (int i = 0; i < condition.count; ++i)
                _server().tally.range_hit(_peer(), condition.distance);
        } else if (word == "scheibe_serie") {
            _server().tally.range_series(_peer(), condition.distance, condition.count);
        } else if (word == "taste_r") {
            _go_to(_middle(condition.area));
            _press(RELOAD, true);
            _run(0.1);
            _press(RELOAD, false);
        } else if (word == "liegt_still") {
            _press(CROUCH, true);
            _run(condition.seconds + 1);
        } else if (word == "sturm" || word == "wind" || word == "zeit") {
            _run(condition.seconds);
        } else if (word == "wartezeit") {
            const std::string since = "q_" + quest.id + "_t0";
            Record progress = _server().players().at(_peer()).progress.record;
            progress.set(since, progress[since].long_whole() - static_cast<std::int64_t>(condition.seconds));
        } else if (word == "tafel_gelesen") {
            for (const ReadableSign& sign : _world().all(READABLE_SIGNS))
                if (sign.id == condition.sign)
                    _go_to(sign.position);
            _run(1);
            _quests().sign_read(condition.sign);
        } else if (word == "licht_in_bereich") { // lamps have tests of their own
            _server().skip_step(_peer(), quest.id);
        }
    }

    // What will be there at home, and on the next visit to the dungeon.
    Record _owned()
    {
        const Record home = _realm.server().char_of(_peer()).deep_copy();
        DungeonCarry::leave(ItemCatalog::of(_world()), home);
        Record owned = home.record("dungeon_items");
        for (const auto& [item, count] : ItemBag(home.array("bag")).counts())
            if (ItemCatalog::of(_world()).type(item).dungeon_mode != "nur") // not to be used at home
                owned.set(item, count);
        return owned;
    }

    void _expect_rewards(const QuestDefinition& quest)
    {
        const bool is_lent = !quest.group.empty();
        const Record owned = is_lent ? bag().bag().counts() : _owned();
        for (const QuestDefinition::Token& token : QuestDefinition::tokens(quest.reward))
            EXPECT_TRUE(token.is_magazine ? _figure().state.magazine_size >= token.amount
                                          : owned.whole(token.item) >= token.amount)
                << quest.id << " promises " << token.item;
        const Record character = _realm.server().char_of(_peer());
        const std::vector<std::string> badges = character.record("andenken").array("besitz").texts();
        EXPECT_TRUE(quest.badge.empty() || std::find(badges.begin(), badges.end(), quest.badge) != badges.end())
            << quest.id << " promises the badge " << quest.badge;
        EXPECT_TRUE(quest.xp == 0 || character.whole("xp") > 0 || character.whole("level") > quest.least_level)
            << quest.id;
    }

    RealmParty _realm;
    RealmParty::Client* _client = nullptr; // whose turn it is
};

} // namespace

class QuestPlay : public testing::TestWithParam<const char*> {};

// Somebody who had to wait for another quest gets a further turn; who is left over at the end is out of reach.
TEST_P(QuestPlay, EveryQuestLeadsFromItsOfferToItsReward)
{
    Players players(GetParam());
    std::vector<const QuestDefinition*> open = players.quests();
    ASSERT_FALSE(open.empty());
    for (std::size_t before = 0; before != open.size();) {
        before = open.size();
        std::erase_if(open, [&](const QuestDefinition* quest) { return players.play(*quest); });
    }
    for (const QuestDefinition* quest : open)
        ADD_FAILURE() << quest->id << " can't be had";
}

// Does what the guide says: its examples begin with the file that they are, and then there is a command.
static void follow_the_guide(const std::string& folder)
{
    make_folder(folder + "/own/Wendelmoor");
    std::filesystem::create_directory_symlink(folder_of(content_path("README.md")), folder + "/content");
    std::string kind, example;
    for (const std::string& line : split(read_content("README.md"), '\n')) {
        if (!line.starts_with("```")) {
            example += line + '\n';
            continue;
        }
        if (kind == "ini")
            ASSERT_TRUE(write_file(folder + '/' + example.substr(2, example.find(".cfg") + 2), example));
        if (kind == "sh")
            ASSERT_EQ(std::system(("cd '" + folder + "' && " + example).c_str()), 0);
        kind = kind.empty() ? line.substr(3) : "";
        example.clear();
    }
}

TEST(ContentGuide, LeadsToPeopleWithQuests)
{
    const std::string folder = testing::TempDir() + "guide-" + std::to_string(getpid());
    follow_the_guide(folder);
    ASSERT_TRUE(write_file(folder + "/own/Bunker/npc/jemand.cfg", "[npc]\nname = \"Jemand\"\n"));
    Players players(MapProfile::HOME, {"--content-dir=" + folder + "/own"});
    int played = 0;
    for (const QuestDefinition* quest : players.quests())
        if (quest->npc == "foerster_holm")
            played += players.play(*quest);
    EXPECT_EQ(played, 2);

    std::string warnings;
    EXPECT_GT(players.place_people(MapProfile::HOME, warnings), 40);
    EXPECT_EQ(warnings.find("NPC-Datei"), std::string::npos) << warnings;
    EXPECT_EQ(players.place_people(MapProfile::BUNKER, warnings), 0) << "nobody lives down there";
    delete_folder(folder);
}

INSTANTIATE_TEST_SUITE_P(Maps, QuestPlay,
    testing::Values(MapProfile::HOME, MapProfile::ZEITREISE, MapProfile::DUNGEON, MapProfile::ZEDIVAVEZID),
    [](const auto& map) { return std::string(map.param); });
