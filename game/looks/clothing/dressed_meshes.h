#pragma once

#include "game/looks/clothing/body_mesh.h"

#include <string>

// What somebody wears as far as it matters for the meshes. Colours don't: people in the same kind of clothes share all
// of them.
struct Worn {
    bool trousers = false, shirt = false, carrier = false, armbands = false, mask = false, gloves = false, cap = false;
    int boots = -1;   // their colours are those of the corners
    int goggles = -1; // 0: full ones, 1: work glasses
    int hair = -1;    // in the list of hairs
    int robe = -1, outfit = -1;
    bool hat = false; // presses the hair down, as a cap does

    std::string key(bool is_male) const;
};

// The meshes of a dressed body. What lies under other garments is left out, most of the skin first.
struct DressedMeshes {
    // In the order of these names, which are those of the nodes, too.
    enum Piece {
        BODY,
        HEAD,
        TROUSERS,
        SHIRT,
        CARRIER,
        POUCHES,
        ARMBANDS,
        MASK,
        GLOVES,
        BOOTS,
        GOGGLES,
        GLASS,
        CAP,
        HAIR,
        ROBE,
        ROBE_INNER,
        ROBE_SKIRT,
        ROBE_INNER_SKIRT,
        ROBE_TRIMS,
        OUTFIT,
        PIECES
    };
    static constexpr const char* NAMES[PIECES] = {"Superhero", "Superhero_Kopf", "Hose", "Hemd", "Plattentraeger",
        "Plattentraeger_Taschen", "Armbinden", "Sturmmaske", "Handschuhe", "Stiefel", "Schutzbrille", "Brille_Glas",
        "Kappe", "Hair", "Fest_Robe", "Fest_Innen", "Fest_Rock", "Fest_Innenrock", "Fest_Besatz", "Tracht"};
    Shared<Mesh> pieces[PIECES]; // nothing: not worn

    // All in one for whoever is far away, and for shadows. Each corner remembers its piece.
    struct Far {
        Surface surface;
        std::vector<std::uint8_t> pieces;
    };
    static constexpr int FARS = 3; // 2,500, 800 and 400 triangles
    Far far[FARS];

    static const DressedMeshes& of(const BodyMesh& body, const Worn& worn); // in any thread
    static bool is_known(const BodyMesh& body, const Worn& worn);           // costs nothing then
};

bool has_far_picture(DressedMeshes::Piece piece); // its corners lie on the body's picture, also from afar
bool is_collar(Vector3 place);                    // of the shirt: stands up from under whatever lies on the shoulders
inline constexpr int LONG_HAIR = 0;
inline constexpr int FIRST_SHAVED = 3; // of the hairs; a millimetre long: the skin must not show through
const Model* hair_model(int hair);     // nothing: bald, or its file is missing
