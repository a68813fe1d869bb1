#include "game/play/weapons/anti_drone_monitor.h"

#include "base/text.h"
#include "game/core/game_world.h"
#include "game/play/player/player_character.h"
#include "game/play/weapons/anti_drone.h"
#include "game/play/weapons/drone.h"
#include "gui/painter.h"
#include "math/scalar.h"
#include "render/camera.h"

#include <algorithm>
#include <cmath>

constexpr Color FRAME{0.02, 0.025, 0.03, 0.92}, LINE{0.55, 1.0, 0.65, 0.9}, ALERT{1.0, 0.3, 0.2};
constexpr Color CROSSHAIR{1.0, 0.12, 0.08}, TARGET_BOX{0.2, 1.0, 0.3};
constexpr float TARGET_SIZE = 0.55f, HOME_HEIGHT = 1.4f;
constexpr double BOX_PADDING = 5, BOX_MIN = 22, BOX_MAX = 140;
constexpr double PORTRAIT_WIDTH = 200;                   // it stays in its corner
constexpr double HIT_DISTANCE = 12, HIT_SHOW_TIME = 2.5; // a hunt that ends so near was one

AntiDroneMonitor::AntiDroneMonitor(const AntiDrone& drone, const PlayerCharacter& owner)
    : Layer(1, "Monitor")
    , _drone(drone)
    , _owner(owner)
    , _last_place(drone.position)
{
}

const PlayerCharacter* AntiDroneMonitor::_target() const
{
    const PlayerCharacter* target = world_of(_drone).find_player(_drone.target_peer);
    return target && target->motion.drone_deployed && !target->state.drone_recall ? target : nullptr;
}

void AntiDroneMonitor::frame(double seconds)
{
    _time += seconds;
    _hit_left = std::max(0.0, _hit_left - seconds);
    const Vector3 place = _drone.position;
    const double speed = place.distance(_last_place) / std::max(seconds, 0.001) * 3.6;
    _speed += (speed - _speed) * std::min(1.0, 4 * seconds);
    _last_place = place;

    const PlayerCharacter* target = _target();
    if (!target && std::exchange(_hunts, false) && _distance < HIT_DISTANCE)
        _hit_left = HIT_SHOW_TIME;
    _hunts = target;
    _distance = place.distance(target ? target->drone->centre() : _owner.position + UP * HOME_HEIGHT);
}

void AntiDroneMonitor::draw(Painter& p)
{
    const double width = rect().width, height = rect().height, edge = std::max(0.045 * height, 26.0);
    const Rect inside{edge, edge, width - 2 * edge, height - 2 * edge};
    p.fill({0, 0, width, edge}, FRAME);
    p.fill({0, inside.bottom(), width, edge}, FRAME);
    p.fill({0, edge, edge, inside.height}, FRAME);
    p.fill({inside.right(), edge, edge, inside.height}, FRAME);
    for (const Vector2 side : {Vector2{0, 0}, {1, 0}, {0, 1}, {1, 1}}) {
        const Vector2 corner = inside.position() + inside.size() * side;
        const Vector2 inward = Vector2{1 - 2 * side.x, 1 - 2 * side.y} * (1.6 * edge);
        p.line(corner, corner + Vector2{inward.x, 0}, LINE, 2);
        p.line(corner, corner + Vector2{0, inward.y}, LINE, 2);
    }
    const Vector2 middle{width / 2, height / 2};
    for (const Vector2 way : {Vector2{1, 0}, {-1, 0}, {0, 1}, {0, -1}}) {
        p.line(middle + way * 12, middle + way * 34, BLACK, 4.5);
        p.line(middle + way * 12, middle + way * 34, CROSSHAIR, 2.2);
    }
    p.disc(middle, 2.5, CROSSHAIR);
    _draw_target(p);

    const double size = std::floor(clamp(0.026 * height, 16.0, 30.0)), top = edge + size + 8;
    const auto write
        = [&](Vector2 at, const std::string& text, Color color, Align align = Align::START, double letters = 0) {
              p.text(at, text, {.size = letters > 0 ? letters : size, .color = color, .outline = 5}, align);
          };
    const double left = std::max(edge, PORTRAIT_WIDTH);
    if (std::fmod(_time, 1) < 0.6)
        p.disc({left + 22, edge + 0.55 * size + 6}, 6, ALERT);
    write({left + 38, top}, "ABFANGDROHNE", LINE);
    const std::string status = _hunts ? "ZIEL" : _hit_left > 0 ? "TREFFER" : "RÜCKFLUG";
    const bool is_way_home = !_hunts && _hit_left <= 0;
    write({inside.right() - 18, top},
        _hunts || is_way_home ? format("%s  %d m", status, static_cast<int>(nearest(_distance))) : status,
        is_way_home ? LINE : ALERT, Align::END);
    write({edge + 18, inside.bottom() - 12},
        format("%d km/h   Höhe %d m", static_cast<int>(nearest(_speed)), static_cast<int>(nearest(_drone.position.y))),
        LINE);
    const std::string hint = "Rechte Taste loslassen: zurück";
    const double small = std::floor(0.8 * size), hint_width = Painter::text_width(hint, {.size = small});
    write({inside.right() - std::max(250.0, hint_width + 18), inside.bottom() - 12}, hint, LINE.alpha(0.7),
        Align::START, small); // large letters must not run over the frame
}

void AntiDroneMonitor::_draw_target(Painter& p) const
{
    const PlayerCharacter* target = _target();
    const Camera* camera = _drone.camera();
    if (!target || !camera || camera->is_behind(target->drone->centre()))
        return;
    const Vector3 place = target->drone->centre(), beside = camera->world().axis(0) * (TARGET_SIZE / 2);
    const Vector2 centre = camera->project(place, rect().size());
    const double half = clamp(
        std::abs(camera->project(place + beside, rect().size()).x - centre.x) + BOX_PADDING, BOX_MIN / 2, BOX_MAX / 2);
    const Rect box{centre.x - half, centre.y - half, 2 * half, 2 * half};
    p.frame(box.grown(1.5), BLACK, 4.5);
    p.frame(box, TARGET_BOX, 2.2);
}
