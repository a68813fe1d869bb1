#include "game/maps/seasonal/light_chains.h"

#include "base/calendar.h"
#include "base/text.h"
#include "files/content.h"
#include "files/json.h"
#include "game/core/environment/darkness.h"
#include "game/core/environment/day_cycle.h"
#include "game/core/environment/server_calendar.h"
#include "game/core/graphics_settings.h"
#include "game/core/map_object.h"
#include "game/core/map_object_list.h"
#include "game/core/server_clock.h"
#include "game/maps/seasonal/light_chain.h"
#include "game/maps/seasonal/xmas_trees.h"
#include "game/maps/town/map_props.h"
#include "math/placing.h"
#include "math/scalar.h"
#include "math/squares.h"
#include "render/camera.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <vector>

namespace {

constexpr double CELL = 60; // metres: what is drawn together
constexpr double WRAP_MIN_HEIGHT = 7, WRAP_REACH = 12;

using Place = std::pair<int, int>;
// Lamps and the ends of chains are the same place when they agree to the decimetre.
Place decimetres(Vector2 point)
{
    return {static_cast<int>(nearest(point.x * 10)), static_cast<int>(nearest(point.y * 10))};
}

Record read_data(const char* path, const char* what)
{
    const std::string file = content_path(path);
    const Record data = read_json(file);
    if (data.size() == 0)
        warn("%s: %s fehlt oder ist kein gueltiges JSON.", what, file);
    return data;
}

} // namespace

struct LightChains::Cells {
    struct Cell {
        std::vector<Garland::Bulb> bulbs;
        std::vector<Garland::Cable> cables;
    };
    std::map<Square, Cell> cells;
    ThingsBySquare<Vector2> chain_ends{WRAP_REACH};

    Cell& at(Vector3 point) { return cells[square_at({point.x, point.z}, CELL)]; }
    bool has_chain_near(Vector2 point) const
    {
        const std::vector<Vector2> ends = chain_ends.near(point, WRAP_REACH);
        return std::any_of(ends.begin(), ends.end(), [&](Vector2 end) { return (end - point).length() <= WRAP_REACH; });
    }
};

LightChains::LightChains() : Node3D("LightChains") {}
LightChains::~LightChains() = default;

void LightChains::ready()
{
    _day = parent()->child<DayCycle>("DayCycle");
    _chains = &add<Node3D>("Ketten");
    _trees = &add<XmasTrees>(_bulbs);
    map_object_list(*this).follow(*this, [this] { _settings = LightChainSettings::of(*this); });
    _look();
    call_every(1, [this] { _look(); });
}

void LightChains::_look()
{
    const double now = _day ? server_calendar(*_day) : unix_time() + static_cast<double>(server_offset());
    is_shown = _settings.hang(utc_moment(now));
    if (!is_shown)
        return;
    if (!_is_built || _settings != _built)
        _build();
    const double night = _day ? _day->darkness_by_clock() : 1;
    const bool is_lit = _settings.mode == "an" || night >= Darkness::NIGHT || !_settings.only_by_night;
    _bulbs.shine(is_lit, night, _settings.twinkles);
    _trees->is_shown = _settings.has_trees;
    if (_settings.has_trees)
        _trees->update(is_lit, night, _settings.twinkles);
}

void LightChains::_build()
{
    _is_built = true;
    _built = _settings;
    _chains->remove_children();
    _waiting = make<Cells>();
    _add_chains(*_waiting);
    if (_settings.has_wound_trees)
        _wind_trees(*_waiting);
}

void LightChains::frame(double)
{
    constexpr int AT_ONCE = 12;
    const float far = tree().keep<GraphicsSettings>().is_weak_device() ? 0.6f : 1;
    const Camera* camera = current_camera(tree());
    const Vector3 eye = camera ? camera->world_position() : Vector3{};
    for (int i = 0; i < AT_ONCE && _waiting; ++i) {
        auto& cells = _waiting->cells;
        const auto nearest = std::min_element(cells.begin(), cells.end(), [eye](const auto& a, const auto& b) {
            auto away = [eye](Place cell) {
                return std::hypot((cell.first + 0.5) * CELL - eye.x, (cell.second + 0.5) * CELL - eye.z);
            };
            return away(a.first) < away(b.first);
        });
        if (nearest == cells.end()) {
            _waiting = {};
            return;
        }
        _chains->add<Garland>(_bulbs, Garland::Reach() * far).hang(nearest->second.bulbs, nearest->second.cables);
        cells.erase(nearest);
    }
}

void LightChains::_add_chains(Cells& cells)
{
    std::map<Place, Vector3> lamps; // where a chain is tied
    for (const Record& object : map_objects(*this))
        if (object.text("type") == "street_lamp") {
            const Vector2 foot = point_of(object);
            const double height = GROUND_Y + MapProps::lift_of(*this, object) + object.number("height", 4.6) - 0.1;
            lamps[decimetres(foot)] = lifted(foot, height);
        }
    for (const Value& entry : read_data("data/light_chains.json", "Lichterketten").array("chains")) {
        const Array row = entry.array();
        const Vector2 ends[] = {{row[0].number(), row[1].number()}, {row[2].number(), row[3].number()}};
        const auto from = lamps.find(decimetres(ends[0])), to = lamps.find(decimetres(ends[1]));
        if (row.size() < 6 || from == lamps.end() || to == lamps.end())
            continue;
        for (const Vector2 end : ends)
            cells.chain_ends.add(end, end);
        const bool is_side_street = row[5].whole() == 1;
        if (!_settings.has_chains || (is_side_street && !_settings.has_side_streets))
            continue;
        const LightChain chain = LightChain::hung(
            from->second, to->second, LightChain::form_for(_settings.form, row[4].whole(), is_side_street));
        Cells::Cell& cell = cells.at((from->second + to->second) / 2);
        for (const Vector3 bulb : chain.bulbs)
            cell.bulbs.push_back({bulb});
        cell.cables.insert(cell.cables.end(), chain.cables.begin(), chain.cables.end());
    }
}

void LightChains::_wind_trees(Cells& cells)
{
    const Record wraps = read_data("data/xmas_wrap.json", "Baumlichter");
    for (const Record& object : map_objects(*this)) {
        if (object.text("type") != "model" || !wraps.has(object.text("model")))
            continue;
        const Record wrap = wraps.record(object.text("model"));
        const double size = object.number("size", 1);
        const Vector2 foot = point_of(object);
        if (wrap.number("hoehe") * size < WRAP_MIN_HEIGHT || !cells.has_chain_near(foot))
            continue;
        const double ground = GROUND_Y + MapProps::lift_of(*this, object) + object.number("y");
        const float scale = float(size);
        const Transform place = Transform::of(lifted(foot, ground), {0, yaw_of(object), 0}, {scale, scale, scale});
        Cells::Cell& cell = cells.at(place.place());
        const Array points = wrap.array("punkte");
        for (int i = 0; i + 2 < points.size(); i += 3)
            cell.bulbs.push_back({place
                * Vector3{float(points[i].number()), float(points[i + 1].number()), float(points[i + 2].number())}});
    }
}
