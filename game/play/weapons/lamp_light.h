#pragma once

#include "base/color.h"
#include "scene/node3d.h"

class MeshInstance;
class PlayerCharacter;
class PointLight;
class SpotLight;

// The light of a player's laser pointer, hand lamp and helmet lamp, as everybody sees it. It hangs on the head and
// shines where that looks.
class LampLight : public Node3D {
public:
    explicit LampLight(PlayerCharacter& player);

    struct Level {
        float energy, range, haze;
    };
    static constexpr Level LEVELS[] = {{8, 55, 0.13f}, {4, 38, 0.08f}, {1.5f, 22, 0.04f}};
    static constexpr float RANGE = 400;           // of the laser
    static constexpr Color COLOR{1.0, 0.97, 0.9}; // of lamps and their lenses

    // A lamp's light and its way through the dust, for whatever carries one. It shines along -z of `place`.
    static SpotLight& add_light(Node& parent);
    static MeshInstance& add_cone(Node& parent);
    static void shine(SpotLight& light, const Transform& place, const Level& level);
    static void show_dust(MeshInstance& cone, Transform place, float length, float haze);

private:
    void ready() override;
    void frame(double seconds) override;
    void _show_laser(bool is_on);
    void _show_lamp(bool is_on);
    void _update_helmet();
    Vector3 _lamp_place() const;

    PlayerCharacter& _player;
    Handle<MeshInstance> _laser, _dot, _cone;
    Handle<PointLight> _dot_glow;
    Handle<SpotLight> _light;
    Handle<Node3D> _helmet_lamp;
    int _helmet_state = -1;
};
