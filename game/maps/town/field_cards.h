#pragma once

#include "game/maps/town/field_seasons.h"
#include "math/vector2.h"
#include "models/mesh.h"

struct Material;
struct Rect;
class Node;

// Plants as flat pictures that stand in the ground. A flat one lies on it; one that leans has its top that far behind.
void add_card(Surface& plants, FieldCard card, Vector2 middle, double turn, float width, float height,
    bool lies = false, float lean = 0);
// Loose plants turn half towards whoever looks, who would else see the edges of cards.
void turn_to_eye(Surface& plants);

// What they are made of: in their own colours, or grass in those of the ground, whose picture covers `land`.
Shared<Material> field_leaves();
Shared<Material> field_grass(const Rect& land);

// Of the beds in all models, which show the row of the season together.
const Shared<Material>& bed_flowers(const Node& anything);

int plant_date(Node& anything); // as month * 100 + day. Where snow lies it is winter
