#include "game/people/npc/quest_manager.h"

#include "base/letters.h"
#include "base/text.h"
#include "game/core/environment/darkness.h"
#include "game/core/environment/day_cycle.h"
#include "game/core/game_world.h"
#include "game/core/input/actions.h"
#include "game/core/map_profile.h"
#include "game/core/notices.h"
#include "game/core/quest_families.h"
#include "game/core/quest_schedule.h"
#include "game/core/sound/sound.h"
#include "game/looks/effects/christmas_lights.h"
#include "game/looks/figures/npc_voice.h"
#include "game/people/npc/quest_area_ground.h"
#include "game/people/npc/quest_marks.h"
#include "game/people/npc/quest_memories.h"
#include "game/people/npc/quest_requests.h"
#include "game/people/npc/quest_server.h"
#include "game/people/npc/quest_tracker.h"
#include "game/people/npc/quest_window.h"
#include "game/people/npc/readable_sign.h"
#include "game/play/chat/map_marks.h"
#include "game/play/items/quest_loot.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_controls.h"
#include "game/play/player/player_health.h"
#include "game/play/player/usable.h"
#include "game/play/session/map_travel.h"
#include "input/input.h"
#include "net/remote_calls.h"
#include "scene/tree.h"

#include <algorithm>

static constexpr double REACH_SLACK = 0.3, CLOSE_DISTANCE_EXTRA = 2;

QuestManager::QuestManager() : Node("Quests"), memories(add<QuestMemories>()), server(add<QuestServer>(*this, memories))
{
    static const RemoteCalls CALLS = {
        {"_fest", &QuestManager::_fest, SERVER},
        {"_go_to_map", &QuestManager::_go_to_map, SERVER},
        {"_open_dialog", &QuestManager::_open_dialog, SERVER},
        {"_sync_lights_out", &QuestManager::_sync_lights_out, SERVER},
        {"_sync_standing", &QuestManager::_sync_standing, SERVER},
    };
    answers(CALLS);
}

QuestManager::~QuestManager() = default;

void QuestManager::ready()
{
    tree().keep<Uses>().offers[Uses::PERSON] = &QuestManager::_use_for;
    tree().keep<QuestsDone>().has_done = [this](const PlayerCharacter& player, const std::string& quest) {
        return is_server() ? server.is_done(player.peer_id, quest) : client_quest_done(quest);
    };
    if (!has_display())
        return;
    add<QuestTracker>(*this);
    add<QuestAreaGround>(*this);
    tree().keep<QuestLoot>().wants = [this](const std::string& quests, const std::string& loot) {
        const std::vector<std::string> ids = split_list(quests);
        return std::any_of(ids.begin(), ids.end(), [&](const std::string& id) {
            const std::vector<std::string> found = _entry(id).array("c").texts();
            return state_of(id) == QuestState::ACTIVE && std::find(found.begin(), found.end(), loot) == found.end();
        });
    };
    tree().keep<MapMarks>().wanted.connect(
        *this, [this](std::vector<MapMark>& marks) { marks.insert(marks.end(), _marks.begin(), _marks.end()); });
}

void QuestManager::leave_world()
{
    tree().keep<QuestLoot>().wants = {};
    tree().keep<QuestsDone>() = {};
}

// --- What the server tells ----------------------------------------------------------------------

void QuestManager::_sync_standing(Record standing)
{
    _states = standing.record("quests");
    _bans = standing.record("sperren");
    _blocked = standing.array("wahl").texts();
    _told_at = tree().seconds();
    _show_gone(standing.array("weg"));
    _is_known = true;
    _refresh_markers();
    states_changed();
}

void QuestManager::_show_gone(const Array& list)
{
    const std::vector<std::string> before = std::exchange(_gone, list.texts());
    const auto holds = [](const std::vector<std::string>& ids, const std::string& npc) {
        return std::find(ids.begin(), ids.end(), npc) != ids.end();
    };
    for (QuestNpc& npc : all(QUEST_NPCS)) {
        const std::string& id = npc.definition.id;
        const bool is_gone = holds(_gone, id);
        if (has_display() && _is_known && !is_gone && holds(before, id) && !npc.definition.appearance.empty())
            show_notice(tree(), npc.definition.appearance, 8);
        npc.set_gone(is_gone);
    }
}

void QuestManager::_sync_lights_out(Id npc, double seconds)
{
    _lights_out.set(npc, tree().seconds() + seconds);
    _watch_time();
}

void QuestManager::_fest(double seconds) { festivity(seconds); }

void QuestManager::_go_to_map(std::string map)
{
    if (map == map_profile(*this).current || !MapProfile::is_map(map))
        return;
    call_after(0.8, [this, map] { // time to read the last words
        close_dialog();
        print("Kartenwechsel zu %s (Port %d).", map, map_port(*this, map));
        change_map(*this, map);
    });
}

// --- The own player's standing ------------------------------------------------------------------

QuestState QuestManager::raw_state_of(const std::string& quest) const
{
    return static_cast<QuestState>(std::clamp(_entry(quest).whole("s"), 0, static_cast<int>(QuestState::LAST)));
}

QuestState QuestManager::state_of(const std::string& quest) const
{
    return _entry(quest).flag("r") ? QuestState::NONE : raw_state_of(quest);
}

bool QuestManager::client_quest_done(const std::string& quest) const
{
    const std::string family = QuestFamilies::without_suffix(quest);
    return std::any_of(std::begin(QuestFamilies::SUFFIXES), std::end(QuestFamilies::SUFFIXES),
        [&](const char* suffix) { return raw_state_of(family + suffix) == QuestState::DONE; });
}

bool QuestManager::has_taken_none() const
{
    for (const auto& [id, entry] : _states)
        if (raw_state_of(id) != QuestState::NONE)
            return false;
    return _is_known;
}

int QuestManager::wait_seconds(const std::string& quest) const
{
    const int told = _entry(quest).whole("w", -1);
    return told < 0 ? -1 : std::max(told - static_cast<int>(tree().seconds() - _told_at), 0);
}

double QuestManager::ban_seconds_left(const std::string& shop) const
{
    return std::max(_bans.number(shop) - (tree().seconds() - _told_at), 0.0);
}

bool QuestManager::lights_off(const std::string& npc) const { return _lights_out.number(npc) > tree().seconds(); }

// --- Quests and those who give them -------------------------------------------------------------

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

std::string QuestManager::turn_in_names(const QuestDefinition& quest) const
{
    std::vector<std::string> names;
    for (const std::string& npc : quest.turn_in_npcs)
        names.push_back(npc_name(npc));
    return joined(names, ", ");
}

const QuestStep* QuestManager::current_step(const QuestDefinition& quest) const
{
    return state_of(quest.id) == QuestState::ACTIVE ? quest.step(step_of(quest.id)) : nullptr;
}

std::vector<const QuestDefinition*> QuestManager::quests_at(const QuestNpc& at) const
{
    std::vector<const QuestDefinition*> found;
    for (const QuestDefinition& quest : at.definition.quests)
        found.push_back(&quest);
    for (const QuestNpc& npc : all(QUEST_NPCS))
        for (const QuestDefinition& quest : npc.definition.quests)
            if (&npc != &at && quest.is_turned_in_at(at.definition.id))
                found.push_back(&quest);
    return found;
}

std::vector<const QuestDefinition*> QuestManager::relevant_at(const QuestNpc& npc) const
{
    std::vector<const QuestDefinition*> relevant = quests_at(npc);
    std::erase_if(relevant, [&](const QuestDefinition* quest) {
        const QuestState state = state_of(quest->id);
        const bool is_new = quest->npc == npc.definition.id && (is_available(*quest) || wait_seconds(quest->id) >= 0);
        return state != QuestState::ACTIVE && state != QuestState::READY && !is_new;
    });
    return relevant;
}

std::vector<const QuestDefinition*> QuestManager::all_in(std::initializer_list<QuestState> states) const
{
    std::vector<const QuestDefinition*> found;
    for (const auto& [id, entry] : _states)
        if (std::find(states.begin(), states.end(), state_of(id)) != states.end())
            if (const QuestDefinition* quest = this->quest(id))
                found.push_back(quest);
    return found;
}

// Why it can't be taken at this hour.
std::string QuestManager::_time_block(const QuestDefinition& quest) const
{
    const DayCycle* day = world_of(*this).part<DayCycle>();
    if (quest.only_at_night && (!day || day->darkness_by_clock() < Darkness::NIGHT))
        return "erst wenn es dunkel ist";
    return quest.lights_out > 0 && lights_off(quest.npc) ? "die Kerzen sind gerade aus" : "";
}

static bool is_excluded(const QuestManager& quests, const QuestDefinition& quest)
{
    return std::any_of(quest.excludes.begin(), quest.excludes.end(),
        [&](const std::string& other) { return quests.raw_state_of(other) != QuestState::NONE; });
}

bool QuestManager::is_available(const QuestDefinition& quest) const
{
    const PlayerCharacter* player = first(LOCAL_PLAYER);
    const bool is_used_up = quest.most_times > 0 && times_done(quest.id) >= quest.most_times;
    if (!player || !quest.allows(player->team) || state_of(quest.id) != QuestState::NONE || is_used_up
        || is_excluded(*this, quest) || std::find(_blocked.begin(), _blocked.end(), quest.id) != _blocked.end()
        || !_time_block(quest).empty())
        return false;
    return is_unlocked(quest, player->state.level, [this](const std::string& other) {
        return this->quest(other) || is_foreign(other) ? raw_state_of(other) : QuestState::DONE;
    });
}

bool QuestManager::shows_locked(const QuestDefinition& quest) const
{
    const PlayerCharacter* player = first(LOCAL_PLAYER);
    return player && quest.is_shown_locked && player->state.level >= quest.shown_from_level
        && !is_excluded(*this, quest);
}

std::string QuestManager::locked_hint(const QuestDefinition& quest) const
{
    const PlayerCharacter* player = first(LOCAL_PLAYER);
    if (!player || !quest.allows(player->team) || state_of(quest.id) != QuestState::NONE || is_available(quest)
        || !shows_locked(quest))
        return "";
    if (player->state.level < quest.least_level)
        return format("%s (ab Stufe %d)", quest.title, quest.least_level);
    const std::string block = _time_block(quest);
    return block.empty() ? "" : format("%s (%s)", quest.title, block);
}

void QuestManager::_refresh_markers()
{
    for (QuestNpc& npc : all(QUEST_NPCS))
        npc.set_marker(marker_for(*this, npc));
}

// --- Time ---------------------------------------------------------------------------------------

// Nightfall, candles, seasons and levels change what people offer, without a word from the server.
void QuestManager::_watch_time()
{
    const DayCycle* day = world_of(*this).part<DayCycle>();
    const PlayerCharacter* player = first(LOCAL_PLAYER);
    std::string now
        = format("%d %d", day && day->darkness_by_clock() >= Darkness::NIGHT, player ? player->state.level : 0);
    for (const auto& [npc, until] : _lights_out) {
        now += lights_off(npc) ? " aus" : " an";
        const Node3D* tree_of = world_of(*this).find_npc(npc);
        if (auto* candles = tree_of ? tree_of->find<ChristmasLights>() : nullptr)
            candles->set_on(!lights_off(npc));
    }
    for (const QuestNpc& npc : all(QUEST_NPCS))
        now += npc.is_here() ? '+' : '-';
    if (std::exchange(_watched, now) == now)
        return;
    _refresh_markers();
    states_changed();
}

void QuestManager::frame(double seconds)
{
    const PlayerCharacter* player = first(LOCAL_PLAYER);
    if (!has_display() || !player || !player->controls)
        return;
    if ((_marks_left -= seconds) <= 0) {
        _marks_left = 0.25;
        _marks = quest_marks(*this);
    }
    if ((_watch_left -= seconds) <= 0) {
        _watch_left = 1;
        _watch_time();
    }
    if (_window) {
        const QuestNpc* npc = _window->npc();
        if (!npc || !npc->is_here() || !player->is_alive()
            || player->position.distance(npc->position) > npc->reach() + CLOSE_DISTANCE_EXTRA)
            close_dialog();
    }
}

void QuestManager::step(double)
{
    const PlayerCharacter* player = first(LOCAL_PLAYER);
    if (!player || !player->controls || !player->controls->input_active())
        return;
    if (tree().keep<Input>().pressed(RELOAD)) // also by who is down
        server.requests.to_server(&QuestRequests::request_key_r);
}

Use QuestManager::_use_for(const PlayerCharacter& player)
{
    QuestManager* quests = world_of(player).part<QuestManager>();
    const QuestNpc* npc = quests && !nearest_down_mate(player) ? quests->npc_in_reach() : nullptr;
    if (!npc)
        return {};
    return {.touch = "SPRECHEN",
        .hint = npc->definition.is_hidden ? "" : "E  ansprechen: " + npc->definition.name,
        .act = [quests, id = npc->definition.id] { quests->talk_to(id); }};
}

QuestNpc* QuestManager::npc_in_reach() const
{
    const PlayerCharacter* player = first(LOCAL_PLAYER);
    QuestNpc* nearest = nullptr;
    float least = 1e9f;
    for (QuestNpc& npc : all(QUEST_NPCS))
        if (const float distance = npc.position.distance(player->position);
            distance < least && !npc.is_gone() && distance <= npc.definition.reach + REACH_SLACK && npc.reach() > 0) {
            least = distance;
            nearest = &npc;
        }
    return nearest;
}

// --- The dialog ---------------------------------------------------------------------------------

void QuestManager::_open_dialog(Id id)
{
    auto* npc = dynamic_cast<QuestNpc*>(world_of(*this).find_npc(id));
    PlayerCharacter* player = first(LOCAL_PLAYER);
    if (!npc || !player || !has_display() || (npc->definition.is_hidden && relevant_at(*npc).empty()))
        return;
    close_dialog();
    NpcVoice::of(*this).play(*npc, id, npc->definition.section, NpcVoice::GREETING);
    _window = add<QuestWindow>(*this, *npc);
    player->controls->windows.dialog = true;
    play(*this, "ui_click");
}

void QuestManager::close_dialog()
{
    if (!_window)
        return;
    if (QuestNpc* npc = _window->npc())
        NpcVoice::of(*this).play(*npc, npc->definition.id, npc->definition.section, NpcVoice::FAREWELL);
    _window->remove();
    if (PlayerCharacter* player = first(LOCAL_PLAYER))
        player->controls->windows.dialog = false;
}

void QuestManager::talk_to(const std::string& npc) { server.requests.to_server(&QuestRequests::request_talk, Id(npc)); }
void QuestManager::accept(const QuestNpc& npc, const QuestDefinition& quest)
{
    server.requests.to_server(&QuestRequests::request_accept, Id(npc.definition.id), Id(quest.id));
}
void QuestManager::turn_in(const QuestNpc& npc, const QuestDefinition& quest)
{
    server.requests.to_server(&QuestRequests::request_turn_in, Id(npc.definition.id), Id(quest.id));
}
void QuestManager::abandon(const QuestDefinition& quest)
{
    server.requests.to_server(&QuestRequests::request_abandon, Id(quest.id));
}
void QuestManager::sign_read(const std::string& sign)
{
    server.requests.to_server(&QuestRequests::request_sign_read, Id(sign));
}
