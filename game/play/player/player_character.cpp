#include "game/play/player/player_character.h"

#include "base/value.h"
#include "game/core/assembly.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/core/notices.h"
#include "game/core/sound/sound.h"
#include "game/looks/figures/npc_voice.h"
#include "game/play/combat/damage_numbers.h"
#include "game/play/items/player_inventory.h"
#include "game/play/player/player_beams.h"
#include "game/play/player/player_controls.h"
#include "game/play/player/player_forces.h"
#include "game/play/player/player_guard.h"
#include "game/play/player/player_health.h"
#include "game/play/player/player_interceptor.h"
#include "game/play/player/player_items.h"
#include "game/play/player/player_lamps.h"
#include "game/play/player/player_look.h"
#include "game/play/player/player_movement.h"
#include "game/play/player/player_powers.h"
#include "game/play/player/player_requests.h"
#include "game/play/player/player_supplies.h"
#include "game/play/player/player_zones.h"
#include "game/play/player/stance.h"
#include "game/play/realm/gm_commands.h"
#include "game/play/weapons/drone.h"
#include "game/play/weapons/player_hands.h"
#include "math/scalar.h"
#include "net/remote_calls.h"
#include "net/spawn_root.h"
#include "net/synchronizer.h"
#include "scene/tree.h"

constexpr float SYNC_NEAR_DISTANCE = 150;
constexpr double NEAR_SYNC_INTERVAL = 1.0 / 30, FAR_SYNC_INTERVAL = 0.2;
constexpr double FAR_DELAY = 2 * FAR_SYNC_INTERVAL; // one lost place isn't missed
constexpr double FAR_SEEN_LATER = FAR_DELAY - 0.05; // than those near by
constexpr float MAX_PITCH = 1.5533f;                // 89 degrees
constexpr double NOTICE_TIME = 6;

static PlayerItems& no_items()
{
    static PlayerItems none; // has no state
    return none;
}

PlayerCharacter::PlayerCharacter(const Record& record)
    : CapsuleBody(std::to_string(record.whole("id")), PLAYERS, WORLD | ENEMIES | WALK_ONLY | SOCKS_BARRIER)
    , peer_id(record.whole("id"))
    , player_name(record.text("name", "Spieler"))
    , figure(record.text("figure", "soldier"))
    , color_index(record.whole("color"))
    , uniform(record.whole("uniform"))
    , team(record.whole("team"))
    , team_slot(record.whole("slot"))
    , realm(record.flag("realm"))
    , battleground(record.flag("bg"))
    , ghost(record.flag("ghost"))
    , companion(record.flag("companion"))
    , companion_look(record.text("look"))
    , companion_owner(record.whole("owner"))
    , head(add<Node3D>("Head"))
    , stance(add<Stance>(*this))
    , movement(add<PlayerMovement>(*this))
    , forces(add<PlayerForces>(*this))
    , health(add<PlayerHealth>(*this))
    , supplies(add<PlayerSupplies>(*this))
    , zones(add<PlayerZones>(*this))
    , powers(add<PlayerPowers>(*this))
    , interceptor(add<PlayerInterceptor>(*this))
    , lamps(add<PlayerLamps>(*this))
    , hands(head.add<PlayerHands>(*this))
    , requests(add<PlayerRequests>(*this))
    , beams(add<PlayerBeams>(*this))
    , _items(&no_items())
{
    look_text = record.text("lk");
    patch_text = record.text("pt");
    if (realm) {
        use_items(add<PlayerInventory>(*this));
        add<GmCommands>(*this);
    }
    join(ALL_PLAYERS);
    set_owner(ghost ? 1 : peer_id);
    if (ghost)
        state.level = record.whole("lv", 1);
    stance.set(false);

    static const RemoteCalls CALLS = {{"_damage_number", &PlayerCharacter::_damage_number, SERVER},
        {"_local_sound", &PlayerCharacter::_local_sound, SERVER}, {"_notice", &PlayerCharacter::_notice, SERVER}};
    answers(CALLS);

    _smoothing.far_delay = FAR_DELAY;
    auto near = [this](int peer) { return _sync_wanted(peer, true); };
    auto far = [this](int peer) { return _sync_wanted(peer, false); };
    auto arrived = [this](const PlayerMotionRecord&) { _motion_arrived(); };
    sync(motion, PlayerMotionRecord::NEAR, {.from = OWNER, .mode = ALWAYS}, arrived);
    sync(motion, PlayerMotionRecord::NEAR, {.mode = ALWAYS, .every = NEAR_SYNC_INTERVAL, .to = near}, arrived);
    sync(motion, PlayerMotionRecord::FAR, {.mode = ALWAYS, .every = FAR_SYNC_INTERVAL, .to = far}, arrived);
    sync(state, PlayerStateRecord::ALL, {}, [this](const PlayerStateRecord& before) { _state_changed(before); });
    sync(state, PlayerStateRecord::OWN, {.to = [this](int peer) { return peer == peer_id; }});
    sync(static_cast<PlayerDress&>(*this), PlayerDress::ALL, {}, [this](const PlayerDress&) { dress_changed(); });
}

PlayerCharacter::~PlayerCharacter() = default;

PlayerCharacter* GameWorld::find_player(int peer_id) const
{
    return players.child<PlayerCharacter>(std::to_string(peer_id));
}

bool PlayerCharacter::is_local() const { return !ghost && peer_id == tree().network().own_id(); }

void PlayerCharacter::ready()
{
    if (is_local()) {
        forces.look_ahead();
        stance.set(true); // he may have left below a stair
        stance.want(false);
    }
    motion.position = position;
    motion.yaw = rotation.y;
    if (is_local() || ghost)
        note_moment();
    _past.begin(position);
    _past_heights.begin(UP * hit_height());
    if (is_server()) {
        if (!ghost && !is_local())
            guard = &add<PlayerGuard>(*this);
        if (!realm)
            state.grenades = PlayerHands::STARTING_GRENADES;
    }
    drone = world_of(*this).add<Drone>(*this);
    if (is_local()) {
        join(LOCAL_PLAYER);
        controls = &add<PlayerControls>(*this);
        if (has_display())
            add_player_windows(*this);
    }
    if (has_display())
        look = &add<PlayerLook>(*this);
    hands.refill();
}

// --- Each step ---------------------------------------------------------------------------------

void PlayerCharacter::step(double seconds)
{
    if (is_server())
        _server_update(seconds);
    stance.update(seconds);
    if (controls)
        controls->update(seconds);
    if (controls || (ghost && is_server()))
        _tell_motion();
    else if (stance.is_crouching() != motion.crouching)
        stance.set(motion.crouching);
    if (is_server()) {
        _past.add(position);
        _past_heights.add(UP * hit_height());
    }
}

void PlayerCharacter::note_moment() { motion.moment = RemoteSmoothing::moment(tree()); }

void PlayerCharacter::_tell_motion()
{
    // Only then: who rests need not be told again and again.
    if (motion.position != position || motion.yaw != rotation.y || motion.look_pitch != head.rotation.x)
        note_moment();
    motion.position = position;
    motion.yaw = rotation.y;
    motion.look_pitch = head.rotation.x;
    motion.crouching = stance.is_crouching();
    motion.airborne = !is_on_floor();
    if (controls)
        motion.aiming = hands.is_aiming();
}

// In this order: who went down by the border must not be hit by a step that came earlier.
void PlayerCharacter::_server_update(double seconds)
{
    key_held = motion.interact_held ? key_held + seconds : 0;
    health.update_regeneration(seconds);
    if (guard)
        guard->update();
    zones.update(seconds);
    health.update_protection(seconds);
    powers.update(seconds);
    interceptor.update();
    zones.update_border(seconds);
    requests.update(seconds);
    health.update_down(seconds);
    if (brain)
        brain->update(*this, seconds);
}

void PlayerCharacter::frame(double)
{
    if (controls || is_server() || _smoothing.is_empty())
        return;
    const bool is_smoothed = tree().keep<RemoteSmoothing::Switch>().is_on;
    const RemoteSmoothing::View view
        = is_smoothed ? _smoothing.at(tree().seconds()) : RemoteSmoothing::View{motion.position, motion.yaw};
    position = view.position;
    rotation.y = view.yaw;
    head.rotation.x = motion.look_pitch;
}

// --- What others say ---------------------------------------------------------------------------

void PlayerCharacter::_motion_arrived()
{
    if (is_local())
        return;
    if (!is_server()) {
        _smoothing.add(tree().seconds(), motion.moment, {motion.position, motion.yaw});
        return;
    }
    if (!guard) // which moves it only where it may go
        position = motion.position;
    rotation.y = motion.yaw;
    head.rotation.x = motion.look_pitch;
    place();
    if (guard)
        guard->heard_from_owner();
}

void PlayerCharacter::_state_changed(const PlayerStateRecord& before)
{
    if (state.magazine_size != before.magazine_size) {
        hands.change_magazine();
        if (guard)
            guard->refill();
    }
    if (look && (state.state != before.state || state.level != before.level))
        look->refresh_label();
    if (look && state.fest_hat != before.fest_hat)
        look->rebuild();
    if (tree().network().is_catching_up())
        return;
    if (state.shot_serial != before.shot_serial)
        last_shot = tree().seconds();
    if (look && !is_local()) {
        if (state.shot_serial != before.shot_serial)
            look->fire_shot();
        if (state.throw_serial != before.throw_serial)
            look->throw_item();
    }
    if (state.health < before.health) {
        if (is_local())
            play(*this, "damage");
        if (state.health > 0)
            NpcVoice::of(*this).play_player(*this, peer_id, look_text, NpcVoice::HIT);
    }
}

// Those near by get everything often, the others less and rarely. Whoever has no figure yet counts as far.
bool PlayerCharacter::_sync_wanted(int other, bool near) const
{
    const PlayerCharacter* viewer = world_of(*this).find_player(other);
    const bool is_near = viewer && viewer->motion.position.distance(motion.position) <= SYNC_NEAR_DISTANCE;
    return is_near == near;
}

void PlayerCharacter::play_sound(const std::string& id)
{
    if (!ghost)
        to_owner(&PlayerCharacter::_local_sound, id);
}

void PlayerCharacter::_local_sound(const std::string& id) { play(*this, id); }

void PlayerCharacter::show_damage(Vector3 place, int amount, bool is_critical)
{
    to_owner(&PlayerCharacter::_damage_number, place, amount, is_critical);
}

void PlayerCharacter::_damage_number(Place place, int amount, bool is_critical)
{
    DamageNumbers::spawn(world_of(*this), place, {amount, is_critical});
}

void PlayerCharacter::notice(const std::string& text, const std::string& sound)
{
    if (!ghost)
        to_owner(&PlayerCharacter::_notice, text, sound);
}

void PlayerCharacter::_notice(const std::string& text, const std::string& sound)
{
    show_notice(tree(), text, NOTICE_TIME);
    play(*this, sound);
}

bool PlayerCharacter::server_trusts_position() { return !guard || guard->trusts_position(); }

// --- Looking and being hit ---------------------------------------------------------------------

Vector3 PlayerCharacter::view() const { return direction_of(rotation.y, head.rotation.x); }

void PlayerCharacter::turn(float yaw, float pitch)
{
    rotation.y = static_cast<float>(wrapped_angle(rotation.y + yaw));
    head.rotation.x = clamp(head.rotation.x + pitch, -MAX_PITCH, MAX_PITCH);
}

float PlayerCharacter::hit_height() const { return HIT_HEIGHT * (1 - 0.34f * stance.blend()); }

Vector3 PlayerCharacter::place_seen(Vector3 from, double ago) const
{
    const bool is_far = from.distance(position) > SYNC_NEAR_DISTANCE;
    return ago > 0 ? _past.ago(ago + is_far * FAR_SEEN_LATER) : position;
}

float PlayerCharacter::ray_hit_distance(
    Vector3 origin, Vector3 direction, float reach, float radius, double seen_ago) const
{
    direction = normalized(direction);
    const Vector3 feet = place_seen(origin, seen_ago);
    const float height = seen_ago > 0 ? _past_heights.ago(seen_ago).y : hit_height();
    // The ray's nearest point to the body's axis, by going back and forth between the two.
    float ahead = 0, distance = 0, on_axis = height / 2;
    for (int round = 0; round < 3; ++round) {
        ahead = dot(feet + UP * on_axis - origin, direction);
        distance = clamp(ahead, 0.f, reach);
        on_axis = clamp(origin.y + direction.y * distance - feet.y, 0.05f, height);
    }
    if (ahead < 0) // people can stand in one place: who is behind the shooter stops nothing
        return -1;
    const Vector3 nearest = origin + direction * distance;
    const float more = (radius - HIT_RADIUS) * 0.3f, above = nearest.y - feet.y;
    return nearest.flat_distance(feet) <= radius && above >= -more && above <= height + more ? distance : -1;
}

// --- The camera drone --------------------------------------------------------------------------

bool PlayerCharacter::is_drone_active() const
{
    return motion.drone_deployed && state.has_drone && (!guard || guard->drone_allowed());
}

void PlayerCharacter::recall_drone()
{
    if (!motion.drone_deployed || state.drone_recall)
        return;
    state.drone_recall = true;
    play_sound("drone_hit");
}
