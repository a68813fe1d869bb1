#include "render/programs.h"

#include "base/digest.h"
#include "base/letters.h"
#include "base/text.h"
#include "models/material.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <ctime>
#include <epoxy/gl.h>
#include <functional>
#include <map>
#include <set>
#include <unordered_map>
#include <vector>

static const char* const FRAME_TEXT =
#include "render/shaders/frame.glsl"
    ;
static const char* const SURFACE_TEXT =
#include "render/shaders/surface.glsl"
    ;
static const char* const SKY_TEXT =
#include "render/shaders/sky.glsl"
    ;
const char* const Programs::POST =
#include "render/shaders/post.glsl"
    ;
const char* const Programs::LABEL =
#include "render/shaders/label.glsl"
    ;
const char* const Programs::FLAT =
#include "render/shaders/flat.glsl"
    ;

struct Program::Names {
    std::unordered_map<std::string, int> locations;
};

Program::Program() : _names(make<Names>()) {}
Program::~Program() = default;

int Program::location(const std::string& uniform) const
{
    auto [place, is_new] = _names->locations.try_emplace(uniform, -1);
    if (is_new)
        place->second = glGetUniformLocation(id, uniform.c_str());
    return place->second;
}

struct Texts {
    std::string switches, vertex, fragment;
};

struct Programs::Store {
    // The look-up of every draw: all that decides on the text, packed.
    struct Key {
        const void* text;
        std::size_t words;
        std::uint64_t switches;
        bool operator==(const Key&) const = default;
    };
    struct Hash {
        std::size_t operator()(const Key& key) const
        {
            return std::hash<const void*>()(key.text) ^ key.words ^ (key.switches * 0x9E3779B97F4A7C15u);
        }
    };
    struct Latest {
        Program* program = nullptr;
        int shadows = 0;
    };
    std::unordered_map<Key, Program*, Hash> surfaces;
    // By what neither hour nor weather changes: where no lamp shines, and where one does.
    std::unordered_map<Key, std::array<Latest, 2>, Hash> latest;
    std::map<std::uint64_t, Program*> by_text; // a digest: the text itself takes a hundred kilobytes
    std::vector<Owned<Program>> all;
    std::set<std::uint64_t> read_again; // those texts
    std::size_t in_vain = 0;
};

Programs::Programs() : _store(make<Store>()), _is_es(!epoxy_is_desktop_gl()) {}
Programs::~Programs() = default;

static unsigned compile(unsigned kind, const std::string& text)
{
    unsigned shader = glCreateShader(kind);
    const char* start = text.c_str();
    glShaderSource(shader, 1, &start, nullptr);
    glCompileShader(shader);
    int is_fine = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &is_fine);
    if (!is_fine) {
        char log[4096] = "";
        glGetShaderInfoLog(shader, sizeof log, nullptr, log);
        warn("Shader: %s", std::string(log));
    }
    return shader;
}

static double processor_time() // of this thread, in seconds
{
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

Program& Programs::_make(const std::string& switches, const std::string& vertex, const std::string& fragment)
{
    const std::string whole = switches + vertex + fragment;
    const std::uint64_t digest = digest_of(whole.data(), whole.size());
    Program*& known = _store->by_text[digest];
    if (known) {
        known->used = _now;
        return *known;
    }

    std::string head = _is_es
        ? "#version 300 es\nprecision highp float; precision highp int; precision highp sampler2D;"
          "precision highp sampler2DShadow; precision highp usampler2D;\n"
        : "#version 330 core\n";
    for (std::size_t i = 0; i < switches.size();) {
        std::size_t end = std::min(switches.find(' ', i), switches.size());
        std::string word = switches.substr(i, end - i);
        std::size_t equals = word.find('=');
        if (!word.empty())
            head += "#define "
                + (equals == word.npos ? word + " 1" : word.substr(0, equals) + " " + word.substr(equals + 1)) + "\n";
        i = end + 1;
    }
    const double start = processor_time();
    Owned<Program> program(new Program);
    program->id = glCreateProgram();
    program->used = _now;
    const unsigned shaders[] = {compile(GL_VERTEX_SHADER, head + "#define VERTEX 1\n" + FRAME_TEXT + vertex),
        compile(GL_FRAGMENT_SHADER, head + FRAME_TEXT + fragment)};
    for (unsigned shader : shaders)
        glAttachShader(program->id, shader);
    glLinkProgram(program->id);
    for (unsigned shader : shaders) { // attached, they would keep their texts and more
        glDetachShader(program->id, shader);
        glDeleteShader(shader);
    }
    int is_fine = 0;
    glGetProgramiv(program->id, GL_LINK_STATUS, &is_fine);
    if (!is_fine) {
        char log[4096] = "";
        glGetProgramInfoLog(program->id, sizeof log, nullptr, log);
        warn("Shader lässt sich nicht verbinden (%s): %s", switches, std::string(log));
    }
    constexpr double READ = 0.012; // takes a third of it
    program->is_fresh = processor_time() - start > READ;
    _store->in_vain += program->is_fresh && _store->read_again.count(digest);
    glUseProgram(program->id);
    for (auto [block, place] : {std::pair{"Frame", 0u}, std::pair{"Lights", 1u}})
        if (unsigned index = glGetUniformBlockIndex(program->id, block); index != GL_INVALID_INDEX)
            glUniformBlockBinding(program->id, index, place);
    for (auto [name, unit] : {std::pair{"t_albedo", ALBEDO}, std::pair{"t_noise", NOISE}, std::pair{"t_shadow", SHADOW},
             std::pair{"t_grid", GRID}, std::pair{"t_bones", BONES}, std::pair{"t_normal", NORMAL},
             std::pair{"t_emission", EMISSION}, std::pair{"t_lamp_shadow", LAMP_SHADOW},
             std::pair{"t_open_sky", OPEN_SKY}, std::pair{"t_behind", BEHIND}, std::pair{"t_a", ALBEDO},
             std::pair{"t_b", NOISE}})
        glUniform1i(glGetUniformLocation(program->id, name), unit);
    auto place_of = [&](const char* name) { return glGetUniformLocation(program->id, name); };
    program->places = {place_of("clip_from_middle"), place_of("middle"), place_of("m_picture"), place_of("m_albedo"),
        place_of("m_surface"), place_of("m_emission"), place_of("m_layers")};
    ++_made;
    known = program.get();
    _store->all.push_back(std::move(program));
    return *known;
}

bool mentions(const char* text, const char* word) { return text && std::strstr(text, word); }

namespace {

struct Switch {
    const char* name;
    bool is_on;
    bool may_change = false; // with hour and weather
};

// Sun, moon and sky light corners instead of pixels: on leaves always, on all else at the lowest step.
bool is_lit_by_corner(const Material& m, const PassStyle& pass)
{
    if (pass.is_depth_only || pass.is_whole || pass.has_layers || m.is_unshaded)
        return false;
    return m.is_leaf || (!pass.detail && !pass.shadows && m.sides != Material::BOTH);
}

// Not so where the hook has its own idea of where a pixel looks or how much sky it sees. What asks for the weather
// changes that in wet and snow only.
bool keeps_corner_light(const SurfaceHook* hook, const PassStyle& pass)
{
    const char* text = hook ? hook->surface : nullptr;
    return !mentions(text, "s.sky")
        && (!mentions(text, "s.normal =") || (pass.is_dry && mentions(text, "weather_wet()")));
}

// What asks for the weather is smoother in the wet only.
bool stays_rough(const SurfaceHook* hook, const PassStyle& pass)
{
    const char* text = hook ? hook->surface : nullptr;
    return !mentions(text, "s.rough") || (pass.is_dry && mentions(text, "weather_wet()"));
}

bool is_lit(const Material& m, const PassStyle& pass, const MeshStyle& mesh) // by lamps
{
    return pass.has_lamps && mesh.is_lit && !pass.is_depth_only && !m.is_unshaded;
}

std::array<Switch, 41> switches_of(const Material& m, const PassStyle& pass, const MeshStyle& mesh)
{
    const SurfaceHook* hook = m.hook;
    const bool depth = pass.is_depth_only;
    // In shadow maps only holes matter.
    const bool is_cut = m.blend == Material::CUT_OUT, looks = !depth || is_cut;
    const bool is_blended = m.blend == Material::ALPHA || m.blend == Material::ADD || m.blend == Material::MULTIPLY;
    const bool has_lamps = is_lit(m, pass, mesh);
    const bool from_axes = m.mapping != Material::BY_MESH && m.picture;

    return {{
        {"DEPTH_ONLY", depth},
        {"DIRECT", pass.is_direct && !depth},
        {"MOON", pass.has_moon && !depth && !m.is_unshaded, true},
        {"LAMPS", has_lamps, true}, // a loop that runs 0 times still costs a quarter
        {"SPOTS", pass.has_spots && has_lamps, true},
        {"LAMP_SHADOWS", pass.has_lamp_shadows && has_lamps && m.receives_shadows, true},
        {"CORNER_LIGHT", is_lit_by_corner(m, pass), true},
        // Of the sky it mirrors less than a screen can show.
        {"MATTE", m.roughness >= 0.85f && !m.roughness_in_alpha && !m.is_unshaded && !pass.is_whole && !depth},
        {"LAYERS", pass.has_layers && !depth && !m.is_unshaded, true},
        {"SKIN", mesh.influences > 0},
        {"SKIN_8", mesh.influences > 4},
        {"EXTRA", mesh.has_extra},
        {"FADED", mesh.is_faded && !is_blended},
        {"BLENDED", is_blended},
        {"ADD", m.blend == Material::ADD},
        {"MULTIPLY", m.blend == Material::MULTIPLY},
        {"CUT", is_cut},
        {"TWO_SIDED", m.sides == Material::BOTH && looks},
        {"TO_CAMERA", m.facing == Material::TO_CAMERA},
        {"UPRIGHT", m.facing == Material::UPRIGHT_TO_CAMERA},
        {"SCREEN_SIZE", m.keeps_screen_size},
        {"UNSHADED", m.is_unshaded && !depth},
        {"NO_FOG", !m.has_fog && !depth},
        {"NO_SHADOW", !m.receives_shadows && !depth},
        {"LEAF", m.is_leaf && !depth},
        {"COLORS", m.uses_vertex_colors && looks},
        {"ROUGH_ALPHA", m.roughness_in_alpha && m.blend == Material::SOLID && !depth},
        {"METAL", (m.metallic != 0 || m.specular != 0.5f || pass.is_whole) && !depth},
        {"EMITS", (m.emission != BLACK || pass.is_whole) && !depth},
        {"PICTURE", m.picture && !from_axes && looks},
        {"WORLD_AXES", from_axes && m.mapping == Material::FROM_WORLD_AXES && looks},
        {"OWN_AXES", from_axes && m.mapping == Material::FROM_OWN_AXES && looks},
        {"NORMAL_MAP", m.normal_map && !depth && pass.detail > 0},
        {"EMISSION_PICTURE", m.emission_picture && !depth},
        {"OFFSET", m.depth_offset != 0 && !depth},
        {"VERTEX_HOOK", hook && hook->vertex && *hook->vertex},
        {"SURFACE_HOOK", hook && hook->surface && *hook->surface && looks},
        {"DRY", pass.is_dry && hook, true},
        {"SNOWLESS", pass.is_snowless && !pass.is_dry && hook, true},
        {"WET", !pass.is_dry && !depth && hook && mentions(hook->surface, "weather_wet()"), true},
        {"WHOLE", pass.is_whole && !depth && !m.is_unshaded},
    }};
}

template<class Switches>
Texts texts_of(const Material& m, const Switches& switches, const PassStyle& pass)
{
    Texts out{"", SURFACE_TEXT, SURFACE_TEXT};
    bool has_surface_hook = false, needs_local = false;
    for (const Switch& entry : switches) {
        if (!entry.is_on)
            continue;
        const std::string_view name = entry.name;
        const char* weather = name == "DRY" ? "weather_" : name == "SNOWLESS" ? "weather_snow" : nullptr;
        if (weather && !mentions(m.hook->surface, weather) && !mentions(m.hook->vertex, weather))
            continue; // the same program in any weather
        if ((name == "CORNER_LIGHT" && !keeps_corner_light(m.hook, pass))
            || (name == "MATTE" && !stays_rough(m.hook, pass)))
            continue;
        out.switches += std::string(name) + " ";
        if (name == "VERTEX_HOOK")
            out.vertex += m.hook->vertex;
        has_surface_hook |= name == "SURFACE_HOOK";
        needs_local |= name == "OWN_AXES";
    }
    if (has_surface_hook)
        out.fragment += m.hook->surface;
    if (needs_local || (has_surface_hook && mentions(m.hook->surface, "v_local")))
        out.switches += "LOCAL ";
    if (has_surface_hook && mentions(m.hook->surface, "v_numbers"))
        out.switches += "NUMBERS ";
    const bool is_bare = pass.is_depth_only && !has_surface_hook; // only what moves corners counts
    for (const std::string& word : split_list(m.switches, ' '))
        if (!is_bare || (m.hook && mentions(m.hook->vertex, word.substr(0, word.find('=')).c_str())))
            out.switches += word + " ";
    out.switches += "OFFSET_SIZE=2e-5 DETAIL=" + std::to_string(pass.is_depth_only ? 0 : pass.detail)
        + " SHADOWS=" + std::to_string(pass.is_depth_only ? 0 : pass.shadows);
    return out;
}

} // namespace

void Programs::begin_picture(double seconds)
{
    ++_pictures;
    _now = seconds;
}

const Program& Programs::surface(const Material& m, const PassStyle& pass, const MeshStyle& mesh)
{
    constexpr int AT_ONCE = 10;      // pictures at the start
    constexpr double BETWEEN = 0.15; // seconds
    const auto switches = switches_of(m, pass, mesh);
    Store::Key key{m.hook, m.switches.empty() ? 0 : std::hash<std::string>()(m.switches), 0}, lasting = key;
    for (const Switch& entry : switches) {
        key.switches = key.switches << 1 | entry.is_on;
        lasting.switches = lasting.switches << 1 | (entry.is_on && !entry.may_change);
    }
    const int detail = pass.is_depth_only ? 0 : pass.detail, shadows = pass.is_depth_only ? 0 : pass.shadows;
    if (pass.is_patient && !pass.is_depth_only && std::exchange(_detail, detail) != detail)
        _pictures = 0; // other settings, which may take their moment: half of the new picture would lack its lamps
    key.switches = key.switches << 5 | std::uint64_t(detail * 4 + shadows);
    lasting.switches = lasting.switches << 5 | std::uint64_t(detail * 4);
    Program*& known = _store->surfaces[key];
    if (!known) {
        std::array<Store::Latest, 2>& both = _store->latest[lasting];
        const bool has_lamps = is_lit(m, pass, mesh);
        Store::Latest& latest = both[has_lamps];
        const Store::Latest& like = latest.program ? latest : both[!has_lamps];
        if (like.program && (like.shadows == shadows || !like.shadows || !shadows)) {
            if (pass.is_patient && _pictures > AT_ONCE && _now < _last_renewed + BETWEEN) {
                like.program->used = _now;
                return *like.program;
            }
            _last_renewed = _now;
        }
        const Texts texts = texts_of(m, switches, pass);
        known = &_make(texts.switches, texts.vertex, texts.fragment);
        if (latest.program)
            latest.program->is_replaced = true;
        known->is_replaced = false;
        latest = {known, shadows};
    }
    known->used = _now;
    return *known;
}

void Programs::forget_unused()
{
    constexpr std::size_t MOST = 80;
    constexpr double KEPT = 6, KEPT_REPLACED = 2; // seconds, whatever their number
    constexpr std::size_t AT_ONCE = 1;            // it takes a software renderer a millisecond
    double oldest = 0;
    if (_store->all.size() > MOST) {
        std::vector<double> times;
        for (const Owned<Program>& program : _store->all)
            times.push_back(program->used);
        std::nth_element(times.begin(), times.begin() + MOST, times.end(), std::greater<>());
        oldest = std::min(times[MOST], _now - KEPT);
    }
    std::vector<const Program*> old;
    // What was compiled takes half a megabyte more than the same program read from the driver's files, where it lies
    // from then on. Without such files it would only be compiled again.
    constexpr std::size_t RENEWED_AT_ONCE = 2;
    if (_store->all.size() > MOST / 2 && _store->in_vain < 4 + _store->read_again.size() / 4)
        for (const auto& [text, program] : _store->by_text)
            if (old.size() < RENEWED_AT_ONCE && program->is_fresh && _store->read_again.insert(text).second) {
                old.push_back(program);
                _last_renewed = 0; // it comes back at once
            }
    for (const Owned<Program>& program : _store->all)
        if (old.size() < AT_ONCE
            && (program->used <= oldest || (program->is_replaced && program->used < _now - KEPT_REPLACED)))
            old.push_back(program.get());
    if (old.empty())
        return;
    auto is_old = [&](const Program* program) { return !program || std::count(old.begin(), old.end(), program); };
    std::erase_if(_store->surfaces, [&](const auto& entry) { return is_old(entry.second); });
    for (auto& [key, both] : _store->latest)
        for (Store::Latest& latest : both)
            if (is_old(latest.program))
                latest = {};
    std::erase_if(
        _store->latest, [](const auto& entry) { return !entry.second[0].program && !entry.second[1].program; });
    std::erase_if(_store->by_text, [&](const auto& entry) { return is_old(entry.second); });
    std::erase_if(_store->all, [&](const Owned<Program>& program) {
        if (!is_old(program.get()))
            return false;
        glDeleteProgram(program->id);
        return true;
    });
}

const Program& Programs::sky(const Material* sky, const PassStyle& pass, bool in_fog, const char* part)
{
    std::string switches = "DETAIL=" + std::to_string(pass.detail) + " " + part;
    if (pass.is_direct)
        switches += " DIRECT";
    if (in_fog)
        switches += " FOG_COVERS_SKY";
    const char* hook = sky && sky->hook ? sky->hook->surface : nullptr;
    if (hook)
        switches += " SURFACE_HOOK " + sky->switches;
    return _make(switches, SKY_TEXT, std::string(SKY_TEXT) + (hook ? hook : ""));
}

const Program& Programs::plain(const char* text, const std::string& switches, const char* more)
{
    return _make(switches, text, std::string(text) + more);
}
