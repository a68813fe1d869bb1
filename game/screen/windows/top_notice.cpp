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
    if (_label->is_visible())
        _write();
}

void TopNotice::show(const std::string& text, double seconds) { _say({text, seconds, false}); }
void TopNotice::show_count(const std::string& text, double seconds) { _say({text, seconds, true}); }

void TopNotice::_say(Notice notice)
{
    if (notice.text.empty()) {
        _waiting.clear();
        _label->visible(false);
        return;
    }
    const auto is_old
        = [&](const Notice& other) { return other.text == notice.text || (other.is_count && notice.is_count); };
    _waiting.erase(std::remove_if(_waiting.begin(), _waiting.end(), is_old), _waiting.end());
    if (_label->is_visible() && is_old(_shown)) { // said again: it stays, and those who wait don't wait longer
        notice.seconds += notice.seconds > 0 ? _shown_for : 0;
        _shown = std::move(notice);
        return _write();
    }
    if (!_label->is_visible() || (_waiting.empty() && _shown_for >= reading_time(_shown.text)))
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
    double width = 0;
    for (const std::string& line : split(_shown.text, '\n'))
        width = std::max(width, Painter::text_width(line, _label->text_style()));
    _label->text(_shown.text)
        .width(std::min(std::ceil(width) + 1 + PADDING.size().x, _is_over_windows ? 1060.0 : 860.0))
        .visible(true);
}

void TopNotice::frame(double seconds)
{
    if (!_label->is_visible())
        return;
    _shown_for += seconds;
    const bool is_over = _shown.seconds > 0 && _shown_for >= _shown.seconds;
    if (!_waiting.empty() && (is_over || _shown_for >= reading_time(_shown.text))) {
        Notice next = std::move(_waiting.front());
        _waiting.erase(_waiting.begin());
        _show(std::move(next));
    } else if (is_over) {
        _label->visible(false);
    }
}
