#pragma once

#include "game/people/npc/quest_steps.h"

enum class QuestGoal { KILLS, COLLECT, TALK, RED_HOUSE, STEPS };
enum class QuestRepeat { EACH_ROUND, ONCE, SCHEDULED, ALWAYS };
enum class NpcPose { STANDS, CROUCHES, SITS_ON_BENCH, SITS, KNEELS, KNEELS_HAND_UP, LIES };
enum class NpcMovement { NONE, STROLLS, RUNS, PLAYS };

// One thing that an NPC asks for, read from a section "quest.<id>" of its file.
struct QuestDefinition {
    std::string id, npc; // npc: who gives it
    std::string title, text, turn_in_text, warning;
    std::string discovery; // above the text, when nobody shows where it is to be had
    std::string memory;    // what the quest book keeps of it
    QuestGoal goal = QuestGoal::TALK;
    int count = 1;
    std::vector<std::string> items; // of a collecting quest
    bool counts_bag = false;
    std::string reward, given;      // tokens: "item:id:count", "magazin:size"
    std::vector<std::string> taken; // items that leave the bag at the end
    std::vector<std::string> tools; // without which it can't be done
    std::vector<QuestStep> steps;
    int xp = 0;
    int later_xp = 100, later_items = 100; // percent, from the second time on
    int most_times = 0;                    // of a scheduled one; 0: no limit
    QuestRepeat repeat = QuestRepeat::EACH_ROUND;
    std::vector<std::string> needs_one, needs_all, excludes; // other quests
    int least_level = 1;
    std::vector<int> factions; // empty: all
    std::vector<std::string> turn_in_npcs;
    std::string group; // of which a player may pick some in one life
    int most_picks = 1;
    bool swaps_picks = false; // a further pick gives back the first one's reward
    bool is_team_quest = false, only_at_night = false, is_shown_locked = true;
    double lights_out = 0; // seconds for which handing it in puts out the candles
    int shown_from_level = 1;
    std::string badge, wardrobe, map; // given at the end; where it leads
    int blast_door = 0;               // of the dungeon, from 1: whose password is told at the end
    Record schedule;                  // for QuestSchedule

    struct Token {
        bool is_magazine = false;
        std::string item;
        int amount = 1;
    };
    static std::vector<Token> tokens(const std::string& text);
    bool wants(std::string_view item) const;
    bool is_purchase() const { return goal == QuestGoal::COLLECT && counts_bag && wants("taler"); }
    bool is_done_by_talking() const { return goal == QuestGoal::TALK && lights_out <= 0; }
    const QuestStep* step(int index) const; // nothing before the first and after the last
    bool allows(int faction) const;
    bool is_turned_in_at(std::string_view npc) const;
};

struct NpcDefinition {
    static constexpr const char* DEFAULT_EMPTY_TEXT = "Ich habe gerade nichts für dich.";

    std::string id, name, empty_text, figure, look;
    std::string anchor = "mitte", facing;
    double east = 0, north = 0, height = 0;
    double reach = 5;
    std::vector<int> factions; // whom its quests are for; empty: all
    bool is_hidden = false, has_plate = true;
    NpcPose pose = NpcPose::STANDS;
    NpcMovement movement = NpcMovement::NONE; // only of those who stand
    double seat_height = 0.6;                 // of those who sit
    double girth = 0, girth_height = 1.8;     // of those who are wider than people: a cylinder's radius
    bool sits() const { return pose == NpcPose::SITS || pose == NpcPose::SITS_ON_BENCH; }
    std::string appears_after, appearance;               // the quest that brings them here, and what is said then
    enum Symbol { ALWAYS, ONCE, NEVER } symbol = ALWAYS; // the mark above the head
    Record section;                                      // voices read theirs
    std::vector<QuestDefinition> quests;

    // The same on server and clients, so the sections travel as they were written. Problems go to `warn`: none stops
    // the rest of the file.
    static NpcDefinition read(
        const std::string& id, const Record& sections, std::vector<std::string>* warnings = nullptr);
};
