#include "game/screen/windows/radar.h"

#include "game/core/teams.h"
#include "game/play/chat/map_marks.h"
#include "game/play/player/player_character.h"
#include "scene/tree.h"

#include <cmath>

void Radar::draw(Painter& p)
{
    constexpr Color GREEN{0.3, 1.0, 0.4};
    const Vector2 c{RADIUS, RADIUS};
    p.disc(c, RADIUS, {0.02, 0.12, 0.05, 0.55});
    p.ring(c, RADIUS - 1, GREEN.alpha(0.7), 2);
    p.ring(c, RADIUS / 2, GREEN.alpha(0.25));
    p.line(c - Vector2{0, RADIUS}, c + Vector2{0, RADIUS}, GREEN.alpha(0.15));
    p.line(c - Vector2{RADIUS, 0}, c + Vector2{RADIUS, 0}, GREEN.alpha(0.15));
    const PlayerCharacter* own = tree().root().first(LOCAL_PLAYER);
    if (!player || !own)
        return;

    const Vector3 here = player->world_position();
    const double yaw = player->rotation.y, cosine = std::cos(yaw), sine = std::sin(yaw);
    const MarkSizes sizes{.person = 5,
        .enemy = 3.5,
        .drone = 5,
        .interceptor = 3.4,
        .ring = 6,
        .cross = {2, 4},
        .circle = {1.5, 3},
        .edge = 0};
    std::vector<MapMark> marks = tree().keep<MapMarks>().collect();
    for (MapMark mark : team_marks(*own, player.get() != own)) {
        if (mark.kind == MapMark::DRONE)
            continue;
        if (mark.kind == MapMark::INTERCEPTOR)
            mark.color = Teams::color(own->team); // the own one, too; maps show it white
        marks.push_back(mark);
    }
    for (const MapMark& mark : marks) {
        if (mark.kind > MapMark::INTERCEPTOR)
            continue;
        const double x = mark.place.x - here.x, z = mark.place.z - here.z;
        const Vector2 local{x * cosine - z * sine, x * sine + z * cosine};
        if (local.length() <= RANGE)
            draw_mark(p, c + local * (RADIUS / RANGE), mark, sizes);
    }
    p.polygon({c + Vector2{0, -8}, c + Vector2{5, 6}, c + Vector2{-5, 6}}, WHITE);
}
