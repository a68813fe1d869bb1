#pragma once

#include "gui/containers.h"

class RealmLooks;
class Andenken;

// The souvenir badges: a page with those in the bag, and, place by place, those on the uniform, which lie over its
// figure. Each goes by a pull, or by a press on it and one on its new place.
class BadgePage : public Kind<BadgePage, Column> {
public:
    BadgePage(RealmLooks& looks, Control& over_figure);

    // `from` and `to` are places on the uniform; empty: the bag.
    struct Badge {
        std::string id, from;
        bool operator==(const Badge&) const = default;
    };
    bool can_move(const Badge& badge, const std::string& to) const;
    void move_badge(Badge badge, const std::string& to);

private:
    class Cell;
    class Place;
    void _refresh();
    void _add_cells(
        Control& cells, const std::string& place, const std::vector<std::string>& ids, int least, double side);
    std::vector<std::string> _worn(const std::string& place) const;
    void _select(Badge badge);
    void _press(const Badge& pressed, bool twice);
    void _press_place(const std::string& place);

    RealmLooks& _looks;
    const Andenken& _catalog;
    Control& _places;
    Badge _selected;
};
