R"glsl(
// What all programs of a frame share. Same order as struct FrameBlock; only vec4 and mat4, so both sides lie alike.
layout(std140) uniform Frame {
    mat4 clip_from_eye;    // for places less the camera's: far from the middle of a map, whole places lose centimetres in it
    vec4 shadow_rows[3];   // from a place less the camera's into the nearest map
    vec4 shadow_parts[3];  // from there into each map: factor of x and y, offsets
    vec4 shadow_steps[3];  // x: metres that a surface is moved along its normal; y: what the far maps need more of it
    vec4 camera;           // place; w: seconds
    vec4 camera_right;
    vec4 camera_up;
    vec4 camera_forward;
    vec4 lens;             // half width and half height of the view one metre ahead, where its middle is
    vec4 weather;          // wet, snow, wind, track time
    vec4 sun_direction;    // towards it; w: shadow maps in use, 0, 1 or 3
    vec4 sun_light;        // linear colour x energy; w: 1 with highlights
    vec4 moon_direction;   // w: how many windows are lit, 0 to 1
    vec4 moon_light;
    vec4 sky_top;          // linear, as all below
    vec4 sky_horizon;
    vec4 sky_ground;
    vec4 ambient;
    vec4 fog;              // w: density per metre
    vec4 fog_glow;         // w: how much of its density it loses with each metre of height
    vec4 sky_film;         // exposure of red, green and blue, contrast: see developed()
    vec4 light_grid;       // corner x, corner z, cells a metre, texels that the fullest cell needs
    vec4 picture;          // width, height, 1 / width, 1 / height
    vec4 shadow_reach;     // metres of each map; w: 1 / pixels
    vec4 look;             // exposure, glow, night, clouds
    vec4 open_sky;         // corner of its picture, 1 / metres of a side, strength of the shade in it
    vec4 bright_side;      // towards the brighter side of the sky, the longer the brighter; w: how much of the sun comes from all over it
    uvec4 for_pixels[5];   // colours from above with eight bits of precision, see unpacked()
};

// Software renderers look up each number for each pixel by itself: this saves half of it.
vec4 unpacked(uvec2 two)
{
    return uintBitsToFloat(uvec4(two.x << 16, two.x & 0xffff0000u, two.y << 16, two.y & 0xffff0000u));
}
#define pixel_sun() unpacked(for_pixels[0].xy)    // as sun_light
#define pixel_fog() unpacked(for_pixels[0].zw)    // as fog
#define pixel_around() unpacked(for_pixels[1].xy) // light from all around; w: haze, what any surface returns of it
#define pixel_above() unpacked(for_pixels[1].zw)  // what comes to it with each unit of normal.y; w: share of it towards the sun
#define pixel_reaches() unpacked(for_pixels[3].zw) // as shadow_reach
#define pixel_fog_glow() unpacked(for_pixels[4].xy) // as fog_glow
#define pixel_limit() unpacked(for_pixels[4].zw).xyz // 1 / what the sky can make of a wall, what comes to it with each unit of normal.y; 1 if the sun is only an afterglow
#define pixel_dusk() unpacked(for_pixels[4].zw).w // 1 while the sun is low

vec3 light_around(vec3 normal)
{
    vec4 above = pixel_above();
    float dusk = pixel_dusk() * min(normal.y, 0.0); // what looks down sees the dim ground, not the bright horizon
    return max(pixel_around().rgb + above.rgb * (normal.y - dusk + above.w * dot(normal, sun_direction.xyz)), vec3(0.0))
        * (1.0 + 0.6 * dusk);
}
// What the sky lights is no brighter than the sky: else white walls would glow in the rain, in the shade and by night.
vec3 below_sky(vec3 albedo, vec3 from_sky, vec3 sun, vec3 normal, vec2 shares)
{
    vec3 limit = pixel_limit(), light = albedo * (from_sky + sun * limit.z);
    return light * shares.x / (1.0 + light.g * (limit.x + limit.y * max(normal.y, 0.0))) + albedo * sun * ((1.0 - limit.z) * shares.y);
}

#define seconds() camera.w
#ifdef DRY // software renderers run through both sides of every "if"
#define weather_wet() 0.0
#define weather_snow() 0.0
#else
#define weather_wet() weather.x
#ifdef SNOWLESS
#define weather_snow() 0.0
#else
#define weather_snow() weather.y
#endif
#endif
#define weather_wind() weather.z
#define track_time() weather.w
#define night() look.z
#define lit_windows() moon_direction.w

vec3 to_linear(vec3 c) { return c * (c * (c * 0.305306011 + 0.682171111) + 0.012522878); }

// From light to what a screen shows, and back: unlit things go back first, so that their colour comes out as written.
// The film is x * (2.51 * x + 0.03) / (x * (2.43 * x + 0.59) + 0.14); here it comes in sRGB at once: within a step of
// 255, and with a single root, much cheaper than pow.
vec3 shown(vec3 x)
{
    vec3 t = min(sqrt(max(x * look.x, vec3(0.0))), vec3(2.69));
    return max(t * (t * (t * 242.067 + 5.66584) - 0.369018) / (t * (t * (t * 245.194 - 17.1105) + 43.0094) + 1.0), vec3(0.0));
}
vec3 unfilm(vec3 y)
{
    y = min(y, vec3(0.94));
    vec3 a = 2.51 - 2.43 * y, b = 0.03 - 0.59 * y;
    return (-b + sqrt(b * b + 0.56 * a * y)) / (2.0 * a) / look.x;
}
// The open sky's colours are amounts of light, from bright clouds to the night: see Daylight.
vec3 developed(vec3 light)
{
    light = max(light * sky_film.rgb, vec3(0.0));
    // Between a blue and a red sky lies a pale one: a screen's blue and red would be lilac.
    light.rg += vec2(-0.4, 0.4) * max(min(light.r, light.b) + 0.3 * (1.0 - 0.6 * night()) * max(light.b - light.r, 0.0) - light.g, 0.0);
    vec3 seen = pow(light, sky_film.aaa);
    return unfilm(seen * min(0.9 / max(max(seen.r, seen.g), max(seen.b, 0.01)), 1.0)); // the brightest keeps its colour
}

// Fog lies low, leaves things near by alone and shines where the sun stands behind it.
float clear_air(vec3 away, float distance)
{
    float thinner = 1.0 + pixel_fog_glow().w * max(camera.y + 0.5 * away.y, 0.0);
    return exp2(distance * distance * pixel_fog().w * -1.442695 / ((distance + 18.0) * thinner));
}
vec3 air_color(vec3 direction)
{
    float towards = max(dot(direction, sun_direction.xyz), 0.0);
    towards *= towards;
    return pixel_fog().rgb + pixel_fog_glow().rgb * (towards * towards);
}

vec3 sky_gradient(vec3 d)
{
    vec3 sky_top = unpacked(for_pixels[2].xy).rgb, sky_horizon = unpacked(for_pixels[2].zw).rgb, sky_ground = unpacked(for_pixels[3].xy).rgb;
    // A red horizon is red where the sun is; across from it water and windows mirror blue and grey.
    float red = clamp(3.0 * (sky_horizon.r - sky_horizon.b), 0.0, 1.0);
    vec3 across = dot(sky_horizon, vec3(0.3, 0.5, 0.2)) * vec3(0.72, 0.84, 1.12);
    vec3 horizon = mix(sky_horizon, across, red * clamp(0.6 - 0.8 * dot(d.xz, sun_direction.xz), 0.0, 1.0));
    float up = 1.0 - clamp(d.y, 0.0, 1.0);
    return d.y > 0.0 ? mix(sky_top, horizon, up * up * (0.6 + 0.4 * up))
                     : mix(horizon, sky_ground, clamp(-5.0 * d.y, 0.0, 1.0));
}
)glsl"
