#include "game/maps/seasonal/firework_piece.h"

#include "game/core/sound/sound.h"
#include "game/maps/seasonal/firework_parts.h"
#include "math/scalar.h"
#include "render/light.h"
#include "render/particles.h"
#include "scene/task.h"
#include "scene/tree.h"

#include <algorithm>

namespace {

constexpr double BANG_RANGE = 450, LAUNCH_RANGE = 250, FUSE_RANGE = 160;

constexpr const char* NAMES[] = {"Boeller", "Kette", "Fontaene", "Batterie", "Rakete", "Grossrakete", "Verbund"};

float f(double value) { return static_cast<float>(value); }

} // namespace

int size_class(FireworkKind kind) { return kind <= FireworkKind::FONTAENE ? 0 : kind <= FireworkKind::RAKETE ? 1 : 2; }

FireworkPiece::FireworkPiece(FireworkKind kind, std::uint32_t seed, const Look& look)
    : Node3D(NAMES[static_cast<int>(kind)])
    , _kind(kind)
    , _look(look)
    , _random(seed)
{
}

void FireworkPiece::ready()
{
    if (_look.may_shine && _look.is_night) {
        _light = &add<PointLight>("Licht");
        _light->range = size_class(_kind) == 0 ? 60 : 120;
        _light->steepness = 1.3f;
        _light->energy = 0;
        _light->is_seen_afar = true;
        ++tree().keep<FireworkLights>().active;
    }
    const auto plan = [this](int least, int most, double shortest, double longest) {
        _shots = _random.whole(least, most);
        _gap = _random.real(shortest, longest);
    };
    const auto aim = [this](double lowest, double highest, double smallest, double largest) {
        _lowest = lowest;
        _highest = highest;
        _smallest = smallest;
        _largest = largest;
    };
    switch (_kind) {
    case FireworkKind::BOELLER: _bang({0, 0.15f, 0}, 1); break;
    case FireworkKind::KETTE:
        plan(5, 12, 0.07, 0.22);
        _life = _shots * _gap + 5;
        break;
    case FireworkKind::FONTAENE:
        _fountain(_random.real(8, 14));
        _life = _fountain_left + 4;
        break;
    case FireworkKind::BATTERIE:
        plan(8, 16, 0.35, 0.8);
        aim(22, 40, 0.32, 0.5);
        _life = _shots * _gap + 6;
        break;
    case FireworkKind::RAKETE: {
        const double height = _random.real(45, 65);
        _rocket(height, 0.9, _random.real(0.6, 0.8), false, {});
        _life = 7;
        break;
    }
    case FireworkKind::GROSSRAKETE: {
        const double height = _random.real(80, 100);
        _rocket(height, 1.1, _random.real(1, 1.25), true, {});
        _life = 9;
        break;
    }
    case FireworkKind::VERBUND:
        plan(8, 16, 0.3, 0.6);
        aim(55, 90, 0.65, 1);
        _life = _shots * _gap + 10;
        break;
    }
}

void FireworkPiece::leave_world()
{
    if (_light)
        --tree().keep<FireworkLights>().active;
    _light = nullptr;
}

void FireworkPiece::frame(double seconds)
{
    _life -= seconds;
    if (_life <= 0) {
        remove();
        return;
    }
    if (_light)
        _light->energy = std::max(_light->energy - f(_fading * seconds), 0.f);
    if (_sparks) {
        _fountain_left -= seconds;
        _sparks->emits = _fountain_left > 0;
        if (_light)
            _light->energy = _sparks->emits ? f(_random.real(1.2, 2.2)) : 0;
    }
    if (_shots == 0)
        return;
    _next_shot -= seconds;
    if (_next_shot <= 0)
        _fire();
}

void FireworkPiece::_fire()
{
    _next_shot = _gap * _random.real(0.7, 1.3);
    --_shots;
    const auto beside = [this](double most, float height) {
        const double x = _random.real(-most, most), z = _random.real(-most, most);
        return Vector3{f(x), height, f(z)};
    };
    if (_kind == FireworkKind::KETTE) {
        _bang(beside(1.2, 0.15f), 0.6);
        return;
    }
    const bool is_large = _kind == FireworkKind::VERBUND;
    if (is_large && _shots == 4) // the last four go up at once
        _gap = 0.08;
    const Vector3 offset = beside(6, 0);
    const double height = _random.real(_lowest, _highest), size = _random.real(_smallest, _largest);
    _rocket(height, is_large ? 0.8 : 0.45, size, is_large && _random.chance(0.3), offset);
}

void FireworkPiece::_bang(Vector3 place, double size)
{
    FireworkParts::flash(*this, place, 0.8 * size);
    FireworkParts::smoke(*this, place + UP * 0.6f, size, _look.amount, _look.is_night ? 0.3 : 0.75);
    play_at(*this, "silvester_boeller", to_world(place), BANG_RANGE * clamp(size, 0.5, 1.0), size >= 1 ? -1 : -5);
    _light_up(place + UP * 0.5f, {1, 0.92, 0.75}, 4 * size, 0.18);
}

void FireworkPiece::_rocket(double height, double time, double size, bool crackles, Vector3 offset)
{
    const std::vector<Color>& colors = FireworkParts::colors();
    const Color first = colors[_random.bits() % colors.size()], second = colors[_random.bits() % colors.size()];
    const double x = _random.real(-4, 4), z = _random.real(-4, 4);
    play_at(*this, "firework_launch", to_world(offset), LAUNCH_RANGE, size < 0.6 ? -4 : 0);
    FireworkParts::launch_rocket(*this, {offset + UP * 0.4f, f(height), time, {f(x), 0, f(z)}}, _look.amount,
        [this, first, second, size, crackles](Vector3 top) {
            _burst(top, first, size);
            if (!crackles)
                return;
            call_after(0.18, [this, top, second, size] {
                FireworkParts::burst(*this, top, second, 0.55 * size, _look.amount, 2);
                play_at(*this, "silvester_knistern", to_world(top), 400 + 540 * size, -3);
            });
        });
}

void FireworkPiece::_burst(Vector3 top, Color color, double size)
{
    FireworkParts::burst(*this, top, _look.is_night ? color : color.lightened(0.3), size, _look.amount, 3 * size);
    if (!_look.is_night)
        FireworkParts::smoke(*this, top, 2.6 * size, _look.amount, 0.7);
    play_at(*this, "firework_burst", to_world(top), 400 + 900 * size, -6 + 6 * clamp(size, 0.0, 1.0));
    _light_up(top, color, 6 + 8 * size, 1);
}

void FireworkPiece::_fountain(double seconds)
{
    _fountain_left = seconds;
    _sparks = &FireworkParts::add_sparks(*this,
        {.place = {0, 0.25f, 0},
            .amount = 70,
            .lifetime = 1.1,
            .spread = 14,
            .slowest = 6,
            .fastest = 9,
            .gravity = -9.8f,
            .smallest = 0.5f,
            .largest = 0.9f},
        _look.amount);
    FireworkParts::turn_through_colors(*_sparks);
    play_at(*this, "firework_fuse", world_position(), FUSE_RANGE);
    if (!_look.is_night)
        FireworkParts::smoke(*this, UP, 0.8, _look.amount, 0.4);
    _light_up({0, 2, 0}, {1, 0.75, 0.4}, 1.7, 1e9);
}

void FireworkPiece::_light_up(Vector3 place, Color color, double energy, double seconds)
{
    if (!_light)
        return;
    _light->position = place;
    _light->color = color;
    _light->energy = f(energy);
    _fading = energy / seconds;
}
