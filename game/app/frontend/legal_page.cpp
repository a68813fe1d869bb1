#include "game/app/frontend/legal_page.h"

#include "game/app/frontend/legal_text.h"
#include "game/app/frontend/main_menu.h"
#include "gui/gui.h"

static constexpr double END = 4; // pixels that may be missing at the end

LegalPage::LegalPage(MainMenu& menu) : MenuPage(menu)
{
    _title = &title("");
    add(_date).centre().color(theme().dim);
    add(_area)
        .size(560, menu.is_touch() ? 420 : 380)
        .focusable(true)
        .look(Look::plain({0.04, 0.05, 0.08, 0.6}, {1, 1, 1, 0.1}, 1, 4, 12))
        .add(_text)
        .wrap()
        .font(menu.is_touch() ? 18 : 15);
    add(_hint).centre().color(theme().heading);
    add(_age, "Ich bin mindestens 16 Jahre alt.").on_change([this](bool) { apply_rules(); });
    Row& row = buttons();
    row.add<Button>("Ablehnen").on_press(menu.legal_declined);
    row.add(_accept_button).look(Theme::PRIMARY).on_press([this] { _accept(); });
}

void LegalPage::open(const Array& texts)
{
    _texts = texts;
    _is_old_enough = false;
    _show(0);
}

void LegalPage::_show(int index)
{
    _index = index;
    const Record text = _texts[index].record();
    _title->text(text.text("titel"));
    _date->text("Stand: " + text.text("stand")).visible(!text.text("stand").empty());
    _text->text(legal_bbcode(text.text("text")));
    _area->scroll_to(0);
    start_at(*_area);
    _age->checked(false).visible(text.text("key") == "eula");
    _accept_button->text(text.text("knopf", "Weiter"));
    _is_read = false;
    _frames_shown = 0;
    apply_rules();
}

void LegalPage::apply_rules()
{
    if (_texts.size() == 0)
        return;
    const bool needs_age = _age->is_visible() && !_age->is_checked();
    _age->enabled(_is_read);
    _accept_button->enabled(_is_read && !needs_age);
    _hint->text(!_is_read ? "Bitte bis zum Ende lesen (nach unten scrollen)."
            : needs_age   ? "Bitte bestätige dein Alter."
                          : "");
}

void LegalPage::frame(double)
{
    // Its height is known only after the first picture in which it is seen.
    if (_is_read || !is_shown() || ++_frames_shown < 3 || _area->position() < _area->range() - END)
        return;
    _is_read = true;
    apply_rules();
}

void LegalPage::_accept()
{
    if (_age->is_visible())
        _is_old_enough = _age->is_checked();
    if (_index + 1 < _texts.size())
        return _show(_index + 1);
    menu.set_busy(true);
    menu.set_status("Wird gespeichert ...");
    menu.legal_confirmed(_texts, _is_old_enough);
}
