#include "game/core/environment/sky_program.h"

#include "files/content.h"
#include "models/texture.h"

#include <string>

// Values are vec4 throughout; directions and colours lie in xyz. Colours are amounts of light, developed() at the end.
static const SurfaceHook SKY{"sky", "", R"(
uniform vec4 top_color, horizon_color, ground_color;
uniform vec4 sun_dir, sun_color, sun_amount;
uniform vec4 moon_dir;
uniform vec4 moon;        // amount, glow, mip level
uniform vec4 moon_east, moon_north; // as long as its picture has these sides at a distance of 1
uniform vec4 night;       // stars, Milky Way, planets
uniform vec4 sky_x, sky_y, sky_z;
uniform vec4 planet_dir[5], planet_color[5]; // brightness in planet_dir.w
uniform vec4 comet_dir, comet_tail_dir, comet, comet_more; // head, tail length, width, curve; amount, transmit, angle
uniform vec4 clouds;      // cover, time, darkness, transmit
uniform vec4 veil;        // x: how much fog lies before the sky, straight up
uniform sampler2D star_tex, milkyway_tex, moon_tex, cloud_tex;

float c_hash(vec2 p)
{
    vec2 q = fract(p * vec2(123.34, 456.21));
    q += dot(q, q + 45.32);
    return fract(q.x * q.y);
}
float c_noise(vec2 p)
{
    vec2 i = floor(p), g = fract(p), w = g * g * (3.0 - 2.0 * g);
    return mix(mix(c_hash(i), c_hash(i + vec2(1, 0)), w.x), mix(c_hash(i + vec2(0, 1)), c_hash(i + vec2(1, 1)), w.x), w.y);
}
// How dense clouds are: as much, as varied and as broad as four octaves of noise, but with round tops.
float clouds_at(vec2 p, float fine)
{
    float broad = textureLod(cloud_tex, 0.1 * p, 0.0).r - 0.5;
    float small = textureLod(cloud_tex, vec2(0.42 * p.x - 0.34 * p.y, 0.34 * p.x + 0.42 * p.y) + 0.08, 0.0).r - 0.5;
    return 0.47 + 0.736 * broad + 0.288 * fine * small;
}
vec3 comet_light(vec3 d)
{
    vec3 k = normalize(comet_dir.xyz);
    if (dot(d, k) <= 0.0)
        return vec3(0);
    vec3 axis = normalize(comet_tail_dir.xyz - k * dot(comet_tail_dir.xyz, k)), side = cross(k, axis);
    vec3 o = d - k * dot(d, k);
    float along = dot(o, axis), across = dot(o, side), a = acos(min(dot(d, k), 1.0)), h = comet.x;
    vec3 light = vec3(1.0, 0.97, 0.9)
        * (3.0 * exp(-pow(a / h, 2.0)) + 0.9 * exp(-pow(a / (2.5 * h), 2.0)) + 0.14 * exp(-pow(a / (12.0 * h), 2.0)));
    float u = along / (1.35 * comet.y);
    if (u > 0.0 && u < 1.1) { // ion tail, straight away from the sun
        float w = 3.0 * h + 0.3 * comet.z * u, rays = 0.65 + 0.7 * c_noise(vec2(across / w * 1.6 + 7.0, along * 55.0));
        light += vec3(0.30, 0.58, 1.0) * 1.15 * exp(-pow(across / w, 2.0)) * pow(clamp(1.0 - u, 0.0, 1.0), 0.75) * rays;
    }
    float cb = cos(comet_more.z), sb = sin(comet_more.z), along2 = along * cb + across * sb;
    u = along2 / comet.y;
    if (u > 0.0 && u < 1.15) { // dust tail, broad and bent
        float w = 4.0 * h + comet.z * u, x = -along * sb + across * cb - comet.w * u * u;
        light += vec3(1.0, 0.95, 0.82) * 0.85 * exp(-pow(x / w, 2.0)) * pow(clamp(1.0 - u, 0.0, 1.0), 1.05);
    }
    return light * comet_more.x * smoothstep(-0.02, 0.2, d.y);
}

// atan(p.y, p.x) and asin(z) as shares of a turn and of half a one, as exact as the star map needs them, and cheaper.
float turns(vec2 p)
{
    vec2 size = abs(p);
    float low = min(size.x, size.y) / max(max(size.x, size.y), 1e-6), q = low * low;
    float angle = low * (0.159046 + q * (-0.05129 + q * (0.023711 - q * 0.006498)));
    angle = size.y > size.x ? 0.25 - angle : angle;
    angle = p.x < 0.0 ? 0.5 - angle : angle;
    return p.y < 0.0 ? -angle : angle;
}
float half_turns(float z)
{
    float x = min(abs(z), 1.0), rest = sqrt(1.0 - x) * (0.499979 + x * (-0.067518 + x * (0.023638 - x * 0.0059617)));
    return z < 0.0 ? rest - 0.5 : 0.5 - rest;
}
vec2 on_star_maps(vec3 d)
{
    vec3 e = vec3(dot(d, sky_x.xyz), dot(d, sky_y.xyz), dot(d, sky_z.xyz));
    return vec2(turns(e.xy), 0.5 - half_turns(e.z));
}

// Powers of a cosine, whose logarithm is taken once. Not pow(): its results are so small that processors stumble over
// them, for a fifth of a frame.
float log_of(float cosine) { return log2(max(cosine, 1e-4)); }
float near(float log_of_cosine, float steepness) { return exp2(max(steepness * log_of_cosine, -40.0)); }

vec4 sky(vec3 d)
{
    vec3 to_sun = normalize(sun_dir.xyz);
    float h = d.y, t = max(dot(d, to_sun), 0.0), sun_log = log_of(t), sun_near = near(sun_log, 6.0), clear = exp2(-veil.x / max(h + 0.03, 0.03));
    vec3 color = h >= 0.0 ? mix(top_color.rgb, horizon_color.rgb, pow(1.0 - min(h, 1.0), 2.4))
                          : mix(0.55 * horizon_color.rgb, ground_color.rgb, clamp(-5.0 * h, 0.0, 1.0));
    color += sun_color.rgb * ((0.28 * sun_near + 0.4 * near(sun_log, 64.0)) * sun_amount.x * (1.0 - 0.5 * clamp(h, 0.0, 1.0)));
    float disc = 3.0 * sun_amount.x * smoothstep(0.9993, 0.9997, t) * clear * clear;
    color += sun_color.rgb * disc;

    float c = dot(d, normalize(moon_dir.xyz)), moon_log = log_of(c), moon_light = moon.x * moon.y;
    vec3 beyond = vec3(0.35, 0.45, 0.75) * (near(moon_log, 900.0) * moon_light * 0.525); // the clouds
#ifdef STARS
    beyond += vec3(0.62, 0.68, 0.85) * (textureLod(milkyway_tex, on_star_maps(d), 0.0).r * night.y * 0.105 * smoothstep(0.0, 0.25, h));
#endif

    float block = 0.0, relief = 0.0; // where all is grey, eyes see small differences
    if (clouds.x > 0.001 && h > 0.0) {
        float fade = smoothstep(0.0, 0.14, h);
        vec3 shade = 0.575 * (top_color.rgb + horizon_color.rgb) + 0.12 * (1.0 - night.x) + vec3(0.3, 0.35, 0.5) * (moon_light * 0.15);
        vec3 lit = mix(shade, 1.05 * mix(vec3(1.0), sun_color.rgb, 0.6), 0.85 * sun_amount.x);
        vec2 p = d.xz / (h + 0.25) * 0.9 + vec2(0.004, 0.0015) * clouds.y;
        float fine = min(3.0 * h, 1.0); // would flicker from afar
        float n = clouds_at(p, fine), low = mix(0.78, 0.15, clouds.x), a1 = smoothstep(low, low + 0.15, n);
        if (a1 > 0.0) { // heaps
            float thick = clamp((n - low) / 0.35, 0.0, 1.0), behind = clouds_at(p + 0.12 * normalize(sun_dir.xz + 1e-4), fine);
            float light = clamp(0.62 + 3.5 * (n - behind) - 0.25 * thick, 0.1, 1.0);
            vec3 cloud = mix(shade, lit, light) * (1.0 - 0.55 * clouds.z)
                + sun_color.rgb * (sun_near * t * t * (1.0 - thick) * 0.3 * sun_amount.x);
            // Closed ones are brightest where they are thin, and far off, where one sees below their edge; single ones
            // are no blots before a grey sky.
            float thin = 1.0 - smoothstep(0.26, 0.6, n), far = max(1.0 - 2.6 * h, 0.0);
            relief = clouds.z * (0.50 * thin + 0.22 * far * far + 0.25 * (light - 0.42) - 0.02 + 0.9 * (1.0 - clouds.x) * (1.0 - 0.7 * night())) * a1 * fade;
            color = mix(color, cloud, 0.96 * a1 * fade);
        }
        vec2 p2 = vec2(d.x, 2.5 * d.z) / (h + 0.4) * 0.6 + vec2(0.002 * clouds.y, 3.7); // a high veil
        float high = mix(0.85, 0.45, clouds.x), a2 = smoothstep(high, high + 0.2, clouds_at(p2, 1.0)) * 0.4 * (1.0 - 0.6 * a1);
        color = mix(color, mix(shade, lit, 0.8) * (1.0 - 0.4 * clouds.z), a2 * fade);
        block = 1.0 - (1.0 - 0.96 * a1 * fade) * (1.0 - a2 * fade);
    }
    color += vec3(0.5, 0.58, 0.8) * (near(moon_log, 40.0) * moon_light * block * 0.12);
    float through = 1.0 - block * (1.0 - clouds.w);
    color = developed((color + beyond * through) * (1.0 + relief * vec3(1.10, 1.0, 0.86)));

    // Brighter than all else: it dazzles, and nobody sees its edge, least of all through clouds and fog.
    float bare = (1.0 - block) * clear, open = 1.0;
    color += sun_color.rgb * (bare * (0.5 * bare * disc + sun_amount.x * (1.5 * near(sun_log, 1500.0) + 0.3 * near(sun_log, 180.0))));

    // Far hills and edges of woods close the view: nearer land ends before the horizon.
    if (h < 0.03) {
        vec4 land = textureLod(t_noise, normalize(d.xz + 1e-5) * 0.32, 1.0);
        float skyline = 0.003 + 0.018 * land.x + 0.006 * land.y * land.z;
        vec3 horizon = developed(horizon_color.rgb);
        float bright = dot(horizon, vec3(0.33));
        vec3 hills = mix(horizon, vec3(0.31, 0.42, 0.26) * bright, 0.55);
        hills = mix(hills, vec3(0.55, 0.64, 0.25) * bright, clamp(-10.0 * h, 0.0, 0.85)); // fields, from above
        open = smoothstep(-0.0012, 0.0012, h - skyline);
        color = mix(hills, color, open);
    }
    // Fog lies low: the higher one looks, the more there is to see above it. The moon makes it bright.
    vec3 fog = air_color(d) * (1.0 + 1.6 * moon.x * near(moon_log, 12.0) * night.x) + sun_color.rgb * (0.4 * near(sun_log, 45.0) * sun_amount.x);
    return vec4(mix(fog, color, clear), through * open * clear);
}

#ifdef FINE
// As exp(-x), and cheaper.
float falling(float x)
{
    x = max(1.0 - 0.125 * x, 0.0);
    x *= x;
    x *= x;
    return x * x;
}

vec3 fine_sky(vec3 d, float through)
{
    vec3 light = vec3(0.0);
    float a = smoothstep(0.0, 0.25, d.y);
#ifdef STARS
    light += vec3(1.0, 0.97, 0.92) * pow(textureLod(star_tex, on_star_maps(d), 0.0).r, 1.35) * night.x * 1.9 * a;
    for (int i = 0; i < 5; i++) {
        float away = 2.0 - 2.0 * dot(d, planet_dir[i].xyz), b = planet_dir[i].w, size = 0.0017 + 0.0004 * b; // squared
        light += planet_color[i].rgb * (b * (2.2 * falling(away / (size * size)) + 0.12 * falling(away * 6944.0)) * night.z * a);
    }
#endif
#ifdef MOON
    vec4 disc = textureLod(moon_tex, 0.5 + vec2(dot(d, moon_east.xyz), -dot(d, moon_north.xyz)), moon.z);
    vec3 surface = 2.0 * disc.rgb * disc.rgb * mix(vec3(1.0, 0.72, 0.5), vec3(1), smoothstep(0.0, 0.3, moon_dir.y));
    light = mix(light, surface, disc.a * moon.x * step(0.0, dot(d, moon_dir.xyz))); // the air lies before it
#endif
    light *= through;
#ifdef COMET
    light += comet_light(d) * min(0.423 + 0.577 * through, 2.5 * through); // more of it than of stars: 0.55, not 0.22
#endif
    return light;
}
#endif
)"};

static Shared<Texture> sky_map(const char* name)
{
    Shared<Texture> map = Texture::load(content_path(std::string("textures/sky/") + name));
    if (map)
        map->has_mipmaps = false; // a star would vanish in smaller levels
    return map;
}

Shared<Material> make_sky_material()
{
    auto material = share<Material>();
    material->name = "Himmel";
    material->hook = &SKY;
    material->set("star_tex", sky_map("stars.png"));
    material->set("milkyway_tex", sky_map("milkyway.png"));
    material->set("cloud_tex", sky_map("clouds.png"));
    return material;
}
