R"glsl(
// Whole-picture steps; one triangle covers it.
#ifdef VERTEX
out vec2 v_at;
void main()
{
    vec2 p = vec2((gl_VertexID & 1) * 4 - 1, (gl_VertexID & 2) * 2 - 1);
    v_at = p * 0.5 + 0.5;
#ifdef BEHIND
    gl_Position = vec4(p, 1.0, 1.0);
#else
    gl_Position = vec4(p, 0.0, 1.0);
#endif
}
#else
in vec2 v_at;
out vec4 o_color;
uniform sampler2D t_a;
uniform sampler2D t_b;
uniform vec4 numbers; // size of a source texel; threshold; strength

vec4 here() { return texelFetch(t_a, ivec2(gl_FragCoord.xy), 0); } // without filtering: much cheaper in software

#ifdef BRIGHT // a quarter of the size: what is brighter than the threshold; weighted, so that single pixels don't sparkle
void main()
{
    vec3 sum = vec3(0.0);
    float weight = 0.0;
    for (int i = 0; i < 4; i++) {
        vec3 c = texture(t_a, v_at + numbers.xy * vec2((i & 1) * 2 - 1, (i & 2) - 1)).rgb;
        float brightest = max(c.r, max(c.g, c.b)), w = 1.0 / (1.0 + brightest);
        sum += c * (w * clamp((brightest - numbers.z) / max(brightest, 1e-3), 0.0, 1.0));
        weight += w;
    }
    o_color = vec4(min(sum / weight, vec3(24.0)), 1.0);
}
#endif

#ifdef DOWN
void main()
{
    o_color = 0.25 * (texture(t_a, v_at + numbers.xy * vec2(-1, -1)) + texture(t_a, v_at + numbers.xy * vec2(1, -1))
        + texture(t_a, v_at + numbers.xy * vec2(-1, 1)) + texture(t_a, v_at + numbers.xy * vec2(1, 1)));
}
#endif

#ifdef UP // blending adds it to the next larger level
void main()
{
    o_color = 0.25 * numbers.w * (texture(t_a, v_at + numbers.xy * vec2(-1, 0)) + texture(t_a, v_at + numbers.xy * vec2(1, 0))
        + texture(t_a, v_at + numbers.xy * vec2(0, -1)) + texture(t_a, v_at + numbers.xy * vec2(0, 1)));
}
#endif

#ifdef TONE_MAP
void main()
{
    vec4 texel = here();
    vec3 c = texel.rgb;
#ifdef GLOW
    c += texture(t_b, v_at).rgb * look.y;
#endif
    // Less than a step of the screen's colours, so that skies show no bands.
    c = shown(c) + (fract(52.98 * fract(dot(floor(gl_FragCoord.xy), vec2(0.0671, 0.00584)))) - 0.5) / 255.0;
#ifdef KEEP_ALPHA
    o_color = vec4(c, texel.a);
#else
    o_color = vec4(c, dot(c, vec3(0.299, 0.587, 0.114))); // brightness for SMOOTH
#endif
}
#endif

#ifdef COPY
void main() { o_color = texture(t_a, v_at); }
#endif

#ifdef SMOOTH // edges, on the finished colours
void main()
{
    vec2 p = 1.0 / vec2(textureSize(t_a, 0)); // cheaper in software than a number from outside
#ifdef SAME_SIZE
    ivec2 at = ivec2(gl_FragCoord.xy), last = textureSize(t_a, 0) - 1;
#define NEAR(x, y) texelFetch(t_a, clamp(at + ivec2(x, y), ivec2(0), last), 0).a
    vec4 m = here();
#else
#define NEAR(x, y) texture(t_a, v_at + vec2(x, y) * p).a
    vec4 m = texture(t_a, v_at);
#endif
    float a = NEAR(-1, -1), b = NEAR(1, -1), c = NEAR(-1, 1), d = NEAR(1, 1);
    float low = min(m.a, min(min(a, b), min(c, d))), high = max(m.a, max(max(a, b), max(c, d)));
    bool is_edge = high - low >= max(0.04, high * 0.1);
    vec2 along = vec2((c + d) - (a + b), (a + c) - (b + d));
    along = clamp(along / (min(abs(along.x), abs(along.y)) + max((a + b + c + d) * 0.03, 0.008)), -8.0, 8.0) * p;
    // Two pixels near by, then two further off. Software renderers do without a branch, but leave a loop when no pixel of
    // a block has an edge; a limit that they know would make them write it out.
    vec3 near = vec3(0.0), wide = vec3(0.0);
    float change = 1.0;
    for (int i = 0, limit = min(textureSize(t_a, 0).x, 4); i < limit; i++) {
        if (!is_edge)
            break;
        vec4 c = textureLod(t_a, v_at + along * ((i & 1) == 0 ? -1.0 : 1.0) * (i < 2 ? 1.0 / 6.0 : 0.5), 0.0);
        near += c.rgb * (i < 2 ? 0.5 : 0.0);
        wide += c.rgb * 0.25;
        // An edge goes on at least to one side; stars and sparks don't and would turn into crosses.
        change = min(change, abs(c.a - m.a));
        is_edge = i != 1 || change <= 0.35 * (high - low);
    }
    float light = dot(wide, vec3(0.299, 0.587, 0.114));
    o_color = vec4(!is_edge ? m.rgb : light < low || light > high ? near : wide, 1.0);
}
#endif

#ifdef FILTER
vec4 screen(vec2 at) { return texture(t_a, at); } // finished colours; `depth` is in metres
vec3 filtered(vec2 at);
void main() { o_color = vec4(filtered(v_at), 1.0); }
#endif
#endif
)glsl"
