#pragma once

#include "gui/control.h"

class Label;
class Picture;
class ItemCatalog;

// Keys choose it as a click does, and two quick ones as a double click.
class ItemCell : public Control {
public:
    ItemCell() { focusable(true); }
    bool key(const Key& key) override;
    void draw_over(Painter& painter) override;
    bool gives_way() const override { return true; }

private:
    double _chosen = -1; // when
};

// A square that shows one item: picture or name, count, and on the bar its key.
class ItemSlot : public ItemCell {
public:
    static constexpr double SIDE = 64;

    explicit ItemSlot(double scale, std::string key = {});
    void letters(double name, double count); // sizes that don't follow its own

    void show(const ItemCatalog& items, const std::string& item, std::string count, bool faded = false);
    void select(bool on);
    const std::string& item() const { return _item; }
    std::string_view says() const override { return _title; }

private:
    void _update_border();

    std::string _item, _title;
    Color _color;
    bool _selected = false;
    Picture* _icon = nullptr;
    Label* _name = nullptr;
    Label* _count = nullptr;
};
