#pragma once

#include "base/shared.h"
#include "gui/image.h"
#include "gui/painter.h"
#include "math/vector3.h"
#include "scene/signal.h"

#include <string>

class PlayerCharacter;

// The current map from above, for minimap and world map: tree().keep<MapPicture>(). Who builds a map sets it.
struct MapPicture {
    std::string texture{}; // a picture in the content, or nothing
    Rect area{};           // x and z that it covers; empty: none
    Shared<Image> drawn{}; // instead of one in the content

    const Image* image() const;
};

// What the own team knows of, to be drawn on radar and maps.
struct MapMark {
    enum Kind {
        PERSON, // a player
        ENEMY,  // of the streets
        DRONE,
        INTERCEPTOR, // an anti-drone
        LOOT,        // wanted for a quest; seen at the map's edge when it is far
        ZONE,        // of close combat, or of a quest's step
        AVAILABLE,   // somebody with a new quest
        READY,       // somebody to hand one in
        TARGET,      // where to go next; an arrow at the edge when it is far
    };
    Kind kind = PERSON;
    Vector3 place;
    Color color = WHITE;
    std::string name{};            // on the world map
    bool is_local = false;         // only on the minimap, when near
    std::vector<Vector2> border{}; // x and z, of a whole area; on the minimap only from near by
    bool is_round = false;         // such an area is never drawn smaller than a mark
    double near_enough = 8;        // of a target: metres at which nobody needs to be led any more
    bool is_ours = false;          // not seen, but known: of the own team
};

// Those who know something add it whenever somebody looks:
//     tree().keep<MapMarks>().wanted.connect(*this, [this](std::vector<MapMark>& marks) { ... });
struct MapMarks {
    Signal<std::vector<MapMark>&> wanted;
    std::vector<MapMark> collect();
};

// Members of the viewer's team with their drones; `viewer` itself is left out.
std::vector<MapMark> team_marks(const PlayerCharacter& player, bool with_player);

// Sizes differ between radar, minimap and world map.
struct MarkSizes {
    struct Stroke {
        double line, edge; // widths in its colour, and of the black below it
    };
    double person = 5, enemy = 3, drone = 6, interceptor = 3.6, ring = 6.2;
    Stroke cross{2.2, 4.5}, circle{1.8, 3.6};
    double edge = 1; // of discs
};
struct HeadingSizes {
    double tip = 10, wing = 6, notch = 3, edge = 1.5;
};
void draw_mark(Painter& painter, Vector2 at, const MapMark& mark, const MarkSizes& sizes);
// An area of that colour, its corners already on the screen.
void draw_area(Painter& painter, const std::vector<Vector2>& corners, Color color, bool is_inside);
void draw_heading(Painter& painter, Vector2 at, Vector2 forward, const HeadingSizes& sizes); // the viewer's arrow
void draw_diamond(Painter& painter, Vector2 at, double size, double edge);
void draw_edge_arrow(Painter& painter, double side, Vector2 toward, Color color); // on a square map

inline constexpr double MINIMAP_SIDE = 162.5; // pixels
inline constexpr Color MAP_BORDER{0.3, 1.0, 0.4, 0.7}, QUEST_COLOR{1.0, 0.84, 0.1};
