#include "game/city/shop_room.h"

#include "math/scalar.h"

#include <cmath>

static constexpr std::string_view MUSIC_STICKER = "Airsoft-Kugelhain";

Outline shop_room(const Record& shopfront)
{
    Outline room;
    for (const Value& point : shopfront.array("glass_path"))
        room.push_back({point.array()[0].number(), point.array()[1].number()});
    if (room.size() < 2)
        return {};
    // The corner where the last of them meets the glass of the front, which stands back behind the facade.
    const double angle = radians(shopfront.number("rot"));
    const Vector2 out{std::sin(angle), -std::cos(angle)}, side{std::cos(angle), std::sin(angle)};
    room.push_back(Vector2{shopfront.number("x"), shopfront.number("z")} - out * shopfront.number("recess", 1.8)
        + side * shopfront.number("s_max", 8));
    return room;
}

std::vector<Outline> music_rooms(const std::vector<Record>& map_objects)
{
    std::vector<Outline> rooms;
    for (const Record& object : map_objects)
        if (object.text("type") == "shopfront" && object.text("sticker") == MUSIC_STICKER)
            rooms.push_back(shop_room(object));
    return rooms;
}
