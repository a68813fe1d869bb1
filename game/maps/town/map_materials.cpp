#include "game/maps/town/map_materials.h"

#include "game/core/environment/street_lamps.h"
#include "models/texture.h"
#include "scene/tree.h"

#include <map>
#include <string>

// Small things that lie about, six to a metre: how much of this pixel the nearest one covers, how far its middle is,
// and two numbers of its own, from 0 to 1.
constexpr std::string_view STREWN = R"(
vec4 strewn(vec2 p, float size, float pixel)
{
    vec2 bed = floor(p * 6.0), own = fract(sin(vec2(dot(bed, vec2(127.1, 311.7)), dot(bed, vec2(269.5, 183.3)))) * 43758.5453);
    vec2 off = (fract(p * 6.0) - 0.2 - 0.6 * own) / 6.0, along = normalize(own - 0.499); // each lies its own way
    float away = length(vec2(0.75 * dot(off, along), 1.4 * (off.x * along.y - off.y * along.x)));
    return vec4(clamp((size + 0.3 * pixel - away) / (0.5 * pixel), 0.0, 1.0) * min(2.0 * size / pixel, 1.0), away, fract(own.x * 91.0 + own.y * 37.0), own.y);
}
)";

const SurfaceHook GROUND_WEATHER{"ground_weather", "", R"(
void surface(inout Surface s)
{
    s.albedo *= 1.0 - 0.4 * weather_wet();
    s.rough = mix(s.rough, 0.35, weather_wet());
    if (weather_snow() <= 0.0)
        return;
    vec2 p = v_place.xz;
    float patches = 0.65 * noise(p * 0.0625).z + 0.35 * noise(p * 0.0719).y; // of two metres, and of a step
    float cover = smoothstep(0.8 * patches, 0.8 * patches + 0.2, weather_snow());
    lay_snow(s, 0.9 * cover);
    s.normal = normalize(mix(s.normal, vec3(0.0, 1.0, 0.0), cover));
})"};

// Beyond the map: fields of all kinds, side by side.
const SurfaceHook FAR_LAND{"far_land", "", R"(
void surface(inout Surface s)
{
    vec2 p = vec2(0.9 * v_place.x + 0.44 * v_place.z, 0.9 * v_place.z - 0.44 * v_place.x) / vec2(190.0, 130.0);
    p.y += 0.37 * floor(p.x);
    vec2 field = fract(sin(floor(p) * mat2(12.9, 78.2, 39.3, 11.1)) * 4375.85);
    s.albedo *= mix(mix(vec3(0.8, 1.05, 0.75), vec3(1.5, 1.25, 1.15), step(0.55, field.x)), vec3(0.95, 0.75, 0.8), step(0.8, field.y));
    s.albedo *= 1.0 - 0.4 * weather_wet();
    if (weather_snow() > 0.0)
        lay_snow(s, 0.9 * weather_snow());
})"};

const SurfaceHook OPEN_AIR{"open_air", "", R"(
uniform vec4 dry; // height up to which it has a roof of its own

void surface(inout Surface s)
{
#ifndef DEPTH_ONLY
#if defined(ROUND) && DETAIL > 0 // bark is coarse from near, and green on the weather side
    if (dot(v_away, v_away) < 300.0) {
        vec3 p = v_place, side = abs(s.normal);
        float across = side.x > side.z ? p.z : p.x;
        vec4 plates = noise(vec2(2.1 * across, 0.33 * p.y)), grain = noise(vec2(6.7 * across, 1.3 * p.y));
        s.albedo *= 0.58 + 0.5 * plates.y + 0.42 * grain.x;
        float moss = smoothstep(0.5, 0.85, plates.z + 0.3 * grain.y - 0.28 * s.normal.z - 0.12 * p.y);
        s.albedo = mix(s.albedo, vec3(0.075, 0.095, 0.04) * (0.5 + grain.x), 0.6 * moss);
    }
#endif
    if (weather_wet() + weather_snow() <= 0.0 || v_place.y < dry.x)
        return;
    s.albedo *= 1.0 - weather_wet() * (0.12 + 0.28 * max(s.normal.y, 0.0));
#ifndef LEAF // a crown is no smooth ball
    s.rough = mix(s.rough, min(s.rough, 0.5), weather_wet());
#endif
    if (weather_snow() <= 0.0)
        return;
#ifdef LEAF // spots as small as leaves, that change upwards, too: else they would be streaks
    vec2 one = v_place.xz + v_place.y * vec2(0.7, -0.5), other = vec2(v_place.x - v_place.z, 1.3 * v_place.y + 0.4 * v_place.z);
    vec4 patches = noise(0.8 * one), drifts = noise(0.7 * other);
    float spots = 1.1 * (patches.w + drifts.w) - 0.6;
    float rime = s.albedo.r > s.albedo.g ? 0.2 : 0.0; // on bare twigs, which would be grainy
    float open = mix(rime, 1.0, smoothstep(0.1, 0.9, s.normal.y + spots - 0.5));
#ifdef BED // stalks look out of it
    open *= 0.15 + 0.85 * smoothstep(0.35, 0.75, spots);
#endif
    vec3 way = v_place - camera.xyz; // none on boughs that one stands below
    open *= 1.0 - 0.85 * smoothstep(0.0, 1.0, way.y) * (1.0 - smoothstep(4.0, 9.0, length(way)));
#else
    vec4 patches = noise(v_place.xz * 0.17), drifts = noise(v_place.xz * 0.11);
    float open = smoothstep(0.45, 0.65, s.normal.y);
#endif
    lay_snow(s, open * smoothstep(patches.x * 0.5, patches.x * 0.5 + 0.35, weather_snow() * 1.2), drifts);
#endif
})"};

// Crowns lean with the gusts that run over the land, and their twigs tremble. Shadows stay: they aren't drawn anew in
// each picture.
const SurfaceHook TREE_WIND{"tree_wind", R"(
void vertex(inout vec3 world, inout vec3 normal, vec3 local, vec4 numbers)
{
#ifndef DEPTH_ONLY
    float wind = 0.12 + weather_wind(), t = seconds(), way = dot(world.xz, vec2(0.031, 0.023));
    float gust = 0.6 + 0.5 * sin(0.9 * t - way) + 0.35 * sin(2.1 * t - 2.7 * way);
    float height = max(local.y - 0.4, 0.0), bend = wind * 0.0032 * height * height / (1.0 + 0.035 * height);
    world.xz += vec2(0.8, 0.6) * bend * gust;
    world += wind * 0.035 * min(height, 2.5) * sin(t * vec3(5.3, 7.1, 6.1) + dot(local, vec3(2.1, 1.3, 2.9)) + way * 40.0) * length(local.xz) * 0.4;
#endif
})",
    OPEN_AIR.surface};

// Of wind turbines and mills, whose blades are what lies before the tower. All face the same way, towards the wind.
const SurfaceHook ROTOR{"rotor", R"(
uniform vec4 hub; // metres above the ground
void vertex(inout vec3 world, inout vec3 normal, vec3 local, vec4 numbers)
{
    if (local.z > -2.5)
        return;
    vec2 foot = world.xz - local.xz, arm = local.xy - vec2(0.0, hub.x);
    float angle = 0.7 * seconds() + 0.37 * (foot.x + foot.y), c = cos(angle), s = sin(angle);
    mat2 turn = mat2(c, s, -s, c);
    world.xy += turn * arm - arm;
    normal.xy = turn * normal.xy;
})",
    OPEN_AIR.surface};

// Somebody is at home, and has lit a lamp. Dark glass lets less of it out.
const SurfaceHook LIT_WINDOW{"lit_window", "", R"(
void surface(inout Surface s)
{
    s.emission = vec3(0.95, 0.42, 0.09) * (4.6 * v_color.r * night());
})"};

// Nobody has built it while no snow lies.
const SurfaceHook OF_SNOW{"of_snow", R"(
void vertex(inout vec3 world, inout vec3 normal, vec3 local, vec4 numbers)
{
    world.y -= 2.2 * (1.0 - smoothstep(0.3, 0.6, weather_snow()));
})",
    OPEN_AIR.surface};

// Taken in before it gets wet, and when the lamps go on.
const SurfaceHook WASHING{"washing", R"(
uniform vec4 put_away; // 1 in winter, for what one needs in the sun
void vertex(inout vec3 world, inout vec3 normal, vec3 local, vec4 numbers)
{
    if (max(weather_wet(), weather_snow()) > 0.1 || night() > 0.3 || put_away.x > 0.5)
        world.y -= 3.0;
})",
    OPEN_AIR.surface};

const SurfaceHook UNDER_ROOF{"under_roof", "", R"(
uniform vec4 open; // share of the sky; what lamps throw back into every corner
void surface(inout Surface s)
{
    s.sky = open.x;
    s.emission += s.albedo * open.yzw;
})"};

namespace {

// The ground's picture is coarse from near: grass gets blades and daisies, soil and stone their grain.
const std::string GROWN = std::string(GRASS_TONE) + std::string(STREWN) + R"(
uniform sampler2D blades, litter;
uniform vec4 flowers; // 0 in winter, when the grass is dull; share of the leaves that lie on it; 1 while crocuses flower

float green_of(vec3 ground) { return clamp(5.0 - 5.0 * max(ground.r, ground.b) / ground.g, 0.0, 1.0); }

vec3 grown(vec3 ground)
{
    vec2 p = v_place.xz;
    float pixel = fwidth(p.x) + fwidth(p.y), green = green_of(ground);
    float below_tree = 1.0 - smoothstep(0.085, 0.12, ground.g); // the picture is darker there
    // A level sharper than the slant of the ground asks for: else grass is a carpet from five steps on. From there on
    // one sees the same blades larger, as tufts.
    vec4 wide = texture(t_noise, p * 0.043, -1.5);
    vec3 lawn = texture(blades, p * 0.71, -1.0).rgb * 2.0;
    vec3 tufts = texture(blades, vec2(0.8 * p.x - 0.6 * p.y, 0.6 * p.x + 0.8 * p.y) * 0.13, -1.5).rgb * 2.0;
    vec3 leaves = texture(litter, p * (green > 0.5 ? 0.83 : 0.71), -1.0).rgb; // single ones on a lawn
    float crumbs = clamp(tufts.g - 0.65, 0.0, 1.0);
    float edge = 0.3 * crumbs + 0.2 * wide.y; // grass thins out in tufts
    // Weeds grow on open soil, which is yellow in the picture, as sand and gravel aren't.
    float weeds = step(ground.b, 0.56 * ground.g) * step(ground.r, 1.5 * ground.g) * smoothstep(0.42, 0.55, 0.6 * wide.w + 0.4 * crumbs);
    green = max(smoothstep(edge, edge + 0.5, green), weeds);
    ground = mix(ground, vec3(0.085, 0.125, 0.05), weeds * (1.0 - green_of(ground)));
    vec3 grass = mix(lawn, vec3(lawn.g), 0.4) * lawn.g * mix(vec3(1.0), tufts, 0.6) * vec3(0.75, 0.65, 0.98);
    // Fields are ploughed. A path has less red in it, a running track more.
    float earth = clamp((ground.r - 1.25 * ground.g) * 40.0, 0.0, 1.0) * step(ground.r, 2.2 * ground.g);
    float furrow = 0.5 + 0.5 * sin(dot(p, vec2(7.3, 4.1)) + 1.5 * crumbs);
    float grain = (0.55 + 0.3 * crumbs + 0.4 * lawn.g) * (1.0 - (0.1 + 0.35 * furrow) * earth * (1.0 - smoothstep(0.03, 0.4, pixel)));
    float near = 1.0 - smoothstep(0.01, 0.09, pixel);
    ground = mix(ground * (0.86 + 0.28 * wide.x) * mix(1.0, grain, max(near, earth)), grass_tone(ground, wide) * grass, green);
    // Woods are violet in the picture, which nothing else is. Their floor is leaves, and moss where it is wet.
    leaves *= leaves;
    float wood = smoothstep(0.60, 0.80, ground.b / ground.g) * (1.0 - smoothstep(0.07, 0.09, ground.g)) * step(0.7 * ground.g, ground.r);
    vec3 moss = vec3(0.42, 0.62, 0.13) * (0.05 + 0.45 * leaves.g + 0.09 * lawn.g);
    vec3 under_trees = mix((leaves + vec3(0.030, 0.020, 0.012)) * (0.55 + 0.5 * wide.x), moss, smoothstep(0.50, 0.66, 0.6 * wide.z + 0.4 * crumbs));
    // Between crops and below hedges lies earth; from afar one sees their leaves.
    float crops = clamp(1.0 - 45.0 * abs(ground.r - 1.06 * ground.g), 0.0, 1.0) * step(ground.b, 0.72 * ground.g) * (1.0 - green) * (1.0 - wood);
    crops *= 1.0 - smoothstep(11.0, 27.0, length(v_away));
    ground = mix(ground, vec3(0.078, 0.054, 0.035) * (0.55 + 0.9 * crumbs), crops);
    float lies = smoothstep(0.0, 0.07, leaves.r - mix(0.75, 0.13, flowers.y * (0.3 + 0.8 * wide.x + 0.4 * below_tree)));
    ground = mix(mix(ground, leaves * 1.15, lies * green * step(0.01, flowers.y)), under_trees, wood);
    float rape = clamp((min(ground.r, ground.g) - 2.6 * ground.b) * 14.0, 0.0, 1.0); // in flower, but not in winter
    ground *= mix(vec3(1.0), mix(vec3(1.06, 0.97, 1.0), vec3(0.5, 0.62, 1.1), rape), max(green, rape) * (1.0 - flowers.x));

#if DETAIL > 0 // flowers stand together, daisies in clover and dandelions elsewhere; from afar they are a gleam
    bool is_clover = wide.z > 0.53, is_spring = flowers.z > 0.0;
    float size = is_clover ? 0.018 : 0.024;
    vec4 flower = strewn(p, size, pixel);
    float many = is_spring ? 5.0 * (wide.w - 0.55) : is_clover ? 4.0 * (wide.z - 0.53) : 4.0 * (0.41 - wide.z);
    float blooms = green * max(flowers.x, flowers.z) * step(flower.z, min(many, 0.3));
    vec3 petal = is_spring ? mix(vec3(0.30, 0.12, 0.55), vec3(0.80, 0.72, 0.75), step(0.6, flower.w)) : is_clover ? vec3(0.72, 0.72, 0.70) : vec3(0.80, 0.60, 0.05);
    ground = mix(ground, flower.y < size * 0.4 ? vec3(0.75, 0.48, 0.05) : petal, blooms * flower.x);
#endif
    return ground;
}
)";

const std::string GROUND_PICTURE_TEXT = GROWN + R"(
void surface(inout Surface s)
{
    float green = green_of(s.albedo);
    s.albedo = grown(s.albedo) * (1.0 - 0.4 * weather_wet());
    s.rough = mix(s.rough, 0.35, weather_wet() * (1.0 - green)); // a smooth lawn would mirror, as if it stood under water
    if (weather_snow() > 0.0)
        lay_snow(s, 0.9 * weather_snow());
})";
const SurfaceHook GROUND_PICTURE{"ground_picture", "", GROUND_PICTURE_TEXT.c_str()};

// Wet earth at the water's edge, grass above, and where the bank ends the ground as it is there.
const std::string SHORE_TEXT = GROWN + R"(
uniform sampler2D land;
uniform vec4 land_area; // corner, size

void surface(inout Surface s)
{
    vec4 wide = noise(v_place.xz * 0.23);
    s.albedo *= (1.3 + 1.0 * wide.x) * mix(vec3(1.0), vec3(1.12, 0.98, 0.75), wide.z);
    vec3 ground = to_linear(texture(land, (v_place.xz - land_area.xy) / land_area.zw).rgb) * 0.477;
    s.albedo = mix(s.albedo, grown(ground), v_color.a) * (1.0 - 0.4 * weather_wet());
    if (weather_snow() > 0.0)
        lay_snow(s, 0.9 * weather_snow() * max(v_color.a, smoothstep(0.04, 0.12, v_place.y)));
})";
const SurfaceHook SHORE{"shore", "", SHORE_TEXT.c_str()};

const SurfaceHook WATER{"water", "", R"(
void surface(inout Surface s)
{
    vec2 p = v_place.xz, drift = vec2(0.021, 0.013) * seconds() * (0.6 + weather_wind());
    vec4 a = noise(p * 0.06 + drift), b = noise(p * 0.17 - drift * 1.7);
    float calm = 1.0 - smoothstep(0.02, 0.4, fwidth(p.x) + fwidth(p.y));
    s.normal = normalize(vec3((a.x - 0.5 + 0.6 * (b.z - 0.5)) * 0.16 * calm, 1.0, (a.z - 0.5 + 0.6 * (b.x - 0.5)) * 0.16 * calm));
    s.albedo *= 0.8 + 0.4 * a.x;
    s.rough = 0.27;
    s.spec = 1.0;
#ifdef SHALLOW // it freezes, and snow stays on the ice
    float ice = smoothstep(0.1, 0.5, weather_snow());
    s.normal = normalize(mix(s.normal, vec3(0.0, 1.0, 0.0), ice));
    s.spec *= 1.0 - ice;
    lay_snow(s, 0.9 * ice);
#endif
})"};

// What a lamp too small to be a real one shows of the ground: a disc below it, whose texture place is 0.5 in the
// middle.
const SurfaceHook LAMPLIGHT{"lamplight", R"(
void vertex(inout vec3 world, inout vec3 normal, vec3 local, vec4 numbers)
{
    if (night() < 0.01)
        world = vec3(0.0);
})",
    R"(
void surface(inout Surface s)
{
    vec2 off = 2.0 * v_texture - 1.0;
    float away = dot(off, off), fall = max(1.0 - away, 0.0);
    float ground = mix(0.05 + 0.10 * noise(v_place.xz * 0.31).w, 0.45, weather_snow());
    s.albedo = vec3(0.0);
    s.emission = vec3(1.0, 0.62, 0.30) * (night() * 2.6 * ground * fall * fall / (0.25 + 4.0 * away));
})"};

// The same below candles in the snow, which nobody lights while none lies.
const SurfaceHook SNOWLIGHT{"snowlight", R"(
void vertex(inout vec3 world, inout vec3 normal, vec3 local, vec4 numbers)
{
    if (min(night(), weather_snow() - 0.5) < 0.01)
        world = vec3(0.0);
})",
    LAMPLIGHT.surface};

// What lies on a street for a part of the year: flat pieces whose texture place runs from 0 to 1 on both sides.
// Leaves in autumn and petals in spring, as the wind sweeps them together.
const SurfaceHook SWEPT{"swept", R"(
uniform vec4 fallen;
void vertex(inout vec3 world, inout vec3 normal, vec3 local, vec4 numbers)
{
    if (fallen.x + fallen.y < 0.01 || weather_snow() > 0.4)
        world = vec3(0.0);
})",
    R"(
uniform vec4 fallen; // share of the leaves; 1 while trees shed their petals
uniform sampler2D litter;
void surface(inout Surface s)
{
    vec2 p = v_place.xz, off = 2.0 * v_texture - 1.0;
    float away = dot(off, off), heap = smoothstep(0.0, 0.7, 1.15 - away - 0.5 * noise(p * 0.17).x);
    vec3 leaves = texture(litter, vec2(0.8 * p.x - 0.6 * p.y, 0.6 * p.x + 0.8 * p.y) * 0.71, -1.0).rgb;
    leaves *= leaves;
    float rim = smoothstep(0.0, 0.25, 1.0 - away);
    s.alpha = rim * step(0.01, fallen.x) * smoothstep(0.0, 0.07, leaves.r - mix(0.50, 0.02, sqrt(fallen.x) * heap));
    s.albedo = leaves * vec3(1.25, 1.1, 0.9) * (1.0 - 0.3 * weather_wet());
    if (fallen.y > 0.0) {
        float petals = texture(litter, p * 1.9, -1.0).r;
        s.alpha = rim * smoothstep(0.0, 0.1, petals * petals - mix(0.50, 0.12, heap));
        s.albedo = vec3(0.60, 0.44, 0.46);
    }
})"};

// Lines of wheels in the snow: who follows draws the first one's a little broader.
const SurfaceHook WHEEL_LINES{"wheel_lines", R"(
void vertex(inout vec3 world, inout vec3 normal, vec3 local, vec4 numbers)
{
    if (weather_snow() < 0.3)
        world = vec3(0.0);
})",
    R"(
float rut(float across, float at, float wide, float pixel)
{
    return clamp((wide - abs(across - at)) / (0.04 + pixel) + 0.5, 0.0, 1.0);
}
void surface(inout Surface s)
{
    vec2 p = v_place.xz;
    float side = 4.8 * v_texture.x - 2.4, pixel = 4.8 * fwidth(v_texture.x), sway = 0.22 * (noise(p * 0.023).x - 0.5);
    float across = abs(side + sway), second = across + 0.30 * noise(p * 0.017).z;
    float deep = max(rut(across, 0.55, 0.11, pixel), rut(across, 1.95, 0.11, pixel));
    float tread = 1.0 - 0.35 * step(0.5, fract(84.0 * v_texture.y + 2.0 * abs(across - (across < 1.25 ? 0.55 : 1.95)))) * clamp(1.5 - 25.0 * pixel, 0.0, 1.0);
    float also = 0.5 * max(rut(second, 0.75, 0.12, pixel), rut(second, 2.15, 0.12, pixel));
    float ends = smoothstep(0.0, 0.08, 0.5 - abs(v_texture.y - 0.5)) * (1.0 - smoothstep(32.0, 44.0, length(v_away)));
    s.alpha = max(deep * tread, also) * smoothstep(0.3, 0.6, weather_snow()) * (0.45 + 0.4 * noise(p * 0.31).y) * ends;
    s.albedo = vec3(0.45, 0.52, 0.68);
#if DETAIL == 0 // there snow is no brighter than white
    s.alpha *= 0.45;
#endif
})"};

// Rain stands where the paving has sunk.
const SurfaceHook PUDDLE{"puddle", R"(
void vertex(inout vec3 world, inout vec3 normal, vec3 local, vec4 numbers)
{
    if (weather_wet() < 0.5 || weather_snow() > 0.2)
        world = vec3(0.0);
})",
    R"(
void surface(inout Surface s)
{
    vec2 p = v_place.xz, off = 2.0 * v_texture - 1.0;
    float deep = 1.0 - dot(off, off) - 0.7 * noise(p * 0.13).x - 0.25 * noise(p * 0.6).y + 0.5 * weather_wet();
    s.alpha = step(0.35, deep);
#if DETAIL == 0 // it mirrors less
    s.albedo *= 1.0 + 0.5 * smoothstep(0.35, 0.6, deep);
#endif
    lay_puddle(s, smoothstep(0.35, 0.6, deep));
})"};

// Wire mesh and pickets on a flat quad: near ones have boards and posts besides. The texture place is in metres from
// the start of the fence and from its lower edge; the corner's red tells the height.
const SurfaceHook WIRE_FENCE{"wire_fence", "", R"(
// Share of the pixel that a wire covers.
float wire(float at, float apart, float wide, float pixel)
{
    float off = abs(fract(at / apart) - 0.5 * wide / apart) * apart;
    return clamp((0.5 * (wide + pixel) - off) / pixel, 0.0, min(wide / pixel, 1.0));
}

void surface(inout Surface s)
{
    vec2 p = v_texture, pixel = fwidth(p) + 0.0001;
    float height = v_color.r * 4.0, open = 1.0 - wire(p.x, 0.05, 0.007, pixel.x);
    open *= 1.0 - max(wire(p.y, 0.2, 0.008, pixel.y), wire(p.y - 0.012, 0.2, 0.008, pixel.y)); // two beside each other
    float edge = max(0.02, 0.8 * pixel.y), frame = clamp((edge - min(p.y, height - p.y)) / pixel.y + 0.5, 0.0, 1.0);
    s.alpha = max(frame, 1.0 - mix(open, 0.55, smoothstep(0.009, 0.015, pixel.x))); // single wires would flicker from afar
})"};

const SurfaceHook PICKETS{"pickets", "", R"(
void surface(inout Surface s)
{
    vec2 p = v_texture;
    float height = v_color.r * 4.0, coarse = fwidth(p.x);
    float board = abs(fract((p.x - 0.05) / 0.13 + 0.5) - 0.5) * 0.13;
    bool rail = abs(p.y - 0.25) < 0.03 || abs(p.y - height + 0.2) < 0.03;
    float hidden = fract(52.9829189 * fract(dot(floor(gl_FragCoord.xy), vec2(0.06711056, 0.00583715))));
    float share = mix(float(board < 0.04 && p.y < height - 0.35 * board), 0.62, smoothstep(0.02, 0.06, coarse));
    s.alpha = rail || share > hidden ? 1.0 : 0.0;
})"};

struct MaterialRow {
    const char* name;
    Color color;
    float roughness = 0.9f;
    float metallic = 0;
    const char* picture = nullptr; // below "textures/", laid on from three sides; "_n" beside it is its normal map
    float metres = 1;              // that the picture covers; 0: the mesh knows
    const SurfaceHook* hook = nullptr;
};

constexpr MaterialRow ROWS[] = {
    {"asphalt", {1.10, 1.10, 1.07}, 0.95f, 0, "asphalt", 2.86f, &GROUND_WEATHER},
    {"concrete", {1.08, 1.08, 1.08}, 0.9f, 0, "beton", 3, &OPEN_AIR},
    {"fence_post", {0.19, 0.21, 0.22}, 0.5f},
    {"gehweg", WHITE, 0.85f, 0, "gehweg", 2.4f, &GROUND_WEATHER},
    {"granit", WHITE, 0.8f, 0, "granit", 0.5f, &GROUND_WEATHER},
    {"granite", {0.88, 0.88, 0.85}, 0.8f, 0, "beton", 1, &OPEN_AIR},
    {"ground_area", {0.72, 0.72, 0.72}, 1, 0, "osm_ground_area", 0, &GROUND_PICTURE},
    {"ground_detail", {0.72, 0.72, 0.72}, 1, 0, "osm_ground_detail", 0, &GROUND_PICTURE},
    {"ground_far", {0.34, 0.38, 0.24}, 1, 0, nullptr, 0, &FAR_LAND},
    {"lamplight", BLACK, 1, 0, nullptr, 0, &LAMPLIGHT},
    {"laufbahn", {1, 0.60, 0.50}, 0.95f, 0, "asphalt", 3, &GROUND_WEATHER},
    {"lit_window", WHITE, 0.15f, 0, nullptr, 1, &LIT_WINDOW},
    {"metal", {0.66, 0.68, 0.70}, 0.35f, 0.7f},
    {"old_wood", {0.42, 0.33, 0.25}, 0.9f},
    {"palisade", {0.45, 0.36, 0.26}, 0.9f},
    {"paint", {0.90, 0.90, 0.88}, 0.7f, 0, nullptr, 1, &GROUND_WEATHER},
    {"pflaster", WHITE, 0.85f, 0, "pflaster", 2, &GROUND_WEATHER},
    {"pickets", {0.42, 0.33, 0.25}, 0.9f, 0, nullptr, 1, &PICKETS},
    {"shore", WHITE, 1, 0, "rasen", 1.4f, &SHORE},
    {"puddle", {0.29, 0.29, 0.295}, 0.35f, 0, nullptr, 1, &PUDDLE},
    {"sand", {0.88, 0.87, 0.84}, 1, 0, "sand", 2, &OPEN_AIR},
    {"sign_board", {0.05, 0.05, 0.055}, 0.7f},
    {"snowlight", BLACK, 1, 0, nullptr, 0, &SNOWLIGHT},
    {"soil", {0.22, 0.17, 0.12}, 1},
    {"swept_leaves", WHITE, 0.8f, 0, nullptr, 1, &SWEPT},
    {"wall_stone", {0.74, 0.72, 0.68}, 0.9f, 0, "putz", 3, &OPEN_AIR},
    {"water", {0.13, 0.19, 0.18}, 0.1f, 0, nullptr, 1, &WATER},
    {"wheel_lines", WHITE, 0.9f, 0, nullptr, 1, &WHEEL_LINES},
    {"wire_fence", {0.19, 0.21, 0.22}, 0.5f, 0.4f, nullptr, 1, &WIRE_FENCE},
};

struct MapMaterials {
    std::map<std::string, Shared<Material>, std::less<>> made;
};

Shared<Material> make_material(const MaterialRow& row)
{
    const bool lies_flat
        = row.hook == &GROUND_WEATHER || row.hook == &GROUND_PICTURE || row.hook == &WATER || row.hook == &FAR_LAND;
    auto material = share<Material>();
    material->name = row.name;
    material->albedo = row.color;
    material->roughness = row.roughness;
    material->is_mirror = row.hook == &WATER;
    material->metallic = row.metallic;
    if (row.picture) {
        std::string file = std::string("textures/") + row.picture;
        material->picture = Texture::load(file + ".jpg");
        material->mapping = lies_flat ? Material::BY_MESH : Material::FROM_WORLD_AXES;
        if (row.metres > 0) {
            material->normal_map = lies_flat ? Texture::load(file + "_n.jpg") : nullptr;
            material->repeats_per_metre = 1 / row.metres;
            material->picture_scale = {1 / row.metres, 1 / row.metres};
        }
    }
    material->hook = row.hook;
    if (row.hook == &GROUND_PICTURE || row.hook == &SHORE) {
        material->set("blades", Texture::load("textures/rasen.jpg"));
        material->set("litter", Texture::load("textures/waldboden.jpg"));
        material->set("flowers", 1);
    }
    if (row.hook == &LAMPLIGHT || row.hook == &SNOWLIGHT) {
        material->blend = Material::ADD;
        material->is_unshaded = true;
        material->receives_shadows = false;
    }
    if (row.hook == &SWEPT || row.hook == &WHEEL_LINES || row.hook == &PUDDLE) {
        material->blend = row.hook == &SWEPT ? Material::ALPHA
            : row.hook == &PUDDLE            ? Material::CUT_OUT
                                             : Material::MULTIPLY;
        material->is_unshaded = row.hook == &WHEEL_LINES;
        material->has_fog = row.hook != &WHEEL_LINES;
        material->uses_vertex_colors = false;
        material->depth_offset = 1;
        material->set("litter", Texture::load("textures/waldboden.jpg"));
    }
    if (row.hook == &SHORE)
        material->set("land", Texture::load("textures/osm_ground_area.jpg"));
    if (lies_flat) {
        material->switches = "GROUND";
        const bool is_bare_ground = row.metres == 0;
        material->order = is_bare_ground ? 2 : 1;
        material->depth_offset = is_bare_ground ? 0 : 1;
    } else if (row.hook == &WIRE_FENCE || row.hook == &PICKETS) {
        material->blend = row.hook == &WIRE_FENCE ? Material::ALPHA : Material::CUT_OUT;
        material->sides = Material::BOTH;
        material->uses_vertex_colors = false;
    }
    return material;
}

} // namespace

const Shared<Material>& map_material(const Node& node, std::string_view name)
{
    auto& made = node.tree().keep<MapMaterials>().made;
    auto found = made.find(name);
    if (found != made.end())
        return found->second;
    MaterialRow wanted{"grau", {0.6, 0.6, 0.6}};
    for (const MaterialRow& row : ROWS)
        if (row.name == name)
            wanted = row;
    return made[std::string(name)] = make_material(wanted);
}
