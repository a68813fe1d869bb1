#pragma once

#include "gui/control.h"
#include "scene/signal.h"

class Button;
class CheckBox;
class DropDown;
class Label;
class TextField;

// The start page: picture, login form, menu buttons, realm chooser and footer. It decides nothing;
// the main menu fills the fields and answers the signals.
class LoginScreen : public Control {
public:
    LoginScreen(bool touch, const std::vector<std::string>& realms);

    TextField* user_edit = nullptr;
    TextField* password_edit = nullptr;
    CheckBox* remember_check = nullptr;
    Button* login_button = nullptr;
    DropDown* realm_option = nullptr;
    Label* status_label = nullptr;
    Label* version_label = nullptr;
    const bool touch;

    Signal<> login_requested, menu_requested, register_requested, quit_requested;

    void show_form(bool on); // without it the picture stays

private:
    const bool _has_realms; // to choose from
    std::vector<Control*> _form_nodes;
};
