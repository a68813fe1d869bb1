#include "game/maps/dungeon/dungeon_run.h"

#include "base/random.h"
#include "base/text.h"
#include "game/core/game_world.h"
#include "game/core/input/touch_settings.h"
#include "game/core/sound/sound.h"
#include "game/maps/dungeon/boss_mind.h"
#include "game/maps/dungeon/boss_rewards.h"
#include "game/maps/dungeon/dungeon_arena.h"
#include "game/maps/dungeon/dungeon_enemy_plan.h"
#include "game/maps/dungeon/dungeon_guard.h"
#include "game/maps/dungeon/dungeon_rooms.h"
#include "game/maps/dungeon/dungeon_rules.h"
#include "game/maps/dungeon/dungeon_world.h"
#include "game/people/npc/quest_manager.h"
#include "game/people/npc/quest_npc.h"
#include "game/people/npc/quest_server.h"
#include "game/play/items/boss_loot.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_events.h"
#include "game/play/player/player_health.h"
#include "game/play/player/usable.h"
#include "game/play/realm/gm_mode.h"
#include "game/play/realm/realm_bags.h"
#include "game/play/realm/realm_session.h"
#include "game/play/session/admission.h"
#include "game/screen/windows/player_hud.h"
#include "game/screen/windows/player_windows.h"
#include "math/scalar.h"
#include "net/remote_calls.h"
#include "net/spawn_root.h"
#include "net/synchronizer.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float ARENA_REACH = 26, REWARD_REACH = 60;
constexpr double STAYS_OPEN = 20; // a side room's door, fully open
constexpr double LOST_AFTER = 3;  // seconds in which nobody stands in the arena
constexpr int END_DOOR = DungeonRooms::END_DOOR;

} // namespace

// Why a door stays shut.
struct DungeonRun::Refusal {
    const char* notice; // for who tries all the same
    const char* hint;   // for who stands before it
};

const RemoteCalls DungeonRun::CALLS
    = {{"request_gate_open", &DungeonRun::request_gate_open, ANYONE, {.most_per_second = 2}}};

DungeonRun::DungeonRun(DungeonWorld& dungeon) : Node("Lauf"), _dungeon(dungeon), _world(world_of(dungeon))
{
    static const Fields<State> STATE = {
        {":layout_seed", &State::layout_seed},
        {":unlocked", &State::unlocked},
        {":open", &State::open},
        {":is_boss_gate_open", &State::is_boss_gate_open},
        {":is_portal_open", &State::is_portal_open},
        {":phase", &State::phase},
    };
    answers(CALLS);
    sync(state, STATE, {}, [this](const State& before) { _changed(before); });
}

void DungeonRun::ready()
{
    _world.part<Admission>()->describing_player.connect(*this, [this](int, Record&) {
        if (is_server() && _world.part<Admission>()->real_player_count() == 0)
            begin();
    });
    if (QuestManager* quests = _world.part<QuestManager>())
        quests->server.password_told.connect(*this, &DungeonRun::unlock_door);
    tree().keep<Uses>().offers[Uses::GATE] = [run = Handle<DungeonRun>(*this)](const PlayerCharacter& player) {
        return run ? run->_use_for(player) : Use{};
    };
    tree().keep<PlayerEvents>().happened.connect(*this, [this](const PlayerEvent& event) {
        if (event.name == std::string_view("respawn"))
            new_life(event.player);
    });
}

Use DungeonRun::_use_for(const PlayerCharacter& player) const
{
    const int door = closed_door_near(player);
    if (door < 0)
        return {};
    const Refusal* refusal = _refusal(player, door);
    const char* key = tree().keep<TouchSettings>().active() ? "rechten Knopf" : "[E]";
    return {.touch = "TÜR\nHALTEN",
        .hint = refusal ? fill(refusal->hint, {door + 1}) : format("%s halten: Schutztür %d öffnen", key, door + 1)};
}

void DungeonRun::new_life(PlayerCharacter& player)
{
    if (player.realm)
        _world.part<RealmSession>()->bags.new_life(player);
    if (QuestManager* quests = _world.part<QuestManager>())
        quests->server.new_life(player.peer_id);
}

// On all machines, newcomers' too.
void DungeonRun::_changed(const State& before)
{
    const bool at_once = network().is_catching_up() || state.layout_seed != before.layout_seed;
    if (state.layout_seed != _dungeon.layout_seed())
        _dungeon.rebuild_obstacles(state.layout_seed);
    for (int i = 0; i < DungeonRooms::DOORS; ++i) {
        DungeonDoor& door = _dungeon.rooms->door(i);
        bool is_open = state.open >> i & 1;
        if (is_open != door.is_open())
            at_once ? door.put(is_open) : door.set_open(is_open);
    }
    if (state.is_boss_gate_open != _dungeon.arena->is_boss_gate_open())
        _dungeon.arena->set_boss_gate(state.is_boss_gate_open, at_once);
    if (state.is_portal_open != before.is_portal_open)
        _dungeon.set_portal_open(state.is_portal_open); // newcomers see it open, too
}

void DungeonRun::begin()
{
    state = {};
    state.layout_seed = Random().whole(1, 2000000000);
    _is_fighting = _is_arena_occupied = false;
    _empty_time = 0;
    for (int& schedule : _schedules)
        ++schedule;
    _dungeon.rebuild_obstacles(state.layout_seed); // before anybody is put among them
    _spawn_enemies();
    print("Dungeon: neues Layout gewuerfelt (Seed %d): %d Galerien, %d Deckungen.", state.layout_seed,
        _dungeon.layout().galleries.size(), _dungeon.layout().cover_points.size());
}

void DungeonRun::_spawn_enemies()
{
    _world.enemies.remove_children();
    const BossLoot& boss = BossLoot::of(*this);
    for (const DungeonEnemy& enemy : plan_dungeon_enemies(_dungeon.path, _dungeon.layout(), state.layout_seed,
             dungeon_npc_looks(), _dungeon.boss_spawn_position())) {
        const Vector3 place = enemy.role == "boss" ? enemy.pos : _dungeon.lanes.free_place(enemy.pos, enemy.arc);
        Record record{{"t", "dungeon_guard"}, {"p", place + UP * 0.1f}, {"dr", enemy.role}, {"nm", enemy.name},
            {"ss", enemy.size}, {"pf", enemy.from}, {"pt", enemy.to}, {"lat", enemy.lateral}, {"yaw", enemy.yaw},
            {"lk", enemy.look}, {"ho", enemy.hold}, {"sk", enemy.has_shock_rifle ? 1 : 0},
            {"tw", enemy.is_thrower ? 1 : 0}};
        if (enemy.role == "boss") {
            record.set("ss", boss.size);
            record.set("bg", boss.width);
            record.set("col", boss.body);
            record.set("vc", boss.visor);
        }
        _world.spawn(_world.enemies, record);
    }
    print("Dungeon: %d Gegner aufgestellt: %s", count(STREET_ENEMIES), _count_by_role());
    call_after(5, [this] { print("Dungeon: nach 5 s auf dem Server vorhanden: %s", _count_by_role()); });
}

std::string DungeonRun::_count_by_role() const
{
    std::string text;
    for (const char* role : {"posten", "streife", "sanitaeter", "boss"}) {
        int count = 0;
        for (const StreetEnemy& enemy : all(STREET_ENEMIES))
            if (const auto* guard = dynamic_cast<const DungeonGuard*>(&enemy))
                count += guard->is_alive() && guard->role == role;
        text += format("%s%d %s", text.empty() ? "" : ", ", count, role);
    }
    return text;
}

std::vector<PlayerCharacter*> DungeonRun::real_players() const
{
    std::vector<PlayerCharacter*> players;
    for (PlayerCharacter& player : all(ALL_PLAYERS))
        if (!player.ghost)
            players.push_back(&player);
    return players;
}

void DungeonRun::announce(const std::string& sound)
{
    Admission& admission = *_world.part<Admission>();
    admission.to_all(&Admission::fx_global_sound, sound);
}

// Doors

void DungeonRun::unlock_door(int door, int peer)
{
    if (!is_server() || door < 0 || door >= DungeonRooms::DOORS || state.unlocked >> door & 1)
        return;
    state.unlocked |= 1 << door;
    const PlayerCharacter* asker = _world.find_player(peer);
    std::string name = asker ? asker->player_name : "Ein Spieler";
    for (PlayerCharacter* player : real_players())
        player->notice(
            format("%s hat das Kennwort für Schutztür %d erfragt. Die Tür lässt sich jetzt mit E (5 s halten) "
                   "öffnen.",
                name, door + 1),
            "pickup_ammo");
    print("Dungeon: Kennwort fuer Schutztuer %d erfragt von %s.", door + 1, name);
}

void DungeonRun::open_door(int door, bool is_open)
{
    state.open = is_open ? state.open | 1 << door : state.open & ~(1 << door);
}

// Both ends ask this: the player reads it before he tries, the server decides by it.
const DungeonRun::Refusal* DungeonRun::_refusal(const PlayerCharacter& player, int door) const
{
    static constexpr Refusal FIGHT_RUNS{"Der Kampf im Endraum läuft. Die Tür ist verriegelt.",
        "Schutztür %d: Der Kampf läuft, die Tür ist verriegelt."},
        NOT_FROM_INSIDE{
            "Die Tür zum Endraum lässt sich von innen nicht öffnen.", "Schutztür %d: von innen nicht zu öffnen."},
        IS_LOCKED{"Die Schutztür ist verriegelt. Frag den Questgeber im Nebenraum nach dem Kennwort.",
            "Schutztür %d ist verriegelt. Frag den Questgeber im Nebenraum nach dem Kennwort."};
    if (player.admin_level >= GmMode::TESTER)
        return nullptr;
    if (door == END_DOOR && (state.phase == Phase::CLOSING || state.phase == Phase::FIGHT))
        return &FIGHT_RUNS;
    if (door == END_DOOR && !_dungeon.rooms->door(door).is_before(player.position))
        return &NOT_FROM_INSIDE;
    return state.unlocked >> door & 1 ? nullptr : &IS_LOCKED;
}

void DungeonRun::request_gate_open(Caller caller, Whole<0, 5> door)
{
    PlayerCharacter* player = _world.find_player(caller.peer);
    constexpr double LATE = 1.5; // what a bad line may swallow of the time
    if (!player || !player->is_alive() || !player->server_trusts_position() || state.open >> door & 1
        || player->key_held < HOLD_TIME - LATE || _dungeon.rooms->door_near(player->position, REACH) != door)
        return;
    if (const Refusal* refusal = _refusal(*player, door))
        return player->notice(refusal->notice);
    open_door(door, true);
    if (door != END_DOOR)
        _close_later(door, DungeonDoor::OPENING_DELAY + DungeonDoor::TRAVEL_TIME + STAYS_OPEN, ++_schedules[door]);
}

void DungeonRun::_close_later(int door, double seconds, int schedule)
{
    call_after(seconds, [this, door, schedule] {
        if (schedule != _schedules[door] || !(state.open >> door & 1))
            return;
        std::vector<PlayerCharacter*> players = real_players();
        bool is_in_the_way = std::any_of(players.begin(), players.end(), [&](const PlayerCharacter* player) {
            return player->is_alive() && _dungeon.rooms->door_near(player->position, 3) == door;
        });
        is_in_the_way ? _close_later(door, 2, schedule) : open_door(door, false);
    });
}

int DungeonRun::closed_door_near(const PlayerCharacter& player) const
{
    const int door = player.is_alive() ? _dungeon.rooms->door_near(player.position, REACH) : -1;
    return door >= 0 && !(state.open >> door & 1) ? door : -1;
}

// The client's own player holds the key in front of a door.
void DungeonRun::_hold_door(double seconds)
{
    PlayerCharacter* player = first(LOCAL_PLAYER);
    if (!player)
        return;
    const int door = closed_door_near(*player);
    constexpr double LONGEST_PICTURE = 0.3; // a machine that hangs opens nothing meanwhile
    // Who helps a mate holds the same key.
    const bool holds
        = door >= 0 && player->motion.interact_held && !_refusal(*player, door) && !nearest_down_mate(*player);
    _held = holds ? _held + std::min(seconds, LONGEST_PICTURE) : 0;
    const bool is_done = _held >= HOLD_TIME;
    if (is_done) {
        _held = 0;
        to_server(&DungeonRun::request_gate_open, door);
        play(*this, "ui_click");
    }
    PlayerWindows* windows = player->find<PlayerWindows>();
    const bool had_bar = std::exchange(_shows_bar, holds && !is_done);
    if (windows && _shows_bar)
        windows->hud.show_hold_bar(format("Schutztür %d öffnen ...", door + 1), _held / HOLD_TIME);
    else if (windows && had_bar)
        windows->hud.hide_hold_bar();
}

void DungeonRun::frame(double seconds) { _hold_door(seconds); }

// The fight

// With the boss's chamber: else a fight that moves in there would count as lost. Who has just come back to life stands
// where he fell until his own machine says otherwise, so his place must be sure.
bool DungeonRun::_is_in_arena(PlayerCharacter& player) const
{
    constexpr float CHAMBER_HALF = 4.6f, CHAMBER_END = DungeonArena::RADIUS + 10.5f;
    const Vector3 from_middle = player.position - _dungeon.boss_center;
    const bool is_in_chamber
        = std::abs(from_middle.x) < CHAMBER_HALF && from_middle.z < 0 && from_middle.z > -CHAMBER_END;
    return player.is_alive() && std::abs(from_middle.y) < 8
        && (from_middle.flat().length() <= ARENA_REACH || is_in_chamber) && player.server_trusts_position();
}

int DungeonRun::_people_in_arena() const
{
    int count = 0;
    for (PlayerCharacter* player : real_players())
        count += _is_in_arena(*player);
    return count;
}

void DungeonRun::step(double seconds)
{
    if (!is_server())
        return;
    const int people = state.phase == Phase::DEFEATED ? 0 : _people_in_arena();
    _is_arena_occupied = people > 0;
    _fit_boss_to_group(seconds);
    switch (state.phase) {
    case Phase::WAITING:
        if (people == 0)
            break;
        state.phase = Phase::CLOSING;
        _closing_left = state.open >> END_DOOR & 1 ? DungeonDoor::CLOSING_DELAY + DungeonDoor::TRAVEL_TIME + 0.6 : 1;
        open_door(END_DOOR, false);
        print("Dungeon: Endkampf beginnt, Tuer 6 schliesst (%d Spieler im Rund).", people);
        break;
    case Phase::CLOSING:
        _closing_left -= seconds;
        if (_closing_left > 0)
            break;
        state.phase = Phase::FIGHT;
        state.is_boss_gate_open = true;
        announce("ansage_kampf");
        _until_fight = DungeonArena::GATE_TIME + 0.5;
        _empty_time = 0;
        break;
    case Phase::FIGHT:
        _until_fight -= seconds;
        _is_fighting = _until_fight <= 0;
        _empty_time = people == 0 ? _empty_time + seconds : 0;
        if (_empty_time >= LOST_AFTER)
            fail_fight();
        break;
    case Phase::DEFEATED: break;
    }
}

DungeonGuard* DungeonRun::_boss() const
{
    for (StreetEnemy& enemy : all(STREET_ENEMIES))
        if (auto* guard = dynamic_cast<DungeonGuard*>(&enemy); guard && guard->is_boss() && guard->is_alive())
            return guard;
    return nullptr;
}

// More people make it stronger, at the same share of its health.
void DungeonRun::_fit_boss_to_group(double seconds)
{
    _until_count -= seconds;
    if (_until_count > 0)
        return;
    _until_count = 1;
    DungeonGuard* boss = _boss();
    int most = DungeonRules::boss_hp(static_cast<int>(real_players().size()));
    if (!boss || boss->state.max_health == most)
        return;
    double share = static_cast<double>(boss->state.health) / std::max(boss->state.max_health, 1);
    boss->state.max_health = most;
    boss->state.health = std::clamp(static_cast<int>(nearest(share * most)), 1, most);
}

void DungeonRun::fail_fight()
{
    if (state.phase == Phase::DEFEATED)
        return;
    _is_fighting = false;
    _empty_time = _until_fight = 0;
    if (DungeonGuard* boss = _boss()) {
        boss->state.health = boss->state.max_health;
        boss->position = _dungeon.boss_spawn_position();
        boss->velocity = {};
        boss->place();
        static_cast<BossMind*>(boss->dungeon_mind())->reset();
    }
    state.phase = Phase::WAITING;
    state.is_boss_gate_open = false;
    announce("ansage_reset");
    print("Dungeon: Endkampf zurueckgesetzt (Boss geheilt, Boss-Tor zu).");
}

void DungeonRun::boss_defeated(const std::vector<int>& hitters)
{
    _is_fighting = false;
    state.phase = Phase::DEFEATED;
    state.is_portal_open = true;
    open_door(END_DOOR, true);
    std::vector<PlayerCharacter*> rewarded;
    for (PlayerCharacter* player : real_players()) {
        bool has_hit = std::find(hitters.begin(), hitters.end(), player->peer_id) != hitters.end();
        if (has_hit || (player->is_alive() && player->position.distance(_dungeon.boss_center) <= REWARD_REACH))
            rewarded.push_back(player);
    }
    print("Dungeon: Endboss besiegt, Portal offen, Belohnung fuer %d Spieler.", rewarded.size());
    reward_for_boss(_dungeon, rewarded);
}
