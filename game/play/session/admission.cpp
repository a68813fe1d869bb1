#include "game/play/session/admission.h"

#include "base/letters.h"
#include "base/random.h"
#include "base/text.h"
#include "game/core/environment/day_cycle.h"
#include "game/core/game_world.h"
#include "game/core/match_rules.h"
#include "game/core/net_config.h"
#include "game/core/player_identity.h"
#include "game/core/session.h"
#include "game/core/sound/sound.h"
#include "game/core/teams.h"
#include "game/play/player/player_character.h"
#include "game/play/session/leaving.h"
#include "game/play/session/play_time.h"
#include "game/play/session/server_hooks.h"
#include "game/play/session/sync_lists.h"
#include "net/remote_calls.h"
#include "net/spawn_root.h"
#include "scene/tree.h"

#include <algorithm>

namespace {

constexpr double LOGIN_TIME = 30;       // then a connection without a login is closed
constexpr double REJECTION_DELAY = 0.5; // so that the message arrives before the end
constexpr float SKY_LIMIT_Y = 2000;
constexpr const char* SYNC_PROBLEM
    = "Spiel und Server passen nicht zusammen (Netzwerk-Protokoll).\nEntweder ist der Server noch nicht aktualisiert "
      "oder dein Spiel ist veraltet.\nBitte später nochmal versuchen oder das Spiel aktualisieren.";

std::string version_of(const Record& info) { return first_letters(info.text("version"), 24); }

bool has_sound_types(const Record& info)
{
    if (info.size() > 8)
        return false;
    for (const char* key : {"name", "figure", "key", "device", "version"})
        if (info.has(key) && !info[key].is(Value::TEXT))
            return false;
    for (const char* key : {"team", "uniform"})
        if (info.has(key) && !info[key].is(Value::WHOLE))
            return false;
    return true;
}

} // namespace

const RemoteCalls Admission::CALLS = {
    {"_apply_settings", &Admission::_apply_settings, SERVER},
    {"_register_player", &Admission::_register_player, ANYONE, {.most_per_second = 1}},
    {"_rejected", &Admission::_rejected, SERVER},
    {"_server_version", &Admission::_server_version, SERVER},
    {"fx_global_sound", &Admission::fx_global_sound, SERVER},
};

Admission::Admission() : Node("Admission") { answers(CALLS); }

void Admission::ready()
{
    network().peer_connected.connect(*this, &Admission::_peer_connected);
    network().peer_left.connect(*this, &Admission::_peer_left);
}

// Rules

std::string Admission::clean_name(const std::string& name)
{
    std::string rest = first_letters(name, 64), kept;
    for (std::string_view letters = rest; !letters.empty();) {
        char32_t code = take_letter(letters);
        if (code >= 32 && (code < 127 || code > 159))
            kept += letter(code);
    }
    return first_letters(std::string(trimmed(kept)), 20);
}

int Admission::choose_team(int wanted, const std::array<int, 4>& counts)
{
    auto has_room = [&](int team) { return counts[static_cast<std::size_t>(team)] < Teams::MAX_PLAYERS_PER_TEAM; };
    if (wanted >= 0 && wanted < Teams::COUNT)
        return has_room(wanted) ? wanted : -1;
    auto fewest = std::min_element(counts.begin(), counts.end());
    auto team = static_cast<int>(fewest - counts.begin());
    return has_room(team) ? team : -1;
}

int Admission::lowest_free(std::vector<int> taken, int from)
{
    while (std::find(taken.begin(), taken.end(), from) != taken.end())
        ++from;
    return from;
}

std::string Admission::allowed_figure(const std::string& figure)
{
    std::vector<std::string> custom = NetConfig::custom_figures();
    bool is_allowed
        = figure == NetConfig::FIGURE_VOXEL || std::find(custom.begin(), custom.end(), figure) != custom.end();
    return is_allowed ? figure : NetConfig::FIGURE_SOLDIER;
}

// Who is here

std::vector<Admission::Place> Admission::_present() const
{
    std::vector<Place> present;
    for (const Place& place : _places)
        if (place.figure)
            present.push_back(place);
    return present;
}

std::array<int, 4> Admission::team_counts() const
{
    std::array<int, 4> counts{};
    for (const Place& place : _present())
        if (!place.is_ghost())
            ++counts[static_cast<std::size_t>(place.team)];
    return counts;
}

int Admission::real_player_count() const
{
    std::array<int, 4> counts = team_counts();
    return counts[0] + counts[1] + counts[2] + counts[3];
}

int Admission::active_player_count() const { return static_cast<int>(_present().size()); }

Admission::Place Admission::_free_place(int id, int team) const
{
    Place free{{}, id, team, 0, 0, {}};
    std::vector<int> slots, colors;
    for (const Place& other : _present()) {
        if (other.team == team && other.is_ghost() == free.is_ghost())
            slots.push_back(other.slot);
        colors.push_back(other.color);
    }
    free.slot = lowest_free(slots, free.is_ghost() ? FIRST_GHOST_SLOT : 0);
    free.color = lowest_free(colors, 0);
    return free;
}

std::string Admission::peer_address(int peer) const
{
    std::string address = network().address(peer);
    return address.empty() ? "lokal" : address;
}

// Coming in

void Admission::_peer_connected(int peer)
{
    if (!is_server())
        return;
    _strangers.push_back(peer);
    call_after(LOGIN_TIME, [this, peer] {
        if (std::find(_strangers.begin(), _strangers.end(), peer) != _strangers.end())
            network().disconnect(peer, "Keine Anmeldung.");
    });
}

void Admission::begins_login(int peer) { std::erase(_strangers, peer); }

void Admission::let_in(int peer)
{
    begins_login(peer);
    network().admit(peer);
}

void Admission::_register_player(Caller caller, const Record& info)
{
    int peer = caller.peer;
    if (std::find(_strangers.begin(), _strangers.end(), peer) == _strangers.end())
        return;
    std::string problem = _open_join_problem(peer, info);
    if (!problem.empty())
        return _reject(peer, problem);
    int wanted = info.whole("team", -1), team = choose_team(wanted, team_counts());
    if (real_player_count() >= NetConfig::MAX_PLAYERS)
        return _reject(peer, format("Server ist voll (%d Spieler).", NetConfig::MAX_PLAYERS));
    if (team < 0)
        return _reject(peer,
            format("Team %s ist voll (%d/%d). Bitte anderes Team oder \"Automatisch\" waehlen.",
                Teams::team_name(wanted), Teams::MAX_PLAYERS_PER_TEAM, Teams::MAX_PLAYERS_PER_TEAM));
    let_in(peer);
    _greet(peer);
    server_add_player(peer,
        {{"name", clean_name(info.text("name"))}, {"figure", allowed_figure(info.text("figure"))}, {"team", team},
            {"uniform", info.whole("uniform")}, {"key", info.text("key")}, {"device", info.text("device")},
            {"version", version_of(info)}});
}

std::string Admission::_open_join_problem(int peer, const Record& info) const
{
    std::string version = version_of(info);
    if (session(*this).has_accounts()) {
        std::string problem = NetConfig::version_problem(version);
        return problem.empty() ? "Dieser Server ist ein Realm. Bitte im Hauptmenü über \"Login\" verbinden." : problem;
    }
    if (!has_sound_types(info))
        return "Ungueltige Anmeldung.";
    std::string problem = NetConfig::version_problem(version);
    return problem.empty() ? _hooks().check_join(peer, info, peer_address(peer)) : problem;
}

std::string Admission::join_problem(int peer, const Record& info) const
{
    std::string version = version_of(info), problem = NetConfig::version_problem(version);
    if (!problem.empty())
        return problem;
    std::string lists = first_letters(info.text("sync"), 32), own = sync_signature();
    if (lists != own) {
        print("Anmeldung abgelehnt (Netzwerk-Protokoll): Client %s (Version %s), Server %s (Version %s).",
            lists.empty() ? "ohne" : lists, version, own, NetConfig::game_version());
        return SYNC_PROBLEM;
    }
    return _hooks().check_join(peer, info, peer_address(peer));
}

ServerHooks& Admission::_hooks() const { return *world_of(*this).part<ServerHooks>(); }

void Admission::server_realm_enter(int peer, const Record& info)
{
    _greet(peer);
    server_add_player(peer, info);
}

// What it must know before its figure stands.
void Admission::_greet(int peer)
{
    const MatchRules& rules = tree().keep<MatchRules>();
    to_peer(peer, &Admission::_apply_settings, rules.friendly_fire, rules.death_mode);
    to_peer(peer, &Admission::_server_version, NetConfig::game_version());
    if (DayCycle* day = world_of(*this).part<DayCycle>())
        day->server_sync(peer);
}

void Admission::server_add_player(int peer, const Record& info)
{
    GameWorld& world = world_of(*this);
    std::string name = first_letters(std::string(trimmed(info.text("name", "Spieler"))), 20);
    if (name.empty())
        name = "Spieler";
    int team = info.whole("team", -1);
    if (team < 0 || team >= Teams::COUNT)
        team = std::max(choose_team(-1, team_counts()), 0);
    Place place = _free_place(peer, team);
    place.name = name;

    PlayTime& play_time = *world.part<PlayTime>();
    if (play_time.is_running() && active_player_count() == 0)
        play_time.reset();
    if (!play_time.is_running())
        play_time.begin();

    Vector3 spawn = player_spawn_position(world, team, place.slot), position = info.vector("pos", spawn);
    if (!position.is_finite() || position.y < PlayTime::FALL_LIMIT_Y || position.y > SKY_LIMIT_Y)
        position = spawn;
    position = world.exits.begin_for(position);
    const Session& mode = session(*this);
    Record record
        = {{"t", "player"}, {"id", peer}, {"name", name}, {"figure", info.text("figure", NetConfig::FIGURE_SOLDIER)},
            {"color", place.color}, {"uniform", std::clamp(info.whole("uniform"), 0, 2)}, {"pt", info.text("patches")},
            {"lk", info.text("look")}, {"team", team}, {"slot", place.slot}, {"p", position},
            {"realm", mode.has_accounts()}, {"bg", mode.battleground}};
    describing_player(peer, record);
    place.figure = world.spawn(world.players, record);
    _places.push_back(place);

    to_all(&Admission::fx_global_sound, std::string("player_joined"));
    _hooks().notify("join",
        {peer, name, team, peer_address(peer), info.text("key"), info.text("device"),
            info.text("version", NetConfig::game_version())});
    player_joined(peer, info);
    print("Spieler beigetreten: %s (ID %d) Team %s, %d/%d", name, peer, Teams::team_name(team), active_player_count(),
        NetConfig::MAX_PLAYERS);
}

Node* Admission::server_add_ghost(int team, int id, const std::string& ghost_name, int level, const Record& extra)
{
    if (!is_server())
        return nullptr;
    GameWorld& world = world_of(*this);
    PlayTime& play_time = *world.part<PlayTime>();
    if (!play_time.is_running())
        play_time.begin();
    std::erase_if(_places, [](const Place& other) { return other.is_ghost() && !other.figure; }); // they don't say bye
    Place place = _free_place(id, team);
    Record record = {{"t", "player"}, {"id", id}, {"name", ghost_name}, {"figure", NetConfig::FIGURE_SOLDIER},
        {"color", place.color}, {"uniform", Random().whole(0, 2)}, {"team", team}, {"slot", place.slot},
        {"p", player_spawn_position(world, team, place.slot)}, {"realm", false}, {"bg", false}, {"ghost", true},
        {"lv", level}};
    for (auto [key, value] : extra)
        record.set(key, value);
    place.figure = world.spawn(world.players, record);
    _places.push_back(place);
    return place.figure.get();
}

// Going out

void Admission::kick_peer(int peer, const std::string& message)
{
    print("Spieler getrennt (ID %d): %s", peer, message);
    _hooks().notify("kick", {peer, message});
    _reject(peer, message);
}

void Admission::_reject(int peer, const std::string& message)
{
    std::erase(_strangers, peer); // a second try of the same connection is ignored
    _hooks().notify("reject", {peer, peer_address(peer), message});
    to_peer(peer, &Admission::_rejected, message);
    call_after(REJECTION_DELAY, [this, peer, message] { network().disconnect(peer, message); });
}

void Admission::_peer_left(int peer)
{
    std::erase(_strangers, peer);
    _hooks().notify("leave", {peer});
    player_left(peer);
    auto place = std::find_if(_places.begin(), _places.end(), [&](const Place& other) { return other.id == peer; });
    if (place == _places.end())
        return;
    Place left = *place;
    _places.erase(place);
    if (!left.figure)
        return;
    print("Spieler verlassen: %s (ID %d)", left.name, peer);
    to_all(&Admission::fx_global_sound, std::string("player_left"));
    left.figure->remove();
    if (active_player_count() == 0)
        world_of(*this).part<PlayTime>()->reset();
}

// On clients

void Admission::join_open_server(Record info)
{
    info.set("key", PlayerIdentity::key(*this));
    info.set("device", PlayerIdentity::device_hash());
    info.set("version", NetConfig::game_version());
    to_server(&Admission::_register_player, info);
}

void Admission::_apply_settings(bool friendly_fire, DeathMode death_mode)
{
    MatchRules& rules = tree().keep<MatchRules>();
    rules.friendly_fire = friendly_fire;
    rules.death_mode = death_mode;
}

void Admission::_server_version(const std::string& version)
{
    std::string own = NetConfig::game_version();
    session(*this).update_notice = NetConfig::compare_versions(own, version) < 0
        ? format("Neue Version %s verfügbar (du hast %s). Bitte aktualisieren.", version, own)
        : "";
}

void Admission::_rejected(const std::string& message)
{
    const bool was_inside = first(LOCAL_PLAYER);
    session(*this).last_message = message;
    return_to_menu(*this);
    if (was_inside) // put out: a login by itself would only throw out his second device in turn
        session(*this).return_to_realm = false;
}

void Admission::fx_global_sound(const std::string& id) { play(*this, id); }
