#include "models/packed_surface.h"

#include "models/mesh.h"

#include <algorithm>
#include <cstring>
#include <gtest/gtest.h>

static constexpr Color RED{1, 0, 0};

// What the chip reads is what was built, in surfaces small and large, with a picture and without.
TEST(PackedSurface, KeepsCornersAndFaces)
{
    for (int quads : {2, 20000})
        for (bool has_picture : {false, true}) {
            Surface surface;
            for (int i = 0; i < quads; ++i) {
                const float x = static_cast<float>(i);
                surface.add_quad({x, 0, 0}, {x, 1, 0}, {x + 1, 1, 1}, {x + 1, 0, 1}, RED);
            }
            if (!has_picture)
                surface.texture_places.clear();
            const PackedSurface packed = SqueezedSurface(PackedSurface(surface)).opened();
            ASSERT_EQ(packed.index_count, quads * 6);
            const std::size_t size = packed.has_short_indices ? 2 : 4;
            std::uint32_t face[3] = {}; // the last; the lowest bytes come first
            for (std::size_t i = 0; i < 3; ++i)
                std::memcpy(&face[i], &packed.indices[(std::size_t(quads) * 6 - 3 + i) * size], size);
            std::rotate(face, std::min_element(face, face + 3), face + 3); // in the same sense from any corner
            EXPECT_TRUE(std::equal(face, face + 3, surface.indices.end() - 3));
            const std::uint32_t index = face[2];

            PackedSurface::TexturedCorner corner;
            std::memcpy(&corner, &packed.corners[index * packed.corner_size()], packed.corner_size());
            EXPECT_EQ(corner.corner.place, surface.places[index]);
            EXPECT_EQ(corner.corner.color, ByteColor(RED));
            const int normal_x = static_cast<int>(corner.corner.normal << 22) >> 22;
            EXPECT_NEAR(normal_x / 511.f, surface.normals[index].x, 0.001f);
            if (has_picture)
                EXPECT_EQ(corner.texture, surface.texture_places[index]);
        }
}
