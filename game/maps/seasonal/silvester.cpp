#include "game/maps/seasonal/silvester.h"

#include "base/letters.h"
#include "base/text.h"
#include "files/content.h"
#include "files/file.h"
#include "files/json.h"
#include "game/core/developer_mode.h"
#include "game/core/environment/day_cycle.h"
#include "game/core/environment/server_calendar.h"
#include "game/core/graphics_settings.h"
#include "game/core/map_object_list.h"
#include "game/core/season_range.h"
#include "game/core/server_clock.h"
#include "game/maps/town/terrain.h"
#include "math/scalar.h"
#include "render/camera.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

namespace {

// By graphics quality, then by size of the piece.
constexpr double RANGES[3][3] = {{250, 500, 900}, {300, 750, 1800}, {380, 1200, 3000}}; // metres
constexpr int MAX_ACTIVE[3][3] = {{4, 4, 4}, {8, 10, 12}, {12, 16, 20}};
constexpr int MAX_LIGHTS[3] = {1, 3, 6};
constexpr double AMOUNT[3] = {0.35, 0.6, 0.8}; // of particles
constexpr double LIFE[3] = {6, 8, 12};         // seconds a piece runs, about
constexpr double MIN_RANGE[3] = {120, 200, 250};

constexpr int MOST_BACKLOG = 10; // seconds
constexpr const char* TEST_FILE = "silvester_test.txt";

} // namespace

Silvester::Silvester() : Node3D("Silvester") {}

void Silvester::ready()
{
    _quality = tree().keep<GraphicsSettings>().effective_quality() - GraphicsSettings::LOW;
    _day = parent()->child<DayCycle>("DayCycle");
    _read_places();
    _read_test_phase();
    map_object_list(*this).follow(
        *this, [this] { _settings = SilvesterPlan::Settings::from_objects(map_objects(*this)); });
    run_frames(has_display() && !_places.empty());
}

void Silvester::_read_places()
{
    for (const Value& row : read_json(content_path("data/silvester_orte.json")).array("orte"))
        if (const Array place = row.array(); place.size() >= 2)
            _places.push_back({place[0].number(), place[1].number()});
}

// Developers see New Year's Eve on any day: the file's first line says which part of it.
void Silvester::_read_test_phase()
{
    std::string text;
    if (!developer_mode(*this) || !read_file(user_path(TEST_FILE), text))
        return;
    const std::string phase(trimmed(split(text, '\n').front()));
    Moment start{{local_moment(unix_time()).year, 12, 31}, 23, 59, 30};
    if (phase == "29")
        start = {{start.year, 12, 29}, 21};
    else if (phase == "31")
        start = {{start.year, 12, 31}, 22, 30};
    _test_clock = unix_of(start);
    print("Silvester: lokaler Test ab %02d.%02d. %02d:%02d", start.day, start.month, start.hour, start.minute);
}

void Silvester::frame(double seconds)
{
    if (_test_clock >= 0)
        _test_clock += seconds;
    _next_check -= seconds;
    if (_next_check <= 0) {
        _next_check = 1;
        _active = _is_active();
        if (_active)
            _reckon_ranges();
    }
    if (!_active) {
        _pending.clear();
        _next_second = -1;
        return;
    }
    const double now = _now();
    const std::int64_t second = static_cast<std::int64_t>(now);
    if (std::abs(_next_second - second) > MOST_BACKLOG) // back, too: before the server's first word it is 19:30
        _next_second = second;
    for (; _next_second <= second; ++_next_second)
        for (const SilvesterPlan::Launch& launch : SilvesterPlan::launches(
                 _next_second, _moment(static_cast<double>(_next_second)), _settings.strength, _is_night(), _places))
            _pending.push_back(launch);
    for (std::size_t i = _pending.size(); i-- > 0;)
        if (_pending[i].time <= now) {
            _start(_pending[i]);
            _pending.erase(_pending.begin() + static_cast<std::ptrdiff_t>(i));
        }
}

bool Silvester::_is_active()
{
    if (_test_clock >= 0 || _settings.mode == "an")
        return true;
    return _settings.mode != "aus" && SeasonRange::active(_settings.from, _settings.to, utc_moment(_now()));
}

double Silvester::_now() const
{
    if (_test_clock >= 0)
        return _test_clock;
    return _day ? server_calendar(*_day) : unix_time() + static_cast<double>(server_offset());
}

Moment Silvester::_moment(double time) const
{
    const Moment moment = utc_moment(time);
    if (_settings.mode == "an" && _test_clock < 0) // always the late evening
        return {{moment.year, 12, 31}, 22};
    return moment;
}

bool Silvester::_is_night() const { return !_day || _day->darkness_by_clock() >= 0.5; }

// The more goes up, the nearer it must be: so that what is shown stays below what the graphics can carry.
void Silvester::_reckon_ranges()
{
    const Camera* camera = current_camera(tree());
    if (!camera)
        return;
    const Vector3 eye = camera->world_position();
    std::vector<double> distances;
    for (const Vector2 place : _places)
        distances.push_back((place - Vector2{eye.x, eye.z}).length());
    std::sort(distances.begin(), distances.end());

    const Moment moment = _moment(_now());
    const double a_second = SilvesterPlan::rate_per_minute(moment) / 60 * _settings.strength;
    const SilvesterPlan::SizeMix mix = SilvesterPlan::size_mix(moment, _is_night());
    const double shares[] = {mix.small, mix.medium, mix.large};
    for (int size = 0; size < 3; ++size) {
        const double starts = a_second * shares[size], farthest = RANGES[_quality][size];
        _ranges[size] = farthest;
        if (starts <= 0)
            continue;
        const double share = MAX_ACTIVE[_quality][size] / LIFE[size] / starts;
        const double last = static_cast<double>(distances.size() - 1);
        const auto index = static_cast<std::size_t>(clamp(share * static_cast<double>(distances.size()), 0.0, last));
        _ranges[size] = clamp(distances[index], MIN_RANGE[size], farthest);
    }
}

void Silvester::_start(const SilvesterPlan::Launch& launch)
{
    const Camera* camera = current_camera(tree());
    if (!camera)
        return;
    const int size = size_class(launch.kind), most = MAX_ACTIVE[_quality][size];
    const Vector3 eye = camera->world_position();
    const double range = _ranges[size] > 0 ? _ranges[size] : RANGES[_quality][size];
    std::vector<Handle<FireworkPiece>>& running = _running[size];
    std::erase_if(running, [](const Handle<FireworkPiece>& piece) { return !piece; });
    if ((launch.place - Vector2{eye.x, eye.z}).length() > range || static_cast<int>(running.size()) >= most)
        return;
    const bool is_crowded = static_cast<int>(running.size()) > most / 2;
    auto piece = make<FireworkPiece>(launch.kind, launch.seed,
        FireworkPiece::Look{_is_night(), AMOUNT[_quality] * (is_crowded ? 0.7 : 1),
            size > 0 && tree().keep<FireworkLights>().active < MAX_LIGHTS[_quality]});
    piece->position = {static_cast<float>(launch.place.x),
        static_cast<float>(std::max(terrain(*this).height_at(launch.place), 0.0)), static_cast<float>(launch.place.y)};
    running.push_back(adopt(std::move(piece)));
}
