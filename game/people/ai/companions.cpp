#include "game/people/ai/companions.h"

#include "base/calendar.h"
#include "base/text.h"
#include "game/core/game_world.h"
#include "game/core/item_kinds.h"
#include "game/core/layers.h"
#include "game/core/map_exits.h"
#include "game/people/ai/companion_brain.h"
#include "game/people/bots/ghost_manager.h"
#include "game/people/npc/quest_npc.h"
#include "game/play/chat/chat_manager.h"
#include "game/play/combat/world_effects.h"
#include "game/play/items/item_catalog.h"
#include "game/play/items/item_hooks.h"
#include "game/play/realm/realm_bags.h"
#include "game/play/realm/realm_session.h"
#include "game/play/session/admission.h"
#include "math/scalar.h"
#include "scene/tree.h"

#include <algorithm>

constexpr const char* NAME = "Zorize";
constexpr const char* MODEL = "zorize_001"; // who stands in the town
constexpr const char* LOOK
    = "sex=w pants=3 shirt=-1 carrier=-1 armband=-1 goggles=-1 cap=3 mask=-1 gloves=-1 boots=0 hold=0";
constexpr int LEVEL = 20;
constexpr double STAY = 900, PAUSE = 3600; // seconds, where the note says nothing
constexpr double ARRIVAL_DELAY = 1.5;      // on another map, after her friend

void Companions::ready()
{
    Admission& admission = *world_of(*this).part<Admission>();
    admission.player_joined.connect(*this, [this](int peer, const Record&) { _player_joined(peer); });
    admission.player_left.connect(*this, &Companions::_player_left);
    tree().keep<ItemHooks>().at_once[ItemKind::NOTE] = [](PlayerCharacter& player, const ItemType& note) {
        Companions* companions = world_of(player).part<Companions>();
        return companions && companions->_call(player, note);
    };
}

PlayerCharacter* Companions::_of(int peer) const
{
    const auto found = _companions.find(peer);
    return found == _companions.end() ? nullptr : found->second.get();
}

static CompanionBrain& brain_of(PlayerCharacter& companion) { return static_cast<CompanionBrain&>(*companion.brain); }

double Companions::companion_left(int peer) const
{
    PlayerCharacter* companion = _of(peer);
    return companion ? brain_of(*companion).time_left() : 0;
}

Vector3 Companions::place_behind(const PlayerCharacter& owner, float distance)
{
    const Vector3 behind = -direction_of(owner.rotation.y), here = owner.position;
    constexpr float STEP = 0.35f, OFF_WALL = 0.5f;
    const Capsule body{here + UP * STEP, owner.radius, 1.8f - STEP}; // a ray would pass above cupboards
    if (const SweepHit thing = physics(owner).sweep(body, behind * distance, WORLD, owner.ignored()))
        distance = std::max(thing.share * distance - (OFF_WALL - owner.radius), 0.f);
    const Vector3 place = here + behind * distance;
    return physics(owner).ray(place + UP, place - UP * 1.2f, WORLD, owner.ignored()) ? place : here;
}

std::string Companions::_look() const
{
    const auto* model = dynamic_cast<const QuestNpc*>(world_of(*this).find_npc(MODEL));
    const std::string look = model ? model->definition.look : "";
    return look.empty() ? LOOK : look;
}

PlayerCharacter* Companions::spawn_companion(PlayerCharacter& owner, double seconds, const std::string& look)
{
    if (!is_server() || owner.ghost)
        return nullptr;
    dismiss_companion(owner.peer_id, false);
    const GameWorld& world = world_of(*this);
    GhostManager& ghosts = *world.part<GhostManager>();
    const ItemType& note = ItemCatalog::of(*this).first_of_art("zettel");
    const Vector3 place = place_behind(owner, CompanionBrain::APPEAR_DISTANCE);
    Node* node = world.part<Admission>()->server_add_ghost(owner.team, ghosts.take_id(), NAME, LEVEL,
        {{"companion", true}, {"look", look.empty() ? _look() : look}, {"owner", owner.peer_id}, {"p", place}});
    if (!node)
        return nullptr;
    auto& companion = static_cast<PlayerCharacter&>(*node);
    companion.state.slot_items.assign(SLOT_COUNT, static_cast<int>(ItemKind::NONE));
    companion.state.slot_items[0] = static_cast<int>(ItemKind::PISTOL);
    companion.rotation.y = owner.rotation.y;
    const double stay = note.duration > 0 ? note.duration : STAY;
    companion.brain = make<CompanionBrain>(companion, owner, ghosts, seconds > 0 ? std::min(seconds, stay) : stay);
    _companions[owner.peer_id] = companion;

    WorldEffects& effects = *world.part<WorldEffects>();
    effects.server_shimmer(place, owner.team);
    effects.server_sound("zorize_hi", place, CompanionBrain::VOICE_DISTANCE);
    world.part<ChatManager>()->server_tell(owner.peer_id, ChatKind::SAID, NAME, owner.team, "Ich bin da.");
    print("Zorize: Begleiterin von %s angelegt (%d Minuten)", owner.player_name, static_cast<int>(nearest(stay / 60)));
    return &companion;
}

void Companions::dismiss_companion(int peer, bool shimmers)
{
    if (PlayerCharacter* companion = _of(peer)) {
        if (shimmers)
            world_of(*this).part<WorldEffects>()->server_shimmer(companion->position, companion->team);
        companion->remove();
    }
    _companions.erase(peer);
}

bool Companions::_call(PlayerCharacter& owner, const ItemType& note)
{
    if (!owner.realm || owner.battleground || !owner.is_alive() || owner.state.note_wait > 0 || !spawn_companion(owner))
        return false;
    const double until = unix_time() + (note.cooldown > 0 ? note.cooldown : PAUSE);
    RealmSession::of(*this).bags.store_pause(owner.peer_id, RealmBags::NOTE, until);
    owner.state.note_wait = whole_seconds_until(until); // a second click must not call her anew
    print("Zorize: %s hat sie gerufen (Pause bis %d)", owner.player_name, static_cast<std::int64_t>(until));
    return true;
}

void Companions::step(double)
{
    if (!is_server())
        return;
    for (const auto& [peer, companion] : std::map(_companions))
        if (!companion || brain_of(*companion).is_done())
            dismiss_companion(peer);
    if (tree().step_number() % 60 == 0)
        for (PlayerCharacter& player : all(ALL_PLAYERS))
            if (player.realm)
                player.state.note_wait
                    = whole_seconds_until(RealmSession::of(*this).char_of(player.peer_id).number(RealmBags::NOTE));
}

void Companions::_player_joined(int peer)
{
    call_after(ARRIVAL_DELAY, [this, peer] {
        PlayerCharacter* owner = world_of(*this).find_player(peer);
        if (!owner || !owner->realm || owner->battleground)
            return;
        const RealmBags::Companion from_last_map = RealmSession::of(*this).bags.take_companion(peer);
        if (from_last_map.seconds > 0 && owner->is_alive())
            spawn_companion(*owner, from_last_map.seconds, from_last_map.look);
    });
}

void Companions::_player_left(int peer)
{
    GameWorld& world = world_of(*this);
    const PlayerCharacter* owner = world.find_player(peer);
    const PlayerCharacter* companion = _of(peer);
    if (owner && companion && world.exits.is_exit(owner->position)) // else she stays behind
        RealmSession::of(*this).bags.store_companion(peer, companion_left(peer), companion->companion_look);
    dismiss_companion(peer);
}
