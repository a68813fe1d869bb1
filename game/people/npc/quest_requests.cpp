#include "game/people/npc/quest_requests.h"

#include "base/text.h"
#include "game/core/environment/darkness.h"
#include "game/core/game_world.h"
#include "game/people/npc/quest_manager.h"
#include "game/people/npc/quest_memories.h"
#include "game/people/npc/quest_rewards.h"
#include "game/people/npc/quest_server.h"
#include "game/people/npc/quest_tally.h"
#include "game/people/npc/readable_sign.h"
#include "game/play/items/bag_of.h"
#include "game/play/items/item_catalog.h"
#include "game/play/items/player_inventory.h"
#include "game/play/player/player_character.h"
#include "game/play/realm/realm_experience.h"
#include "game/play/realm/realm_looks.h"
#include "game/play/realm/realm_session.h"
#include "net/remote_calls.h"
#include "scene/tree.h"

#include <algorithm>

static constexpr double REACH_TOLERANCE = 1.5;

QuestRequests::QuestRequests(QuestServer& quests, QuestManager& manager, QuestMemories& memories)
    : Node("Requests")
    , _quests(quests)
    , _manager(manager)
    , _memories(memories)
{
    static const RemoteCalls CALLS = {
        {"request_abandon", &QuestRequests::request_abandon, ANYONE, {.most_per_second = 5}},
        {"request_accept", &QuestRequests::request_accept, ANYONE, {.most_per_second = 5}},
        {"request_key_r", &QuestRequests::request_key_r, ANYONE, {.most_per_second = 5}},
        {"request_sign_read", &QuestRequests::request_sign_read, ANYONE, {.most_per_second = 1}},
        {"request_talk", &QuestRequests::request_talk, ANYONE, {.most_per_second = 5}},
        {"request_turn_in", &QuestRequests::request_turn_in, ANYONE, {.most_per_second = 5}},
    };
    answers(CALLS);
}

// The sender, if it stands before that NPC; told when it is too far away.
PlayerCharacter* QuestRequests::_who_reaches(int peer, const std::string& id)
{
    PlayerCharacter* player = _quests.figure(peer);
    auto* npc = dynamic_cast<QuestNpc*>(world_of(*this).find_npc(id));
    QuestPlayer* quests = _quests.player_of(peer);
    if (!quests || !player || !npc || !npc->is_here() || !player->is_alive() || !player->server_trusts_position())
        return nullptr;
    const std::vector<std::string> gone = _quests.gone_for(*quests);
    if (std::find(gone.begin(), gone.end(), id) != gone.end())
        return nullptr;
    if (player->position.distance(npc->position) > npc->reach() + REACH_TOLERANCE) {
        player->notice(format("Zu weit weg von %s.", npc->definition.name));
        return nullptr;
    }
    npc->server_talk_to(*player);
    return player;
}

// --- Talking ------------------------------------------------------------------------------------

void QuestRequests::request_talk(Caller caller, Id npc)
{
    if (!_who_reaches(caller.peer, npc))
        return;
    QuestPlayer& player = *_quests.player_of(caller.peer);
    _notice_talk(player, npc);
    _manager.to_peer(caller.peer, &QuestManager::_open_dialog, npc);
    _replace_tools(player, npc);
}

void QuestRequests::_notice_talk(QuestPlayer& player, const std::string& id)
{
    const auto& npc = dynamic_cast<const QuestNpc&>(*world_of(*this).find_npc(id));
    const bool is_night = _quests.darkness() >= Darkness::NIGHT;
    for (const auto& [quest, run] : _quests.in_steps(player)) {
        const QuestStep* step = quest.step(player.progress.step(quest.id));
        const bool is_wanted
            = step && std::any_of(step->wanted.begin(), step->wanted.end(), [&](const StepCondition& condition) {
                  const bool counts = condition.kind() == StepCondition::TALKED
                      || (is_night && condition.kind() == StepCondition::TALKED_AT_NIGHT);
                  return counts && condition.npc == id;
              });
        const auto [talk, is_first] = run.talked.try_emplace(id, false);
        const bool is_new = is_first || (is_night && !talk->second);
        talk->second |= is_night;
        if (is_new && is_wanted && npc.definition.is_hidden)
            _quests.figure(player.peer)
                ->notice(format("Gefunden: %s (%s)", npc.definition.name, quest.title), "collect");
    }
}

// Whoever lost what a quest needs gets it again from its giver.
void QuestRequests::_replace_tools(QuestPlayer& player, const std::string& npc)
{
    PlayerCharacter& figure = *_quests.figure(player.peer);
    PlayerInventory* bag = bag_of(figure);
    for (const QuestDefinition* quest : _quests.quests())
        if (bag && quest->npc == npc && player.progress.state(quest->id) == QuestState::ACTIVE)
            for (const std::string& item : quest->tools)
                if (bag->count_item(item) == 0 && bag->server_add(item, 1) > 0)
                    figure.notice(
                        format("%s neu erhalten (für \"%s\")", ItemCatalog::of(*this).item_name(item), quest->title),
                        "pickup_ammo");
}

void QuestRequests::request_key_r(Caller caller)
{
    if (QuestPlayer* player = _quests.player_of(caller.peer))
        for (const auto& [quest, run] : _quests.in_steps(*player))
            run.pressed_r = true;
}

const ReadableSign* QuestRequests::_sign_before(int peer, const std::string& id)
{
    PlayerCharacter* reader = _quests.figure(peer);
    if (!reader || !reader->is_alive() || !reader->server_trusts_position())
        return nullptr;
    for (const ReadableSign& sign : all(READABLE_SIGNS))
        if (sign.id == id && reader->position.distance(sign.world_position()) <= ReadableSign::READ_DISTANCE + 2)
            return &sign;
    return nullptr;
}

void QuestRequests::request_sign_read(Caller caller, Id id)
{
    QuestPlayer* player = _quests.player_of(caller.peer);
    const ReadableSign* sign = player ? _sign_before(caller.peer, id) : nullptr;
    if (!sign)
        return;
    for (const auto& [quest, run] : _quests.in_steps(*player))
        run.signs[id] = true;
    _memories.add_achievement(caller.peer, "tafel:" + id, "Gelesen: " + sign->title, sign->text);
}

// --- Taking on ----------------------------------------------------------------------------------

bool QuestRequests::_is_available(const QuestPlayer& player, const QuestDefinition& quest) const
{
    const QuestProgress& progress = player.progress;
    if ((progress.state(quest.id) != QuestState::NONE && !progress.is_open_again(quest)) || progress.is_used_up(quest))
        return false;
    if ((quest.only_at_night && _quests.darkness() < Darkness::NIGHT)
        || (quest.lights_out > 0 && _lights_left(quest.npc) > 0))
        return false;
    const PlayerCharacter* figure = _quests.figure(player.peer);
    const auto state_of = [&](const std::string& other) { // what this map doesn't know can't stand in the way
        return _quests.quest(other) || is_foreign(other) ? progress.state(other) : QuestState::DONE;
    };
    return figure && quest.allows(figure->team) && !is_pick_blocked(player, quest)
        && is_unlocked(quest, figure->state.level, state_of)
        && std::none_of(quest.excludes.begin(), quest.excludes.end(),
            [&](const std::string& other) { return progress.state(other) != QuestState::NONE; });
}

bool QuestRequests::is_pick_blocked(const QuestPlayer& player, const QuestDefinition& quest) const
{
    const auto found = player.picks.find(quest.group);
    if (quest.group.empty() || found == player.picks.end())
        return false;
    const std::vector<std::string>& picks = found->second;
    const bool is_picked = std::find(picks.begin(), picks.end(), quest.id) != picks.end();
    return is_picked || (!quest.swaps_picks && static_cast<int>(picks.size()) >= quest.most_picks);
}

void QuestRequests::_pick(QuestPlayer& player, const QuestDefinition& quest)
{
    if (quest.group.empty())
        return;
    std::vector<std::string>& picks = player.picks[quest.group];
    PlayerCharacter& figure = *_quests.figure(player.peer);
    PlayerInventory* bag = bag_of(figure);
    while (quest.swaps_picks && static_cast<int>(picks.size()) >= quest.most_picks) {
        const QuestDefinition* former = _quests.quest(picks.front());
        picks.erase(picks.begin());
        for (const QuestDefinition::Token& token : QuestDefinition::tokens(former ? former->reward : ""))
            if (bag && bag->count_item(token.item) > 0) {
                bag->server_remove_all(token.item);
                figure.notice(format("%s zurückgegeben.", ItemCatalog::of(*this).item_name(token.item)), "pickup_ammo");
            }
    }
    picks.push_back(quest.id);
}

void QuestRequests::request_accept(Caller caller, Id npc, Id id)
{
    const QuestDefinition* quest = _quests.quest(id);
    PlayerCharacter* figure = quest && quest->npc == npc ? _who_reaches(caller.peer, npc) : nullptr;
    if (!figure || !_is_available(*_quests.player_of(caller.peer), *quest))
        return;
    QuestPlayer& player = *_quests.player_of(caller.peer);
    _pick(player, *quest);
    player.progress.forget(id);
    player.runs.erase(id);
    player.progress.set_state(id, QuestState::ACTIVE);
    player.progress.stamp(id, "angenommen_at");
    if (quest->goal == QuestGoal::STEPS)
        player.progress.begin_step(id, 0);
    _quests.log(player, *quest, "angenommen");
    give_equipment(*figure, player.progress, *quest);
    if (quest->lights_out > 0)
        player.progress.set_state(id, QuestState::READY);
    if (quest->is_done_by_talking())
        return _complete(player, *quest);
    _quests.tally.count_bag(player, *quest);
    _quests.tell(player);
}

// --- Giving up ----------------------------------------------------------------------------------

void QuestRequests::request_abandon(Caller caller, Id id)
{
    QuestPlayer* player = _quests.player_of(caller.peer);
    const QuestDefinition* quest = _quests.quest(id);
    const QuestState state = player ? player->progress.state(id) : QuestState::NONE;
    if (!quest || (state != QuestState::ACTIVE && state != QuestState::READY))
        return;
    player->progress.count_abandoned(id);
    _quests.drop(*player, *quest, "abgebrochen");
}

// --- Handing in ---------------------------------------------------------------------------------

void QuestRequests::request_turn_in(Caller caller, Id npc, Id id)
{
    const QuestDefinition* quest = _quests.quest(id);
    PlayerCharacter* figure = quest && quest->is_turned_in_at(npc) ? _who_reaches(caller.peer, npc) : nullptr;
    if (!figure || _quests.player_of(caller.peer)->progress.state(id) != QuestState::READY)
        return;
    if (quest->only_at_night && _quests.darkness() < Darkness::NIGHT)
        return figure->notice("Das geht erst, wenn es dunkel ist.");
    if (quest->lights_out > 0 && _lights_left(npc) > 0)
        return figure->notice("Die Kerzen sind schon aus. Warte, bis der Baum wieder leuchtet.");
    if (const int missing = missing_things(*figure, *quest); missing > 0) // paid for something else meanwhile
        return figure->notice(
            format("Dir fehlt noch: %d x %s.", missing, ItemCatalog::of(*this).item_name(quest->items.front())),
            "empty_click");
    if (quest->is_purchase() && bag_of(*figure) && !can_buy(*figure, *quest))
        return figure->notice("Dafür ist in deiner Tasche kein Platz. Die Taler bleiben bei dir.");
    _complete(*_quests.player_of(caller.peer), *quest);
    if (quest->lights_out > 0)
        _put_out_lights(npc, quest->lights_out);
}

void QuestRequests::tell_newcomer(int peer)
{
    for (const auto& [npc, until] : _lights_out)
        if (const double left = _lights_left(npc); left > 0)
            _manager.to_peer(peer, &QuestManager::_sync_lights_out, Id(npc), left);
}

void QuestRequests::_put_out_lights(const std::string& npc, double seconds)
{
    _lights_out[npc] = tree().seconds() + seconds;
    _manager.to_all(&QuestManager::_sync_lights_out, Id(npc), seconds);
}

double QuestRequests::_lights_left(const std::string& npc) const
{
    const auto found = _lights_out.find(npc);
    return found == _lights_out.end() ? 0 : std::max(found->second - tree().seconds(), 0.0);
}

void QuestRequests::_complete(QuestPlayer& player, const QuestDefinition& quest)
{
    QuestProgress& progress = player.progress;
    PlayerCharacter& figure = *_quests.figure(player.peer);
    progress.count_done(quest);
    const bool is_again = progress.times_done(quest) > 1; // paid in full only the first time
    progress.set_state(quest.id, QuestState::DONE);
    progress.stamp(quest.id, "abgegeben_at");
    progress.keeps_equipment(quest.id);
    player.runs.erase(quest.id);
    if (quest.goal == QuestGoal::COLLECT)
        progress.forget_loot(quest.id);
    take_collected(figure, quest);
    quest_takes(figure, quest.taken);
    reward(figure, progress, quest, is_again ? quest.later_items : 100);
    _quests.log(player, quest, "abgegeben");
    _keep_for_ever(player, quest);
    _quests.handed_in(player.peer, quest.id);
    if (quest.repeat == QuestRepeat::ALWAYS) {
        _quests.tell(player); // who waits for thanks sees that it is done, though it is to be had again at once
        progress.forget(quest.id);
    }
    _quests.tell(player);
    _quests.save();
    if (const int xp = is_again ? quest.xp * quest.later_xp / 100 : quest.xp; xp > 0)
        RealmSession::of(*this).experience.server_add_xp(player.peer, xp);
    if (quest.blast_door > 0)
        _quests.password_told(quest.blast_door - 1, player.peer);
    if (!quest.map.empty() && player.peer != network().own_id()) {
        print("Quest %s: Kartenwechsel von %s zu %s.", quest.id, figure.player_name, quest.map);
        _manager.to_peer(player.peer, &QuestManager::_go_to_map, quest.map);
    }
}

// Memories, badges and clothes.
void QuestRequests::_keep_for_ever(QuestPlayer& player, const QuestDefinition& quest)
{
    if (quest.group.empty())
        _memories.add_quest(player.peer, quest);
    RealmLooks& looks = RealmSession::of(*this).looks;
    if (!quest.badge.empty() && looks.server_add_andenken(player.peer, quest.badge))
        _memories.add_badge(player.peer, quest.badge);
    if (quest.wardrobe.empty())
        return;
    if (const int pieces = looks.server_unlock_wardrobe(player.peer, quest.wardrobe); pieces > 0)
        _quests.figure(player.peer)
            ->notice(format("Neue Kleidung im Charfenster freigeschaltet (%d Teile).", pieces), "pickup_ammo");
}
