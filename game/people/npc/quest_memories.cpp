#include "game/people/npc/quest_memories.h"

#include "game/core/environment/darkness.h"
#include "game/core/game_world.h"
#include "game/core/map_profile.h"
#include "game/core/quest_families.h"
#include "game/core/quest_schedule.h"
#include "game/core/session.h"
#include "game/looks/clothing/andenken.h"
#include "game/people/npc/quest_server.h"
#include "game/play/player/player_character.h"
#include "game/play/realm/realm_session.h"
#include "net/remote_calls.h"
#include "scene/tree.h"

#include <algorithm>

QuestMemories::QuestMemories() : Node("Memories")
{
    static const RemoteCalls CALLS = {{"_sync_memories", &QuestMemories::_sync_memories, SERVER, {.delivery = BULK}}};
    answers(CALLS);
}

void QuestMemories::_sync_memories(Record memories)
{
    own = memories;
    changed();
}

Record QuestMemories::_store(int peer) const
{
    Record character = RealmSession::of(*this).char_of(peer);
    return character.is_empty() || session(*this).battleground ? Record() : character.make_record("erinnerungen");
}

void QuestMemories::_send(int peer)
{
    if (RealmSession::of(*this).char_of(peer).is_empty())
        return;
    RealmSession::of(*this).mark_dirty(peer);
    to_peer(peer, &QuestMemories::_sync_memories, _store(peer));
}

void QuestMemories::_add(int peer, const std::string& key, const Record& memory, int times)
{
    if (RealmSession::of(*this).char_of(peer).is_empty())
        return;
    Record entry = _store(peer).make_record(key);
    entry.set("titel", memory["titel"]);
    if (!memory.text("text").empty())
        entry.set("text", memory["text"]);
    if (!entry.has("ort"))
        entry.set("ort", memory.text("ort", MapProfile::title(map_profile(*this).current)));
    entry.set("art", memory["art"]);
    entry.set("t", memory.has("t") ? memory["t"] : Value(QuestSchedule::now_unix()));
    entry.set("n", std::max(entry.whole("n") + times, 1));
}

void QuestMemories::add_quest(int peer, const QuestDefinition& quest)
{
    _add(peer, "quest:" + quest.id, {{"titel", quest.title}, {"text", quest.memory}, {"art", "quest"}}, 1);
    _send(peer);
}

void QuestMemories::add_achievement(
    int peer, const std::string& id, const std::string& title, const std::string& text, bool is_updated)
{
    const std::string key = "erfolg:" + id;
    if (_store(peer).has(key) && !is_updated)
        return;
    _add(peer, key, {{"titel", title}, {"text", text}, {"art", "erfolg"}}, 0);
    _send(peer);
}

void QuestMemories::add_badge(int peer, const std::string& id)
{
    const Andenken& badges = Andenken::of(*this);
    const Andenken::Badge* badge = badges.find(id);
    const std::string name = badges.display_name(id);
    if (PlayerCharacter* player = world_of(*this).find_player(peer))
        player->notice("Andenken erhalten: " + name + " (Andenken-Tasche)", "pickup_ammo");
    add_achievement(peer, "andenken:" + id, "Andenken: " + name, badge ? badge->text : "");
}

void QuestMemories::join(const QuestPlayer& player, const std::vector<const QuestDefinition*>& quests)
{
    if (!player.has_character)
        return;
    // What was done before there was a book. Whoever has changed sides remembers it by its former name.
    const QuestFamilies& families = tree().keep<QuestFamilies>();
    const auto remembers = [&](const std::string& quest) {
        return std::ranges::any_of(QuestFamilies::SUFFIXES,
            [&](const char* suffix) { return _store(player.peer).has("quest:" + families.family_of(quest) + suffix); });
    };
    for (const QuestDefinition* quest : quests)
        if (!remembers(quest->id) && player.progress.has_ever_done(quest->id))
            _add(player.peer, "quest:" + quest->id,
                {{"titel", quest->title}, {"text", quest->memory}, {"art", "quest"},
                    {"t", player.progress.handed_in_at(quest->id)}},
                player.progress.times_done(*quest));
    if (map_profile(*this).is_zeitreise())
        add_achievement(player.peer, "erste_zeitreise", "Die erste Reise nach 1862",
            "Zorize hat dich ins Jahr 1862 geschickt. Waffen und Tasche blieben zurück, nur eine Steinschleuder war "
            "dabei.");
    _send(player.peer);
}

void QuestMemories::check_night(double darkness)
{
    if (map_profile(*this).is_zeitreise() && darkness >= Darkness::NIGHT)
        for (const PlayerCharacter& player : all(ALL_PLAYERS))
            add_achievement(player.peer_id, "erste_nacht_1862", "Eine Nacht im Jahr 1862",
                "Kein Strom, keine Laternen: nur Feuer, Fackeln und der Sternhimmel - und der Schweifstern.");
}
