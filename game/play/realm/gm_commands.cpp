#include "game/play/realm/gm_commands.h"

#include "base/text.h"
#include "files/json.h"
#include "game/core/game_world.h"
#include "game/core/map_profile.h"
#include "game/maps/dungeon/dungeon_guard.h"
#include "game/maps/dungeon/dungeon_rooms.h"
#include "game/maps/dungeon/dungeon_run.h"
#include "game/maps/dungeon/dungeon_world.h"
#include "game/maps/seasonal/firework_manager.h"
#include "game/people/bots/ghost_manager.h"
#include "game/people/enemies/street_enemy.h"
#include "game/people/npc/quest_manager.h"
#include "game/people/npc/quest_server.h"
#include "game/play/combat/ctf_manager.h"
#include "game/play/items/player_inventory.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_forces.h"
#include "game/play/player/player_health.h"
#include "game/play/player/player_interceptor.h"
#include "game/play/player/player_powers.h"
#include "game/play/realm/gm_mode.h"
#include "game/play/realm/realm_bags.h"
#include "game/play/realm/realm_experience.h"
#include "game/play/realm/realm_session.h"
#include "math/scalar.h"
#include "net/remote_calls.h"
#include "scene/tree.h"

#include <algorithm>
#include <set>

namespace {

// Accounts that can't be hurt, as long as the server runs. Kept by the tree.
struct GodAccounts {
    std::set<std::string> names;
};

// --- What the commands do ----------------------------------------------------------------------

struct Wish {
    PlayerCharacter& player;
    const Array& arguments;
    GameWorld& world = world_of(player);
    int whole(int i, int least, int most) const { return clamp(arguments[i].whole(), least, most); }
    std::string text(int i) const { return arguments[i].text(); }
    GhostManager& ghosts() const { return *world.part<GhostManager>(); }
    QuestServer& quests() const { return world.part<QuestManager>()->server; }
    PlayerInventory& bag() const { return *player.child<PlayerInventory>("Inventory"); }
    DungeonWorld* dungeon() const { return world.part<DungeonWorld>(); }
};

void set_god(const Wish& wish)
{
    const bool on = wish.arguments[0].flag();
    wish.player.health.is_invulnerable = on;
    const std::string account = RealmSession::of(wish.player).account_name_of(wish.player.peer_id);
    std::set<std::string>& gods = wish.player.tree().keep<GodAccounts>().names;
    on ? void(gods.insert(account)) : void(gods.erase(account));
}

void teleport(const Wish& wish)
{
    const Vector3 here = wish.player.position;
    const Vector3 there{float(wish.arguments[0].number()), here.y, float(wish.arguments[1].number())};
    if (!there.is_finite())
        return;
    const float from = map_profile(wish.player).is_dungeon() ? here.y : 0; // there one floor lies above the other
    wish.player.forces.server_move_to(ground_at(wish.world, {there.x, from, there.z}, 400).value_or(there));
}

void go_to_npc(const Wish& wish)
{
    if (const Node3D* npc = wish.world.find_npc(wish.text(0)))
        wish.player.forces.server_move_to(npc->position + direction_of(npc->rotation.y) * 1.5f + UP * 0.3f);
}

void go_along_dungeon(const Wish& wish)
{
    if (const DungeonWorld* dungeon = wish.dungeon())
        wish.player.forces.server_move_to(dungeon->path.arc_point(wish.arguments[0].number()) + UP * 0.1f);
}

// Below 0: all doors; behind the last: the boss's gate.
void open_dungeon_gate(const Wish& wish)
{
    DungeonWorld* dungeon = wish.dungeon();
    if (!dungeon)
        return;
    const int wanted = wish.arguments[0].whole();
    const bool is_open = wish.arguments[1].flag();
    for (int door = 0; door < DungeonRooms::DOORS; ++door)
        if (wanted < 0 || wanted == door)
            dungeon->run->open_door(door, is_open);
    if (wanted >= DungeonRooms::DOORS)
        dungeon->run->state.is_boss_gate_open = is_open;
}

template<class Enemy, class Fits>
Enemy* nearest(const Node3D& to, Fits fits)
{
    Enemy* found = nullptr;
    for (StreetEnemy& enemy : to.all(STREET_ENEMIES))
        if (auto* candidate = dynamic_cast<Enemy*>(&enemy); candidate && enemy.is_alive() && fits(*candidate)
            && (!found || enemy.position.distance(to.position) < found->position.distance(to.position)))
            found = candidate;
    return found;
}

void spawn_enemy(const Wish& wish)
{
    const Vector3 ahead = wish.player.position + direction_of(wish.player.rotation.y) * 9;
    auto& enemy = wish.world.spawn<StreetEnemy>(
        wish.world.enemies, {{"t", "enemy"}, {"p", ground_at(wish.world, ahead, 5).value_or(ahead)}});
    if (const int health = wish.arguments[0].whole(); health > 0)
        enemy.state.health = enemy.state.max_health = health;
}

void hit_enemy(const Wish& wish)
{
    if (auto* enemy = nearest<StreetEnemy>(wish.player, [](const StreetEnemy&) { return true; }))
        enemy->take_damage(SHOT_DAMAGE, &wish.player);
}

// Wounds somebody beside the nearest medic and writes down how that goes.
void test_medic(const Wish& wish)
{
    auto* medic
        = nearest<DungeonGuard>(wish.player, [](const DungeonGuard& guard) { return guard.role == "sanitaeter"; });
    auto* patient = medic
        ? nearest<StreetEnemy>(*medic,
            [&](const StreetEnemy& enemy) { return &enemy != medic && enemy.position.distance(medic->position) <= 10; })
        : nullptr;
    if (!patient)
        return print("HEILTEST: kein Sanitaeter mit jemandem daneben.");
    patient->state.health = 2;
    patient->state.max_health = 10;
    for (int second = 0; second <= 12; ++second)
        patient->call_after(second, [patient, second] {
            print("HEILTEST: nach %d s %d von %d HP", second, patient->state.health, patient->state.max_health);
        });
}

DungeonGuard* boss_near(const Wish& wish)
{
    auto* boss = nearest<DungeonGuard>(wish.player, [](const DungeonGuard& guard) { return guard.is_boss(); });
    if (!boss)
        print("BOSSTEST: kein Endboss da.");
    return boss;
}

void kill_boss(const Wish& wish)
{
    if (DungeonGuard* boss = boss_near(wish))
        boss->take_damage(99999, &wish.player);
}

void shoot_boss(const Wish& wish)
{
    DungeonGuard* boss = boss_near(wish);
    if (!boss)
        return;
    for (const bool is_pistol : {true, false}) {
        static_cast<ShotTarget&>(*boss).take_shot({wish.player, boss->position + UP, wish.player.eye(), is_pistol});
        print("BOSSTEST: %s, noch %d HP, %.1f s langsamer", is_pistol ? "Pistole" : "Gewehr", boss->state.health,
            boss->pistol_slow_left);
    }
}

void unbind_gear(const Wish& wish)
{
    wish.player.notice(format("%d Prägung(en) gelöst.", wish.bag().server_unbind_all()), "ui_click");
}

void spawn_ghosts(const Wish& wish)
{
    const std::string account = RealmSession::of(wish.player).account_name_of(wish.player.peer_id);
    const int made = wish.ghosts().spawn_many(wish.whole(0, 0, 3), wish.whole(1, 1, 20), wish.whole(2, 0, 1), account,
        clamp(wish.arguments[3].number(), 0.0, 1.0));
    print("Geister: %d angelegt, jetzt %d", made, wish.ghosts().ghost_count());
}

struct Command {
    std::string_view name;
    int level;  // of the account
    int needed; // arguments; without them nothing happens
    void (*run)(const Wish&);
};

using GmMode::GM, GmMode::TESTER;

// In alphabetical order.
constexpr Command COMMANDS[] = {
    {"antidrone_reset", TESTER, 0, [](const Wish& wish) { wish.player.interceptor.end_pause(); }},
    {"clear_bans", TESTER, 0, [](const Wish& wish) { wish.quests().clear_bans(wish.player.peer_id); }},
    {"clear_enemies", GM, 0,
        [](const Wish& wish) {
            for (StreetEnemy& enemy : wish.world.all(STREET_ENEMIES))
                enemy.remove();
        }},
    {"cloak_reset", TESTER, 0, [](const Wish& wish) { wish.player.powers.end_cloak_pause(); }},
    {"ctf_reset", TESTER, 0, [](const Wish& wish) { wish.world.part<CtfManager>()->server_reset_all(); }},
    {"dungeon_bogen", TESTER, 1, go_along_dungeon},
    {"dungeon_boss_reset", TESTER, 0,
        [](const Wish& wish) {
            if (wish.dungeon())
                wish.dungeon()->run->fail_fight();
        }},
    {"dungeon_gate", TESTER, 2, open_dungeon_gate},
    {"firework_reset", TESTER, 0, [](const Wish& wish) { wish.world.part<FireworkManager>()->gm_clear_cooldown(); }},
    {"ghost_clear", GM, 0, [](const Wish& wish) { wish.ghosts().clear(); }},
    {"ghost_hats", GM, 1, [](const Wish& wish) { wish.ghosts().set_hats(wish.arguments[0].flag()); }},
    {"ghost_list", GM, 0, [](const Wish&) {}}, // which every command about them answers
    {"ghost_mode", GM, 2,
        [](const Wish& wish) { wish.ghosts().set_mode(wish.arguments[0].whole(), wish.whole(1, 0, 1)); }},
    {"ghost_mode_all", GM, 1, [](const Wish& wish) { wish.ghosts().set_mode_all(wish.whole(0, 0, 1)); }},
    {"ghost_remove", GM, 1, [](const Wish& wish) { wish.ghosts().remove_ghost(wish.arguments[0].whole()); }},
    {"ghost_spawn", GM, 4, spawn_ghosts},
    {"give_item", GM, 2, [](const Wish& wish) { wish.bag().server_add(wish.text(0), wish.whole(1, 1, 99)); }},
    {"god", TESTER, 0, set_god},
    {"neues_leben", TESTER, 0,
        [](const Wish& wish) {
            if (map_profile(wish.player).is_dungeon())
                RealmSession::of(wish.player).bags.new_life(wish.player);
        }},
    {"quest_done", GM, 1, [](const Wish& wish) { wish.quests().finish(wish.player.peer_id, wish.text(0)); }},
    {"quest_reset", GM, 1, [](const Wish& wish) { wish.quests().reset(wish.player.peer_id, wish.text(0)); }},
    {"set_level", GM, 1,
        [](const Wish& wish) {
            RealmSession::of(wish.player).experience.set_level(wish.player.peer_id, wish.arguments[0].whole());
        }},
    {"skip_step", TESTER, 1, [](const Wish& wish) { wish.quests().skip_step(wish.player.peer_id, wish.text(0)); }},
    {"teleport", TESTER, 2, teleport},
    {"test_bonus", GM, 0,
        [](const Wish& wish) { RealmSession::of(wish.player).experience.server_dungeon_bonus(wish.player.peer_id); }},
    {"test_boss_pistole", GM, 0, shoot_boss},
    {"test_boss_toeten", GM, 0, kill_boss},
    {"test_gegner", GM, 0, spawn_enemy},
    {"test_gegner_treffer", GM, 0, hit_enemy},
    {"test_heilen", GM, 0, test_medic},
    {"unbind_gear", GM, 0, unbind_gear},
    {"zorize_reset", TESTER, 0,
        [](const Wish& wish) {
            RealmSession::of(wish.player).bags.store_pause(wish.player.peer_id, RealmBags::NOTE, 0);
            wish.player.state.note_wait = 0;
        }},
    {"zu_npc", TESTER, 1, go_to_npc},
};

} // namespace

// --- Asked and answered ------------------------------------------------------------------------

GmCommands::GmCommands(PlayerCharacter& player) : PlayerPart(player, "Gm")
{
    static const RemoteCalls CALLS = {
        {"_gm_ghosts", &GmCommands::_gm_ghosts, SERVER},
        {"_gm_info", &GmCommands::_gm_info, SERVER},
        {"request_gm", &GmCommands::request_gm, OWNER, {.most_per_second = 5}},
    };
    answers(CALLS);
}

void GmCommands::ready()
{
    if (!is_server())
        return;
    const RealmSession& realm = RealmSession::of(*this);
    player.health.is_invulnerable = realm.gm_level(player.peer_id) > GmMode::OFF
        && tree().keep<GodAccounts>().names.contains(realm.account_name_of(player.peer_id));
}

void GmCommands::ask(const std::string& command, const Array& arguments)
{
    to_server(&GmCommands::request_gm, command, arguments);
}

void GmCommands::request_gm(Text<32> name, Array arguments)
{
    const RealmSession& realm = RealmSession::of(*this);
    player.admin_level = realm.gm_level(player.peer_id);
    if (name == "info")
        return _inform();
    const std::string account = realm.account_name_of(player.peer_id), level = GmMode::NAMES[player.admin_level];
    const Command* command = std::ranges::find(COMMANDS, name, &Command::name);
    if (command == std::end(COMMANDS) || player.admin_level < command->level)
        return print("GM-Aktion ABGELEHNT: Konto %s (Stufe %s) Befehl %s", account, level, name);
    if (name != "ghost_list")
        print("GM-Aktion: Konto %s (Stufe %s) Befehl %s %s", account, level, name, to_json(Value(arguments)));
    if (arguments.size() >= command->needed)
        command->run({player, arguments});
    if (name.starts_with("ghost_"))
        to_owner(&GmCommands::_gm_ghosts, world_of(*this).part<GhostManager>()->list());
    if (name == "god")
        _inform();
}

void GmCommands::_inform() { to_owner(&GmCommands::_gm_info, player.admin_level, player.health.is_invulnerable); }

void GmCommands::_gm_info(int level, bool is_god)
{
    player.admin_level = level;
    player.health.is_invulnerable = is_god && level > 0;
    informed();
}

void GmCommands::_gm_ghosts(Array list) { ghosts_listed(list); }
