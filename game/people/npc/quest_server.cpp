#include "game/people/npc/quest_server.h"

#include "base/letters.h"
#include "base/text.h"
#include "files/content.h"
#include "files/file.h"
#include "files/ini.h"
#include "game/core/environment/day_cycle.h"
#include "game/core/game_world.h"
#include "game/core/map_content.h"
#include "game/core/map_object_list.h"
#include "game/core/map_profile.h"
#include "game/core/player_identity.h"
#include "game/core/quest_families.h"
#include "game/core/quest_schedule.h"
#include "game/core/session.h"
#include "game/people/npc/npc_placement.h"
#include "game/people/npc/npc_seats.h"
#include "game/people/npc/quest_manager.h"
#include "game/people/npc/quest_memories.h"
#include "game/people/npc/step_engine.h"
#include "game/play/chat/chat_manager.h"
#include "game/play/combat/team_match.h"
#include "game/play/items/bag_of.h"
#include "game/play/items/item_hooks.h"
#include "game/play/items/player_inventory.h"
#include "game/play/items/quest_loot.h"
#include "game/play/player/player_character.h"
#include "game/play/realm/realm_looks.h"
#include "game/play/realm/realm_session.h"
#include "game/play/session/admission.h"
#include "game/play/session/server_hooks.h"
#include "net/remote_calls.h"
#include "net/spawn_root.h"
#include "scene/tree.h"
#include "system/command_line.h"

#include <algorithm>

static constexpr double SCHEDULE_CHECK = 5;

QuestServer::QuestServer(QuestManager& quests, QuestMemories& memories)
    : Node("Server")
    , _manager(quests)
    , _memories(memories)
    , _steps(make<StepEngine>(*this))
{
    static const RemoteCalls CALLS = {
        {"request_abandon", &QuestServer::request_abandon, ANYONE, {.most_per_second = 5}},
        {"request_accept", &QuestServer::request_accept, ANYONE, {.most_per_second = 5}},
        {"request_key_r", &QuestServer::request_key_r, ANYONE, {.most_per_second = 5}},
        {"request_sign_read", &QuestServer::request_sign_read, ANYONE, {.most_per_second = 1}},
        {"request_talk", &QuestServer::request_talk, ANYONE, {.most_per_second = 5}},
        {"request_turn_in", &QuestServer::request_turn_in, ANYONE, {.most_per_second = 5}},
    };
    answers(CALLS);
}

QuestServer::~QuestServer() = default;

void QuestServer::ready()
{
    GameWorld& world = world_of(*this);
    Admission& admission = *world.part<Admission>();
    admission.player_joined.connect(*this, &QuestServer::_player_joined);
    admission.player_left.connect(*this, &QuestServer::_player_left);
    world.part<TeamMatch>()->round_began.connect(*this, &QuestServer::_begin_round);
    RealmSession::of(*this).looks.wardrobe_from_quests = [this](int peer) { return _unlocked_clothes(peer); };
}

void QuestServer::leave_world()
{
    _store.save();
    if (_has_started) {
        tree().keep<QuestLoot>() = {};
        tree().keep<ItemHooks>().has_access = {};
        tree().keep<ItemHooks>().give_access = {};
    }
}

// --- The start ----------------------------------------------------------------------------------

// A quest can only be handed in to somebody who exists.
static void leave_out_strangers(const std::string& giver, const Record& sections, const std::vector<MapFile>& files)
{
    for (const auto& [name, section] : sections) {
        std::vector<std::string> npcs = split_list(section.record().text("abgabe_npc"));
        const auto is_stranger = [&](const std::string& npc) {
            const bool is_known
                = std::any_of(files.begin(), files.end(), [&](const MapFile& file) { return file.id == npc; });
            if (!is_known)
                warn("NPC-Datei %s: [%s]: abgabe_npc \"%s\" gibt es nicht, wird ignoriert.", giver, name, npc);
            return !is_known;
        };
        if (std::erase_if(npcs, is_stranger) > 0)
            section.record().set("abgabe_npc", joined(npcs, ","));
    }
}

// Whoever stands first in the order of the files keeps a quest that two have. Answers how many are left.
static int leave_out_known_quests(const NpcDefinition& npc, Record sections, std::map<std::string, std::string>& givers)
{
    int kept = 0;
    for (const QuestDefinition& quest : npc.quests) {
        const auto [giver, is_new] = givers.emplace(quest.id, npc.id);
        kept += is_new;
        if (is_new)
            continue;
        warn("Quest-ID \"%s\" gibt es schon bei NPC %s, wird uebersprungen.", quest.id, giver->second);
        sections.remove("quest." + quest.id);
    }
    return kept;
}

void QuestServer::start()
{
    const CommandLine& line = tree().keep<CommandLine>();
    GameWorld& world = world_of(*this);
    const std::string map = map_profile(*this).current;
    _keeps_rounds = session(*this).realm || line.text("quest-progress", "runde") == "dauerhaft";
    _store.open(line.text("data-dir", user_path("server_data")));

    std::vector<Record> benches = map_objects(*this);
    benches.insert(benches.end(), world.ground.seats.begin(), world.ground.seats.end());
    NpcSeats seats(benches);
    const std::vector<MapFile> files = map_files(line, "npc", map);
    std::map<std::string, std::string> givers; // by quest
    for (const MapFile& file : files) {
        IniFile content = read_ini(file.path);
        std::vector<std::string> warnings;
        if (!content)
            warnings.push_back(
                format("Datei nicht lesbar (Fehler %d). Fehlen Anfuehrungszeichen um einen Text?", content.problem));
        else if (!content.sections.has("npc"))
            warnings.push_back("Abschnitt [npc] fehlt.");
        const NpcDefinition npc = NpcDefinition::read(file.id, content.sections, &warnings);
        for (const std::string& warning : warnings)
            warn("NPC-Datei %s: %s", file.path, warning);
        if (!content.sections.has("npc"))
            continue;
        leave_out_strangers(file.id, content.sections, files);
        const int quests = leave_out_known_quests(npc, content.sections, givers);
        print("NPC geladen: %s (%s) mit %d Quest(s) aus %s", npc.name, npc.id, quests, file.path);
        const NpcPlace place
            = npc.pose == NpcPose::SITS_ON_BENCH ? seat_of(world, npc, seats, content.sections) : place_of(world, npc);
        world.spawn(world.npcs, QuestNpc::spawn_record(file.id, content.sections, place.place, place.yaw));
    }
    adopt_npcs();
    print("Quests: %d NPC-Quest(s), Fortschritt %s in %s", _quests.size(), _keeps_rounds ? "dauerhaft" : "pro Runde",
        absolute_path(_store.path()));
}

void QuestServer::adopt_npcs()
{
    _has_started = true;
    _serve_passes();
    QuestFamilies& families = tree().keep<QuestFamilies>();
    families.known.clear();
    for (const QuestNpc& npc : all(QUEST_NPCS))
        for (const QuestDefinition& quest : npc.definition.quests) {
            if (!_by_id.emplace(quest.id, &quest).second)
                continue;
            _quests.push_back(&quest);
            families.known.push_back(quest.id);
        }
    _serve_loot();
    _steps->start();
}

// Access passes: a pass counts as the quest of its name, finished without a reward.
void QuestServer::_serve_passes()
{
    ItemHooks& uses = tree().keep<ItemHooks>();
    uses.has_access = [this](const PlayerCharacter& player, const std::string& id) {
        const QuestPlayer* quests = _player(player.peer_id);
        return quests && (quest(id) ? is_done(player.peer_id, id) : quests->progress.state(id) == QuestState::DONE);
    };
    uses.give_access = [this](const PlayerCharacter& player, const std::string& id) {
        QuestPlayer* quests = _player(player.peer_id);
        if (!quests)
            return false;
        quests->progress.set_state(id, QuestState::DONE);
        quests->progress.stamp(id, "abgegeben_at");
        tell(*quests);
        RealmSession::of(*this).save_soon();
        return true;
    };
}

// --- Players ------------------------------------------------------------------------------------

QuestPlayer* QuestServer::_player(int peer)
{
    const auto found = _players.find(peer);
    return found == _players.end() ? nullptr : &found->second;
}

PlayerCharacter* QuestServer::figure(int peer) const { return world_of(*this).find_player(peer); }

const QuestDefinition* QuestServer::quest(const std::string& id) const
{
    const auto found = _by_id.find(id);
    return found == _by_id.end() ? nullptr : found->second;
}

double QuestServer::darkness() const
{
    const DayCycle* day = world_of(*this).part<DayCycle>();
    return day ? day->darkness_by_clock() : 0;
}

void QuestServer::_player_joined(int peer, const Record& info)
{
    PlayerCharacter* figure = this->figure(peer);
    if (!_has_started || !figure)
        return;
    Record character = RealmSession::of(*this).char_of(peer);
    // Without a character the installation counts; who hides it is a guest of this connection only.
    const bool has_character = !character.is_empty();
    const std::string key = has_character ? "" : PlayerIdentity::progress_key(info);
    const Record progress = has_character ? character.make_record("quests") : key.empty() ? Record() : _store.take(key);
    QuestPlayer& player
        = _players.insert_or_assign(peer, QuestPlayer{peer, has_character, key, QuestProgress(progress)}).first->second;
    _refresh(player);
    player.progress.record.set("name", figure->player_name);
    _apply_rewards(player);
    for (const QuestDefinition* quest : _quests) // things come from other maps, too
        _count_bag(player, *quest);
    tell(player);
    _memories.join(player, _quests);
    for (const auto& [npc, until] : _lights_out)
        if (const double left = _lights_left(npc); left > 0)
            _manager.to_peer(peer, &QuestManager::_sync_lights_out, Id(npc), left);
}

void QuestServer::_player_left(int peer)
{
    const QuestPlayer* player = _player(peer);
    if (!player)
        return;
    const std::string key = player->key;
    _players.erase(peer);
    const bool is_still_used
        = std::any_of(_players.begin(), _players.end(), [&](const auto& other) { return other.second.key == key; });
    if (!key.empty() && !is_still_used)
        _store.leave(key);
}

// Open servers begin anew with each round of the teams, or at least the quests that say so. Characters never do.
void QuestServer::_refresh(QuestPlayer& player)
{
    Record progress = player.progress.record;
    if (_round.empty() || player.has_character || progress.text("runde") == _round)
        return;
    if (!_keeps_rounds) {
        progress.clear();
        progress.set("name", figure(player.peer)->player_name);
    } else {
        for (const QuestDefinition* quest : _quests)
            if (quest->repeat == QuestRepeat::EACH_ROUND)
                player.progress.forget(quest->id);
    }
    progress.set("runde", _round);
    _store.changed(player.key);
}

void QuestServer::_begin_round(const std::string& id)
{
    _round = id;
    for (auto& [peer, player] : _players) {
        if (!figure(peer))
            continue;
        _refresh(player);
        _apply_rewards(player);
        tell(player);
    }
    _store.save();
}

Record QuestServer::_states_of(const QuestPlayer& player) const
{
    const QuestProgress& progress = player.progress;
    Record states;
    for (const QuestDefinition* quest : _quests) {
        const QuestState state = progress.state(quest->id);
        const int times = progress.times_done(*quest);
        if (state == QuestState::NONE && times == 0)
            continue;
        Record entry{{"s", state}, {"n", progress.count(quest->id)}, {"g", times}};
        if (progress.is_open_again(*quest))
            entry.set("r", true);
        else if (state == QuestState::DONE && quest->repeat == QuestRepeat::SCHEDULED && !progress.is_used_up(*quest))
            entry.set("w", QuestSchedule::seconds_left(quest->schedule));
        if (!quest->items.empty())
            entry.set("c", progress.record.array("q_" + quest->id + "_loot"));
        if (quest->goal == QuestGoal::STEPS)
            entry.set("st", progress.step(quest->id));
        states.set(quest->id, entry);
    }
    // What was done in 1862 opens and closes things everywhere.
    for (const auto& [key, value] : progress.record)
        if (const std::string id = key.substr(std::min<std::size_t>(2, key.size()));
            key.starts_with("q_zr_") && !QuestProgress::is_reserved(id) && !states.has(id))
            states.set(id, Record{{"s", progress.state(id)}});
    return states;
}

void QuestServer::tell(QuestPlayer& player)
{
    if (player.has_character)
        RealmSession::of(*this).mark_dirty(player.peer);
    else
        _store.changed(player.key);
    Array blocked, gone;
    for (const QuestDefinition* quest : _quests)
        if (_is_pick_blocked(player, *quest))
            blocked.append(quest->id);
    for (const std::string& npc : _steps->gone_for(player))
        gone.append(npc);
    const Record standing{
        {"quests", _states_of(player)}, {"wahl", blocked}, {"weg", gone}, {"sperren", player.progress.bans()}};
    _manager.to_peer(player.peer, &QuestManager::_sync_standing, standing);
}

void QuestServer::_log(const QuestPlayer& player, const QuestDefinition& quest, const char* event)
{
    const PlayerCharacter* figure = this->figure(player.peer);
    ServerHooks::tell(*this, "quest",
        {ServerHooks::describe(figure), quest.id, std::string(event),
            format("%d/%d", player.progress.count(quest.id), quest.count)});
    const bool is_news = std::string_view(event) == "angenommen" || std::string_view(event) == "abgegeben";
    if (ChatManager* chat = world_of(*this).part<ChatManager>(); chat && figure && is_news && quest.group.empty())
        chat->server_announce(
            "q", figure->team, format("%s hat die Quest \"%s\" %s.", figure->player_name, quest.title, event));
}

// What finished quests let a character choose from, slot to items.
Record QuestServer::_unlocked_clothes(int peer) const
{
    Record unlocked;
    const auto player = _players.find(peer);
    for (const QuestDefinition* quest : _quests)
        if (player != _players.end() && player->second.progress.state(quest->id) == QuestState::DONE)
            for (const std::string& entry : split_list(quest->wardrobe)) {
                const std::vector<std::string> sides = split(entry, ':');
                if (const int item = sides.size() == 2 ? Value(sides[1]).whole(-1) : -1; item >= 0)
                    unlocked.make_array(trimmed(sides[0])).append(item);
            }
    return unlocked;
}

void QuestServer::celebrate(int peer, double seconds) { _manager.to_peer(peer, &QuestManager::_fest, seconds); }

// --- Time ---------------------------------------------------------------------------------------

void QuestServer::frame(double seconds)
{
    if (!_has_started || !is_server())
        return;
    _store.update(seconds);
    _steps->update(seconds);
    if ((_schedule_left -= seconds) > 0)
        return;
    _schedule_left = SCHEDULE_CHECK;
    _drop_out_of_season();
    _check_schedules();
    _memories.check_night(darkness());
}

void QuestServer::_check_schedules()
{
    for (auto& [peer, player] : _players) {
        std::vector<std::string> open;
        for (const QuestDefinition* quest : _quests)
            if (player.progress.is_open_again(*quest))
                open.push_back(quest->id);
        if (std::exchange(player.open_again, open) != open)
            tell(player);
    }
}

// Whoever asked for it is gone till next year.
void QuestServer::_drop_out_of_season()
{
    for (const QuestNpc& npc : all(QUEST_NPCS)) {
        if (npc.is_in_season())
            continue;
        for (const QuestDefinition& quest : npc.definition.quests)
            for (auto& [peer, player] : _players)
                if (const QuestState state = player.progress.state(quest.id);
                    state == QuestState::ACTIVE || state == QuestState::READY) {
                    player.progress.set_state(quest.id, QuestState::NONE);
                    tell(player);
                }
    }
}

// --- What others report -------------------------------------------------------------------------

void QuestServer::set_ready(QuestPlayer& player, const QuestDefinition& quest, const char* event)
{
    player.progress.set_state(quest.id, QuestState::READY);
    _log(player, quest, event);
}

void QuestServer::_count(QuestPlayer& player, const QuestDefinition& quest, int by)
{
    const int count = std::clamp(player.progress.count(quest.id) + by, 0, quest.count);
    player.progress.set_count(quest.id, count);
    if (count >= quest.count)
        set_ready(player, quest);
    tell(player);
}

void QuestServer::_count_bag(QuestPlayer& player, const QuestDefinition& quest)
{
    const PlayerCharacter* figure = this->figure(player.peer);
    const PlayerInventory* bag = figure ? bag_of(*figure) : nullptr;
    if (!bag || !quest.counts_bag || player.progress.state(quest.id) != QuestState::ACTIVE)
        return;
    int carried = 0;
    for (const std::string& item : quest.items)
        carried += bag->count_item(item);
    if (const int by = std::min(carried, quest.count) - player.progress.count(quest.id); by != 0)
        _count(player, quest, by);
}

void QuestServer::enemy_killed(const std::vector<int>& hitters)
{
    for (int peer : hitters)
        if (QuestPlayer* player = _player(peer)) {
            _each_run(*player, [](const QuestDefinition&, StepRun& run) { ++run.kills; });
            _count_all(*player, QuestGoal::KILLS);
        }
}

void QuestServer::_count_all(QuestPlayer& player, QuestGoal goal)
{
    for (const QuestDefinition* quest : _quests)
        if (quest->goal == goal && player.progress.state(quest->id) == QuestState::ACTIVE)
            _count(player, *quest, 1);
}

void QuestServer::red_house_escaped(int peer)
{
    if (QuestPlayer* player = _player(peer))
        _count_all(*player, QuestGoal::RED_HOUSE);
}

void QuestServer::_serve_loot()
{
    const auto running = [this](int peer, const std::string& quests, const std::string& item,
                             bool with_steps) -> const QuestDefinition* {
        const QuestPlayer* player = _player(peer);
        for (const std::string& id : split_list(quests))
            if (const QuestDefinition* quest = this->quest(id); player && quest && quest->wants(item)
                && (quest->goal == QuestGoal::COLLECT || (with_steps && quest->goal == QuestGoal::STEPS))
                && player->progress.state(id) == QuestState::ACTIVE)
                return quest;
        return nullptr;
    };
    QuestLoot& loot = tree().keep<QuestLoot>();
    loot.found
        = [this, running](int peer, const std::string& quests, const std::string& place, const std::string& item) {
              const QuestDefinition* quest = running(peer, quests, item, true);
              QuestPlayer* player = _player(peer);
              if (!quest || !player->progress.find_loot(quest->id, place))
                  return false;
              if (quest->goal == QuestGoal::COLLECT)
                  _count(*player, *quest, 1);
              else
                  tell(*player);
              return true;
          };
    loot.found_by_team = [this, running](int peer, const std::string& quests, const std::string& item) {
        const PlayerCharacter* finder = figure(peer);
        if (!finder || !running(peer, quests, item, false))
            return false;
        for (PlayerCharacter& mate : all(ALL_PLAYERS))
            for (const std::string& id : split_list(quests))
                if (const QuestDefinition* own = running(mate.peer_id, id, item, false);
                    own && (mate.peer_id == peer || (mate.team == finder->team && own->is_team_quest)))
                    _count(*_player(mate.peer_id), *own, 1);
        return true;
    };
    loot.picked = [this](int peer, const std::string& item, int count) {
        if (QuestPlayer* player = _player(peer))
            _each_run(*player, [&](const QuestDefinition&, StepRun& run) { run.picked_up[item] += count; });
    };
    loot.bag_gained = [this](int peer, const std::string& item) {
        if (QuestPlayer* player = _player(peer))
            for (const QuestDefinition* quest : _quests)
                if (quest->goal == QuestGoal::COLLECT && quest->wants(item))
                    _count_bag(*player, *quest);
    };
}

void QuestServer::range_hit(int peer, int distance)
{
    if (QuestPlayer* player = _player(peer))
        _each_run(*player, [&](const QuestDefinition&, StepRun& run) { ++run.hits[distance]; });
}

static bool asks_for(const QuestStep* step, StepCondition::Kind kind)
{
    return step && std::any_of(step->wanted.begin(), step->wanted.end(), [&](const StepCondition& condition) {
        return condition.kind == kind;
    });
}

void QuestServer::range_series(int peer, int distance, int points)
{
    QuestPlayer* player = _player(peer);
    if (!player)
        return;
    bool is_in_vain = false;
    _each_run(*player, [&](const QuestDefinition& quest, StepRun& run) {
        if (distance > 0)
            run.series[distance] = std::max(run.series[distance], points);
        else
            is_in_vain |= asks_for(quest.step(player->progress.step(quest.id)), StepCondition::TARGET_SERIES);
    });
    if (is_in_vain)
        figure(peer)->notice(
            "Diese Serie zählt nicht für die Quest: alle zehn Schüsse müssen auf Scheiben derselben Entfernung gehen.");
}

void QuestServer::range_cheat(int peer)
{
    QuestPlayer* player = _player(peer);
    if (!player)
        return;
    bool begins_anew = false;
    _each_run(*player, [&](const QuestDefinition& quest, StepRun& run) {
        for (const QuestStep& step : quest.steps)
            if (asks_for(&step, StepCondition::TARGET_HITS) || asks_for(&step, StepCondition::TARGET_SERIES)) {
                player->progress.begin_step(quest.id, 0);
                run = {};
                begins_anew = true;
            }
    });
    if (!begins_anew)
        return;
    figure(peer)->notice("Schüsse vor der Linie zählen nicht: deine Schützen-Quest beginnt von vorn.", "cat_penalty");
    tell(*player);
}

void QuestServer::new_life(int peer)
{
    if (QuestPlayer* player = _player(peer); player && !std::exchange(player->picks, {}).empty())
        tell(*player);
}

void QuestServer::make_ready(int peer, const std::string& id)
{
    QuestPlayer* player = _player(peer);
    const QuestDefinition* quest = this->quest(id);
    if (!player || !quest || player->progress.state(id) == QuestState::READY)
        return;
    player->progress.set_state(id, QuestState::READY);
    tell(*player);
}

bool QuestServer::is_done(int peer, const std::string& quest) const
{
    const QuestFamilies& families = tree().keep<QuestFamilies>();
    const auto player = _players.find(peer);
    const std::string family = families.family_of(quest);
    bool is_known = false;
    for (const std::string& id : families.known)
        if (families.family_of(id) == family) {
            is_known = true;
            if (player != _players.end() && player->second.progress.state(id) == QuestState::DONE)
                return true;
        }
    return !is_known;
}

// --- Game masters -------------------------------------------------------------------------------

void QuestServer::skip_step(int peer, const std::string& id)
{
    QuestPlayer* player = _player(peer);
    const QuestDefinition* quest = this->quest(id);
    if (!player || !quest || player->progress.state(id) != QuestState::ACTIVE)
        return;
    if (quest->goal == QuestGoal::STEPS)
        return _steps->finish_step(*player, *quest, {}, StepRules::DONE);
    player->progress.set_count(id, quest->count);
    set_ready(*player, *quest, "fertig (GM)");
    tell(*player);
}

void QuestServer::finish(int peer, const std::string& id)
{
    QuestPlayer* player = _player(peer);
    const QuestDefinition* quest = this->quest(id);
    if (!player || !quest)
        return;
    player->progress.set_state(id, QuestState::DONE);
    _log(*player, *quest, "abgegeben (GM)");
    tell(*player);
}

void QuestServer::reset(int peer, const std::string& id)
{
    if (QuestPlayer* player = _player(peer); player && quest(id))
        drop(*player, *quest(id), "zurueckgesetzt (GM)");
}

void QuestServer::clear_bans(int peer)
{
    if (QuestPlayer* player = _player(peer)) {
        player->progress.record.remove("hausverbote");
        tell(*player);
    }
}
