#pragma once

#include "base/color.h"
#include "base/shared.h"
#include "math/vector2.h"

#include <string>
#include <vector>

class Texture;

// Own code of a material, in GLSL, both parts optional. render/shaders/surface.glsl tells what they may read: place,
// normal, texture place, vertex colour, the instance's numbers, time, weather, camera.
//
//     static const SurfaceHook LAVA{"lava", "", R"(
//     void surface(inout Surface s) { s.emission = s.albedo * (2.0 + sin(seconds() + v_pos.x)); })"};
struct SurfaceHook {
    const char* name;
    const char* vertex;  // void vertex(inout vec3 world, inout vec3 normal, vec3 local, vec4 numbers) {...}
    const char* surface; // void surface(inout Surface s) {...}
};

// How a surface looks. Plain values: copy one, change a field, use it. Changes show in the next picture.
struct Material {
    std::string name; // as in the model file

    // Colours are sRGB. Vertex colour, instance colour and picture multiply the albedo.
    Color albedo = WHITE;
    Shared<Texture> picture;
    Shared<Texture> normal_map; // green is up
    Shared<Texture> emission_picture;
    Color emission = BLACK;
    float emission_energy = 1;
    float roughness = 0.85f;
    float metallic = 0;
    float specular = 0.5f;

    Vector2 picture_scale{1, 1}, picture_offset;
    enum Mapping { BY_MESH, FROM_WORLD_AXES, FROM_OWN_AXES }; // from three axes: no texture places needed
    Mapping mapping = BY_MESH;
    float repeats_per_metre = 1; // for mapping from axes

    enum Blend { SOLID, CUT_OUT, ALPHA, ADD, MULTIPLY };
    Blend blend = SOLID;
    float cut_below = 0.5f; // alpha under which a CUT_OUT pixel is missing

    enum Sides { FRONT, BACK, BOTH };
    Sides sides = FRONT;

    enum Facing { AS_BUILT, TO_CAMERA, UPRIGHT_TO_CAMERA };
    Facing facing = AS_BUILT;
    bool keeps_screen_size = false; // as large as one metre away

    bool is_unshaded = false; // the albedo is then exactly the colour on the screen
    bool has_fog = true;
    bool receives_shadows = true;
    bool tests_depth = true;         // false: seen through walls
    bool uses_vertex_colors = true;  // false: they mean something else to the hook
    bool roughness_in_alpha = false; // of the vertex colour; solid materials of our models do so
    bool is_leaf = false;            // lets light through; both faces keep the crown's normals
    bool is_mirror = false;          // of what stands around it, at the highest quality; in rain all smooth ground is
    float depth_offset = 0;          // above 0: wins against what lies in the same place

    int order = 0; // solid: ground above 0, so that it is drawn last and seldom in vain. Else: higher lies on top

    const SurfaceHook* hook = nullptr;
    std::string switches; // words that its text asks for with #ifdef, as "STARS MOON"; each set is a program of its own
    struct Value {
        std::string name; // of the uniform, "uniform vec4 name;" in the hook
        std::vector<float> numbers;
    };
    std::vector<Value> values; // four numbers each; more for an array
    struct Picture {
        std::string name; // "uniform sampler2D name;"
        Shared<Texture> texture;
    };
    std::vector<Picture> pictures; // up to 8

    void set(std::string_view name, Color color); // linear in the shader
    void set(std::string_view name, float x, float y = 0, float z = 0, float w = 0);
    void set(std::string_view name, std::vector<float> numbers); // an array: four for each entry
    void set(std::string_view name, Shared<Texture> texture);
};
