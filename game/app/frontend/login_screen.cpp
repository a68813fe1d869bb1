#include "game/app/frontend/login_screen.h"

#include "game/core/net_config.h"
#include "game/core/themes.h"
#include "gui/gui.h"

namespace {

constexpr const char* LOGO = "textures/orvo_logo.png";

struct Sizes { // on the desktop
    double label = 22, field_h = 44, field_font = 22, button_h = 54, button_font = 26;
    double menu_h = 42, menu_font = 22, menu_w = 250, box_w = 440;
    double title = 84, logo = 150, small = 15, status = 19, realm = 18, realm_w = 220;
    double title_y = 96, top = 0.4; // share of the window's height
};
constexpr Sizes SIZES_PC;
constexpr Sizes SIZES_TOUCH{
    .label = 30,
    .field_h = 78,
    .field_font = 32,
    .button_h = 92,
    .button_font = 36,
    .menu_h = 80,
    .menu_font = 30,
    .menu_w = 310,
    .box_w = 560,
    .title = 56,
    .logo = 120,
    .small = 19,
    .status = 26,
    .realm = 25,
    .realm_w = 280,
    .title_y = 26,
    .top = 0.205,
};
constexpr double GAP = 8;

} // namespace

LoginScreen::LoginScreen(bool touch, const std::vector<std::string>& realms)
    : touch(touch)
    , _has_realms(realms.size() > 1)
{
    const Sizes& s = touch ? SIZES_TOUCH : SIZES_PC;
    Theme own = menu_theme(touch);
    own.check_size = s.label;
    own[Theme::FIELD].padding = {12, 6};
    own[Theme::BUTTON].focus.border_width = own[Theme::PRIMARY].focus.border_width = 3;
    fill().theme(own).font(s.label).color(own.accent).outline(2, BLACK.alpha(0.7));

    add<Picture>(Image::load(START_PICTURE), Fit::COVER).fill();
    add<Tint>(BLACK.alpha(0.70), CLEAR).fill_part({0, 0, 1, 0.3});
    add<Tint>(CLEAR, BLACK.alpha(0.75)).fill_part({0, 0.7, 1, 0.3});
    add<Tint>(BLACK.alpha(0.18)).fill();

    Label& title = add<Label>("WENDELMOOR").pin(At::TOP, 0, s.title_y).shrink_to_fit({1, 1}, {360, 0}).fade_in(0.8);
    title.text_style({
        .size = s.title,
        .color = hex(0xfff3dc),
        .outline = 4,
        .outline_color = hex(0x1a1006, 0.95),
        .spacing = s.title * 0.16,
        .glow = 9,
        .face = Typeface::TITLE,
    });
    if (const Image* logo = Image::load(LOGO))
        add<Picture>(logo).size(s.logo, s.logo).pin(At::TOP_LEFT, 20, 16);

    Column& form = add<Column>(GAP).width(s.box_w).pin(At::TOP, {0.5, s.top});
    form.shrink_to_fit({1, 1 - s.top}, {0, 44}); // long answers stay above the last line
    form.add<Label>("E-Mail oder Rufmark").outline(5, BLACK);
    form.add(user_edit)
        .height(s.field_h)
        .font(s.field_font)
        .placeholder("E-Mail oder Rufmark")
        .tooltip("Anmelden mit Rufmark (z.B. Max#4821) oder mit deiner E-Mail-Adresse.")
        .on_enter([this] { password_edit->grab_focus(); });
    form.add<Label>("Passwort").outline(5, BLACK);
    form.add(password_edit).height(s.field_h).font(s.field_font).masked().on_enter(login_requested);
    form.add(remember_check, "Angemeldet bleiben")
        .outline(5, BLACK)
        .tooltip("Du bleibst auf diesem Gerät angemeldet, bis du dich abmeldest.");
    form.add(login_button, "Login")
        .look(Theme::PRIMARY)
        .height(s.button_h)
        .font(s.button_font)
        .on_press(login_requested);
    form.add(status_label).wrap().centre().visible(false).font(s.status).color({1.0, 0.62, 0.45}).outline(4);

    Column& menu = add<Column>(GAP).width(s.menu_w).font(s.menu_font).pin(At::BOTTOM_RIGHT, -24, -(s.menu_h + GAP));
    menu.add<Button>("Menü").height(s.menu_h).on_press(menu_requested);
    menu.add<Button>("Registrieren").height(s.menu_h).on_press(register_requested);
    menu.add<Button>("Beenden").height(s.menu_h).on_press(quit_requested);

    Control& footer = add<Control>().fill({24, 14}).font(s.small).color(WHITE.alpha(0.75)).outline(3);
    footer.add(version_label, "Version " + NetConfig::game_version()).pin(At::BOTTOM_LEFT);
    Label& legal = footer.add<Label>("© Orvo · Nur für Spielzeugwaffen. Alle Figuren sind erfunden.").pin(At::BOTTOM);
    footer.add(realm_option, realms)
        .font(s.realm)
        .size(s.realm_w, s.menu_h)
        .pin(At::BOTTOM_LEFT, 0, -(s.small * 1.25 + GAP));

    _form_nodes = {&title, &form, &menu, &legal};
    show_form(true);
}

void LoginScreen::show_form(bool on)
{
    for (Control* part : _form_nodes)
        part->visible(on);
    realm_option->visible(on && _has_realms);
}
