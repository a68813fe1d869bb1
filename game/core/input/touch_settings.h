#pragma once

class Tree;

// Whether the player plays with fingers, and how: tree().keep<TouchSettings>(), read from "touch.cfg".
class TouchSettings {
public:
    explicit TouchSettings(Tree& tree);

    enum class Mode { AUTO, ON, OFF };
    enum class Assist { OFF, WEAK, STRONG };

    Mode mode = Mode::AUTO; // AUTO: on phones and tablets, and with the switch --touch
    Assist aim_assist = Assist::WEAK;
    double look_sensitivity = 1, gyro_sensitivity = 1;
    bool gyro_enabled = true;
    double button_scale = 1, opacity = 0.6;
    double ui_scale = 1.5;

    bool active() const;
    bool is_mobile_device() const;
    double assist_strength() const; // 0, 0.5 or 1

    void apply(); // size of the interface, and what the mouse does
    void save_settings() const;

private:
    Tree& _tree;
    bool _forced;
};
