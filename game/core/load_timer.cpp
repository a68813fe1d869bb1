#include "game/core/load_timer.h"

#include "base/calendar.h"
#include "base/text.h"
#include "files/content.h"
#include "files/file.h"
#include "game/core/net_config.h"
#include "scene/node.h"
#include "scene/tree.h"

#include <utility>

namespace {

constexpr std::size_t MAX_BYTES = 24000, KEEP_BYTES = 12000;
constexpr double HITCH_SECONDS = 0.12;
constexpr long long WATCH_MSEC = 40000;

const double PROGRAM_START = passed_seconds();
long long milliseconds() { return static_cast<long long>((passed_seconds() - PROGRAM_START) * 1000); }

} // namespace

std::string LoadTimer::trimmed(const std::string& log)
{
    if (log.size() <= MAX_BYTES)
        return log;
    std::size_t start = log.find("\n=== ", log.size() - KEEP_BYTES);
    return start == std::string::npos ? "" : log.substr(start);
}

void LoadTimer::mark(const Node& node, std::string_view label) { node.tree().keep<LoadTimer>()._mark(node, label); }

void LoadTimer::_mark(const Node& node, std::string_view label)
{
    std::string path = user_path("ladezeit.log");
    long long now = milliseconds();
    std::string text;
    if (!std::exchange(_has_begun, true)) {
        if (file_size(path) > static_cast<long long>(MAX_BYTES))
            write_file(path, trimmed(read_file(path)));
        text = format("\n=== %s | Version %s | %s ===\n", date_time_text(local_moment(unix_time())),
            NetConfig::game_version(), node.has_display() ? "Client" : "Server (ohne Bild)");
    }
    text += format("%7d ms  (+%5d)  %s\n", now, now - _last, label);
    append_file(path, text);
    _last = now;
    if (label.starts_with("Verbindung zum Server"))
        _watch_until = now + WATCH_MSEC;
}

void LoadTimer::frame(const Node& node, double seconds)
{
    LoadTimer& timer = node.tree().keep<LoadTimer>();
    if (timer._watch_until == 0 || seconds < HITCH_SECONDS)
        return;
    if (milliseconds() > timer._watch_until)
        timer._watch_until = 0;
    else
        timer._mark(node, format("  Ruckler: dieses Bild dauerte %d ms", static_cast<int>(seconds * 1000)));
}
