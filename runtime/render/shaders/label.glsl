R"glsl(
// Letters in the world, from a distance field: sharp at any size. Drawn on the finished picture, so colours stay exact.
#ifdef VERTEX
layout(location = 0) in vec3 a_place;
layout(location = 1) in vec2 a_texture;
layout(location = 2) in vec4 a_color;
layout(location = 3) in vec2 a_grown; // by how many pixels of the field the letter grows; 1: behind walls, too
out vec2 v_texture;
out vec4 v_color;
flat out vec2 v_grown;
void main()
{
    v_texture = a_texture;
    v_color = a_color;
    v_grown = a_grown;
    gl_Position = clip_from_eye * vec4(a_place - camera.xyz, 1.0);
}
#else
in vec2 v_texture;
in vec4 v_color;
flat in vec2 v_grown;
out vec4 o_color;
uniform sampler2D t_a;
uniform sampler2D t_b; // depth of the 3D picture, which may have another size
uniform vec4 numbers;  // atlas size, reach of the field in pixels, 1 / window size
void main()
{
    float inside = (texture(t_a, v_texture).r - 0.5) * 2.0 * numbers.y;
    vec2 step_ = fwidth(v_texture) * numbers.x;
    float pixel = max(max(step_.x, step_.y), 1e-4) * 0.7;
    float alpha = v_color.a * clamp((inside + v_grown.x) / pixel + 0.5, 0.0, 1.0);
    if (v_grown.y < 0.5)
        alpha *= step(gl_FragCoord.z, texture(t_b, gl_FragCoord.xy * numbers.zw).r + 2e-6);
    o_color = vec4(v_color.rgb, alpha);
}
#endif
)glsl"
