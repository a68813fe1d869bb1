#include "game/play/combat/damage_numbers.h"

#include "base/random.h"
#include "game/core/map_profile.h"
#include "game/play/player/player_character.h"
#include "math/scalar.h"
#include "render/label3d.h"

#include <algorithm>

constexpr double CRIT_CHANCE = 0.1, CRIT_MIN = 1.1, CRIT_MAX = 2;
constexpr double RISE_SPEED = 1.4, LIFETIME = 1.3, FADES_FROM = 0.6;
constexpr Color NORMAL_COLOR{0.9, 0.9, 0.92}, CRIT_COLOR{1.0, 0.85, 0.1};

static bool counts(const PlayerCharacter* attacker, int amount)
{
    return attacker && !attacker->ghost && amount > 0 && map_profile(*attacker).shows_damage();
}

DamageNumbers::Roll DamageNumbers::roll(const PlayerCharacter* attacker, int amount)
{
    Random random;
    if (!counts(attacker, amount) || !random.chance(CRIT_CHANCE))
        return {amount};
    return {std::max(static_cast<int>(nearest(amount * random.real(CRIT_MIN, CRIT_MAX))), amount + 1), true};
}

void DamageNumbers::notify(PlayerCharacter* attacker, Vector3 place, const Roll& damage)
{
    if (counts(attacker, damage.amount))
        attacker->show_damage(place, damage.amount, damage.is_critical);
}

// Of a pixel. Critical ones pop up larger than they stay.
static double size_at(double seconds, bool is_critical)
{
    if (!is_critical)
        return 0.0016;
    if (seconds >= 0.12)
        return mix(0.003, 0.0025, std::min((seconds - 0.12) / 0.1, 1.0));
    const double left = 1 - seconds / 0.12, beyond = 1.7; // shoots a tenth beyond its goal
    return mix(0.0007, 0.003, 1 + left * left * (beyond - (beyond + 1) * left));
}

void DamageNumbers::spawn(Node& world, Vector3 place, const Roll& damage)
{
    if (!world.has_display())
        return;
    Random random;
    Label3D& label = world.add<Label3D>("Schaden", std::to_string(damage.amount));
    label.position = place + Vector3{float(random.real(-0.25, 0.25)), 0, float(random.real(-0.25, 0.25))};
    label.keeps_screen_size = true;
    label.tests_depth = false;
    label.size = 32;
    label.outline = 8;
    const Color color = damage.is_critical ? CRIT_COLOR : NORMAL_COLOR;
    const float from = label.position.y;
    label.tween(LIFETIME, [=, &label, is_critical = damage.is_critical](double share) {
        const double visible = share < FADES_FROM ? 1 : (1 - share) / (1 - FADES_FROM);
        label.position.y = from + static_cast<float>(RISE_SPEED * LIFETIME * share);
        label.metres_per_pixel = static_cast<float>(size_at(share * LIFETIME, is_critical));
        label.color = color.faded(visible);
        label.outline_color = BLACK.alpha(0.9 * visible);
        if (share == 1)
            label.remove();
    });
}
