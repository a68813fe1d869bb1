#pragma once

#include "gui/containers.h"

class RealmLooks;
class Andenken;

// The souvenir badges: those in the bag and, place by place, those on the uniform. Each goes by a pull, or by a press
// on it and one on its new place.
class BadgePage : public Kind<BadgePage, Column> {
public:
    explicit BadgePage(RealmLooks& looks);

    // `from` and `to` are places on the uniform; empty: the bag.
    struct Badge {
        std::string id, from;
        bool operator==(const Badge&) const = default;
    };
    bool can_move(const Badge& badge, const std::string& to) const;
    void move(Badge badge, const std::string& to);

private:
    class Cell;
    void _refresh();
    Flow& _add_place(const std::string& place, const std::string& title);
    void _add_cells(Flow& cells, const std::string& place, const std::vector<std::string>& ids, int least);
    std::vector<std::string> _worn(const std::string& place) const;
    void _press(Cell& cell, bool twice);

    RealmLooks& _looks;
    const Andenken& _catalog;
    Badge _selected;
};
