#pragma once

#include "base/value.h"
#include "game/core/map_exits.h"
#include "game/core/map_ground.h"
#include "game/core/open_ground.h"
#include "game/core/spawn_points.h"
#include "scene/node3d.h"
#include "scene/task.h"
#include "scene/tree.h"

class PlayerCharacter;
class SpawnRoot;

// The root of a map: the same nodes on every machine, built before it connects. It decides nothing itself: what it
// consists of are rows of tables (assembly.h).
class GameWorld : public Node3D {
public:
    GameWorld();

    // What every machine sees is spawned below one of these.
    SpawnRoot& players;
    SpawnRoot& enemies;
    SpawnRoot& pickups;
    SpawnRoot& projectiles;
    SpawnRoot& animals;
    SpawnRoot& mines;
    SpawnRoot& npcs;

    Node& spawn(SpawnRoot& root, Record record); // server; gives the record its name "n"
    template<class T>
    T& spawn(SpawnRoot& root, const Record& record)
    {
        return static_cast<T&>(spawn(root, record));
    }

    // Its manager of that class, or nothing on maps without one: world_of(*this).part<TeamMatch>()
    template<class T>
    T* part() const
    {
        struct Found { // asked for in every picture, by many
            Handle<T> part;
        };
        Handle<T>& part = tree().keep<Found>().part;
        if (part && part->parent() == this)
            return part.get();
        for (Node& child : children())
            if (T* found = dynamic_cast<T*>(&child)) {
                part = *found;
                return found;
            }
        return nullptr;
    }

    PlayerCharacter* find_player(int peer_id) const; // server-run ones have negative ids. In player_character.cpp
    Node3D* find_npc(const std::string& npc_id) const;

    virtual bool has_map() const { return true; } // else an empty place, as tests want

    // What its map says beyond its nodes; its builder fills it in.
    MapGround ground;
    OpenGround open_ground;
    MapExits exits;
    SpawnPoints spawn_points;

protected:
    void enter_world() override;
    virtual bool starts_session() const { return true; } // else it is only looked at
    void ready() override;

private:
    Task<> _start();

    bool _is_built = false;
    int _spawn_counter = 0;
};

// The map that the node is part of.
GameWorld& world_of(const Node& node);
