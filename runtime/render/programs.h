#pragma once

#include "base/owned.h"

#include <string>
#include <utility>
#include <vector>

struct Material;

bool mentions(const char* text, const char* word); // a hook's text, which may be missing

// What one pass wants of all programs; the material adds its own switches.
struct PassStyle {
    bool is_depth_only = false;
    bool is_direct = false; // tone mapping in the surface program, no light beyond white
    int detail = 2;         // 0 to 2
    int shadows = 0;        // maps of the sun: 0, 1, 3
    bool has_moon = false;
    bool has_lamps = false;
    bool has_spots = false;
    bool has_lamp_shadows = false;
    bool has_layers = false; // lights that don't shine on everything
    bool is_dry = false;     // neither wet nor snow: hooks do without what they say about them
    bool is_snowless = false;
    bool is_patient = false; // a program for other hours and weather will do for some seconds
    bool is_whole = false;   // asks at run time for all this instead: one program for every hour and weather
    bool operator==(const PassStyle&) const = default;
};

struct MeshStyle {
    int influences = 0;
    bool is_faded = false; // some instance isn't fully there
    bool has_extra = false;
    bool is_lit = true; // by lamps
    bool operator==(const MeshStyle&) const = default;
};

class Program {
public:
    unsigned id = 0;
    double used = 0;                                // when last, in seconds
    bool is_replaced = false;                       // its materials have another one for this hour and weather
    bool is_fresh = false;                          // compiled, not read from what the driver keeps on disk
    mutable std::vector<std::pair<int, int>> given; // where its last material had values for a hook, and how many
    int location(const std::string& uniform) const; // -1 when the program doesn't use it; remembered
    struct {                                        // what every surface is asked for
        int clip_from_middle, middle, picture, albedo, surface, emission, layers;
    } places;

private:
    struct Names;
    friend class Programs;
    Program();
    ~Program();
    friend class Owned<Program>;
    Owned<Names> _names;
};

// Makes the variants of the shader texts that are needed, when they are first needed.
class Programs {
public:
    // Where pictures are bound.
    enum Unit { ALBEDO, NOISE, SHADOW, GRID, BONES, NORMAL, EMISSION, LAMP_SHADOW, OPEN_SKY, BEHIND, FIRST_OF_HOOK };

    Programs();
    ~Programs();
    void begin_picture(double seconds);
    // A lamp comes on or rain begins for all materials at once. A patient pass goes on with their old programs and gets
    // a new one every now and then, so that the picture doesn't stand still.
    const Program& surface(const Material& material, const PassStyle& pass, const MeshStyle& mesh);
    // The whole, or a part as sky.glsl names it.
    const Program& sky(const Material* sky, const PassStyle& pass, bool in_fog, const char* part = "");
    // A step of post.glsl or another text of its own; `switches` as "TONE_MAP GLOW".
    const Program& plain(const char* text, const std::string& switches, const char* more = "");
    void forget_unused(); // when there are many: on software renderers each takes a megabyte or two
    int made() const { return _made; }

    static const char* const POST;
    static const char* const LABEL;
    static const char* const FLAT;

private:
    Program& _make(const std::string& switches, const std::string& vertex, const std::string& fragment);

    struct Store;
    Owned<Store> _store;
    int _made = 0, _pictures = 0, _detail = -1;
    double _now = 0, _last_renewed = 0; // in seconds
    bool _is_es = false;
};
