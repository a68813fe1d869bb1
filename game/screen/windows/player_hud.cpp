#include "game/screen/windows/player_hud.h"

#include "base/letters.h"
#include "base/text.h"
#include "game/core/input/touch_settings.h"
#include "game/core/notices.h"
#include "game/play/player/player_character.h"
#include "game/screen/windows/action_bar.h"
#include "game/screen/windows/border_bar.h"
#include "game/screen/windows/loot_toasts.h"
#include "game/screen/windows/match_panel.h"
#include "game/screen/windows/mini_map.h"
#include "game/screen/windows/radar.h"
#include "game/screen/windows/start_guide.h"
#include "game/screen/windows/world_map.h"
#include "gui/gui.h"
#include "gui/painter.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr Color STAMINA_COLOR{0.95, 0.95, 0.9, 0.85}, STAMINA_EXHAUSTED_COLOR{1.0, 0.3, 0.2, 0.9};
constexpr Color CHARGE_COLOR{0.35, 0.7, 1.0}, CHARGE_FULL_COLOR{0.9, 1.0, 1.0};
constexpr Color XP_COLOR{0.62, 0.35, 1.0, 0.95}, XP_TEXT{0.86, 0.78, 1.0};
constexpr Color GOLD{1.0, 0.82, 0.3}, ENERGY{0.3, 1.0, 0.25}, LOCKED{1.0, 0.35, 0.2};
constexpr Color DARK{0, 0, 0, 0.5};
constexpr double XP_HEIGHT = 6;
constexpr double RESULT_WIDTH = 840, RESULT_HEIGHT = 300, RESULT_MARGIN = 24;
constexpr double TEXT_WIDTH = 1000, BESIDE_MESSAGE = 460, BESIDE_NOTICE = 412,
                 BESIDE_QUESTS = 760; // in small windows: maps, the portrait, the list of quests
constexpr double BUTTONS_WIDTH = 276; // what fingers press beside the bar
constexpr double FIRE_HEIGHT = 330;   // up to there reaches the largest button
constexpr Edges NOTICE_PADDING{16, 6};
constexpr int ABOVE_WINDOWS = 23;
constexpr double LOW_WINDOW = 1000;
constexpr double LINE_TOP = 70;
constexpr double WINDOW_EDGE = 8; // above tabs and things
constexpr double MARGIN = 24;     // between the corners' things and the window's edge

} // namespace

PlayerHUD::PlayerHUD() : Layer(1, "HUD")
{
    outline(5, BLACK.alpha(0.85));
    add(_ammo).font(30).bold();
    add(_crosshair).size(22, 22).pin(At::CENTRE);
    _crosshair->add<Tint>(BLACK.alpha(0.5)).size(22, 4).pin(At::CENTRE);
    _crosshair->add<Tint>(BLACK.alpha(0.5)).size(4, 22).pin(At::CENTRE);
    _crosshair->add<Tint>(WHITE.alpha(0.9)).size(20, 2).pin(At::CENTRE);
    _crosshair->add<Tint>(WHITE.alpha(0.9)).size(2, 20).pin(At::CENTRE);

    add(_status).pin(At::TOP_LEFT, 148, 20).font(15).opacity(0.85);

    add(radar);
    add(minimap);
    add(world_map); // what is said and held stays over it
    add(_match).pin(At::TOP, 0, 12);
    add(_message).wrap().centre().down(Align::START).font(24);
    add(_bar).pin(At::BOTTOM, 0, -16);

    add(_xp).size(ActionBar::WIDTH, XP_HEIGHT).pin(At::BOTTOM, 0, -84).color(XP_TEXT);
    _xp->add(_xp_bar, XP_COLOR, DARK).fill().visible(false);
    _xp->add(_xp_level).font(14).pin(At::BOTTOM_LEFT, At::TOP_LEFT, 0, -1).visible(false);
    _xp->add(_xp_popup).font(20).bold().pin(At::BOTTOM_RIGHT, At::TOP_RIGHT, 0, -21);

    add(_loot);
    add(_stamina, STAMINA_COLOR, DARK).size(240, 6).pin(At::BOTTOM, 0, -116).visible(false);
    add(_charge, CHARGE_COLOR, DARK, 1).size(150, 8).pin(At::TOP, At::CENTRE, 0, 34).visible(false);

    add(_result_box)
        .look(Look::plain({0.03, 0.04, 0.06, 0.75}, CLEAR, 0, 8, RESULT_MARGIN))
        .size(RESULT_WIDTH, RESULT_HEIGHT)
        .visible(false);
    _result_box->add(_result).wrap().font(24).fill();
    add(_notices, order());
    _notices->add(_notice).wrap().centre().font(22).color(GOLD).outline(5, BLACK.alpha(0.85)).visible(false);

    add(_guide);
    add<BorderBar>();
    _hold = _add_gauge({340, 60}, 22, 20, GOLD);
    _hold.group->pin(At::TOP, At::CENTRE, 0, 90);
    _energy = _add_gauge({300, 50}, 18, 18, ENERGY);
    apply_touch_layout(false);
}

PlayerHUD::Gauge PlayerHUD::_add_gauge(Vector2 size, double bar_height, double font, Color color)
{
    Gauge g;
    add(g.group).size(size.x, size.y).visible(false);
    g.group->add(g.label).font(font).pin(At::TOP);
    g.group->add(g.bar, color, BLACK.alpha(0.6), 3).size(size.x, bar_height).pin(At::BOTTOM, 0, size.y > 55 ? -8 : -6);
    return g;
}

void PlayerHUD::Gauge::show(const std::string& text, double ratio)
{
    group->visible(true);
    label->text(text);
    bar->value(ratio);
}

void PlayerHUD::update_status(const Status& s)
{
    _ammo->text(format("%d / %d%s", s.ammunition, s.magazine, s.reloading ? "  |  NACHLADEN" : ""));
    _status->text(format("%s  %.0f, %.0f", s.map_title, s.position.x, s.position.z));
}

void PlayerHUD::update_stamina(double value, bool exhausted)
{
    _stamina->value(value).tint(exhausted ? STAMINA_EXHAUSTED_COLOR : STAMINA_COLOR).visible(value < 0.999);
}

void PlayerHUD::update_weapon_bar(int active, const std::vector<std::string>& infos, const std::vector<bool>& available,
    const std::vector<std::string>& names, const std::vector<const Image*>& icons)
{
    _bar->update(active, infos, available, names, icons);
}

int PlayerHUD::weapon_slot_at(Vector2 point) const { return _bar->slot_at(point); }
void PlayerHUD::set_crosshair_visible(bool value) { _crosshair->visible(value); }

void PlayerHUD::set_charge(double share)
{
    _charge->value(share).tint(share >= 1 ? CHARGE_FULL_COLOR : CHARGE_COLOR).visible(share > 0);
}

void PlayerHUD::show_message(const std::string& text)
{
    _message->text(text).width(std::min(rect().width - BESIDE_MESSAGE, TEXT_WIDTH));
}

void PlayerHUD::show_notice(const std::string& text, double seconds)
{
    // What a low window of the program would hide behind the open bag: why something can't be done there.
    _is_notice_above = has_window && rect().height < LOW_WINDOW;
    _notices->order(_is_notice_above ? ABOVE_WINDOWS : order());
    _notice->look(Look::plain({0.03, 0.04, 0.06, _is_notice_above ? 0.95 : 0.5}, CLEAR, 0, 8, NOTICE_PADDING));
    _notice_width = 0;
    for (const std::string& line : split(text, '\n'))
        _notice_width = std::max(_notice_width, Painter::text_width(line, _notice->text_style()));
    _notice_width = std::ceil(_notice_width) + 1 + NOTICE_PADDING.size().x;
    _notice->text(text).visible(!text.empty());
    _notice_left = seconds;
    _notice_came = tree().seconds();
}

bool PlayerHUD::has_new_notice() const { return _notice->is_visible() && tree().seconds() - _notice_came < 0.5; }

void PlayerHUD::frame(double seconds)
{
    _notices->visible(is_visible());
    if (_notice_left > 0 && (_notice_left -= seconds) <= 0)
        _notice->visible(false);
    const double beside = has_quests ? BESIDE_QUESTS : BESIDE_NOTICE;
    _notice->width(std::min({_notice_width, rect().width - beside, TEXT_WIDTH}));
    _notice->pin(At::TOP, 0, _is_notice_above && has_window ? WINDOW_EDGE : _notice_top); // hides nothing in it
    _stack_texts();
    const bool has_energy = _energy.group->is_visible(); // of a beam gun; below it the ammunition, or one's stamina
    const double lowest = tree().keep<TouchSettings>().active() ? (has_energy ? 224 : 174) : has_energy ? 150 : 126;
    _loot->pin(At::BOTTOM, 0, -std::clamp(rect().height / 2 - 240, lowest, 250.0)); // in low windows below the message
}

// From the top: a notice, the way to the first quest, the result of a round, the message. Low windows have no room for
// all at their own places, and where a match is shown the way has none.
void PlayerHUD::_stack_texts()
{
    const double middle = rect().height / 2;
    const bool has_match = _match->is_visible(), leads = _guide->is_visible();
    double bottom = _notice->is_visible() ? _notice->rect().bottom() : 0;
    _guide->pin(At::TOP, 0, has_match ? std::max(bottom, _notice_top) : LINE_TOP);
    if (has_match && leads)
        bottom = _guide->rect().bottom();
    NoticeLine& line = tree().keep<NoticeLine>();
    line.bottom = bottom;
    const bool has_result = _result_box->is_visible();
    _result_box->pin(At::TOP, 0, std::max(middle - 260, bottom + 8));
    _message->pin(At::TOP, 0, std::max(middle + 60, has_result ? _result_box->rect().bottom() + 6 : 0));
    if (has_result && rect().height < LOW_WINDOW)
        bottom = _message->rect().bottom();
    line.next = has_match || leads ? std::max(bottom, _notice_top + 32) : LINE_TOP;
}

void PlayerHUD::show_hold_bar(const std::string& text, double ratio) { _hold.show(text, ratio); }
void PlayerHUD::hide_hold_bar() { _hold.group->visible(false); }

void PlayerHUD::show_energy_bar(const std::string& text, double ratio, bool locked)
{
    _energy.show(text, ratio);
    _energy.bar->tint(locked ? LOCKED : ENERGY);
}

void PlayerHUD::hide_energy_bar() { _energy.group->visible(false); }

void PlayerHUD::apply_touch_layout(bool touch)
{
    _status->visible(!touch);
    _notice_top = touch ? 172 : 110; // below the buttons
    for (Control* part : {static_cast<Control*>(_bar), _xp})
        part->shrink_to_fit({1, 1}, {touch ? 2 * BUTTONS_WIDTH : 0, 0});
    _energy.group->pin(At::BOTTOM, 0, touch ? -170 : -100); // above the ammunition
    if (touch) {
        radar->pin(At::TOP_LEFT, 24, 180);
        minimap->pin(At::TOP_RIGHT, -24, 70);
        minimap->shrink_to_fit({1, 1}, {0, 70 + FIRE_HEIGHT * tree().keep<TouchSettings>().button_scale});
        _ammo->pin(At::TOP, At::BOTTOM, 0, -170).shrink_to_fit();
    } else {
        radar->pin(At::BOTTOM_LEFT, 24, -60);
        minimap->pin(At::BOTTOM_RIGHT, -24, -80);
        minimap->shrink_to_fit();
        _ammo
            ->pin(At::BOTTOM_RIGHT, -MARGIN, -MARGIN) // beside the bar, also with "NACHLADEN"
            .shrink_to_fit({0.5, 1}, {ActionBar::WIDTH / 2 + MARGIN + 8, 0});
    }
}

// --- Match, experience, loot ---

void PlayerHUD::update_match(const TeamMatch& match, const PlayerCharacter& player)
{
    _match->visible(!BorderBar::warns(player)); // in the same place
    _match->update(match, player.team);
    const std::string result = result_text(match.round);
    if (_result->text() != result) {
        _result->text(result);
        const double needed = _result->height_needed(RESULT_WIDTH - 2 * RESULT_MARGIN) + 2 * RESULT_MARGIN;
        _result_box->height(std::max(RESULT_HEIGHT, needed)); // four factions need more
    }
    _result_box->visible(!result.empty());
}

void PlayerHUD::set_xp_visible(bool value)
{
    _xp_bar->visible(value); // what is gained is told on battlegrounds, too
    _xp_level->visible(value);
    _match->visible(!value);
}

void PlayerHUD::update_xp(int level, int xp, int needed)
{
    _xp_bar->value(needed > 0 ? double(xp) / needed : 1);
    _xp_level->text(needed > 0 ? format("Level %d   %d / %d XP", level, xp, needed) : format("Level %d (max)", level));
}

void PlayerHUD::show_xp_popup(int amount) { _xp_popup->text(format("+%d XP", amount)).show_for(1.2, 0.8); }

void PlayerHUD::show_loot(const std::string& item, int amount) { _loot->show_loot(item, amount); }
