#pragma once

// What kinds of things there are for rays and movers: PhysicsBody::layers, and the masks of those who ask.
enum CollisionLayer : int {
    WORLD = 1, // ground, walls, furniture
    PLAYERS = 2,
    ENEMIES = 16, // and grenades
    CATS = 32,
    DRONES = 64,
    MINES = 128,
    WALK_ONLY = 256,  // carries people, stops no shot
    ENEMY_ONLY = 512, // stops enemies alone
    SOCKS_BARRIER = 1024,
};
