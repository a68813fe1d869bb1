#include "game/play/combat/beam_server.h"

#include "game/core/game_world.h"
#include "game/looks/effects/slower_beam.h"
#include "game/play/combat/damage.h"
#include "game/play/combat/foe.h"
#include "game/play/combat/shot_server.h"
#include "game/play/combat/shot_target.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_forces.h"
#include "game/play/player/player_look.h"
#include "math/scalar.h"
#include "net/remote_calls.h"
#include "scene/tree.h"

#include <algorithm>

constexpr double DAMAGE_TICK = 1; // seconds of contact
constexpr float PUSH_RADIUS = 0.9f;
constexpr double PUSH_DISTANCE = 7.5, CRITICAL_MIN = 15, CRITICAL_MAX = 30; // metres
constexpr double NEW_CONTACT_AFTER = 0.3;
constexpr float FOLLOWS = 18; // how fast a shown beam turns to where it was told last; a second's share

BeamServer::BeamServer() : Node("Beams")
{
    static const RemoteCalls CALLS
        = {{"fx_slower_beam", &BeamServer::fx_slower_beam, SERVER, {.delivery = UNRELIABLE}}};
    answers(CALLS);
}

const Node* BeamServer::Target::node() const
{
    return player ? static_cast<const Node*>(player) : enemy ? enemy : dynamic_cast<const Node*>(other);
}

void BeamServer::server_beam(PlayerCharacter& shooter, bool pushes, const BeamGun& gun, const Line& line, double tick)
{
    float reach = static_cast<float>(gun.reach);
    const Target target = _aimed_at(shooter, pushes, line, reach);
    to_all(&BeamServer::fx_slower_beam, shooter.peer_id, pushes, line.muzzle, line.origin + line.direction * reach);
    if (target && pushes)
        _push(shooter, gun, target, line.direction, tick);
    else if (target)
        _slow(shooter, gun, target, tick);
}

// Shortens the reach to what stops the beam. A pusher's catches what it nearly misses, even before a wall.
BeamServer::Target BeamServer::_aimed_at(
    const PlayerCharacter& shooter, bool pushes, const Line& line, float& reach) const
{
    const double ago = seen_ago(shooter);
    const RayHit wall = ray_as_seen(*this, line.origin, line.origin + line.direction * reach, shooter, ago);
    reach *= wall.share;
    Target target{.enemy = dynamic_cast<Foe*>(wall.body)};
    if (wall && !target.enemy)
        target.other = ShotServer::target_of(*wall.body);
    if (const PlayerOnRay victim = player_on_ray(*this, line.origin, line.direction, reach, &shooter, ago)) {
        reach = victim.distance;
        target = {.player = victim.player};
    }
    if (!pushes)
        return target;
    const auto is_caught = [&](Vector3 middle) {
        const float along = dot(middle - line.origin, line.direction);
        if (along < 0 || along >= reach || middle.distance(line.origin + line.direction * along) > PUSH_RADIUS)
            return false;
        reach = along;
        return true;
    };
    for (PlayerCharacter& player : all(ALL_PLAYERS))
        if (&player != &shooter && player.is_alive() && is_caught(player.place_seen(line.origin, ago) + UP))
            target = {.player = &player};
    for (Foe& enemy : all(FOES)) {
        const Vector3 seen = ago > 0 ? enemy.past.ago(ago + Foe::TOLD_LATER) : enemy.position;
        if (enemy.is_alive() && is_caught(enemy.middle() - enemy.position + seen))
            target = {.enemy = &enemy};
    }
    return target;
}

BeamServer::Contact& BeamServer::_contact_with(const Target& target)
{
    std::erase_if(_contacts, [](const Contact& contact) { return !contact.target; });
    for (Contact& contact : _contacts)
        if (contact.target == target.node())
            return contact;
    return _contacts.emplace_back(Contact{.target = target.node()});
}

void BeamServer::_slow(PlayerCharacter& shooter, const BeamGun& gun, const Target& target, double tick)
{
    if (target.player)
        target.player->forces.server_slow();
    else if (target.enemy)
        target.enemy->slow();
    Contact& contact = _contact_with(target);
    contact.held += tick;
    if (contact.held < DAMAGE_TICK)
        return;
    contact.held -= DAMAGE_TICK;
    _hurt(shooter, gun, target);
}

// A new contact hurts at once; a beam that is held on goes on pushing from tick to tick.
void BeamServer::_push(
    PlayerCharacter& shooter, const BeamGun& gun, const Target& target, Vector3 direction, double tick)
{
    Contact& contact = _contact_with(target);
    const double now = tree().seconds();
    const bool is_new = now - std::exchange(contact.last_push, now) > NEW_CONTACT_AFTER;
    const Vector3 flat = direction.flat();
    if (flat.length() < 0.01f)
        return;
    double push_time = is_new ? PUSH_DISTANCE / PlayerForces::PUSH_SPEED : std::max(2 * tick, 0.2);
    contact.held = is_new ? DAMAGE_TICK : contact.held + tick;
    if (contact.held >= DAMAGE_TICK) {
        contact.held -= DAMAGE_TICK;
        if (_hurt(shooter, gun, target))
            push_time = std::max(push_time, Random().real(CRITICAL_MIN, CRITICAL_MAX) / PlayerForces::PUSH_SPEED);
    }
    if (target.player)
        target.player->forces.server_push(flat, push_time);
    else if (target.enemy)
        target.enemy->push(normalized(flat), PlayerForces::PUSH_SPEED, push_time);
}

bool BeamServer::_hurt(PlayerCharacter& shooter, const BeamGun& gun, const Target& target)
{
    const int amount = static_cast<int>(nearest(gun.damage_per_second * DAMAGE_TICK));
    if (target.player)
        return damage_player(*target.player,
                   {.amount = amount,
                       .attacker = &shooter,
                       .attacker_team = shooter.team,
                       .forced = true,
                       .is_announced = false})
            == HitResult::CRITICAL;
    if (target.other) {
        target.other->take_beam(amount, shooter);
        return false;
    }
    shooter.play_sound("hit_marker");
    return target.enemy->take_damage(amount, &shooter);
}

// --- What is seen and heard --------------------------------------------------------------------

void BeamServer::fx_slower_beam(int shooter, bool pushes, Place from, Place to)
{
    GameWorld& world = world_of(*this);
    const PlayerCharacter* player = world.find_player(shooter);
    if (!has_display() || !player || player->is_local()) // who fires sees his own
        return;
    auto shown = std::find_if(_shown.begin(), _shown.end(), [shooter](ShownBeam& b) { return b.shooter == shooter; });
    if (shown == _shown.end())
        shown = _shown.insert(_shown.end(), {shooter, {}, {}, {}});
    if (shown->beam && shown->beam->pushes != pushes)
        shown->beam->remove();
    if (!shown->beam)
        shown->beam = world.add<SlowerBeam>(pushes);
    shown->told_end = to;
    if (!shown->beam->is_active())
        shown->end = to;
    shown->beam->update_beam(player->look ? player->look->muzzle() : from, shown->end);
}

// Told ten times a second, but the hand that holds it moves with every picture.
void BeamServer::frame(double seconds)
{
    for (ShownBeam& shown : _shown) {
        const PlayerCharacter* player = world_of(*this).find_player(shown.shooter);
        if (!shown.beam || !shown.beam->is_active() || !player || !player->look)
            continue;
        shown.end = mix(shown.end, shown.told_end, clamp(FOLLOWS * static_cast<float>(seconds), 0.f, 1.f));
        shown.beam->move(player->look->muzzle(), shown.end);
    }
}
