#include "game/core/game_world.h"

#include "base/text.h"
#include "game/core/assembly.h"
#include "game/core/load_timer.h"
#include "net/spawn_root.h"
#include "scene/tree.h"
#include "system/main_loop.h"

GameWorld::GameWorld()
    : Node3D("World")
    , players(add<SpawnRoot>("Players", &build_entity))
    , enemies(add<SpawnRoot>("Enemies", &build_entity))
    , pickups(add<SpawnRoot>("Pickups", &build_entity))
    , projectiles(add<SpawnRoot>("Projectiles", &build_entity))
    , animals(add<SpawnRoot>("Animals", &build_entity))
    , mines(add<SpawnRoot>("Mines", &build_entity))
    , npcs(add<SpawnRoot>("NPCs", &build_entity))
{
}

void GameWorld::enter_world()
{
    LoadTimer::mark(*this, "Welt: Aufbau beginnt (Programmstart und Szene geladen)");
    prepare_display(tree());
    _is_built = !has_map() || build_map(*this);
    if (!_is_built) {
        error_line("Keine Wendelmoor-Map in dieser Szene gefunden.");
        if (!has_display())
            MainLoop::quit(tree(), 1); // a server without a port helps nobody
        return;
    }
    LoadTimer::mark(*this, "Stadt und Umgebung gebaut");
    add_world_parts(*this);
    LoadTimer::mark(*this, "Welt fertig (alle Verwalter angelegt)");
}

void GameWorld::ready()
{
    if (_is_built && starts_session())
        _start();
}

Task<> GameWorld::_start()
{
    co_await after_steps(2); // bodies and areas have found each other by then
    start_session(*this);
}

Node& GameWorld::spawn(SpawnRoot& root, Record record)
{
    record.set("n", record.text("t") + std::to_string(++_spawn_counter));
    return root.spawn(record);
}

Node3D* GameWorld::find_npc(const std::string& npc_id) const { return npcs.child<Node3D>("NPC_" + npc_id); }

GameWorld& world_of(const Node& node) { return static_cast<GameWorld&>(*node.tree().scene()); }
