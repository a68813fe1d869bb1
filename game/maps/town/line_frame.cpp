#include "game/maps/town/line_frame.h"

#include "game/core/map_object.h"
#include "math/placing.h"

LineFrame::LineFrame(const Record& line, float lift)
{
    Vector2 from = point_of(line), to = end_of(line);
    a = lifted(from, GROUND_Y + lift);
    b = lifted(to, GROUND_Y + lift);
    length = a.distance(b);
    Vector3 x = length > 0 ? (b - a) / length : Vector3{1, 0, 0};
    middle = upright_along(x, (a + b) * 0.5f);
}
