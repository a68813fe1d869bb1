#pragma once

#include "audio/sound.h"
#include "base/random.h"
#include "scene/node3d.h"

#include <string>
#include <string_view>
#include <vector>

// Every effect of the game by its id, the name of its file below "sounds", such as "mine_armed". It outlives scenes.
//
//     SFX::of(*this).play("collect");
//     SFX::of(*this).play_at("grenade_explosion", place, 150);
//
// Without a display all of this is silent.
class SFX : public Node {
public:
    static SFX& of(const Node& node);
    SFX();

    static constexpr double SPATIAL_UNIT_SIZE = 8.0; // metres up to which an effect is heard at its full level
    static constexpr double DEFAULT_HEAR_DISTANCE = 80.0;

    void play(std::string_view id, double level = 0); // heard alike everywhere: the interface, what happens to oneself
    void play_at(std::string_view id, Vector3 place, double max_distance = DEFAULT_HEAR_DISTANCE, double level = 0);
    // Warns of an enemy that comes near: once in three seconds, whoever it is.
    void play_enemy_near(Vector3 place, std::string_view id = "enemy_near");

    // For players of one's own: Sound hum = SFX::of(*this).looping_stream("drone_fly");
    Sound looping_stream(std::string_view id);
    Sound stream_of(std::string_view id);

    static bool has_sound(std::string_view id); // a file of its own
    // The id or one of its variants "_2" and "_3", each as likely as the other.
    std::string pick_variant(std::string_view id);

private:
    void frame(double seconds) override;

    struct Loaded {
        std::string id;
        Sound sound; // or nothing: what is missing is looked for once
    };
    std::vector<Loaded> _loaded;
    double _enemy_near_gap = 0;      // seconds
    std::vector<std::string> _begun; // in this picture, without a place
    Random _random;
};
