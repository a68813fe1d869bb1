#include "game/maps/city/shop_room.h"

#include "game/core/map_object.h"
#include "math/scalar.h"

#include <algorithm>
#include <cmath>

static constexpr std::string_view MUSIC_STICKER = "Airsoft-Kugelhain";

ShopRoom::ShopRoom(const Record& shopfront)
    : centre{shopfront.number("x"), shopfront.number("z")}
    , recess(shopfront.number("recess", 1.8))
    , height(shopfront.number("height", 3.2))
    , has_music(shopfront.text("sticker") == MUSIC_STICKER)
    , front{shopfront.number("s_min", -8), shopfront.number("s_max", 8)}
{
    const double angle = radians(shopfront.number("rot"));
    out = {std::sin(angle), -std::cos(angle)};
    along = {std::cos(angle), std::sin(angle)};
    for (const Value& door : shopfront.array("doors")) {
        const Range place_and_width = Range::of(door);
        doors.push_back(Range::around(place_and_width.from, place_and_width.to / 2));
    }
    std::sort(doors.begin(), doors.end(), [](Range a, Range b) { return a.from < b.from; });
    double from = front.from;
    for (Range door : doors) {
        panes.push_back({from, door.from});
        from = door.to;
    }
    panes.push_back({from, front.to});
    for (const Value& point : shopfront.array("glass_path")) {
        const Range place = Range::of(point);
        glass.push_back({place.from, place.to});
    }
    if (glass.size() < 2)
        return;
    outline = glass;
    outline.push_back(at(-recess, front.to));
}

Vector2 ShopRoom::outward(std::size_t wall) const
{
    Vector2 middle;
    for (Vector2 corner : outline)
        middle = middle + corner / double(outline.size());
    const Vector2 way = glass[wall + 1] - glass[wall], away = Vector2{-way.y, way.x} / way.length(),
                  from_middle = (glass[wall] + glass[wall + 1]) * 0.5 - middle;
    return from_middle.x * away.x + from_middle.y * away.y < 0 ? away * -1 : away;
}

std::vector<Passage> ShopRoom::openings() const
{
    constexpr double TO_OUTER_WALL = 0.25;
    const double high = top() - GROUND_Y;
    std::vector<Passage> openings = {{at(0, front.middle()), out, front.length() + 0.2, high, 10, true}};
    for (std::size_t i = 0; i + 1 < glass.size(); ++i)
        openings.push_back({(glass[i] + glass[i + 1]) * 0.5 + outward(i) * TO_OUTER_WALL, outward(i),
            (glass[i + 1] - glass[i]).length() + 0.3, high, 6, true});
    return openings;
}

std::vector<Outline> music_rooms(const std::vector<Record>& map_objects)
{
    std::vector<Outline> rooms;
    for (const Record& object : map_objects)
        if (object.text("type") == "shopfront")
            if (ShopRoom room(object); room.has_music)
                rooms.push_back(room.outline);
    return rooms;
}
