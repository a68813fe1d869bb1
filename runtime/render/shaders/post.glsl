R"glsl(
// Whole-picture steps; one triangle covers it.
#ifdef VERTEX
out vec2 v_at;
void main()
{
    vec2 p = vec2((gl_VertexID & 1) * 4 - 1, (gl_VertexID & 2) * 2 - 1);
    v_at = p * 0.5 + 0.5;
    gl_Position = vec4(p, 0.0, 1.0);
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

#ifdef CORNERS // half the size: corners and the feet of things get less light from around
float depth(vec2 at) { return texelFetch(t_a, clamp(ivec2(at), ivec2(0), textureSize(t_a, 0) - 1), 0).r; }
void main()
{
    const float REACH = 0.7; // metres
    vec2 size = vec2(textureSize(t_a, 0)), at = v_at * size;
    float own = depth(at), ahead = dot(vec3(clip_from_eye[0].z, clip_from_eye[1].z, clip_from_eye[2].z), camera_forward.xyz);
    float distance = clip_from_eye[3].z / (2.0 * own - 1.0 - ahead), metre = 2.0 * distance * distance / -clip_from_eye[3].z;
    float reach = min(REACH * 0.5 * size.y / (lens.y * distance), 0.12 * size.y);
    float turn = fract(52.98 * fract(dot(floor(gl_FragCoord.xy), vec2(0.0671, 0.00584)))), dark = 0.0;
    for (int i = 0; i < 3; i++) { // depth runs evenly over flat things: whoever lies deeper than both neighbours is in a corner
        float angle = (float(i) + turn) * 1.047198;
        vec2 aside = vec2(cos(angle), sin(angle)) * reach * (0.35 + 0.65 * fract(turn + 0.618 * float(i)));
        vec2 both = (own - vec2(depth(at + aside), depth(at - aside))) * metre;
        dark += clamp((both.x + both.y) / REACH, 0.0, 1.0) * (1.0 - smoothstep(0.35 * REACH, REACH, max(both.x, both.y)));
    }
    float clear_air = exp2(-distance * fog.w * 1.442695) * (1.0 - smoothstep(25.0, 60.0, distance));
    o_color = vec4(vec3(1.0 - 0.29 * dark * clear_air), 1.0);
}
#endif

#ifdef BLUR
void main()
{
    vec2 p = 1.0 / vec2(textureSize(t_a, 0));
    o_color = 0.25 * (texture(t_a, v_at + p * vec2(-1.5, -0.5)) + texture(t_a, v_at + p * vec2(0.5, -1.5))
        + texture(t_a, v_at + p * vec2(1.5, 0.5)) + texture(t_a, v_at + p * vec2(-0.5, 1.5)));
}
#endif

#ifdef MIRRORS
uniform sampler2D t_emission; // depth
float metres_ahead(vec2 at)
{
    float ahead = dot(vec3(clip_from_eye[0].z, clip_from_eye[1].z, clip_from_eye[2].z), camera_forward.xyz);
    ivec2 size = textureSize(t_emission, 0);
    return clip_from_eye[3].z / (2.0 * texelFetch(t_emission, clamp(ivec2(at * vec2(size)), ivec2(0), size - 1), 0).r - 1.0 - ahead);
}
// Half the size. Wet ground and water lie flat: from each place a ray goes up and away until something in the picture
// stands before it. The sky is in them already.
void main()
{
    float share = textureLod(t_a, v_at, 0.0).a - 1.0, reach = 0.0;
    vec3 sum = vec3(0.0);
    for (int once = 0, limit = min(textureSize(t_emission, 0).x, 1); once < limit; once++) { // see SMOOTH
        if (share < 0.01)
            break;
        vec2 at = (v_at * 2.0 - 1.0) * lens.xy + lens.zw, found = vec2(0.0);
        vec3 ray = camera_forward.xyz + camera_right.xyz * at.x + camera_up.xyz * at.y, place = ray * metres_ahead(v_at);
        ray = normalize(ray) * vec3(1.0, -1.0, 1.0);
        float stride = 0.3, way = stride, hit = 0.0;
        for (int i = 0; i < 14; i++) {
            vec3 p = place + ray * way;
            float ahead = dot(p, camera_forward.xyz);
            at = (vec2(dot(p, camera_right.xyz), dot(p, camera_up.xyz)) / ahead - lens.zw) / lens.xy * 0.5 + 0.5;
            float behind = ahead - metres_ahead(at);
            bool is_behind = behind > 0.0 && behind < 2.0 * stride + 0.5;
            found = is_behind ? at : found;
            hit = is_behind ? 1.0 : hit;
            way -= is_behind ? stride : 0.0;
            stride *= is_behind ? 0.4 : hit > 0.0 ? 1.0 : 1.5;
            way += stride;
        }
        vec2 edge = smoothstep(vec2(0.0), vec2(0.08), found) * smoothstep(vec2(0.0), vec2(0.08), 1.0 - found);
        vec3 seen = min(textureLod(t_a, found, 0.0).rgb, vec3(2.0)); // a lamp's glass would be a few stray dots
        sum = (seen - sky_gradient(ray)) * (hit * edge.x * edge.y);
        // Wet stones are uneven: the further what they mirror is from them, the longer it is drawn out towards the eye.
        float distance = length(place);
        reach = 0.001 + min(mix(0.06, 0.012, smoothstep(0.2, 0.6, share)) * way / ((way + distance) * lens.y), 0.07);
    }
    o_color = vec4(sum, reach);
}
#endif

#ifdef SOFT_MIRRORS
void main()
{
    ivec2 pixel = ivec2(gl_FragCoord.xy), size = textureSize(t_a, 0);
    vec4 middle = here();
    vec3 sum = middle.rgb;
    float all = 1.0, stride = 0.3 * middle.a * float(size.y), from = fract(0.618 * float(pixel.x) + 0.5 * float(pixel.y)) - 3.5;
    for (int i = 0; i < 7 && stride > 0.3; i++) {
        vec4 beside = texelFetch(t_a, ivec2(pixel.x, clamp(pixel.y + int((from + float(i)) * stride), 0, size.y - 1)), 0);
        float share = min(1000.0 * beside.a, 1.0); // none of what is no mirror
        sum += beside.rgb * share;
        all += share;
    }
    o_color = vec4(sum / all, 1.0);
}
#endif

#ifdef TONE_MAP
uniform sampler2D t_normal;   // what CORNERS found
uniform sampler2D t_emission; // what MIRRORS found
void main()
{
    vec4 texel = here();
    vec3 c = texel.rgb;
#ifdef DARK_CORNERS
    c *= texelFetch(t_normal, ivec2(gl_FragCoord.xy) / 2, 0).r;
#endif
#ifdef MIRRORED
    c = max(c + texture(t_emission, v_at).rgb * max(texel.a - 1.0, 0.0), vec3(0.0));
#endif
#ifdef GLOW
    c += texture(t_b, v_at).rgb * look.y;
#endif
    // Less than a step of the screen's colours, so that skies show no bands.
    c = shown(c) + (fract(52.98 * fract(dot(floor(gl_FragCoord.xy), vec2(0.0671, 0.00584)))) - 0.5) / 255.0;
    o_color = vec4(c, min(texel.a, 1.0));
}
#endif

#ifdef COPY
void main() { o_color = texture(t_a, v_at); }
#endif

#ifdef ENLARGE // edges stay sharp and run smoothly: what lies along them counts from further off than what lies across
vec4 share_of(vec3 color, vec2 away)
{
    float far = min(dot(away, away), 4.0), near = 1.0 - 0.25 * far;
    return vec4(color, 1.0) * (near * near * (1.0 - 0.55 * far));
}
void main()
{
    ivec2 last = textureSize(t_a, 0) - 1;
    vec2 at = v_at * vec2(last + 1) - 0.5, part = fract(at);
    ivec2 first = ivec2(floor(at));
#define FROM(x, y) texelFetch(t_a, clamp(first + ivec2(x, y), ivec2(0), last), 0).rgb
    // The nearest four are f, g, j and k.
    vec3 b = FROM(0, -1), c = FROM(1, -1), e = FROM(-1, 0), f = FROM(0, 0), g = FROM(1, 0), h = FROM(2, 0);
    vec3 i = FROM(-1, 1), j = FROM(0, 1), k = FROM(1, 1), l = FROM(2, 1), n = FROM(0, 2), o = FROM(1, 2);
    vec4 shares = vec4(1.0 - part.x, part.x, 1.0 - part.x, part.x) * vec4(1.0 - part.yy, part.yy);
    vec4 to_right = vec4(g.g - e.g, h.g - f.g, k.g - i.g, l.g - j.g), to_top = vec4(j.g - b.g, k.g - c.g, n.g - f.g, o.g - g.g);
    vec2 slope = vec2(dot(to_right, shares), dot(to_top, shares));
    // Where one way is up and the next down there is no edge, but leaves or a fence: they stay soft.
    float steepness = length(slope), clear = steepness / max(length(vec2(dot(abs(to_right), shares), dot(abs(to_top), shares))), 0.01);
    float edge = clamp(5.0 * steepness - 0.3, 0.0, 1.0) * clear * clear;
    vec2 across = steepness < 0.003 ? vec2(1.0, 0.0) : slope / steepness, along = vec2(-across.y, across.x);
    across *= 1.0 + 0.25 * edge;
    along *= 1.0 - 0.45 * edge;
    mat2 to_edge = mat2(across.x, along.x, across.y, along.y);
#define SHARE(color, x, y) share_of(color, to_edge * (vec2(x, y) - part))
    vec4 sum = SHARE(b, 0, -1) + SHARE(c, 1, -1) + SHARE(e, -1, 0) + SHARE(f, 0, 0) + SHARE(g, 1, 0) + SHARE(h, 2, 0)
        + SHARE(i, -1, 1) + SHARE(j, 0, 1) + SHARE(k, 1, 1) + SHARE(l, 2, 1) + SHARE(n, 0, 2) + SHARE(o, 1, 2);
    o_color = vec4(clamp(sum.rgb / sum.a, min(min(f, g), min(j, k)), max(max(f, g), max(j, k))), 1.0);
}
#endif

#ifdef SMOOTH // edges, on the finished colours; green is nearly as bright as all three
void main()
{
    ivec2 pixel = ivec2(gl_FragCoord.xy), at = clamp(pixel, ivec2(5), textureSize(t_a, 0) - 6);
#define NEAR(x, y) texelFetch(t_a, at + ivec2(x, y), 0).rgb
    vec3 m = here().rgb, up = NEAR(0, 1), right = NEAR(1, 0), down = NEAR(0, -1), left = NEAR(-1, 0), mean = 0.25 * (up + right + down + left);
    float a = up.g, b = right.g, c = down.g, d = left.g;
    float lowest = min(min(a, b), min(c, d)), highest = max(max(a, b), max(c, d)), low = min(m.g, lowest), high = max(m.g, highest);
    bool is_star = highest < 0.2 && highest - lowest < 0.02 && m.g > highest + 0.06, is_edge = high - low >= max(0.06, high * 0.125) && !is_star && at == pixel;
    // Both ways along the edge, the further the less it slants. Whole pixels: software takes twice as long for what lies
    // between them.
    vec2 along = vec2(c - a, b - d), size = abs(along);
    float less = min(size.x, size.y), longer = 0.45 / (less + max(mean.g * 0.06, 0.004));
    int far = int(clamp(max(size.x, size.y) * longer, 1.0, 4.0) + 0.5);
    ivec2 way = ivec2(sign(along)), ahead = size.x > size.y ? ivec2(way.x * far, 0) : ivec2(0, way.y * far);
    ivec2 aside = ahead + (size.x > size.y ? ivec2(0, way.y) : ivec2(way.x, 0));
#define BOTH(way) (texelFetch(t_a, at + way, 0).rgb + texelFetch(t_a, at - way, 0).rgb)
    vec3 smoothed = 0.4 * m + 0.3 * mix(BOTH(ahead), BOTH(aside), less * longer);
    bool is_smoother = smoothed.g >= low && smoothed.g <= high;
    // What is thin and runs aslant would be beads, gaps between leaves would be stars.
    float beside = min(abs(a + c - 2.0 * m.g), abs(b + d - 2.0 * m.g));
#ifdef SMALL // there a whole fence is as thin
    beside *= 0.4;
#endif
    smoothed = mix(is_smoother ? smoothed : m, mean, 0.42 * beside / max(high - low, 0.01));
    o_color = vec4(is_edge ? smoothed : m, 1.0);
}
#endif

#ifdef FILTER
vec4 screen(vec2 at) { return texture(t_a, at); } // finished colours; `depth` is in metres
vec3 filtered(vec2 at);
void main() { o_color = vec4(filtered(v_at), 1.0); }
#endif
#endif
)glsl"
