#include "game/app/start/dungeon_driver.h"

#include "base/letters.h"
#include "base/text.h"
#include "game/core/game_world.h"
#include "game/core/input/actions.h"
#include "game/core/shock_gun.h"
#include "game/looks/effects/hp_bar.h"
#include "game/maps/dungeon/dungeon_guard.h"
#include "game/maps/dungeon/dungeon_rules.h"
#include "game/maps/dungeon/dungeon_world.h"
#include "game/people/npc/quest_manager.h"
#include "game/play/items/player_inventory.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_requests.h"
#include "game/play/weapons/carried_glow.h"
#include "game/play/weapons/glow_stick.h"
#include "game/play/weapons/player_hands.h"
#include "game/play/weapons/shock_rifle.h"
#include "input/input.h"
#include "net/remote_calls.h"
#include "render/light.h"
#include "scene/tree.h"

#include <algorithm>
#include <map>

namespace {

struct Supply {
    const char *giver, *quest;
    bool is_free = true; // else another choice of the same life stands in its way
};
constexpr Supply SUPPLIES[] = {
    {"waffenmeister_konrad", "dg_waffe_shock"},
    {"waffenmeister_konrad", "dg_waffe_gewehr"},
    {"waffenmeister_konrad", "dg_waffe_pistole"},
    {"granatenwartin_hedwig", "dg_verbrauch_granate"},
    {"granatenwartin_hedwig", "dg_verbrauch_rauch", false},
    {"ausruester_tilo", "dg_zub_lampe"},
    {"ausruester_tilo", "dg_zub_knicklicht"},
    {"ausruester_tilo", "dg_zub_laser"},
    {"ausruester_tilo", "dg_zub_verband", false},
};

} // namespace

DungeonDriver::DungeonDriver(PlayerCharacter& player)
    : Driver("Dungeontest", player)
    , _dungeon(*world.part<DungeonWorld>())
{
}

void DungeonDriver::ready()
{
    if (is_asked_for("dungeon-supply-test"))
        _fetch_supplies();
    if (is_asked_for("dungeon-hp-test"))
        _measure_enemies();
    if (is_asked_for("dungeon-ki-test"))
        _watch_post();
    if (is_asked_for("dungeon-boss-test"))
        _fight_boss();
}

// What is told

void DungeonDriver::_tell_layout(const char* tag) const
{
    print("%s: Seed %d, %d Galerien, %d Deckungen", tag, _dungeon.layout_seed(),
        int(_dungeon.layout().galleries.size()), int(_dungeon.layout().cover_points.size()));
}

std::string DungeonDriver::_enemies_text() const
{
    std::vector<std::string> enemies;
    for (const StreetEnemy& enemy : all(STREET_ENEMIES))
        enemies.push_back(
            format("%d/%d HP, lebt: %s", enemy.state.health, enemy.state.max_health, yes(enemy.is_alive())));
    return enemies.empty() ? "(kein Gegner)" : joined(enemies, ", ");
}

std::string DungeonDriver::_blocked_text() const { return joined(world.part<QuestManager>()->blocked(), ", "); }

std::string DungeonDriver::_experience_text() const
{
    return format("XP %d/%d Level %d", player.state.xp, player.state.xp_next, player.state.level);
}

StreetEnemy* DungeonDriver::_nearest_enemy() const
{
    StreetEnemy* found = nullptr;
    for (StreetEnemy& enemy : all(STREET_ENEMIES))
        if (enemy.is_alive()
            && (!found || enemy.position.distance(player.position) < found->position.distance(player.position)))
            found = &enemy;
    return found;
}

DungeonGuard* DungeonDriver::_guard(std::string_view role) const
{
    for (StreetEnemy& enemy : all(STREET_ENEMIES))
        if (auto* guard = dynamic_cast<DungeonGuard*>(&enemy); guard && guard->role == role)
            return guard;
    return nullptr;
}

// Supplies

Task<> DungeonDriver::_fetch_supplies()
{
    co_await after(2);
    ask("set_level", {15}); // from which one comes here
    ask("god", {true});
    print("SUPPLYTEST beim Betreten: Position %s", text(player.position));
    _tell_layout("SUPPLYTEST Layout beim Client");
    ask("teleport", {4.5, -7.5});
    co_await after(3);
    print("SUPPLYTEST Start, Position %s, Tasche: %s", text(player.position), bag_text());
    for (const auto& [giver, quest, is_free] : SUPPLIES) {
        Task<> fetching = _fetch(quest);
        co_await fetching;
        print("SUPPLYTEST %s (erwartet: %s) -> Tasche: %s | Leiste: %s", quest, is_free ? "ja" : "gesperrt", bag_text(),
            bar_text());
    }
    ask("neues_leben");
    co_await after(1.5);
    print("SUPPLYTEST nach neuem Leben, Tasche: %s", bag_text());
    for (const char* quest : {"dg_waffe_gewehr", "dg_verbrauch_cluster"}) {
        Task<> fetching = _fetch(quest);
        co_await fetching;
    }
    print("SUPPLYTEST danach gewehr + cluster geholt, Tasche: %s", bag_text());

    Task<> charging = _charge_shock_rifle();
    co_await charging;
    Task<> lighting = _light_glow_stick();
    co_await lighting;
    print("SHOCKTEST Ladung zurueckgesetzt (kein echter Ball im Test): Ladung %.1f, Ball weg: %s",
        player.hands.shock_rifle().charge() * ShockGun::BALL_CHARGE_TIME, yes(!_has_ball()));
    ask("god", {false}); // or the account stays so, in its next games, too
    co_await after(0.5);
    print("SUPPLYTEST fertig");
    quit();
}

// Only who stands before them gets something.
Task<> DungeonDriver::_fetch(std::string quest)
{
    const char* giver = quest.starts_with("dg_waffe") ? "waffenmeister_konrad"
        : quest.starts_with("dg_verbrauch")           ? "granatenwartin_hedwig"
                                                      : "ausruester_tilo";
    const Node3D* npc = world.find_npc(giver);
    if (npc && npc->position.distance(player.position) > 2) {
        ask("zu_npc", {giver});
        co_await after(1);
    }
    accept(giver, quest);
    co_await after(1.2);
}

bool DungeonDriver::_has_ball() const { return player.hands.muzzle().child("Schockball") != nullptr; }

Task<> DungeonDriver::_charge_shock_rifle()
{
    Task<> fetching = _fetch("dg_waffe_shock");
    co_await fetching;
    int slot = 0;
    while (slot < SLOT_COUNT && player.hands.slot_item(slot) != ItemKind::SHOCK_BLACK)
        ++slot;
    if (slot == SLOT_COUNT) {
        print("SHOCKTEST keine Shock-Waffe in der Leiste: %s", bar_text());
        co_return;
    }
    player.hands.select_slot(slot);
    Input& input = tree().keep<Input>();
    const ShockRifle& rifle = player.hands.shock_rifle();
    const auto charged = [&] { return rifle.charge() * ShockGun::BALL_CHARGE_TIME; };

    input.feed(ALT_FIRE, *this, 1);
    co_await after_steps(120); // its own time, whatever the pictures take
    print("SHOCKTEST 2 s geladen: Ladung %.1f, Ball sichtbar: %s", charged(), yes(_has_ball()));
    save_picture("shock_balken_80");
    co_await after_frames(2);
    input.feed(ALT_FIRE, *this, 0);
    co_await after(0.2);
    print("SHOCKTEST zu frueh losgelassen: Ladung %.1f, Ball weg: %s", charged(), yes(!_has_ball()));
    input.feed(ALT_FIRE, *this, 1);
    co_await after_steps(330);
    print("SHOCKTEST 5,5 s geladen: Ladung %.1f (Grenze %.1f)", charged(), ShockGun::BALL_CHARGE_TIME);
    save_picture("shock_balken_voll");
    co_await after_frames(2);
    player.hands.select_slot((slot + 1) % SLOT_COUNT); // loses the charge without a shot
    co_await after(0.2);
    input.feed(ALT_FIRE, *this, 0);
    co_await after(1);
}

void DungeonDriver::_tell_carried_light() const
{
    const auto* carried = player.find<CarriedGlow>();
    if (const auto* lamp = carried ? carried->find<PointLight>() : nullptr)
        print("GLOWTEST Koerperlicht: Energie %.2f, Reichweite %.1f, sichtbar %s, Position %s", lamp->energy,
            lamp->range, yes(carried->is_shown), text(lamp->world_position()));
    print("GLOWTEST Lichter im Baum: %d", int(count(LIGHTS)));
}

Task<> DungeonDriver::_light_glow_stick()
{
    const Node3D* tilo = world.find_npc("ausruester_tilo");
    print("GLOWTEST vor dem Holen: Spieler %s, Tilo %s, gesperrt (Client): %s", text(player.position),
        tilo ? text(tilo->position) : "?", _blocked_text());
    Task<> fetching = _fetch("dg_zub_knicklicht");
    co_await fetching;
    print("GLOWTEST Tasche: %s | gesperrt (Client): %s", bag_text(), _blocked_text());
    ask("teleport", {-9.0, -28.5});
    co_await after(3);
    save_picture("glow_0_dunkel");
    co_await after_frames(2);
    const PlayerStateRecord& state = player.state;
    player.requests.to_server(&PlayerRequests::request_glowstick, false, player.hands.muzzle_position(), player.view());
    for (int t = 1; t <= 10; ++t) {
        co_await after(1);
        print("GLOWTEST t=%d s: glow_left %.1f, glow_cooldown %.1f, aktiver Slot %d, Spieler lebt: %s", t,
            double(state.glow_left), double(state.glow_cooldown), int(player.motion.active_slot),
            yes(player.is_alive()));
        if (t == 3)
            save_picture("glow_1a_nach_3s");
        if (t == 5)
            _tell_carried_light();
    }
    const GlowStick::Light& light = GlowStick::light_on(world);
    print("GLOWTEST geknickt: Leuchtdauer %.0f s (erwartet %.0f), Pause %.0f s (erwartet %.0f), Licht %.1f / %.0f m, "
          "Position %s",
        double(state.glow_left), light.glow_time, double(state.glow_cooldown), light.pause, light.energy, light.range,
        text(player.position));
    save_picture("glow_1_am_koerper");
    co_await after_frames(2);
    player.requests.to_server(&PlayerRequests::request_glowstick, true, player.hands.muzzle_position(), player.view());
    co_await after(6);
    print("GLOWTEST geworfen: Knicklichter am Boden: %d, Leuchtdauer in der Hand %.0f", int(count(GLOW_STICKS)),
        double(state.glow_left));
    save_picture("glow_2_geworfen");
    co_await after_frames(2);
}

// Enemies

Task<> DungeonDriver::_measure_enemies()
{
    co_await after(2);
    std::vector<std::string> groups;
    for (int players = 1; players <= 6; ++players)
        groups.push_back(format("%d Spieler: %d HP", players, DungeonRules::enemy_hp(players)));
    print("HPTEST Gegner-HP nach Gruppengroesse: %s", joined(groups, ", "));
    print("HPTEST Schaden in HP: BB 20 -> %d, Explosion 40 -> %d, Explosion 60 -> %d", DungeonRules::enemy_damage(20),
        DungeonRules::enemy_damage(40), DungeonRules::enemy_damage(60));
    ask("test_gegner");
    co_await after(2);
    print("HPTEST Gegner nach Gruppengroesse (1 Spieler): %s", _enemies_text());
    ask("test_gegner_treffer");
    co_await after(1.5);
    print("HPTEST nach einem Treffer: %s", _enemies_text());
    co_await after(6);
    ask("test_gegner", {10});
    co_await after(2.5);
    ask("test_gegner_treffer");
    co_await after(1);
    print("HPTEST 10-HP-Gegner nach 1 Treffer: %s", _enemies_text());
    for (int i = 0; i < 3; ++i) {
        ask("test_gegner_treffer");
        co_await after(0.6);
    }
    co_await after(1);
    print("HPTEST 10-HP-Gegner nach 4 Treffern: %s", _enemies_text());
    save_picture("hp_gegner_60");
    co_await after_frames(2);
    print("HPTEST fertig");
    quit();
}

// The first one behind low cover that is worth a walk.
DungeonGuard* DungeonDriver::_first_post() const
{
    constexpr double FAR_IN = 140;
    DungeonGuard* found = nullptr;
    double nearest = _dungeon.path.length();
    for (StreetEnemy& enemy : all(STREET_ENEMIES)) {
        auto* guard = dynamic_cast<DungeonGuard*>(&enemy);
        if (!guard || guard->role != "posten")
            continue;
        const double arc = _dungeon.path.nearest_arc(guard->position, guard->position.y);
        const bool has_cover = std::ranges::any_of(_dungeon.layout().cover_points, [&](const DungeonCoverPoint& cover) {
            return cover.height <= 1.2f && cover.pos.distance(guard->position) <= 2;
        });
        if (has_cover && arc > FAR_IN && arc < nearest) {
            nearest = arc;
            found = guard;
        }
    }
    return found;
}

Task<> DungeonDriver::_watch_post()
{
    co_await after(3);
    std::map<std::string, int> roles;
    for (StreetEnemy& enemy : all(STREET_ENEMIES))
        if (const auto* guard = dynamic_cast<DungeonGuard*>(&enemy))
            ++roles[guard->role];
    std::vector<std::string> counts;
    for (const auto& [role, number] : roles)
        counts.push_back(format("%s %d", role, number));
    print("KITEST Gegner im Dungeon (Client): %s", joined(counts, ", "));
    _tell_layout("KITEST Layout");
    const Handle<DungeonGuard> post = _first_post();
    if (!post) {
        print("KITEST kein Posten gefunden");
        co_return;
    }

    const double arc = _dungeon.path.nearest_arc(post->position, post->position.y);
    ask("god", {true}); // or the fight is over before there is something to see
    print("KITEST erster Posten bei %.0f m Gang, springe auf %.0f m", arc, arc - 10);
    for (int i = 0; i < 6 && post && post->position.distance(player.position) > 40; ++i) {
        ask("dungeon_bogen", {arc - 10});
        co_await after(1.5);
    }
    if (post)
        face(post->position + UP);
    co_await after(0.3);
    save_picture("ki_blick_auf_posten");
    co_await after_frames(2);
    const Handle<StreetEnemy> struck = _nearest_enemy();
    ask("test_gegner_treffer");
    if (struck)
        face(struck->position + UP);
    co_await after(1.5);
    save_picture("ki_gegner_getroffen");
    print("KITEST nach dem Sprung: Figur bei %s, Posten bei %s", text(player.position),
        post ? text(post->position) : "?");
    for (int t = 1; t <= 14 && post; ++t) {
        co_await after(1);
        if (!post)
            break;
        const HpBar* bar = post->find<HpBar>();
        print("KITEST t=%d s: eigene HP %d, Posten geduckt: %s, Plakette sichtbar: %s, Posten HP %d/%d, Abstand %.1f m",
            t, player.state.health, yes(post->state.crouched), bar ? yes(bar->is_shown) : "?", post->state.health,
            post->state.max_health, post->position.distance(player.position));
        if (t == 9)
            save_picture("ki_gefecht");
    }
    if (const DungeonGuard* medic = _guard("sanitaeter")) {
        const double there = _dungeon.path.nearest_arc(medic->position, medic->position.y);
        ask("dungeon_bogen", {std::max(there - 25, 5.0)});
        co_await after(2);
        ask("test_heilen");
        co_await after(14);
    }
    ask("god", {false});
    co_await after(0.5);
    print("KITEST fertig");
    quit();
}

Task<> DungeonDriver::_fight_boss()
{
    co_await after(2);
    ask("dungeon_bogen", {_dungeon.path.length() - 3});
    co_await after(1);
    face(_dungeon.boss_center + UP * 1.6f);
    tree().keep<Input>().feed(MOVE_FORWARD, *this, 1); // the fight begins with somebody in the arena
    co_await after(4);
    tree().keep<Input>().feed(MOVE_FORWARD, *this, 0);
    Handle<DungeonGuard> boss;
    for (int i = 0; i < 15 && !boss; ++i) {
        co_await after(1);
        boss = _guard("boss");
    }
    if (!boss) {
        print("BOSSKLIENT kein Endboss gefunden");
        quit();
        co_return;
    }
    std::vector<std::string> groups;
    for (int players = 1; players <= DungeonRules::GROUP_SIZE; ++players)
        groups.push_back(std::to_string(DungeonRules::boss_hp(players)));
    print("BOSSKLIENT Boss: Groesse %.1f (Spieler 1,0), HP %d/%d (1 Spieler), Boss-HP je Gruppe: %s", boss->kind.size,
        boss->state.health, boss->state.max_health, joined(groups, ", "));
    print("BOSSKLIENT Portal vorher offen: %s, %s, eigene HP %d", yes(_dungeon.is_portal_open()), _experience_text(),
        player.state.health);
    for (int t = 1; t <= 26; ++t) {
        co_await after(1);
        if (!boss)
            break;
        print("BOSSKLIENT t=%d s: eigene HP %d, Boss HP %d/%d, Abstand %.1f m", t, player.state.health,
            boss->state.health, boss->state.max_health, boss->position.distance(player.position));
        for (const int i : {3, 5, 6, 7, 9, 13, 16, 19})
            if (t == i + 1)
                save_picture(format("boss_arena_%d", i));
    }
    ask("test_boss_pistole");
    co_await after(1.5);
    ask("test_boss_toeten");
    co_await after(3);
    print("BOSSKLIENT nach dem Sieg: Boss lebt: %s, Portal offen (Client): %s, %s", yes(boss && boss->is_alive()),
        yes(_dungeon.is_portal_open()), _experience_text());
    for (int i = 0; i < 2; ++i) {
        ask("test_bonus");
        co_await after(1.5);
    }
    print("BOSSKLIENT nach 3 Anforderungen: %s", _experience_text());
    print("BOSSKLIENT fertig");
    quit();
}
