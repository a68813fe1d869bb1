#pragma once

#include "gui/layer.h"
#include "scene/signal.h"

class Column;
class FigureStudio;
class Form;
class PlayerCharacter;
class PlayerInventory;
class RealmLooks;
class Scroll;
class Tabs;

// The window of the own character: clothes, worn gear, badges, values. It only sends requests and shows what the server
// answers.
class CharSheet : public Layer {
public:
    explicit CharSheet(PlayerCharacter& player);

    Signal<> closed;
    enum Page { CLOTHES, GEAR, BADGES, VALUES };
    void open(Page page);

    bool key(const Key& key) override;

private:
    class Figure;
    void frame(double seconds) override;
    void _show_clothes();
    void _add_traits(Form& form, const Record& look);
    void _show_values();
    void _show_figure();
    std::string _look() const;

    PlayerCharacter& _player;
    PlayerInventory* const _inventory; // nothing without a bag
    RealmLooks* const _looks;          // nothing without an account
    FigureStudio* _studio = nullptr;
    Tabs* _tabs = nullptr;
    Control* _over_figure[4] = {}; // by page: what lies beside and over the figure
    Scroll* _clothes = nullptr;
    Column* _values = nullptr;
    double _until_values = 0;
};
