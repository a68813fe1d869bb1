#include "scene/node.h"

#include "base/text.h"
#include "base/value.h"
#include "net/net_part.h"
#include "net/network.h"
#include "scene/schedule.h"
#include "scene/task.h"

#include <algorithm>
#include <unordered_map>

struct Node::Names {
    std::unordered_map<std::string, Node*> nodes;
    std::unordered_map<std::string, int> taken_up_to; // by given name; all smaller numbers are taken

    void remove(const std::string& name)
    {
        nodes.erase(name);
        taken_up_to.clear();
    }
};

NodeLife* NodeLife::of(const Node* node)
{
    auto& life = const_cast<Node*>(node)->_life;
    if (!life) {
        life = new NodeLife;
        life->is_over = node->_is_removed;
    }
    ++life->references;
    return life;
}

static int next_group()
{
    static int next = 0;
    return next++;
}

AnyGroup::AnyGroup(const char* name) : _name(name), _number(next_group()) {}

Node::Node(std::string name) : _name(std::move(name)) {}

Node::~Node()
{
    TaskFrame::end_all(*this);
    for (Node* child : _children)
        delete child;
    if (_life) {
        _life->is_over = true;
        _life->drop();
    }
}

// Family

Node* Node::child(std::string_view name) const
{
    if (_names) {
        auto found = _names->nodes.find(std::string(name));
        return found == _names->nodes.end() ? nullptr : found->second;
    }
    for (Node* child : _children)
        if (child->_name == name)
            return child;
    return nullptr;
}

void Node::_adopt(Owned<Node> owned, const Function<void()>* before_ready)
{
    constexpr std::size_t MANY = 16;
    Node& child = *owned.release();
    if (!child._name.empty()) { // nameless ones can't be looked up, so they may be many
        if (this->child(child._name)) {
            std::string given = child._name;
            int none = 1, &number = _names ? _names->taken_up_to[given] : none;
            number = std::max(number, 1);
            do
                child._name = given + "~" + std::to_string(++number);
            while (this->child(child._name));
        }
        if (_names)
            _names->nodes[child._name] = &child;
        else if (_children.size() >= MANY) {
            _names = make<Names>();
            for (Node* other : _children)
                _names->nodes[other->_name] = other;
            _names->nodes[child._name] = &child;
        }
    }
    child._parent = this;
    child._place = _next_place++;
    _children.push_back(&child);
    if (!_is_in_world)
        return;
    child._enter(*_tree);
    if (before_ready)
        (*before_ready)();
    if (_is_ready)
        child._make_ready();
}

void Node::move_to(Node& parent)
{
    if (!_parent || _is_removed)
        return;
    if (_is_in_world)
        _leave();
    std::erase(_parent->_children, this);
    if (_parent->_names)
        _parent->_names->remove(_name);
    parent._adopt(Owned<Node>(this), nullptr);
}

void Node::remove()
{
    if (_is_removed || !_parent)
        return;
    _is_removed = true;
    if (_is_in_world)
        _leave();
    std::erase(_parent->_children, this);
    if (_parent->_names)
        _parent->_names->remove(_name);
    if (!_tree) {
        delete this; // never was in a world
        return;
    }
    _retire();
    _tree->_removed.push_back(this);
}

void Node::remove_children()
{
    for (Node& child : children())
        child.remove();
}

// Coming and going

void Node::_enter(Tree& tree)
{
    _tree = &tree;
    _depth = _parent ? _parent->_depth + 1 : 0;
    _is_in_world = true;
    for (int group : _groups)
        _tree->_insert(group, *this);
    if (_steps)
        tree._schedule->steps.add(*this);
    if (_frames)
        tree._schedule->frames.add(*this);
    if (_net)
        network().node_entered(*this);
    tree.node_entered(*this);
    enter_world();
    for (std::size_t i = 0; i < _children.size(); ++i)
        if (!_children[i]->_is_in_world)
            _children[i]->_enter(tree);
}

void Node::_make_ready()
{
    for (std::size_t i = 0; i < _children.size(); ++i)
        _children[i]->_make_ready();
    if (!std::exchange(_is_ready, true))
        ready();
}

void Node::_leave()
{
    for (Node& child : children())
        child._leave();
    leave_world();
    _is_in_world = false;
    for (int group : _groups)
        std::erase(_tree->_members(group), this);
    if (_steps)
        _tree->_schedule->steps.drop(*this);
    if (_frames)
        _tree->_schedule->frames.drop(*this);
    if (_net)
        network().node_left(*this);
}

void Node::_retire()
{
    _is_removed = true;
    if (_life)
        _life->is_over = true;
    for (Node* child : _children)
        child->_retire();
}

bool Node::_comes_before(const Node& other) const
{
    const Node *a = this, *b = &other;
    while (a->_depth > b->_depth)
        a = a->_parent;
    while (b->_depth > a->_depth)
        b = b->_parent;
    if (a == b)
        return _depth < other._depth;
    while (a->_parent != b->_parent) {
        a = a->_parent;
        b = b->_parent;
    }
    return a->_place < b->_place;
}

void Node::_join(const AnyGroup& group, bool fits)
{
    if (!fits)
        return warn("%s ist nicht von der Art der Gruppe %s.", _name, group.name());
    _groups.push_back(group.number());
    if (_is_in_world)
        _tree->_insert(group.number(), *this);
}

const std::vector<Node*>& Node::_members(const AnyGroup& group) const { return _tree->_members(group.number()); }

Record& Node::marks()
{
    if (!_marks)
        _marks = make<Record>();
    return *_marks;
}

// Time

void Node::step(double) { _steps = false; }
void Node::frame(double) { _frames = false; }

void Node::run_steps(bool wanted)
{
    if (!std::exchange(_steps, wanted) && wanted && _is_in_world)
        _tree->_schedule->steps.add(*this);
}

void Node::run_frames(bool wanted)
{
    if (!std::exchange(_frames, wanted) && wanted && _is_in_world)
        _tree->_schedule->frames.add(*this);
}

void Node::call_after(double seconds, Function<void()> then)
{
    _tree->_schedule->by_time.push_back({*this, std::move(then), _tree->seconds() + seconds});
}

void Node::call_every(double seconds, Function<void()> again)
{
    _tree->_schedule->by_time.push_back({*this, std::move(again), _tree->seconds() + seconds, seconds});
}

void Node::call_at_frame_end(Function<void()> then) { _tree->_schedule->frame_end.push_back({*this, std::move(then)}); }

void Node::tween(double seconds, Function<void(double)> each)
{
    _tree->_schedule->tweens.push_back({*this, std::move(each), _tree->seconds(), seconds});
}

Network& Node::network() const { return _tree->network(); }
bool Node::has_display() const { return _tree->has_display; }

bool Node::is_server() const { return _tree->network().is_server(); }
