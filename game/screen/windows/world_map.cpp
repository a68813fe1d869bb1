#include "game/screen/windows/world_map.h"

#include "game/core/input/touch_settings.h"
#include "game/play/chat/map_marks.h"
#include "game/play/player/player_character.h"
#include "gui/image.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

static constexpr double MARGIN = 48;

WorldMap::WorldMap()
{
    fill();
    visible(false);
    mouse(Mouse::TAKES);
}

double WorldMap::_scale() const
{
    const Rect& area = tree().keep<MapPicture>().area;
    return area.width <= 0 || area.height <= 0
        ? 1
        : std::min((rect().width - 2 * MARGIN) / area.width, (rect().height - 2 * MARGIN) / area.height);
}

Vector2 WorldMap::_on_screen(Vector2 point) const
{
    return rect().size() / 2 + (point - tree().keep<MapPicture>().area.centre()) * _scale();
}

Rect WorldMap::_map_on_screen() const
{
    const Rect& area = tree().keep<MapPicture>().area;
    const Vector2 corner = _on_screen(area.position());
    return {corner.x, corner.y, area.width * _scale(), area.height * _scale()};
}

bool WorldMap::press(const Press& press)
{
    if (press.button == MouseButton::LEFT && !_map_on_screen().contains(press.at))
        close_requested();
    return true;
}

void WorldMap::draw(Painter& p)
{
    p.fill({0, 0, rect().width, rect().height}, {0.01, 0.05, 0.02, 0.82});
    const MapPicture& picture = tree().keep<MapPicture>();
    const PlayerCharacter* player = tree().root().first(LOCAL_PLAYER);
    if (!player || picture.area.width <= 0)
        return;
    const Rect map = _map_on_screen();
    if (const Image* image = picture.image())
        p.picture(*image, map);
    p.frame(map, MAP_BORDER, 2);

    const MarkSizes sizes{.person = 7,
        .enemy = 4,
        .drone = 8,
        .interceptor = 5,
        .ring = 8.6,
        .cross = {3, 6},
        .circle = {2.4, 5},
        .edge = 1.5};
    std::vector<MapMark> marks = team_marks(*player, false);
    for (const MapMark& mark : tree().keep<MapMarks>().collect())
        if (mark.kind <= MapMark::INTERCEPTOR || mark.kind == MapMark::TARGET)
            marks.push_back(mark);
    std::ranges::stable_sort(marks, {}, [](const MapMark& mark) { // own machines over what is seen, the way over all
        return mark.kind == MapMark::TARGET ? 3 : !mark.is_ours ? 1 : mark.kind == MapMark::PERSON ? 0 : 2;
    });
    for (const MapMark& mark : marks) {
        const Vector2 at = _on_screen({mark.place.x, mark.place.z});
        if (mark.kind == MapMark::TARGET) {
            draw_diamond(p, at, 9, 2);
            p.text(at + Vector2{14, 5}, mark.name, {.size = 17, .color = QUEST_COLOR, .outline = 5});
        } else {
            draw_mark(p, at, mark, sizes);
            p.text(at + Vector2{10, 5}, mark.name, {.size = 15, .outline = 4});
        }
    }
    draw_heading(p, _on_screen({player->position.x, player->position.z}),
        {-std::sin(player->rotation.y), -std::cos(player->rotation.y)}, {.tip = 14, .wing = 9, .notch = 4, .edge = 2});
    const TextStyle hint{.size = 16, .outline = 4};
    if (rect().width >= 1800)
        p.text({MARGIN, rect().height - 18}, "Karte  -  neben die Karte tippen, M oder ESC: schliessen", hint);
    else { // there the action bar stands; beside the map there is little room
        double y = tree().keep<TouchSettings>().active() ? rect().height - 170 : 210; // where no chat stands
        for (const char* line : {"Karte  -  neben die", "Karte tippen, M oder", "ESC: schliessen"})
            p.text({MARGIN / 2, y += 20}, line, hint);
    }
}
