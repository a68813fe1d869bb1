R"glsl(
// Outer walls of the town's houses, and what belongs to them. Switches, each a program of its own:
//   (none)        a plastered house
//   BRICK         one of bricks
//   GABLE         the triangle below its roof
//   SHOP          its ground floor with shop windows
//   PLAIN         no home, but a hall, a garage or a shed
//   WOODWORK      what hangs before it: shutters, beams, a gate
//   OPENING       only a window, in what stands out of a house
//   RAILING       of a balcony, with flowers on it
//   LIGHT_BELOW   what windows and the lamp above the door throw onto the ground
//   SHADE_BELOW   the ground before it, from which it hides half of the sky
//
// v_texture: metres along the wall, and above the ground; before it: away from the wall; on an OPENING, a RAILING: from its middle.

uniform vec4 styles[24]; // three for each style: window, height of its foot, spacing of boards; balconies; colour of the foot
uniform vec4 season;     // 1 as long as flowers bloom
uniform vec4 paints[16]; // two for each kind of street: of wood
const float STOREY = 2.8, SILL = 0.9;

#ifdef VERTEX
#define FOR_PIXELS flat out
#else
#define FOR_PIXELS flat in
#endif
FOR_PIXELS vec4 v_wall;   // length, height of the eaves, where the door is (-9: none), columns of windows; of an OPENING, a RAILING: width, height, number
FOR_PIXELS vec4 v_window; // width, height; height of the foot, spacing of boards
FOR_PIXELS vec4 v_house;  // its number, 0 to 1; what its owners like, 0 to 1 each
FOR_PIXELS vec4 v_more;   // more of that; w: 1 for balconies on each storey
FOR_PIXELS vec4 v_foot;   // colour; 1 for bricks; of WOODWORK: what it is
FOR_PIXELS vec3 v_wood;   // of doors, gates and shutters
FOR_PIXELS vec4 v_shade;  // what stands out by a metre throws it so far aside and down; how dark it is; 1 below a gable; on a GABLE: hung with tiles, 2: with boards

const float SHUTTERS = 1.0, BEAMS = 2.0, GABLE_BEAMS = 3.0, GATE = 4.0;

float chance(vec3 p)
{
    p = fract(p * vec3(0.1031, 0.1030, 0.0973));
    p += dot(p, p.yzx + 33.33);
    return fract((p.x + p.y) * p.z);
}

// Between 1 and -1, as a cosine of so many turns, at a tenth of the price.
float wave(float turns) { return 4.0 * abs(fract(turns) - 0.5) - 1.0; }
vec3 wave(vec3 turns) { return 4.0 * abs(fract(turns) - 0.5) - 1.0; }

#ifdef VERTEX

void vertex(inout vec3 world, inout vec3 normal, vec3 local, vec4 numbers)
{
    int number = int(a_extra1.x + 0.5), style = number % 8 * 3, street = number / 8 * 2;
    float seed = a_extra0.w;
    v_wall = vec4(a_extra0.xyz, a_extra1.y);
    v_window = styles[style];
    v_house = vec4(seed, fract(seed * vec3(19.0, 23.0, 29.0)));
    v_more = vec4(fract(seed * vec3(37.0, 41.0, 43.0)), styles[style + 1].x);
    v_foot = vec4(to_linear(styles[style + 2].rgb) * 0.78, a_extra1.w);

    v_wood = paints[street + (v_more.z < 0.5 ? 0 : 1)].rgb * (0.8 + 0.4 * v_house.z);

    vec3 along = cross(normal, vec3(0.0, 1.0, 0.0));
    float facing = dot(normal, sun_direction.xyz);
    float sun = clamp(4.0 * facing, 0.0, 1.0) * clamp(sun_light.g, 0.0, 1.0);
    vec2 slant = vec2(dot(along, sun_direction.xyz), sun_direction.y) / max(facing, 0.2);
    v_shade = vec4(mix(vec2(0.0, 1.2), clamp(slant, vec2(-2.5, 0.3), vec2(2.5)), sun), mix(0.22, 0.55, sun), a_extra1.z);
#ifdef LIGHT_BELOW
    if (night() < 0.01)
        world = vec3(0.0);
#endif
}

#else

float window_number(float column, float storey) { return chance(vec3(column, storey, mod(v_house.x * 10007.0, 977.0))); }

vec3 lamp_behind(float own, bool is_shop)
{
    vec3 color = is_shop ? vec3(1.0, 0.70, 0.40) : mix(vec3(1.0, 0.45, 0.15), vec3(1.0, 0.66, 0.36), fract(own * 57.0));
    if (!is_shop && fract(own * 29.0) > 0.87) // the evening's film
        color = vec3(0.16, 0.33, 0.95) * (0.75 + 0.25 * wave(1.4 * seconds() + 40.0 * own) * wave(0.83 * seconds()));
    float is_lit = clamp(20.0 * ((is_shop ? 0.85 : 0.62) * lit_windows() - own), 0.0, 1.0); // one after the other
    return color * (is_lit * (0.6 + 0.8 * fract(own * 13.0)));
}

#ifdef SHADE_BELOW
void surface(inout Surface s)
{
    float beyond = max(max(-v_texture.x, v_texture.x - v_wall.x), 0.0), away = v_texture.y;
    float near = max(1.0 - length(vec2(beyond, away)) / 1.8, 0.0), sun = clamp(sun_light.g, 0.0, 1.0) * (1.0 - night());
    s.albedo = vec3(0.0);
    s.alpha = step(beyond, away) * near * near * (0.62 - 0.25 * sun); // round a corner each wall has its half
#ifdef DIRECT // finished colours
    s.alpha *= 0.6;
#endif
}
#elif defined(LIGHT_BELOW)
// Hundreds of windows would be too many lamps: what they light is drawn onto the ground.
void surface(inout Surface s)
{
    bool is_shop = v_foot.w > 0.5;
    float u = v_texture.x, away = v_texture.y, columns = v_wall.w;
    float pitch = v_wall.x / max(columns, 1.0), half_size = is_shop ? 0.5 * pitch : 0.5 * v_window.x;
    float spread = 0.3 + 0.4 * away, nearest = clamp(floor(u / pitch), 0.0, columns - 1.0);
    vec3 light = vec3(0.0);
    for (float i = 0.0; i < 2.0; i += 1.0) { // the nearest window and the next one, whose light reaches over
        float column = nearest + i * (u < (nearest + 0.5) * pitch ? -1.0 : 1.0), middle = (column + 0.5) * pitch;
        bool is_there = column > -0.5 && column < columns - 0.5 && abs(middle - v_wall.z) > half_size + 1.1;
        float beam = 1.0 - smoothstep(-spread, spread, abs(u - middle) - half_size);
        light += lamp_behind(window_number(column, 0.0), is_shop) * (float(is_there) * beam);
    }
    light *= is_shop ? 3.0 : 4.5 * smoothstep(0.0, 1.2, away);
    vec2 off = vec2(u - v_wall.z, away);
    if (!is_shop && v_wall.z > 0.0 && v_more.y < 0.93)
        light += vec3(1.0, 0.62, 0.30) * (night() * 5.0 / (1.0 + 0.7 * dot(off, off)));
    float fall = max(1.0 - away / 6.0, 0.0);
    float ground = mix(0.05 + 0.10 * noise(v_place.xz * 0.31).w, 0.45, weather_snow());
    s.albedo = vec3(0.0);
    s.emission = light * (fall * fall * ground);
}
#else

float pixel; // its size on the wall in metres

// Share of the pixel at x that lies between two lines.
float between(float x, float from, float to)
{
    return clamp((min(x + 0.5 * pixel, to) - max(x - 0.5 * pixel, from)) / pixel, 0.0, 1.0);
}

// The same for lines that come again and again.
float lines(float x, float apart, float wide)
{
    float at = abs(fract(x / apart + 0.5) - 0.5) * apart;
    return mix(clamp((0.5 * (wide + pixel) - at) / pixel, 0.0, min(wide / pixel, 1.0)), wide / apart, smoothstep(0.3, 0.7, pixel / apart));
}

vec3 bricks(vec3 wall, vec2 at, bool is_upright)
{
    const float LONG = 0.25, HIGH = 0.078, JOINT = 0.011;
    at = is_upright ? at.yx : at;
    float row = floor(at.y / HIGH), x = at.x + (is_upright ? 0.0 : 0.5 * LONG * mod(row, 2.0));
    float near = 1.0 - smoothstep(0.015, 0.05, pixel), own = mix(0.5, chance(vec3(floor(x / LONG), row, 3.0)), near);
    vec3 stone = wall * (0.84 + 0.24 * own) * vec3(1.0, 0.98 + 0.04 * own, 0.96 + 0.08 * own);
    return mix(stone, wall * 0.5 + vec3(0.10, 0.095, 0.085), max(lines(at.y, HIGH, JOINT), near * lines(x, LONG, JOINT)));
}

vec3 boards(vec3 paint, float x, float wide, float grain)
{
    float own = fract(sin(floor(x / wide) * 127.1) * 43758.5453);
    return paint * (0.88 + 0.2 * mix(own, 0.5, smoothstep(0.3, 0.7, pixel / wide)) + 0.1 * grain) * (1.0 - 0.6 * lines(x, wide, 0.014));
}

// Tiles that hang on a wall, with round ends.
vec3 hung(vec3 tile, vec2 at)
{
    vec2 c = at / vec2(0.21, 0.18);
    float row = floor(c.y), x = c.x + 0.5 * mod(row, 2.0), aside = fract(x) - 0.5;
    float own = chance(vec3(floor(x), row, 5.0)), near = 1.0 - smoothstep(0.03, 0.09, pixel);
    float above = fract(c.y) - 0.5 + sqrt(0.25 - aside * aside); // the end of the tile
    tile *= 0.92 + 0.10 * wave(at.y / 1.44 + 0.5 * abs(wave(at.x / 3.36)));
    return tile * mix(0.88, (0.78 + 0.34 * own) * (1.0 - 0.5 * smoothstep(0.10, 0.0, abs(above))), near);
}

// Below the roofs across the street a pane mirrors no sky: there one sees through it.
float rough_pane(vec2 slope)
{
    vec2 there = v_texture + slope * 22.0;
    return mix(0.08, 0.45, smoothstep(0.4, -0.4, there.y - 6.0 - 1.8 * wave(there.x / 14.0)));
}

// Where one who looks through `q` on a pane meets the room behind it; `room`: left, floor, right, ceiling, as on the pane.
// `side`: 0 for the back wall, 1 for one at the side, 2 below, 3 above.
vec3 meet_room(vec2 q, vec2 slope, vec4 room, float deep, out int side)
{
    vec2 way = slope + vec2(1e-4), until = (vec2(way.x > 0.0 ? room.z : room.x, way.y > 0.0 ? room.w : room.y) - q) / way;
    float at = min(min(until.x, until.y), deep);
    side = at == deep ? 0 : until.x < until.y ? 1 : way.y < 0.0 ? 2 : 3;
    return vec3(q + slope * at, at);
}

// Goods from near: round, with a label and what is printed on it. `at` runs from -1 to 1 and from 0 to 1.
vec3 packet(vec3 paint, vec2 at, float own)
{
    float near = 1.0 - smoothstep(0.004, 0.02, pixel), label = step(abs(at.y - 0.42), 0.2) * step(abs(at.x), 0.72);
    float print = step(abs(at.y - 0.49), 0.05) + step(abs(at.y - 0.33), 0.022) * step(0.3, fract(at.x * (2.0 + 3.0 * own)));
    vec3 seen = mix(paint, mix(vec3(0.62, 0.58, 0.48), 0.4 * paint.brg, print * step(abs(at.x), 0.55)), label);
    return mix(paint, seen * (1.15 - 0.6 * at.x * at.x) * (0.85 + 0.25 * smoothstep(0.0, 0.1, 1.0 - at.y)), near);
}

// A shop's has full shelves round the walls, each with its own goods, and rows of lamps below the ceiling.
vec3 shop_behind(vec2 q, vec2 slope, float number, out vec3 lit)
{
    int side;
    vec3 at = meet_room(q, slope, vec4(-3.1, 0.12, 3.4, 2.75), 4.6, side);
    vec2 p = side == 0 ? at.xy : side == 1 ? at.zy : at.xz;
    vec3 trade = fract(number * vec3(0.37, 0.61, 0.83));
    vec2 box = p / vec2(0.14 + 0.5 * trade.x * trade.x, 0.30 + 0.3 * trade.y);
    float own = chance(vec3(floor(box), number)), far = smoothstep(0.02, 0.09, pixel);
    bool is_thing = fract(box.y) > 0.12 && fract(box.y) < 0.5 + 0.4 * own && fract(box.x) > 0.08;
    vec3 thing = vec3(0.33, 0.29, 0.23) + 0.15 * wave(0.35 * own + trade.z + vec3(0.0, 0.3, 0.6));
    vec3 goods = mix(is_thing ? packet(thing, vec2(fract(box.x) - 0.54, fract(box.y) - 0.12) / vec2(0.46, 0.38 + 0.4 * own), own) : vec3(0.10, 0.07, 0.05), vec3(0.22, 0.19, 0.16), far);
    vec3 paint = side == 3 ? vec3(0.6) : side == 2 ? vec3(0.26, 0.22, 0.18) : goods;
    vec2 from_lamp = abs(fract(p / vec2(1.3, 1.5)) - 0.5);
    lit = paint * (1.5 - 0.16 * at.z) + (side == 3 && max(from_lamp.x, from_lamp.y) < 0.13 ? 4.0 : 0.0);
    return paint * (0.24 - 0.045 * at.z);
}

#if DETAIL > 0
// A home's has a lamp, a picture and a cupboard. `lit` is what the lamp makes of it.
vec3 room_behind(vec2 q, vec2 slope, vec2 half_size, float own, vec3 paper, out vec3 lit)
{
    float other = fract(own * 57.0), third = fract(own * 91.0), floor_at = -half_size.y - SILL, top = half_size.y + 0.45;
    int side;
    vec3 at = meet_room(q, slope, vec4(other - 2.3, floor_at, other + 1.3, top), 3.4, side), lamp = vec3(other - 0.5, top - 0.5, 1.6);
    vec3 paint = side == 3 ? vec3(0.6) : side == 2 ? vec3(0.20, 0.11, 0.06) : paper;
    if (side == 0) {
        vec2 from_picture = abs(at.xy - vec2(1.2 * third - 0.9, 0.25)), from_board = abs(at.xy - vec2(1.6 * other - 0.6, floor_at));
        paint = max(from_picture.x - 0.1, from_picture.y) < 0.24 ? vec3(0.25 * third, 0.12, 0.22 * other) : paint;
        paint = max(from_board.x - 0.55, from_board.y - 0.8 - third) < 0.0 ? vec3(0.09, 0.045, 0.022) : paint;
    }
    float bulb = lamp.z < at.z ? 1.0 - smoothstep(0.10, 0.15, length(q + slope * lamp.z - lamp.xy)) : 0.0;
    lit = paint * (4.2 / (0.7 + dot(at - lamp, at - lamp))) + 5.0 * bulb;
    return paint * (0.24 - 0.06 * at.z);
}
#endif

// What one sees through the opening: `p` from its middle. Frame, curtains, and what stands on the sill.
void add_window(inout Surface s, vec2 p, vec2 size, vec2 place, vec2 slope, float detail)
{
    const float DEEP = 0.13;
    vec2 half_size = 0.5 * size, q = p + slope * DEEP, from_edge = half_size - abs(q);
    float inside = min(from_edge.x, from_edge.y), own = window_number(place.x, place.y), other = fract(own * 57.0), third = fract(own * 91.0);
    vec2 in_sun = half_size - abs(q + v_shade.xy * vec2(DEEP, DEEP));
    float light = 1.0 - v_shade.z * (1.0 - smoothstep(-0.02, 0.03, min(in_sun.x, in_sun.y)));

    float across = size.x > 2.0 ? fract(q.x + 0.5) - 0.5 : q.x;
    float frame = max(between(inside, -1.0, 0.07), size.x > 0.95 ? between(across, -0.035, 0.035) : 0.0);
    if (v_house.w < 0.35)
        frame = max(frame, between(q.y - 0.18 * size.y, -0.025, 0.025));

    // Neighbours never have the same.
    float habit = mod(place.x + 2.0 * place.y + floor(v_house.x * 10007.0), 5.0);
    vec2 c = q + slope * 0.1;
    float up = c.y + half_size.y, aside = abs(c.x) / half_size.x;
    float drapes = habit < 0.5 ? 0.45 + 0.25 * other : habit < 1.5 ? 0.72 + 0.1 * other : 2.0;
    float blind = habit > 3.5 ? 0.25 + 0.35 * other : habit > 2.5 ? 0.08 : 0.0;
    float net = habit > 1.5 && habit < 2.5 ? 0.42 + 0.1 * other : 0.0;
    float folds = 0.82 + 0.18 * wave(c.x * 10.0) * detail;
    float cloth = max(step(drapes, aside) * folds, max(step(size.y * (1.0 - blind), up) * (0.86 + 0.14 * step(0.3, fract(up * 22.0)) * detail),
        step(up, size.y * net + 0.015 * wave(c.x * 6.5)) * folds * 0.85));
    vec3 dye = 0.34 + 0.10 * wave(0.6 * v_more.z + 0.25 * other + vec3(0.02, 0.20, 0.36));
#if DETAIL > 0
    vec3 lit, room = room_behind(q, slope, half_size, own, 0.30 + 0.16 * wave(third + vec3(0.0, 0.12, 0.28)), lit);
#else
    vec3 room = vec3(0.022, 0.024, 0.028) * (0.6 + 1.1 * up / size.y), lit = vec3(0.55 + 0.9 * smoothstep(1.1, 0.0, length(c - vec2(0.3 * other - 0.15, 0.25) * size)));
#endif
    vec3 seen = mix(room, dye, cloth), glow = mix(lit, 2.2 * dye, min(cloth, 1.0));
#if DETAIL > 0 // a plant on the sill
    if (third < 0.6) {
        vec2 pot = vec2(c.x - (other - 0.5) * 0.5 * size.x, up - 0.06);
        float leaves = length((pot - vec2(0.0, 0.27)) / vec2(0.15, 0.16 + 0.06 * third)) - 0.9 - 0.2 * wave(7.0 * pot.x + own) * wave(6.0 * pot.y);
        bool is_pot = abs(pot.x) < 0.055 + 0.2 * pot.y && pot.y < 0.13;
        if ((leaves < 0.0 || is_pot) && size.x < 2.0) {
            seen = is_pot ? vec3(0.22, 0.10, 0.06) : vec3(0.03, 0.065, 0.02);
            glow *= 0.14;
        }
    }
#endif
    const vec3 WHITE = vec3(0.69);
    if (inside < 0.0) { // the wall's thickness
        s.albedo *= from_edge.y < 0.0 && q.y < 0.0 ? 1.0 : 0.75 * light;
        return;
    }
    frame *= detail;
    s.albedo = mix(seen, WHITE, frame) * light;
    s.rough = mix(rough_pane(slope), 0.5, frame);
    s.spec = 2.2 - 1.7 * frame; // two panes
    s.normal = normalize(s.normal + vec3(other - 0.5, 0.6 * third - 0.2, 0.5 - other) * (0.12 - 0.12 * frame)); // no two hang alike
    s.emission += lamp_behind(own, false) * glow * 0.85 * (1.0 - frame);
#if DETAIL == 0 // where nothing else mirrors the sky
    s.emission += (0.15 - 0.22 * s.rough) * (1.0 - frame) * mix(sky_top.rgb, sky_horizon.rgb, 0.5);
#endif
}

// What lies a metre behind the wall is seen so far aside and above.
vec2 slope_of_sight(vec3 normal, float detail)
{
#if DETAIL > 0
    vec3 along = cross(normal, vec3(0.0, 1.0, 0.0));
    return vec2(dot(v_away, along), v_away.y) / max(-dot(v_away, normal), 0.15 * length(v_away)) * detail;
#else
    return vec2(0.0);
#endif
}

// Goods right behind the pane: books, bottles, hats; each shop has its own. Above them one looks into the shop.
void add_shop_window(inout Surface s, float x, float f, float pitch, float column, float detail)
{
    const float BEHIND = 0.3;
    float seed = v_house.x, number = floor(seed * 10007.0 + 0.5), own = window_number(column, 0.0);
    float shade = smoothstep(0.0, 0.22, 2.47 - f) * 0.5 + 0.5; // of the lintel
    if (abs(x) > 0.5 * pitch - 0.34 || f < 0.485 || f > 2.405 || abs(f - 2.0) < 0.03) {
        s.albedo = vec3(0.05, 0.07, 0.06) * shade;
        s.rough = 0.5;
        return;
    }
    vec2 slope = slope_of_sight(s.normal, detail);
    vec3 lit, seen = shop_behind(vec2(x, f), slope, number, lit);
    vec2 at = vec2(x, f) + slope * BEHIND;
    float trade = fract(seed * 613.0), size_of_all = fract(seed * 2311.0);
    float apart = trade < 0.4 ? 0.36 : trade < 0.75 ? 0.55 : 0.8, each = mix(0.10, 0.5, size_of_all * size_of_all) * (0.7 + apart);
    float board = (at.y - 0.55) / apart, row = floor(board), up = fract(board), along = at.x / each + 7.0 * row;
    float one = chance(vec3(floor(along), row, number)), two = fract(one * 91.0), three = fract(one * 37.0);
    float narrow = fract(seed * 331.0) > 0.55 && up > 0.3 + 0.2 * two ? 0.45 : 1.0; // necks, handles, crowns
    bool has_board = row >= 0.0 && row * apart < 0.7, is_board = has_board && up <= 0.03 / apart;
    bool stands = has_board && one > 0.2 && up < 0.42 + 0.45 * two && abs(fract(along) - 0.5) < (0.26 + 0.2 * three) * narrow;
    vec3 paint = 0.5 + 0.5 * wave(seed * 97.0 + vec3(0.0, 0.33, 0.67));
    vec3 thing = mix(mix(vec3(0.40, 0.30, 0.20), paint, 0.5), three > 0.5 ? vec3(0.62, 0.55, 0.42) : paint.brg * 0.5, two);
    thing = packet(thing, vec2((fract(along) - 0.5) / ((0.26 + 0.2 * three) * narrow), up / (0.42 + 0.45 * two)), one);
    if (is_board || stands) { // lamps shine on it from above
        seen = is_board ? vec3(0.16, 0.11, 0.07) : thing * (0.25 + 0.2 * up);
        lit = (is_board ? vec3(0.4, 0.28, 0.18) : thing) * (0.5 + 0.8 * up);
    }
    s.albedo = seen * shade;
    s.rough = rough_pane(slope);
    s.emission += (lamp_behind(own, true) + vec3(0.26, 0.22, 0.17) * (1.0 - night())) * lit * (0.5 + 0.5 * shade); // open by day
}

// It creeps up from the ground, and hardly gets below the eaves.
void let_rain(inout vec3 wall, float h, float eaves, float uneven)
{
    float below = max(1.0 - 0.7 * (eaves - h + 2.0 * v_shade.w), 0.0);
    wall *= 1.0 - 0.5 * below * below; // the overhang hides the sky
    wall *= seen_by_wall(h);
    wall *= 1.0 - weather_wet() * (0.03 + vec3(0.30, 0.28, 0.25) * smoothstep(0.2, 0.9, 1.1 - h + 0.8 * (uneven - 0.5)));
}

// Below a window: with its shade, and drips from both its ends.
void add_ledge_below(inout vec3 wall, vec2 p, vec2 size, float own, float detail)
{
    vec2 beyond = abs(p) - 0.5 * size;
    float below = -0.5 * size.y - p.y;
    if (beyond.x < 0.1 && below > 0.0) {
        wall = mix(wall, mix(vec3(0.50, 0.49, 0.47), vec3(0.57, 0.60, 0.65), weather_snow()), between(below, 0.0, 0.06));
        wall *= 1.0 - v_shade.z * between(below, 0.06, 0.06 + 0.08 * v_shade.y);
        float run = 0.25 + 0.5 * fract(own * 31.0 + 0.37 * step(0.0, p.x));
        wall *= 1.0 - 0.2 * smoothstep(0.08, 0.0, abs(beyond.x - 0.02)) * smoothstep(run, 0.0, below) * detail;
    }
}

vec3 plastered(vec3 wall, vec4 broad, vec4 fine) { return wall * 0.80 * (0.86 + 0.13 * broad.x + 0.04 * broad.w + 0.06 * fine.y); }

const vec2 GABLE_WINDOW = vec2(1.0, 1.25);

// From the middle of the nearest window below a roof.
vec2 in_gable(vec2 at)
{
    float column = v_wall.w > 1.5 ? step(0.5 * v_wall.x, at.x) : 0.5;
    return vec2(at.x - 0.5 * v_wall.x - 1.7 * (column - 0.5), at.y - v_wall.y - 0.55 - 0.5 * GABLE_WINDOW.y);
}

#ifdef WOODWORK
const float SHUTTER = 0.46; // its outer edge

vec3 beam_paint(float grain) { return (v_house.y < 0.65 ? vec3(0.075, 0.042, 0.026) : 0.55 * v_wood) * (0.85 + 0.3 * grain); }

// How much of the pixel is beams: beside and below a window, whose column is `pitch` wide, and a strut towards a corner.
float beams(vec2 at, float pitch, vec2 size, bool has_strut)
{
    const float WIDE = 0.16;
    float aside = abs(at.x), half_size = 0.5 * size.x, top = SILL + size.y;
    float cover = max(max(between(aside, half_size, half_size + WIDE), between(aside, 0.5 * (pitch - WIDE), 99.0)),
        max(max(between(at.y, -0.02, WIDE), between(at.y, SILL - 0.12, SILL)), between(at.y, top, top + WIDE)));
    vec2 field = aside < half_size ? vec2(size.x, SILL - 0.12 - WIDE) : vec2(0.5 * (pitch - WIDE) - half_size - WIDE, top - WIDE);
    vec2 in_field = vec2(aside < half_size ? at.x + half_size : 0.5 * (pitch - WIDE) - aside, at.y - WIDE);
    float slant = 1.0 / length(field), strut = abs(in_field.y * field.x - in_field.x * field.y) * slant;
    if (aside < half_size) // crossed
        strut = min(strut, abs(in_field.y * field.x - (field.x - in_field.x) * field.y) * slant);
    if (aside < half_size ? at.y < SILL : has_strut && at.y < top)
        cover = max(cover, between(strut, -1.0, 0.065));
    return cover;
}

float gable_beams(vec2 at)
{
    float columns = v_wall.w, up = at.y - v_wall.y, pitch = columns > 1.5 ? 1.7 : 2.3;
    float aside = abs(at.x - 0.5 * v_wall.x), outer = 0.5 * pitch * max(columns, 1.0);
    if (aside < outer)
        return max(between(up, -1.0, 0.18), beams(vec2(in_gable(at).x, up + SILL - 0.55), pitch, GABLE_WINDOW, false));
    return max(max(between(up, -1.0, 0.18), between(abs(mod(aside - outer, 1.2) - 0.6), 0.52, 1.0)), lines(up - 0.47, 1.41, 0.14));
}

// How much of the pixel is a shutter beside a window, whose middle is `p` away.
float shutters(vec2 p, vec2 size)
{
    vec2 beyond = abs(p) - 0.5 * size;
    return between(beyond.x, 0.03, SHUTTER) * between(beyond.y, -9.0, 0.03);
}

vec3 shutter_paint(vec2 p, vec2 size, float grain)
{
    vec2 beyond = abs(p) - 0.5 * size, heart = vec2(abs(beyond.x - 0.245), p.y - 0.28 * size.y);
    float rim = min(min(beyond.x - 0.03, SHUTTER - beyond.x), 0.03 - beyond.y);
    vec3 wood = v_wood * (1.25 - 0.45 * lines(p.y, 0.075, 0.025) * between(rim, 0.06, 9.0)) * (0.9 + 0.2 * grain);
    return wood * (1.0 - 0.8 * smoothstep(0.012, 0.0, length(vec2(heart.x, heart.y - 0.7 * heart.x)) - 0.055));
}

// Of a garage; `p` from the middle of its foot.
vec4 gate(vec2 p, float grain)
{
    const vec2 SIZE = vec2(1.18, 2.08);
    vec2 from_edge = SIZE - vec2(abs(p.x), p.y), half_leaf = vec2(abs(abs(p.x) - 0.59), abs(p.y - 1.04));
    vec3 wood = v_wood * (0.9 + 0.2 * grain);
    const vec3 PALE = vec3(0.58, 0.56, 0.50);
    if (v_house.w < 0.4) // panels
        wood *= 1.0 - 0.45 * max(lines(p.x, 0.59, 0.05), lines(p.y - 0.02, 0.52, 0.05));
    else if (v_house.w < 0.75) { // two leaves with a cross each
        float cross_beam = abs(half_leaf.x * 1.04 - half_leaf.y * 0.59) / 1.2, rim = min(0.59 - half_leaf.x, 1.04 - half_leaf.y);
        wood = mix(wood * (1.0 - 0.35 * lines(p.x, 0.148, 0.02)), PALE, max(between(cross_beam, -1.0, 0.05), between(rim, -1.0, 0.09)));
        wood *= 1.0 - 0.8 * between(abs(p.x), -1.0, 0.012);
    } else // slats
        wood *= 1.0 - 0.4 * lines(p.y, 0.26, 0.03);
    if (v_house.w < 0.4 || v_house.w > 0.75) { // with a row of panes
        vec2 pane = vec2(abs(fract(p.x / 0.59) - 0.5) * 0.59, abs(p.y - 1.81));
        wood = mix(wood, PALE, between(pane.x, -1.0, 0.23) * between(pane.y, -1.0, 0.16));
        wood = mix(wood, vec3(0.03, 0.04, 0.05), between(pane.x, -1.0, 0.19) * between(pane.y, -1.0, 0.12));
    }
    wood *= 1.0 - v_shade.z * between(from_edge.y, -1.0, 0.10 * v_shade.y);
    float beyond = -min(from_edge.x, from_edge.y);
    return vec4(mix(vec3(0.58, 0.57, 0.54), wood, between(beyond, -99.0, 0.0)), between(beyond, -99.0, 0.12));
}
#endif

// Grooves between upright boards, on walls that have them.
vec3 boarded(vec3 wall, float u) { return v_window.w > 0.0 ? wall * (1.0 - 0.22 * lines(u, v_window.w, 0.1 * v_window.w)) : wall; }

// Whether a house has a window there: below its eaves, and none behind the door.
bool has_window(float column, float storey)
{
    float eaves = v_wall.y, door = v_wall.z, columns = v_wall.w, pitch = v_wall.x / max(columns, 1.0);
    bool is_before_door = storey < 0.5 && abs((column + 0.5) * pitch - door) < v_window.x * 0.5 + 1.1;
    return columns > 0.5 && storey * STOREY + SILL + v_window.y + 0.085 < eaves && !is_before_door;
}

// Geraniums before the windows of some houses; in winter fir twigs.
bool has_flowers(float own) { return v_window.x > 0.9 && v_house.y > 0.55 && fract(own * 77.0) < 0.75; }

// How the lamp above the door lights the wall.
vec3 lamplight(vec2 at)
{
    vec2 off = at - vec2(v_wall.z, 2.3);
    float up = v_wall.y - 2.3, above = v_shade.w / (1.0 + 2.2 * up * up); // it ends where the gable begins
    bool burns = v_wall.z > 0.0 && v_more.y < 0.93;
    return vec3(1.0, 0.62, 0.30) * (float(burns) * night() * 2.4 * max(1.0 / (1.0 + 2.2 * dot(off, off)) - above, 0.0));
}

void surface(inout Surface s)
{
    float u = v_texture.x, h = v_texture.y;
    pixel = max(fwidth(u), fwidth(h)) + 1e-5;
    float detail = 1.0 - smoothstep(0.15, 0.5, pixel);
#ifdef OPENING
    const float CASING = 0.07;
    vec2 size = v_wall.xy - 2.0 * CASING;
    s.rough = 0.6;
    if (max(abs(u) - 0.5 * size.x, abs(h) - 0.5 * size.y) < 0.0)
        add_window(s, v_texture, size, vec2(v_wall.z, 7.0), 0.6 * slope_of_sight(s.normal, detail), detail);
#elif defined(RAILING)
    float up = h + 0.5 * v_wall.y;
    vec4 fine = noise(vec2(u, h) * 0.7), leaves = noise(vec2(u, h) * 1.9);
    s.rough = 0.6;
    s.alpha = (v_house.y < 0.6 ? lines(u, 0.11, 0.022) : lines(u, 0.14, 0.11)) * between(up, 0.05, 1.0);
    s.alpha = max(s.alpha, max(between(up, 0.08, 0.12), between(up, 0.96, 1.02)));
    if (v_wall.z < 0.5 && abs(u) < 0.5 * v_wall.x - 0.12) { // boxes before it, in which something hangs and stands
        vec3 petals = v_more.z < 0.6 ? vec3(0.52, 0.035, 0.04) : vec3(0.60, 0.20, 0.30);
        vec3 plants = mix(mix(vec3(0.03, 0.07, 0.02), vec3(0.09, 0.16, 0.04), fine.w), petals, smoothstep(0.50, 0.58, fine.y) * season.x);
        float grown = season.x * smoothstep(0.0, 0.05, min(up - 0.97 + 0.35 * leaves.x, 1.02 + 0.2 * leaves.z - up));
        float box = between(up, 0.80, 0.97);
        s.albedo = mix(mix(s.albedo, vec3(0.15, 0.07, 0.04), box), plants, grown);
        s.alpha = max(s.alpha, max(box, grown));
    }
#else
    float wide = v_wall.x, eaves = v_wall.y, door = v_wall.z, columns = v_wall.w;
    float pitch = wide / max(columns, 1.0), column = floor(u / pitch), x = u - (column + 0.5) * pitch;
    float storey = floor(h / STOREY), f = h - storey * STOREY;
#ifdef WOODWORK
    const float THICK = 0.04;
    vec4 fine = mix(noise(v_texture * vec2(1.0, 1.4)), vec4(0.5), smoothstep(0.015, 0.05, pixel));
    if (v_foot.w == SHUTTERS && abs(abs(x) - 0.5 * (v_window.x + SHUTTER)) > 0.5 * SHUTTER + 0.1 + pixel)
        discard;
    vec2 size = v_window.xy, thrown = THICK * v_shade.xy;
    vec3 paint = beam_paint(fine.x);
    float cover = 0.0, shade = 0.0;
    if (v_foot.w == GATE) {
        vec4 seen = gate(vec2(u - door, h), fine.y);
        paint = seen.rgb;
        cover = seen.a;
    } else if (v_foot.w == GABLE_BEAMS) {
        cover = gable_beams(v_texture);
        shade = gable_beams(v_texture + thrown);
    } else {
        bool fits = has_window(column, storey);
        vec2 p = vec2(x, f - SILL - 0.5 * size.y);
        if (v_foot.w == BEAMS && storey > 0.5) {
            bool is_outer = (column < 0.5 && x < 0.0) || (column > columns - 1.5 && x > 0.0);
            cover = beams(vec2(x, f), pitch, size, is_outer);
            shade = beams(vec2(x, f) + thrown, pitch, size, is_outer);
        } else if (fits) {
            paint = shutter_paint(p, size, fine.x);
            cover = shutters(p, size);
            shade = shutters(p + thrown, size);
        }
        vec2 beyond = abs(p) - 0.5 * size;
        float below = -0.5 * size.y - p.y, box = DETAIL > 0 && has_flowers(window_number(column, storey)) ? 0.24 : 0.06;
        if (fits && (beyond.x < 0.02 ? below > -0.3 && below < box : beyond.x < 0.1 && below > 0.0 && below < 0.06)) // a sill and its flowers stand out further
            cover = shade = 0.0;
        if (v_shade.w < 0.5 && wide > 4.0 && abs(u - 0.17) < 0.05) // so does the downpipe
            cover = shade = 0.0;
    }
    shade *= v_shade.z * (1.0 - cover);
    s.alpha = cover + shade;
    if (s.alpha < 0.01)
        discard;
    let_rain(paint, h, eaves, 0.5);
    s.albedo = paint * (cover / s.alpha);
    s.emission = s.albedo * lamplight(v_texture);
    s.rough = 0.8;
#else
    vec4 broad = noise(vec2(u + v_house.x * 91.0, h) * 0.13), fine = noise(vec2(u, h) * vec2(1.0, 1.4));
    fine = mix(fine, vec4(0.5), smoothstep(0.015, 0.05, pixel)); // it comes again each metre, which shows from afar
    vec3 wall = s.albedo;
    s.rough = 0.85;

#if defined(GABLE)
    const vec2 SIZE = GABLE_WINDOW;
    vec2 p = in_gable(v_texture);
    if (v_shade.w > 1.5) // against the west wind
        wall = boards(0.9 * wall, u, 0.17, fine.y);
    else if (v_shade.w > 0.5)
        wall = hung(wall, vec2(u, h));
    else if (v_foot.w > 0.5)
        wall = bricks(wall * (0.70 + 0.14 * broad.x + 0.20 * fine.x), vec2(u, h), false);
    else
        wall = boarded(plastered(wall, broad, fine), u);
    if (columns > 0.5)
        add_ledge_below(wall, p, SIZE, v_house.z, detail);
    s.albedo = wall;
    if (columns > 0.5 && max(abs(p.x) - 0.5 * SIZE.x, abs(p.y) - 0.5 * SIZE.y) < 0.0)
        add_window(s, p, SIZE, vec2(u < 0.5 * wide ? 0.0 : 2.0, 9.0), slope_of_sight(s.normal, detail), detail);

#elif defined(SHOP)
    wall = v_foot.w > 0.5 ? bricks(wall * (0.70 + 0.14 * broad.x + 0.20 * fine.x), vec2(u, h), false) : plastered(wall, broad, fine);
    let_rain(wall, h, eaves, broad.z);
    s.albedo = wall;
    if (columns > 0.5 && h > 2.5) // the board above
        s.albedo = mix(vec3(0.30, 0.05, 0.04), vec3(0.04, 0.10, 0.14), step(0.5, fract(v_house.x * 7.0)));
    else if (columns > 0.5 && h > 0.42 && h < 2.47) { // up to the door
        float from = column * pitch, to = from + pitch;
        from = u > door ? max(from, door + 0.95) : from;
        to = u < door ? min(to, door - 0.95) : to;
        x = u - 0.5 * (from + to);
        if (to - from > 1.3 && abs(x) < 0.5 * (to - from) - 0.275)
            add_shop_window(s, x, h, to - from, column, detail);
    }

#elif defined(PLAIN)
    bool is_hall = columns > 0.5;
    float middle = (column + 0.5) * pitch;
    vec2 size = v_window.xy;
    wall = v_foot.w > 0.5 ? bricks(wall * (0.70 + 0.14 * broad.x + 0.20 * fine.x), vec2(u, h), false) : plastered(wall, broad, fine);
    wall = h < v_window.z ? v_foot.rgb * (0.95 + 0.08 * fine.y) : boarded(wall, u);
    let_rain(wall, h, eaves, broad.z);
    s.albedo = wall;
    vec2 p = vec2(u - middle, f - SILL - 0.5 * size.y);
    bool fits = is_hall && storey * STOREY + SILL + size.y + 0.085 < eaves && abs(middle - door - 2.0) > 6.2;
    if (fits && max(abs(p.x) - 0.5 * size.x, abs(p.y) - 0.5 * size.y) < 0.0)
        add_window(s, p, size, vec2(4.0 * column + floor(x + 2.0), storey), slope_of_sight(s.normal, detail), detail);
    if (is_hall) {
        vec2 gate = vec2(abs(u - door - 4.0) - 1.9, h - 3.4);
        if (door > 0.0 && max(gate.x, gate.y) < 0.1) // for lorries
            s.albedo = max(gate.x, gate.y) > 0.0 ? vec3(0.10, 0.11, 0.12) : v_wood * (1.0 - 0.4 * lines(h, 0.55, 0.03)) * (0.9 + 0.2 * fine.x);
    } else if (door > 0.0 && columns > -0.5) { // of boards, too
        p = vec2(abs(u - door), h - 0.1);
        float leaf = between(p.x, -1.0, 0.45) * between(p.y, 0.0, 1.95), frame = between(p.x, -1.0, 0.53) * between(p.y, 0.0, 2.03);
        vec3 wood = boards(v_wood, u, 0.15, fine.y) * (1.0 - 0.4 * between(abs(p.y - 0.95), 0.6, 0.72));
        s.albedo = mix(mix(s.albedo, vec3(0.45, 0.44, 0.42), frame), wood, leaf);
    }

#else // a house: windows in rows that fit below the eaves
    vec2 size = v_window.xy, p = vec2(x, f - SILL - 0.5 * size.y), beyond = abs(p) - 0.5 * size;
    bool fits = h > 0.0 && has_window(column, storey);
    float own = window_number(column, storey);

    vec3 even = s.normal, along = cross(s.normal, vec3(0.0, 1.0, 0.0));
#ifdef BRICK
    // Upright ones above windows, and round the house between two storeys
    bool is_upright = (fits && beyond.x < 0.1 && p.y > 0.5 * size.y && beyond.y < 0.25) || (v_more.x < 0.6 && storey > 0.5 && f < 0.25 && h < eaves - 1.0);
    wall = bricks(wall * (0.70 + 0.14 * broad.x + 0.20 * fine.x), vec2(u, is_upright ? f : h), is_upright);
#else
    wall = boarded(plastered(wall, broad, fine), u);
#endif
    if (h < v_window.z)
        wall = v_foot.rgb * (0.95 + 0.08 * fine.y);
#if DETAIL > 0 // never quite even
    float close = 1.0 - smoothstep(0.01, 0.05, pixel);
    vec2 grain = fine.yw - 0.5;
    wall *= 1.0 + close * (0.06 * grain.x + 0.05 * grain.y);
    s.normal = normalize(s.normal + (grain.x * along + vec3(0.0, grain.y, 0.0)) * 0.05 * close);
#endif
    let_rain(wall, h, eaves, broad.z);
    if (v_shade.w < 0.5) // rafters
        wall = mix(wall, vec3(0.10, 0.062, 0.038), lines(u, 0.8, 0.1) * between(h, eaves - 0.17, eaves));

    if (v_more.w > 0.5 && h > v_window.z + 0.5 && f > 0.05 && f < 0.85) { // balconies
        wall = vec3(0.73, 0.73, 0.71) * (1.0 - 0.4 * between(f, 0.05, 0.14)) * (1.0 - 0.3 * lines(u, 2.6, 0.06));
        fits = false;
    }
    if (fits)
        add_ledge_below(wall, p, size, own, detail);
    s.albedo = wall;
    if (fits && max(beyond.x, beyond.y) < 0.0) {
        s.normal = even;
        add_window(s, p, size, vec2(column, storey), slope_of_sight(even, detail), detail);
    }

#if DETAIL > 0
    float box = f - SILL + 0.24;
    if (fits && has_flowers(own) && box > 0.0 && beyond.x < 0.02) {
        vec3 petals = v_more.z < 0.6 ? vec3(0.52, 0.035, 0.04) : vec3(0.60, 0.20, 0.30);
        vec3 leaves = mix(vec3(0.03, 0.07, 0.02), vec3(0.09, 0.16, 0.04), fine.w);
        vec3 plants = mix(leaves, petals, smoothstep(0.50, 0.58, fine.y) * season.x);
        if (box < 0.24 + 0.22 * fine.y) {
            s.albedo = mix(s.albedo, box < 0.17 ? vec3(0.12, 0.055, 0.03) * (0.7 + box) : plants, mix(0.6, 1.0, detail));
            s.emission = vec3(0.0);
            s.rough = 0.9;
        }
    }
#endif

    s.emission += s.albedo * lamplight(v_texture);
    float across = (u - 0.17) / 0.05; // the downpipe, with a clip each two metres
    if (abs(across) < 1.0 && v_shade.w < 0.5 && wide > 4.0 && h > 0.1) {
        s.albedo = mix(s.albedo, vec3(0.20, 0.21, 0.215) * (1.0 - 0.4 * lines(h, 2.0, 0.05)), detail);
        s.normal = normalize(s.normal + along * across * 0.8);
        s.rough = 0.45;
    }
#endif
#endif
#endif
}
#endif
#endif
)glsl"
