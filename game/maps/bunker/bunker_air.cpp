#include "game/maps/bunker/bunker_air.h"

#include "game/maps/bunker/bunker_plan.h"
#include "math/scalar.h"
#include "render/environment.h"
#include "render/light.h"

static constexpr float AMBIENT = 1.15f, FILL_LIGHT = 0.2f;
static constexpr double MOOD_MIN = 0.5, MOOD_SPEED = 1.2;

BunkerAir::BunkerAir()
    : Node3D("Luft")
    , _environment(add<Environment>("Bunkerluft")) // the daylight leaves this one alone
    , _fill(add<DirectionalLight>("Flaechenlicht"))
{
    _environment.background = Environment::COLOR;
    _environment.background_color = BLACK;
    _environment.ambient = {0.62, 0.6, 0.55};
    _environment.ambient_energy = AMBIENT;
    _environment.has_fog = false;
    _fill.energy = FILL_LIGHT;
    _fill.color = {1.0, 0.97, 0.9};
    _fill.has_shadow = false;
    _fill.layers = 1 | BunkerRoom::shell_layer(0) | BunkerRoom::shell_layer(-1) | BunkerRoom::shell_layer(-2);
    _fill.rotation = {static_cast<float>(radians(-68)), static_cast<float>(radians(35)), 0};
}

void BunkerAir::set_mood(double light, double seconds)
{
    _mood = move_toward(_mood, mix(MOOD_MIN, 1, light), MOOD_SPEED * seconds);
    _environment.ambient_energy = AMBIENT * static_cast<float>(_mood);
    _fill.energy = FILL_LIGHT * static_cast<float>(_mood);
}
