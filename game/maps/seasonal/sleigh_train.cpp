#include "game/maps/seasonal/sleigh_train.h"

#include "audio/sound_player_3d.h"
#include "base/random.h"
#include "files/content.h"
#include "game/core/environment/darkness.h"
#include "game/maps/seasonal/sleigh.h"
#include "math/scalar.h"
#include "render/camera.h"
#include "render/light.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float HOVER = 0.3f, PAIR_SIDE = 0.55f;
constexpr float SHOW_RANGE = 400, ANIMATE_RANGE = 140, LAMP_RANGE = 120, BELL_RANGE = 60;
constexpr double STRIDE = 0.9;   // steps a second at full pace
constexpr double PACE = 5 / 3.6; // metres a second

float wave(double turns) { return static_cast<float>(std::sin(TAU * turns)); }

} // namespace

void SleighTrain::ready()
{
    const auto sleigh = Model::load("objects/Weihnachten/schlitten.glb");
    const auto reindeer = Model::load("objects/Weihnachten/rentier.glb");
    if (!sleigh || !reindeer)
        return;
    _body = &adopt(build_model(*sleigh, "Schlitten"));
    for (std::size_t i = 0; i < 2 * std::size(Sleigh::PAIRS_AHEAD); ++i)
        _reindeer.push_back(_add_reindeer(*reindeer));

    _lamp = &_body->add<PointLight>("Laterne");
    _lamp->position = {0.55f, 1.86f - HOVER, 0};
    _lamp->color = {1, 0.78, 0.5};
    _lamp->energy = 2.2f;
    _lamp->range = 3.5f;
    _lamp->is_shown = false; // until drive() knows how dark it is
    _bells = &_body->add<SoundPlayer3D>("Glocken");
    _bells->position = {5, 1.2f - HOVER, 0};
    _bells->unit_size = 6;
    _bells->max_distance = BELL_RANGE;
    _bells->level = -6;
    _reins = &add<Garland>(_bulbs, Garland::Reach{ANIMATE_RANGE, ANIMATE_RANGE, ANIMATE_RANGE});
}

SleighTrain::Reindeer SleighTrain::_add_reindeer(const Model& model)
{
    Reindeer reindeer;
    reindeer.root = &adopt(build_model(model, "Rentier"));
    reindeer.phase = std::fmod(0.618 * static_cast<double>(_reindeer.size()), 1.0);
    reindeer.body = reindeer.root->find<Node3D>("Koerper");
    reindeer.head = reindeer.root->find<Node3D>("Kopf");
    reindeer.bells = reindeer.root->find<Node3D>("Glocken");
    reindeer.body_height = reindeer.body ? reindeer.body->position.y : 0;
    reindeer.head_height = reindeer.head ? reindeer.head->position.y : 0;
    float offset = 0;
    for (const std::string leg : {"VL", "HR", "VR", "HL"}) {
        reindeer.legs.push_back({reindeer.root->find<Node3D>("Bein_" + leg),
            reindeer.root->find<Node3D>("Unterbein_" + leg), offset, leg[0] == 'V' ? 1 : -0.6f});
        offset += 0.25f;
    }
    return reindeer;
}

void SleighTrain::drive(double seconds, double darkness)
{
    const Camera* camera = current_camera(tree());
    if (!_body || !camera || seconds <= 0)
        return;
    const double place = _sleigh.distance_now(), moved = std::fabs(place - _last_place);
    _last_place = place;
    if (moved < 5) // else a new round has begun
        _speed = mix(_speed, moved / seconds, 1 - std::exp(-4 * seconds));
    const float pace = static_cast<float>(clamp(_speed / PACE, 0.0, 1.0));

    const Transform frame = _sleigh.frame_at(place);
    const float distance = frame.place().distance(camera->world_position());
    is_shown = is_shown && distance < SHOW_RANGE;
    _ring(pace, distance);
    if (!is_shown)
        return;
    _body->set_local(frame * Transform::at({0, HOVER, 0}));
    for (std::size_t i = 0; i < _reindeer.size(); ++i)
        _reindeer[i].root->set_local(_sleigh.frame_at(place + Sleigh::PAIRS_AHEAD[i / 2])
            * Transform::at({0, 0, i % 2 ? PAIR_SIDE : -PAIR_SIDE}));
    _lamp->is_shown = darkness >= Darkness::NIGHT && distance < LAMP_RANGE;
    _reins->is_shown = distance < ANIMATE_RANGE;
    if (!_reins->is_shown)
        return;
    _steps += seconds * STRIDE * pace;
    for (const Reindeer& reindeer : _reindeer)
        _walk(reindeer, pace);
    _bulbs.shine(true, darkness, false);
    _hang_reins(place);
}

void SleighTrain::_walk(const Reindeer& reindeer, float pace) const
{
    const double time = _steps + reindeer.phase * 0.1;
    for (const Leg& leg : reindeer.legs) {
        if (leg.upper)
            leg.upper->rotation.z = wave(time + leg.offset) * 0.32f * pace;
        if (leg.lower)
            leg.lower->rotation.z = -std::max(wave(time + leg.offset + 0.25), 0.0f) * 0.7f * pace * leg.bend;
    }
    const float bob = wave(2 * time) * 0.02f * pace;
    if (reindeer.body)
        reindeer.body->position.y = reindeer.body_height + bob;
    if (reindeer.head) {
        reindeer.head->position.y = reindeer.head_height + bob;
        reindeer.head->rotation.z = wave(2 * time + 0.6 / TAU) * 0.07f * pace - 0.02f;
    }
    if (reindeer.bells)
        reindeer.bells->rotation.x = wave(2 * time + 1.2 / TAU) * 0.12f * pace;
}

void SleighTrain::_hang_reins(double place)
{
    std::vector<Garland::Bulb> bulbs;
    std::vector<Garland::Cable> cords;
    const auto hang = [&](Vector3 from, Vector3 to, float sag) {
        const int steps = std::max(static_cast<int>(from.distance(to) / 0.14f), 2);
        Vector3 last = from;
        for (int i = 1; i <= steps; ++i) {
            const float t = static_cast<float>(i) / static_cast<float>(steps);
            const Vector3 next = mix(from, to, t) - UP * (sag * 4 * t * (1 - t));
            bulbs.push_back({last, 0.16f});
            cords.push_back({last, next});
            last = next;
        }
    };
    const Transform sleigh = _sleigh.frame_at(place);
    for (const float side : {-1.0f, 1.0f}) {
        Vector3 from = sleigh * Vector3{1.25f, 1.25f, 0.62f * side};
        for (const double ahead : Sleigh::PAIRS_AHEAD) {
            const Vector3 harness = _sleigh.frame_at(place + ahead) * Vector3{0.15f, 1.05f, 0.34f * side};
            hang(from, harness, 0.15f);
            from = harness;
        }
        const Transform first_pair = _sleigh.frame_at(place + *std::rbegin(Sleigh::PAIRS_AHEAD));
        hang(sleigh * Vector3{0.45f, 1.5f, 0.3f * side}, first_pair * Vector3{0.95f, 1.55f, 0.1f * side}, 0.5f);
    }
    _reins->hang(bulbs, cords, true);
}

void SleighTrain::_ring(float pace, float distance)
{
    const bool rings = is_shown && pace > 0.2f && distance < BELL_RANGE;
    if (rings && !_bells->is_playing()) {
        Sound bells = Sound::read(content_path("sounds/schlittenglocken.ogg"));
        bells.loops = true;
        _bells->play(bells, Random().real(0, 5));
    } else if (!rings && _bells->is_playing())
        _bells->stop();
}
