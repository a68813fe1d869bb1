#include "game/screen/windows/top_notice.h"

#include "base/letters.h"
#include "base/text.h"
#include "gui/label.h"
#include "gui/painter.h"

#include <algorithm>
#include <cmath>
#include <utility>

constexpr Color GOLD{1.0, 0.82, 0.3};
constexpr Edges PADDING{16, 6};
constexpr double WIDTH_OVER_WINDOWS = 1060;
constexpr double QUESTS_WIDTH = 372;    // of the list at the right edge, with its margins
constexpr std::size_t MOST_WAITING = 4; // beyond that the oldest are old news

// Long enough to read it once.
static double reading_time(const std::string& text) { return 1.2 + 0.035 * static_cast<double>(letter_count(text)); }

TopNotice::TopNotice() : Layer(80, "TopNotice")
{
    add(_label).wrap().centre().font(22).color(GOLD).outline(5, BLACK.alpha(0.85)).visible(false);
    _place();
}

void TopNotice::_place()
{
    _label->look(Look::plain({0.03, 0.04, 0.06, _is_over_windows ? 0.94 : 0.5}, CLEAR, 0, 8, PADDING));
    _label->font(_is_over_windows ? 17 : 22).pin(At::TOP, 0, _is_over_windows ? 4 : _is_below_buttons ? 172 : 104);
}

void TopNotice::below_buttons(bool on)
{
    _is_below_buttons = on;
    _place();
}

void TopNotice::over_windows(bool on)
{
    if (std::exchange(_is_over_windows, on) == on)
        return;
    _place();
    if (!_label->is_visible())
        return;
    if (_has_room(_shown))
        return _write();
    _put_back();
    _label->visible(false);
}

void TopNotice::beside_quests(bool on)
{
    if (std::exchange(_is_beside_quests, on) != on && _label->is_visible())
        _write();
}

double TopNotice::_width_of(const std::string& text) const
{
    double width = 0;
    for (const std::string& line : split(text, '\n'))
        width = std::max(width, Painter::text_width(line, _label->text_style()));
    return std::ceil(width) + 1 + PADDING.size().x;
}

bool TopNotice::_has_room(const Notice& notice) const
{
    return !_is_over_windows || notice.kind != Notice::NEWS
        || (notice.text.find('\n') == std::string::npos && _width_of(notice.text) <= WIDTH_OVER_WINDOWS);
}

void TopNotice::_put_back()
{
    if (_label->is_visible() && _shown_for < reading_time(_shown.text))
        _waiting.insert(_waiting.begin(), _shown);
}

void TopNotice::show(const std::string& text, double seconds) { _say({text, seconds}); }
void TopNotice::show_answer(const std::string& text, double seconds) { _say({text, seconds, Notice::ANSWER}); }
void TopNotice::show_count(const std::string& text, double seconds) { _say({text, seconds, Notice::COUNT}); }

void TopNotice::withdraw(const std::string& text)
{
    std::erase_if(_waiting, [&](const Notice& notice) { return notice.text == text; });
    if (_shown.text == text)
        _label->visible(false);
}

void TopNotice::_say(Notice notice)
{
    if (notice.text.empty()) {
        _waiting.clear();
        _label->visible(false);
        return;
    }
    const auto is_old = [&](const Notice& other) {
        return other.text == notice.text || (other.kind == Notice::COUNT && notice.kind == Notice::COUNT);
    };
    _waiting.erase(std::remove_if(_waiting.begin(), _waiting.end(), is_old), _waiting.end());
    if (_label->is_visible() && is_old(_shown)) { // said again: it stays, and those who wait don't wait longer
        notice.seconds += notice.seconds > 0 ? _shown_for : 0;
        _shown = std::move(notice);
        return _write();
    }
    if (notice.kind == Notice::ANSWER) {
        if (_shown.kind != Notice::ANSWER)
            _put_back();
        return _show(std::move(notice));
    }
    if (_has_room(notice) && (!_label->is_visible() || (_waiting.empty() && _shown_for >= reading_time(_shown.text))))
        return _show(std::move(notice));
    _waiting.push_back(std::move(notice));
    if (_waiting.size() > MOST_WAITING)
        _waiting.erase(_waiting.begin());
}

void TopNotice::_show(Notice notice)
{
    _shown = std::move(notice);
    _shown_for = 0;
    _write();
}

void TopNotice::_write()
{
    const double widest = _is_over_windows        ? WIDTH_OVER_WINDOWS
        : _is_beside_quests && !_is_below_buttons ? std::clamp(rect().width - 2 * QUESTS_WIDTH, 480.0, 860.0)
                                                  : 860;
    double width = std::min(_width_of(_shown.text), widest);
    _label->text(_shown.text).width(0);
    for (const double height = _label->height_needed(width);
         width > 300 && _label->height_needed(width - 10) <= height;)
        width -= 10; // lines of about the same length, no last word by itself
    _label->width(width).visible(true);
}

void TopNotice::frame(double seconds)
{
    _shown_for += seconds;
    const bool is_over = !_label->is_visible() || (_shown.seconds > 0 && _shown_for >= _shown.seconds);
    const auto next
        = std::find_if(_waiting.begin(), _waiting.end(), [this](const Notice& notice) { return _has_room(notice); });
    if (next != _waiting.end() && (is_over || _shown_for >= reading_time(_shown.text))) {
        Notice notice = std::move(*next);
        _waiting.erase(next);
        _show(std::move(notice));
    } else if (is_over) {
        _label->visible(false);
    }
}
