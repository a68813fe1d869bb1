#include "game/people/npc/quest_server.h"

#include "base/text.h"
#include "files/content.h"
#include "files/file.h"
#include "game/core/environment/day_cycle.h"
#include "game/core/game_world.h"
#include "game/core/player_identity.h"
#include "game/core/quest_families.h"
#include "game/core/quest_schedule.h"
#include "game/core/session.h"
#include "game/people/npc/npc_files.h"
#include "game/people/npc/quest_manager.h"
#include "game/people/npc/quest_memories.h"
#include "game/people/npc/quest_requests.h"
#include "game/people/npc/quest_rewards.h"
#include "game/people/npc/quest_tally.h"
#include "game/people/npc/step_engine.h"
#include "game/play/chat/chat_manager.h"
#include "game/play/combat/team_match.h"
#include "game/play/items/item_hooks.h"
#include "game/play/player/player_character.h"
#include "game/play/realm/realm_characters.h"
#include "game/play/realm/realm_looks.h"
#include "game/play/realm/realm_session.h"
#include "game/play/session/admission.h"
#include "game/play/session/server_hooks.h"
#include "net/remote_calls.h"
#include "scene/tree.h"
#include "system/command_line.h"

#include <algorithm>

static constexpr double SCHEDULE_CHECK = 5;

QuestServer::QuestServer(QuestManager& quests, QuestMemories& memories)
    : Node("Server")
    , requests(add<QuestRequests>(*this, quests, memories))
    , tally(add<QuestTally>(*this))
    , _manager(quests)
    , _memories(memories)
    , _steps(make<StepEngine>(*this))
{
}

QuestServer::~QuestServer() = default;

void QuestServer::ready()
{
    GameWorld& world = world_of(*this);
    Admission& admission = *world.part<Admission>();
    admission.player_joined.connect(*this, &QuestServer::_player_joined);
    admission.player_left.connect(*this, &QuestServer::_player_left);
    world.part<TeamMatch>()->round_began.connect(*this, &QuestServer::_begin_round);
    RealmSession::of(*this).looks.wardrobe_from_quests = [this](int peer) {
        const QuestPlayer* player = player_of(peer);
        return player ? unlocked_clothes(player->progress, _quests) : Record();
    };
}

void QuestServer::leave_world()
{
    _store.save();
    if (_has_started) {
        tree().keep<ItemHooks>().has_access = {};
        tree().keep<ItemHooks>().give_access = {};
    }
}

// --- The start ----------------------------------------------------------------------------------

void QuestServer::start()
{
    const CommandLine& line = tree().keep<CommandLine>();
    _keeps_rounds = session(*this).realm || line.text("quest-progress", "runde") == "dauerhaft";
    _store.open(line.text("data-dir", user_path("server_data")));
    place_npcs(world_of(*this));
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
    tally.serve_loot();
    _steps->start();
}

// Access passes: a pass counts as the quest of its name, finished without a reward.
void QuestServer::_serve_passes()
{
    ItemHooks& uses = tree().keep<ItemHooks>();
    uses.has_access = [this](const PlayerCharacter& player, const std::string& id) {
        const QuestPlayer* quests = player_of(player.peer_id);
        return quests && (quest(id) ? is_done(player.peer_id, id) : quests->progress.state(id) == QuestState::DONE);
    };
    uses.give_access = [this](const PlayerCharacter& player, const std::string& id) {
        QuestPlayer* quests = player_of(player.peer_id);
        if (!quests)
            return false;
        if (quest(id)) {
            finish(player.peer_id, id);
        } else { // another map's
            quests->progress.set_state(id, QuestState::DONE);
            tell(*quests);
        }
        RealmSession::of(*this).save_soon();
        return true;
    };
}

// --- Players ------------------------------------------------------------------------------------

QuestPlayer* QuestServer::player_of(int peer)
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

std::vector<QuestServer::RunInSteps> QuestServer::in_steps(QuestPlayer& player)
{
    std::vector<RunInSteps> running;
    for (const QuestDefinition* quest : _quests)
        if (quest->goal == QuestGoal::STEPS && player.progress.state(quest->id) == QuestState::ACTIVE)
            running.push_back({*quest, player.runs[quest->id]});
    return running;
}

std::vector<std::string> QuestServer::gone_for(const QuestPlayer& player) const { return _steps->gone_for(player); }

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
    use_own_magazine(*figure, player.progress);
    for (const QuestDefinition* quest : _quests) // things come from other maps, too
        tally.count_bag(player, *quest);
    tell(player);
    _memories.join(player, _quests);
    requests.tell_newcomer(peer);
}

void QuestServer::_player_left(int peer)
{
    const QuestPlayer* player = player_of(peer);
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
        use_own_magazine(*figure(player.peer), player.progress);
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
            entry.set("c", progress.found_loot(quest->id));
        if (quest->goal == QuestGoal::STEPS)
            entry.set("st", progress.step(quest->id));
        states.set(quest->id, entry);
    }
    if (!player.has_character)
        return states;
    // What a character did in 1862 opens and closes things everywhere.
    for (const auto& [key, value] : progress.record)
        if (const std::string id = key.substr(std::min<std::size_t>(2, key.size()));
            key.starts_with("q_zr_") && !QuestProgress::is_reserved(id) && !states.has(id))
            states.set(id, Record{{"s", progress.state(id)}});
    return states;
}

void QuestServer::keep(const QuestPlayer& player)
{
    if (player.has_character)
        RealmSession::of(*this).mark_dirty(player.peer);
    else
        _store.changed(player.key);
}

void QuestServer::tell(QuestPlayer& player)
{
    keep(player);
    _send_standing(player);
    for (auto& [peer, other] : _players) // guests of one installation share what they do
        if (&other != &player && !player.key.empty() && other.key == player.key)
            _send_standing(other);
}

void QuestServer::_send_standing(const QuestPlayer& player)
{
    Array blocked, gone;
    for (const QuestDefinition* quest : _quests)
        if (requests.is_pick_blocked(player, *quest))
            blocked.append(quest->id);
    for (const std::string& npc : gone_for(player))
        gone.append(npc);
    Record bans; // in seconds from now: clients have clocks of their own
    for (const auto& [shop, until] : player.progress.bans())
        bans.set(shop, until.long_whole() - QuestSchedule::now_unix());
    const Record standing{{"quests", _states_of(player)}, {"wahl", blocked}, {"weg", gone}, {"sperren", bans}};
    _manager.to_peer(player.peer, &QuestManager::_sync_standing, standing);
}

void QuestServer::log(const QuestPlayer& player, const QuestDefinition& quest, const char* event)
{
    const PlayerCharacter* figure = this->figure(player.peer);
    ServerHooks::tell(*this, "quest",
        {ServerHooks::describe(figure), quest.id, std::string(event),
            format("%d/%d", player.progress.count(quest.id), quest.count)});
    const bool is_news = std::string_view(event) == "angenommen" || std::string_view(event) == "abgegeben";
    if (ChatManager* chat = world_of(*this).part<ChatManager>(); chat && figure && is_news && quest.group.empty())
        chat->server_announce(ChatKind::QUEST, figure->team,
            format("%s hat die Quest \"%s\" %s.", figure->player_name, quest.title, event));
}

void QuestServer::save()
{
    _store.save();
    RealmSession::of(*this).save_soon();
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

// --- Changes ------------------------------------------------------------------------------------

void QuestServer::set_ready(QuestPlayer& player, const QuestDefinition& quest, const char* event)
{
    player.progress.set_state(quest.id, QuestState::READY);
    log(player, quest, event);
}

void QuestServer::drop(QuestPlayer& player, const QuestDefinition& quest, const char* reason)
{
    if (PlayerCharacter* figure = this->figure(player.peer)) {
        if (quest.goal == QuestGoal::COLLECT && !quest.counts_bag)
            quest_takes(*figure, quest.items);
        take_equipment(*figure, player.progress, quest);
        quest_takes(*figure, quest.taken);
    }
    player.progress.forget(quest.id);
    player.runs.erase(quest.id);
    log(player, quest, reason);
    tell(player);
}

void QuestServer::new_life(int peer)
{
    if (QuestPlayer* player = player_of(peer); player && !std::exchange(player->picks, {}).empty())
        tell(*player);
}

void QuestServer::make_ready(int peer, const std::string& id)
{
    QuestPlayer* player = player_of(peer);
    const QuestDefinition* quest = this->quest(id);
    if (!player || !quest || player->progress.state(id) == QuestState::READY)
        return;
    player->progress.set_state(id, QuestState::READY);
    tell(*player);
    save();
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
    QuestPlayer* player = player_of(peer);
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
    QuestPlayer* player = player_of(peer);
    const QuestDefinition* quest = this->quest(id);
    if (!player || !quest)
        return;
    player->progress.set_state(id, QuestState::DONE);
    log(*player, *quest, "abgegeben (GM)");
    tell(*player);
}

void QuestServer::reset(int peer, const std::string& id)
{
    if (QuestPlayer* player = player_of(peer); player && quest(id))
        drop(*player, *quest(id), "zurueckgesetzt (GM)");
}

void QuestServer::clear_bans(int peer)
{
    if (QuestPlayer* player = player_of(peer)) {
        player->progress.record.remove("hausverbote");
        tell(*player);
        save();
    }
}
