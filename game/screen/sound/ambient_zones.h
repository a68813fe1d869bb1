#pragma once

#include "base/value.h"
#include "game/core/map_area.h"
#include "scene/node3d.h"

#include <string>
#include <vector>

class SoundPlayer;

// Areas of the map with a sound of their own, such as bells round the church. The own player hears the one he stands
// in; one sound fades out before the next begins.
class AmbientZones : public Node {
public:
    AmbientZones(); // of the current map
    explicit AmbientZones(std::vector<Record> map_objects);

    Handle<Node3D> listener; // instead of the own player

private:
    void ready() override;
    void frame(double seconds) override;
    struct Zone {
        MapArea area;
        std::string sound; // an id of the catalogue or a file
        double volume;     // a factor
    };
    const Zone* _zone_here() const; // the first that holds the listener
    void _check_zone();

    std::vector<Record> _objects;
    bool _reads_map = false;
    std::vector<Zone> _zones;
    SoundPlayer* _player = nullptr;
    std::string _sound;     // what _player has
    double _volume = 1;     // of the zone, a factor
    double _level = 0;      // 0 to 1, moves towards _target
    double _target = 0;     // 0 or 1
    double _next_check = 0; // seconds
};
