#include "game/maps/city/shop_room.h"

#include "game/core/map_object_list.h"

#include <gtest/gtest.h>

// In the home town as it is packaged.
TEST(ShopRoom, HasItsMusicInsideAlone)
{
    const std::vector<Outline> rooms = music_rooms(MapObjectList::load_program_objects("data/map_objects.json"));
    ASSERT_EQ(rooms.size(), 1u);
    const Record shop = [] {
        for (const Record& object : MapObjectList::load_program_objects("data/map_objects.json"))
            if (object.text("type") == "shopfront")
                return object;
        return Record();
    }();
    const Vector2 front{shop.number("x"), shop.number("z")}; // faces south
    EXPECT_TRUE(contains(rooms[0], front + Vector2{2, -5}));
    EXPECT_FALSE(contains(rooms[0], front + Vector2{2, 2})) << "on the street";
    EXPECT_FALSE(contains(rooms[0], front + Vector2{2, -80}));
}
