#include "game/maps/houses/house_layout.h"

#include "base/color_text.h"
#include "base/text.h"
#include "files/content.h"
#include "files/json.h"
#include "game/maps/houses/house_door.h"
#include "game/maps/houses/house_furniture.h"
#include "game/maps/houses/shop_ban.h"
#include "game/maps/houses/sliding_door.h"
#include "render/light.h"

#include <algorithm>
#include <cmath>

constexpr double BAR = 0.06;         // of frames
constexpr double HIGHEST_STEP = 1.2; // a door above leads onto a balcony
constexpr Color LAMP_COLOR{1.0, 0.86, 0.62};

Record HouseLayout::load_template(const std::string& name)
{
    const std::string path = content_path("data/houses/" + name + ".json");
    Record data = read_json(path);
    if (data.is_empty())
        warn("Haus-Vorlage %s fehlt oder ist kein gueltiges JSON.", path);
    return data;
}

double HouseLayout::door_center_of(const Record& data, std::string_view role, double inner_width, bool is_mirrored)
{
    const Array size = data.array("size");
    const double scale = size.size() > 0 && size[0].number() > 0 ? inner_width / size[0].number() : 1;
    for (const Record& floor : data.array("floors").records())
        for (const Record& door : floor.array("doors").records())
            if (door.text("role") == role) {
                const double at = Range::of(door["at"]).middle() * scale;
                return is_mirrored ? inner_width - at : at;
            }
    return std::nan("");
}

Vector2 HouseLayout::plan_size(const Record& data)
{
    const Range size = Range::of(data["size"]);
    return {size.from, size.to};
}

HouseLayout::HouseLayout(Node3D& house, const Record& data, Vector3 outer_size, bool is_mirrored)
    : _house(house)
    , _data(data)
    , _outer(outer_size)
    , _wall(data.number("wall", 0.3))
    , _inner_wall(data.number("inner_wall", 0.12))
    , _door_height(data.number("door_height", 2.1))
    , _floors(data.array("floors").records())
    , _pieces(house, HousePlan(plan_size(data), outer_size.x, outer_size.z, is_mirrored),
          data.flag("lamps_on") ? HouseMaterials::IN_ROOMS : HouseMaterials::OFF)
{
}

HouseLayout::Side HouseLayout::_side(std::string_view name) const
{
    const Vector2 size = _pieces.plan.size();
    return name == "back" ? Side{true, size.y, 1}
        : name == "left"  ? Side{false, 0, -1}
        : name == "right" ? Side{false, size.x, 1}
                          : Side{true, 0, -1};
}

std::pair<Range, Range> HouseLayout::_box_of(const Side& side, Range along, Range across) const
{
    return side.runs_along_e ? std::pair{along, across} : std::pair{across, along};
}

HouseLayout::Storey HouseLayout::_storey_of(const Record& floor) const
{
    return {floor.text("name"), floor.number("level"), floor.number("ceiling", floor.number("level") + 2.5)};
}

HouseLayout::Storey HouseLayout::_storey_named(const std::string& name) const
{
    for (const Record& floor : _floors)
        if (floor.text("name") == name)
            return _storey_of(floor);
    warn("Haus-Vorlage: Stockwerk %s fehlt.", name);
    return {name, 0, 2.5};
}

void HouseLayout::build(Color plaster, double plaster_top)
{
    _pieces.inside_to = float(_data.number("seen_to", HouseMaterials::INSIDE_TO));
    _measure_daylight();
    _build_shell(plaster, plaster_top);
    for (const Record& floor : _floors)
        _build_storey(floor);
    for (const Record& stair : _data.array("stairs").records())
        _build_stair(stair);
    if (_data["roof"].is(Value::RECORD))
        _build_roof(_data.record("roof"));
    _build_entrance_steps();
    _pieces.place();
}

void HouseLayout::_measure_daylight()
{
    const HousePlan& plan = _pieces.plan;
    auto flat = [](Vector3 p) { return Vector2{p.x, p.z}; };
    for (const Record& floor : _floors) {
        Storey storey = _storey_of(floor);
        if (storey.name == _floors.back().text("name")) // it reaches up to the ridge
            storey.ceiling = std::max(storey.ceiling, _data.record("roof").number("ridge"));
        _pieces.daylight.add({float(storey.level), float(storey.ceiling)});
        auto add_opening = [&](const Record& opening, double at, double wide, Range height) {
            const Side side = _side(opening.text("side"));
            const auto [e, n] = _box_of(side, {at, at}, {side.inner_face, side.inner_face});
            const Vector3 middle = plan.point(e.from, n.from, storey.level + height.middle());
            const Vector3 out = side.runs_along_e ? plan.direction(0, side.out) : plan.direction(side.out, 0);
            _pieces.daylight.add_window({middle, out, float(wide * height.length())});
        };
        for (const Record& window : floor.array("windows").records())
            add_opening(window, window.number("at"), window.number("w", 1), Range::of(window["y"], {0.9, 2.1}));
        for (const Record& door : floor.array("doors").records())
            if (const std::string type = door.text("type"); type == "open" || type == "slide") {
                const Range at = Range::of(door["at"]);
                add_opening(door, at.middle(), at.length(), {0, door.number("h", _door_height)});
            }
        for (const Record& wall : floor.array("walls").records()) {
            const Range e = Range::of(wall["e"]), n = Range::of(wall["n"]);
            const bool runs_along_e = e.length() >= n.length();
            const Range run = runs_along_e ? e.sorted() : n.sorted();
            const double line = runs_along_e ? n.middle() : e.middle();
            auto add = [&](double from, double to) {
                if (to > from)
                    _pieces.daylight.add_wall(flat(runs_along_e ? plan.point(from, line) : plan.point(line, from)),
                        flat(runs_along_e ? plan.point(to, line) : plan.point(line, to)));
            };
            double position = run.from;
            for (Range door : _doors_of(wall)) {
                add(position, door.from);
                position = door.to;
            }
            add(position, run.to);
        }
    }
    _measure_gable_light(_data.record("roof"));
}

void HouseLayout::_build_shell(Color plaster, double plaster_top)
{
    enum { OPENING, DOORWAY, FIRST_STOREY };
    const HousePlan& plan = _pieces.plan;
    const Vector2 size = plan.size();
    const bool has_roof = _data["roof"].is(Value::RECORD);
    const float bottom = _floors.empty() ? 0 : float(_floors[0].number("level") - 0.3);
    const float top = has_roof ? float(_wall_top(_data.record("roof"))) : _outer.y;
    HouseShell shell({{-_outer.x / 2, bottom, -_outer.z / 2}, {_outer.x / 2, top, _outer.z / 2}});
    auto cut = [&](Range e, Range n, Range height, int finish) {
        Box3 box;
        box.add(plan.point(e.from, n.from, height.from));
        box.add(plan.point(e.to, n.to, height.to));
        shell.cut(box, finish);
    };
    auto cut_opening = [&](const Record& opening, Range along, Range height, int finish) {
        const Side side = _side(opening.text("side"));
        // Template walls may be drawn thicker or thinner than they are built.
        const double outer = side.inner_face + side.out * (std::max(_wall, 0.3) + 0.3);
        const auto [e, n] = _box_of(side, along, {side.inner_face - side.out * 0.1, outer});
        cut(e, n, height, finish);
    };
    for (std::size_t i = 0; i < _floors.size(); ++i) {
        const Record& floor = _floors[i];
        const Storey storey = _storey_of(floor);
        const bool opens_into_roof = has_roof && i + 1 == _floors.size();
        cut({0, size.x}, {0, size.y}, {storey.level, storey.ceiling + (opens_into_roof ? 0.5 : 0)},
            FIRST_STOREY + int(i));
        for (const Record& door : floor.array("doors").records())
            cut_opening(
                door, Range::of(door["at"]), {storey.level, storey.level + door.number("h", _door_height)}, DOORWAY);
        for (const Record& window : floor.array("windows").records()) {
            const Range height = Range::of(window["y"], {0.9, 2.1});
            cut_opening(window, Range::around(window.number("at"), window.number("w", 1) / 2),
                {storey.level + height.low(), storey.level + height.high()}, OPENING);
        }
    }
    for (const Record& stair : _data.array("stairs").records())
        cut(Range::of(stair["e"]), Range::of(stair["n"]),
            {_storey_named(stair.text("from")).ceiling - 0.1, _storey_named(stair.text("to")).level + 0.1}, OPENING);

    const StaticBatch::Look wall = _pieces.materials.find("wall");
    StaticBatch::Look doorway = wall; // no pane hides it
    doorway.to = HouseMaterials::OUTSIDE_TO;
    doorway.shadow_to = HouseMaterials::SHADOWS_TO;
    std::vector<StaticBatch::Look> looks = {wall, doorway};
    for (const Record& floor : _floors) {
        const std::string finish = floor.text("shell", "wall");
        const bool is_known = finish == "concrete" || finish.starts_with("tex:") || finish.starts_with("#");
        looks.push_back(_pieces.materials.find(is_known ? finish : "wall"));
    }
    const std::string facade = _data.text("facade");
    const StaticBatch::Look outside = facade.starts_with("tex:") ? _pieces.materials.facade(facade)
                                                                 : _pieces.materials.plaster(plaster, plaster_top);
    _pieces.add_shell(shell, looks, outside);
}

void HouseLayout::_build_storey(const Record& floor)
{
    const Storey storey = _storey_of(floor);
    for (const Record& covering : floor.array("floors").records())
        _pieces.add_floor(Range::of(covering["e"]), Range::of(covering["n"]), storey.level, covering.text("mat"));
    for (const Record& wall : floor.array("walls").records())
        _build_inner_wall(wall, storey);
    for (const Record& door : floor.array("doors").records())
        _build_outer_door(door, storey);
    for (const Record& window : floor.array("windows").records())
        _build_window(window, storey);
    for (const Record& item : floor.array("furniture").records())
        HouseFurniture::build(item, _pieces, storey.level, storey.ceiling);
    _build_lamps(floor, storey);
}

static Vector2 swing_of(const std::string& name)
{
    return name == "e+" ? Vector2{1, 0} : name == "e-" ? Vector2{-1, 0} : name == "n-" ? Vector2{0, -1} : Vector2{0, 1};
}

std::vector<Range> HouseLayout::_doors_of(const Record& wall)
{
    std::vector<Range> doors;
    for (const Record& door : wall.array("doors").records())
        doors.push_back(Range::of(door["at"]).sorted());
    std::sort(doors.begin(), doors.end(), [](Range a, Range b) { return a.from < b.from; });
    return doors;
}

void HouseLayout::_build_inner_wall(const Record& wall, const Storey& storey)
{
    const Range e = Range::of(wall["e"]), n = Range::of(wall["n"]);
    const bool runs_along_e = e.length() >= n.length();
    const Range run = runs_along_e ? e.sorted() : n.sorted(), across = runs_along_e ? n : e;
    auto piece = [&](Range part, Range height) {
        if (part.to <= part.from)
            return;
        _pieces.add_box(runs_along_e ? part : across, runs_along_e ? across : part, height, "wall", HousePieces::SOLID);
    };
    double position = run.from;
    for (Range door : _doors_of(wall)) {
        piece({position, door.from}, {storey.level, storey.ceiling});
        piece(door, {storey.level + _door_height, storey.ceiling});
        position = door.to;
    }
    piece({position, run.to}, {storey.level, storey.ceiling});
    for (const Record& door : wall.array("doors").records()) {
        const Range at = Range::of(door["at"]);
        const double height = door.number("h", _door_height), middle = storey.level + height / 2;
        StaticBatch::Look leaf = _pieces.of_room(_pieces.materials.find("white"));
        const HousePlan& plan = _pieces.plan;
        leaf.tint.a = _pieces.daylight_on(runs_along_e ? plan.point(at.middle(), across.middle(), middle)
                                                       : plan.point(across.middle(), at.middle(), middle),
            plan.direction(!runs_along_e, runs_along_e));
        _add_door<HouseDoor>(door.text("name", "Tuer"),
            _opening(runs_along_e, at, across.middle(), storey.level, swing_of(door.text("swing", "n+"))), height,
            {leaf, _pieces.materials.find("metal")});
        _add_frame(runs_along_e, at, Range::around(across.middle(), _inner_wall / 2 + 0.02), storey.level, height);
    }
}

HouseLayout::Opening HouseLayout::_opening(bool runs_along_e, Range at, double line, double floor, Vector2 swing) const
{
    const HousePlan& plan = _pieces.plan;
    const Vector3 hinge = runs_along_e ? plan.point(at.from, line, floor) : plan.point(line, at.from, floor);
    const Vector3 far = runs_along_e ? plan.point(at.to, line, floor) : plan.point(line, at.to, floor);
    const Vector3 x = normalized(far - hinge), z = cross(x, UP);
    return {hinge, Transform::from_axes(x, UP, z, {}).rotation().y, hinge.distance(far),
        dot(plan.direction(swing.x, swing.y), z) < 0 ? 1 : -1};
}

template<class Door>
Door& HouseLayout::_add_door(
    const std::string& name, const Opening& opening, double height, const typename Door::Look& look)
{
    Owned<Door> door = make<Door>(name, Vector2{opening.width, height}, opening.swing, look);
    door->position = opening.hinge;
    door->rotation.y = opening.yaw;
    return _house.adopt(std::move(door));
}

void HouseLayout::_add_frame(
    bool runs_along_e, Range at, Range across, double floor, double height, const StaticBatch::Look* outdoors)
{
    const Range wide = at.sorted();
    auto bar = [&](Range along, Range up) {
        const Range e = runs_along_e ? along : across, n = runs_along_e ? across : along;
        if (outdoors)
            _pieces.add_outside_box(e, n, up, *outdoors);
        else
            _pieces.add_box(e, n, up, "frame");
    };
    constexpr double SHOWS = 0.012; // a little more than the gap round the leaf, which would flicker as a dark line
    bar({wide.from - BAR, wide.from + SHOWS}, {floor, floor + height + BAR});
    bar({wide.to - SHOWS, wide.to + BAR}, {floor, floor + height + BAR});
    bar({wide.from - BAR, wide.to + BAR}, {floor + height - SHOWS, floor + height + BAR});
}

// Of doors and windows: by night the lamps of a room leave it dark.
static StaticBatch::Look frame_outdoors()
{
    return {.material = HouseMaterials::outdoors({0.97, 0.97, 0.96}, 0.5f),
        .to = HouseMaterials::FRAMES_TO,
        .fade = 8,
        .shadow_to = HouseMaterials::SHADOWS_TO};
}

void HouseLayout::_build_outer_door(const Record& door, const Storey& storey)
{
    const Side side = _side(door.text("side"));
    const Range at = Range::of(door["at"]);
    const double line = side.inner_face + side.out * 0.06, height = door.number("h", _door_height);
    const Vector2 inward = side.runs_along_e ? Vector2{0, -side.out} : Vector2{-side.out, 0};
    const Opening opening = _opening(side.runs_along_e, at, line, storey.level, inward);
    const std::string type = door.text("type");
    if (type == "slide") {
        SlidingDoor& glass = _add_door<SlidingDoor>(door.text("name", "Schiebetuer"), opening, height,
            {_pieces.materials.find("glass"), _pieces.materials.find("metal")});
        glass.ban.shop = door.text("hausverbot", _data.text("hausverbot_laden"));
    } else if (type != "open") {
        StaticBatch::Look inside = _pieces.materials.find("white");
        const HousePlan& plan = _pieces.plan;
        const Vector3 room = plan.direction(inward.x, inward.y),
                      middle = plan.point(side.runs_along_e ? at.middle() : line,
                          side.runs_along_e ? line : at.middle(), storey.level + height / 2);
        inside.tint.a = _pieces.daylight.at(middle + room * 0.3f).on(room);
        HouseDoor& leaf = _add_door<HouseDoor>(door.text("name", "Aussentuer"), opening, height,
            {inside, _pieces.materials.find("metal"),
                {.material = HouseMaterials::outdoors({0.93, 0.93, 0.92}, 0.5f)}});
        if (const std::string shop = door.text("hausverbot"); !shop.empty()) {
            ShopBan& ban = leaf.add<ShopBan>(Vector2{opening.width, height}, opening.swing); // others may leave it open
            ban.shop = shop;
            leaf.refuses
                = [&ban](const PlayerCharacter& player) { return ban.keeps_out(player) ? ShopBan::REASON : ""; };
        }
    }
    if (type != "open" || door.flag("frame", true)) {
        const double half = side.out * (_wall / 2 + 0.02);
        const StaticBatch::Look outdoors = frame_outdoors();
        _add_frame(side.runs_along_e, at, {line - half, line}, storey.level, height);
        _add_frame(side.runs_along_e, at, {line, line + half}, storey.level, height, &outdoors);
    }
}

void HouseLayout::_build_window(const Record& window, const Storey& storey)
{
    const Side side = _side(window.text("side"));
    const double at = window.number("at"), half = window.number("w", 1) / 2;
    const Range along{at - half, at + half}, y = Range::of(window["y"], {0.9, 2.1});
    const Range up{storey.level + y.low(), storey.level + y.high()};
    const double plane = side.inner_face + side.out * _wall / 2, face = side.inner_face + side.out * HousePlan::WALL;
    auto box = [&](Range wide, Range deep, Range high, std::string_view material) {
        const auto [e, n] = _box_of(side, wide, deep);
        _pieces.add_box(e, n, high, material);
    };
    auto outside = [&](Range wide, Range deep, Range high, const StaticBatch::Look& look) {
        const auto [e, n] = _box_of(side, wide, deep);
        _pieces.add_outside_box(e, n, high, look);
    };
    const StaticBatch::Look frame = frame_outdoors();
    const Range deep = Range::around(plane, 0.05);
    box(along, Range::around(plane, 0.006), up, "glass");
    outside(along.grown(0.015), {plane + side.out * 0.02, plane + side.out * 0.03},
        up.grown(0.015), // before the glass, behind the frame
        _pieces.materials.far_pane(_data.flag("lamps_on"), _pieces.panes_from()));
    outside(along, deep, {up.from, up.from + BAR}, frame);
    outside(along, deep, {up.to - BAR, up.to}, frame);
    outside({along.from, along.from + BAR}, deep, up, frame);
    outside({along.to - BAR, along.to}, deep, up, frame);
    outside(
        along.grown(0.04), {face - side.out * 0.1, face + side.out * 0.05}, {up.from - 0.05, up.from + 0.005}, frame);
    if (window.flag("sill", true))
        box(along.grown(0.05), {side.inner_face, side.inner_face - side.out * 0.2}, {up.from - 0.03, up.from}, "white");
    if (window.flag("double"))
        outside(Range::around(at, 0.045), deep, up, frame);
    const int panes = window.whole("panes", 1);
    for (int i = 1; i < panes; ++i)
        outside(Range::around(along.from + along.length() * i / panes, 0.036), deep, up, frame);
    if (window.flag("solid")) {
        const auto [e, n] = _box_of(side, along, Range::around(plane, 0.02));
        _pieces.add_solid(e, n, up);
    }
    if (window["light_well"].is(Value::RECORD))
        _build_light_well(window.record("light_well"), side, along, up.from);
}

void HouseLayout::_build_light_well(const Record& well, const Side& side, Range window, double window_bottom)
{
    constexpr double THICK = 0.08, GRATE = 0.025, EDGE = 0.03;
    const double top = well.number("top", 0.06), face = side.inner_face + side.out * _wall;
    const double far = face + side.out * well.number("depth", 0.7), bottom = window_bottom - 0.25;
    const Range along = window.grown(0.15), across{face, far}, grate{top, top + GRATE};
    auto box = [&](Range wide, Range deep, Range high, std::string_view material) {
        const auto [e, n] = _box_of(side, wide, deep);
        _pieces.add_box(e, n, high, material);
    };
    box(along, across, {bottom - 0.1, bottom}, "concrete");
    box({along.from, along.from + THICK}, across, {bottom, top}, "concrete");
    box({along.to - THICK, along.to}, across, {bottom, top}, "concrete");
    box(along, {far - side.out * THICK, far}, {bottom, top}, "concrete");
    box({along.from, along.from + EDGE}, across, grate, "metal");
    box({along.to - EDGE, along.to}, across, grate, "metal");
    box(along, {face, face + side.out * EDGE}, grate, "metal");
    box(along, {far - side.out * EDGE, far}, grate, "metal");
    for (double at = along.from + 0.06; at < along.to - EDGE; at += 0.06)
        box({at, at + 0.016}, across, grate, "metal");
    const auto [e, n] = _box_of(side, along, across);
    _pieces.add_solid(e, n, grate);
}

void HouseLayout::_build_lamps(const Record& floor, const Storey& storey)
{
    const Range half = Range::of(_data["lamp_box"], {0.2, 0.2});
    const bool are_on = _data.flag("lamps_on");
    for (const Record& room : floor.array("rooms").records())
        for (Vector2 spot : _lamp_spots(room)) {
            _pieces.add_box(Range::around(spot.x, half.from), Range::around(spot.y, half.to),
                {storey.ceiling - 0.05, storey.ceiling}, are_on ? "lamp" : "white");
            if (_pieces.is_seen)
                _add_light(spot, room, storey);
        }
}

std::vector<Vector2> HouseLayout::_lamp_spots(const Record& room)
{
    std::vector<Vector2> spots;
    for (const Value& spot : room.array("lamps")) {
        const Range at = Range::of(spot);
        spots.push_back({at.from, at.to});
    }
    if (spots.empty())
        spots.push_back({Range::of(room["e"]).middle(), Range::of(room["n"]).middle()});
    return spots;
}

void HouseLayout::_add_light(Vector2 spot, const Record& room, const Storey& storey)
{
    PointLight& light = _house.add<PointLight>("Lampe");
    light.position = _pieces.plan.point(spot.x, spot.y, storey.ceiling - 0.3);
    light.color = LAMP_COLOR;
    light.energy = float(_data.number("lamp_energy", 0.8)) * HouseMaterials::LAMPS;
    light.range = float(_data.number("lamp_range", 6));
    light.has_shadow = _data.flag("lamp_shadows");
    light.is_shown = _data.flag("lamps_on");
    light.fade_from = HouseMaterials::LAMPS_TO;
    light.fade = 3.5f;
    const Range e = Range::of(room["e"]).grown(0.05), n = Range::of(room["n"]).grown(0.05);
    auto shine_to = [&](Range wide, Range deep, Range height) {
        light.room.add(_pieces.plan.point(wide.from, deep.from, height.from) - light.position);
        light.room.add(_pieces.plan.point(wide.to, deep.to, height.to) - light.position);
    };
    shine_to(e, n, {storey.level - 0.05, storey.ceiling + 0.05});
    for (const Record& stair : _data.array("stairs").records()) { // its well is part of the hall
        const bool leads_up_here = stair.text("to") == storey.name;
        const Range well_e = Range::of(stair["e"]).grown(0.05), well_n = Range::of(stair["n"]).grown(0.05);
        if ((leads_up_here || stair.text("from") == storey.name) && well_e.from < e.to && well_e.to > e.from
            && well_n.from < n.to && well_n.to > n.from)
            shine_to(well_e, well_n,
                {leads_up_here ? _storey_named(stair.text("from")).ceiling : storey.level, storey.ceiling + 0.05});
    }
}

void HouseLayout::_build_entrance_steps()
{
    if (!_data.flag("entrance_steps", true)) // somebody builds finer ones
        return;
    for (const Record& floor : _floors) {
        const double level = floor.number("level");
        if (level < 0.05 || level > HIGHEST_STEP)
            continue;
        for (const Record& door : floor.array("doors").records()) {
            const Side side = _side(door.text("side"));
            const Range along = Range::of(door["at"]).grown(0.3);
            const double face = side.inner_face + side.out * _wall;
            auto across = [&](double from, double to) { return Range{face + side.out * from, face + side.out * to}; };
            const auto [e, n] = _box_of(side, along, across(0, 0.9));
            const StaticBatch::Look stone{
                .material = HouseMaterials::outdoors({0.52, 0.52, 0.5}, 0.95f), .to = HouseMaterials::FRAMES_TO};
            _pieces.add_outside_box(e, n, {0, level}, stone, HousePieces::SOLID);
            const auto [step_e, step_n] = _box_of(side, along, across(0.9, 1.25));
            _pieces.add_outside_box(step_e, step_n, {0, level / 2}, stone);
            auto point = [&](double out, double height) {
                const double line = face + side.out * out;
                return side.runs_along_e ? _pieces.plan.point(along.middle(), line, height)
                                         : _pieces.plan.point(line, along.middle(), height);
            };
            _pieces.add_ramp(point(1.85, 0.03), point(0.9, level), along.length());
        }
    }
}
