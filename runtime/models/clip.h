#pragma once

#include "base/shared.h"
#include "models/pose.h"

#include <string>
#include <string_view>
#include <vector>

// A movement: what some bones do over time, seen from their parents.
struct Clip {
    struct Track {
        std::string bone;
        std::vector<float> times;      // rising, one a key
        std::vector<Quaternion> turns; // either of these two is empty
        std::vector<Vector3> places;
        bool is_smooth = false; // runs round the keys, not straight from one to the next
    };

    std::string name;
    float length = 0;
    bool loops = false;
    std::vector<Track> tracks;

    void drop_tracks(std::string_view bones_beginning_with);
    void stretch(float factor); // 2: half as fast
};

// Moves a pose through clips, the next one fading in over the last.
class ClipPlayer {
public:
    // Does nothing when that clip is the current one.
    void play(Shared<const Clip> clip, double fade);
    void seek(double seconds); // of the current clip
    void stop() { _layers.clear(); }

    bool is_playing() const { return !_layers.empty(); }
    const Clip* current() const { return _layers.empty() ? nullptr : _layers.back().clip.get(); }
    double position() const { return _layers.empty() ? 0 : _layers.back().position; }
    bool has_ended() const; // never, for a clip that loops

    float speed = 1; // of the current clip; below 0 it runs backwards

    void advance(double seconds);
    void apply(Pose& pose) const; // over a pose at rest

private:
    struct Layer {
        Shared<const Clip> clip;
        double position = 0, share = 1, fade = 0;
        float speed = 1;
        mutable const Rig* rig = nullptr; // for which the bones were looked up
        mutable std::vector<int> bones;
    };
    std::vector<Layer> _layers; // those below a full one are gone
};
