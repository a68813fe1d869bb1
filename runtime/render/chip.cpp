#include "render/chip.h"

#include "models/material.h"
#include "render/frame_block.h"
#include "render/light_list.h"

#include <algorithm>
#include <cstring>
#include <ctime>
#include <epoxy/gl.h>

namespace {

unsigned new_buffer()
{
    unsigned id = 0;
    glGenBuffers(1, &id);
    return id;
}

unsigned new_table()
{
    unsigned id = 0;
    glGenTextures(1, &id);
    Chip::bind(0, id);
    for (unsigned filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
        glTexParameteri(GL_TEXTURE_2D, filter, GL_NEAREST);
    return id;
}

void fill(unsigned kind, unsigned buffer, const void* data, std::size_t size)
{
    glBindBuffer(kind, buffer);
    glBufferData(kind, static_cast<GLsizeiptr>(std::max<std::size_t>(size, 16)), size ? data : nullptr, GL_STREAM_DRAW);
}

void set(int place, const FourFloats& value)
{
    if (place >= 0)
        glUniform4fv(place, 1, &value.x);
}

void set_state(const Material& m, const PassStyle& pass)
{
    if (m.sides == Material::BOTH || m.facing != Material::AS_BUILT) {
        glDisable(GL_CULL_FACE);
    } else {
        glEnable(GL_CULL_FACE);
        glCullFace(m.sides == Material::FRONT ? GL_BACK : GL_FRONT);
    }
    if (pass.is_depth_only)
        return;
    (m.tests_depth ? glEnable : glDisable)(GL_DEPTH_TEST);
    switch (m.blend) {
    case Material::ADD:
        // Onto finished colours: the lighter they are, the less comes on top, else all light would end as white.
        if (pass.is_direct)
            glBlendFuncSeparate(GL_ONE, GL_ONE_MINUS_SRC_COLOR, GL_ZERO, GL_ONE);
        else
            glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE, GL_ZERO, GL_ONE);
        break;
    case Material::MULTIPLY: glBlendFuncSeparate(GL_DST_COLOR, GL_ZERO, GL_ZERO, GL_ONE); break;
    default: glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    }
}

} // namespace

Chip::Chip() : instances(new_buffer()), meshes(instances)
{
    const char* name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    is_software = name && std::strstr(name, "llvmpipe");
    textures.is_software = is_software;
    has_bright_light = epoxy_is_desktop_gl() || epoxy_has_gl_extension("GL_EXT_color_buffer_float");
    _frame = new_buffer();
    _lamps = new_buffer();
    _grid = new_table();
    _bones = new_table();
    glGenVertexArrays(1, &_no_corners);
    // Holes in a shadow need no soft edges: one pixel is read instead of eight.
    glGenSamplers(1, &_coarse);
    glSamplerParameteri(_coarse, GL_TEXTURE_MIN_FILTER, GL_NEAREST_MIPMAP_NEAREST);
    glSamplerParameteri(_coarse, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
}

Chip::~Chip()
{
    for (unsigned* buffer : {&instances, &_frame, &_lamps})
        glDeleteBuffers(1, buffer);
    for (unsigned* texture : {&_grid, &_bones})
        glDeleteTextures(1, texture);
    glDeleteVertexArrays(1, &_no_corners);
    glDeleteSamplers(1, &_coarse);
}

void Chip::bind(int unit, unsigned texture)
{
    glActiveTexture(GL_TEXTURE0 + static_cast<unsigned>(unit));
    glBindTexture(GL_TEXTURE_2D, texture);
}

void Chip::send(const FrameBlock& block, const LightList& lights, const FrameStreams& streams)
{
    fill(GL_ARRAY_BUFFER, instances, streams.instances.data(), streams.instances.size() * sizeof(GpuInstance));
    fill(GL_UNIFORM_BUFFER, _frame, &block, sizeof block);
    struct { // as `Lights` in surface.glsl
        FourFloats lamps[LightList::MOST * 3];
        unsigned layers[LightList::MOST + 4];
        unsigned shadow_rows[LightList::MOST];
        FourFloats rooms[LightList::MOST * 2];
    } lamps{};
    std::copy(lights.lamps.begin(), lights.lamps.end(), lamps.lamps);
    std::copy(lights.layers.begin(), lights.layers.end(), lamps.layers);
    std::copy(std::begin(lights.shadow_rows), std::end(lights.shadow_rows), lamps.shadow_rows);
    std::copy(lights.rooms.begin(), lights.rooms.end(), lamps.rooms);
    fill(GL_UNIFORM_BUFFER, _lamps, &lamps, sizeof lamps);
    glBindBufferBase(GL_UNIFORM_BUFFER, 0, _frame);
    glBindBufferBase(GL_UNIFORM_BUFFER, 1, _lamps);

    bind(Programs::GRID, _grid);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8UI, LightList::CELLS * LightList::IN_CELL / 4, LightList::CELLS, 0,
        GL_RGBA_INTEGER, GL_UNSIGNED_BYTE, lights.grid.data());

    bind(Programs::BONES, _bones);
    if (!streams.figures.empty()) {
        std::size_t wide = 1;
        for (const FrameStreams::Figure& figure : streams.figures)
            wide = std::max(wide, figure.bones.size());
        std::vector<Transform> rows(wide * streams.figures.size());
        for (std::size_t i = 0; i < streams.figures.size(); ++i)
            std::copy(streams.figures[i].bones.begin(), streams.figures[i].bones.end(),
                rows.begin() + static_cast<std::ptrdiff_t>(i * wide));
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, static_cast<int>(wide * 3), static_cast<int>(streams.figures.size()),
            0, GL_RGBA, GL_FLOAT, rows.data());
    }
    bind(Programs::NOISE, textures.noise());
}

// The software rasteriser's threads start only at a flush. On a phone a flush inside a pass is very dear.
void Chip::flush(int triangles)
{
    ++figures.draws;
    figures.triangles += triangles;
    if (is_software && (_waiting_triangles += triangles) > 8000) {
        glFlush();
        _waiting_triangles = 0;
    }
}

void Chip::end_stage(const char* name)
{
    if (!times_stages)
        return;
    glFinish();
    const double now = static_cast<double>(std::clock()) * 1000 / CLOCKS_PER_SEC;
    figures.stages.push_back({name, now - _stage_began});
    _stage_began = now;
}

void Chip::use(const Material& m, const Program& program, bool is_depth_only)
{
    Vector2 scale = m.picture_scale, offset = m.picture_offset;
    if (m.picture && m.picture->is_upside_down) {
        scale.y = -scale.y;
        offset.y = 1 - offset.y;
    }
    set(program.places.picture, {float(scale.x), float(scale.y), float(offset.x), float(offset.y)});
    set(program.places.albedo, four(linear(m.albedo), m.albedo.a));
    set(program.places.surface, {m.roughness, m.metallic, m.specular, m.repeats_per_metre});
    set(program.places.emission, four(linear(m.emission) * m.emission_energy, m.cut_below));
    if (m.picture)
        bind(Programs::ALBEDO, textures.id(m.picture));
    if (m.normal_map && !is_depth_only && program.location("t_normal") >= 0)
        bind(Programs::NORMAL, textures.id(m.normal_map));
    if (m.emission_picture && !is_depth_only)
        bind(Programs::EMISSION, textures.id(m.emission_picture));
    // A program keeps what it was given; this material may lack some of what the one before had.
    static const std::vector<float> NOTHING(1024);
    std::swap(program.given, _given_before);
    program.given.clear();
    for (const Material::Value& value : m.values)
        if (int place = program.location(value.name); place >= 0) {
            program.given.emplace_back(place, static_cast<int>(value.numbers.size() / 4));
            glUniform4fv(place, program.given.back().second, value.numbers.data());
        }
    for (auto [place, count] : _given_before)
        if (std::none_of(program.given.begin(), program.given.end(), [&](auto now) { return now.first == place; }))
            glUniform4fv(place, std::min(count, static_cast<int>(NOTHING.size() / 4)), NOTHING.data());
    int unit = Programs::FIRST_OF_HOOK;
    for (const Material::Picture& picture : m.pictures)
        if (int place = program.location(picture.name); place >= 0) {
            bind(unit, textures.id(picture.texture));
            glUniform1i(place, unit++);
        }
}

void Chip::draw(
    const std::vector<DrawList::Draw>& draws, const Matrix4& clip_from_middle, Vector3 middle, const PassStyle& pass)
{
    const Program* program = nullptr;
    const Material* material = nullptr;
    MeshStyle style;
    if (pass.is_depth_only)
        glBindSampler(Programs::ALBEDO, _coarse);
    for (const DrawList::Draw& draw : draws) {
        const Material& m = *draw.material;
        const MeshStyle mesh{draw.surface->influences, draw.is_faded, draw.surface->has_extra, draw.is_lit};
        const bool is_same = &m == material && mesh == style;
        const Program& wanted = is_same ? *program : programs.surface(m, pass, mesh);
        style = mesh;
        if (&wanted != program) {
            program = &wanted;
            glUseProgram(program->id);
            glUniformMatrix4fv(program->places.clip_from_middle, 1, false, clip_from_middle.m);
            glUniform3f(program->places.middle, middle.x, middle.y, middle.z);
            material = nullptr;
        }
        if (&m != material) {
            material = &m;
            use(m, *program, pass.is_depth_only);
            set_state(m, pass);
        }
        if (pass.has_layers)
            glUniform1ui(program->places.layers, draw.layers);
        glFrontFace(draw.is_mirrored ? GL_CCW : GL_CW);
        _draw_instances(draw);
    }
    glBindSampler(Programs::ALBEDO, 0);
    glFrontFace(GL_CW);
    glEnable(GL_DEPTH_TEST);
}

void Chip::draw_flat(const std::vector<DrawList::Draw>& draws)
{
    const Program& program = programs.plain(Programs::FLAT, "");
    glUseProgram(program.id);
    set(program.location("numbers"), {0.5f, 0.5f, 0.5f, 1});
    for (const DrawList::Draw& draw : draws)
        _draw_instances(draw);
}

void Chip::_draw_instances(const DrawList::Draw& draw)
{
    const int one = draw.surface->index_count / 3;
    // Software: a large draw in pieces, so that all threads get to work.
    const int at_once = is_software ? std::max(1, 12000 / one) : draw.count;
    glBindVertexArray(draw.surface->vertex_array);
    for (int done = 0; done < draw.count; done += at_once) {
        const int count = std::min(at_once, draw.count - done);
        point_at_instances(instances, draw.first + done);
        glDrawElementsInstanced(GL_TRIANGLES, draw.surface->index_count, draw.surface->index_kind, nullptr, count);
        flush(one * count);
    }
}

void Chip::draw_whole(const Program& program)
{
    glUseProgram(program.id);
    glBindVertexArray(_no_corners);
    glDrawArrays(GL_TRIANGLES, 0, 3);
    flush(1);
}

void Chip::step(const char* switches, const PictureBuffer& to, unsigned from, FourFloats numbers, unsigned second)
{
    const Program& program = programs.plain(Programs::POST, switches);
    to.use();
    glUseProgram(program.id);
    set(program.location("numbers"), numbers);
    if (second)
        bind(Programs::NOISE, second);
    bind(Programs::ALBEDO, from);
    draw_whole(program);
}
