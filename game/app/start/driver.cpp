#include "game/app/start/driver.h"

#include "base/letters.h"
#include "base/text.h"
#include "game/app/start/dungeon_driver.h"
#include "game/app/start/travel_driver.h"
#include "game/app/start/village_driver.h"
#include "game/core/developer_mode.h"
#include "game/core/game_world.h"
#include "game/core/map_profile.h"
#include "game/people/npc/quest_manager.h"
#include "game/play/items/bag_of.h"
#include "game/play/items/player_inventory.h"
#include "game/play/player/player_character.h"
#include "game/play/realm/gm_commands.h"
#include "math/transform.h"
#include "scene/tree.h"
#include "system/command_line.h"
#include "system/display.h"
#include "system/main_loop.h"

#include <algorithm>

namespace {

class Waiter : public Node {
public:
    explicit Waiter(GameWorld& world) : Node("Testfahrer"), _world(world) {}

private:
    void ready() override { _wait(); }
    Task<> _wait()
    {
        for (;;) {
            co_await after(1);
            PlayerCharacter* player = first(LOCAL_PLAYER);
            const auto* bag = player ? bag_of(*player) : nullptr;
            if (!bag || !bag->is_active())
                continue;
            player->add<TravelDriver>(*player);
            if (map_profile(_world).is_dungeon())
                player->add<DungeonDriver>(*player);
            if (map_profile(_world).is_zeitreise())
                player->add<VillageDriver>(*player);
            co_return;
        }
    }

    GameWorld& _world;
};

// --hitch-test: how evenly the dungeon is drawn in its first seconds.
class HitchTest : public Node {
public:
    HitchTest() : Node("HitchTest") {}

private:
    void frame(double seconds) override
    {
        constexpr double LENGTH = 25, HITCH = 0.2;
        const auto milliseconds = [](double time) { return static_cast<int>(time * 1000); };
        _time += seconds;
        _longest = std::max(_longest, seconds);
        if (seconds > HITCH) {
            ++_hitches;
            print("HITCHTEST t=%.1f s: Bild dauerte %d ms", _time, milliseconds(seconds));
        }
        if (_time < LENGTH)
            return;
        print("HITCHTEST fertig: laengstes Bild %d ms, %d Bilder ueber 200 ms", milliseconds(_longest), _hitches);
        remove();
    }

    double _time = 0, _longest = 0;
    int _hitches = 0;
};

} // namespace

void Driver::start(GameWorld& world)
{
    if (!developer_mode(world))
        return;
    world.add<Waiter>(world);
    if (map_profile(world).is_dungeon() && world.tree().keep<CommandLine>().has("hitch-test"))
        world.add<HitchTest>();
}

Driver::Driver(std::string name, PlayerCharacter& player)
    : Node(std::move(name))
    , player(player)
    , world(world_of(player))
{
}

// Asked for in every world anew, unlike what the session's start takes from the same words.
bool Driver::is_asked_for(const char* key) const { return tree().keep<CommandLine>().has(key); }
std::string Driver::text_of(const char* key) const { return tree().keep<CommandLine>().text(key); }

void Driver::ask(const char* command, const Array& arguments)
{
    player.child<GmCommands>("Gm")->ask(command, arguments);
}

void Driver::accept(const std::string& npc, const std::string& quest)
{
    QuestManager& quests = *world.part<QuestManager>();
    const auto* giver = dynamic_cast<const QuestNpc*>(world.find_npc(npc));
    const QuestDefinition* wanted = quests.quest(quest);
    if (giver && wanted)
        quests.accept(*giver, *wanted);
    else
        print("Test: %s gibt es hier nicht.", giver ? quest : npc);
}

void Driver::face(Vector3 point)
{
    const Vector3 way = point - player.eye();
    player.turn(yaw_of(way) - player.rotation.y, pitch_of(way) - player.head.rotation.x);
}

void Driver::save_picture(const std::string& name)
{
    if (const std::string folder = text_of("dungeon-shot-dir"); !folder.empty())
        tree().keep<Display>().save_as = folder + "/" + name + ".png";
}

void Driver::quit() { MainLoop::quit(tree()); }

std::string Driver::bag_text() const
{
    std::vector<std::string> things;
    for (const BagEntry& entry : bag_of(player)->bag().entries())
        if (!entry.is_empty())
            things.push_back(format("%s x%d", entry.item(), entry.count()));
    return things.empty() ? "(leer)" : joined(things, ", ");
}

std::string Driver::bar_text() const
{
    std::vector<std::string> things;
    for (int slot = 0; slot < SLOT_COUNT; ++slot)
        if (std::string item = bag_of(player)->bar_item(slot); !item.empty())
            things.push_back(std::move(item));
    return joined(things, ", ");
}

std::string Driver::text(Vector3 place) { return format("(%.1f, %.1f, %.1f)", place.x, place.y, place.z); }
