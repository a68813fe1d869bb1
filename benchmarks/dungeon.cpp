// How groups fare in the dungeon, from the entrance to the portal: people who know their rifle, stay together, bandage
// themselves out of sight and help each other up.

#include "benchmark.h"
#include "measured_window.h"

#include "base/random.h"
#include "game/app/start/scenes.h"
#include "game/core/bb_numbers.h"
#include "game/core/graphics_settings.h"
#include "game/core/layers.h"
#include "game/core/map_profile.h"
#include "game/core/session.h"
#include "game/maps/dungeon/dungeon_arena.h"
#include "game/maps/dungeon/dungeon_guard.h"
#include "game/maps/dungeon/dungeon_rooms.h"
#include "game/maps/dungeon/dungeon_run.h"
#include "game/maps/dungeon/dungeon_world.h"
#include "game/people/bots/ghost_hands.h"
#include "game/play/items/item_catalog.h"
#include "game/play/items/street_pickup.h"
#include "game/play/player/player_health.h"
#include "game/play/player/player_movement.h"
#include "play/match.h"

#include <cmath>
#include <map>

namespace {

struct DungeonGame : GameWorld {
    bool starts_session() const override { return false; }
    void enter_world() override
    {
        map_profile(*this).current = MapProfile::DUNGEON;
        session(*this).realm = true; // nothing lies about for everybody
        ItemCatalog::of(*this).load(tree().keep<CommandLine>());
        GameWorld::enter_world();
    }
};

class Raider : public PlayerBrain {
public:
    Raider(DungeonWorld& dungeon, int number)
        : _dungeon(dungeon)
        , _random(std::uint64_t(number) + 3)
        , _lane(float(number % 5 - 2))
    {
    }

    double arc() const { return _arc; }

    int falls = 0, respawns = 0;
    std::map<int, int> falls_by_sector;

private:
    void update(PlayerCharacter& player, double seconds) override
    {
        if (!player.is_alive())
            return _lie(player, seconds);
        _was_alive = true;
        player.motion.interact_held = false;
        if (double arc = _dungeon.path.nearest_arc(player.position, player.position.y); arc >= 0)
            _arc = arc;
        if ((_look_left -= seconds) <= 0)
            _look(player);
        if (_rounds == 0 && (_reload_left -= seconds) <= 0)
            _rounds = RIFLE.magazine;
        const bool is_weak = player.state.health < 50;
        _bandage(player, seconds);
        if (_target && _target->is_alive())
            _shoot(player, seconds);
        else
            GhostHands::relax(player, seconds);
        const std::optional<Vector3> goal = _goal(player, is_weak);
        _walk(player, goal, seconds);
        player.place();
        player.motion.position = player.position;
    }

    void _lie(PlayerCharacter& player, double seconds)
    {
        if (std::exchange(_was_alive, false)) {
            ++falls;
            ++falls_by_sector[int(_arc / 100)];
            _target = {};
        }
        player.movement.fall(seconds);
        bool has_help = false;
        for (const PlayerCharacter& mate : player.all(ALL_PLAYERS))
            has_help |= mate.is_alive() && mate.position.distance(player.position) < 60;
        if (player.state.down_time < (has_help ? 60 : PlayerHealth::RESPAWN_DELAY + 1))
            return;
        player.health.server_respawn();
        player.position = player_spawn_position(world_of(player), player.team, player.team_slot);
        player.place();
        _arc = 0;
        _bandages = 3;
        ++respawns;
    }

    void _bandage(PlayerCharacter& player, double seconds)
    {
        const bool wants = player.state.health <= 60 && _bandages > 0;
        _bandaged = wants ? _bandaged + seconds : 0;
        if (_bandaged < 1)
            return;
        _bandaged = 0;
        --_bandages;
        player.health.heal(40);
    }

    void _look(PlayerCharacter& player)
    {
        _look_left = 0.2;
        DungeonGuard* best = nullptr;
        float least = 70;
        for (StreetEnemy& enemy : player.all(STREET_ENEMIES)) {
            auto* guard = dynamic_cast<DungeonGuard*>(&enemy);
            const float distance = enemy.position.distance(player.position);
            if (!guard || !guard->is_alive() || distance >= least
                || physics(player).ray(
                    player.eye(), enemy.position + UP * (0.8f * enemy.height), WORLD, player.ignored()))
                continue;
            best = guard;
            least = distance;
        }
        if (best && _target != best)
            _reaction_left = 0.5;
        const bool has_won = _target && !_target->is_alive();
        _patience = !best || has_won ? 10 : _patience - 0.2;
        _target = best;
    }

    void _shoot(PlayerCharacter& player, double seconds)
    {
        const Vector3 way = _target->position + UP * (0.8f * _target->height) - player.eye();
        GhostHands::aim(player, way, seconds);
        if ((_reaction_left -= seconds) > 0 || _rounds == 0 || (_shot_left -= seconds) > 0
            || !GhostHands::is_aimed(player, way))
            return;
        const Vector3 aside = normalized(cross(way, UP));
        constexpr double SPREAD = 0.03;
        GhostHands::fire(player,
            normalized(way) + aside * float(_random.real(-SPREAD, SPREAD)) + UP * float(_random.real(-SPREAD, SPREAD)),
            RIFLE);
        _shot_left = RIFLE.interval * 1.5;
        if (--_rounds == 0)
            _reload_left = RIFLE.reload_time;
    }

    std::optional<Vector3> _goal(PlayerCharacter& player, bool is_weak)
    {
        DungeonRun& run = *_dungeon.run;
        // Back out of sight to bandage.
        if (is_weak && _bandages > 0 && _target && !_target->is_boss())
            return _dungeon.path.beside(std::max(_arc - 4, 0.0), _lane);
        for (PlayerCharacter& mate : player.all(ALL_PLAYERS))
            if (&mate != &player && !mate.is_alive() && (!_target || _target->is_boss())
                && mate.position.distance(player.position) < 50) {
                player.motion.interact_held = mate.position.distance(player.position) < 2;
                if (player.motion.interact_held)
                    return {};
                return mate.position;
            }
        if (_target && _target->is_boss())
            return _round_the_hall(player); // what it throws lands where one was
        // Who brings nobody down goes nearer: his pellets end at something, or at a mate.
        if (_target && _target->position.distance(player.position) < 45 && _patience > 0)
            return {};
        if (player.state.health >= 70)
            _search_left = 10;
        else if (const StreetPickup* pack = _medipack_near(player); pack && (_search_left -= 1 / 60.0) > 0)
            return pack->position;
        // The others come along.
        for (const PlayerCharacter& mate : player.all(ALL_PLAYERS))
            if (&mate != &player && _progress(mate) < _arc - 12)
                return {};
        if (const int door = run.closed_door_near(player);
            door >= 0 && _dungeon.rooms->door(door).is_before(player.position)) {
            _at_door += 1 / 60.0;
            if (_at_door > 20) { // the way to who knows the password, and the key
                run.open_door(door, true);
                _at_door = 0;
            }
            return {};
        }
        if (_arc > _dungeon.path.length() - 4)
            return _dungeon.boss_center + Vector3{_lane * 2, 0, 8};
        return _dungeon.path.beside(_arc + 4, _lane);
    }

    const StreetPickup* _medipack_near(const PlayerCharacter& player) const
    {
        for (const StreetPickup& pack : player.all(PICKUPS))
            if (pack.item == "medipack"
                && std::abs(_dungeon.path.nearest_arc(pack.position, pack.position.y) - _arc) < 12) // not behind a wall
                return &pack;
        return nullptr;
    }

    double _progress(const PlayerCharacter& player) const
    {
        if (player.position.flat_distance(_dungeon.boss_center) < 30)
            return _dungeon.path.length();
        return std::max(_dungeon.path.nearest_arc(player.position, player.position.y), 0.0);
    }

    Vector3 _round_the_hall(const PlayerCharacter& player) const
    {
        const Vector3 off = player.position - _dungeon.boss_center;
        const float angle = std::atan2(off.x, off.z) + 0.4f;
        return _dungeon.boss_center + Vector3{std::sin(angle), 0, std::cos(angle)} * 11;
    }

    bool _is_free(const PlayerCharacter& player, Vector3 to) const
    {
        const Vector3 aside = normalized(cross((to - player.position).flat(), UP)) * 0.4f;
        for (float height : {0.4f, 1.3f})
            for (float side : {-1.0f, 1.0f}) {
                const Vector3 off = aside * side + UP * height;
                if (physics(player).ray(player.position + off, to + off, WORLD, player.ignored()))
                    return false;
            }
        return true;
    }

    void _walk(PlayerCharacter& player, std::optional<Vector3> goal, double seconds)
    {
        if (goal && (_choice_left -= seconds) <= 0) {
            _choice_left = 0.25;
            const double there = _dungeon.path.nearest_arc(*goal, goal->y);
            _way = there < 0 || _is_free(player, *goal)
                ? *goal
                : _dungeon.lanes.next(player.position, _arc, there < _arc ? -1 : 1,
                    dot(*goal - _dungeon.path.arc_point(there), _dungeon.path.side_at(there)));
        }
        const Vector3 way = (_way - player.position).flat();
        const bool goes = goal && way.length() > 0.1f;
        const float speed = _target && !_target->is_boss() ? 4 : 7;
        const Vector3 flat = goes ? normalized(way) * speed : Vector3{};
        if (goes && !_target)
            player.rotation.y = yaw_of(way);
        player.velocity = {flat.x, player.is_on_floor() ? 0 : player.velocity.y - float(9.8 * seconds), flat.z};
        player.move(seconds);
        if (goes && (_stuck_left -= seconds) <= 0) {
            _stuck_left = 2;
            if (std::exchange(_last_place, player.position).distance(player.position) < 0.5f) {
                _lane = float(_random.real(-4, 4));
                player.velocity.y = 4.5f; // a hop
                player.move(seconds);
            }
        }
    }

    DungeonWorld& _dungeon;
    Random _random;
    Handle<DungeonGuard> _target;
    float _lane;
    Vector3 _way, _last_place;
    double _arc = 0, _look_left = 0, _reaction_left = 0, _shot_left = 0, _reload_left = 0, _bandaged = 0, _at_door = 0,
           _choice_left = 0, _stuck_left = 2, _patience = 0, _search_left = 0;
    int _rounds = RIFLE.magazine, _bandages = 3;
    bool _was_alive = true;
};

void play(int people)
{
    constexpr int RUNS = 3;
    constexpr double MOST_MINUTES = 60;
    double minutes = 0, falls = 0, respawns = 0;
    int won = 0;
    std::map<int, int> sectors;
    std::vector<double> steps;
    std::string times;
    for (int i = 0; i < RUNS; ++i) {
        Party party([]() -> Owned<Node> { return make<DungeonGame>(); }, {},
            [](Tree& tree) { tree.keep<CommandLine>().game = {"--join"}; });
        GameWorld& world = *party.server.scene<GameWorld>();
        DungeonWorld& dungeon = *world.part<DungeonWorld>();
        std::vector<Raider*> group;
        for (int n = 0; n < people; ++n) {
            const int peer = 1000 + n;
            world.part<Admission>()->server_add_player(peer, {{"name", "P" + std::to_string(n)}, {"team", 0}});
            PlayerCharacter& player = *world.find_player(peer);
            player.guard = nullptr; // its motion is the server's own
            Owned<Raider> raider = make<Raider>(dungeon, i * 10 + n);
            group.push_back(raider.get());
            player.brain = std::move(raider);
        }
        double seconds = 0;
        while (dungeon.run->state.phase != DungeonRun::Phase::DEFEATED && seconds < 60 * MOST_MINUTES) {
            const double before = thread_milliseconds();
            party.server.advance(Tree::STEP);
            steps.push_back(thread_milliseconds() - before);
            seconds += Tree::STEP;
        }
        minutes += seconds / 60;
        times += " " + std::to_string(int(seconds / 60));
        if (dungeon.run->state.phase == DungeonRun::Phase::DEFEATED)
            ++won;
        else
            times += " (still at " + std::to_string(int(group.front()->arc())) + " m)";
        for (const Raider* raider : group) {
            falls += raider->falls;
            respawns += raider->respawns;
            for (auto [sector, count] : raider->falls_by_sector)
                sectors[sector * 100] += count;
        }
    }
    std::string where;
    for (auto [sector, count] : sectors)
        where += " " + std::to_string(sector) + ":" + std::to_string(count);
    const std::string who = std::to_string(people) + (people == 1 ? " player" : " players");
    report(
        who + ": minutes to the portal", minutes / RUNS, "", std::to_string(won) + " of 3 got there, minutes" + times);
    report(who + ": times somebody went down", falls / RUNS, "", "by metres of the way" + where);
    report(who + ": began again at the entrance", respawns / RUNS, "");
    std::sort(steps.begin(), steps.end());
    report(who + ": a step of the server", median(steps), "ms",
        "one in a hundred " + std::to_string(steps[steps.size() * 99 / 100]).substr(0, 4));
}

void draw()
{
    const struct {
        const char* what;
        std::vector<std::string> where;
    } PLACES[] = {{"first guards", {"--arc=112"}}, {"blast door", {"--arc=255"}},
        {"arena with boss and portal", {"--open", "--at=-6,-13.3,-390", "--look=4,-12,-430"}}};
    for (const auto& place : PLACES) {
        MeasuredWindow window;
        if (!window)
            return;
        Tree& tree = window.tree;
        tree.keep<MapProfile>().current = MapProfile::DUNGEON;
        tree.keep<CommandLine>().game = {"--map=Dungeon", "--people"};
        for (const std::string& more : place.where)
            tree.keep<CommandLine>().game.push_back(more);
        tree.change_scene(find_scene("map")->build);
        for (int i = 0; i < 1200; ++i) // everybody near is dressed
            tree.advance(Tree::STEP);
        for (const auto& [name, quality] :
            {std::pair{"low", GraphicsSettings::LOW}, {"high", GraphicsSettings::HIGH}}) {
            GraphicsSettings& settings = tree.keep<GraphicsSettings>();
            settings.quality = quality;
            settings.apply();
            std::vector<double> clock, work;
            for (int i = 0; i < 50; ++i) {
                const double began = milliseconds(), busy = processor_milliseconds();
                tree.advance(Tree::STEP);
                window.draw();
                clock.push_back(milliseconds() - began);
                work.push_back(processor_milliseconds() - busy);
            }
            std::vector<double> later(clock.begin() + 20, clock.end());
            report(std::string(place.what) + ", " + name, median(later), "ms",
                "best " + std::to_string(*std::min_element(later.begin(), later.end())).substr(0, 5)
                    + ", processor time " + std::to_string(median(work)).substr(0, 5));
        }
    }
}

const Benchmark PICTURES{"pictures of the dungeon", draw};
const Benchmark ALONE{"dungeon alone", [] { play(1); }};
const Benchmark TWO{"dungeon by two", [] { play(2); }};
const Benchmark FIVE{"dungeon by five", [] { play(5); }};

} // namespace
