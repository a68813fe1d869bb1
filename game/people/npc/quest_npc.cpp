#include "game/people/npc/quest_npc.h"

#include "base/calendar.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/core/season_range.h"
#include "game/looks/figures/char_look.h"
#include "game/looks/figures/npc_voice.h"
#include "game/people/npc/npc_figure.h"
#include "game/people/npc/npc_walker.h"
#include "game/play/combat/world_effects.h"
#include "game/play/player/player_character.h"
#include "game/play/session/play_time.h"
#include "game/play/session/server_hooks.h"
#include "math/scalar.h"
#include "net/remote_calls.h"
#include "net/synchronizer.h"
#include "scene/tree.h"

#include <algorithm>

static constexpr double STEPS_KNOWN_TO = 250;  // metres
static constexpr const char* GIRTH = "Umfang"; // of those who are wider than people

static double body_height(const NpcDefinition& npc, double size)
{
    constexpr double HEIGHT = 1.8;
    switch (npc.pose) {
    case NpcPose::STANDS: return HEIGHT * size;
    case NpcPose::SITS_ON_BENCH:
    case NpcPose::SITS: return 0.62 * HEIGHT * size + npc.seat_height - 0.15;
    case NpcPose::LIES: return 0.4 * HEIGHT * size;
    default: return 0.7 * HEIGHT * size;
    }
}

const Fields<QuestNpc::State> QuestNpc::State::FIELDS{COMPARED, {{":hp", &State::health}, {":alive", &State::alive}}};

const Fields<QuestNpc::Motion> QuestNpc::Motion::FIELDS{COMPARED,
    {{":net_position", &Motion::position}, {":net_yaw", &Motion::yaw}, {":net_speed", &Motion::speed},
        {":net_lying", &Motion::lies}, {":moment", &Motion::moment}}};

QuestNpc::QuestNpc(const Record& record)
    : CapsuleBody("NPC_" + record.text("id"), WORLD, 0)
    , definition(NpcDefinition::read(record.text("id"), record.record("datei")))
    , size(CharLook::size_scale(CharLook::decode(definition.look)))
    , full_health(std::max(definition.section.whole("hp", 1000), 1))
{
    join(QUEST_NPCS);
    join(BLAST_TARGETS);
    rotation.y = static_cast<float>(record.number("yaw"));
    radius = static_cast<float>(0.35 * std::min(size + 0.2, 1.0));
    height = std::max(static_cast<float>(body_height(definition, size)), 2 * radius);

    _state.health = full_health;
    sync(_state, State::FIELDS, {}, [this](const State&) { _show(); });
    const auto is_near = [this](int peer) {
        const PlayerCharacter* player = world_of(*this).find_player(peer);
        return player && player->position.distance(position) < STEPS_KNOWN_TO;
    };
    if (definition.movement != NpcMovement::NONE)
        sync(_motion, Motion::FIELDS, {.mode = ALWAYS, .every = 0.1, .to = is_near}, [this](const Motion&) {
            if (!is_server())
                _smoothing.add(tree().seconds(), _motion.moment, {_motion.position, _motion.yaw});
        });
    static const RemoteCalls CALLS = {{"fx_hit_voice", &QuestNpc::fx_hit_voice, SERVER, {UNRELIABLE}}};
    answers(CALLS);
}

Record QuestNpc::spawn_record(const std::string& id, const Record& sections, Vector3 place, float yaw)
{
    return {{"t", "npc"}, {"id", id}, {"datei", sections}, {"p", place}, {"yaw", yaw}};
}

void QuestNpc::ready()
{
    _motion = {position, rotation.y};
    if (definition.girth > 0) {
        const auto wide = static_cast<float>(definition.girth), high = static_cast<float>(definition.girth_height);
        add<StaticBody>(Shape::cylinder(wide, high, UP * (high / 2)), WORLD, GIRTH);
    }
    if (has_display())
        _figure = &add<NpcFigure>(*this);
    if (is_server()) {
        _look_at_the_calendar();
        const bool rides = definition.section.whole("schlitten") > 0; // and is gone as soon as what carries it
        call_every(rides ? 1 : 10, [this] { _look_at_the_calendar(); });
        world_of(*this).part<PlayTime>()->ended.connect(*this, &QuestNpc::_revive);
        if (definition.movement != NpcMovement::NONE)
            add<NpcWalker>(*this);
    }
    _show();
}

void QuestNpc::frame(double seconds)
{
    if (!is_server() && !_smoothing.is_empty())
        _follow();
    if (_figure)
        _figure->update(seconds, _motion.speed, _motion.lies);
}

void QuestNpc::_follow()
{
    const RemoteSmoothing::View view = _smoothing.at(tree().seconds());
    position = view.position;
    rotation.y = view.yaw;
    place();
}

void QuestNpc::server_move(Vector3 to, double yaw, double speed, bool lies)
{
    position = to;
    rotation.y = static_cast<float>(yaw);
    place();
    const bool moves = _motion.position != position || _motion.yaw != rotation.y;
    _motion = {position, rotation.y, static_cast<float>(speed), lies,
        moves ? RemoteSmoothing::moment(tree()) : static_cast<int>(_motion.moment)};
}

void QuestNpc::_show()
{
    is_shown = _state.alive && !_is_gone;
    layers = is_shown && !definition.section.flag("unsichtbar") ? WORLD : 0;
    if (auto* body = child<StaticBody>(GIRTH))
        body->layers = std::exchange(layers, 0);
}

double QuestNpc::reach() const
{
    const auto& talks_on = tree().keep<NpcVehicle>().talks_on;
    const std::string days = definition.section.text("ansprechbar");
    const bool talks = talks_on ? talks_on(days) : SeasonRange::is_among(days, local_moment(unix_time()));
    return is_here() && talks ? definition.reach : -1;
}

void QuestNpc::set_gone(bool is_gone)
{
    _is_gone = is_gone;
    _show();
}

// --- Server -------------------------------------------------------------------------------------

bool QuestNpc::is_in_season() const
{
    const Record& wishes = definition.section;
    if (wishes.whole("schlitten") > 0) {
        const auto& runs = tree().keep<NpcVehicle>().runs;
        return runs && runs();
    }
    const std::string from = wishes.text("sichtbar_von"), to = wishes.text("sichtbar_bis");
    return (from.empty() && to.empty()) || SeasonRange::active(from, to, local_moment(unix_time()));
}

void QuestNpc::_look_at_the_calendar()
{
    const bool is_time = is_in_season();
    if (is_time == std::exchange(_was_in_season, is_time))
        return; // whoever was killed waits for its own time
    _state = {full_health, is_time};
}

void QuestNpc::server_talk_to(PlayerCharacter& player)
{
    if (auto* walker = find<NpcWalker>())
        walker->listen_to(player);
    if (const auto& hold = tree().keep<NpcVehicle>().hold; hold && definition.section.whole("schlitten") > 0)
        hold();
}

void QuestNpc::take_shot(const Shot& shot)
{
    if (_state.alive && definition.section.flag("verwundbar") && !shot.is_shock)
        shot.shooter.play_sound("hit_marker");
    take_damage(SHOT_DAMAGE, &shot.shooter);
}

void QuestNpc::take_damage(int amount, const PlayerCharacter* attacker)
{
    const Record& wishes = definition.section;
    if (!is_server() || !_state.alive || !wishes.flag("verwundbar") || !attacker || attacker->ghost)
        return;
    _state.health = std::max(_state.health - amount, 0);
    if (_state.health > 0)
        return to_all(&QuestNpc::fx_hit_voice);
    _state.alive = false;
    ServerHooks::tell(*this, "npc", {definition.name, "getoetet", ServerHooks::describe(attacker)});
    if (WorldEffects* effects = world_of(*this).part<WorldEffects>())
        effects->server_sound("enemy_death", position);
    call_after(std::max(wishes.number("respawn_sek", 300), 1.0), [this] { _revive(); });
}

void QuestNpc::_revive()
{
    _state.health = full_health;
    if (_state.alive || !is_in_season())
        return;
    _state.alive = true;
    ServerHooks::tell(*this, "npc", {definition.name, "respawn", Value()});
}

void QuestNpc::fx_hit_voice()
{
    if (has_display())
        NpcVoice::of(*this).play(*this, definition.id, definition.section, NpcVoice::HIT);
}
