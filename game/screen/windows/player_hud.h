#pragma once

#include "gui/image.h"
#include "gui/layer.h"
#include "math/vector3.h"

class ActionBar;
class Bar;
class Label;
class LootToasts;
class MatchPanel;
class MiniMap;
class PlayerCharacter;
class Radar;
class TeamMatch;
class RichText;
class StartGuide;
class WorldMap;

// What lies over the view while playing. It only shows what its callers push into it.
class PlayerHUD : public Layer {
public:
    PlayerHUD();

    struct Status {
        Vector3 position;
        int ammunition = 0, magazine = 0;
        bool reloading = false;
        std::string map_title;
    };
    void update_status(const Status& status);
    void update_stamina(double value, bool exhausted);
    void update_weapon_bar(int active, const std::vector<std::string>& infos, const std::vector<bool>& available,
        const std::vector<std::string>& names, const std::vector<const Image*>& icons = {});
    int weapon_slot_at(Vector2 screen_point) const;
    void set_crosshair_visible(bool value);
    void set_charge(double share);
    void show_message(const std::string& text);
    void show_notice(const std::string& text, double seconds); // no seconds: until the next one
    bool has_new_notice() const;                               // which nobody can have read yet
    void show_hold_bar(const std::string& text, double ratio);
    void hide_hold_bar();
    void show_energy_bar(const std::string& text, double ratio, bool locked = false);
    void hide_energy_bar();
    void apply_touch_layout(bool touch);

    void update_match(const TeamMatch& match, const PlayerCharacter& player);
    void set_xp_visible(bool value);
    void update_xp(int level, int xp, int needed);
    void show_xp_popup(int amount);
    void show_loot(const std::string& item, int amount);

    Radar* radar = nullptr;
    MiniMap* minimap = nullptr;
    WorldMap* world_map = nullptr;
    bool has_quests = false; // a list of them stands at the right
    bool has_window = false; // the bag, the own figure or another one is open

private:
    void frame(double seconds) override;
    void _stack_texts();

    // A text above a bar: holding a door open, the energy of a beam gun.
    struct Gauge {
        Control* group = nullptr;
        Label* label = nullptr;
        Bar* bar = nullptr;
        void show(const std::string& text, double ratio);
    };
    Gauge _add_gauge(Vector2 size, double bar_height, double font, Color color);

    Label *_status = nullptr, *_ammo = nullptr, *_message = nullptr, *_notice = nullptr;
    Layer* _notices = nullptr;
    double _notice_left = 0, _notice_width = 0, _notice_top = 0, _notice_came = -1e9;
    bool _is_notice_above = false;
    StartGuide* _guide = nullptr;
    Control* _crosshair = nullptr;
    ActionBar* _bar = nullptr;
    Bar *_stamina = nullptr, *_charge = nullptr;
    Gauge _hold, _energy;
    MatchPanel* _match = nullptr;
    Control* _result_box = nullptr;
    RichText* _result = nullptr;
    Control* _xp = nullptr;
    Bar* _xp_bar = nullptr;
    Label *_xp_level = nullptr, *_xp_popup = nullptr;
    LootToasts* _loot = nullptr;
};
