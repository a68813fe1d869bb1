#include "game/maps/zedivavezid/worn_ground.h"

#include "game/maps/town/map_materials.h"
#include "models/texture.h"
#include "render/mesh_instance.h"

static const SurfaceHook WORN_GROUND{"worn_ground", "", R"(
uniform sampler2D grass, soil, paths, roofs;
uniform vec4 area, dry;

void surface(inout Surface s)
{
    vec2 p = v_place.xz;
    vec4 wide = noise(p * 0.043), near = noise(p * 0.31);
    vec2 on_map = (p - area.xy) / area.zw, inside = step(0.0, on_map) * step(on_map, vec2(1.0));
    float worn = texture(paths, on_map).r * inside.x * inside.y, open = 1.0 - texture(roofs, on_map).r;
    float earth = smoothstep(0.35, 0.65, worn + (near.x - 0.5) * 0.35);
    vec3 meadow = to_linear(texture(grass, p * 0.35).rgb);
    meadow *= mix(vec3(0.30, 0.42, 0.12), vec3(0.42, 0.47, 0.16), wide.x) * (0.7 + 0.5 * near.z);
    vec3 trodden = to_linear(texture(soil, p * 0.4).rgb) * vec3(0.62, 0.47, 0.33) * (0.75 + 0.5 * near.y);
    s.albedo = mix(meadow, trodden, earth);
    s.albedo = mix(s.albedo, dot(s.albedo, vec3(0.3, 0.6, 0.1)) * mix(vec3(0.95, 0.9, 0.55), vec3(1.1, 1.0, 0.85), earth), dry.x);
    s.albedo *= 1.0 - 0.4 * open * weather_wet();
    lay_snow(s, 0.9 * open * smoothstep(0.8 * wide.z, 0.8 * wide.z + 0.2, weather_snow()));
})"};

Shared<Material> worn_ground(Shared<Texture> paths, const Rect& area, double dryness, Shared<Texture> roofs)
{
    if (!roofs) {
        roofs = share<Texture>();
        roofs->set_table({1, 1, {0}});
    }
    auto material = share<Material>();
    material->roughness = 1;
    material->hook = &WORN_GROUND;
    material->set("grass", Texture::load("textures/rasen.jpg"));
    material->set("soil", Texture::load("textures/sand.jpg"));
    material->set("paths", std::move(paths));
    material->set("roofs", std::move(roofs));
    material->set("area", float(area.x), float(area.y), float(area.width), float(area.height));
    material->set("dry", float(dryness));
    return material;
}

void add_far_land(Node& map)
{
    constexpr float REACH = 4000, BELOW = -0.5f;
    Surface land;
    land.add_quad({-REACH, BELOW, REACH}, {-REACH, BELOW, -REACH}, {REACH, BELOW, -REACH}, {REACH, BELOW, REACH});
    land.material = map_material(map, "ground_far");
    map.add<MeshInstance>("Umland", share<Mesh>(std::move(land))).shadow = Visual::NONE;
}
