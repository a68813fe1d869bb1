#pragma once

#include "base/value.h"
#include "game/app/frontend/menu_page.h"

class CheckBox;
class RichText;
class Scroll;

// The realm's legal texts, one after the other. Each must be read to its end before it can be accepted.
class LegalPage : public MenuPage {
public:
    explicit LegalPage(MainMenu& menu);

    void open(const Array& texts);
    void apply_rules() override;

private:
    void frame(double seconds) override;
    void _show(int index);
    void _accept();

    Array _texts;
    int _index = 0;
    int _frames_shown = 0; // of this text
    bool _is_read = false, _is_old_enough = false;

    Label *_title = nullptr, *_date = nullptr, *_hint = nullptr;
    Scroll* _area = nullptr;
    RichText* _text = nullptr;
    CheckBox* _age = nullptr;
    Button* _accept_button = nullptr;
};
