#include "game/maps/town/field_cards.h"

#include "base/calendar.h"
#include "game/core/environment/server_calendar.h"
#include "game/core/game_world.h"
#include "game/maps/town/leaf_fall.h"
#include "game/maps/town/map_materials.h"
#include "math/placing.h"
#include "math/scalar.h"
#include "models/material.h"
#include "models/texture.h"
#include "scene/tree.h"

#include <cmath>

using enum FieldCard;

constexpr int COLUMNS = 4; // of pictures

// Short ones vanish in the snow, of tall ones the tips look out.
const std::string FIELD_TEXT = std::string(GRASS_TONE) + "const float ROWS = " + std::to_string(FIELD_ROWS) + R"(.0;
#ifdef MEADOW // grass has the colour of the ground from which it grows
uniform sampler2D land;
uniform vec4 land_area;
#endif
void surface(inout Surface s)
{
    if (s.alpha < 0.5)
        discard; // most of a card is air: nothing further is reckoned there
#ifdef MEADOW
    vec3 own = s.albedo, ground;
#if DETAIL > 0
    ground = grass_tone(land, land_area);
#else
    ground = grass_tone(to_linear(texture(land, (v_place.xz - land_area.xy) / land_area.zw).rgb) * 0.477, vec4(0.5));
#endif
    float up = 1.0 - fract(ROWS * v_texture.y), blade = step(max(own.r, 1.3 * own.b), own.g); // else a petal or an ear
    s.albedo = mix(own, ground * mix(vec3(0.72), vec3(6.2, 5.2, 4.8) * own.g, smoothstep(0.1, 0.6, up)), blade);
    s.alpha *= step(0.35 * hash(floor(vec2(240.0 * v_texture.x, 0.0))), up); // no clump ends below in a line
#endif
    s.albedo = mix(s.albedo, min(s.albedo, 1.3 * s.albedo.ggg), 0.8 * night()); // petals lose their colour, leaves don't
    s.albedo *= 1.0 - 0.35 * weather_wet();
    if (weather_snow() > 0.0)
        lay_snow(s, 0.25 * weather_snow() * smoothstep(0.4, 0.8, noise(v_place.xz * 0.7 + v_place.y).x));
})";
const SurfaceHook FIELD{"field_plants", R"(
void vertex(inout vec3 world, inout vec3 normal, vec3 local, vec4 numbers)
{
    vec2 aside = vec2(dot(i_row0.xz, a_normal.xz), dot(i_row2.xz, a_normal.xz)); // as turn_to_eye() says
    float wide = length(aside);
    vec2 foot = world.xz - a_normal.y * aside, away = foot - camera.xz;
    vec2 across = vec2(-away.y, away.x) / max(length(away), 0.01);
    world.xz = foot + a_normal.y * wide * normalize(across + 0.45 * aside / max(wide, 0.001) + 0.0001);
    normal = vec3(0.0, 1.0, 0.0); // lit like the ground below
    float gust = sin(seconds() * 1.1 + world.x * 0.19 + world.z * 0.13) + 0.4 * sin(seconds() * 2.7 + world.x * 1.3 - world.z * 0.9);
    world.xz += vec2(0.8, 0.6) * gust * local.y * (0.03 + 0.16 * weather_wind());
    world.y -= 0.42 * smoothstep(0.15, 0.6, weather_snow());
})",
    FIELD_TEXT.c_str()};

void add_card(
    Surface& plants, FieldCard card, Vector2 middle, double turn, float width, float height, bool lies, float lean)
{
    constexpr float EDGE = 1.0f / 1024;
    const Vector2 half = Vector2{std::cos(turn), std::sin(turn)} * (width / 2);
    const float low_end = lies ? 0.025f : -0.03f;
    const Vector3 foot = lifted(middle, low_end), aside{float(half.x), 0, float(half.y)},
                  back = Vector3{-aside.z, 0, aside.x} * (2 / width),
                  up = lies ? back * height : UP * height + back * lean;
    const int number = static_cast<int>(card);
    const float left = float(number % COLUMNS) / COLUMNS + EDGE, right = left + 1.0f / COLUMNS - 2 * EDGE;
    const float top = float(number / COLUMNS) / FIELD_ROWS + EDGE, bottom = top + 1.0f / FIELD_ROWS - 2 * EDGE;
    const auto first = static_cast<std::uint32_t>(plants.places.size());
    plants.places.insert(plants.places.end(), {foot - aside, foot - aside + up, foot + aside + up, foot + aside});
    plants.texture_places.insert(
        plants.texture_places.end(), {{left, bottom}, {left, top}, {right, top}, {right, bottom}});
    const Color low = lies ? WHITE : card <= DRY_STALKS ? Color{0.84, 0.84, 0.84} : Color{0.62, 0.62, 0.62};
    plants.colors.insert(plants.colors.end(), {low, WHITE, WHITE, low});
    for (const std::uint32_t corner : {0, 1, 2, 0, 2, 3})
        plants.indices.push_back(first + corner);
}

// For that their normals hold half of a card's width, and on which side of its middle a corner is.
void turn_to_eye(Surface& plants)
{
    for (std::size_t i = 0; i < plants.places.size(); ++i) {
        const std::size_t first = i / 4 * 4;
        const Vector3 half = (plants.places[first + 3] - plants.places[first]) * 0.5f;
        plants.normals.push_back({half.x, i % 4 < 2 ? -1.0f : 1.0f, half.z});
    }
}

Shared<Material> field_leaves()
{
    auto leaves = share<Material>();
    leaves->name = "Feld";
    leaves->picture = Texture::load("textures/feld.png");
    if (leaves->picture)
        leaves->picture->is_cut_out = true;
    leaves->blend = Material::CUT_OUT;
    leaves->sides = Material::BOTH;
    leaves->is_leaf = true;
    leaves->roughness = 1;
    leaves->hook = &FIELD;
    leaves->switches = "LOW";
    return leaves;
}

Shared<Material> field_grass(const Rect& land)
{
    Shared<Material> grass = field_leaves();
    grass->switches = "LOW MEADOW";
    grass->set("land", Texture::load("textures/osm_ground_area.jpg"));
    grass->set("land_area", float(land.x), float(land.y), float(land.width), float(land.height));
    return grass;
}

struct BedFlowers {
    Shared<Material> material;
};

const Shared<Material>& bed_flowers(const Node& anything)
{
    Shared<Material>& flowers = anything.tree().keep<BedFlowers>().material;
    if (!flowers) {
        flowers = field_leaves();
        flowers->name = "Beet";
        flowers->switches = "BED";
        flowers->hook = &OPEN_AIR;
    }
    return flowers;
}

int plant_date(Node& anything)
{
    constexpr int IN_SNOW = 115, WITHOUT_CALENDAR = 715;
    GameWorld& world = world_of(anything);
    const DayCycle* day = world.part<DayCycle>();
    const LeafFall* seasons = world.part<LeafFall>();
    const double now = day ? server_calendar(*day) : 0;
    if (seasons && seasons->is_bare() && !(day && LeafFall::is_winter(now)))
        return IN_SNOW;
    const Moment today = utc_moment(now);
    return day ? today.month * 100 + today.day : WITHOUT_CALENDAR;
}
