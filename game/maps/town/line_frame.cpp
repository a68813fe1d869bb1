#include "game/maps/town/line_frame.h"

#include "game/core/map_object.h"

LineFrame::LineFrame(const Record& line, float lift)
{
    Vector2 from = point_of(line), to = end_of(line);
    a = {float(from.x), GROUND_Y + lift, float(from.y)};
    b = {float(to.x), GROUND_Y + lift, float(to.y)};
    length = a.distance(b);
    Vector3 x = length > 0 ? (b - a) / length : Vector3{1, 0, 0};
    middle = Transform::from_axes(x, UP, cross(x, UP), (a + b) * 0.5f);
}
