#include "game/people/npc/townsfolk.h"

#include "base/hash.h"
#include "base/letters.h"
#include "base/text.h"
#include "game/core/environment/darkness.h"
#include "game/core/environment/day_cycle.h"
#include "game/core/environment/weather.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/core/map_object.h"
#include "game/core/map_object_list.h"
#include "game/core/teams.h"
#include "game/people/npc/quest_npc.h"
#include "game/play/player/player_character.h"
#include "math/placing.h"
#include "math/scalar.h"
#include "math/squares.h"
#include "net/spawn_root.h"
#include "physics/physics_world.h"
#include "render/camera.h"

#include <algorithm>
#include <cmath>

static constexpr double LOOK = 0.5;                               // seconds
static constexpr float COMES_TO = 65, GOES_FROM = 95, APART = 14; // metres
static constexpr float FROM_FIGHTS = 14, FROM_CAMPS = 30, FROM_OTHERS = 8;

enum { BY_DAY = 1, DRY = 2, AT_ONCE = 4 }; // AT_ONCE: what they sit on is taken in, too

// Beside what somebody is to be found, and how.
struct Townsfolk::Habit {
    const char* name;
    const char* thing; // a map object's model or type
    float aside, back; // of its middle, as it looks itself
    float turn;        // degrees clockwise from where it looks
    const char* pose = "steht";
    float seat = 0;
    int when = 0;
    float often = 1;
    const char* moves = "steht";
};

const Townsfolk::Habit Townsfolk::HABITS[] = {
    {"sitzt", "Stadt/cafetisch.glb", 0.51f, 0.51f, -45, "sitzt_frei", 0.45f, BY_DAY | DRY, 9},
    {"sitzt", "Stadt/cafetisch.glb", -0.51f, -0.51f, 135, "sitzt_frei", 0.45f, BY_DAY | DRY, 9},
    {"sitzt", "Stadt/gartentisch.glb", -0.35f, 0.72f, 0, "sitzt_frei", 0.45f, BY_DAY | DRY, 3},
    {"sitzt", "Stadt/gartentisch.glb", 0.1f, -0.74f, 184, "sitzt_frei", 0.45f, BY_DAY | DRY, 3},
    {"sitzt", "Stadt/parkbank.glb", -0.42f, 0.03f, 0, "sitzt_frei", 0.48f, DRY, 2},
    {"sitzt", "Stadt/parkbank.glb", 0.42f, 0.03f, 0, "sitzt_frei", 0.48f, DRY, 2},
    {"sitzt", "Stadt/gartenbank.glb", 0.3f, 0, 0, "sitzt_frei", 0.46f, BY_DAY | DRY, 2},
    {"sitzt", "Stadt/baumbank.glb", 0, -0.78f, 0, "sitzt_frei", 0.46f, DRY, 2},
    {"sitzt", "Gras/Liegestuhl.glb", -0.75f, 0.02f, -9, "sitzt_frei", 0.4f, BY_DAY | DRY | AT_ONCE, 3},
    {"sitzt", "bench", 0.5f, 0, 0, "sitzt_frei", 0.49f, DRY, 4},
    {"beet", "Stadt/gemuesebeet.glb", 0.6f, -1.05f, 180, "kauert", 0, BY_DAY, 2},
    {"beet", "Stadt/bohnenbeet.glb", 0, -1.0f, 180, "steht", 0, BY_DAY, 2},
    {"grillt", "Stadt/grill.glb", 0, -0.75f, 180, "steht", 0, BY_DAY | DRY, 4},
    {"waesche", "Stadt/waeschespinne.glb", 0.4f, -1.75f, 180, "steht", 0, BY_DAY | DRY, 3},
    {"auto", "car", 1.3f, -0.6f, -90, "steht", 0, 0, 1},
    {"steht", "bin", 0, -0.8f, 0, "steht", 0, 0, 0.6f},
    {"steht", "garden_gate", 0.9f, 0.9f, 0, "steht", 0, 0, 2},
    {"steht", "Stadt/briefkasten.glb", 0, -0.9f, 180, "steht", 0, 0, 4},
    {"steht", "Stadt/litfasssaeule.glb", 0, -1.7f, 180, "steht", 0, 0, 4},
    {"wartet", "bus_shelter", 0.6f, 0, 0, "steht", 0, 0, 9},
    {"geht", "street_lamp", 0.8f, 0.8f, 0, "steht", 0, 0, 2, "schlendert"},
    {"spielt", "Stadt/sandkiste.glb", -0.3f, 0.25f, 20, "kauert", 0, BY_DAY | DRY, 3},
    {"spielt", "Stadt/schaukel.glb", -0.65f, 0.12f, 0, "sitzt_frei", 0.465f, BY_DAY | DRY, 4},
};

bool Townsfolk::knows(std::string_view habit)
{
    return std::ranges::any_of(HABITS, [&](const Habit& row) { return habit == row.name; });
}

Townsfolk::Townsfolk(GameWorld& world, std::vector<Person> people)
    : Node("Leute")
    , _world(world)
    , _people(std::move(people))
{
    _find_spots();
}

// --- Places -------------------------------------------------------------------------------------

static std::uint32_t number_of(Vector2 place, int salt)
{
    return text_hash(format("%d %d %d", int(std::floor(place.x * 10)), int(std::floor(place.y * 10)), salt));
}

void Townsfolk::_find_spots()
{
    struct Found {
        const Record* thing;
        double rank;
    };
    struct Kept { // for others
        Vector2 middle;
        double radius;
    };
    std::vector<Found> found;
    std::vector<Kept> kept;
    for (const Record& object : map_objects(_world)) {
        const std::string type = object.text("type"), model = object.text("model");
        if (is_one_of(type, {"ctf", "glitter", "bunker_eingang"}))
            kept.push_back({point_of(object), FROM_FIGHTS});
        for (const Habit& habit : HABITS)
            if (habit.thing == (model.empty() ? type : model)) {
                found.push_back({&object, number_of(point_of(object), 1) / 4294967296.0 / habit.often});
                break;
            }
    }
    for (int team = 0; team < Teams::COUNT; ++team) {
        const Vector3 camp = team_spawn(_world, team);
        kept.push_back({{camp.x, camp.z}, FROM_CAMPS});
    }
    for (const QuestNpc& npc : _world.all(QUEST_NPCS))
        kept.push_back({{npc.position.x, npc.position.z}, FROM_OTHERS});
    std::ranges::stable_sort(found, {}, &Found::rank);
    ThingsBySquare<Vector2> taken(APART);
    for (const Found& row : found) {
        const Record& object = *row.thing;
        const Vector2 middle = point_of(object);
        if (std::ranges::any_of(taken.near(middle, APART), [&](Vector2 o) { return (o - middle).length() < APART; })
            || std::ranges::any_of(kept, [&](const Kept& k) { return (k.middle - middle).length() < k.radius; }))
            continue;
        taken.add(middle, middle);
        const std::string model = object.text("model");
        const float yaw = yaw_of(object), side = std::cos(yaw), ahead = std::sin(yaw);
        int others = 0;
        for (const Habit& habit : HABITS) {
            if (habit.thing != (model.empty() ? object.text("type") : model))
                continue;
            if (others++ > 0 && number_of(middle, 2) % 3 == 0)
                break; // alone at the table
            const Vector3 place = lifted(middle, 0)
                + Vector3{habit.aside * side + habit.back * ahead, 0, habit.back * side - habit.aside * ahead};
            _spots.push_back({habit, place, static_cast<float>(wrapped_angle(yaw - radians(habit.turn)))});
        }
    }
}

// --- Who comes and goes -------------------------------------------------------------------------

std::vector<Townsfolk::Eye> Townsfolk::_eyes()
{
    constexpr float JUMP = 40; // who got there faster than one runs has just arrived
    std::vector<Eye> eyes;
    std::map<int, Vector3> seen_from;
    const auto add = [&](int id, Vector3 place, Vector3 ahead) {
        const auto before = _seen_from.find(id);
        eyes.push_back({place, ahead, before == _seen_from.end() || before->second.distance(place) > JUMP});
        seen_from.emplace(id, place);
    };
    for (const PlayerCharacter& player : all(ALL_PLAYERS))
        if (!player.ghost)
            add(player.peer_id, player.eye(), direction_of(player.rotation.y));
    if (eyes.empty() && has_display()) // somebody looks at the town without being in it
        if (const Camera* camera = current_camera(tree()))
            add(0, camera->world_position(), -camera->world().axis(2));
    _seen_from = std::move(seen_from);
    return eyes;
}

double Townsfolk::_distance(const Spot& spot) const
{
    double nearest = 1e9;
    for (const Eye& eye : _looking)
        nearest = std::min<double>(nearest, eye.place.flat_distance(spot.place));
    return nearest;
}

bool Townsfolk::_is_seen(const Spot& spot) const
{
    return std::ranges::any_of(_looking, [&](const Eye& eye) {
        const Vector3 head = spot.place + UP * 1.5f, way = head - eye.place;
        return !eye.is_new && way.length() < GOES_FROM && dot(way, eye.ahead) > 0
            && !physics(*this).ray(eye.place, head, WORLD);
    });
}

bool Townsfolk::_is_time_for(const Habit& habit) const
{
    return !((habit.when & BY_DAY) && _is_dark) && !((habit.when & DRY) && !_is_fair);
}

// Whoever is free and likes the place best.
Townsfolk::Person* Townsfolk::_somebody_for(const Spot& spot)
{
    Person* best = nullptr;
    std::uint32_t most = 0;
    for (Person& person : _people) {
        if (person.body || std::ranges::find(person.habits, spot.habit.name) == person.habits.end()
            || (person.is_child && _is_dark))
            continue;
        const std::uint32_t liking = number_of({spot.place.x, spot.place.z}, int(text_hash(person.id) & 0xffffff));
        if (!best || liking > most) {
            best = &person;
            most = liking;
        }
    }
    return best;
}

void Townsfolk::_send(Person& person, Spot& spot)
{
    const Habit& habit = spot.habit;
    Vector3 place = spot.place;
    place.y = _world.ground.height_at(place.x, place.z) + GROUND_Y; // as the thing's own
    if (habit.seat == 0) {
        place = floor_at(_world, place, place.y) - UP * GROUND_LIFT;
        if (is_enclosed_area(_world, place) || physics(*this).touches({place + UP * 0.35f, 0.35f, 1.4f}, WORLD)) {
            spot.is_spoilt = true;
            return;
        }
    }
    Record sections = person.sections.deep_copy();
    Record wishes = sections.make_record("npc");
    for (const char* key : {"blick", "augen", "blinzeln"})
        wishes.set(key, true);
    wishes.set("plakette", false); // only people with quests are looked for
    wishes.set("symbol", "nie");
    wishes.set("reichweite", 2.5);
    wishes.set("haltung", habit.pose);
    wishes.set("sitz_hoehe", habit.seat);
    wishes.set("bewegung", habit.moves);
    wishes.set("radius", 5);
    spot.who = _world.spawn<QuestNpc>(_world.npcs, QuestNpc::spawn_record(person.id, sections, place, spot.yaw));
    person.body = spot.who;
}

void Townsfolk::frame(double seconds)
{
    _looking = _eyes();
    const bool is_arrival = std::ranges::any_of(_looking, &Eye::is_new);
    if ((_left -= seconds) > 0 && !is_arrival)
        return;
    _left = LOOK;
    if (const DayCycle* day = _world.part<DayCycle>())
        _is_dark = day->darkness_by_clock() > Darkness::DUSK;
    if (const Weather* weather = _world.part<Weather>())
        _is_fair = std::max(weather->state().wet, weather->state().cover) < 0.1f;

    std::vector<std::pair<double, Spot*>> empty;
    for (Spot& spot : _spots) {
        const double distance = _distance(spot);
        const bool is_time = _is_time_for(spot.habit);
        if (spot.who) {
            if ((distance > GOES_FROM || !is_time) && ((spot.habit.when & AT_ONCE) || !_is_seen(spot)))
                spot.who->remove();
        } else if (distance < COMES_TO && is_time && !spot.is_spoilt) {
            empty.emplace_back(distance, &spot);
        }
    }
    std::ranges::sort(empty);
    for (const auto& [distance, spot] : empty)
        if (!_is_seen(*spot))
            if (Person* person = _somebody_for(*spot))
                _send(*person, *spot);
}
