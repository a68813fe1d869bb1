#pragma once

#include "gui/containers.h"

#include <map>

class Label;

// What just came into the bag: one row an item, the newest lowest.
class LootToasts : public Kind<LootToasts, Column> {
public:
    LootToasts();
    void show_loot(const std::string& item, int amount);

private:
    struct Toast {
        Control* row = nullptr;
        Label* label = nullptr;
        int amount = 0;
    };
    std::map<std::string, Toast> _toasts;
};
