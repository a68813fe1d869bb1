#include "game/screen/windows/world_map.h"

#include "game/play/chat/map_marks.h"
#include "game/play/player/player_character.h"
#include "gui/image.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

static constexpr double MARGIN = 48;
static constexpr double LIFT = 36; // so that its lower edge ends where the action bar begins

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
    return rect().size() / 2 - Vector2{0, LIFT} + (point - tree().keep<MapPicture>().area.centre()) * _scale();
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

namespace {

// Each beside its mark, where nothing else stands. In a crowd it moves away, and a line leads to it.
class MarkNames {
public:
    void keep_free(const Rect& place) { _taken.push_back(place); }
    void add(Vector2 at, const std::string& text, const TextStyle& style)
    {
        const double width = Painter::text_width(text, style), high = style.size;
        std::vector<Rect> places;
        const auto offer = [&](double x, double y) { places.push_back({at.x + x, at.y + y, width, high}); };
        offer(10, 5 - high);
        offer(-10 - width, 5 - high);
        offer(-width / 2, 4);
        offer(-width / 2, -26 - high);
        const std::size_t beside = places.size();
        for (int half = -20; half <= 20; ++half)
            for (const double x : {14.0, -width / 2, -14 - width})
                offer(x, half * high / 2);
        std::ranges::stable_sort(places.begin() + long(beside), places.end(), {},
            [&](const Rect& place) { return (_end(place, at) - at).length(); });
        const auto found = std::ranges::find_if(places, [&](const Rect& place) { return _is_free(place); });
        const Rect place = found == places.end() ? places.front() : *found;
        _taken.push_back(place);
        _names.push_back({at, place, text, style, found - places.begin() >= long(beside) && found != places.end()});
    }
    void draw(Painter& p) const
    {
        for (const Name& name : _names)
            if (name.has_line)
                p.line(name.at, _end(name.place, name.at), name.style.color, 1.5);
        for (const Name& name : _names)
            p.text({name.place.x, name.place.bottom()}, name.text, name.style);
    }

private:
    struct Name {
        Vector2 at;
        Rect place;
        std::string text;
        TextStyle style;
        bool has_line;
    };
    static Vector2 _end(const Rect& place, Vector2 at) // the nearest to the mark
    {
        return {std::clamp(at.x, place.x, place.right()), std::clamp(at.y, place.y, place.bottom())};
    }
    bool _is_free(const Rect& place) const
    {
        return std::ranges::none_of(_taken, [&](const Rect& other) {
            const Rect both = place.common(other);
            return both.width > 0 && both.height > 0;
        });
    }

    std::vector<Rect> _taken;
    std::vector<Name> _names;
};

} // namespace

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

    const MarkSizes sizes{
        .person = 7, .enemy = 4, .drone = 8, .interceptor = 5, .ring = 8.6, .line = 3, .edge = 1.5, .flag = 24};
    const TextStyle plain{.size = 15, .outline = 4}, target{.size = 17, .color = QUEST_COLOR, .outline = 5};
    std::vector<MapMark> marks = team_marks(*player, false);
    for (const MapMark& mark : tree().keep<MapMarks>().collect(*player))
        marks.push_back(mark);
    std::erase_if(marks, [](const MapMark& mark) { return mark.is_local; });
    MarkNames names;
    for (const MapMark& mark : marks) {
        const Vector2 at = _on_screen({mark.place.x, mark.place.z});
        if (leads(mark))
            draw_diamond(p, at, 9, 2);
        else
            draw_mark(p, at, mark, sizes);
        if (leads(mark))
            names.keep_free(Rect{at.x, at.y, 0, 0}.grown(9));
        else if (mark.kind == MapMark::FLAG)
            names.keep_free({at.x, at.y - sizes.flag, sizes.flag * 0.75, sizes.flag * 0.56}); // its cloth
    }
    const Vector2 own = _on_screen({player->position.x, player->position.z});
    names.keep_free(Rect{own.x, own.y, 0, 0}.grown(12));
    for (const bool is_first : {true, false}) // who shows the way has the best place
        for (const MapMark& mark : marks)
            if (leads(mark) == is_first && !mark.name.empty())
                names.add(_on_screen({mark.place.x, mark.place.z}), mark.name, is_first ? target : plain);
    names.draw(p);
    draw_heading(p, own, {-std::sin(player->rotation.y), -std::cos(player->rotation.y)}, 14);
    const TextStyle hint{.size = 16, .outline = 4};
    if (rect().width >= 1800)
        p.text({MARGIN, rect().height - 18}, "Karte  -  neben die Karte tippen, M oder ESC: schließen", hint);
    else { // there the action bar stands; beside the map there is little room
        double y = 210;
        for (const char* line : {"Karte  -  neben die", "Karte tippen, M oder", "ESC: schließen"})
            p.text({MARGIN / 2, y += 20}, line, hint);
    }
}
