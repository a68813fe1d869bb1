#include "game/app/frontend/menu_page.h"

#include "game/app/frontend/main_menu.h"
#include "gui/gui.h"

Label& MenuPage::title(std::string text)
{
    return add<Label>(std::move(text)).centre().font(menu.is_touch() ? 32 : 24).bold().color(theme().title);
}

Label& MenuPage::note(std::string text) { return Form::note(std::move(text)).font(menu.is_touch() ? 20 : 15); }

TextField& MenuPage::text_row(std::string caption, std::string placeholder, int longest)
{
    return row(std::move(caption)).add<TextField>().placeholder(std::move(placeholder)).longest(longest);
}

Row& MenuPage::buttons() { return add<Row>(10).equal(); }

void MenuPage::leave_to(const char* page)
{
    menu.set_status("");
    menu.show_page(page);
}

void MenuPage::start_at(Control& part)
{
    call_at_frame_end([&part] { part.grab_focus(); });
}
