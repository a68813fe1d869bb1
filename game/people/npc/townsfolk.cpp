#include "game/people/npc/townsfolk.h"

#include "base/hash.h"
#include "base/letters.h"
#include "base/text.h"
#include "files/content.h"
#include "files/json.h"
#include "game/core/environment/darkness.h"
#include "game/core/environment/day_cycle.h"
#include "game/core/environment/weather_view.h"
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

static constexpr int LOOKS = 60; // frames until all places were looked at
// Metres. Who comes is not to be noticed: near by only behind somebody's back, in view only far away.
static constexpr float COMES_FROM = 3.5f, COMES_TO = 38, HIDDEN_FROM = 52, NOTICED_TO = 55, SEEN_TO = 68,
                       GOES_FROM = 80;
static constexpr int UNSEEN = 3; // looks: who is only behind a tree is seen again at once
static constexpr float APART = 9;
static constexpr float FROM_FIGHTS = 14, FROM_CAMPS = 30, FROM_OTHERS = 5;

// When somebody is there. AT_ONCE: what they sit on is taken in, too. INSIDE: within the thing's own body.
enum { BY_DAY = 1, BY_NIGHT = 2, DRY = 4, WET = 8, SNOW = 16, AT_ONCE = 32, INSIDE = 64 };
static constexpr std::string_view WHEN[] = {"tag", "nacht", "trocken", "nass", "schnee", "sofort", "darin"};

// Beside what somebody is to be found, and how: a row of data/alltag.json.
struct Townsfolk::Habit {
    std::string thing, name;
    Vector2 aside;  // metres of its middle to the right and back, as it looks itself
    float turn = 0; // degrees clockwise from where it looks
    std::string pose, moves;
    float seat = 0, often = 1;
    int when = 0;

    Habit(std::string beside, const Record& row)
        : thing(std::move(beside))
        , name(row.text("alltag"))
        , aside{float(row.array("ort")[0].number()), float(row.array("ort")[1].number())}
        , turn(float(row.number("blick")))
        , pose(row.text("haltung", row.has("sitz") ? "sitzt_frei" : "steht"))
        , moves(row.text("bewegung", "steht"))
        , seat(float(row.number("sitz")))
        , often(float(row.number("oft", 1)))
    {
        for (const std::string& word : split(row.text("wann"), ' '))
            for (std::size_t i = 0; i < std::size(WHEN); ++i)
                when |= (word == WHEN[i]) << i;
    }
    bool is_beside(const Habit& other) const { return thing == other.thing && when == other.when; }
    bool never_meets(const Habit& other) const
    {
        const int both = when | other.when;
        return (both & (BY_DAY | BY_NIGHT)) == (BY_DAY | BY_NIGHT) || ((both & DRY) && (both & (WET | SNOW)));
    }
};

const std::vector<Townsfolk::Habit>& Townsfolk::_habits()
{
    static const std::vector<Habit> ALL = [] {
        std::vector<Habit> all;
        for (const auto& [thing, rows] : read_json(content_path("data/alltag.json")))
            for (const Value& row : rows.array())
                all.emplace_back(thing, row.record());
        return all;
    }();
    return ALL;
}

bool Townsfolk::knows(std::string_view habit)
{
    return std::ranges::find(_habits(), habit, &Habit::name) != _habits().end();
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
        const Habit* habit; // the first one there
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
        for (const Habit& habit : _habits())
            if (habit.thing == (model.empty() ? type : model)
                && (&habit == &_habits().front() || !habit.is_beside((&habit)[-1])))
                found.push_back(
                    {&object, &habit, number_of(point_of(object), habit.when) / 4294967296.0 / habit.often});
    }
    for (int team = 0; team < Teams::COUNT; ++team) {
        const Vector3 camp = team_spawn(_world, team);
        kept.push_back({{camp.x, camp.z}, FROM_CAMPS});
    }
    for (const QuestNpc& npc : _world.all(QUEST_NPCS))
        kept.push_back({{npc.position.x, npc.position.z}, FROM_OTHERS});
    std::ranges::stable_sort(found, {}, &Found::rank);
    struct Taken {
        Vector2 middle;
        const Habit* habit;
    };
    ThingsBySquare<Taken> taken(APART);
    for (const Found& row : found) {
        const Vector2 middle = point_of(*row.thing);
        const float apart = row.habit->often >= 9 ? 3 // cafes are full
            : row.habit->name == "feld"           ? 25
                                                  : APART;
        const auto is_close = [&](const Taken& other) {
            return (other.middle - middle).length() < apart && !other.habit->never_meets(*row.habit);
        };
        const auto keeps = [&](const Kept& other) { return (other.middle - middle).length() < other.radius; };
        if (std::ranges::any_of(taken.near(middle, apart), is_close) || std::ranges::any_of(kept, keeps))
            continue;
        taken.add(middle, {middle, row.habit});
        const float yaw = yaw_of(*row.thing), side = std::cos(yaw), ahead = std::sin(yaw);
        const bool is_alone = number_of(middle, 2) % 3 == 0;
        for (const Habit* habit = row.habit; habit <= &_habits().back() && habit->is_beside(*row.habit); ++habit) {
            const Vector3 place = lifted(middle, 0)
                + Vector3{
                    habit->aside.x * side + habit->aside.y * ahead, 0, habit->aside.y * side - habit->aside.x * ahead};
            const double turn = habit->moves == "steht" ? habit->turn : number_of(middle, 3) % 360;
            _spots.push_back({*habit, place, static_cast<float>(wrapped_angle(yaw - radians(turn)))});
            if (is_alone)
                break;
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
        if (!player.ghost) {
            add(player.peer_id, player.eye(), direction_of(player.rotation.y));
            if (player.motion.drone_deployed)
                add(-player.peer_id, player.motion.drone_position, {}); // looks about
        }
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

Townsfolk::View Townsfolk::_view_of(const Spot& spot) const
{
    View view = HIDDEN;
    const Vector3 head = spot.place + UP * 1.5f;
    for (const Eye& eye : _looking) {
        const Vector3 way = head - eye.place, aside = normalized(cross(way, UP));
        const auto shows = [&](Vector3 point) { return !physics(*this).ray(eye.place, point, WORLD); };
        if (way.length() < GOES_FROM && dot(way, eye.ahead) >= 0 && (view == HIDDEN || !eye.is_new)
            && (shows(head) || shows(head + aside - UP * 0.7f) || shows(head - aside - UP * 0.7f))) {
            view = IN_VIEW;
            if (!eye.is_new && way.length() < NOTICED_TO)
                return NOTICED;
        }
    }
    return view;
}

bool Townsfolk::_likes(const Person& person, const Spot& spot)
{
    return std::ranges::find(person.habits, spot.habit.name) != person.habits.end();
}

// Whoever is free and likes the place best.
Townsfolk::Person* Townsfolk::_somebody_for(const Spot& spot)
{
    Person* best = nullptr;
    std::uint32_t most = 0;
    for (Person& person : _people) {
        if (person.body || !_likes(person, spot))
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
    if (habit.seat == 0 && !(habit.when & INSIDE)) {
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

void Townsfolk::_look_at(Spot& spot)
{
    const double distance = _distance(spot);
    const bool is_time = (spot.habit.when & ~_now) == 0;
    const auto could_come = [&](const Person& person) { return !person.body && _likes(person, spot); };
    if (spot.who ? is_time && distance < COMES_TO
                 : !is_time || distance < COMES_FROM || distance > SEEN_TO || spot.is_spoilt
                || std::ranges::none_of(_people, could_come)) // rays cost more
        return;
    const View view = _view_of(spot);
    spot.unseen = view == HIDDEN ? spot.unseen + 1 : 0;
    const bool is_hidden = spot.unseen >= UNSEEN || (view == HIDDEN && std::ranges::any_of(_looking, &Eye::is_new));
    if (spot.who) {
        const bool is_over = !is_time || distance > (is_hidden ? HIDDEN_FROM : GOES_FROM);
        if (is_over && (is_hidden || view == IN_VIEW || (spot.habit.when & AT_ONCE)))
            spot.who->remove();
    } else if (is_hidden ? distance < COMES_TO : view == IN_VIEW) {
        if (Person* person = _somebody_for(spot))
            _send(*person, spot);
    }
}

void Townsfolk::frame(double)
{
    const DayCycle* day = _world.part<DayCycle>();
    const Weather* weather = _world.part<Weather>();
    const Weather::State sky = !weather ? Weather::State{}
        : weather->view()               ? weather->view()->now()
                                        : weather->state();
    _now = (day && day->darkness_by_clock() > Darkness::DUSK ? BY_NIGHT : BY_DAY)
        | (std::max(sky.wet, sky.cover) < 0.1f ? DRY : WET) | (sky.cover > 0.6f ? SNOW : 0) | AT_ONCE | INSIDE;
    _looking = _eyes();
    if (std::ranges::any_of(_looking, &Eye::is_new)) { // the nearest places first: there may be too few people
        std::vector<std::pair<double, Spot*>> near;
        for (Spot& spot : _spots) {
            if (spot.who && _distance(spot) > GOES_FROM)
                spot.who->remove();
            for (const Eye& eye : _looking)
                if (const double distance = eye.place.flat_distance(spot.place); eye.is_new && distance < SEEN_TO)
                    near.emplace_back(distance, &spot);
        }
        std::ranges::sort(near);
        for (const auto& [distance, spot] : near)
            _look_at(*spot);
        return;
    }
    for (std::size_t i = 0; i < _spots.size() / LOOKS; ++i)
        _look_at(_spots[_next++ % _spots.size()]);
}
