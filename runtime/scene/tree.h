#pragma once

#include "scene/signal.h"

#include <cstdint>

// One running program: its nodes, its clock, its connections. Nothing of it is global,
// so a test runs a server and twenty clients side by side in one process.
class Tree {
public:
    Tree();
    ~Tree();

    // One round of the main loop, in this order: what other machines sent; fixed steps; timers, tweens and tasks;
    // frame(); what waits for the frame's end; scene change; sending; deletion of removed nodes.
    void advance(double seconds);

    static constexpr double STEP = 1.0 / 60;
    static constexpr int MOST_STEPS = 8; // a frame; what a hang leaves over is dropped

    Node& root() { return *_root; } // for what outlives scenes: sounds, music, covers
    Node* scene() const { return _scene; }
    template<class T>
    T* scene() const
    {
        return dynamic_cast<T*>(_scene);
    }
    void change_scene(Function<Owned<Node>()> build); // at the end of this frame, the old one is gone by then

    // Set once at the start. Without a display no meshes, textures, figures and sounds are made; all builders ask.
    bool has_display = false;

    double seconds() const { return _seconds; } // since the start, sum of all frames
    std::int64_t step_number() const { return _step_number; }
    // How far this frame lies between the last step and the next, 0 to 1: for pictures smoother than the steps.
    double share_of_step() const { return _not_stepped / STEP; }
    Network& network() { return *_network; }
    Signal<Node&> node_entered; // any node, before its enter_world()

    // This program's one T, made when first asked for, with the tree if it wants to know it. It outlives scenes:
    //     tree().keep<MapSession>().pending_map = "...";
    template<class T>
    T& keep()
    {
        static const int number = _next_keep();
        Kept& kept = _kept(number);
        if (!kept.object) {
            T* made;
            if constexpr (!std::is_aggregate_v<T> && std::is_constructible_v<T, Tree&>)
                made = new T(*this);
            else
                made = new T;
            _kept(number) = {made, [](void* object) { delete static_cast<T*>(object); }}; // making it may keep others
        }
        return *static_cast<T*>(_kept(number).object);
    }

    // The same for a node, which then works below the root.
    template<class T>
    T& keep_node()
    {
        struct Place {
            Handle<T> node;
        };
        Place& place = keep<Place>();
        if (!place.node)
            place.node = &root().template add<T>();
        return *place.node;
    }

private:
    friend Node;
    friend class Wait;
    friend struct Waiting;
    struct Kept {
        void* object = nullptr;
        void (*drop)(void*) = nullptr;
    };
    static int _next_keep();
    Kept& _kept(int number);
    std::vector<Node*>& _members(int group);
    void _insert(int group, Node& node);
    void _delete_removed();

    struct Schedule;
    Owned<Schedule> _schedule;
    Owned<Network> _network;
    Owned<Node> _root;
    Node* _scene = nullptr;
    Function<Owned<Node>()> _next_scene;
    std::vector<Node*> _removed;
    std::vector<std::vector<Node*>> _groups;
    std::vector<Kept> _keeps;
    double _seconds = 0, _not_stepped = 0;
    std::int64_t _step_number = 0, _frame_number = 0;
};
