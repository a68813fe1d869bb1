#pragma once

#include "gui/form.h"

class MainMenu;
class TextField;

// One page of the main menu.
class MenuPage : public Kind<MenuPage, Form> {
public:
    explicit MenuPage(MainMenu& menu) : Kind(10), menu(menu) {}

    virtual void shown() {}
    virtual void apply_rules() {} // what can be pressed, after the menu was busy

protected:
    Label& title(std::string text);
    Label& note(std::string text);
    TextField& text_row(std::string caption, std::string placeholder, int longest);
    Row& buttons();
    void start_at(Control& part); // the keyboard is there, once the page is seen
    // Back to a page, without a message.
    void leave_to(const char* page);

    MainMenu& menu;
};
