#pragma once

#include "gui/containers.h"

#include <map>

class Label;

// What just came into the bag: one row an item, the newest lowest.
class LootToasts : public Kind<LootToasts, Column> {
public:
    LootToasts();
    void show_loot(const std::string& item, int amount);
    void beside_dialog(double width) { _dialog = width; } // in the middle; 0: none is open

private:
    void frame(double seconds) override;
    struct Toast {
        Control* row = nullptr;
        Label* label = nullptr;
        int amount = 0;
    };
    std::map<std::string, Toast> _toasts;
    double _dialog = 0;
};
