#include "render/visual_cell.h"

#include "render/draw_list.h"
#include "scene/tree.h"

#include <algorithm>

VisualCell::VisualCell(std::string name) : Visual(std::move(name), false)
{
    join(VISUAL_CELLS);
    _has_pieces = true;
    layers = 0;
}

VisualCell::~VisualCell() = default;

void VisualCell::enter_world() { ++tree().keep<Changes>().count; }
void VisualCell::leave_world() { ++tree().keep<Changes>().count; }

void VisualCell::add(Owned<Visual> piece)
{
    const Transform place = piece->local();
    const Box3 own = place * _box_of(*piece);
    layers |= piece->layers;
    to = (!_pieces.empty() && to == 0) || piece->to == 0 ? 0 : std::max(to, piece->to); // gone when all are
    _box.add(own);
    _pieces.push_back({std::move(piece), _stands * place, _stands * own});
    if (is_in_world())
        ++tree().keep<Changes>().count;
}

void VisualCell::show(DrawList& list, const Placed& placed)
{
    if (placed.place != _stands) {
        _stands = placed.place;
        for (Piece& piece : _pieces) {
            piece.place = _stands * piece.visual->local();
            piece.box = piece.place * _box_of(*piece.visual);
        }
    }
    for (const Piece& piece : _pieces)
        if (list.eye.frustum.sees(piece.box))
            list.choose({piece.visual.get(), piece.place, piece.box, 0, placed.opacity});
}

void place_quarters(Node& parent, VisualCells cells, const std::string& name)
{
    std::map<std::pair<int, int>, std::vector<Owned<VisualCell>>> quarters; // of eight by eight
    for (auto& [place, cell] : cells)
        quarters[{place.first >> 3, place.second >> 3}].push_back(std::move(cell));
    for (auto& [place, neighbours] : quarters) {
        if (neighbours.size() == 1) {
            parent.adopt(std::move(neighbours[0]));
            continue;
        }
        VisualCell& quarter = parent.add<VisualCell>(name);
        for (Owned<VisualCell>& cell : neighbours)
            quarter.add(std::move(cell));
    }
}
