#pragma once

#include "gui/containers.h"

#include <optional>
#include <string>

class DropDown;
class GmCommands;
class Label;
class PlayerCharacter;
class QuestNpc;
struct QuestDefinition;

// Where a game master may jump to: whoever gives quests, where their steps lead, what lies about for them, or a place
// as typed.
class GmTravel : public Kind<GmTravel, Column> {
public:
    GmTravel(const PlayerCharacter& player, GmCommands& gm) : _player(player), _gm(gm) {}

    // "12 -30", or degrees: "gps 52.5 13.4". Nothing when it isn't two numbers.
    static std::optional<Vector2> read_place(std::string_view text);

private:
    struct Spot {
        std::string object, label; // object: its id on the map
        Vector2 place;
    };
    struct Thing {
        std::string item, area; // where it may be; perhaps nowhere in particular
    };
    void ready() override;
    void _show_quests();
    void _show_targets();
    void _add_targets(const QuestDefinition& quest);
    void _go();
    bool _asks_for_thing() const;
    std::optional<Vector2> _chosen_place() const;
    const QuestNpc* _chosen_giver() const;
    std::optional<Vector2> _place_of(const Thing& thing) const;

    const PlayerCharacter& _player;
    GmCommands& _gm;
    std::vector<const QuestNpc*> _givers;
    std::vector<const QuestDefinition*> _quests;
    std::vector<Spot> _spots;
    std::vector<Thing> _things;
    DropDown *_giver = nullptr, *_quest = nullptr, *_spot = nullptr, *_thing = nullptr;
    Label* _answer = nullptr;
};
