#include "game/play/chat/map_marks.h"

#include "game/core/teams.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_powers.h"
#include "game/play/weapons/anti_drone.h"
#include "math/polygon.h"

#include <algorithm>
#include <cmath>

static constexpr Color CLOAKED{0.55, 0.55, 0.55};

const Image* MapPicture::image() const
{
    return drawn ? drawn.get() : texture.empty() ? nullptr : Image::load(texture);
}

std::vector<MapMark> MapMarks::collect()
{
    std::vector<MapMark> marks;
    wanted(marks);
    return marks;
}

std::vector<MapMark> team_marks(const PlayerCharacter& player, bool with_player)
{
    std::vector<MapMark> marks;
    const auto drone_of = [&](const PlayerCharacter& owner) {
        if (owner.motion.drone_deployed)
            marks.push_back(
                {MapMark::DRONE, owner.motion.drone_position, &owner == &player ? WHITE : Teams::color(owner.team)});
    };
    for (PlayerCharacter& mate : player.all(ALL_PLAYERS)) {
        if (mate.team != player.team)
            continue;
        if (&mate != &player || with_player) {
            const PlayerStateRecord& state = mate.state;
            const bool is_hidden = state.cloaked && !state.cloak_shot;
            const Color own = Teams::color(mate.team);
            const Color color = is_hidden ? CLOAKED : mate.is_alive() ? own : own.darkened(0.6);
            marks.push_back({MapMark::PERSON, mate.powers.map_point(), color, mate.player_name});
        }
        drone_of(mate);
    }
    for (const AntiDrone& drone : player.all(ANTI_DRONES))
        if (drone.team == player.team)
            marks.push_back({MapMark::INTERCEPTOR, drone.position,
                drone.owner_peer == player.peer_id ? WHITE : Teams::color(drone.team)});
    for (MapMark& mark : marks)
        mark.is_ours = true;
    return marks;
}

static void draw_cross(Painter& p, Vector2 at, double half, Color color, const MarkSizes::Stroke& s)
{
    for (const auto& [stroke, line] : {std::pair{BLACK, s.edge}, {color, s.line}}) {
        p.line(at + Vector2{-half, -half}, at + Vector2{half, half}, stroke, line);
        p.line(at + Vector2{-half, half}, at + Vector2{half, -half}, stroke, line);
    }
}

void draw_diamond(Painter& p, Vector2 at, double size, double edge)
{
    const Painter::Points points{
        at - Vector2{0, size}, at + Vector2{size, 0}, at + Vector2{0, size}, at - Vector2{size, 0}};
    p.polygon(points, QUEST_COLOR);
    p.lines(points, BLACK, edge, true);
}

void draw_mark(Painter& p, Vector2 at, const MapMark& mark, const MarkSizes& s)
{
    switch (mark.kind) {
    case MapMark::PERSON:
    case MapMark::ENEMY: {
        const double radius = mark.kind == MapMark::ENEMY ? s.enemy : s.person;
        p.disc(at, radius, mark.color);
        if (s.edge > 0)
            p.ring(at, radius, BLACK, s.edge);
        break;
    }
    case MapMark::DRONE: draw_cross(p, at, s.drone, mark.color, s.cross); break;
    case MapMark::INTERCEPTOR:
        p.ring(at, s.ring, BLACK, s.circle.edge);
        p.ring(at, s.ring, mark.color, s.circle.line);
        draw_cross(p, at, s.interceptor, mark.color, s.cross);
        break;
    case MapMark::ZONE: break; // its area is all there is
    case MapMark::LOOT: draw_diamond(p, at, 5.5, 1.2); break;
    case MapMark::AVAILABLE:
    case MapMark::READY:
    case MapMark::TARGET: {
        if (mark.kind == MapMark::TARGET) {
            draw_diamond(p, at, 5.5, 1.2);
            at.y -= 16;
        }
        const TextStyle style{.size = 18, .color = QUEST_COLOR, .outline = 5, .bold = true};
        p.text(at + Vector2{0, 0.35 * style.size}, mark.kind == MapMark::READY ? "?" : "!", style, Align::CENTRE);
        break;
    }
    }
}

void draw_area(Painter& p, const std::vector<Vector2>& corners, Color color, bool is_inside)
{
    std::vector<int> triangles;
    if (triangulate(corners, triangles))
        for (std::size_t i = 0; i + 2 < triangles.size(); i += 3)
            p.polygon({corners[std::size_t(triangles[i])], corners[std::size_t(triangles[i + 1])],
                          corners[std::size_t(triangles[i + 2])]},
                color.alpha(is_inside ? 0.5 : 0.22));
    p.lines(corners, color.alpha(is_inside ? 1 : 0.85), 1.5, true);
}

void draw_heading(Painter& p, Vector2 at, Vector2 forward, const HeadingSizes& s)
{
    const double length = forward.length();
    const Vector2 f = length > 0 ? forward / length : Vector2{0, -1}, side{-f.y, f.x};
    const Painter::Points arrow{
        at + f * s.tip, at - f * s.wing + side * s.wing, at - f * s.notch, at - f * s.wing - side * s.wing};
    p.polygon({arrow[0], arrow[1], arrow[2]}, WHITE);
    p.polygon({arrow[0], arrow[2], arrow[3]}, WHITE);
    p.lines(arrow, BLACK, s.edge, true);
}

void draw_edge_arrow(Painter& p, double side, Vector2 toward, Color color)
{
    const Vector2 middle{side / 2, side / 2};
    Vector2 way = toward - middle;
    if (way.length() == 0)
        return;
    way = way / way.length();
    const Vector2 across{-way.y, way.x};
    const Vector2 tip = middle + way * ((side / 2 - 12) / std::max(std::abs(way.x), std::abs(way.y)));
    const Painter::Points arrow{tip, tip - way * 14 + across * 8, tip - way * 14 - across * 8};
    p.polygon(arrow, color);
    p.lines(arrow, BLACK, 1.5, true);
}
