#include "game/maps/city/facade_materials.h"

#include "game/maps/city/town_roofs.h"
#include "models/texture.h"
#include "scene/tree.h"

#include <string>

// What walls and the ground before them know: how many windows there are, and behind which somebody is up.
constexpr std::string_view WINDOWS = R"(
in vec4 v_wall;
in vec4 v_house;
uniform vec4 styles[24];

float chance(vec3 p)
{
    p = fract(p * vec3(0.1031, 0.1030, 0.0973));
    p += dot(p, p.yzx + 33.33);
    return fract((p.x + p.y) * p.z);
}

float columns_of(vec4 openings, float wide) // a whole number on each wall
{
    float columns = floor((wide - 0.7) / openings.x);
    return columns < 1.0 && wide > openings.y + 1.3 ? 1.0 : columns;
}

float window_number(float column, float storey, float house) { return chance(vec3(column, storey, mod(house, 977.0))); }

vec3 lamp_behind(float own, bool is_shop)
{
    vec3 color = mix(vec3(1.0, 0.42, 0.12), vec3(1.0, 0.58, 0.25), fract(own * 57.0));
    float is_lit = clamp(20.0 * ((is_shop ? 0.65 : 0.55) * lit_windows() - own), 0.0, 1.0); // one after the other
    return color * (is_lit * (0.6 + 0.8 * fract(own * 13.0)));
}

bool has_lamp(float door, vec4 openings, bool is_shop, float seed)
{
    return door > 0.0 && openings.y > 0.0 && !is_shop && fract(seed * 41.0) < 0.8;
}
)";

const std::string FACADE_TEXT = std::string(WINDOWS) + R"(
uniform sampler2D ivy;

void surface(inout Surface s)
{
    int k = int(v_house.x + 0.5) * 3;
    vec4 openings = styles[k], more = styles[k + 1];
    float wide = v_wall.x, eaves = v_wall.y, door = v_wall.z;
    float number = floor(v_wall.w * 10007.0 + 0.5), seed = number / 10007.0; // exactly the same on the whole wall
    float u = v_texture.x, h = v_texture.y;
    float pixel = max(fwidth(u), fwidth(h)), detail = 1.0 - smoothstep(0.15, 0.5, pixel);
    vec4 rough_noise = noise(vec2(u + seed * 91.0, h) * 0.13);
    // Rain has washed dust down from the eaves and the ledges: narrow, long streaks.
    float washed = noise(vec2(u * 0.17 + seed * 17.0, h * 0.02)).z;

    // The wall itself
    vec3 wall = s.albedo, even = s.normal;
    if (v_house.y > 0.5) { // brick in running bond
        float row = floor(h / 0.078), x = u / 0.25 + 0.5 * mod(row, 2.0);
        float own = chance(vec3(floor(x), row, 3.0));
        bool joint = fract(h / 0.078) < 0.13 || fract(x) < 0.045;
        vec3 stone = wall * (0.72 + 0.42 * own) * vec3(1.0, 0.97 + 0.06 * own, 0.95 + 0.1 * own);
        float thin = max(fwidth(h), 0.3 * fwidth(u)); // a course is a third of a brick's length
        wall = mix(wall * 0.97, joint ? wall * 0.7 + vec3(0.10, 0.095, 0.085) : stone, 1.0 - smoothstep(0.008, 0.032, thin));
    } else { // rubbed with a float: never quite even
        float close = 1.0 - smoothstep(0.01, 0.05, pixel);
        vec4 lumps = noise(vec2(u, h) * 0.7);
        wall *= 0.77 * (0.78 + 0.30 * rough_noise.x + 0.14 * lumps.y);
        s.normal = normalize(s.normal + ((lumps.x - 0.5) * cross(vec3(0.0, 1.0, 0.0), s.normal) + vec3(0.0, lumps.z - 0.5, 0.0)) * 0.09 * close);
    }
    if (h < openings.w && v_house.y < 0.5)
        wall = to_linear(styles[k + 2].rgb) * 0.78 * (0.95 + 0.08 * rough_noise.x);
    else if (more.x > 0.0) { // boards; their grooves run together before they are thinner than a pixel
        float thin = pixel / more.x, groove = 1.0 - smoothstep(0.1 - 0.5 * thin, 0.1 + 0.5 * thin + 0.001, fract(u / more.x));
        wall *= 1.0 - 0.26 * mix(groove, 0.1, smoothstep(0.25, 0.6, thin));
    }
    float plinth = v_house.y < 0.5 && openings.y > 0.0 && fract(seed * 19.0) < 0.45 ? 0.66 : 0.3; // against splashing rain: clinker or mortar
    vec3 clinker = vec3(0.17, 0.062, 0.042) * (0.75 + 0.5 * chance(vec3(floor(u / 0.25 + 0.5 * mod(floor(h / 0.078), 2.0)), floor(h / 0.078), 5.0)));
    wall = mix(plinth > 0.5 ? clinker : vec3(0.21, 0.205, 0.195), wall * mix(0.8, 1.0, smoothstep(0.3, 0.9, h)), smoothstep(plinth - 0.02, plinth + 0.02, h));
    if (v_house.w < 0.5)
        wall *= mix(0.72, 1.0, smoothstep(0.0, 0.35, eaves - h)); // below the overhang
    wall *= mix(0.86, 1.0, smoothstep(0.2, 1.4, h));
    wall *= 1.0 - vec3(0.28, 0.29, 0.32) * smoothstep(0.50, 0.90, washed) * (1.0 - v_house.w) * (1.0 - smoothstep(0.5, 3.5, eaves - h)); // not in the midst of a gable
    float soaked = smoothstep(0.3, 1.1, 0.3 * rough_noise.z + 0.5 * washed + max(0.9 - 0.6 * h, 0.0));
    wall *= 1.0 - weather_wet() * (0.16 + vec3(0.30, 0.28, 0.25) * soaked); // rain creeps up from the ground and down the streaks
    if (openings.y <= 0.0 && v_house.y < 0.5) // of slabs, three metres wide
        wall *= 1.0 - 0.45 * (1.0 - smoothstep(0.012, 0.012 + pixel, abs(fract(u / 3.0) - 0.5) * 3.0)) * detail;
    bool is_shed = openings.y <= 0.0 && eaves < 4.0;
    if ((eaves > 90.0 || is_shed) && fract(seed * 37.0) < (is_shed ? 0.7 : 0.45) && v_house.y < 0.5) { // boards against the west wind
        float thin = pixel / 0.16, joint = 1.0 - smoothstep(0.1 - 0.5 * thin, 0.1 + 0.5 * thin + 0.001, fract(u / 0.16));
        vec3 paint = seed < 0.3 ? vec3(0.055, 0.10, 0.075) : seed < 0.5 ? vec3(0.17, 0.085, 0.045) : seed < 0.75 ? vec3(0.10, 0.12, 0.14) : vec3(0.20, 0.055, 0.035);
        wall = paint * (0.8 + 0.4 * rough_noise.y) * (1.0 - 0.45 * mix(joint, 0.1, smoothstep(0.25, 0.6, thin)));
    }
    s.albedo = wall;
    s.rough = 0.9;

    // Ivy climbs from a corner of two walls in five, round the windows.
    float side = fract(floor(wide * 20.0 + 0.5) * 0.3719 + seed * 57.0), from_corner = side < 0.2 ? u : wide - u;
    if (side < 0.4 && eaves > 4.5 && eaves < 90.0 && v_house.z < 0.5) {
        vec4 leaves = noise(vec2(u, h) * 0.9);
        float high = (eaves + 0.6) * (0.45 + fract(side * 31.0)) * (1.0 - from_corner / (wide * (0.35 + 0.6 * fract(side * 17.0))));
        float grown = high - h + 3.0 * (rough_noise.x - 0.5) + 1.6 * (leaves.x - 0.5);
        float cover = smoothstep(-0.04 - pixel, 0.04 + pixel, grown);
        // The closed wall of leaves in the picture of all leaves.
        vec2 part = (vec2(2.01, 3.01) + 0.98 * fract(vec2(u, -h) / 1.1)) / 4.0;
        vec3 leaf = textureLod(ivy, part, clamp(log2(pixel * 233.0), 0.0, 5.0)).rgb;
        leaf *= leaf * (0.45 + 0.9 * leaves.w);
        s.albedo = mix(s.albedo * mix(1.0, 0.7, smoothstep(-0.5, 0.0, grown)), leaf, cover);
        s.normal = normalize(s.normal + cover * ((leaves.z - 0.5) * cross(vec3(0.0, 1.0, 0.0), s.normal) + vec3(0.0, leaves.w - 0.3, 0.0)) * 0.6);
    }

    // Windows, in rows that fit below the eaves
    const float FLOOR = 2.8, SILL = 0.9;
    float columns = columns_of(openings, wide);
    float pitch = wide / max(columns, 1.0), column = floor(u / pitch), x = u - (column + 0.5) * pitch;
    float storey = floor(h / FLOOR), f = h - storey * FLOOR;
    bool is_shop = v_house.z > 0.5 && storey < 0.5;
    vec2 size = is_shop ? vec2(pitch - 0.55, 2.05) : openings.yz;
    float sill = is_shop ? 0.42 : SILL;
    bool fits = openings.y > 0.0 && columns > 0.5 && storey * FLOOR + sill + size.y + 0.09 < eaves && h > 0.0;
    if (storey < 0.5 && abs((column + 0.5) * pitch - door) < size.x * 0.5 + 0.72)
        fits = false;
    vec2 from_edge = size * 0.5 - abs(vec2(x, f - sill - size.y * 0.5));
    float inside = min(from_edge.x, from_edge.y);
    float own = window_number(column, storey, number), other = fract(own * 57.0);

    if (more.y > 0.5 && h > openings.w + 0.5 && f > 0.05 && f < 0.85) { // balconies
        s.albedo = vec3(0.62, 0.62, 0.60) * (f < 0.12 ? 0.6 : 1.0);
        s.rough = 0.7;
    } else if (fits && inside > 0.0) {
        s.normal = even;
        bool frame = inside < 0.065 || (size.x > 0.95 && !is_shop && abs(x) < 0.035) || (is_shop && abs(f - 2.0) < 0.03);
        vec3 glass = vec3(0.018, 0.022, 0.028);
        float curtain = other > 0.45 && !is_shop ? smoothstep(0.05, 0.0, f - sill - size.y * (0.35 + 0.3 * other)) : 0.0;
        if (!is_shop) { // a pair of long ones, drawn as far as somebody left them
            float aside = abs(x) / (0.5 * size.x), drawn = 0.98 - 0.5 * fract(own * 29.0);
            float folds = 0.8 + 0.2 * sin(x * 70.0) * detail;
            curtain = max(curtain, smoothstep(drawn - 0.06, drawn, aside) * folds);
        }
        glass = mix(glass, mix(vec3(0.27, 0.265, 0.25), vec3(0.25, 0.17, 0.09), step(0.6, fract(seed * 43.0))), 0.8 * curtain);
        vec3 goods = vec3(1.0);
        if (is_shop) { // what stands on boards behind the pane: books, bottles, hats; each shop has its own
            float trade = fract(seed * 613.0), size_of_all = fract(seed * 2311.0);
            float apart = trade < 0.4 ? 0.32 : trade < 0.75 ? 0.5 : 0.75, each = mix(0.07, 0.42, size_of_all * size_of_all) * (0.7 + apart);
            float board = (f - 0.55) / apart, row = floor(board), up = fract(board), at = x / each + 7.0 * row;
            float one = chance(vec3(floor(at), row, number)), two = fract(one * 91.0), three = fract(one * 37.0);
            bool has_board = row >= 0.0 && (row + 1.0) * apart < 1.55;
            float narrow = fract(seed * 331.0) > 0.55 && up > 0.3 + 0.2 * two ? 0.45 : 1.0; // necks, handles, crowns
            bool stands = has_board && one > 0.14 && up > 0.04 / apart * 0.75 && up < 0.42 + 0.45 * two
                && abs(fract(at) - 0.5) < (0.26 + 0.2 * three) * narrow;
            vec3 paint = 0.5 + 0.5 * cos(6.283 * (fract(seed * 97.0) + vec3(0.0, 0.33, 0.67)));
            vec3 thing = mix(mix(vec3(0.40, 0.30, 0.20), paint, 0.5), three > 0.5 ? vec3(0.62, 0.55, 0.42) : paint.brg * 0.5, two);
            vec3 room = vec3(0.085, 0.075, 0.06) * (0.7 + 0.3 * smoothstep(0.4, 2.4, f));
            vec3 seen = has_board && up <= 0.03 / apart ? vec3(0.16, 0.11, 0.07) : stands ? thing * (0.30 + 0.12 * up) : room;
            glass = mix(room * 1.2, seen, detail);
            goods = mix(vec3(0.8), seen / 0.12, 0.75 * detail);
        }
        float shade = smoothstep(0.0, 0.22, size.y - (f - sill)) * 0.5 + 0.5; // of the lintel
        vec3 bright = v_house.y > 0.5 || seed > 0.3 ? vec3(0.62, 0.62, 0.60) : vec3(0.22, 0.13, 0.08);
        if (frame && detail > 0.0) {
            s.albedo = mix(glass, (is_shop ? vec3(0.05, 0.07, 0.06) : bright) * shade, detail);
            s.rough = 0.5;
        } else {
            s.albedo = glass * shade;
            s.rough = 0.08;
            s.spec = 2.2; // two panes
            s.normal = normalize(s.normal + vec3(other - 0.5, 0.6 * fract(own * 19.0) - 0.2, 0.5 - other) * 0.12); // no two hang alike
            s.emission += lamp_behind(own, is_shop) * goods * (0.5 + 0.5 * shade) * (1.0 - 0.35 * curtain) * 0.75;
        }
    } else if (fits && abs(x) < size.x * 0.5 + 0.09 && f > sill - 0.075 && f <= sill && !is_shop)
        s.albedo = mix(s.albedo, vec3(0.50, 0.49, 0.47), detail); // window ledge
    else if (fits && !is_shop && seed > 0.62 && seed < 0.80 && v_house.y < 0.5 && more.y < 0.5 && openings.x < 4.0
        && from_edge.y > 0.0 && from_edge.x > -0.48 && from_edge.x < -0.04) { // shutters
        vec3 paint = seed > 0.74 ? vec3(0.035, 0.08, 0.055) : seed > 0.68 ? vec3(0.05, 0.075, 0.12) : vec3(0.14, 0.045, 0.03);
        s.albedo = mix(s.albedo, paint * (fract(f / 0.09) < 0.25 ? 0.6 : 1.0), detail);
        s.rough = 0.6;
    } else if (fits && !is_shop && inside > -0.12 && f > sill && v_house.y < 0.5 && fract(seed * 23.0) < 0.5) // a painted frame
        s.albedo = mix(s.albedo, (fract(seed * 71.0) < 0.5 ? vec3(0.60, 0.59, 0.56) : vec3(0.30, 0.115, 0.075)) * (0.9 + 0.2 * rough_noise.x), detail);
    else if (fits && !is_shop && f < sill && abs(x) < size.x * 0.5 + 0.14) { // drips from both ends of the ledge
        float run = 0.25 + 0.5 * fract(own * 31.0 + 0.37 * step(0.0, x)), aside = abs(abs(x) - size.x * 0.5 - 0.06) / 0.08;
        s.albedo *= 1.0 - 0.2 * smoothstep(1.0, 0.0, aside) * smoothstep(run, 0.0, sill - f) * detail;
    } else if (is_shop && columns > 0.5 && h > 2.5 && h < 2.78)
        s.albedo = mix(vec3(0.30, 0.05, 0.04), vec3(0.04, 0.10, 0.14), step(0.5, fract(seed * 7.0))); // board above the shop

#if DETAIL > 0
    float box = f - sill + 0.24; // geraniums before the windows of some houses; in winter fir twigs
    if (fits && !is_shop && fract(seed * 29.0) < 0.4 && fract(own * 77.0) < 0.75 && more.y < 0.5 && box > 0.0 && abs(x) < size.x * 0.5 + 0.02) {
        vec4 bunch = noise(vec2(u, h) * 1.1);
        float high = 0.24 + 0.22 * bunch.y;
        vec3 petals = fract(seed * 83.0) < 0.6 ? vec3(0.52, 0.035, 0.04) : vec3(0.60, 0.20, 0.30);
        vec3 leaves = mix(vec3(0.03, 0.07, 0.02), vec3(0.09, 0.16, 0.04), bunch.w);
        vec3 plants = mix(leaves, petals, smoothstep(0.50, 0.58, bunch.y) * step(weather_snow(), 0.01));
        if (box < high) {
            s.albedo = mix(s.albedo, box < 0.17 ? vec3(0.12, 0.055, 0.03) * (0.7 + box) : plants, mix(0.6, 1.0, detail));
            s.emission = vec3(0.0);
            s.rough = 0.9;
        }
    }
#endif

    if (has_lamp(door, openings, v_house.z > 0.5, seed)) { // what the lamp above the door shows of the wall
        vec2 off = vec2(u - door, h - 2.3);
        s.emission += s.albedo * vec3(1.0, 0.62, 0.30) * (night() * 2.4 / (1.0 + 2.2 * dot(off, off)));
    }

    float across = (u - 0.17) / 0.05; // the downpipe, with a clip each two metres
    if (abs(across) < 1.0 && v_house.w < 0.5 && wide > 4.0 && eaves > 2.9 && h > 0.1) {
        bool clip = abs(fract(h * 0.5) - 0.5) < 0.012;
        s.albedo = mix(s.albedo, vec3(0.20, 0.21, 0.215) * (clip ? 0.6 : 1.0), detail);
        s.normal = normalize(s.normal + cross(vec3(0.0, 1.0, 0.0), s.normal) * across * 0.8);
        s.rough = 0.45;
    }
})";

constexpr const char* FACADE_CORNERS = R"(
out vec4 v_wall;
out vec4 v_house;
void vertex(inout vec3 world, inout vec3 normal, vec3 local, vec4 numbers)
{
    v_wall = a_extra0;
    v_house = a_extra1;
#ifdef BY_NIGHT
    if (night() < 0.01)
        world = vec3(0.0);
#endif
})";

const SurfaceHook FACADE{"facade", FACADE_CORNERS, FACADE_TEXT.c_str()};

// Hundreds of windows would be too many lamps: what they light is drawn onto the ground.
const std::string FACADE_LIGHT_TEXT = std::string(WINDOWS) + R"(
void surface(inout Surface s)
{
    vec4 openings = styles[int(v_house.x + 0.5) * 3];
    float wide = v_wall.x, number = floor(v_wall.w * 10007.0 + 0.5), u = v_texture.x, away = v_texture.y;
    bool is_shop = v_house.z > 0.5;
    float columns = columns_of(openings, wide), pitch = wide / max(columns, 1.0), column = floor(u / pitch);
    float aside = abs(u - (column + 0.5) * pitch), half_size = is_shop ? 0.5 * pitch : 0.5 * openings.y;
    float own = window_number(column, 0.0, number);
    bool is_there = columns > 0.5 && abs((column + 0.5) * pitch - v_wall.z) > half_size + 0.72;
    float spread = 0.3 + 0.4 * away, beam = (1.0 - smoothstep(-spread, spread, aside - half_size)) * (is_shop ? 1.0 : smoothstep(0.0, 1.2, away));
    vec3 light = lamp_behind(own, is_shop) * (float(is_there) * beam * (is_shop ? 3.0 : 4.5));
    vec2 off = vec2(u - v_wall.z, away);
    if (has_lamp(v_wall.z, openings, is_shop, number / 10007.0))
        light += vec3(1.0, 0.62, 0.30) * (night() * 5.0 / (1.0 + 0.7 * dot(off, off)));
    float fall = max(1.0 - away / 6.0, 0.0);
    float ground = mix(0.05 + 0.10 * noise(v_place.xz * 0.31).w, 0.45, weather_snow());
    s.albedo = vec3(0.0);
    s.emission = light * (fall * fall * ground);
})";
const SurfaceHook FACADE_LIGHT{"facade_light", FACADE_CORNERS, FACADE_LIGHT_TEXT.c_str()};

static const SurfaceHook ROOF{"roof", "", R"(
void surface(inout Surface s)
{
    float dark = noise(v_place.xz * 0.05).x;
    s.albedo *= 0.72 + 0.22 * dark;
    s.albedo *= 1.0 - 0.4 * weather_wet();
    float patches = noise(v_place.xz * 0.08).x * 0.7 + noise(v_place.xz * 0.29).z * 0.3, flatness = smoothstep(0.45, 0.65, s.normal.y);
    float cover = smoothstep(patches * 0.5, patches * 0.5 + 0.35, weather_snow() * 1.2) * flatness;
    s.rough = mix(0.85, 0.4, weather_wet());
    lay_snow(s, cover);
})"};

namespace {

struct FacadeMaterials {
    Shared<Material> walls, lights, roofs;
};

} // namespace

Shared<Material> facade_material(const Node& node)
{
    Shared<Material>& material = node.tree().keep<FacadeMaterials>().walls;
    if (!material) {
        material = share<Material>();
        material->name = "Fassade";
        material->hook = &FACADE;
        std::vector<float> numbers;
        for (const FacadeStyle& style : all_facade_styles())
            numbers.insert(numbers.end(),
                {float(style.spacing), float(style.window.x), float(style.window.y), float(style.base_height),
                    float(style.boards), style.has_bands ? 1.0f : 0.0f, 0, 0, style.base.r, style.base.g, style.base.b,
                    1});
        material->set("styles", std::move(numbers));
        material->set("ivy", Texture::load("textures/laub.png"));
    }
    return material;
}

Shared<Material> facade_light_material(const Node& node)
{
    Shared<Material>& material = node.tree().keep<FacadeMaterials>().lights;
    if (!material) {
        material = share<Material>(*facade_material(node));
        material->name = "Licht aus Fenstern";
        material->hook = &FACADE_LIGHT;
        material->switches = "BY_NIGHT";
        material->blend = Material::ADD;
        material->is_unshaded = true;
        material->receives_shadows = false;
    }
    return material;
}

Shared<Material> roof_material(const Node& node)
{
    Shared<Material>& material = node.tree().keep<FacadeMaterials>().roofs;
    if (!material) {
        material = share<Material>();
        material->name = "Dach";
        material->picture = Texture::load("textures/dachpfannen.jpg");
        material->normal_map = Texture::load("textures/dachziegel_n.jpg");
        material->picture_scale = {0.5, 0.5};
        material->hook = &ROOF;
    }
    return material;
}
