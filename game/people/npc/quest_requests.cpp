#include "base/letters.h"
#include "base/text.h"
#include "game/core/game_world.h"
#include "game/people/npc/quest_manager.h"
#include "game/people/npc/quest_memories.h"
#include "game/people/npc/quest_server.h"
#include "game/people/npc/readable_sign.h"
#include "game/people/npc/step_engine.h"
#include "game/play/items/bag_of.h"
#include "game/play/items/item_catalog.h"
#include "game/play/items/player_inventory.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_zones.h"
#include "game/play/realm/realm_experience.h"
#include "game/play/realm/realm_looks.h"
#include "game/play/realm/realm_session.h"
#include "net/remote_calls.h"
#include "scene/tree.h"

#include <algorithm>

// What players ask of the quest server, and what comes of it. Refusals are silent unless the player can do something
// about them.

static constexpr double REACH_TOLERANCE = 1.5;
static constexpr int PLAIN_MAGAZINE = 30;

// The sender, if it stands before that NPC; told when it is too far away.
PlayerCharacter* QuestServer::_who_reaches(int peer, const std::string& id)
{
    PlayerCharacter* player = figure(peer);
    auto* npc = dynamic_cast<QuestNpc*>(world_of(*this).find_npc(id));
    QuestPlayer* quests = _player(peer);
    if (!quests || !player || !npc || npc->reach() < 0 || !player->is_alive() || !player->server_trusts_position())
        return nullptr;
    const std::vector<std::string> gone = _steps->gone_for(*quests);
    if (std::find(gone.begin(), gone.end(), id) != gone.end())
        return nullptr;
    if (player->position.distance(npc->position) > npc->definition.reach + REACH_TOLERANCE) {
        player->notice(format("Zu weit weg von %s.", npc->definition.name));
        return nullptr;
    }
    npc->server_talk_to(*player);
    player->zones.server_listen();
    return player;
}

// --- Talking ------------------------------------------------------------------------------------

void QuestServer::request_talk(Caller caller, Id npc)
{
    if (!_who_reaches(caller.peer, npc))
        return;
    QuestPlayer& player = *_player(caller.peer);
    _notice_talk(player, npc);
    _manager.to_peer(caller.peer, &QuestManager::_open_dialog, npc);
    _replace_tools(player, npc);
}

void QuestServer::_notice_talk(QuestPlayer& player, const std::string& id)
{
    const auto& npc = dynamic_cast<const QuestNpc&>(*world_of(*this).find_npc(id));
    const bool is_night = darkness() >= Darkness::NIGHT;
    _each_run(player, [&](const QuestDefinition& quest, StepRun& run) {
        const QuestStep* step = quest.step(player.progress.step(quest.id));
        const bool is_wanted
            = step && std::any_of(step->wanted.begin(), step->wanted.end(), [&](const StepCondition& condition) {
                  const bool counts = condition.kind == StepCondition::TALKED
                      || (is_night && condition.kind == StepCondition::TALKED_AT_NIGHT);
                  return counts && condition.npc == id;
              });
        bool& at_night = run.talked.try_emplace(id, false).first->second;
        const bool is_new = !std::exchange(at_night, at_night || is_night) && is_wanted;
        if (is_new && npc.definition.is_hidden)
            figure(player.peer)->notice(format("Gefunden: %s (%s)", npc.definition.name, quest.title), "collect");
    });
}

// Whoever lost what a quest needs gets it again from its giver.
void QuestServer::_replace_tools(QuestPlayer& player, const std::string& npc)
{
    PlayerCharacter& figure = *this->figure(player.peer);
    PlayerInventory* bag = bag_of(figure);
    for (const QuestDefinition* quest : _quests)
        if (bag && quest->npc == npc && player.progress.state(quest->id) == QuestState::ACTIVE)
            for (const std::string& item : quest->tools)
                if (bag->count_item(item) == 0 && bag->server_add(item, 1) > 0)
                    figure.notice(
                        format("%s neu erhalten (für \"%s\")", ItemCatalog::of(*this).item_name(item), quest->title),
                        "pickup_ammo");
}

void QuestServer::request_key_r(Caller caller)
{
    if (QuestPlayer* player = _player(caller.peer))
        _each_run(*player, [](const QuestDefinition&, StepRun& run) { run.pressed_r = true; });
}

void QuestServer::request_sign_read(Caller caller, Id id)
{
    const PlayerCharacter* reader = figure(caller.peer);
    QuestPlayer* player = _player(caller.peer);
    if (!player || !reader || !reader->is_alive())
        return;
    for (const ReadableSign& sign : all(READABLE_SIGNS))
        if (sign.id == id) {
            if (reader->position.distance(sign.world_position()) > ReadableSign::READ_DISTANCE + 2)
                return;
            _each_run(*player, [&](const QuestDefinition&, StepRun& run) { run.signs[id] = true; });
            return _memories.add_achievement(caller.peer, "tafel:" + id, "Gelesen: " + sign.title, sign.text);
        }
}

// --- Taking on ----------------------------------------------------------------------------------

bool QuestServer::_is_available(const QuestPlayer& player, const QuestDefinition& quest) const
{
    const QuestProgress& progress = player.progress;
    if ((progress.state(quest.id) != QuestState::NONE && !progress.is_open_again(quest)) || progress.is_used_up(quest))
        return false;
    if ((quest.only_at_night && darkness() < Darkness::NIGHT) || (quest.lights_out > 0 && _lights_left(quest.npc) > 0))
        return false;
    const PlayerCharacter* figure = this->figure(player.peer);
    const auto state_of = [&](const std::string& other) { // what this map doesn't know can't stand in the way
        return this->quest(other) || is_foreign(other) ? progress.state(other) : QuestState::DONE;
    };
    return figure && quest.allows(figure->team) && !_is_pick_blocked(player, quest)
        && is_unlocked(quest, figure->state.level, state_of)
        && std::none_of(quest.excludes.begin(), quest.excludes.end(),
            [&](const std::string& other) { return progress.state(other) != QuestState::NONE; });
}

// Of some groups a player may choose only a few in one life.
bool QuestServer::_is_pick_blocked(const QuestPlayer& player, const QuestDefinition& quest) const
{
    const auto found = player.picks.find(quest.group);
    if (quest.group.empty() || found == player.picks.end())
        return false;
    const std::vector<std::string>& picks = found->second;
    const bool is_picked = std::find(picks.begin(), picks.end(), quest.id) != picks.end();
    return is_picked || (!quest.swaps_picks && static_cast<int>(picks.size()) >= quest.most_picks);
}

void QuestServer::_pick(QuestPlayer& player, const QuestDefinition& quest)
{
    if (quest.group.empty())
        return;
    std::vector<std::string>& picks = player.picks[quest.group];
    PlayerCharacter& figure = *this->figure(player.peer);
    PlayerInventory* bag = bag_of(figure);
    while (quest.swaps_picks && static_cast<int>(picks.size()) >= quest.most_picks) {
        const QuestDefinition* former = this->quest(picks.front());
        picks.erase(picks.begin());
        for (const QuestDefinition::Token& token : QuestDefinition::tokens(former ? former->reward : ""))
            if (bag && bag->count_item(token.item) > 0) {
                bag->server_remove_all(token.item);
                figure.notice(format("%s zurückgegeben.", ItemCatalog::of(*this).item_name(token.item)), "pickup_ammo");
            }
    }
    picks.push_back(quest.id);
}

void QuestServer::request_accept(Caller caller, Id npc, Id id)
{
    const QuestDefinition* quest = this->quest(id);
    PlayerCharacter* figure = quest && quest->npc == npc ? _who_reaches(caller.peer, npc) : nullptr;
    if (!figure || !_is_available(*_player(caller.peer), *quest))
        return;
    QuestPlayer& player = *_player(caller.peer);
    _pick(player, *quest);
    player.progress.forget(id);
    player.runs.erase(id);
    player.progress.set_state(id, QuestState::ACTIVE);
    player.progress.stamp(id, "angenommen_at");
    if (quest->goal == QuestGoal::STEPS)
        player.progress.begin_step(id, 0);
    _log(player, *quest, "angenommen");
    for (const QuestDefinition::Token& token : QuestDefinition::tokens(quest->given))
        if (!token.is_magazine)
            give(*figure, token.item, token.amount);
    if (quest->lights_out > 0)
        player.progress.set_state(id, QuestState::READY);
    if (quest->is_done_by_talking())
        return _complete(player, *quest);
    _count_bag(player, *quest);
    tell(player);
}

// --- Giving up ----------------------------------------------------------------------------------

void QuestServer::request_abandon(Caller caller, Id id)
{
    QuestPlayer* player = _player(caller.peer);
    const QuestDefinition* quest = this->quest(id);
    const QuestState state = player ? player->progress.state(id) : QuestState::NONE;
    if (quest && (state == QuestState::ACTIVE || state == QuestState::READY))
        drop(*player, *quest, "abgebrochen");
}

void QuestServer::drop(QuestPlayer& player, const QuestDefinition& quest, const char* reason)
{
    if (PlayerCharacter* figure = this->figure(player.peer)) {
        if (quest.goal == QuestGoal::COLLECT && !quest.counts_bag)
            take(*figure, quest.items);
        take(*figure, quest.taken);
        for (const QuestDefinition::Token& token : QuestDefinition::tokens(quest.given))
            take(*figure, {token.item});
    }
    player.progress.forget(quest.id);
    player.runs.erase(quest.id);
    if (std::string_view(reason) == "abgebrochen") {
        const std::string key = "q_" + quest.id + "_abgebrochen";
        player.progress.record.set(key, player.progress.record.whole(key) + 1);
        player.progress.stamp(quest.id, "abgebrochen_at");
    }
    _log(player, quest, reason);
    tell(player);
}

// --- Handing in ---------------------------------------------------------------------------------

void QuestServer::request_turn_in(Caller caller, Id npc, Id id)
{
    const QuestDefinition* quest = this->quest(id);
    PlayerCharacter* figure = quest && quest->is_turned_in_at(npc) ? _who_reaches(caller.peer, npc) : nullptr;
    if (!figure || _player(caller.peer)->progress.state(id) != QuestState::READY)
        return;
    if (quest->only_at_night && darkness() < Darkness::NIGHT)
        return figure->notice("Das geht erst, wenn es dunkel ist.");
    if (quest->lights_out > 0 && _lights_left(npc) > 0)
        return figure->notice("Die Kerzen sind schon aus. Warte, bis der Baum wieder leuchtet.");
    if (const int missing = _missing_things(*figure, *quest); missing > 0) // paid for something else meanwhile
        return figure->notice(
            format("Dir fehlt noch: %d x %s.", missing, ItemCatalog::of(*this).item_name(quest->items.front())),
            "empty_click");
    _complete(*_player(caller.peer), *quest);
    if (quest->lights_out > 0)
        _put_out_lights(npc, quest->lights_out);
}

int QuestServer::_missing_things(const PlayerCharacter& figure, const QuestDefinition& quest) const
{
    const PlayerInventory* bag = bag_of(figure);
    if (!bag || quest.goal != QuestGoal::COLLECT || !quest.counts_bag)
        return 0;
    int missing = quest.count;
    for (const std::string& item : quest.items)
        missing -= bag->count_item(item);
    return missing;
}

void QuestServer::_put_out_lights(const std::string& npc, double seconds)
{
    _lights_out[npc] = tree().seconds() + seconds;
    _manager.to_all(&QuestManager::_sync_lights_out, Id(npc), seconds);
}

double QuestServer::_lights_left(const std::string& npc) const
{
    const auto found = _lights_out.find(npc);
    return found == _lights_out.end() ? 0 : std::max(found->second - tree().seconds(), 0.0);
}

void QuestServer::_complete(QuestPlayer& player, const QuestDefinition& quest)
{
    QuestProgress& progress = player.progress;
    PlayerCharacter& figure = *this->figure(player.peer);
    int xp = quest.xp, items = 100;
    if (quest.repeat == QuestRepeat::SCHEDULED) {
        const std::string total = "q_" + quest.id + "_total";
        progress.record.set(total, progress.record.whole(total) + 1);
        progress.stamp(quest.id, "done_at");
        if (progress.times_done(quest) >= 2) {
            xp = quest.xp * quest.later_xp / 100;
            items = quest.later_items;
        }
    }
    progress.set_state(quest.id, QuestState::DONE);
    progress.stamp(quest.id, "abgegeben_at");
    player.runs.erase(quest.id);
    if (quest.goal == QuestGoal::COLLECT) {
        int left = quest.counts_bag ? quest.count : 1 << 20;
        if (PlayerInventory* bag = bag_of(figure))
            for (const std::string& item : quest.items) {
                const int amount = std::min(bag->count_item(item), left);
                bag->server_remove(item, amount);
                left -= quest.counts_bag ? amount : 0;
            }
    }
    take(figure, quest.taken);
    _reward(player, quest.reward, items);
    _log(player, quest, "abgegeben");
    if (quest.group.empty())
        _memories.add_quest(player.peer, quest);

    RealmSession& realm = RealmSession::of(*this);
    if (!quest.badge.empty() && realm.looks.server_add_andenken(player.peer, quest.badge))
        _memories.add_badge(player.peer, quest.badge);
    if (!quest.wardrobe.empty())
        if (const int pieces = realm.looks.server_unlock_wardrobe(player.peer, quest.wardrobe); pieces > 0)
            figure.notice(format("Neue Kleidung im Charfenster freigeschaltet (%d Teile).", pieces), "pickup_ammo");
    if (quest.repeat == QuestRepeat::ALWAYS)
        progress.forget(quest.id);
    tell(player);
    _store.save();
    realm.save_soon();
    if (xp > 0)
        realm.experience.server_add_xp(player.peer, xp);
    if (quest.blast_door > 0)
        password_told(quest.blast_door - 1, player.peer);
    if (!quest.map.empty() && player.peer != network().own_id()) {
        print("Quest %s: Kartenwechsel von %s zu %s.", quest.id, figure.player_name, quest.map);
        _manager.to_peer(player.peer, &QuestManager::_go_to_map, quest.map);
    }
}

// --- Things -------------------------------------------------------------------------------------

void QuestServer::_reward(QuestPlayer& player, const std::string& tokens, int percent)
{
    PlayerCharacter& figure = *this->figure(player.peer);
    for (const QuestDefinition::Token& token : QuestDefinition::tokens(tokens)) {
        if (token.is_magazine) {
            const int size = player.progress.record.whole("magazin", PLAIN_MAGAZINE);
            player.progress.record.set("magazin", std::max(size, token.amount));
        } else if (const int amount = token.amount * percent / 100; amount > 0) {
            give(figure, token.item, amount);
        }
    }
    _apply_rewards(player);
    figure.play_sound("pickup_ammo");
}

void QuestServer::_apply_rewards(const QuestPlayer& player)
{
    figure(player.peer)->state.magazine_size = player.progress.record.whole("magazin", PLAIN_MAGAZINE);
}

void QuestServer::give(PlayerCharacter& figure, const std::string& item, int amount)
{
    const ItemType& type = ItemCatalog::of(*this).type(item);
    const int added = give_item(figure, item, amount);
    if (added >= amount || !bag_of(figure)) // without a bag one carries what one can
        return;
    const std::string name = ItemCatalog::of(*this).item_name(item);
    figure.notice(added == 0 && type.max_owned > 0
            ? format("Du hast schon genug: %s (höchstens %d).", name, type.max_owned)
            : format("Tasche voll: %s passt nicht (mehr) hinein (%d von %d).", name, added, amount));
}

void QuestServer::take(PlayerCharacter& figure, const std::vector<std::string>& items)
{
    if (PlayerInventory* bag = bag_of(figure))
        for (const std::string& item : items)
            bag->server_remove(item, bag->count_item(item));
}
