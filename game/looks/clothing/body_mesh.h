#pragma once

#include "base/shared.h"
#include "models/mesh.h"
#include "models/rig.h"

#include <string_view>
#include <vector>

class Model;

// What a corner of the body belongs to, by the bone that pulls it most. From the head down.
enum class BodyPart : std::uint8_t {
    HEAD,
    NECK,
    SPINE,
    SPINE_01,
    PELVIS,
    CLAVICLE,
    UPPER_ARM,
    LOWER_ARM,
    HAND,
    FINGERS,
    THIGH,
    CALF,
    FOOT,
    NONE
};

// The naked body of one sex, as garments are cut from it and fitted to it. At rest: soles at 0, face to +z, arms
// straight out, left at +x. Metres.
class BodyMesh {
public:
    static const BodyMesh* of(std::string_view sex); // nothing when its model is missing

    const bool is_male;
    const Shared<const Model> model;
    const Surface& surface;
    const Shared<const Skin> skin;
    const Rig& rig;
    const float eye_height;
    const float mask_bottom; // where a balaclava ends

    std::vector<BodyPart> parts;      // by corner
    std::vector<std::uint32_t> twins; // by corner: the first one at the same place; seams of the picture double them

    std::uint16_t bind(std::string_view bone) const; // for what follows one bone alone
    float wrist() const { return _wrist; }           // how far out along the arm

    // How far cloth hangs off the skin there, beyond what its rule says at least; 0: tight.
    enum Cloth { TROUSERS, SHIRT };
    float looseness(std::uint32_t corner, Cloth cloth) const;

    struct Foot {
        float heel = 9, toe = -9; // ends of the sole along z
        float middle = 0;         // of the leg above the ankle, across
    };
    Foot feet[2]; // right (x below 0), left

    // Of the head that faces and hair were drawn for: men's are larger.
    static constexpr float head_size(bool is_male) { return is_male ? 1.125f : 1.075f; }

private:
    float _wrist = 0;
    BodyMesh(bool is_male, Shared<const Model> model, const Surface& surface, Shared<const Skin> skin);
};
