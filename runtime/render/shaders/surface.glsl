R"glsl(
// Every mesh is drawn by a variant of this text; the switches stand in programs.cpp.
//
// What hooks may read, besides the frame block:
//   v_place v_normal   in the world        v_texture   place on the picture, v down
//   v_color            vertex colour x tint, sRGB; alpha as in the mesh
//   v_local            in the mesh at rest v_numbers   of the instance
//   noise(p)           four tiling noises: broad, fine, middle, leaves
//   axes(picture, p, normal, repeats)      a picture laid on from three sides
//   lay_snow(s, cover)                     white, with hollows and drifts
//   lay_puddle(s, cover)                   still water that mirrors the sky
// A material's switch "ROUND": lamps reach round it, as the ground throws their light back.
// "ROUND_PLATE=2.5": a plate stands for a ball of that radius, so that no straight line shows where it meets a wall.
// "GROUND": lies flat and far, so that the sky's shade is looked up for each pixel instead of each corner.

#if SHADOWS > 0 && !defined(NO_SHADOW) && !defined(UNSHADED)
#define SHADED
#endif
#if defined(LEAF) && !defined(LOW) // sunlight seeps through it; a material's switch "LOW": lit like the ground on which it grows
#define CROWN
#endif

#ifdef CROWN
vec3 light_through(vec3 look) // who looks towards the sun sees leaves glow
{
    float against = max(dot(look, sun_direction.xyz), 0.0);
    return vec3(0.85, 0.74, 0.20) * (against * against * against);
}

float seeping(float facing) { return 0.65 * max(facing, 0.0) + 0.35 * (0.5 + 0.5 * facing); } // a crown has no dark side
const float SHADE = 0.32; // share of the sun that reaches a leaf in the shadow of others
// Boughs stand out in the rain, too; by night hedges would glow.
vec3 sky_light(vec3 n) { return light_around(n) * (0.85 + (0.6 - 0.3 * night()) * max(n.y, 0.0)); }
#elif defined(ROUND) // bark stays brown: blue light from above would turn it to steel
vec3 sky_light(vec3 n)
{
    vec3 light = light_around(n);
    return mix(light, vec3(1.18, 0.92, 0.86) * dot(light, vec3(0.3, 0.5, 0.2)), 0.85);
}
#else
#define sky_light light_around
#endif

#if !defined(UNSHADED) && !defined(DEPTH_ONLY)
#define UNDER_SKY
#endif

#ifdef UNDER_SKY
// Of what comes from the sky, and of the sun through clouds: less below crowns, between hedges and at the feet of walls,
// and on the side that looks away from where it is bright.
uniform sampler2D t_open_sky; // from above: how much of the sky each place of the ground sees
vec2 shares_of_sky(vec3 place, vec3 normal)
{
#if defined(GROUND) || defined(LEAF)
    const float REACH = 2.5, IN_THE_OPEN = 0.16;
#else
    const float REACH = 6.0, IN_THE_OPEN = 0.06; // metres; white walls would glow
    place.xz -= 0.9 * normal.xz; // a house's corner is as dark as its walls
#endif
    float shade = 1.0 - textureLod(t_open_sky, (place.xz - open_sky.xy) * open_sky.z, 0.0).r;
#ifndef GROUND
    shade *= 0.8 * clamp(1.0 - place.y / REACH, 0.0, 1.0); // the ground throws some light back
#endif
    float share = 1.0 + open_sky.w * (IN_THE_OPEN - shade);
#ifndef GROUND
    share *= 1.0 + dot(normal, bright_side.xyz);
#endif
    return vec2(share, 1.0 + (share - 1.0) * bright_side.w);
}
#endif

#ifdef VERTEX

layout(location = 0) in vec3 a_place;
layout(location = 1) in vec4 a_normal;
layout(location = 2) in vec2 a_texture;
layout(location = 3) in vec4 a_color;
layout(location = 8) in vec4 i_row0;
layout(location = 9) in vec4 i_row1;
layout(location = 10) in vec4 i_row2;
layout(location = 11) in vec4 i_tint;
layout(location = 12) in vec4 i_numbers;
#ifdef EXTRA
layout(location = 14) in vec4 a_extra0;
layout(location = 15) in vec4 a_extra1;
#endif

uniform mat4 clip_from_middle;
uniform vec3 middle; // of what is drawn: large places would lose centimetres in the matrix
uniform vec4 m_picture; // scale, offset
uniform vec4 m_albedo;  // linear
uniform vec4 m_surface; // roughness, metallic, specular, repeats a metre

out vec3 v_away;
out vec3 v_normal;
out vec2 v_texture;
out vec4 v_color;
out vec4 v_albedo;
#if defined(UNDER_SKY) && !defined(GROUND)
out vec2 v_shares;
#endif
#ifdef SHADED
out vec3 v_shadow;
#endif
#ifdef CORNER_LIGHT
out vec3 v_light;
out vec3 v_sun;
#endif
#ifdef LOCAL
out vec3 v_local;
out vec3 v_local_normal;
#endif
#ifdef NUMBERS
flat out vec4 v_numbers;
#endif
#if defined(FADED) || defined(BLENDED)
flat out float v_opacity;
#endif

#ifdef SKIN
layout(location = 4) in uvec4 a_joints;
layout(location = 5) in vec4 a_weights;
uniform sampler2D t_bones; // three texels a joint, a row a figure
mat4x3 bone(uint joint, int row)
{
    int x = int(joint) * 3;
    return transpose(mat3x4(texelFetch(t_bones, ivec2(x, row), 0), texelFetch(t_bones, ivec2(x + 1, row), 0),
        texelFetch(t_bones, ivec2(x + 2, row), 0)));
}
mat4x3 bones(uvec4 joints, vec4 weights, int row)
{
    return bone(joints.x, row) * weights.x + bone(joints.y, row) * weights.y + bone(joints.z, row) * weights.z
        + bone(joints.w, row) * weights.w;
}
#ifdef SKIN_8
layout(location = 6) in uvec4 a_more_joints;
layout(location = 7) in vec4 a_more_weights;
#endif
#endif

#ifdef VERTEX_HOOK
void vertex(inout vec3 world, inout vec3 normal, vec3 local, vec4 numbers);
#endif

#ifdef CORNER_LIGHT // as lit() below, which adds the lamps
void light_corner(vec3 n, vec3 place)
{
    float facing = dot(n, sun_direction.xyz);
#ifdef CROWN
    v_sun = sun_light.rgb * (seeping(facing) + light_through(normalize(place - camera.xyz)));
#else
    v_sun = sun_light.rgb * max(facing, 0.0);
#endif
    v_light = sky_light(n) + moon_light.rgb * max(dot(n, moon_direction.xyz), 0.0);
}
#endif

void main()
{
    vec3 place = a_place, normal = a_normal.xyz;
#ifdef SKIN
    int row = int(i_numbers.w);
    mat4x3 pose = bones(a_joints, a_weights, row);
#ifdef SKIN_8
    pose += bones(a_more_joints, a_more_weights, row);
#endif
    place = pose * vec4(place, 1.0);
    normal = mat3(pose) * normal;
#endif
    vec3 world = vec3(dot(i_row0, vec4(place, 1.0)), dot(i_row1, vec4(place, 1.0)), dot(i_row2, vec4(place, 1.0)));
    // Divided by the squared column lengths: right for uneven scale, without an inverse.
    normal /= i_row0.xyz * i_row0.xyz + i_row1.xyz * i_row1.xyz + i_row2.xyz * i_row2.xyz + 1e-12;
    normal = vec3(dot(i_row0.xyz, normal), dot(i_row1.xyz, normal), dot(i_row2.xyz, normal));

#if defined(TO_CAMERA) || defined(UPRIGHT)
    vec3 centre = vec3(i_row0.w, i_row1.w, i_row2.w);
    vec2 size = vec2(length(vec3(i_row0.x, i_row1.x, i_row2.x)), length(vec3(i_row0.y, i_row1.y, i_row2.y)));
#ifdef SCREEN_SIZE
    size *= max(dot(centre - camera.xyz, camera_forward.xyz), 0.01);
#endif
#ifdef UPRIGHT
    vec3 right = normalize(cross(centre - camera.xyz, vec3(0.0, 1.0, 0.0)) + vec3(1e-5, 0.0, 0.0)), up = vec3(0.0, 1.0, 0.0);
#else
    vec3 right = camera_right.xyz, up = camera_up.xyz;
#endif
    world = centre + right * (a_place.x * size.x) + up * (a_place.y * size.y);
    normal = -camera_forward.xyz;
#endif
#ifdef VERTEX_HOOK
    vertex(world, normal, a_place, i_numbers);
#endif
#ifdef ROUND_PLATE // begins where the ball does
    world -= (world - camera.xyz) * min(ROUND_PLATE / max(dot(world - camera.xyz, camera_forward.xyz), 0.01), 0.5);
#endif

    v_away = world - camera.xyz;
    v_normal = normal;
#ifdef SHADED
#ifdef LEAF
    vec3 aside = sun_direction.xyz;
#else
    vec3 aside = normalize(normal);
#ifdef TWO_SIDED
    aside *= dot(aside, sun_direction.xyz) < 0.0 ? -1.0 : 1.0;
#endif
#endif
    vec4 moved = vec4(v_away + aside * shadow_steps[0].x, 1.0);
    v_shadow = vec3(dot(shadow_rows[0], moved), dot(shadow_rows[1], moved), dot(shadow_rows[2], moved));
#endif
#if defined(UNDER_SKY) && !defined(GROUND)
#ifdef TWO_SIDED
    v_shares = shares_of_sky(world, vec3(0.0));
#else
    v_shares = shares_of_sky(world, normalize(normal));
#endif
#endif
    v_texture = a_texture * m_picture.xy + m_picture.zw;
    v_color = vec4(a_color.rgb * i_tint.rgb, a_color.a);
    v_albedo = m_albedo;
#ifdef COLORS
    v_albedo *= vec4(to_linear(v_color.rgb), v_color.a);
#endif
#ifdef ROUGH_ALPHA
    v_albedo.a = v_color.a;
#elif !defined(CUT) && !defined(BLENDED)
    v_albedo.a = m_surface.x;
#endif
#ifdef CORNER_LIGHT
    light_corner(normalize(normal), world);
#endif
#ifdef LOCAL
    v_local = a_place;
    v_local_normal = a_normal.xyz;
#endif
#ifdef NUMBERS
    v_numbers = i_numbers;
#endif
#if defined(FADED) || defined(BLENDED)
    v_opacity = i_tint.a;
#endif
    gl_Position = clip_from_middle * vec4(world - middle, 1.0);
#ifdef OFFSET
    gl_Position.z -= OFFSET_SIZE * gl_Position.w;
#endif
}

#else // FRAGMENT

in vec3 v_away; // from the eye
in vec3 v_normal;
in vec2 v_texture;
in vec4 v_color;
in vec4 v_albedo; // linear; alpha: of what is solid its roughness
#if defined(UNDER_SKY) && defined(GROUND)
#define v_shares shares_of_sky(v_place, vec3(0.0))
#elif defined(UNDER_SKY)
in vec2 v_shares;
#else
#define v_shares vec2(1.0)
#endif
#define v_place (camera.xyz + v_away)
#ifdef SHADED
in vec3 v_shadow; // in the nearest map
#endif
#ifdef CORNER_LIGHT
in vec3 v_light;
in vec3 v_sun;
#endif
#ifdef LOCAL
in vec3 v_local;
in vec3 v_local_normal;
#endif
#ifdef NUMBERS
flat in vec4 v_numbers;
#endif
#if defined(FADED) || defined(BLENDED)
flat in float v_opacity;
#endif
out vec4 o_color;

struct Surface {
    vec3 albedo; // linear
    float alpha;
    vec3 normal;
    float rough, metal, spec;
    vec3 emission;
    float sky; // how much of it is seen from there: below 1 indoors, where the sun only shines if its shadow maps say so
};

uniform vec4 m_surface;  // roughness, metallic, specular, repeats a metre
uniform vec4 m_emission; // linear colour x energy; w: alpha below which a pixel is missing
uniform sampler2D t_albedo;
uniform sampler2D t_normal;
uniform sampler2D t_emission;
uniform sampler2D t_noise;
#ifdef ROUND_PLATE
uniform sampler2D t_behind; // depth of the solid things
#endif

vec4 noise(vec2 p) { return texture(t_noise, p); }
float hash(vec2 v) { return fract(sin(dot(v, vec2(127.1, 311.7))) * 43758.5453); }
// What hedges and houses opposite leave of the sky for an outer wall, by the height above its foot.
float seen_by_wall(float height)
{
    float low = max(1.0 - 1.1 * height, 0.0);
    return mix(0.74, 1.0, clamp(0.25 * height, 0.0, 1.0)) * (1.0 - 0.3 * low * low);
}

vec4 axes(sampler2D picture, vec3 place, vec3 normal, float repeats)
{
    place *= repeats;
    vec3 share = normal * normal;
#if DETAIL == 0
    // One look-up from the strongest side: a third of the price, and seams hardly show on walls and boxes.
    vec2 at = share.y > 0.5 ? place.xz : share.x > share.z ? vec2(place.z, -place.y) : vec2(place.x, -place.y);
    return texture(picture, at);
#else
    share *= share;
    share /= share.x + share.y + share.z;
    return texture(picture, vec2(place.z, -place.y)) * share.x + texture(picture, place.xz) * share.y
        + texture(picture, vec2(place.x, -place.y)) * share.z;
#endif
}

#ifdef SURFACE_HOOK
void lay_snow(inout Surface s, float cover, vec4 drifts)
{
    float high = clamp(3.8 * (0.55 * drifts.x + 0.45 * drifts.y) - 1.2, 0.0, 1.0); // blue light lies in the hollows
    s.albedo = mix(s.albedo, mix(vec3(0.37, 0.43, 0.53), vec3(0.60, 0.61, 0.63), high), cover);
    s.rough = mix(s.rough, 0.9, cover);
}
void lay_snow(inout Surface s, float cover) { lay_snow(s, cover, noise(v_place.xz * 0.11)); }

void lay_puddle(inout Surface s, float cover)
{
    s.albedo *= 1.0 - 0.2 * cover;
    s.spec = mix(s.spec, 1.0, cover);
    s.rough = mix(s.rough, 0.08, cover);
    s.normal = normalize(mix(s.normal, vec3(0.0, 1.0, 0.0), cover));
}

void surface(inout Surface s);
#endif

#ifndef DEPTH_ONLY
uniform sampler2DShadow t_shadow;
uniform usampler2D t_grid;
layout(std140) uniform Lights {
    vec4 lamps[384]; // three each: place and range; colour x energy and steepness; direction and cosine of a spot
    uvec4 lamp_layers[33]; // four lamps each; the last one is for sun and moon
    uvec4 lamp_rows[32];   // in t_lamp_shadow, from 1 on; 0: shines through everything in its room
    vec4 rooms[256];       // two each: direction of its x axis, lowest and highest y; x from and to, z from and to
};
#ifdef LAYERS
uniform uint m_layers;
#define SHINES(layers) float((m_layers & (layers)) != 0u)
#else
#define SHINES(layers) 1.0
#endif

// `unknown` is the answer where no map tells.
float sun_shadow(float facing, float distance, float unknown)
{
#ifndef SHADED
    return unknown;
#else
#ifdef WHOLE
    if (sun_direction.w == 0.0)
        return unknown;
#endif
    vec4 reaches = pixel_reaches();
#if SHADOWS == 3
    int map = int(distance > reaches.x) + int(distance > reaches.y);
    float reach = reaches.z;
    vec4 part = shadow_parts[map];
    vec3 at = vec3(v_shadow.xy * part.x + part.yz, v_shadow.z + part.w - shadow_steps[map].y / max(facing, 0.1));
#else
    float reach = reaches.x;
    vec3 at = v_shadow;
#endif
    vec2 o = vec2(reaches.w * 1.1 / float(SHADOWS), reaches.w * 1.1);
#if defined(LEAF)
    float light = texture(t_shadow, at);
#elif DETAIL < 2
    float light = 0.5 * (texture(t_shadow, at + vec3(-o.x, -o.y * 0.5, 0.0)) + texture(t_shadow, at + vec3(o.x, o.y * 0.5, 0.0)));
#else
    float light = 0.25 * (texture(t_shadow, at + vec3(-o.x, -o.y * 0.5, 0.0))
        + texture(t_shadow, at + vec3(o.x * 0.5, -o.y, 0.0)) + texture(t_shadow, at + vec3(o.x, o.y * 0.5, 0.0))
        + texture(t_shadow, at + vec3(-o.x * 0.5, o.y, 0.0)));
#endif
    float counts = 1.0 - 0.5 * bright_side.w; // closed clouds leave most of the shade to shares_of_sky()
    return mix(unknown, light, counts * clamp((reach - distance) / (reach * 0.15), 0.0, 1.0));
#endif
}

#ifdef LAMP_SHADOWS
uniform sampler2DShadow t_lamp_shadow; // 16 rows of six pictures of 256 pixels: +x -x +y -y -z +z

float lamp_shadow(uint row, vec3 from_lamp, vec3 normal, float range)
{
    if (row == 0u)
        return 1.0;
    // By some pixels along the normal, as under the sun, and towards the lamp: else corners of rooms have dark edges.
    vec3 size = abs(from_lamp);
    vec3 d = from_lamp + normal * (max(size.x, max(size.y, size.z)) * 0.014 + 0.005);
    size = abs(d);
    bool is_x = size.x > max(size.y, size.z), is_y = size.y > size.z;
    vec3 turned = is_x ? d.xzy : is_y ? d.yxz : vec3(-d.z, d.xy); // ahead or back, to the side, up
    float ahead = abs(turned.x), column = (is_x ? 0.0 : is_y ? 2.0 : 4.0) + (turned.x < 0.0 ? 1.0 : 0.0);
    vec2 at = vec2(turned.x < 0.0 ? -turned.y : turned.y, turned.z) / ahead * (126.0 / 256.0) + 0.5;
    vec3 place = vec3((at + vec2(column, float(row) - 1.0)) / vec2(6.0, 16.0), range / (range - 0.05) * (1.0 - 0.05 / (ahead * 0.985)));
    vec2 o = 0.8 / vec2(6.0 * 256.0, 16.0 * 256.0);
    return 0.25 * (textureLod(t_lamp_shadow, place + vec3(-o.x, -o.y * 0.5, 0.0), 0.0)
        + textureLod(t_lamp_shadow, place + vec3(o.x * 0.5, -o.y, 0.0), 0.0)
        + textureLod(t_lamp_shadow, place + vec3(o.x, o.y * 0.5, 0.0), 0.0)
        + textureLod(t_lamp_shadow, place + vec3(-o.x * 0.5, o.y, 0.0), 0.0));
}
#endif

float highlight(vec3 n, vec3 to_eye, vec3 to_light, float rough)
{
    vec3 half_way = normalize(to_eye + to_light);
    float nh = max(dot(n, half_way), 0.0), lh = max(dot(to_light, half_way), 0.0);
    float a = rough * rough, a2 = a * a, d = nh * nh * (a2 - 1.0) + 1.0001;
    return min(a2 / (d * d * max(0.1, lh * lh) * (a * 4.0 + 2.0)), 60.0);
}

// The fall-off of all lamps: 1 at the lamp, 0 at its range.
float fall_off(float squared_distance, float range, float steepness)
{
    float w = squared_distance / (range * range);
    w = max(1.0 - w * w, 0.0);
    return w * w * inversesqrt(1.0 + squared_distance * steepness * steepness);
}

void add_lamp(int number, vec3 n, vec3 to_eye, Surface s, inout vec3 diffuse, inout vec3 shine)
{
    vec4 place = lamps[number * 3], light = lamps[number * 3 + 1], spot = lamps[number * 3 + 2];
    vec3 to_lamp = place.xyz - v_place;
    float d2 = dot(to_lamp, to_lamp);
    to_lamp *= inversesqrt(d2 + 1e-6);
    float k = fall_off(d2, place.w, abs(light.w)) * SHINES(lamp_layers[number >> 2][number & 3]);
#ifdef SPOTS
    float inside = clamp((dot(-to_lamp, spot.xyz) - spot.w) / (1.0001 - spot.w), 0.0, 1.0);
    k *= spot.w < -1.5 ? 1.0 : inside * inside; // brightest in the middle, as torches are
    vec4 room = rooms[number * 2], walls = rooms[number * 2 + 1];
    vec3 d = v_place - place.xyz;
    vec3 at = vec3(d.x * room.x + d.z * room.y, d.y, d.z * room.x - d.x * room.y);
    vec3 beyond = max(vec3(walls.x, room.z, walls.z) - at, at - vec3(walls.y, room.w, walls.w));
    bool is_in_room = max(beyond.x, max(beyond.y, beyond.z)) < 0.0;
#ifdef LAMP_SHADOWS
    is_in_room = is_in_room || lamp_rows[number >> 2][number & 3] != 0u;
#endif
    k *= float(is_in_room);
#endif
#ifdef LAMP_SHADOWS
    k *= lamp_shadow(lamp_rows[number >> 2][number & 3], v_place - place.xyz, n, place.w);
#endif
#ifdef CROWN
    vec3 c = light.rgb * vec3(1.3, 1.08, 0.8) * (k * (0.4 + 0.6 * max(dot(n, to_lamp), 0.0)));
    c /= 1.0 + c.g; // a hedge right beside a lamp would glow
#elif defined(ROUND)
    vec3 c = light.rgb * (k * (0.48 + 0.42 * dot(n, to_lamp)));
#else
    vec3 c = light.rgb * (k * max(dot(n, to_lamp), 0.0));
#endif
    c *= inversesqrt(1.0 + 0.5 * c.g * c.g); // eyes get used to it: nothing beside a lamp burns out
    diffuse += c;
#if DETAIL > 1 || defined(WET)
    // A lamp is no point: its highlight stays soft, but for the one that stands in a puddle.
    shine += c * step(0.0, light.w) * highlight(n, to_eye, to_lamp, s.rough < 0.1 ? 0.2 : max(s.rough, 0.38));
#endif
}

// The world seen from above is cut into square cells. A cell names up to 16 lamps in four texels; 255 ends the list.
void add_lamps(vec3 n, vec3 to_eye, Surface s, inout vec3 diffuse, inout vec3 shine)
{
#ifdef LAMPS
    ivec2 cell = ivec2(floor((v_place.xz - light_grid.xy) * light_grid.z));
    if (cell.x >= 0 && cell.y >= 0 && cell.x < 64 && cell.y < 64)
        for (int k = 0; k < int(light_grid.w); k++) {
            uvec4 list = texelFetch(t_grid, ivec2(cell.x * 4 + k, cell.y), 0);
            bool goes_on = list.w != 255u;
            while (list.x != 255u) { // one by one: software renderers would go through all four
                add_lamp(int(list.x), n, to_eye, s, diffuse, shine);
                list = uvec4(list.yzw, 255u);
            }
            if (!goes_on)
                break;
        }
#endif
}

#if DETAIL > 0 && !defined(MATTE) && !defined(BLENDED) && !defined(CORNER_LIGHT)
#define MIRRORS // a last step adds what the picture itself shows of it: see post.glsl
float mirrors = 0.0;
#endif

// Rain on what lies flat mirrors the sky, the more aslant one looks.
float water_film(Surface s)
{
    return 0.6 * weather_wet() * s.sky * max(s.normal.y, 0.0) * clamp(2.6 - 4.0 * s.rough, 0.0, 1.0);
}

vec3 lit(Surface s, vec3 to_eye, float distance)
{
    vec3 n = s.normal;
    vec4 sun_light = pixel_sun();
    vec3 around = sky_light(n) * s.sky;
    float facing = max(dot(n, sun_direction.xyz), 0.0);
#ifdef NO_SHADOW
    float shadow = 1.0;
#else
    float shadow = sun_shadow(facing, distance, s.sky < 1.0 ? 0.0 : 1.0);
#endif
#ifdef CROWN
    facing = seeping(dot(n, sun_direction.xyz));
    shadow = mix(SHADE, 1.0, shadow);
    s.emission += s.albedo * sun_light.rgb * (shadow * light_through(-to_eye));
#endif
    vec3 sun = sun_light.rgb * (facing * shadow * SHINES(lamp_layers[32].x)), shine = vec3(0.0);
    vec3 from_sky = around, from_lamps = vec3(0.0);
#ifdef MOON
    from_sky += moon_light.rgb * (max(dot(n, moon_direction.xyz), 0.0) * s.sky * SHINES(lamp_layers[32].y));
#endif
#if DETAIL > 0
    shine = sun * (sun_light.w * highlight(n, to_eye, sun_direction.xyz, s.rough));
#endif
    add_lamps(n, to_eye, s, from_lamps, shine);
    vec2 shares = s.sky < 1.0 ? vec2(1.0) : v_shares;
#ifdef WET // eyes take lamplit snow for white
    from_lamps = mix(from_lamps, vec3(1.06, 1.0, 0.86) * dot(from_lamps, vec3(0.3, 0.6, 0.1)), 0.5 * weather_snow());
#endif
    vec3 color = (below_sky(s.albedo, from_sky, sun, n, shares) + s.albedo * from_lamps) * (1.0 - s.metal) + around * (shares.x * pixel_around().w) + s.emission;
#if DETAIL == 0
    color += s.albedo * s.metal * ((sun + from_sky + from_lamps) * 0.4 + around * 0.6);
#ifdef WET
    float aslant = 1.0 - max(dot(n, to_eye), 0.0);
    aslant *= aslant;
    color += unpacked(for_pixels[2].zw).rgb * (3.4 * water_film(s) * aslant * aslant) + shine * 0.04;
#endif
#else
    vec3 straight = mix(vec3(0.08 * s.spec), s.albedo, s.metal);
    color += straight * shine;
#ifndef MATTE
    float rim = 1.0 - max(dot(n, to_eye), 0.0);
    rim *= rim;
#ifndef CROWN // wet lawns shine, too
    color += mix(around * 0.025, unpacked(for_pixels[2].zw).rgb * (0.6 * rim), night()) * (weather_wet() * rim * max(n.y, 0.0) * s.sky);
#endif
    vec3 mirrored = straight + (1.0 - straight) * (rim * rim * (1.0 - s.rough) * (s.rough < 0.1 ? 1.2 : 0.8));
    mirrored *= (1.0 - s.rough) * (1.0 - s.rough) * s.sky;
#ifdef WET
    mirrored += water_film(s) * rim * rim;
#endif
    color += mirrored * sky_gradient(reflect(-to_eye, n));
#ifdef MIRRORS
    mirrors = mirrored.g * smoothstep(0.96, 0.99, n.y);
#endif
#endif
#endif
    return color;
}

// Tangents from screen derivatives: meshes need none.
vec3 bent_normal(vec3 n)
{
    vec3 m = vec3(texture(t_normal, v_texture).xy * 2.0 - 1.0, 0.0);
    m.z = sqrt(max(1.0 - dot(m.xy, m.xy), 0.0));
    m.y = -m.y; // green is up, v runs down
    vec3 p1 = dFdx(v_away), p2 = dFdy(v_away);
    vec2 u1 = dFdx(v_texture), u2 = dFdy(v_texture);
    vec3 q2 = cross(p2, n), q1 = cross(n, p1);
    vec3 t = q2 * u1.x + q1 * u2.x, b = q2 * u1.y + q1 * u2.y;
    return normalize((t * m.x + b * m.y) * inversesqrt(max(max(dot(t, t), dot(b, b)), 1e-12)) + n * m.z);
}
#endif

// Which pixels of a half-seen solid thing are drawn: evenly spread, without an order that the eye could find.
float pattern()
{
    vec2 p = floor(gl_FragCoord.xy);
    return fract(52.9829189 * fract(dot(p, vec2(0.06711056, 0.00583715))));
}

void main()
{
#ifdef FADED
    if (v_opacity <= pattern())
        discard;
#endif
#if defined(DEPTH_ONLY) && !defined(CUT)
    o_color = vec4(0.0);
#else
    Surface s = Surface(v_albedo.rgb, 1.0, normalize(v_normal), 0.0, 0.0, 0.5, vec3(0.0), 1.0);
#if defined(CUT) || defined(BLENDED)
    s.alpha = v_albedo.a;
    s.rough = m_surface.x;
#else
    s.rough = v_albedo.a;
#endif
#ifdef METAL
    s.metal = m_surface.y;
    s.spec = m_surface.z;
#endif
#ifdef EMITS
    s.emission = m_emission.rgb;
#endif
#if defined(TWO_SIDED) && !defined(LEAF) // leaves keep the crown's normals on both faces
    if (!gl_FrontFacing)
        s.normal = -s.normal;
#endif
#ifdef PICTURE
#ifdef LEAF // most are seen aslant, which would blur them
    vec4 texel = texture(t_albedo, v_texture, 1.3 * weather_snow() - 1.0); // white on dark twigs would flicker
#else
    vec4 texel = texture(t_albedo, v_texture);
#endif
#elif defined(WORLD_AXES)
    vec4 texel = axes(t_albedo, v_place, s.normal, m_surface.w);
#elif defined(OWN_AXES)
    vec4 texel = axes(t_albedo, v_local, normalize(v_local_normal), m_surface.w);
#endif
#if defined(PICTURE) || defined(WORLD_AXES) || defined(OWN_AXES)
    s.albedo *= to_linear(texel.rgb);
    s.alpha *= texel.a;
#endif
#if defined(NORMAL_MAP) && DETAIL > 0 && !defined(DEPTH_ONLY)
    s.normal = bent_normal(s.normal);
#endif
#ifdef EMISSION_PICTURE
    s.emission *= to_linear(texture(t_emission, v_texture).rgb);
#endif
#ifdef SURFACE_HOOK
    surface(s);
#endif
#ifdef ROUND_PLATE
    float begins = gl_FragCoord.w; // 1 / metres ahead, and so is where the next solid thing stands
    float ends = begins + 2.0 * (texelFetch(t_behind, ivec2(gl_FragCoord.xy), 0).r - gl_FragCoord.z) / clip_from_eye[3].z;
    s.alpha *= smoothstep(0.0, 2.0 * min(ROUND_PLATE, 1.0 / begins), 1.0 / ends - 1.0 / begins);
    if (s.alpha < 0.004) // smoke lies in a dozen layers: none is lit where it can't be seen
        discard;
#endif
#if defined(CROWN) && defined(CUT) && !defined(DEPTH_ONLY)
    float away = dot(v_away, v_away), least = 1.2; // leaves before the eye would hide everything: from where on they are seen, squared
#ifdef COLORS
    if (v_albedo.a < 0.98) {
        vec3 across = dFdx(v_away), flat_normal = cross(across, dFdy(v_away));
        vec2 on_picture = dFdx(v_texture);
        least = max(least, 0.058 * dot(across, across) / dot(on_picture, on_picture)); // the larger, the further off
        // From its edge a card of leaves would be a streak; a spruce's bough only where one stands beside it.
        float stays = v_albedo.a < 0.96 ? 0.0 : min(0.165 * away / least, 1.0);
        s.alpha *= max(smoothstep(0.29, 0.41, abs(dot(normalize(flat_normal), normalize(v_away)))), stays);
    }
#endif
#ifdef PICTURE
    s.alpha *= clamp(1.5 * away / least - 1.4 + 0.7 * texel.g, 0.0, 1.0); // one by one, the darkest first
#endif
#endif
#ifdef CUT
    if (s.alpha < m_emission.w)
        discard;
#endif
#ifdef DEPTH_ONLY
    o_color = vec4(0.0);
#else
    float distance = length(v_away);
    vec3 to_eye = v_away / -distance;
#if defined(MULTIPLY)
    vec3 color = s.albedo;
#elif defined(UNSHADED) && defined(ADD)
    vec3 color = s.albedo + s.emission;
#elif defined(UNSHADED) && defined(BLENDED) && defined(NO_FOG) && !defined(DIRECT)
    // Marks over the picture: as light a thin red would outshine what lies below it.
    float part = max(s.alpha * v_opacity, 0.01);
    vec3 color = unfilm(s.albedo * part) / part + s.emission;
#elif defined(UNSHADED)
    vec3 color = unfilm(s.albedo) + s.emission;
#elif defined(CORNER_LIGHT)
    vec3 sun = v_sun;
#if SHADOWS > 0 && !defined(NO_SHADOW) // leaves alone; which way one looks doesn't matter to its shadow
#ifdef CROWN
    sun *= mix(SHADE, 1.0, sun_shadow(1.0, distance, 1.0));
#else
    sun *= sun_shadow(1.0, distance, 1.0);
#endif
#endif
    vec3 from_lamps = vec3(0.0), shine = vec3(0.0);
    add_lamps(s.normal, to_eye, s, from_lamps, shine);
    vec2 shares = v_shares;
    vec3 color = (below_sky(s.albedo, v_light, sun, s.normal, shares) + pixel_around().w * (v_light * shares.x + sun) + s.albedo * from_lamps) * (1.0 - 0.4 * s.metal) + s.emission;
#else
    vec3 color = lit(s, to_eye, distance);
#endif
#ifdef BLENDED
    s.alpha *= v_opacity;
#endif
#if !defined(NO_FOG)
    float clear = clear_air(v_away, distance);
#if defined(ADD) || defined(MULTIPLY)
    s.alpha *= clear;
#else
    color = mix(air_color(-to_eye), color, clear);
#ifdef MIRRORS
    mirrors *= clear;
#endif
#endif
#endif
#ifdef MULTIPLY
    color = mix(vec3(1.0), color, s.alpha);
#elif defined(DIRECT) && defined(ADD)
    color = shown(color * s.alpha);
#elif defined(DIRECT)
    color = shown(color);
#endif
    o_color = vec4(color, s.alpha);
#ifdef MIRRORS
    o_color.a = 1.0 + mirrors;
#endif
#endif
#endif
}
#endif
)glsl"
