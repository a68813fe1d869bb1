#pragma once

#include "game/app/frontend/menu_page.h"
#include "gui/text_field.h"

class CheckBox;
class RichText;
class Scroll;

// "Menü": everything that needs no login.
class OptionsPage : public MenuPage {
public:
    explicit OptionsPage(MainMenu& menu);
};

class RegisterPage : public MenuPage {
public:
    explicit RegisterPage(MainMenu& menu);
    void shown() override { start_at(*_name); }

private:
    void _submit();
    TextField *_name = nullptr, *_password = nullptr, *_repeated = nullptr, *_email = nullptr;
    CheckBox* _is_16 = nullptr;
};

// For accounts without an e-mail address: the next login sends it.
class EmailPage : public MenuPage {
public:
    explicit EmailPage(MainMenu& menu);
    void shown() override { start_at(*_email); }

private:
    void _submit();
    TextField* _email = nullptr;
};

class CreditsPage : public MenuPage {
public:
    explicit CreditsPage(MainMenu& menu);
    void shown() override;

private:
    void _show_licences(bool on);
    Scroll* _area = nullptr;
    RichText* _text = nullptr;
    Button* _licences = nullptr;
    bool _shows_licences = false;
};

// A new password: of the player's own accord, or because the old one was reset.
class PasswordPage : public MenuPage {
public:
    explicit PasswordPage(MainMenu& menu);
    void shown() override { start_at(*_old); }
    void open(bool forced);
    bool is_forced() const { return _forced; }

private:
    void _submit();
    bool _forced = false;
    Label *_title = nullptr, *_hint = nullptr;
    TextField *_old = nullptr, *_new = nullptr, *_repeated = nullptr;
};
