#pragma once

#include "base/function.h"
#include "base/owned.h"
#include "scene/group.h"
#include "scene/handle.h"

#include <string>
#include <string_view>
#include <vector>

class Network;
class Record;
class RemoteCalls;
class TaskFrame;
class Tree;
template<class T>
class Fields;
struct NetPart;
struct SyncRule;

// A part of the running world. It lives in a tree: its parent owns it and goes with it.
class Node {
public:
    explicit Node(std::string name = "");
    virtual ~Node();
    Node(const Node&) = delete;
    Node& operator=(const Node&) = delete;

    // --- Family ---------------------------------------------------------------------------------

    const std::string& name() const { return _name; }
    Node* parent() const { return _parent; }

    // A sibling's name is made different: "Tuer", "Tuer~2", "Tuer~3".
    template<class T, class... Args>
    T& add(Args&&... args)
    {
        return adopt(make<T>(std::forward<Args>(args)...));
    }
    template<class T>
    T& adopt(Owned<T> child) // for children that are prepared before they enter the world
    {
        T& adopted = *child;
        _adopt(Owned<Node>(std::move(child)), nullptr);
        return adopted;
    }
    void move_to(Node& parent);

    // Leaves the world at once: no child, no group member, every Handle empty, nothing of it is called again.
    // The object itself lives until the end of the frame, so whoever still works with it is safe.
    void remove();
    void remove_children();
    bool is_removed() const { return _is_removed; }

    Nodes<Node> children() const { return Nodes<Node>(_children); }
    Node* child(std::string_view name) const;
    template<class T>
    T* child(std::string_view name) const
    {
        return dynamic_cast<T*>(child(name));
    }
    // The first T below this node with that name (or any), each node before its children.
    template<class T>
    T* find(std::string_view name = "") const
    {
        for (Node* child : _children) {
            T* found = name.empty() || child->_name == name ? dynamic_cast<T*>(child) : nullptr;
            if (found || (found = child->find<T>(name)))
                return found;
        }
        return nullptr;
    }
    // The nearest T above this node.
    template<class T>
    T* above() const
    {
        for (Node* node = _parent; node; node = node->_parent)
            if (T* found = dynamic_cast<T*>(node))
                return found;
        return nullptr;
    }

    // --- The world around -----------------------------------------------------------------------

    bool is_in_world() const { return _is_in_world; }
    Tree& tree() const { return *_tree; } // from the first entry on
    Network& network() const;
    bool is_server() const; // also without any connection
    bool has_display() const;

    template<class T>
    void join(const Group<T>& group)
    {
        if constexpr (std::is_same_v<T, Node>)
            _join(group, true);
        else
            _join(group, dynamic_cast<T*>(this));
    }
    template<class T>
    Nodes<T> all(const Group<T>& group) const
    {
        return Nodes<T>(_members(group));
    }
    template<class T>
    T* first(const Group<T>& group) const
    {
        const std::vector<Node*>& members = _members(group);
        return members.empty() ? nullptr : static_cast<T*>(members.front());
    }
    int count(const AnyGroup& group) const { return static_cast<int>(_members(group).size()); }

    Record& marks(); // free values that other parts of the game leave here

    // --- Time. All of this ends with the node; sequences are tasks (scene/task.h) ----------------

    void call_after(double seconds, Function<void()> then);
    void call_every(double seconds, Function<void()> again); // a late call is not made up for
    void call_at_frame_end(Function<void()> then);
    void tween(double seconds, Function<void(double share)> each); // 0 to 1, the last call with exactly 1

    // --- Other machines (net/remote_calls.h, net/synchronizer.h) --------------------------------

    int owner() const; // the peer this node belongs to: its own, else its parent's, else the server (1)
    void set_owner(int peer);
    bool is_mine() const; // this machine is the owner
    // `may_run` hears what a call needs (CallRule::needs) before the call runs: "alive" and the like, once for all.
    void answers(const RemoteCalls& calls, Function<bool(int needs)> may_run = {});

    template<class Method, class... Args>
    void to_server(Method call, const Args&... args);
    template<class Method, class... Args>
    void to_owner(Method call, const Args&... args);
    template<class Method, class... Args>
    void to_peer(int peer, Method call, const Args&... args);
    template<class Method, class... Args>
    void to_all(Method call, const Args&... args); // and here
    template<class Method, class... Args>
    void to_others(Method call, const Args&... args); // not here

    template<class T>
    void sync(T& record, const Fields<T>& fields, SyncRule rule,
        Function<void(const std::type_identity_t<T>& before)> changed = {});

    void run_steps(bool wanted);
    void run_frames(bool wanted);

protected:
    void set_late(int order) { _late = order; } // frame() runs after all nodes of a lower order

private:
    // Override what you need; a node pays only for that. Private, so that no override calls these empty ones.
    virtual void enter_world() {}     // parents first; again after each move
    virtual void ready() {}           // children first, once: everything below stands, first values have arrived
    virtual void step(double delta);  // 60 a second, parents first
    virtual void frame(double delta); // before each drawn picture, parents first
    virtual void leave_world() {}     // children first; the whole family is still there

    friend class CallList;
    friend Network;
    friend NodeLife;
    friend class SpawnRoot;
    friend TaskFrame;
    friend Tree;
    void _adopt(Owned<Node> child, const Function<void()>* before_ready);
    void _enter(Tree& tree);
    void _make_ready();
    void _leave();
    void _retire();
    void _join(const AnyGroup& group, bool fits);
    const std::vector<Node*>& _members(const AnyGroup& group) const;
    bool _comes_before(const Node& other) const; // in tree order
    NetPart& _net_part();

    std::string _name;
    Node* _parent = nullptr;
    Tree* _tree = nullptr;
    std::vector<Node*> _children;
    std::vector<int> _groups;
    NodeLife* _life = nullptr;
    TaskFrame* _tasks = nullptr;
    Owned<Record> _marks;
    Owned<NetPart> _net;
    struct Names;
    Owned<Names> _names; // only with many children
    int _depth = 0;
    unsigned _place = 0; // grows from sibling to sibling
    unsigned _next_place = 0;
    int _late = 0;
    bool _is_in_world = false, _is_ready = false, _is_removed = false;
    bool _steps = true, _frames = true;
};

inline bool is_removed(const Node& node) { return node.is_removed(); }
