#include "game/people/npc/townsfolk.h"

#include "base/hash.h"
#include "base/letters.h"
#include "base/text.h"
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
                       GOES_FROM = 90;
static constexpr int UNSEEN = 3; // looks: who is only behind a tree is seen again at once
static constexpr float APART = 9;
static constexpr float FROM_FIGHTS = 14, FROM_CAMPS = 30, FROM_OTHERS = 5;

// When somebody is there. AT_ONCE: what they sit on is taken in, too. BEHIND_IT: within the thing's own body.
enum { BY_DAY = 1, BY_NIGHT = 2, DRY = 4, WET = 8, SNOW = 16, AT_ONCE = 32, BEHIND_IT = 64 };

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

    bool is_beside(const Habit& other) const { return thing == std::string_view(other.thing) && when == other.when; }
    bool never_meets(const Habit& other) const
    {
        const int both = when | other.when;
        return (both & (BY_DAY | BY_NIGHT)) == (BY_DAY | BY_NIGHT) || ((both & DRY) && (both & (WET | SNOW)));
    }
};

const Townsfolk::Habit Townsfolk::HABITS[] = {
    {"sitzt", "Stadt/cafetisch.glb", 0.51f, 0.51f, -45, "sitzt_frei", 0.45f, BY_DAY | DRY, 9},
    {"sitzt", "Stadt/cafetisch.glb", -0.51f, -0.51f, 135, "sitzt_frei", 0.45f, BY_DAY | DRY, 9},
    {"sitzt", "Stadt/gartentisch.glb", -0.35f, 0.72f, 0, "sitzt_frei", 0.45f, BY_DAY | DRY, 6},
    {"sitzt", "Stadt/gartentisch.glb", 0.1f, -0.74f, 184, "sitzt_frei", 0.45f, BY_DAY | DRY, 6},
    {"garten", "Stadt/gartentisch.glb", 1.5f, -0.2f, -60, "steht", 0, BY_DAY | WET, 4},
    {"sitzt", "Stadt/kaffeetafel.glb", -0.42f, -0.8f, 180, "sitzt_frei", 0.45f, BY_DAY | DRY, 8},
    {"sitzt", "Stadt/kaffeetafel.glb", -0.45f, 0.82f, -6, "sitzt_frei", 0.45f, BY_DAY | DRY, 8},
    {"sitzt", "Stadt/kaffeetafel.glb", 0.42f, -0.8f, 188, "sitzt_frei", 0.45f, BY_DAY | DRY, 8},
    {"garten", "Stadt/kaffeetafel.glb", 1.5f, -1.5f, -45, "steht", 0, BY_DAY | WET, 5},
    {"sitzt", "Stadt/hollywoodschaukel.glb", -0.4f, -0.04f, 0, "sitzt_frei", 0.51f, BY_DAY | DRY, 8},
    {"sitzt", "Stadt/hollywoodschaukel.glb", 0.4f, -0.04f, 0, "sitzt_frei", 0.51f, BY_DAY | DRY, 8},
    {"sitzt", "Stadt/parkbank.glb", -0.42f, 0.03f, 0, "sitzt_frei", 0.48f, DRY, 2},
    {"sitzt", "Stadt/parkbank.glb", 0.42f, 0.03f, 0, "sitzt_frei", 0.48f, DRY, 2},
    {"steht", "Stadt/parkbank.glb", 1.5f, -0.3f, -30, "steht", 0, WET, 2},
    {"sitzt", "Stadt/gartenbank.glb", 0.3f, 0, 0, "sitzt_frei", 0.46f, BY_DAY | DRY, 2},
    {"katze", "Stadt/gartenbank.glb", -0.9f, -0.7f, 25, "kauert", 0, BY_DAY | DRY},
    {"sitzt", "Stadt/baumbank.glb", 0, -0.78f, 0, "sitzt_frei", 0.46f, DRY, 2},
    {"steht", "Stadt/baumbank.glb", 0.4f, -1.6f, 20, "steht", 0, WET, 2},
    {"sitzt", "Gras/Liegestuhl.glb", -0.75f, 0.02f, -9, "sitzt_frei", 0.4f, BY_DAY | DRY | AT_ONCE, 8},
    {"sitzt", "Stadt/strandkorb.glb", 0.29f, 0.2f, 0, "sitzt_frei", 0.55f, DRY, 4},
    {"sitzt", "Stadt/strandkorb.glb", -0.29f, 0.2f, 0, "sitzt_frei", 0.55f, DRY, 4},
    {"sitzt", "Stadt/sperrmuell.glb", -0.62f, 0.04f, 0, "sitzt_frei", 0.55f, DRY, 4},
    {"sitzt", "bench", 0.5f, 0, 0, "sitzt_frei", 0.49f, DRY, 4},
    {"beet", "Stadt/gemuesebeet.glb", 0.6f, -1.05f, 180, "kauert", 0, BY_DAY | DRY, 2},
    {"beet", "Stadt/bohnenbeet.glb", 0, -1, 180, "steht", 0, BY_DAY, 2},
    {"garten", "Stadt/regentonne.glb", 0.5f, -1.1f, 20, "steht", 0, BY_DAY, 1},
    {"garten", "Stadt/kompost.glb", 0, -1.3f, -30, "steht", 0, BY_DAY, 1},
    {"garten", "Stadt/vogelhaus.glb", 0.2f, -1.1f, 180, "steht", 0, BY_DAY, 2},
    {"garten", "Stadt/schuppen.glb", 1, -2, 30, "steht", 0, BY_DAY, 1},
    {"garten", "Stadt/bienen.glb", 0.3f, -1.6f, 160, "steht", 0, BY_DAY, 3},
    {"garten", "Stadt/gewaechshaus.glb", 0.3f, -2.3f, -20, "steht", 0, BY_DAY, 2},
    {"garten", "Stadt/holzstapel.glb", 0.3f, -1.2f, 150, "steht", 0, BY_DAY, 1},
    {"garten", "Stadt/pool.glb", 0.6f, -2.8f, 165, "steht", 0, BY_DAY, 8},
    {"garten", "Stadt/gartenbahn.glb", 0.2f, -1.5f, 180, "steht", 0, BY_DAY, 5},
    {"garten", "Stadt/huehnerhof.glb", 0.3f, -1.8f, 180, "steht", 0, BY_DAY, 5},
    {"garten", "Stadt/gartenmuehle.glb", 0.4f, -1.8f, 160, "steht", 0, BY_DAY, 1},
    {"garten", "Stadt/gartenleuchtturm.glb", 0.4f, -1.9f, 200, "steht", 0, BY_DAY, 1},
    {"garten", "Stadt/rondell.glb", 0, -2.2f, 180, "steht", 0, BY_DAY, 2},
    {"garten", "Stadt/trittsteine.glb", 0, 0, 10, "steht", 0, BY_DAY, 2},
    {"katze", "Stadt/trittsteine.glb", 0.2f, -1.9f, 170, "kauert", 0, BY_DAY},
    {"garten", "Stadt/solarleuchte.glb", 0.5f, -0.5f, 0, "steht", 0, BY_NIGHT, 1},
    {"garten", "Gras/Zwerge.glb", 0.2f, -1.3f, 180, "steht", 0, BY_DAY, 2},
    {"feld", "Stadt/trecker.glb", 1.7f, 0.3f, -70, "steht", 0, BY_DAY, 4},
    {"feld", "Stadt/fahrspur.glb", 0.5f, 0, 10, "steht", 0, BY_DAY, 1, "schlendert"},
    {"feld", "Stadt/vogelscheuche.glb", 0.5f, -1.5f, 170, "steht", 0, BY_DAY, 4},
    {"feld", "Stadt/wegweiser.glb", 0.4f, -1.7f, 175, "steht", 0, 0, 4},
    {"feld", "Stadt/strohrolle.glb", 1.1f, -0.8f, 30, "steht", 0, BY_DAY, 1},
    {"feld", "Stadt/hochsitz.glb", 0.8f, -2, 160, "steht", 0, BY_DAY, 2},
    {"feld", "Stadt/weidetor.glb", 0.5f, 1.2f, 0, "steht", 0, BY_DAY, 4},
    {"feld", "Stadt/baumstumpf.glb", 0, -0.1f, 0, "sitzt_frei", 0.4f, BY_DAY | DRY, 2},
    {"feld", "zeitreise/tiere/Cow.glb", 0.95f, -0.6f, -70, "steht", 0, BY_DAY, 4},
    {"feld", "zeitreise/tiere/Horse.glb", 0.95f, -0.6f, -70, "steht", 0, BY_DAY, 4},
    {"feld", "zeitreise/tiere/Sheep.glb", 0.9f, -0.4f, -70, "steht", 0, BY_DAY, 4},
    {"grillt", "Stadt/grill.glb", 0, -0.75f, 180, "steht", 0, BY_DAY | DRY, 8},
    {"katze", "Stadt/grill.glb", 1, -0.9f, 130, "kauert", 0, BY_DAY | DRY},
    {"blumen", "Stadt/marktstand_blumen.glb", 0.2f, 0.1f, 0, "steht", 0, BY_DAY | BEHIND_IT, 9},
    {"brot", "Stadt/marktstand_brot.glb", 0.2f, 0.1f, 0, "steht", 0, BY_DAY | BEHIND_IT, 9},
    {"fisch", "Stadt/marktstand_fisch.glb", 0.2f, 0.1f, 0, "steht", 0, BY_DAY | BEHIND_IT, 9},
    {"kaese", "Stadt/marktstand_kaese.glb", 0.2f, 0.1f, 0, "steht", 0, BY_DAY | BEHIND_IT, 9},
    {"obst", "Stadt/marktstand_obst.glb", 0.2f, 0.1f, 0, "steht", 0, BY_DAY | BEHIND_IT, 9},
    {"waesche", "Stadt/waeschespinne.glb", 0.4f, -1.75f, 180, "steht", 0, BY_DAY | DRY, 3},
    {"waesche", "Stadt/bunte_waesche.glb", 0.8f, -1.5f, 175, "steht", 0, BY_DAY | DRY, 4},
    {"auto", "car", 1.3f, -0.6f, -90},
    {"auto", "Stadt/motorroller.glb", 0.8f, 0, -90, "steht", 0, 0, 2},
    {"auto", "Fahrzeuge/campingbus.glb", 1.5f, 0.4f, -90, "steht", 0, 0, 2},
    {"auto", "Fahrzeuge/wohnwagen.glb", 1.5f, 0.9f, -90, "steht", 0, 0, 2},
    {"steht", "Fahrzeuge/eiswagen.glb", 1.9f, 0.6f, -90, "steht", 0, 0, 9},
    {"steht", "Fahrzeuge/eiswagen.glb", 2.5f, 1.4f, -70, "steht", 0, 0, 9},
    {"steht", "Stadt/baustelle.glb", 0.4f, -1.7f, 180, "steht", 0, 0, 4},
    {"steht", "Stadt/flohmarkt.glb", 0.3f, -1.45f, 180, "steht", 0, 0, 9},
    {"steht", "Stadt/flohmarkt.glb", 0.6f, 0.4f, 0, "steht", 0, 0, 9},
    {"steht", "Stadt/lastenrad.glb", 0.95f, 0.3f, -90, "steht", 0, 0, 2},
    {"steht", "Stadt/verschenkkiste.glb", -0.3f, -0.9f, 180, "kauert", 0, 0, 3},
    {"steht", "Stadt/buecherzelle.glb", 0.1f, -1.2f, 180, "steht", 0, 0, 5},
    {"steht", "Stadt/tischtennis.glb", 2.2f, 0.2f, -90, "steht", 0, BY_DAY, 8},
    {"steht", "Stadt/tischtennis.glb", -1.9f, -0.1f, 90, "steht", 0, BY_DAY, 8},
    {"steht", "bin", 0, -0.8f, 0, "steht", 0, 0, 0.6f},
    {"katze", "bin", 0.9f, -0.9f, 20, "kauert"},
    {"steht", "Stadt/kuebel.glb", 0, -0.9f, 20, "steht", 0, 0, 0.6f},
    {"steht", "garden_gate", 0.9f, 0.9f, 0, "steht", 0, 0, 2},
    {"steht", "garden_gate", 1.1f, -0.9f, 180, "steht", 0, 0, 2},
    {"steht", "Stadt/briefkasten.glb", 0, -0.9f, 180, "steht", 0, 0, 4},
    {"steht", "Stadt/litfasssaeule.glb", 0, -1.7f, 180, "steht", 0, 0, 4},
    {"wartet", "bus_shelter", 0.6f, 0, 0, "steht", 0, 0, 9},
    {"geht", "street_lamp", 0.8f, 0.8f, 0, "steht", 0, 0, 2, "schlendert"},
    {"geht", "street_lamp", 0.8f, 0.8f, 0, "steht", 0, BY_NIGHT, 1, "schlendert"},
    {"spielt", "Stadt/sandkiste.glb", -0.3f, 0.25f, 20, "kauert", 0, BY_DAY | DRY, 6},
    {"spielt", "Gras/Spielzeug.glb", 0.2f, -1, 190, "kauert", 0, BY_DAY | DRY, 8},
    {"spielt", "Gras/Spielzeug.glb", 0.2f, -1, 190, "steht", 0, BY_DAY | WET, 6},
    {"spielt", "Stadt/schaukel.glb", -0.65f, 0.12f, 0, "sitzt_frei", 0.465f, BY_DAY | DRY, 6},
    {"spielt", "Stadt/spielhaus.glb", 0.9f, -2.3f, 160, "steht", 0, BY_DAY, 7},
    {"spielt", "Stadt/tipi.glb", 0.2f, -1.7f, 10, "kauert", 0, BY_DAY | DRY, 7},
    {"spielt", "Stadt/kaninchen.glb", 0.2f, -1.5f, 180, "kauert", 0, BY_DAY, 4},
    {"spielt", "Gras/Kreide.glb", 0.2f, -1.8f, 180, "kauert", 0, BY_DAY | DRY, 8},
    {"spielt", "Stadt/trampolin.glb", 0.9f, -2.1f, 160, "steht", 0, BY_DAY, 4},
    {"spielt", "Stadt/schneeburg.glb", 0.4f, -2, 175, "steht", 0, BY_DAY | SNOW, 8},
    {"spielt", "Stadt/schneemann.glb", 0.9f, -0.5f, 120, "steht", 0, BY_DAY | SNOW, 8},
    {"garten", "Stadt/schneemann.glb", -1.1f, -0.3f, 240, "steht", 0, BY_DAY | SNOW, 8},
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
        for (const Habit& habit : HABITS)
            if (habit.thing == (model.empty() ? type : model) && (&habit == HABITS || !habit.is_beside((&habit)[-1])))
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
        const float apart = row.habit->often >= 9         ? 3 // cafes are full
            : row.habit->name == std::string_view("feld") ? 25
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
        for (const Habit* habit = row.habit; habit != std::end(HABITS) && habit->is_beside(*row.habit); ++habit) {
            const Vector3 place = lifted(middle, 0)
                + Vector3{habit->aside * side + habit->back * ahead, 0, habit->back * side - habit->aside * ahead};
            const double turn = std::string_view(habit->moves) == "steht" ? habit->turn : number_of(middle, 3) % 360;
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

Townsfolk::View Townsfolk::_view_of(const Spot& spot) const
{
    View view = HIDDEN;
    const Vector3 head = spot.place + UP * 1.5f;
    for (const Eye& eye : _looking) {
        const Vector3 way = head - eye.place, aside = normalized(cross(way, UP));
        const auto shows = [&](Vector3 point) { return !physics(*this).ray(eye.place, point, WORLD); };
        if (way.length() < GOES_FROM && dot(way, eye.ahead) > 0 && (view == HIDDEN || !eye.is_new)
            && (shows(head) || shows(head + aside - UP * 0.7f) || shows(head - aside - UP * 0.7f))) {
            view = IN_VIEW;
            if (!eye.is_new && way.length() < NOTICED_TO)
                return NOTICED;
        }
    }
    return view;
}

// Whoever is free and likes the place best.
Townsfolk::Person* Townsfolk::_somebody_for(const Spot& spot)
{
    Person* best = nullptr;
    std::uint32_t most = 0;
    for (Person& person : _people) {
        if (person.body || std::ranges::find(person.habits, spot.habit.name) == person.habits.end())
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
    if (habit.seat == 0 && !(habit.when & BEHIND_IT)) {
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
    if (spot.who ? is_time && distance < COMES_TO
                 : !is_time || distance < COMES_FROM || distance > SEEN_TO || spot.is_spoilt)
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
        | (std::max(sky.wet, sky.cover) < 0.1f ? DRY : WET) | (sky.cover > 0.6f ? SNOW : 0) | AT_ONCE | BEHIND_IT;
    _looking = _eyes();
    if (std::ranges::any_of(_looking, &Eye::is_new)) { // the nearest places first: there may be too few people
        std::vector<std::pair<double, Spot*>> near;
        for (Spot& spot : _spots)
            near.emplace_back(_distance(spot), &spot);
        std::ranges::sort(near);
        for (const auto& [distance, spot] : near)
            _look_at(*spot);
        return;
    }
    for (std::size_t i = 0; i < _spots.size() / LOOKS; ++i)
        _look_at(_spots[_next++ % _spots.size()]);
}
