#include "render/visual.h"

#include "render/offscreen_view.h"

Visual::Visual(std::string name) : Node3D(std::move(name)) { join(VISUALS); }

const Node* ViewOf::_parent_of(const Node& node) { return node.parent(); }

void ViewOf::_look_up(const Node& node)
{
    _parent = node.parent();
    _view = node.above<OffscreenView>();
    while (_view && !_view->has_own_world)
        _view = _view->above<OffscreenView>();
}
