#include "render/programs_ahead.h"

#include "render/chip.h"
#include "render/visual_cell.h"
#include "scene/tree.h"

#include <chrono>

static double seconds()
{
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

void ProgramsAhead::make_some(Chip& chip, Tree& tree, const PassStyle& pass)
{
    const double start = seconds();
    if (start < _pause_until)
        return;
    if (const unsigned changes = tree.keep<VisualCell::Changes>().count; changes != _known_changes) {
        _known_changes = changes;
        SceneList things;
        things.gather(tree, nullptr);
        FrameStreams streams;
        _looks = DrawList({}, chip.meshes, streams).looks_of(things);
    }
    const int made = chip.programs.made();
    while (!_looks.empty() && chip.programs.made() == made) {
        const DrawList::Look look = std::move(_looks.back());
        _looks.pop_back();
        chip.programs.surface(*look.material, pass, look.mesh);
        if (look.material->blend <= Material::CUT_OUT)
            chip.programs.surface(*look.material, {.is_depth_only = true}, look.mesh);
    }
    _pause_until = start + 4 * (seconds() - start); // for whoever types his name meanwhile
}
