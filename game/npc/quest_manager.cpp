#include "game/npc/quest_manager.h"

#include "base/letters.h"
#include "base/text.h"
#include "files/ini.h"
#include "game/audio_fx/sfx.h"
#include "game/core/admission.h"
#include "game/core/game_world.h"
#include "game/core/map_content.h"
#include "game/core/map_profile.h"
#include "game/core/map_travel.h"
#include "game/core/server_hooks.h"
#include "game/dungeon/dungeon_run.h"
#include "game/dungeon/dungeon_world.h"
#include "game/environment/day_cycle.h"
#include "game/input/actions.h"
#include "game/items/item_catalog.h"
#include "game/items/item_uses.h"
#include "game/items/player_inventory.h"
#include "game/items/quest_loot.h"
#include "game/map/map_object_list.h"
#include "game/npc/npc_placement.h"
#include "game/npc/npc_seats.h"
#include "game/npc/npc_voice.h"
#include "game/npc/quest_families.h"
#include "game/npc/quest_schedule.h"
#include "game/npc/quest_tracker.h"
#include "game/npc/quest_window.h"
#include "game/player/player_character.h"
#include "game/player/player_controls.h"
#include "game/realm/realm_experience.h"
#include "game/realm/realm_looks.h"
#include "game/realm/realm_session.h"
#include "game/seasonal/sleigh.h"
#include "game/ui/chat_manager.h"
#include "game/ui/map_marks.h"
#include "game/ui/notices.h"
#include "game/ui/player_windows.h"
#include "input/input.h"
#include "net/remote_calls.h"
#include "net/spawn_root.h"
#include "scene/tree.h"
#include "system/command_line.h"

#include <algorithm>

static constexpr double NIGHT_FROM = 0.65, REACH_TOLERANCE = 1.5, REACH_SLACK = 0.3;
static constexpr int PLAIN_MAGAZINE = 30;

static PlayerInventory* bag_of(const PlayerCharacter& player)
{
    return dynamic_cast<PlayerInventory*>(&player.items());
}

QuestManager::QuestManager() : Node("Quests")
{
    static const RemoteCalls CALLS = {
        {"_go_to_map", &QuestManager::_go_to_map, SERVER},
        {"_open_dialog", &QuestManager::_open_dialog, SERVER},
        {"_sync_states", &QuestManager::_sync_states, SERVER},
        {"request_abandon", &QuestManager::request_abandon, ANYONE, {.most_per_second = 5}},
        {"request_accept", &QuestManager::request_accept, ANYONE, {.most_per_second = 5}},
        {"request_talk", &QuestManager::request_talk, ANYONE, {.most_per_second = 5}},
        {"request_turn_in", &QuestManager::request_turn_in, ANYONE, {.most_per_second = 5}},
    };
    answers(CALLS);
}

QuestManager::~QuestManager() = default;

void QuestManager::ready()
{
    Admission& admission = *world_of(*this).part<Admission>();
    admission.player_joined.connect(*this, [this](int peer, const Record&) { _player_joined(peer); });
    admission.player_left.connect(*this, [this](int peer) { _player_left(peer); });
    if (!has_display())
        return;
    _tracker = &add<QuestTracker>(*this);
    tree().keep<QuestLoot>().wants = [this](const std::string& quests, const std::string&) {
        const std::vector<std::string> ids = split_list(quests);
        return std::any_of(
            ids.begin(), ids.end(), [this](const std::string& id) { return state_of(id) == QuestState::ACTIVE; });
    };
    tree().keep<MapMarks>().sources.push_back([life = Handle<QuestManager>(this)](std::vector<MapMark>& marks) {
        if (!life)
            return;
        const bool is_new = life->_states.is_empty(); // has never taken a quest: somebody should show the way
        for (const QuestNpc& npc : life->all(QUEST_NPCS)) {
            if (npc.marker() == QuestNpc::READY)
                marks.push_back({MapMark::READY, npc.position});
            else if (npc.marker() == QuestNpc::AVAILABLE && !npc.definition.is_hidden)
                marks.push_back({MapMark::AVAILABLE, npc.position});
            if (is_new && npc.marker() == QuestNpc::AVAILABLE && npc.definition.section.flag("erstes_ziel"))
                marks.push_back({MapMark::TARGET, npc.position, WHITE, npc.definition.name});
        }
    });
}

void QuestManager::leave_world()
{
    tree().keep<QuestLoot>() = {};
    tree().keep<ItemUses>().has_access = {};
    tree().keep<ItemUses>().give_access = {};
}

// --- Server: the start --------------------------------------------------------------------------

void QuestManager::server_start()
{
    const CommandLine& line = tree().keep<CommandLine>();
    GameWorld& world = world_of(*this);
    NpcSeats seats(map_objects(*this));
    for (const MapFile& file : map_files(line, "npc", map_profile(*this).current)) {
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
        const NpcPlace place
            = npc.pose == NpcPose::SITS_ON_BENCH ? seat_of(world, npc, seats, content.sections) : place_of(world, npc);
        world.spawn(world.npcs, QuestNpc::spawn_record(file.id, content.sections, place.place, place.yaw));
    }
    adopt_npcs();
    print("Quests: %d NPC-Quest(s)", _quests.size());
}

// Access passes: a pass counts as the quest of its name, finished without a reward.
void QuestManager::_serve_passes()
{
    ItemUses& uses = tree().keep<ItemUses>();
    uses.has_access = [this](const PlayerCharacter& player, const std::string& id) {
        const QuestProgress* progress = _progress(player.peer_id);
        return progress && progress->state(id) == QuestState::DONE;
    };
    uses.give_access = [this](const PlayerCharacter& player, const std::string& id) {
        QuestProgress* progress = _progress(player.peer_id);
        if (!progress)
            return false;
        progress->set_state(id, QuestState::DONE);
        progress->stamp(id, "abgegeben_at");
        _tell(player.peer_id);
        RealmSession::of(*this).save_soon();
        return true;
    };
}

void QuestManager::adopt_npcs()
{
    _serve_passes();
    QuestFamilies& families = tree().keep<QuestFamilies>();
    families.known.clear();
    for (const QuestNpc& npc : all(QUEST_NPCS))
        for (const QuestDefinition& quest : npc.definition.quests)
            if (_quests.emplace(quest.id, &quest).second)
                families.known.push_back(quest.id);
            else
                warn("Quest-ID \"%s\" gibt es schon bei NPC %s, wird uebersprungen.", quest.id, _quests[quest.id]->npc);
    _serve_loot();
}

void QuestManager::_serve_loot()
{
    auto running = [this](int peer, const std::string& quests, const std::string& item) -> const QuestDefinition* {
        QuestProgress* progress = _progress(peer);
        for (const auto& [id, quest] : _quests)
            if (progress && quest->goal == QuestGoal::COLLECT && quest->wants(item)
                && progress->state(id) == QuestState::ACTIVE && quests.find(id) != std::string::npos)
                return quest;
        return nullptr;
    };
    QuestLoot& loot = tree().keep<QuestLoot>();
    loot.found
        = [this, running](int peer, const std::string& quests, const std::string& place, const std::string& item) {
              const QuestDefinition* quest = running(peer, quests, item);
              if (!quest || !_progress(peer)->find_loot(quest->id, place))
                  return false;
              _count(peer, *quest, 1);
              return true;
          };
    loot.found_by_team = [this, running](int peer, const std::string& quests, const std::string& item) {
        const QuestDefinition* quest = running(peer, quests, item);
        const PlayerCharacter* finder = world_of(*this).find_player(peer);
        if (!quest || !finder)
            return false;
        for (PlayerCharacter& player : all(ALL_PLAYERS))
            if (player.peer_id == peer || (player.team == finder->team && quest->is_team_quest))
                if (const QuestDefinition* own = running(player.peer_id, quests, item))
                    _count(player.peer_id, *own, 1);
        return true;
    };
    loot.bag_changed = [this](int peer, const std::string& item) {
        for (const auto& [id, quest] : _quests)
            if (quest->wants(item))
                _count_bag(peer, *quest);
    };
}

// --- Server: players ----------------------------------------------------------------------------

QuestProgress* QuestManager::_progress(int peer)
{
    auto found = _players.find(peer);
    return found == _players.end() ? nullptr : &found->second;
}

void QuestManager::_player_joined(int peer)
{
    PlayerCharacter* player = world_of(*this).find_player(peer);
    if (!is_server() || !player || _quests.empty())
        return;
    Record character = RealmSession::of(*this).char_of(peer);
    // Guests keep nothing: their standing ends with their visit.
    QuestProgress& progress
        = _players
              .insert_or_assign(peer, QuestProgress(character.is_empty() ? Record() : character.make_record("quests")))
              .first->second;
    _apply_rewards(*player, progress);
    _tell(peer);
}

void QuestManager::_player_left(int peer) { _players.erase(peer); }

void QuestManager::_tell(int peer)
{
    QuestProgress* progress = _progress(peer);
    if (!progress)
        return;
    RealmSession::of(*this).mark_dirty(peer);
    Record states;
    for (const auto& [id, quest] : _quests)
        if (const QuestState state = progress->state(id); state != QuestState::NONE)
            states.set(id, Record{{"s", state}, {"n", progress->count(id)}, {"r", progress->is_open_again(*quest)}});
    if (peer == network().own_id())
        _sync_states(states);
    else
        to_peer(peer, &QuestManager::_sync_states, states);
}

// The sender, if it stands before that NPC; told when it is too far away.
PlayerCharacter* QuestManager::_who_reaches(int peer, const std::string& id)
{
    PlayerCharacter* player = world_of(*this).find_player(peer);
    const auto* npc = dynamic_cast<const QuestNpc*>(world_of(*this).find_npc(id));
    if (!_progress(peer) || !player || !npc || npc->reach() < 0 || !player->is_alive()
        || !player->server_trusts_position())
        return nullptr;
    if (player->position.distance(npc->position) <= npc->definition.reach + REACH_TOLERANCE)
        return player;
    player->notice(format("Zu weit weg von %s.", npc->definition.name));
    return nullptr;
}

bool QuestManager::_is_available(
    const PlayerCharacter& player, const QuestProgress& progress, const QuestDefinition& quest) const
{
    if (progress.state(quest.id) != QuestState::NONE && !progress.is_open_again(quest))
        return false;
    const DayCycle* day = world_of(*this).part<DayCycle>();
    if (quest.only_at_night && (!day || day->darkness_by_clock() < NIGHT_FROM))
        return false;
    auto state_of = [&](const std::string& other) { // what this map doesn't know can't stand in the way
        return _quests.count(other) ? progress.state(other) : QuestState::DONE;
    };
    return quest.allows(player.team) && is_unlocked(quest, player.state.level, state_of)
        && std::none_of(quest.excludes.begin(), quest.excludes.end(),
            [&](const std::string& other) { return progress.state(other) != QuestState::NONE; });
}

bool QuestManager::server_quest_done(int peer, const std::string& quest) const
{
    const QuestFamilies& families = tree().keep<QuestFamilies>();
    const auto player = _players.find(peer);
    const std::string family = families.family_of(quest);
    bool is_known = false;
    for (const std::string& id : families.known)
        if (families.family_of(id) == family) {
            is_known = true;
            if (player != _players.end() && player->second.state(id) == QuestState::DONE)
                return true;
        }
    return !is_known;
}

void QuestManager::request_talk(Caller caller, Id npc)
{
    if (!_who_reaches(caller.peer, npc))
        return;
    to_peer(caller.peer, &QuestManager::_open_dialog, npc);
    const auto* rider = dynamic_cast<const QuestNpc*>(world_of(*this).find_npc(npc));
    if (Sleigh* sleigh = world_of(*this).part<Sleigh>(); sleigh && rider->definition.section.whole("schlitten") > 0)
        sleigh->hold();
}

void QuestManager::request_accept(Caller caller, Id npc, Id id)
{
    const auto found = _quests.find(id);
    PlayerCharacter* player
        = found == _quests.end() || found->second->npc != npc ? nullptr : _who_reaches(caller.peer, npc);
    if (!player)
        return;
    const QuestDefinition& quest = *found->second;
    QuestProgress& progress = *_progress(caller.peer);
    if (!_is_available(*player, progress, quest))
        return;
    progress.forget(id);
    progress.set_state(id, QuestState::ACTIVE);
    progress.stamp(id, "angenommen_at");
    _give(*player, quest.given, progress);
    if (quest.goal == QuestGoal::TALK)
        return _complete({*player, progress, quest});
    _announce(*player, quest, "angenommen");
    if (quest.counts_bag)
        _count_bag(caller.peer, quest);
    _tell(caller.peer);
}

void QuestManager::request_turn_in(Caller caller, Id npc, Id id)
{
    const auto found = _quests.find(id);
    PlayerCharacter* player
        = found == _quests.end() || !found->second->is_turned_in_at(npc) ? nullptr : _who_reaches(caller.peer, npc);
    if (!player || _progress(caller.peer)->state(id) != QuestState::READY)
        return;
    const DayCycle* day = world_of(*this).part<DayCycle>();
    if (found->second->only_at_night && day && day->darkness_by_clock() < NIGHT_FROM)
        return player->notice("Das geht erst, wenn es dunkel ist.");
    _complete({*player, *_progress(caller.peer), *found->second});
}

void QuestManager::request_abandon(Caller caller, Id id)
{
    const auto found = _quests.find(id);
    QuestProgress* progress = _progress(caller.peer);
    PlayerCharacter* player = world_of(*this).find_player(caller.peer);
    if (found == _quests.end() || !progress || !player)
        return;
    if (const QuestState state = progress->state(id); state != QuestState::ACTIVE && state != QuestState::READY)
        return;
    const QuestDefinition& quest = *found->second;
    if (quest.goal == QuestGoal::COLLECT && !quest.counts_bag)
        _take(*player, quest.items);
    _take(*player, quest.taken);
    for (const QuestDefinition::Token& token : QuestDefinition::tokens(quest.given))
        _take(*player, {token.item});
    _tell_script(*player, quest, "abgebrochen");
    progress->forget(id);
    progress->record.set("q_" + id + "_abgebrochen", progress->record.whole("q_" + id + "_abgebrochen") + 1);
    progress->stamp(id, "abgebrochen_at");
    _tell(caller.peer);
}

void QuestManager::_complete(Run run)
{
    auto& [player, progress, quest] = run;
    if (quest.repeat == QuestRepeat::SCHEDULED) {
        progress.record.set("q_" + quest.id + "_total", progress.record.whole("q_" + quest.id + "_total") + 1);
        progress.stamp(quest.id, "done_at");
    }
    progress.set_state(quest.id, QuestState::DONE);
    progress.stamp(quest.id, "abgegeben_at");
    if (quest.goal == QuestGoal::COLLECT)
        _take(player, quest.items, quest.counts_bag ? quest.count : 1 << 20);
    _take(player, quest.taken);
    _give(player, quest.reward, progress);
    _announce(player, quest, "abgegeben");

    RealmSession& realm = RealmSession::of(*this);
    if (!quest.badge.empty())
        realm.looks.server_add_andenken(player.peer_id, quest.badge);
    if (!quest.wardrobe.empty())
        if (const int pieces = realm.looks.server_unlock_wardrobe(player.peer_id, quest.wardrobe); pieces > 0)
            player.notice(format("Neue Kleidung im Charfenster freigeschaltet (%d Teile).", pieces), "pickup_ammo");
    if (quest.repeat == QuestRepeat::ALWAYS)
        progress.forget(quest.id);
    _tell(player.peer_id);
    realm.save_soon();
    if (quest.xp > 0)
        realm.experience.server_add_xp(player.peer_id, quest.xp);
    if (const DungeonWorld* dungeon = world_of(*this).find<DungeonWorld>(); dungeon && quest.blast_door > 0)
        dungeon->run->unlock_door(quest.blast_door - 1, player.peer_id);
    if (!quest.map.empty()) {
        print("Quest %s: Kartenwechsel von %s zu %s.", quest.id, player.player_name, quest.map);
        to_peer(player.peer_id, &QuestManager::_go_to_map, quest.map);
    }
}

// --- Server: rewards ----------------------------------------------------------------------------

void QuestManager::_give(PlayerCharacter& player, const std::string& tokens, QuestProgress& progress)
{
    for (const QuestDefinition::Token& token : QuestDefinition::tokens(tokens)) {
        if (token.is_magazine) {
            const int size = progress.record.whole("magazin", PLAIN_MAGAZINE);
            progress.record.set("magazin", std::max(size, token.amount));
            continue;
        }
        PlayerInventory* bag = bag_of(player);
        const int added = bag ? bag->server_add(token.item, token.amount) : token.amount;
        if (added < token.amount)
            player.notice(format("Tasche voll: %s passt nicht (mehr) hinein (%d von %d).",
                ItemCatalog::of(*this).item_name(token.item), added, token.amount));
    }
    _apply_rewards(player, progress);
    if (!tokens.empty())
        player.play_sound("pickup_ammo");
}

void QuestManager::_take(PlayerCharacter& player, const std::vector<std::string>& items, int most)
{
    if (PlayerInventory* bag = bag_of(player))
        for (const std::string& item : items)
            bag->server_remove(item, std::min(bag->count_item(item), most));
}

void QuestManager::_apply_rewards(PlayerCharacter& player, const QuestProgress& progress)
{
    player.state.magazine_size = progress.record.whole("magazin", PLAIN_MAGAZINE);
}

void QuestManager::_announce(const PlayerCharacter& player, const QuestDefinition& quest, const char* what)
{
    _tell_script(player, quest, what);
    if (ChatManager* chat = world_of(*this).part<ChatManager>(); chat && !player.ghost)
        chat->server_announce(
            "q", player.team, format("%s hat die Quest \"%s\" %s.", player.player_name, quest.title, what));
}

void QuestManager::_tell_script(const PlayerCharacter& player, const QuestDefinition& quest, const char* what)
{
    ServerHooks::tell(*this, "quest",
        {ServerHooks::describe(&player), quest.id, std::string(what),
            format("%d/%d", _progress(player.peer_id)->count(quest.id), quest.count)});
}

// --- Server: what happens in the world ----------------------------------------------------------

void QuestManager::_count(int peer, const QuestDefinition& quest, int by)
{
    QuestProgress& progress = *_progress(peer);
    const int count = std::min(progress.count(quest.id) + by, quest.count);
    progress.set_count(quest.id, count);
    if (count >= quest.count) {
        progress.set_state(quest.id, QuestState::READY);
        if (const PlayerCharacter* player = world_of(*this).find_player(peer))
            _tell_script(*player, quest, "fertig");
    }
    _tell(peer);
}

void QuestManager::_count_bag(int peer, const QuestDefinition& quest)
{
    QuestProgress* progress = _progress(peer);
    const PlayerCharacter* player = world_of(*this).find_player(peer);
    const PlayerInventory* bag = player ? bag_of(*player) : nullptr;
    if (bag && progress && quest.counts_bag && progress->state(quest.id) == QuestState::ACTIVE)
        _count(peer, quest, std::min(bag->count_item(quest.items[0]), quest.count) - progress->count(quest.id));
}

void QuestManager::server_enemy_killed(const std::vector<int>& hitters)
{
    for (int peer : hitters)
        for (const auto& [id, quest] : _quests)
            if (const QuestProgress* progress = _progress(peer);
                progress && quest->goal == QuestGoal::KILLS && progress->state(id) == QuestState::ACTIVE)
                _count(peer, *quest, 1);
}

// --- Client -------------------------------------------------------------------------------------

void QuestManager::_sync_states(Record states)
{
    _states = states;
    _refresh_markers();
    states_changed();
}

void QuestManager::_go_to_map(std::string map)
{
    if (map == map_profile(*this).current)
        return;
    call_after(0.8, [this, map] { // time to read the last words
        close_dialog();
        if (!change_map(*this, map))
            show_notice(tree(), "Diese Welt ist auf diesem Server nicht erreichbar.");
    });
}

QuestState QuestManager::state_of(const std::string& quest) const
{
    const Record entry = _states.record(quest);
    return entry.flag("r") ? QuestState::NONE : static_cast<QuestState>(std::clamp(entry.whole("s"), 0, 3));
}

bool QuestManager::client_quest_done(const std::string& quest) const
{
    const std::string family = QuestFamilies::without_suffix(quest);
    return std::any_of(std::begin(QuestFamilies::SUFFIXES), std::end(QuestFamilies::SUFFIXES),
        [&](const char* suffix) { return _states.record(family + suffix).whole("s") == int(QuestState::DONE); });
}

int QuestManager::count_of(const std::string& quest) const { return _states.record(quest).whole("n"); }

const QuestDefinition* QuestManager::quest(const std::string& id) const
{
    for (const QuestNpc& npc : all(QUEST_NPCS))
        for (const QuestDefinition& quest : npc.definition.quests)
            if (quest.id == id)
                return &quest;
    return nullptr;
}

std::string QuestManager::npc_name(const std::string& id) const
{
    const auto* npc = dynamic_cast<const QuestNpc*>(world_of(*this).find_npc(id));
    return npc ? npc->definition.name : id;
}

std::vector<const QuestDefinition*> QuestManager::quests_at(const QuestNpc& at) const
{
    std::vector<const QuestDefinition*> found;
    for (const QuestNpc& npc : all(QUEST_NPCS))
        for (const QuestDefinition& quest : npc.definition.quests)
            if (quest.npc == at.definition.id || quest.is_turned_in_at(at.definition.id))
                found.push_back(&quest);
    return found;
}

std::vector<const QuestDefinition*> QuestManager::running() const
{
    std::vector<const QuestDefinition*> found;
    for (const auto& [id, entry] : _states)
        if (const QuestState state = state_of(id); state == QuestState::ACTIVE || state == QuestState::READY)
            if (const QuestDefinition* quest = this->quest(id))
                found.push_back(quest);
    return found;
}

bool QuestManager::is_available(const QuestDefinition& quest) const
{
    const PlayerCharacter* player = first(LOCAL_PLAYER);
    const DayCycle* day = world_of(*this).part<DayCycle>();
    if (!player || !quest.allows(player->team) || state_of(quest.id) != QuestState::NONE)
        return false;
    if (quest.only_at_night && (!day || day->darkness_by_clock() < NIGHT_FROM))
        return false;
    for (const std::string& other : quest.excludes)
        if (state_of(other) != QuestState::NONE)
            return false;
    return is_unlocked(quest, player->state.level, [this](const std::string& other) {
        return this->quest(other) ? static_cast<QuestState>(_states.record(other).whole("s")) : QuestState::DONE;
    });
}

std::string QuestManager::locked_hint(const QuestDefinition& quest) const
{
    const PlayerCharacter* player = first(LOCAL_PLAYER);
    if (!player || !quest.allows(player->team) || !quest.is_shown_locked || state_of(quest.id) != QuestState::NONE
        || player->state.level < quest.shown_from_level || is_available(quest))
        return "";
    if (player->state.level < quest.least_level)
        return format("%s (ab Stufe %d)", quest.title, quest.least_level);
    return quest.only_at_night ? format("%s (erst wenn es dunkel ist)", quest.title) : "";
}

QuestNpc::Marker QuestManager::_marker_for(const QuestNpc& npc) const
{
    QuestNpc::Marker best = QuestNpc::NONE;
    for (const QuestDefinition* quest : quests_at(npc)) {
        QuestNpc::Marker marker = QuestNpc::NONE;
        switch (state_of(quest->id)) {
        case QuestState::READY:
            marker = quest->is_turned_in_at(npc.definition.id) ? QuestNpc::READY : QuestNpc::IN_PROGRESS;
            break;
        case QuestState::ACTIVE: marker = QuestNpc::IN_PROGRESS; break;
        case QuestState::NONE:
            if (quest->npc == npc.definition.id)
                marker = is_available(*quest)     ? QuestNpc::AVAILABLE
                    : locked_hint(*quest).empty() ? QuestNpc::NONE
                                                  : QuestNpc::LOCKED;
            break;
        case QuestState::DONE: break;
        }
        best = std::max(best, marker);
    }
    return best;
}

void QuestManager::_refresh_markers()
{
    for (QuestNpc& npc : all(QUEST_NPCS))
        npc.set_marker(_marker_for(npc));
}

QuestNpc* QuestManager::npc_in_reach() const
{
    const PlayerCharacter* player = first(LOCAL_PLAYER);
    QuestNpc* nearest = nullptr;
    float least = 1e9f;
    for (QuestNpc& npc : all(QUEST_NPCS))
        if (const float distance = player->position.distance(npc.position);
            distance < least && npc.reach() > 0 && distance <= npc.reach() + REACH_SLACK) {
            least = distance;
            nearest = &npc;
        }
    return nearest;
}

void QuestManager::frame(double seconds)
{
    PlayerCharacter* player = first(LOCAL_PLAYER);
    if (!has_display() || !player || !player->controls)
        return;
    if ((_schedule_left -= seconds) <= 0) { // night falls, levels rise
        _schedule_left = 1;
        _refresh_markers();
    }
    if (_window) {
        const QuestNpc* npc = _window->npc();
        if (!npc || !player->is_alive() || player->position.distance(npc->position) > npc->definition.reach + 2)
            close_dialog();
    } else if (tree().keep<Input>().pressed(INTERACT) && player->is_alive() && !player->controls->windows.any()) {
        if (const QuestNpc* npc = npc_in_reach())
            to_server(&QuestManager::request_talk, Id(npc->definition.id));
    }
}

void QuestManager::_open_dialog(std::string id)
{
    auto* npc = dynamic_cast<QuestNpc*>(world_of(*this).find_npc(id));
    PlayerCharacter* player = first(LOCAL_PLAYER);
    if (!npc || !player || !has_display())
        return;
    close_dialog();
    NpcVoice::of(*this).play(*npc, id, npc->definition.section, NpcVoice::GREETING);
    _window = add<QuestWindow>(*this, *npc);
    if (auto* windows = player->find<PlayerWindows>())
        windows->set_dialog_open(true);
    SFX::of(*this).play("ui_click");
}

void QuestManager::close_dialog()
{
    if (!_window)
        return;
    if (QuestNpc* npc = _window->npc())
        NpcVoice::of(*this).play(*npc, npc->definition.id, npc->definition.section, NpcVoice::FAREWELL);
    _window->remove();
    if (PlayerCharacter* player = first(LOCAL_PLAYER))
        if (auto* windows = player->find<PlayerWindows>())
            windows->set_dialog_open(false);
}

void QuestManager::accept(const QuestNpc& npc, const QuestDefinition& quest)
{
    to_server(&QuestManager::request_accept, Id(npc.definition.id), Id(quest.id));
}
void QuestManager::turn_in(const QuestNpc& npc, const QuestDefinition& quest)
{
    to_server(&QuestManager::request_turn_in, Id(npc.definition.id), Id(quest.id));
}
void QuestManager::abandon(const QuestDefinition& quest) { to_server(&QuestManager::request_abandon, Id(quest.id)); }
