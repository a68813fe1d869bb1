#include "render/visual.h"

#include "render/offscreen_view.h"

Visual::Visual(std::string name) : Visual(std::move(name), true) {}

Visual::Visual(std::string name, bool is_in_group) : Node3D(std::move(name))
{
    if (is_in_group)
        join(VISUALS);
}

const Node* ViewOf::_parent_of(const Node& node) { return node.parent(); }

void ViewOf::_look_up(const Node& node)
{
    _parent = node.parent();
    _view = node.above<OffscreenView>();
    while (_view && !_view->has_own_world)
        _view = _view->above<OffscreenView>();
}
