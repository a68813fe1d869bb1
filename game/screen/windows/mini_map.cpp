#include "game/screen/windows/mini_map.h"

#include "base/text.h"
#include "game/core/map_profile.h"
#include "game/play/chat/map_marks.h"
#include "game/play/player/player_character.h"
#include "gui/image.h"
#include "input/input.h"
#include "input/keys.h"
#include "math/polygon.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double NPC_MARK_DISTANCE = 100, AREA_DISTANCE = 50;
constexpr double SMALLEST_AREA = 6; // pixels from its middle

struct Zooms {
    std::vector<double> ranges; // metres that the square shows
    int usual;
};

const Zooms& zooms_of(const MapProfile& map)
{
    static const Zooms USUAL{{150, 250, 350, 500, 800, 1200}, 3}, ZEITREISE{{120, 200, 320, 480}, 2},
        ZEDIVAVEZID{{80, 130, 195, 300}, 2};
    return map.is_zeitreise() ? ZEITREISE : map.is_zedivavezid() ? ZEDIVAVEZID : USUAL;
}

// The chosen step stays while the map stays.
struct ChosenZoom {
    int index = 0;
    std::string map;
};

template<class ToScreen>
Outline outline_of(const MapMark& area, const ToScreen& to_screen)
{
    Outline outline = area.border;
    const Vector2 middle{area.place.x, area.place.z}, at = to_screen(middle);
    for (Vector2& point : outline) {
        point = to_screen(point);
        if (const double away = (point - at).length(); area.is_round && away > 0 && away < SMALLEST_AREA)
            point = at + (point - at) * (SMALLEST_AREA / away);
    }
    return outline;
}

} // namespace

MiniMap::MiniMap()
{
    size(SIZE, SIZE);
    clip();
}

void MiniMap::ready()
{
    ChosenZoom& zoom = tree().keep<ChosenZoom>();
    const MapProfile& map = map_profile(*this);
    if (zoom.map != map.current)
        zoom = {zooms_of(map).usual, map.current};
    tree().keep<Input>().listen(*this, Input::AFTER_INTERFACE, [this](const InputEvent& event) {
        if (!event.is_key(event.code) || !is_shown())
            return false;
        const bool nearer = event.letter == '+' || event.letter == '=' || event.code == Keys::PAD_PLUS;
        const bool farther = event.letter == '-' || event.code == Keys::PAD_MINUS;
        const int steps = int(farther) - int(nearer);
        if (steps == 0)
            return false;
        _zoom(steps);
        return true;
    });
}

void MiniMap::_zoom(int steps)
{
    int& index = tree().keep<ChosenZoom>().index;
    index = std::clamp(index + steps, 0, int(zooms_of(map_profile(*this)).ranges.size()) - 1);
    _label_left = 2;
}

double MiniMap::_range() const
{
    const std::vector<double>& ranges = zooms_of(map_profile(*this)).ranges;
    return ranges[std::size_t(std::clamp(tree().keep<ChosenZoom>().index, 0, int(ranges.size()) - 1))];
}

void MiniMap::frame(double seconds) { _label_left = std::max(_label_left - seconds, 0.0); }

// Which marks lie over which.
static int height_of(const MapMark& mark)
{
    if (!mark.border.empty())
        return 4;
    if (mark.is_ours && mark.kind != MapMark::PERSON)
        return 5;
    if (mark.kind == MapMark::TARGET)
        return 3;
    if (mark.kind == MapMark::LOOT)
        return 1;
    return mark.is_local ? 2 : 0;
}

void MiniMap::draw(Painter& p)
{
    const Rect square{0, 0, SIZE, SIZE};
    p.fill(square, {0.02, 0.12, 0.05, 0.55});
    const PlayerCharacter* own = tree().root().first(LOCAL_PLAYER);
    if (!player || !own)
        return p.frame(square, MAP_BORDER, 2);

    const MapPicture& picture = tree().keep<MapPicture>();
    const MapProfile& map = map_profile(*this);
    const double range = _range();
    const Vector3 place = player->world_position();
    const Vector2 here{place.x, place.z};
    // A small map that fits into the square stands still, and the arrow moves over it.
    const bool stands
        = (map.is_zeitreise() || map.is_zedivavezid()) && picture.area.width > 0 && range >= picture.area.width - 0.01;
    const Vector2 corner = (stands ? picture.area.centre() : here) - Vector2{range / 2, range / 2};
    const auto on_map = [&](Vector2 point) { return (point - corner) * (SIZE / range); };

    const Rect seen = Rect{corner.x, corner.y, range, range}.common(picture.area);
    if (const Image* image = picture.image(); image && seen.width > 0) {
        const Vector2 pixels{image->width / picture.area.width, image->height / picture.area.height};
        const Vector2 from = (seen.position() - picture.area.position()) * pixels, at = on_map(seen.position());
        p.picture_part(*image, {from.x, from.y, seen.width * pixels.x, seen.height * pixels.y},
            {at.x, at.y, seen.width * SIZE / range, seen.height * SIZE / range});
    }

    std::vector<MapMark> marks = tree().keep<MapMarks>().collect();
    std::vector<Vector2> eyes{here}; // of the team
    for (const MapMark& mark : team_marks(*own, player.get() != own)) {
        marks.push_back(mark);
        if (mark.kind == MapMark::DRONE)
            eyes.push_back({mark.place.x, mark.place.z});
    }
    std::ranges::stable_sort(marks, {}, height_of);
    for (const MapMark& mark : marks) {
        const Vector2 there{mark.place.x, mark.place.z};
        if (!mark.border.empty()) {
            const bool is_inside = contains(mark.border, here);
            if (!is_inside && distance_to_outline(mark.border, here) > AREA_DISTANCE)
                continue;
            draw_area(p, outline_of(mark, on_map), mark.color, is_inside);
            if (!square.grown(-12).contains(on_map(there)))
                draw_edge_arrow(p, SIZE, on_map(there), mark.color);
            continue;
        }
        const auto sees = [&](Vector2 eye) { return (there - eye).length() <= NPC_MARK_DISTANCE; };
        if (mark.is_local && std::none_of(eyes.begin(), eyes.end(), sees))
            continue;
        Vector2 at = on_map(there);
        if (mark.kind == MapMark::LOOT)
            at = {std::clamp(at.x, 6.0, SIZE - 6), std::clamp(at.y, 6.0, SIZE - 6)};
        if (mark.kind == MapMark::TARGET && !square.grown(-12).contains(at))
            draw_edge_arrow(p, SIZE, at, QUEST_COLOR);
        else if (square.contains(at) || mark.is_local) // signs are cut off at the edge
            draw_mark(p, at, mark, {});
    }

    const Vector2 own_place = stands ? on_map(here) : Vector2{SIZE / 2, SIZE / 2};
    draw_heading(p, {std::clamp(own_place.x, 8.0, SIZE - 8), std::clamp(own_place.y, 8.0, SIZE - 8)},
        {-std::sin(player->rotation.y), -std::cos(player->rotation.y)}, {});
    p.frame(square, MAP_BORDER, 2);
    if (_label_left > 0)
        p.text({6, SIZE - 6}, format("%.0f m  (+ / -)", range), {.size = 13, .outline = 4});
}
