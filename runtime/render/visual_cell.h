#pragma once

#include "base/owned.h"
#include "render/visual.h"

#include <map>

// What stands still together in one part of a map. The renderer asks for the whole first, and only in what is near and
// in view for each piece: a town has ten thousand. The cell keeps its place among its neighbours while it is in the
// world, too: only what is above it may move.
class VisualCell : public Visual {
public:
    explicit VisualCell(std::string name = "");
    ~VisualCell() override;

    // Stands in this node's axes as it is now, and is no node of the world itself.
    void add(Owned<Visual> piece);
    std::size_t count() const { return _pieces.size(); }

    struct Changes { // of all cells in the world: one has come or gone, or has more pieces
        unsigned count = 1;
    };

private:
    void enter_world() override;
    void leave_world() override;
    Box3 box() const override { return _box; }
    void show(DrawList& list, const Placed& placed) override;

    struct Piece {
        Owned<Visual> visual;
        Transform place; // in the world
        Box3 box;
    };
    std::vector<Piece> _pieces;
    Transform _stands; // in the world, as the pieces know it
    Box3 _box;
};

inline const Group<VisualCell> VISUAL_CELLS{"visual_cells"};

using VisualCells = std::map<std::pair<int, int>, Owned<VisualCell>>; // by column and row

// Neighbours stand together once more: of a quarter of the town that is out of view the renderer asks only once.
void place_quarters(Node& parent, VisualCells cells, const std::string& name);
