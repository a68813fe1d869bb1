#include "game/app/previews/town_preview.h"

#include "base/calendar.h"
#include "base/letters.h"
#include "base/text.h"
#include "files/file.h"
#include "game/app/previews/picture_series.h"
#include "game/app/previews/stage.h"
#include "game/core/environment/day_cycle.h"
#include "game/core/environment/weather_view.h"
#include "game/core/game_world.h"
#include "game/core/graphics_settings.h"
#include "game/looks/effects/snow_tracks.h"
#include "game/looks/figures/ghost_figures.h"
#include "game/maps/houses/template_house.h"
#include "game/people/ai/street_cat.h"
#include "game/people/npc/quest_manager.h"
#include "game/people/npc/quest_server.h"
#include "game/play/combat/ctf_manager.h"
#include "game/play/player/player_character.h"
#include "math/scalar.h"
#include "net/spawn_root.h"
#include "render/camera.h"
#include "render/render_settings.h"
#include "scene/task.h"
#include "scene/tree.h"
#include "system/command_line.h"
#include "system/display.h"
#include "system/main_loop.h"

#include <cstdio>
#include <utility>

namespace {

struct Place {
    const char* name;
    Vector3 eye, at;
    double hour = 12;
};

// In alphabetical order.
constexpr Place PLACES[] = {
    {"church", {78, 1.75f, 40}, {105, 5, 48}, 11},
    {"estate", {14, 1.75f, 20.5f}, {-40, 2.2f, 17}, 15},
    {"garages", {-64, 1.75f, -119}, {-110, 4, -100}, 12},
    {"garden", {-186, 1.75f, 112}, {-196, 2.4f, 92}, 16},
    {"lake", {-147, 2.2f, -1402}, {-60, 1, -1405}, 18},
    {"market", {-322, 1.75f, -668}, {-285, 5, -712}, 11},
    {"menu", {12, 60, 146}, {12, 0, 86}, 12},
    {"old_town", {-366, 1.75f, -668}, {-330, 3, -645}, 10},
    {"school", {224, 1.75f, -4}, {250, 4, -62}, 10},
    {"station", {-700, 1.75f, -985}, {-735, 3, -1008}, 18},
    {"street", {-124, 1.75f, 60}, {-131, 2, -4}, 17},
};

bool read_vector(const std::string& text, Vector3& out)
{
    return std::sscanf(text.c_str(), "%f,%f,%f", &out.x, &out.y, &out.z) == 3;
}

class TownPreview : public GameWorld {
    bool starts_session() const override { return false; }

    void enter_world() override
    {
        GameWorld::enter_world();
        const CommandLine& line = tree().keep<CommandLine>();
        if (line.has("grass"))
            tree().keep<GraphicsSettings>().detailed_vegetation = true;
        _camera = &add<Camera>();
        _camera->make_current();
        const Place place = _look(line);
        if (line.has("rooms"))
            call_at_frame_end([this] { _list_rooms(); });
        if (!line.text("views").empty())
            _walk_through(line.text("views"));
        Stage::open(*this, place.eye, place.at);
        if (line.has("self"))
            call_at_frame_end([this, place, look = line.text("look")] {
                players.spawn(
                    {{"t", "player"}, {"id", 1}, {"name", "Ich"}, {"team", 0}, {"p", place.eye.flat()}, {"lk", look}});
                PlayerCharacter& player = *find_player(1);
                const Vector3 way = place.at - place.eye;
                player.turn(yaw_of(way) - player.rotation.y, pitch_of(way) - player.head.rotation.x);
            });
        if (line.has("cat")) { // crosses the view from the left
            const Vector3 ahead = normalized((place.at - place.eye).flat()), aside = cross(ahead, UP) * 6;
            const Vector3 crossing = place.eye.flat() + ahead * static_cast<float>(line.number("cat", 4)) + UP * 0.2f;
            call_at_frame_end([this, crossing, aside] {
                spawn(animals, StreetCat::spawn_record(crossing - aside * 0.4f, crossing + aside, false));
            });
        }
        if (!line.has("deserted")) {
            call_at_frame_end([this] { part<QuestManager>()->server.start(); });
            tree().keep<Display>().rounds_before_shot = 5; // until everybody has come, dressed and sat down
        }
        if (line.has("tracks"))
            call_after(0.1, [this, place] { _leave_tracks(place); });
        if (line.has("held"))
            call_at_frame_end([this] {
                part<CtfManager>()->server_start();
                for (int team = 0; CtfPoint & point : all(CTF_POINTS))
                    point.state.owner = team++ % Teams::COUNT;
            });
    }

    Place _look(const CommandLine& line)
    {
        Place place = PLACES[5];
        for (const Place& row : PLACES)
            if (line.text("place") == row.name)
                place = row;
        read_vector(line.text("eye"), place.eye);
        read_vector(line.text("at"), place.at);
        _camera->position = place.eye;
        _camera->look_at(place.at);
        _camera->field_of_view = static_cast<float>(line.number("view", 65));
        if (DayCycle* day = part<DayCycle>()) {
            day->set_season(line.number("season", 100)); // as every realm does, unless its clock stands
            if (Date date; std::sscanf(line.text("date").c_str(), "%d-%d-%d", &date.year, &date.month, &date.day) == 3)
                day->start_on(double(day_number(date)) * 86400);
            day->freeze_at(line.number("hour", place.hour) * 3600);
        }
        if (Weather* weather = part<Weather>(); weather && weather->view())
            weather->view()->show_at_once(line);
        return place;
    }

    // Each room of the houses that one can enter, from two corners, as lines for _walk_through.
    void _list_rooms()
    {
        std::string views;
        for (Node& child : children())
            if (const auto* house = dynamic_cast<const TemplateHouse*>(&child))
                for (const Record& floor : house->data.array("floors").records())
                    for (int number = 0; const Record& room : floor.array("rooms").records()) {
                        const Array &e = room.array("e"), &n = room.array("n");
                        const double level = floor.number("level");
                        auto corner = [&](bool is_far, double in, double height) {
                            const double e0 = e[is_far].number(), e1 = e[!is_far].number();
                            const double n0 = n[is_far].number(), n1 = n[!is_far].number();
                            const Vector3 at = house->at(mix(e0, e1, in), mix(n0, n1, in), level + height);
                            return format("%.2f,%.2f,%.2f", at.x, at.y, at.z);
                        };
                        ++number;
                        for (bool is_far : {false, true})
                            views
                                += format("%s_%s_%d%s --eye=%s --at=%s --view=85\n", house->name(), floor.text("name"),
                                    number, is_far ? "b" : "a", corner(is_far, 0.08, 1.9), corner(is_far, 0.7, 0.8));
                    }
        write_file(tree().keep<CommandLine>().text("rooms"), views);
        MainLoop::quit(tree());
    }

    // A line a picture: its name, then switches as for a single one.
    Task<> _walk_through(std::string file)
    {
        std::string text;
        if (!read_file(file, text))
            warn("%s fehlt.", file);
        RenderSettings& picture = tree().keep<RenderSettings>();
        picture.has_whole_programs = true; // else those for the new weather would come one after the other
        const RenderSettings usual = picture;
        for (const std::string& row : split_list(text, '\n')) {
            CommandLine line;
            line.game = split_list(row, ' ');
            if (line.game.empty() || line.game[0].empty())
                continue;
            _look(line);
            picture.farthest = 1; // plants grow while next to nothing is drawn
            picture.scale = 0.1f;
            co_await after_frames(45);
            picture = usual;
            co_await after_frames(3);
            PictureSeries::save(*this, line.game[0]);
            co_await after_frames(1);
        }
        MainLoop::quit(tree());
    }

    Camera* _camera = nullptr;

    // In snow: a person, an enemy and a cat have gone ahead, and a grenade went off between them.
    void _leave_tracks(const Place& place)
    {
        SnowTracks& tracks = *part<SnowTracks>();
        const Vector3 ahead = normalized((place.at - place.eye).flat()), aside = cross(ahead, UP);
        for (SnowTracks::Gait gait : {SnowTracks::PERSON, SnowTracks::ENEMY, SnowTracks::CAT}) {
            Node3D& walker = add<Node3D>();
            for (int i = 0; i < 40; ++i) {
                walker.position = place.eye.flat() + ahead * (0.3f * static_cast<float>(i))
                    + aside * (1.2f * static_cast<float>(gait) - 1.2f);
                tracks.follow(walker, gait, gait == SnowTracks::ENEMY ? 1.5f : 1);
            }
        }
        SnowTracks::grenade(*this, place.eye.flat() + ahead * 5 + aside * 3);
        for (int i = 0; i < 5; ++i)
            SnowTracks::shot(*this, place.eye, place.eye.flat() + ahead * 2 + aside * (0.1f * static_cast<float>(i)));
    }
};

} // namespace

Owned<Node> build_town_preview() { return make<TownPreview>(); }
