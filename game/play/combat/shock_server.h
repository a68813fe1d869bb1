#pragma once

#include "base/color.h"
#include "game/core/shock_gun.h"
#include "net/wire_types.h"
#include "scene/node.h"

#include <vector>

class Node3D;
class PhysicsBody;
class PlayerCharacter;

// The shock guns' beams, balls and blasts. The server decides what they hit; everybody sees and hears them.
class ShockServer : public Node {
public:
    ShockServer();

    void server_beam(PlayerCharacter& shooter, Vector3 origin, Vector3 direction, Vector3 muzzle);
    void server_ball(PlayerCharacter& shooter, Vector3 start, Vector3 direction, int id);

    // Whoever launches a ball sees it at once and gives it a number, so that its blast finds it.
    static constexpr int HIGHEST_BALL = 2'000'000'000;
    using BallId = Whole<1, HIGHEST_BALL>;
    void show_ball(int id, Vector3 start, Vector3 direction, Color color);

private:
    struct Ball {
        int id;
        Vector3 position, start, direction;
        Handle<PlayerCharacter> shooter;
        int team;
        int damage; // to players
    };
    struct ShownBall {
        int id;
        Handle<Node3D> node;
        Vector3 direction;
        double age = 0;
    };
    void step(double seconds) override;
    void frame(double seconds) override;
    bool _fly(Ball& ball, double seconds); // false: it is over
    Ball* _ball_on(const PlayerCharacter& shooter, Vector3 origin, Vector3 direction, float reach);
    void _blast(const Ball& ball, ShockGun::Blast kind, PlayerCharacter* shooter);

    void fx_shock_beam(int shooter, Place from, Place to);
    void fx_shock_ball(int shooter, BallId id, Place start, Vector3 direction);
    void fx_shock_explode(BallId id, Place point, Whole<-1, ShockGun::BLASTS - 1> kind, int team);

    std::vector<Ball> _balls;
    std::vector<ShownBall> _shown;
};
