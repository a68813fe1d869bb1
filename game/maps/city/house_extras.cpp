#include "game/maps/city/house_extras.h"

#include "game/core/map_object.h"
#include "game/maps/city/facade_materials.h"
#include "math/placing.h"
#include "math/scalar.h"

#include <algorithm>
#include <cmath>

constexpr float FACADE_STOREY = 2.8f; // as the facades draw them
constexpr float SEEN = 200, FADE = 15;

struct HouseExtras::Wall {
    Transform place; // x along it, -z out of it
    float length;
    int columns;

    float middle_of(int column) const { return length * (float(column) + 0.5f) / float(columns); }
};

void HouseExtras::add_to(StaticBatch& trim) const
{
    const bool is_block = eaves > 8;
    if (eaves < 5.5f || (!is_block && seed > 0.5))
        return;
    // The longest wall with air before it.
    Wall best{{}, 0, 0};
    for (std::size_t i = 0; i < outline.size(); ++i) {
        const Vector2 a = outline[i], b = outline[(i + 1) % outline.size()], along = (b - a) / (b - a).length();
        const Vector2 out{along.y, -along.x}, middle = (a + b) * 0.5;
        const auto length = float((b - a).length());
        const int columns = style.columns(length);
        if (columns < 2 || length < best.length + 0.5f || !is_free(middle + out * 2.5) || !is_free(middle + out * 6.0))
            continue;
        best = {Transform::from_axes(lifted(along, 0), UP, lifted(out * -1, 0), lifted(a, GROUND_Y)), length, columns};
    }
    if (!best.columns)
        return;
    const auto hides_sign = [&](int column) {
        const Vector3 before = best.place * Vector3{best.middle_of(column), 0, -1};
        return std::any_of(signs.begin(), signs.end(), [&](Vector2 sign) {
            return (sign - Vector2{before.x, before.z}).length() < 1.8;
        });
    };
    if (!is_block) {
        int column = int(seed * 97) % best.columns;
        if (hides_sign(column))
            column = (column + best.columns / 2) % best.columns;
        const float middle = best.middle_of(column);
        if (seed < 0.22)
            _add_bay(trim, best, middle);
        else
            _add_balcony(trim, best, middle, FACADE_STOREY, 3.0f, 1.3f);
        return;
    }
    const int step = style.spacing < 2.6 ? 3 : 2;
    for (int column = step / 2; column < best.columns; column += step)
        for (float floor = FACADE_STOREY * (hides_sign(column) ? 2 : 1); floor + 2.4f < eaves; floor += FACADE_STOREY)
            _add_balcony(trim, best, best.middle_of(column), floor,
                std::min(3.2f, best.length / float(best.columns) * 1.2f), 1.25f);
}

void HouseExtras::_add_balcony(
    StaticBatch& trim, const Wall& wall, float middle, float floor, float wide, float deep) const
{
    constexpr Color PANELS[] = {{0.62, 0.66, 0.64}, {0.72, 0.60, 0.42}, {0.44, 0.52, 0.58}, {0.66, 0.42, 0.34}};
    auto box = [&](Vector3 size, Vector3 at, Color color) {
        trim.add_box(size, wall.place * Transform::at({middle + at.x, floor + at.y, -at.z}),
            {.tint = color, .to = SEEN, .fade = FADE});
    };
    const Color panel = PANELS[int(seed * 7919) % 4], steel{0.42, 0.43, 0.45}, stone{0.68, 0.67, 0.64};
    box({wide, 0.16f, deep}, {0, 0.02f, deep / 2}, stone);
    auto rail = [&](float length, Vector3 at, double turn, int number) {
        constexpr float HIGH = 1.3f;
        const Color paint = number ? steel : panel.mixed(steel, 0.5);
        trim.add(facade_window(railing, {length, HIGH}, seed, number, paint),
            wall.place * Transform::of({middle + at.x, floor + at.y + HIGH / 2, -at.z}, {0, float(turn), 0}),
            {.shadow = Visual::NONE, .to = SEEN, .fade = FADE});
    };
    rail(wide - 0.08f, {0, 0.05f, deep}, PI, 0);
    for (float side : {-1.f, 1.f}) {
        rail(deep - 0.1f, {side * (wide / 2 - 0.02f), 0.05f, deep / 2}, side * PI / 2, 1);
        box({0.05f, 1.0f, 0.05f}, {side * (wide / 2 - 0.03f), 0.55f, deep - 0.03f}, steel);
    }
    box({wide, 0.05f, 0.06f}, {0, 1.06f, deep - 0.03f}, steel);
    // Its door, before the window
    _add_window(trim, wall.place * Transform::of({middle, floor + 1.12f, -0.02f}, {0, float(PI), 0}), {1.0, 2.1},
        int(middle + 3 * floor));
}

void HouseExtras::_add_bay(StaticBatch& trim, const Wall& wall, float middle) const
{
    constexpr float WIDE = 2.5f, DEEP = 0.75f, FROM = FACADE_STOREY - 0.12f;
    const float tall = std::min(eaves - 0.1f - FROM, 2.55f);
    auto box = [&](Vector3 size, Vector3 at, Color color) {
        trim.add_box(size, wall.place * Transform::at({middle + at.x, FROM + at.y, -at.z}),
            {.tint = color, .to = SEEN, .fade = FADE});
    };
    const Color lead{0.30, 0.32, 0.34};
    box({WIDE, tall, DEEP}, {0, tall / 2, DEEP / 2}, this->wall.darkened(0.1));
    box({WIDE + 0.2f, 0.10f, DEEP + 0.12f}, {0, tall + 0.05f, DEEP / 2}, lead);
    box({WIDE - 0.4f, 0.14f, DEEP - 0.2f}, {0, -0.07f, DEEP / 2 - 0.08f}, lead);
    const Transform centre = wall.place * Transform::at({middle, FROM + tall / 2 + 0.08f, -DEEP / 2});
    for (int i : {0, 1, 2})
        _add_window(trim, centre * Transform::of({0.74f * float(i - 1), 0, -DEEP / 2 - 0.02f}, {0, float(PI), 0}),
            {0.72, 1.36}, i);
    for (int side : {-1, 1})
        _add_window(trim,
            centre * Transform::of({float(side) * (WIDE / 2 + 0.02f), 0, 0}, {0, float(side * PI / 2), 0}),
            {0.54, 1.36}, 4 + side);
}

void HouseExtras::_add_window(StaticBatch& trim, const Transform& outwards, Vector2 size, int number) const
{
    trim.add(facade_window(opening, size, seed, number), outwards, {.shadow = Visual::NONE, .to = SEEN, .fade = FADE});
}
