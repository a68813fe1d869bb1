#include "game/screen/windows/hurt_marks.h"

#include "gui/painter.h"
#include "math/scalar.h"
#include "render/camera.h"
#include "scene/tree.h"

#include <cmath>

constexpr double RADIUS = 165, WIDTH = 12, HALF_ARC = radians(20), SHOWN = 1.6;
constexpr Color RED{1, 0.16, 0.08};

HurtMarks::HurtMarks() { size(2 * (RADIUS + WIDTH), 2 * (RADIUS + WIDTH)); }

void HurtMarks::hurt(Vector3 from) { _hurts.push_back({from, tree().seconds()}); }

void HurtMarks::draw(Painter& painter)
{
    const double now = tree().seconds();
    std::erase_if(_hurts, [now](const Hurt& hurt) { return now - hurt.at > SHOWN; });
    const Camera* eye = current_camera(tree());
    if (!eye)
        return;
    const Vector3 here = eye->world_position(), ahead = normalized((eye->to_world({0, 0, -1}) - here).flat());
    for (const Hurt& hurt : _hurts) {
        const Vector3 way = (hurt.from - here).flat();
        const double angle = std::atan2(-dot(way, ahead), dot(way, Vector3{-ahead.z, 0, ahead.x}));
        const double strength = std::sqrt(1 - (now - hurt.at) / SHOWN);
        const Vector2 middle{RADIUS + WIDTH, RADIUS + WIDTH};
        painter.arc(middle, RADIUS, angle - HALF_ARC, angle + HALF_ARC, BLACK.alpha(0.35 * strength), WIDTH + 4);
        painter.arc(middle, RADIUS, angle - HALF_ARC, angle + HALF_ARC, RED.alpha(0.9 * strength), WIDTH);
    }
}
