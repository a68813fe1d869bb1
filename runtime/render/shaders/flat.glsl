R"glsl(
// The least that drawing the same triangles can cost: what ./bench compares with.
#ifdef VERTEX
layout(location = 0) in vec3 a_place;
layout(location = 8) in vec4 i_row0;
layout(location = 9) in vec4 i_row1;
layout(location = 10) in vec4 i_row2;
void main()
{
    vec4 p = vec4(a_place, 1.0);
    gl_Position = clip_from_eye * vec4(vec3(dot(i_row0, p), dot(i_row1, p), dot(i_row2, p)) - camera.xyz, 1.0);
}
#else
uniform vec4 numbers;
out vec4 o_color;
void main() { o_color = numbers; }
#endif
)glsl"
