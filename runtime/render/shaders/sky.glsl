R"glsl(
#ifdef VERTEX
out vec2 v_at;
void main()
{
    v_at = vec2((gl_VertexID & 1) * 4 - 1, (gl_VertexID & 2) * 2 - 1);
    gl_Position = vec4(v_at, 1.0, 1.0);
}
#else
in vec2 v_at;
out vec4 o_color;
uniform sampler2D t_noise;

float sky_hash(vec2 p)
{
    p = fract(p * vec2(123.34, 456.21));
    p += dot(p, p + 45.32);
    return fract(p.x * p.y);
}
float sky_noise(vec2 p)
{
    vec2 i = floor(p), f = fract(p);
    f = f * f * (3.0 - 2.0 * f);
    return mix(mix(sky_hash(i), sky_hash(i + vec2(1, 0)), f.x), mix(sky_hash(i + vec2(0, 1)), sky_hash(i + 1.0), f.x), f.y);
}
float sky_clouds(vec2 p)
{
    float sum = 0.0, share = 0.5;
    for (int i = 0; i < 4; i++) {
        sum += share * sky_noise(p);
        p = p * 2.03 + vec2(17.1, 9.2);
        share *= 0.5;
    }
    return sum;
}

#ifdef SURFACE_HOOK
vec4 sky(vec3 direction);
vec3 fine_sky(vec3 direction, float through);
#else
vec4 sky(vec3 d)
{
    vec3 color = sky_gradient(d);
    vec3 sun = sun_light.rgb / max(max(sun_light.r, sun_light.g), 0.001);
    float day = clamp((sun_direction.y + 0.1) * 8.0, 0.0, 1.0) * (1.0 - night());
    float towards = max(dot(d, sun_direction.xyz), 0.0), near = pow(towards, 6.0);
    color += sun * (0.28 * near + 0.4 * pow(towards, 64.0)) * day * (1.0 - 0.5 * clamp(d.y, 0.0, 1.0)) * 0.55;
    color += sun * 12.0 * day * smoothstep(0.9993, 0.9997, towards);
    if (night() > 0.01 && d.y > 0.0) {
        vec2 grid = vec2(atan(d.z, d.x) * 55.0 * sqrt(max(1.0 - d.y * d.y, 0.02)), asin(d.y) * 55.0), cell = floor(grid);
        float chance = sky_hash(cell), size = sky_hash(cell + 31.0);
        vec2 off = fract(grid) - 0.5 - 0.6 * (vec2(sky_hash(cell + 7.0), sky_hash(cell + 13.0)) - 0.5);
        color += mix(vec3(1.0, 0.9, 0.75), vec3(0.75, 0.85, 1.0), size) * step(0.72, chance)
            * (1.0 - smoothstep(0.0, 0.07, length(off))) * night() * (0.08 + 1.6 * pow(size, 4.0)) * smoothstep(0.0, 0.25, d.y);
        float moon = max(dot(d, moon_direction.xyz), 0.0), rim = acos(min(moon, 1.0)) / 0.016;
        color += vec3(0.35, 0.45, 0.75) * pow(moon, 900.0) * 0.5 * night();
        if (rim < 1.0)
            color = mix(color, vec3(1.9, 1.85, 1.7) * (0.75 + 0.25 * sky_hash(floor(d.xy * 900.0))), (1.0 - smoothstep(0.9, 1.0, rim)) * night());
    }
#if DETAIL > 0
    if (d.y > 0.0 && look.w > 0.001) {
        vec3 tint = 0.5 * (sky_top.rgb + sky_horizon.rgb), shade = tint * 1.15 + 0.07 * (1.0 - night());
        vec3 bright = mix(shade, 1.05 * mix(vec3(1.0), sun, 0.6), 0.85 * day);
        vec2 at = d.xz / (d.y + 0.25) * 0.9 + vec2(0.004, 0.0015) * seconds();
        float density = sky_clouds(at), least = mix(0.78, 0.15, look.w), cover = smoothstep(least, least + 0.15, density);
        float behind = sky_clouds(at + 0.12 * normalize(sun_direction.xz + 1e-4)), thick = clamp((density - least) / 0.35, 0.0, 1.0);
        float light = clamp(0.62 + 3.5 * (density - behind) - 0.25 * thick, 0.1, 1.0);
        vec3 cloud = mix(shade, bright, light) + sun * near * towards * towards * (1.0 - thick) * 0.3 * day;
        color = mix(color, cloud, 0.96 * cover * smoothstep(0.0, 0.14, d.y));
    }
#endif
    return vec4(color, 1.0);
}
#endif

// Software renderers take a SOFT picture of a ninth of the size first. Enlarged, it only lacks what is FINE.
uniform sampler2D t_a;
void main()
{
    vec2 at = v_at * lens.xy + lens.zw;
    vec3 direction = normalize(camera_forward.xyz + camera_right.xyz * at.x + camera_up.xyz * at.y);
#ifdef ENLARGED
    o_color = texture(t_a, v_at * 0.5 + 0.5);
#else
    o_color = sky(direction);
#endif
#ifndef SOFT
#ifdef FINE
    o_color.rgb += fine_sky(direction, o_color.a);
#endif
#ifdef FOG_COVERS_SKY
    o_color.rgb = mix(o_color.rgb, fog.rgb, exp2(-max(direction.y, 0.0) * 6.0));
#endif
#ifdef DIRECT
    o_color.rgb = shown(o_color.rgb);
#endif
    o_color.a = 1.0;
#endif
}
#endif
)glsl"
