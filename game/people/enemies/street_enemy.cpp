#include "game/people/enemies/street_enemy.h"

#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/core/sound/sfx.h"
#include "game/looks/effects/hp_bar.h"
#include "game/people/enemies/enemy_figure.h"
#include "game/people/enemies/enemy_mind.h"
#include "game/people/npc/quest_manager.h"
#include "game/people/npc/quest_server.h"
#include "game/people/npc/quest_tally.h"
#include "game/play/combat/damage_numbers.h"
#include "game/play/combat/world_effects.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_forces.h"
#include "game/play/player/player_health.h"
#include "game/play/realm/realm_experience.h"
#include "game/play/realm/realm_session.h"
#include "game/play/session/server_hooks.h"
#include "game/play/weapons/smoke_grenade.h"
#include "math/scalar.h"
#include "net/synchronizer.h"
#include "render/camera.h"
#include "render/label3d.h"
#include "scene/tree.h"

#include <algorithm>

const Fields<StreetEnemy::Motion> StreetEnemy::Motion::NEAR{
    COMPARED, {{":net_position", &Motion::position}, {":net_rotation", &Motion::yaw}, {":moment", &Motion::moment}}};
const Fields<StreetEnemy::Motion> StreetEnemy::Motion::FAR{COMPARED, {{":net_position", &Motion::position}}};

const Fields<StreetEnemy::State> StreetEnemy::State::FIELDS{COMPARED,
    {
        {":_alive", &State::alive},
        {":health", &State::health},
        {":max_health", &State::max_health},
        {":crouched", &State::crouched},
    }};

static EnemyKind kind_in(const Record& record)
{
    EnemyKind kind = enemy_kind(record.text("t"));
    const double usual = record.has("dr") ? 1 : kind.size; // who guards the dungeon is a person
    kind.size = static_cast<float>(clamp(record.number("ss", usual), 0.5, 3.0));
    if (record.has("dr") && record.text("dr") != "boss")
        kind.height = PlayerCharacter::HIT_HEIGHT;
    return kind;
}

StreetEnemy::StreetEnemy(const Record& record)
    : Foe(record.text("n"), ENEMIES, WORLD | PLAYERS | WALK_ONLY | ENEMY_ONLY | SOCKS_BARRIER)
    , kind(kind_in(record))
    , target_peer(record.whole("tg"))
    , model(record.text("md"))
{
    join(STREET_ENEMIES);
    join(FOES);
    join(BLAST_TARGETS);
    _fit_body();

    auto arrived = [this](const Motion&) { _motion_arrived(); };
    sync(_motion, Motion::NEAR,
        {.mode = ALWAYS, .every = 0.1, .to = [this](int peer) { return tier_for(peer) == NEAR; }}, arrived);
    sync(_motion, Motion::FAR, {.mode = ALWAYS, .every = 0.5, .to = [this](int peer) { return tier_for(peer) == FAR; }},
        arrived);
    sync(state, State::FIELDS, {}, [this](const State&) { _fit_body(); });
}

StreetEnemy::~StreetEnemy() = default;

void StreetEnemy::_fit_body()
{
    radius = 0.32f * kind.size;
    height = kind.height * kind.size * _crouch();
    if (!state.alive) {
        layers = 0;
        radius = 0.05f; // else it hangs beside the fence on which its edge stood
    }
}

void StreetEnemy::ready()
{
    if (has_display())
        build_figure();
    if (HpBar::enabled(*this)) {
        _bar = add<HpBar>();
        Label3D& name = add<Label3D>("Name", title());
        name.outline = 10;
        name.grows_until = Label3D::OVER_HEADS;
        name.color = {1, 0.45, 0.4};
        _name = name;
    }
    if (!is_server()) {
        _last_motion = tree().seconds(); // who is far away from the start has long left the place of his record
        return;
    }
    _motion = {position, rotation.y, 0};
    past.begin(position);
    past_heights.begin(UP * height);
    _mind = make_mind();
    if (kind.is_guard || kind.sprint.speed > 0)
        server_sound(kind.is_guard ? "security_spawn" : "blue_enemy_spawn", 150);
}

void StreetEnemy::build_figure() { _figure = &add<EnemyFigure>(*this, kind); }
Owned<EnemyBrain> StreetEnemy::make_mind() { return make<EnemyMind>(*this); }
void StreetEnemy::act(double seconds) { _mind->step(seconds); }

void StreetEnemy::step(double seconds)
{
    const bool lies = !state.alive && is_on_floor() && velocity.y == 0;
    if (!is_server() || lies)
        return;
    if (state.alive)
        act(seconds);
    else { // it was hit in a leap, or on a fence
        velocity.y -= static_cast<float>(GRAVITY * seconds);
        move(seconds);
    }
    place();
    past.add(position);
    past_heights.add(UP * height);
}

void StreetEnemy::frame(double seconds)
{
    if (!is_server())
        _follow();
    else if (_motion.position != position || _motion.yaw != rotation.y) // who rests need not be told again and again
        _motion = {position, rotation.y, RemoteSmoothing::moment(tree())};
    if (_bar)
        _show_health(seconds);

    PlayerCharacter* player = first(LOCAL_PLAYER);
    _near_sound_left -= seconds;
    if (state.alive && growls() && player && _near_sound_left <= 0 && player->position.distance(position) < 14) {
        _near_sound_left = 3;
        SFX::of(*this).play_enemy_near(position, std::string(kind.sounds) + "_near");
    }
}

std::string StreetEnemy::title() const { return kind.kind == std::string_view("enemy") ? "Wachposten" : kind.kind; }

// Not through walls or smoke: nobody should know who waits behind them.
void StreetEnemy::_show_health(double seconds)
{
    constexpr double INTERVAL = 0.12;
    if ((_until_look -= seconds) <= 0) {
        _until_look = INTERVAL;
        _sees_head = _is_head_seen();
    }
    _bar->is_shown = _name->is_shown = state.alive && _sees_head;
    _bar->position.y = _crouch() * (1.7f * kind.size + 0.22f);
    _name->position.y = _crouch() * (1.7f * kind.size + 0.34f);
    _bar->set_share(static_cast<double>(state.health) / std::max(state.max_health, 1));
}

bool StreetEnemy::_is_head_seen() const
{
    constexpr float HEAD = 1.55f;
    const Camera* camera = current_camera(tree());
    const Vector3 head = position + UP * (HEAD * kind.size * _crouch());
    return !camera
        || (!physics(*this).ray(camera->world_position(), head, WORLD)
            && !SmokeGrenade::blocks_sight(*this, camera->world_position(), head));
}

// --- Clients ------------------------------------------------------------------------------------

void StreetEnemy::_motion_arrived()
{
    if (is_server())
        return;
    _last_motion = tree().seconds();
    _smoothing.add(_last_motion, _motion.moment, {_motion.position, _motion.yaw});
}

void StreetEnemy::_follow()
{
    const bool is_stale = tree().seconds() - _last_motion > 3;
    if (is_stale != _is_stale) {
        _is_stale = is_stale;
        is_shown = !is_stale;
        layers = is_stale || !state.alive ? 0 : ENEMIES;
    }
    if (is_stale || _smoothing.is_empty())
        return;
    const RemoteSmoothing::View view = _smoothing.at(tree().seconds());
    position = view.position;
    rotation.y = view.yaw;
    place();
}

StreetEnemy::Tier StreetEnemy::tier_for(int peer) const
{
    const GameWorld& world = world_of(*this);
    const PlayerCharacter* player = world.find_player(peer);
    if (!player)
        return NONE;
    const float distance = player->position.distance(position);
    if (distance <= NEAR_DISTANCE)
        return NEAR;
    if (distance <= SYNC_DISTANCE)
        return FAR;
    for (const PlayerCharacter& mate : all(ALL_PLAYERS)) // what a drone of its faction sees
        if (mate.team == player->team && mate.is_drone_active()
            && mate.motion.drone_position.distance(position) <= 1000)
            return FAR;
    return NONE;
}

// --- Server -------------------------------------------------------------------------------------

void StreetEnemy::server_sound(const std::string& id, double hearing_distance)
{
    if (WorldEffects* effects = world_of(*this).part<WorldEffects>())
        effects->server_sound(id, position, hearing_distance);
}

void StreetEnemy::push(Vector3 direction, double speed, double seconds)
{
    pushed = {direction, speed, std::max(pushed.left, seconds)};
}

void StreetEnemy::be_pushed(double seconds)
{
    pushed.left -= seconds;
    const Vector3 before = velocity;
    velocity = pushed.direction * static_cast<float>(pushed.speed);
    velocity.y = PlayerForces::push_hover_velocity(*this);
    move(seconds);
    velocity = before;
}

void StreetEnemy::take_shot(const Shot& shot)
{
    take_damage(SHOT_DAMAGE, &shot.shooter);
    shot.shooter.play_sound("hit_marker");
}
void StreetEnemy::take_blast(const Blast& blast)
{
    if (!blast.is_by_enemy)
        take_damage(blast.damage, blast.thrower);
}

void StreetEnemy::heal(int amount)
{
    if (state.alive)
        state.health = std::min(state.health + amount, state.max_health);
}

bool StreetEnemy::take_damage(int amount, PlayerCharacter* attacker)
{
    if (!is_server() || !state.alive || kind.is_guard)
        return false;
    if (attacker && !attacker->ghost
        && std::find(_hitters.begin(), _hitters.end(), attacker->peer_id) == _hitters.end())
        _hitters.push_back(attacker->peer_id);
    DamageNumbers::Roll hit = DamageNumbers::roll(attacker, amount);
    hit.amount = damage_taken(hit.amount);
    DamageNumbers::notify(attacker, position + UP * (2.2f * kind.size), hit);
    state.health -= hit.amount;
    _mind->was_hit(attacker);
    if (attacker)
        ServerHooks::tell(*this, "enemy_hit",
            {ServerHooks::describe(attacker), ServerHooks::describe(*this), hit.amount, std::max(state.health, 0)});
    if (state.health <= 0)
        _die(attacker);
    else
        was_hurt();
    return hit.is_critical;
}

void StreetEnemy::_die(PlayerCharacter* attacker)
{
    state.alive = false;
    was_killed(_hitters);
    end(attacker);
    if (attacker)
        attacker->health.add_hit(kind.kind);
    if (QuestManager* quests = world_of(*this).part<QuestManager>())
        quests->server.tally.enemy_killed(_hitters);
    if (RealmSession* realm = world_of(*this).part<RealmSession>())
        realm->experience.server_enemy_killed(kind.kind, attacker ? attacker->peer_id : 0, _hitters);
    velocity = -UP;
    mask = WORLD; // it lies at the feet of others
    _fit_body();
}

void StreetEnemy::end(PlayerCharacter*)
{
    server_sound(SFX::of(*this).pick_variant(std::string(kind.sounds) + "_death"));
    call_after(5, [this] { remove(); });
}
