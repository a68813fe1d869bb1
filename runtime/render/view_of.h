#pragma once

class Node;
class OffscreenView;

// Remembers which picture a node belongs to: nothing for the window, else the off-screen view with an own world above
// it.
class ViewOf {
public:
    OffscreenView* operator()(const Node& node)
    {
        if (!_parent || _parent != _parent_of(node))
            _look_up(node);
        return _view;
    }

private:
    static const Node* _parent_of(const Node& node);
    void _look_up(const Node& node);
    const Node* _parent = nullptr;
    OffscreenView* _view = nullptr;
};
