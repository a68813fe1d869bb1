#pragma once

#include "audio/sound.h"
#include "base/random.h"
#include "base/value.h"

#include <string>
#include <string_view>
#include <vector>

class Node;
class Node3D;
class Tree;

// Short spoken lines of NPCs and players: hello, goodbye, ouch. Each speaker pauses between them and varies.
class NpcVoice {
public:
    static NpcVoice& of(const Node& node);
    explicit NpcVoice(Tree& tree) : _tree(tree) {}

    struct Voice {
        const char* key; // as an NPC's definition names it
        const char* label;
    };
    static constexpr Voice VOICES[] = {
        {"", "automatisch"}, // from the look
        {"stumm", "stumm"},
        {"mann", "Mann 1"},
        {"mann2", "Mann 2"},
        {"frau", "Frau 1"},
        {"frau2", "Frau 2"},
        {"alter", "Alter Mann"},
        {"alte", "Alte Frau"},
        {"kind", "Kind"},
        {"koenig", "König (Ansprache)"},
    };

    enum Kind { GREETING, FAREWELL, HM, HIT };

    static std::string voice_of(const Record& definition, std::string_view npc_id);
    static std::string voice_of_player(std::string_view look_text, int peer_id); // classic figures have none

    void play(Node3D& npc, std::string_view npc_id, const Record& definition, Kind kind);
    void play_player(Node3D& player, int peer_id, std::string_view look_text, Kind kind);
    // A greeting to choose a voice by, heard alike everywhere. Epochs: "modern", "historisch", or empty for the map's.
    void preview(std::string_view voice, Node& parent, std::string_view epoch = "");

private:
    struct Speaker {
        std::string key;
        double last_line;        // when, in seconds of the tree
        int last_number[4] = {}; // of the recording, by kind
    };
    struct Recording {
        std::string path;
        Sound sound; // or nothing: what is missing is looked for once
    };

    void _speak(Node3D& speaker, const std::string& key, const std::string& voice, Kind kind);
    std::string _epoch() const;
    int _count(const std::string& epoch, const std::string& voice, Kind kind);
    Sound _recording(const std::string& epoch, const std::string& voice, Kind kind, int number);

    Tree& _tree;
    Record _counts;
    bool _has_counts = false;
    std::vector<Speaker> _speakers;
    std::vector<Recording> _recordings;
    Random _random;
};
