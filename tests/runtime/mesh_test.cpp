#include "models/gltf_writer.h"
#include "models/model.h"
#include "models/shapes.h"
#include "render/static_batch.h"
#include "render/visual_cell.h"

#include <gtest/gtest.h>

// Every face is seen from outside: its normal, by the order of its corners and as stored, points away from the middle.
TEST(Shapes, FacesPointOutwards)
{
    const struct {
        const char* what;
        Surface surface;
        int triangles;
    } CASES[] = {
        {"box", make_box({1, 2, 3}), 12},
        {"sphere", make_sphere(1, 12, 6), 120},
        {"ball", make_ball({1, 2, 3}, 12, 6), 120},
        {"cylinder", make_cylinder(1, 1, 2, 8), 32},
        {"cone", make_cylinder(1, 0, 2, 8), 16},
        {"cushion", make_cushion({1, 2, 3}, 0.1f), 6 * 9 * 2},
        {"capsule", make_capsule(0.3f, 1.8f, 8, 4), 8 * 16},
        {"prism", make_prism({1, 1, 1}), 8},
        {"slab, one way round", make_slab({{-1, -1}, {1, -1}, {1, 1}, {-1, 1}}, 0, 1), 10},
        {"slab, the other way", make_slab({{-1, 1}, {1, 1}, {1, -1}, {-1, -1}}, 0, 1), 10},
    };
    for (const auto& c : CASES) {
        const Surface& s = c.surface;
        EXPECT_EQ(s.indices.size() / 3, c.triangles) << c.what;
        const Vector3 middle = s.bounds().middle();
        for (std::size_t i = 0; i < s.indices.size(); i += 3) {
            Vector3 p[3], normal;
            for (std::size_t k = 0; k < 3; ++k) {
                p[k] = s.places[s.indices[i + k]];
                normal += s.normals[s.indices[i + k]];
            }
            const Vector3 face = face_normal(p[0], p[1], p[2]), away = (p[0] + p[1] + p[2]) / 3 - middle;
            EXPECT_GT(dot(face, away), 0) << c.what;
            EXPECT_GT(dot(face, normal), 0) << c.what;
        }
    }
}

TEST(Surface, MirroredCopiesStayRightSideOut)
{
    Surface both = make_box({1, 1, 1});
    both.add(make_box({1, 1, 1}), Transform::of({3, 0, 0}, {}, {-1, 2, 1}), {0.5, 1, 1});
    for (std::size_t i = 36; i < both.indices.size(); i += 3) {
        const Vector3 a = both.places[both.indices[i]], b = both.places[both.indices[i + 1]],
                      c = both.places[both.indices[i + 2]];
        EXPECT_GT(dot(face_normal(a, b, c), both.normals[both.indices[i]]), 0.99f);
        EXPECT_GT(dot(face_normal(a, b, c), (a + b + c) / 3 - Vector3{3, 0, 0}), 0);
    }
    EXPECT_EQ(both.colors.back().r, 128);
    EXPECT_EQ(both.colors.front().r, 255);
}

TEST(StaticBatch, MergesWhatIsOnlyAColour)
{
    auto red = share<Material>(), blue = share<Material>(), glass = share<Material>();
    red->albedo = {1, 0, 0};
    blue->albedo = {0, 0, 1};
    glass->blend = Material::ALPHA;
    StaticBatch batch(true);
    batch.add_box({1, 1, 1}, Transform::at({1, 0, 1}), {red}, StaticBatch::SOLID);
    batch.add_box({1, 1, 1}, Transform::at({5, 0, 1}), {blue}, StaticBatch::SOLID);
    batch.add_box({1, 1, 1}, Transform::at({5, 0, 5}), {glass});
    batch.add_box({1, 1, 1}, Transform::at({500, 0, 5}), {blue});
    Node3D world;
    batch.place_in(world);
    std::vector<std::size_t> pieces;
    for (Node& cell : world.children())
        pieces.push_back(static_cast<VisualCell&>(cell).count());
    EXPECT_EQ(pieces, (std::vector<std::size_t>{2, 1})); // colours and glass near, colours far away
    EXPECT_EQ(batch.solid().faces.size(), 2 * 36);
}

TEST(Model, KeepsNamesAndTurnsFaces)
{
    auto model = Model::load("objects/anti_drohne.glb");
    ASSERT_TRUE(model);
    EXPECT_FALSE(model->bounds().is_empty());
    double volume = 0; // positive only when faces look outwards
    for (const Model::Part& part : model->parts)
        for (std::size_t i = 0; part.mesh && i < part.mesh->surfaces.size(); ++i) {
            const Surface& s = part.mesh->surfaces[i];
            EXPECT_FALSE(s.material->name.empty());
            for (std::size_t k = 0; k < s.indices.size(); k += 3)
                volume += dot(s.places[s.indices[k]], cross(s.places[s.indices[k + 2]], s.places[s.indices[k + 1]]));
        }
    EXPECT_GT(volume, 0);
    EXPECT_FALSE(Model::load("objects/gibt_es_nicht.glb"));
}

TEST(Model, ComesBackAsItWasWritten)
{
    const auto before = Model::load("objects/anti_drohne.glb");
    ASSERT_TRUE(before);
    const std::string file = testing::TempDir() + "zurück.glb";
    ASSERT_TRUE(write_model(file, *before));
    const auto after = Model::load(file);
    ASSERT_TRUE(after);
    ASSERT_EQ(after->parts.size(), before->parts.size());
    EXPECT_LT(after->bounds().low.distance(before->bounds().low), 1e-4f);
    for (std::size_t i = 0; i < before->parts.size(); ++i) {
        const Model::Part &a = before->parts[i], &b = after->parts[i];
        EXPECT_EQ(b.name, a.name);
        EXPECT_EQ(b.parent, a.parent);
        ASSERT_EQ(!b.mesh, !a.mesh);
        if (!a.mesh)
            continue;
        EXPECT_EQ(b.mesh->far_versions.size(), a.mesh->far_versions.size());
        for (std::size_t k = 0; k < a.mesh->surfaces.size(); ++k) {
            EXPECT_EQ(b.mesh->surfaces[k].indices, a.mesh->surfaces[k].indices);
            EXPECT_EQ(b.mesh->surfaces[k].colors, a.mesh->surfaces[k].colors);
            EXPECT_EQ(b.mesh->surfaces[k].material->name, a.mesh->surfaces[k].material->name);
            EXPECT_EQ(!b.mesh->surfaces[k].material->picture, !a.mesh->surfaces[k].material->picture);
        }
    }
}
