#include "base/text.h"
#include "game/core/game_world.h"
#include "game/core/map_profile.h"
#include "game/maps/dungeon/dungeon_guard.h"
#include "game/maps/dungeon/dungeon_rooms.h"
#include "game/maps/dungeon/dungeon_run.h"
#include "game/maps/dungeon/dungeon_world.h"
#include "game/maps/seasonal/firework_manager.h"
#include "game/people/bots/ghost_manager.h"
#include "game/people/enemies/enemy_waves.h"
#include "game/people/enemies/street_enemy.h"
#include "game/people/npc/quest_manager.h"
#include "game/people/npc/quest_server.h"
#include "game/play/combat/ctf_manager.h"
#include "game/play/items/bag_of.h"
#include "game/play/items/player_inventory.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_forces.h"
#include "game/play/player/player_interceptor.h"
#include "game/play/player/player_powers.h"
#include "game/play/realm/gm_commands.h"
#include "game/play/realm/gm_mode.h"
#include "game/play/realm/realm_bags.h"
#include "game/play/realm/realm_experience.h"
#include "game/play/realm/realm_session.h"
#include "math/scalar.h"
#include "physics/physics_world.h"

#include <algorithm>

struct GmWish {
    PlayerCharacter& player;
    GmCommands& gm;
    const Array& arguments;
    GameWorld& world = world_of(player);
    int whole(int i, int least, int most) const { return clamp(arguments[i].whole(), least, most); }
    std::string text(int i) const { return arguments[i].text(); }
    GhostManager& ghosts() const { return *world.part<GhostManager>(); }
    QuestServer& quests() const { return world.part<QuestManager>()->server; }
    PlayerInventory& bag() const { return *bag_of(player); }
    DungeonWorld* dungeon() const { return world.part<DungeonWorld>(); }
};

namespace {

void teleport(const GmWish& wish)
{
    const Vector3 here = wish.player.position;
    const Vector3 there{float(wish.arguments[0].number()), here.y, float(wish.arguments[1].number())};
    if (!there.is_finite())
        return;
    const float from = map_profile(wish.player).is_dungeon() ? here.y : 0; // there one floor lies above the other
    wish.player.forces.server_move_to(ground_at(wish.world, {there.x, from, there.z}, 400).value_or(there));
}

void go_to_npc(const GmWish& wish)
{
    const Node3D* npc = wish.world.find_npc(wish.text(0));
    if (!npc)
        return;
    const PlayerCharacter& player = wish.player;
    const auto place = [npc](int turn) {
        return npc->position + direction_of(npc->rotation.y + float(turn * PI / 4)) * 1.5f + UP * 0.3f;
    };
    int turn = 0;
    while (
        turn < 8 && physics(player).touches({place(turn), player.radius, player.height}, player.mask, player.ignored()))
        ++turn; // beside, where something stands ahead
    wish.player.forces.server_move_to(place(turn % 8));
}

void go_along_dungeon(const GmWish& wish)
{
    if (const DungeonWorld* dungeon = wish.dungeon())
        wish.player.forces.server_move_to(dungeon->path.arc_point(wish.arguments[0].number()) + UP * 0.1f);
}

// Below 0: all doors; behind the last: the boss's gate.
void open_dungeon_gate(const GmWish& wish)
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

void spawn_enemy(const GmWish& wish)
{
    const auto place = [&wish](int turn) {
        return wish.player.position + direction_of(wish.player.rotation.y + float(turn * PI / 4)) * 9;
    };
    const Vector3 ahead = place(0);
    StreetEnemy* enemy = nullptr;
    for (int turn = 0; turn < 8 && !enemy; ++turn) // beside, where something stands ahead
        enemy = wish.world.part<EnemyWaves>()->spawn_on_ground({{"t", "enemy"}, {"p", place(turn)}});
    if (!enemy)
        print("GM-Test: Gegner konnte bei (%.1f, %.1f, %.1f) nicht erscheinen.", ahead.x, ahead.y, ahead.z);
    else if (const int health = wish.arguments[0].whole(); health > 0)
        enemy->state.health = enemy->state.max_health = health;
}

void hit_enemy(const GmWish& wish)
{
    if (auto* enemy = nearest<StreetEnemy>(wish.player, [](const StreetEnemy&) { return true; }))
        enemy->take_damage(SHOT_DAMAGE, &wish.player);
}

// Wounds somebody near the nearest medic, and writes down how that goes.
void test_medic(const GmWish& wish)
{
    auto* medic
        = nearest<DungeonGuard>(wish.player, [](const DungeonGuard& guard) { return guard.role == "sanitaeter"; });
    if (!medic)
        return print("HEILTEST: kein Sanitaeter im Dungeon.");
    auto* patient = nearest<DungeonGuard>(*medic,
        [&](const DungeonGuard& guard) { return &guard != medic && guard.position.distance(medic->position) <= 10; });
    if (!patient)
        return print("HEILTEST: kein Kamerad in 10 m Umkreis des Sanitaeters.");
    patient->state.max_health = 10;
    patient->state.health = 2;
    const Vector3 at = medic->position;
    print("HEILTEST: Sanitaeter bei (%.1f, %.1f, %.1f), Patient (%s) auf 2/10 HP gesetzt.", at.x, at.y, at.z,
        patient->role);
    for (int second = 1; second <= 12; ++second)
        patient->call_after(second, [patient, second] {
            print("HEILTEST t=%d s: Patient %d/%d HP", second, patient->state.health, patient->state.max_health);
        });
}

DungeonGuard* boss_near(const GmWish& wish)
{
    auto* boss = nearest<DungeonGuard>(wish.player, [](const DungeonGuard& guard) { return guard.is_boss(); });
    if (!boss)
        print("BOSSTEST: kein Endboss da.");
    return boss;
}

void kill_boss(const GmWish& wish)
{
    DungeonGuard* boss = boss_near(wish);
    if (!boss)
        return;
    print("BOSSTEST: Boss hatte %d/%d HP, wird besiegt.", boss->state.health, boss->state.max_health);
    boss->take_damage(99999, &wish.player);
}

void shoot_boss(const GmWish& wish)
{
    DungeonGuard* boss = boss_near(wish);
    if (!boss)
        return;
    const auto hit = [&](bool is_pistol) {
        static_cast<ShotTarget&>(*boss).take_shot({wish.player, boss->position + UP, wish.player.eye(), is_pistol});
    };
    const auto slow_factor = [&] { return boss->pistol_slow_left > 0 ? 2.0 : 1.0; };
    const double before = slow_factor();
    hit(true);
    print("BOSSTEST: Pistolentreffer: HP %d/%d, Feuerabstand-Faktor vorher %.1f, nachher %.1f (Verlangsamung %.1f s)",
        boss->state.health, boss->state.max_health, before, slow_factor(), boss->pistol_slow_left);
    hit(false);
    print("BOSSTEST: Gewehrtreffer danach: HP %d/%d, Verlangsamung %.1f s (unveraendert)", boss->state.health,
        boss->state.max_health, boss->pistol_slow_left);
}

void unbind_gear(const GmWish& wish)
{
    wish.player.notice(format("%d Prägung(en) gelöst.", wish.bag().server_unbind_all()), "ui_click");
}

void spawn_ghosts(const GmWish& wish)
{
    const std::string account = RealmSession::of(wish.player).account_name_of(wish.player.peer_id);
    const int made = wish.ghosts().spawn_many(wish.whole(0, 0, 3), wish.whole(1, 1, 20), wish.whole(2, 0, 1), account,
        clamp(wish.arguments[3].number(), 0.0, 1.0));
    print("Geister: %d angelegt, jetzt %d", made, wish.ghosts().ghost_count());
}

using GmMode::GM, GmMode::TESTER;

// In alphabetical order.
constexpr GmCommand COMMANDS[] = {
    {"antidrone_reset", TESTER, 0, [](const GmWish& wish) { wish.player.interceptor.end_pause(); }},
    {"clear_bans", TESTER, 0, [](const GmWish& wish) { wish.quests().clear_bans(wish.player.peer_id); }},
    {"clear_enemies", GM, 0,
        [](const GmWish& wish) {
            for (StreetEnemy& enemy : wish.world.all(STREET_ENEMIES))
                enemy.remove();
        }},
    {"cloak_reset", TESTER, 0, [](const GmWish& wish) { wish.player.powers.end_cloak_pause(); }},
    {"ctf_reset", TESTER, 0, [](const GmWish& wish) { wish.world.part<CtfManager>()->server_reset_all(); }},
    {"dungeon_bogen", TESTER, 1, go_along_dungeon},
    {"dungeon_boss_reset", TESTER, 0,
        [](const GmWish& wish) {
            if (wish.dungeon())
                wish.dungeon()->run->fail_fight();
        }},
    {"dungeon_gate", TESTER, 2, open_dungeon_gate},
    {"firework_reset", TESTER, 0, [](const GmWish& wish) { wish.world.part<FireworkManager>()->gm_clear_cooldown(); }},
    {"ghost_clear", GM, 0, [](const GmWish& wish) { wish.ghosts().clear(); }},
    {"ghost_hats", GM, 1, [](const GmWish& wish) { wish.ghosts().set_hats(wish.arguments[0].flag()); }},
    {"ghost_list", GM, 0, [](const GmWish&) {}}, // which every command about them answers
    {"ghost_mode", GM, 2,
        [](const GmWish& wish) { wish.ghosts().set_mode(wish.arguments[0].whole(), wish.whole(1, 0, 1)); }},
    {"ghost_mode_all", GM, 1, [](const GmWish& wish) { wish.ghosts().set_mode_all(wish.whole(0, 0, 1)); }},
    {"ghost_remove", GM, 1, [](const GmWish& wish) { wish.ghosts().remove_ghost(wish.arguments[0].whole()); }},
    {"ghost_spawn", GM, 4, spawn_ghosts},
    {"give_item", GM, 2, [](const GmWish& wish) { wish.bag().server_add(wish.text(0), wish.whole(1, 1, 99)); }},
    {"god", TESTER, 0, [](const GmWish& wish) { wish.gm.set_god(wish.arguments[0].flag()); }},
    {"neues_leben", TESTER, 0,
        [](const GmWish& wish) {
            if (const DungeonWorld* dungeon = wish.world.part<DungeonWorld>())
                dungeon->run->new_life(wish.player);
        }},
    {"quest_done", GM, 1, [](const GmWish& wish) { wish.quests().finish(wish.player.peer_id, wish.text(0)); }},
    {"quest_reset", GM, 1, [](const GmWish& wish) { wish.quests().reset(wish.player.peer_id, wish.text(0)); }},
    {"set_level", GM, 1,
        [](const GmWish& wish) {
            RealmSession::of(wish.player).experience.set_level(wish.player.peer_id, wish.arguments[0].whole());
        }},
    {"skip_step", TESTER, 1, [](const GmWish& wish) { wish.quests().skip_step(wish.player.peer_id, wish.text(0)); }},
    {"teleport", TESTER, 2, teleport},
    {"test_bonus", GM, 0,
        [](const GmWish& wish) { RealmSession::of(wish.player).experience.server_dungeon_bonus(wish.player.peer_id); }},
    {"test_boss_pistole", GM, 0, shoot_boss},
    {"test_boss_toeten", GM, 0, kill_boss},
    {"test_gegner", GM, 0, spawn_enemy},
    {"test_gegner_treffer", GM, 0, hit_enemy},
    {"test_heilen", GM, 0, test_medic},
    {"unbind_gear", GM, 0, unbind_gear},
    {"zorize_reset", TESTER, 0,
        [](const GmWish& wish) {
            RealmSession::of(wish.player).bags.store_pause(wish.player.peer_id, RealmBags::NOTE, 0);
            wish.player.state.note_wait = 0;
        }},
    {"zu_npc", TESTER, 1, go_to_npc},
};

} // namespace

const GmCommand* GmCommand::find(std::string_view name)
{
    const GmCommand* command = std::ranges::find(COMMANDS, name, &GmCommand::name);
    return command == std::end(COMMANDS) ? nullptr : command;
}

void GmCommand::run(PlayerCharacter& player, GmCommands& gm, const Array& arguments) const
{
    const GmWish wish{player, gm, arguments};
    if (arguments.size() >= needed)
        deed(wish);
    if (name.starts_with("ghost_"))
        gm.tell_ghosts(wish.ghosts().list());
}
