#include "render/renderer.h"

#include "render/camera.h"
#include "render/offscreen_view.h"
#include "render/programs_ahead.h"
#include "render/view_pass.h"
#include "scene/tree.h"

#include <algorithm>
#include <chrono>
#include <epoxy/gl.h>
#include <unordered_map>

struct Renderer::Work {
    Chip chip;
    LabelPainter labels;
    ViewBuffers window;
    struct Offscreen {
        Handle<OffscreenView> node;
        ViewBuffers buffers;
    };
    std::unordered_map<const OffscreenView*, Owned<Offscreen>> views;
    ProgramsAhead ahead;
    double tidied = 0; // when last, in seconds

    std::vector<DrawList::Draw> solid; // for draw_flat()
    PictureBuffer flat;
};

Renderer::Renderer() : _work(make<Work>()) {}
Renderer::~Renderer() = default;

static const Environment& environment_of(Tree& tree, const OffscreenView* world, const Camera& camera)
{
    static const Environment DEFAULT;
    if (camera.environment)
        return *camera.environment;
    const Environment* last = &DEFAULT;
    for (Environment& environment : tree.root().all(ENVIRONMENTS))
        if (environment.is_of(world))
            last = &environment;
    return *last;
}

static Pixels read_buffer(const PictureBuffer& from)
{
    Pixels out(from.width, from.height);
    std::vector<unsigned char> rows(out.rgba.size());
    glBindFramebuffer(GL_FRAMEBUFFER, from.frame_buffer);
    glPixelStorei(GL_PACK_ALIGNMENT, 4);
    glReadPixels(0, 0, from.width, from.height, GL_RGBA, GL_UNSIGNED_BYTE, rows.data());
    const std::size_t row = static_cast<std::size_t>(from.width) * 4;
    for (std::size_t y = 0, height = static_cast<std::size_t>(from.height); y < height; ++y)
        std::copy_n(&rows[(height - 1 - y) * row], row, &out.rgba[y * row]); // GL counts from the bottom
    return out;
}

void Renderer::draw(Tree& tree, int width, int height)
{
    const auto start = std::chrono::steady_clock::now();
    Work& work = *_work;
    work.chip.figures = {};
    const double now = std::chrono::duration<double>(start.time_since_epoch()).count();
    work.chip.programs.begin_picture(now);
    work.chip.meshes.begin_picture(now);
    for (OffscreenView& view : tree.root().all(OFFSCREEN_VIEWS)) {
        if (view.update == OffscreenView::NEVER || !view.camera)
            continue;
        Owned<Work::Offscreen>& kept = work.views[&view];
        if (!kept || kept->node != &view)
            kept = make<Work::Offscreen>();
        kept->node = view;
        ViewBuffers& buffers = kept->buffers;
        buffers.finished.fit(view.width, view.height);
        ViewPass(work.chip, work.labels, tree, buffers, &view, *view.camera,
            environment_of(tree, view.has_own_world ? &view : nullptr, *view.camera))
            .draw();
        work.chip.textures.set_id(view.picture(), buffers.finished.color);
        view.chip_texture = buffers.finished.color;
        view.set_reader([&buffers] { return read_buffer(buffers.finished); });
        if (view.update == OffscreenView::ONCE)
            view.update = OffscreenView::NEVER;
    }

    work.window.finished.fit(width, height);
    if (const Camera* camera = current_camera(tree)) {
        ViewPass pass(
            work.chip, work.labels, tree, work.window, nullptr, *camera, environment_of(tree, nullptr, *camera));
        pass.draw();
        tree.keep<RenderSettings>().aside = 0;
        work.solid = pass.solid();
        work.ahead = {}; // it holds what may be gone soon
    } else {
        work.window.finished.use();
        glClearColor(0, 0, 0, 1);
        glClear(GL_COLOR_BUFFER_BIT);
        const RenderSettings& settings = tree.keep<RenderSettings>();
        if (!work.chip.is_software || settings.has_whole_programs)
            work.ahead.make_some(work.chip, tree, ViewPass::whole_style(settings, work.chip));
    }

    if (now > work.tidied + 0.1) { // a little each time
        work.tidied = now;
        if (work.chip.is_software) // elsewhere they are small, but take long to make
            work.chip.programs.forget_unused();
        work.chip.meshes.forget_unused();
        work.chip.textures.forget_unused();
        std::erase_if(work.views, [](const auto& view) { return !view.second->node; });
    }
    work.chip.figures.programs = work.chip.programs.made();
    work.chip.figures.milliseconds
        = std::chrono::duration<float, std::milli>(std::chrono::steady_clock::now() - start).count();
    tree.keep<RenderFigures>() = work.chip.figures;
}

void Renderer::draw_flat()
{
    Work& work = *_work;
    work.flat.fit(work.window.finished.width, work.window.finished.height, PictureBuffer::BYTES, true);
    work.flat.use();
    glEnable(GL_DEPTH_TEST);
    glEnable(GL_CULL_FACE);
    glCullFace(GL_BACK);
    glClear(GL_DEPTH_BUFFER_BIT | GL_COLOR_BUFFER_BIT);
    work.chip.draw_flat(work.solid);
}

unsigned Renderer::frame_buffer() const { return _work->window.finished.frame_buffer; }
Pixels Renderer::read() const { return read_buffer(_work->window.finished); }
