// bodies CONTENT: writes the two bodies with their skins and eyes, the hair, the clips, and the soldier.
#include "clips.h"
#include "cloth_pictures.h"
#include "figure.h"
#include "gltf.h"
#include "hair.h"
#include "simplify.h"
#include "soldier.h"
#include <filesystem>
#include <png.h>
#include <webp/encode.h>

// Generates the art from code and writes it below the content folder, either one named part or all
// of them. For a body, one Figure supplies the mesh, the baked skin pictures and the layout that
// ClothPictures reuses, so its pictures and glTF must come from the same object. Colours stay as
// Vectors in a Picture until bytes() packs them into 8-bit RGB for the PNG and WebP writers.
// Materials name their pictures by file name only, so those names must match the files written
// into the same folder.
static void write_png(const std::string& path, int width, int height, const std::vector<unsigned char>& rgb)
{
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = width;
    image.height = height;
    image.format = PNG_FORMAT_RGB;
    // A row stride of 0 tells libpng that the rows are packed tightly, so rgb must hold exactly
    // width * 3 bytes per row.
    png_image_write_to_file(&image, path.c_str(), 0, rgb.data(), 0, nullptr);
}

static std::vector<unsigned char> bytes(const Picture& t)
{
    std::vector<unsigned char> out;
    // Row 0 of a Picture lies at v = 0, so the rows go out from last to first and v = 0 becomes
    // the bottom of the file.
    for (int y = t.height - 1; y >= 0; y--)
        for (int x = 0; x < t.width; x++) {
            Vector c = t.colors[(size_t)y * t.width + x];
            // Clamping comes first because converting a double outside the range of unsigned char
            // is undefined. The fraction is cut off: .5 becomes 127.
            for (double v : {c.x, c.y, c.z})
                out.push_back(255 * clamp(v, 0, 1));
        }
    return out;
}

static void write_webp(const std::string& path, const Picture& t, float quality)
{
    std::vector<unsigned char> rgb = bytes(t);
    uint8_t* out = nullptr;
    // libwebp allocates the encoded buffer itself and hands it over in out, which is why WebPFree
    // has to release it after the write.
    size_t size = WebPEncodeRGB(rgb.data(), t.width, t.height, t.width * 3, quality, &out);
    std::ofstream(path, std::ios::binary).write((char*)out, size);
    WebPFree(out);
}

// For whoever sees the figure from afar: the game puts skin and cloth together in one small picture.
static Picture smaller(const Picture& t, int times)
{
    Picture out = t;
    out.width = t.width / times;
    out.height = t.height / times;
    out.colors.assign((size_t)out.width * out.height, Vector{});
    // The bounds are multiples of times, so a remainder at the edge is left out instead of
    // indexing past the small picture.
    for (int y = 0; y < out.height * times; y++)
        for (int x = 0; x < out.width * times; x++) {
            Vector& to = out.colors[(size_t)(y / times) * out.width + x / times];
            // A plain box average: with times = 4 each of 16 source pixels adds a sixteenth.
            to = to + t.colors[(size_t)y * t.width + x] * (1. / (times * times));
        }
    return out;
}

// Gives a repeatable value from 0 to 1 for a pair of integers, so that every run paints the same
// picture. Unsigned arithmetic makes the overflow wrap, and the low 16 bits divided by 65535 are
// the result.
static double hash(int x, int y)
{
    unsigned h = x * 374761393u + y * 668265263u;
    h = (h ^ h >> 13) * 1274126177u;
    return ((h ^ h >> 16) & 0xffff) / 65535.;
}

// The iris is colourful, white and pupil are grey: by that the game finds what to recolour.
static void iris(const std::string& path)
{
    const int SIZE = 256;
    std::vector<unsigned char> out;
    for (int y = 0; y < SIZE; y++)
        for (int x = 0; x < SIZE; x++) {
            double u = (x + .5) / SIZE * 2 - 1, v = (y + .5) / SIZE * 2 - 1, r = std::hypot(u, v),
                   a = std::atan2(v, u) * 90 / M_PI;
            // A turn has 180 rays of two degrees. floor keeps a - ray between 0 and 1 for negative
            // angles as well: a = -.5 gives ray -1 and fraction .5.
            int ray = std::floor(a);
            // t runs from 0 at the pupil's edge, r = .17, to 1 at the iris's edge, r = .48.
            double fibre = lerp(hash(ray, int(r * 9)), hash(ray + 1, int(r * 9)), a - ray), t = (r - .17) / .31;
            Vector white = Vector{.90, .885, .87} * lerp(1, .80, smooth_step(.5, 1.0, r));
            Vector color
                = mix(Vector{.42, .275, .155}, Vector{.29, .185, .105}, smooth_step(.2, .9, t)) * (.82 + .40 * fibre);
            color = color * lerp(1, .38, smooth_step(.74, 1, t)) * lerp(.75, 1, smooth_step(0, .15, t));
            // Chosen by radius: dark up to about .17, iris up to about .49, white beyond. At r =
            // .3 both steps settle on the iris colour alone.
            Vector c = mix(
                Vector{.015, .014, .014}, mix(color, white, smooth_step(.475, .50, r)), smooth_step(.165, .185, r));
            c = mix(c, Vector{1, 1, 1},
                .85 * (1 - smooth_step(.045, .065, std::hypot(u + .13, v + .15)))); // a glint brings them to life
            for (double k : {c.x, c.y, c.z})
                out.push_back(255 * clamp(k, 0, 1));
        }
    write_png(path, SIZE, SIZE, out);
}

// Light streaks along the hair, darker at the roots; the game tints them.
static void strands(const std::string& path)
{
    const int WIDTH = 1024, HEIGHT = 32;
    std::vector<unsigned char> out;
    for (int y = 0; y < HEIGHT; y++)
        for (int x = 0; x < WIDTH; x++) {
            double k = 0;
            for (int octave = 0; octave < 4; octave++) {
                int n = 64 << octave;
                double z = (double)x / WIDTH * n, u = z - std::floor(z);
                // The modulo joins the last cell to the first, so the picture repeats sideways
                // without a break. The weights .28 * 3 + .16 add up to 1 and keep k between 0 and
                // 1.
                k += lerp(hash(int(z) % n, octave), hash((int(z) + 1) % n, octave), u * u * (3 - 2 * u))
                    * (octave < 3 ? .28 : .16);
            }
            k = clamp(.58 + .34 * k + .03 * (hash(x, y + 9) - .5), 0, 1); // more looks like turned wood
            for (int c = 0; c < 3; c++)
                out.push_back(255 * k);
        }
    write_png(path, WIDTH, HEIGHT, out);
}

static void body(bool male, const std::string& folder)
{
    std::string name = male ? "Superhero_Male" : "Superhero_Female";
    std::string skin = male ? "T_Superhero_Male_Dark.png" : "T_Superhero_Female_Dark_BaseColor.png";
    std::filesystem::create_directories(folder);
    Figure figure(male);
    const Picture painted = figure.texture(2048);
    write_png(folder + skin, 2048, 2048, bytes(painted));
    write_webp(folder + "T_Haut_fern.webp", smaller(painted, 4), 85);
    write_webp(folder + "T_Haut_n.webp", figure.normal_picture(2048), 88);
    iris(folder + "T_Eye_Brown.png");
    for (bool vest : {false, true}) {
        ClothPictures cloth(figure, vest, 1024);
        std::string path = folder + (vest ? "T_Weste" : "T_Uniform");
        write_webp(path + ".webp", cloth.shade, 80);
        write_webp(path + "_n.webp", cloth.normal, 88);
        write_webp(path + "_fern.webp", smaller(cloth.shade, 4), 85);
    }

    Gltf out;
    Weights head{{figure.rig.at("Head"), 1}};
    out.roots.push_back(out.bones(figure.rig));
    std::vector<Vector> colors; // for whoever is too far away for the picture
    // Paint is looked up at the modelled corners, as the texture bake does, and not at places,
    // where the arms have been swung out.
    for (Vector p : figure.modelled)
        colors.push_back(figure.shape.paint(p));
    Piece all{figure.places, figure.normals, colors, figure.uv, figure.looseness(), figure.weights, figure.triangles,
        out.material("Skin", {1, 1, 1}, skin, .66, "T_Haut_n.webp")};
    out.node(name, out.mesh(name, {all}));

    Piece eyes;
    figure.balls(eyes.places, eyes.normals, eyes.uv, eyes.triangles);
    // Full weight on the head bone makes the eyeballs move rigidly with it; the brows get the
    // same.
    eyes.weights.assign(eyes.places.size(), head);
    eyes.material = out.material("Eye", {1, 1, 1}, "T_Eye_Brown.png", .12);
    out.node("Eyes", out.mesh("Eyes", {eyes}));

    Piece brows;
    figure.brows(brows.places, brows.normals, brows.triangles);
    brows.weights.assign(brows.places.size(), head);
    brows.material = out.material("Brow", {.30, .20, .13}, "", .8);
    out.node("Eyebrows", out.mesh("Eyebrows", {brows}));
    out.save(folder + name + "_FullBody.gltf");
    std::printf("%s: %zu corners, %zu triangles\n", name.c_str(), figure.places.size(), figure.triangles.size());
}

static void hair(const std::string& folder)
{
    std::filesystem::create_directories(folder);
    strands(folder + "T_Hair.png");
    // The order counts: the index into this table is also what hair_mesh() receives to choose the
    // style.
    const struct {
        const char* name;
        bool male;
    } STYLES[] = {{"Hair_Long", false}, {"Hair_SimpleParted", true}, {"Hair_Buns", false}, {"Hair_Buzzed", true},
        {"Hair_BuzzedFemale", false}};
    Shape woman(false), man(true);
    // Each style has its own Rig, Piece and Gltf; the calls share only the two shapes, which they
    // read.
    parallel(std::size(STYLES), [&](size_t i) {
        const Shape& shape = STYLES[i].male ? man : woman;
        Rig rig(shape);
        Piece mesh = hair_mesh(shape, rig, i);
        Gltf out;
        out.roots.push_back(out.bones(rig));
        mesh.material = out.material("Hair", {1, 1, 1}, "T_Hair.png", .78);
        out.node(STYLES[i].name, out.mesh(STYLES[i].name, {mesh}));
        out.save(folder + STYLES[i].name + ".gltf");
        std::printf("%s: %zu triangles\n", STYLES[i].name, mesh.triangles.size());
    });
}

static void clips(const std::string& folder)
{
    std::filesystem::create_directories(folder);
    Shape shape(false);
    Rig rig(shape);
    Clips clips(rig);
    Gltf out;
    int first = out.bones(rig);
    out.roots.push_back(first);
    for (const char* name :
        {"Idle", "Walk", "Jog_Fwd", "Sprint", "Jump", "Crouch_Idle", "Crouch_Fwd", "Fixing_Kneeling"})
        out.clip(name, rig, clips.make(name), 30, first);
    out.save(folder + "UAL1_Standard.glb");
}

static void soldier(const std::string& folder)
{
    std::filesystem::create_directories(folder + "rig");
    std::filesystem::create_directories(folder + "posen");
    Soldier soldier;
    auto write = [&](const std::string& path, const std::vector<Piece>& pieces, bool has_bones) {
        Gltf out;
        if (has_bones)
            out.roots.push_back(out.bones(soldier.rig));
        const Vector COLORS[]
            = {{.27, .31, .17}, {.15, .17, .09}, {.45, .42, .35}, {.20, .19, .16}, {.8, .8, .8}, {1, 1, 1}};
        // COLORS is read with the same index as Soldier::MATERIALS, so a material added there
        // needs a colour at the same position here.
        for (size_t i = 0; i < std::size(Soldier::MATERIALS); i++)
            out.material(Soldier::MATERIALS[i], COLORS[i], "", i == 5 ? .6 : .9);
        // Only the finest mesh gets a node. The two coarser ones are stored as meshes alone, and
        // each is simplified from the full pieces, not from the step before.
        out.node("Soldat", out.mesh("Soldat", simplify(pieces, 11000)));
        out.mesh("Soldat_LOD1", simplify(pieces, 3000));
        out.mesh("Soldat_LOD2", simplify(pieces, 1000));
        out.save(folder + path);
    };
    write("rig/soldat_rig_uniform.glb", soldier.pieces, true);
    write("posen/soldat_kniend_uniform.glb", soldier.kneeling(), false);
}

int main(int count, char** words)
{
    std::string content = count > 1 ? words[1] : "content", what = count > 2 ? words[2] : "";
    // An empty name selects every part; a name that matches none writes nothing.
    auto wanted = [&](const char* part) { return what.empty() || what == part; };
    if (wanted("bodies"))
        body(false, content + "/velmo/superhero_female/");
    if (wanted("bodies"))
        body(true, content + "/velmo/superhero_male/");
    if (wanted("hair"))
        hair(content + "/velmo/haare/");
    if (wanted("clips"))
        clips(content + "/velmo/anim/");
    if (wanted("soldier"))
        soldier(content + "/characters/");
}
