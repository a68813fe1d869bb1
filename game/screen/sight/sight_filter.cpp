#include "game/screen/sight/sight_filter.h"

#include <algorithm>

static const SurfaceHook GOGGLES{"goggles", "", R"(
uniform vec4 goggles; // dark rim, glares, inside a dome
uniform vec4 glares[8]; // place, radius in picture heights: below 0 of a dome

const vec3 GREY = vec3(0.299, 0.587, 0.114);
float grain(vec2 at, float speed)
{
    vec2 p = floor(at * picture.xy / max(picture.y / 540.0, 1.0)) + floor(seconds() * speed) * vec2(17.0, 59.0);
    vec3 q = fract(p.xyx * 0.1031);
    q += dot(q, q.yzx + 33.33);
    return fract((q.x + q.y) * q.z);
}
// Painted things: pure red is heat, pure green glows; blue says how much. Names are written in green and blue.
float is_hot(vec3 c) { return smoothstep(0.3, 0.7, c.r - c.g); }
float is_glowing(vec3 c) { return smoothstep(0.3, 0.7, c.g - c.r); }
float is_text(vec3 c) { return smoothstep(0.25, 0.6, min(c.g, c.b) - c.r); }

#if defined(NIGHT)
const vec3 GLARE = vec3(0.75, 1.0, 0.78);
vec3 view(vec2 at)
{
    float light = dot(screen(at).rgb, GREY), around = 0.0;
    for (int i = 0; i < 6; i++) { // bright things bleed
        float angle = float(i) * 1.0472 + 0.3;
        around += dot(screen(at + vec2(cos(angle), sin(angle)) * vec2(picture.y / picture.x, 1.0) * 0.012).rgb, GREY);
    }
    light = 0.78 * light + 0.22 * around / 6.0;
    light = 1.12 * light / (light + 0.12); // lit places keep their detail
    light += (grain(at, 24.0) - 0.5) * mix(0.16, 0.04, light);
    return mix(vec3(0.01, 0.07, 0.03), vec3(0.42, 1.0, 0.5), light) * (0.25 + 0.75 * light);
}

#elif defined(THERMAL)
const vec3 GLARE = vec3(1.0, 0.93, 0.7);
vec3 palette(float t)
{
    const vec3 COLORS[6] = vec3[6](vec3(0.02, 0.02, 0.10), vec3(0.20, 0.04, 0.42), vec3(0.66, 0.10, 0.36),
        vec3(0.96, 0.42, 0.08), vec3(1.0, 0.84, 0.26), vec3(1.0, 1.0, 0.92));
    t = clamp(t, 0.0, 0.999) * 5.0;
    int from = int(t);
    return mix(COLORS[from], COLORS[from + 1], t - float(from));
}
vec3 view(vec2 at)
{
    vec3 c = screen(at).rgb;
    float cold = 0.02 + 0.34 * dot(c, GREY) + 0.03 * (grain(at, 12.0) - 0.5);
    return mix(mix(palette(cold), vec3(1.0), is_text(c)), palette(0.45 + 0.55 * c.b), is_hot(c));
}

#else
const vec3 GLARE = vec3(1.0);
vec3 view(vec2 at)
{
    vec3 c = screen(at).rgb;
    float light = dot(c, GREY), around = 0.0, near = 0.0;
    for (int i = 0; i < 8; i++) {
        float angle = float(i) * 0.7854;
        vec2 way = vec2(cos(angle), sin(angle)) * vec2(picture.y / picture.x, 1.0);
        around += 0.125 * is_glowing(screen(at + way * 0.009).rgb);
        near += 0.125 * dot(screen(at + way * 0.003).rgb, GREY);
    }
    // People are but a few dots: a dark world with bright edges shows them.
    float seen = 0.12 + 1.2 * light * light + 3.0 * abs(light - near);
    vec3 world = vec3(0.32, 0.38, 0.44) * seen * (0.9 + 0.1 * sin(at.y * picture.y * 1.5708));
    vec3 red = mix(vec3(0.55, 0.02, 0.03), vec3(1.0, 0.75, 0.35), c.b * c.b);
    return mix(world + vec3(0.9, 0.08, 0.05) * around, red, is_glowing(c));
}

#endif

#ifdef JAMMED
vec3 jammed(vec2 at)
{
    float disturbed = goggles.z, dazzled = 0.0;
    for (int i = 0; i < int(goggles.y); i++) {
        vec4 place = clip_from_eye * vec4(glares[i].xyz - camera.xyz, 1.0);
        vec2 way = (at - 0.5 - 0.5 * place.xy / place.w) * vec2(picture.x / picture.y, 1.0);
        float away = length(way) / abs(glares[i].w);
        if (glares[i].w < 0.0)
            disturbed = max(disturbed, 1.0 - smoothstep(0.85, 1.1, away));
        else {
            float angle = atan(way.y, way.x), turn = sin(seconds() * 5.0 + angle * 4.0);
            float rays = (0.75 + 0.25 * sin(angle * 9.0 + 3.0 * turn)) * (0.92 + 0.08 * sin(seconds() * 61.0));
            dazzled += rays / (1.0 + 9.0 * away * away * away) + 0.12 * exp(-abs(way.y) * 60.0) / (1.0 + away);
        }
    }
    // Torn into stripes that jump to the side, with snow.
    float stripe = grain(vec2(0.5, floor(at.y * 42.0) / 42.0), 9.0);
    vec3 c = view(at + vec2((stripe - 0.5) * 0.16 * disturbed * step(0.45, stripe), 0.0));
    c = mix(c, vec3(grain(at, 30.0)) * vec3(0.75, 0.8, 0.9), disturbed * (0.35 + 0.35 * stripe));
    return mix(c, GLARE, clamp(dazzled * 1.5, 0.0, 1.0));
}
#else
#define jammed view
#endif

vec3 filtered(vec2 at)
{
    float edge = length((at - 0.5) * vec2(min(picture.x / picture.y, 1.35), 1.0));
    float rim = (1.0 - 0.35 * smoothstep(0.45, 0.95, edge)) * (1.0 - goggles.x * smoothstep(0.50, 0.62, edge));
    return jammed(at) * rim;
}
)"};

SightFilter::SightFilter() : ScreenFilter("Sichtfilter", GOGGLES) { show(SightMode::OFF); }

void SightFilter::show(SightMode mode, bool has_rim, const Jamming& jamming)
{
    is_on = mode != SightMode::OFF;
    material.switches = mode == SightMode::NIGHT ? "NIGHT" : mode == SightMode::THERMAL ? "THERMAL" : "ENEMY";
    if (jamming.is_in_dome || !jamming.glares.empty())
        material.switches += " JAMMED";
    const std::size_t count = std::min(jamming.glares.size(), MOST_GLARES);
    std::vector<float> glares;
    for (std::size_t i = 0; i < count; ++i) {
        const Jamming::Glare& glare = jamming.glares[i];
        glares.insert(
            glares.end(), {glare.place.x, glare.place.y, glare.place.z, glare.is_dome ? -glare.size : glare.size});
    }
    glares.resize(4 * MOST_GLARES);
    material.set("goggles", has_rim, static_cast<float>(count), jamming.is_in_dome);
    material.set("glares", std::move(glares));
}
