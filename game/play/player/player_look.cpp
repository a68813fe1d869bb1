#include "game/play/player/player_look.h"

#include "base/hash.h"
#include "base/text.h"
#include "game/core/bb_numbers.h"
#include "game/core/game_world.h"
#include "game/core/net_config.h"
#include "game/core/session.h"
#include "game/core/sound/sound.h"
#include "game/core/teams.h"
#include "game/looks/clothing/andenken.h"
#include "game/looks/clothing/holo_generator.h"
#include "game/looks/effects/hp_bar.h"
#include "game/looks/figures/char_look.h"
#include "game/looks/figures/ghost_figures.h"
#include "game/looks/figures/look_figure.h"
#include "game/play/player/cloak_bush.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_controls.h"
#include "game/play/player/player_health.h"
#include "game/play/player/player_movement.h"
#include "game/play/player/player_zones.h"
#include "game/play/player/stance.h"
#include "game/play/weapons/carried_glow.h"
#include "game/play/weapons/halo.h"
#include "game/play/weapons/holo_light.h"
#include "game/play/weapons/lamp_light.h"
#include "game/play/weapons/player_hands.h"
#include "game/play/weapons/smoke_grenade.h"
#include "math/scalar.h"
#include "models/shapes.h"
#include "render/camera.h"
#include "render/label3d.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

constexpr float ANIMATION_RANGE = 90;
constexpr double POSE_TIME = 1; // to kneel down or get up
constexpr double LABEL_INTERVAL = 0.2;
constexpr double REMOTE_STEP_HEAR_DISTANCE = 30;

static void set_opacity(Node& node, float opacity)
{
    if (auto* visual = dynamic_cast<Visual*>(&node))
        visual->opacity = opacity;
    for (Node& child : node.children())
        set_opacity(child, opacity);
}

PlayerLook::PlayerLook(PlayerCharacter& player) : PlayerPart(player, "Look") {}

void PlayerLook::ready()
{
    _last_position = player.position;
    player.dress_changed.connect(*this, &PlayerLook::_dress_changed);
    player.add<CarriedGlow>(player);
    player.head.add<LampLight>(player);
    player.add<CloakBush>(player);
    player.add<Halo>(player);
    if (!player.is_local()) {
        Label3D& label = player.add<Label3D>("Name");
        label.position.y = 2.1f;
        label.size = 40;
        label.outline = 10;
        label.grows_until = Label3D::OVER_HEADS;
        _label = label;
        _build_shield();
        if (HpBar::enabled(*this)) {
            _bar = player.add<HpBar>();
            _bar->position.y = 1.98f;
        }
    }
}

// Bots are dressed from a list of their own; the companion has her own look.
bool PlayerLook::_is_bot() const { return player.ghost && !player.companion && !GhostFigures::list().empty(); }

Owned<CharacterFigure> PlayerLook::_make_figure() const
{
    if (_is_bot())
        return GhostFigures::make(player.peer_id, _team_color(), player.state.fest_hat);
    CharacterFigure::Wish wish = wish_of(player);
    wish.team_color = _team_color();
    return CharacterFigure::make(wish);
}

CharacterFigure::Wish PlayerLook::wish_of(const PlayerCharacter& player)
{
    return {
        .look = player.look_text.empty() ? player.companion_look : player.look_text,
        .figure = player.figure,
        .player_color = NetConfig::player_color(player.color_index),
        .team_color = Teams::color(player.team),
        .uniform = player.uniform,
        .has_team_hat = player.state.fest_hat,
        .face = static_cast<int>(text_hash(player.player_name) & 0xffff), // everybody's own, on all clients
    };
}

void PlayerLook::_build_figure()
{
    _is_look_new = false;
    _worn_look = player.look_text;
    _put_on(_make_figure());
    if (player.ghost && !player.companion && !_is_bot())
        _glow.light(*_figure, _team_color());
    if (player.companion) // she comes out of nowhere
        _figure->tween(0.9, [&figure = *_figure](double share) { set_opacity(figure, static_cast<float>(share)); });
}

void PlayerLook::_put_on(Owned<CharacterFigure> figure)
{
    if (_figure)
        _figure->remove();
    _figure = player.adopt(std::move(figure));
    _wear_badges();
    _was_body_hidden = false;
    _changes_pose = POSE_TIME;
}

// Clothes take some tenths of a second to be sewn, and somebody without a body could shoot and be hit meanwhile.
void PlayerLook::_be_classic_meanwhile()
{
    CharacterFigure::Wish wish = wish_of(player);
    wish.look.clear();
    wish.team_color = _team_color();
    _put_on(CharacterFigure::make(wish));
    if (player.ghost)
        _glow.light(*_figure, _team_color());
}

Color PlayerLook::_team_color() const { return _is_team_hidden ? Color{0.5, 0.5, 0.5} : Teams::color(player.team); }

void PlayerLook::hide_team(bool is_hidden)
{
    if (std::exchange(_is_team_hidden, is_hidden) != is_hidden && _figure)
        _figure->set_team_color(_team_color());
}

void PlayerLook::_build_shield()
{
    _shield_material = share<Material>();
    _shield_material->albedo = {0.4, 0.9, 1.0, 0.25};
    _shield_material->sides = Material::BOTH;
    _shield_material->blend = Material::ALPHA;
    _shield_material->is_unshaded = true;
    MeshInstance& shield = player.add<MeshInstance>("Schild", share<Mesh>(make_capsule(0.6f, 2.2f)));
    shield.position.y = 1;
    shield.material = _shield_material;
    shield.shadow = Visual::NONE;
    shield.is_shown = false;
    _shield = shield;
}

void PlayerLook::_dress_changed()
{
    // Without a look the figure stays as it is.
    _is_look_new = _is_look_new || (player.look_text != _worn_look && !player.look_text.empty());
    if (!_is_look_new && _figure && player.patch_text != _worn_badges)
        _wear_badges();
}

void PlayerLook::_wear_badges()
{
    _worn_badges = player.patch_text;
    const bool has_shock_holo = HoloLight::is_of_shock_kind(*this, HoloGenerator::read(_worn_badges));
    _figure->wear_badges(Andenken::of(*this), _worn_badges, bb_color(player.team), has_shock_holo);
}

void PlayerLook::fire_shot()
{
    if (_figure)
        _figure->fire_shot();
}

void PlayerLook::throw_item()
{
    if (_figure)
        _figure->throw_item();
}

Vector3 PlayerLook::muzzle() const { return _figure ? _figure->muzzle() : player.hands.muzzle_position(); }

// --- Each picture ------------------------------------------------------------------------------

void PlayerLook::frame(double seconds)
{
    if (_is_look_new) {
        if (_is_bot() ? GhostFigures::is_sewn(player, player.peer_id, player.state.fest_hat)
                      : player.is_local() || LookFigure::is_sewn(player, CharLook::decode(wish_of(player).look), true))
            _build_figure();
        else if (!_figure && !player.companion)
            _be_classic_meanwhile();
    }
    if (_shield) {
        _shield->is_shown = player.state.protection_left > 0 && player.is_alive();
        _shield_material->albedo.a = static_cast<float>(0.18 + 0.1 * std::sin(tree().seconds() * 8));
    }
    if (_bar) {
        _bar->is_shown = !player.companion && _label->is_shown;
        _bar->set_share(static_cast<double>(player.state.health) / player.health.max_health());
    }
    _glow.pulse(seconds);
    _update_label(seconds);
    _animate(seconds);
    if (!player.is_local())
        _hear_steps(seconds);
    _last_position = player.position;
}

void PlayerLook::_update_label(double seconds)
{
    _label_left -= seconds;
    if (!_label || _label_left > 0)
        return;
    _label_left = LABEL_INTERVAL;
    const Session& here = session(*this); // whoever has just come learns it after he has met the bots
    const bool has_level = player.ghost ? here.realm && !here.battleground : player.realm && !player.battleground;
    _label->text = player.player_name + (has_level ? format("  [%d]", player.state.level) : "")
        + (player.is_alive() ? "" : "  [DOWN]");
    _label->color = player.zones.plaque_color(player.first(LOCAL_PLAYER));
    if (const auto& through_goggles = tree().keep<PlaqueTint>().through_goggles)
        _label->color = through_goggles(_label->color);
    _label->outline_color = BLACK.alpha(_label->color.a);
    const Camera* camera = current_camera(tree());
    _label->is_shown = !player.state.cloaked
        && !(camera && SmokeGrenade::blocks_sight(player, camera->world_position(), player.eye()));
}

// Nobody sees the inside of a head: neither of the own one nor, standing in the same place, of somebody else's.
bool PlayerLook::_is_body_hidden() const
{
    const Camera* camera = current_camera(tree());
    if (!camera || player.is_local())
        return camera && camera->parent() == &player.head;
    const Vector3 way = camera->world_position() - player.position;
    return way.flat().length() < 0.35f && way.y > 0 && way.y < 2.1f;
}

void PlayerLook::_animate(double seconds)
{
    const Vector3 moved = player.position - _last_position;
    if (player.is_local())
        _velocity = player.velocity;
    else if (seconds <= 0 || moved.length() > 1.5f) // a teleport is no sprint
        _velocity = {};
    else
        _velocity
            = mix(_velocity, moved / static_cast<float>(seconds), static_cast<float>(clamp(8 * seconds, 0.0, 1.0)));

    if (!_figure) // somebody else is being dressed
        return;
    _figure->is_shown = !player.state.cloaked;
    // Far ones stand still, but one sees from any distance who went down or got up.
    if (_motion.is_down == player.is_alive())
        _changes_pose = POSE_TIME;
    _changes_pose -= seconds;
    const Camera* camera = current_camera(tree());
    if (_changes_pose <= 0 && camera && camera->world_position().distance(player.position) > ANIMATION_RANGE)
        return;
    const Vector3 flat = _velocity.flat(), ahead = direction_of(player.rotation.y);
    const bool moves = flat.length() > 0.3f;
    const bool aims = player.motion.aiming;
    const ItemKind item = player.controls && player.controls->drone_view ? ItemKind::DRONE : player.hands.active_item();
    _motion = {
        .speed = moves ? clamp(dot(flat, ahead), -12.f, 12.f) : 0.0,
        .side_speed = moves ? clamp(dot(flat, {ahead.z, 0, -ahead.x}), -12.f, 12.f) : 0.0,
        .crouches = player.stance.is_crouching(),
        .flies = player.motion.airborne,
        .is_down = !player.is_alive(),
        .hold = hold_for_item(item, aims),
        .look_pitch = player.head.rotation.x,
    };
    _figure->update(seconds, _motion);
    const bool has_left = _figure->throw_progress() > 0.55 || (item == ItemKind::GRENADE && player.state.grenades <= 0)
        || (item == ItemKind::SMOKE && player.state.smoke_grenades <= 0);
    _figure->show_item(item, !has_left);
    _figure->show_mounted_drone(!player.state.antidrone_out);

    // Each time anew, for what the hand holds changes.
    const bool is_hidden = _is_body_hidden();
    if (is_hidden || _was_body_hidden)
        _figure->hide_body(is_hidden);
    _was_body_hidden = is_hidden;
}

void PlayerLook::_hear_steps(double seconds)
{
    const Vector3 moved = player.position - _last_position;
    const double speed = moved.flat().length() / std::max(seconds, 0.001);
    const double steps = std::max(seconds / Tree::STEP, 1.0); // on slow machines a picture takes several
    if (!player.is_alive() || speed < 0.5 || speed > 40 || std::fabs(moved.y) > 0.2 * steps)
        return;
    _step_distance += speed * seconds;
    if (_step_distance < PlayerMovement::step_length(speed))
        return;
    _step_distance = 0;
    play_at(*this, world_of(*this).ground.footstep_at(player.position), player.position, REMOTE_STEP_HEAR_DISTANCE);
}
