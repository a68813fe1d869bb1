#pragma once

#include "scene/group.h"
#include "scene/node3d.h"

class Layer;
class PlayerCharacter;

// A board with a text that players read where it stands. Whoever keeps it open for a while has read it: quests ask for
// that.
class ReadableSign : public Node3D {
public:
    ReadableSign(std::string id, std::string title, std::string text);

    static constexpr float READ_DISTANCE = 3, CLOSE_DISTANCE = 6; // metres
    static constexpr double READ_SECONDS = 5;

    const std::string id, title, text;

    bool is_open() const { return static_cast<bool>(_panel); }
    void toggle();

private:
    void enter_world() override;
    static ReadableSign* _in_reach(const PlayerCharacter& player); // the nearest
    static ReadableSign* _open_one(const Node& node);
    void frame(double seconds) override;
    void _show_hint(const PlayerCharacter& player);

    Handle<Layer> _panel, _hint;
    double _open_for = 0;
};

inline const Group<ReadableSign> READABLE_SIGNS{"readable_signs"};
