// How somebody fares who wants to see the town: he walks from one sight to the next, looks round there for a while, and
// never fires a shot. And how many defeats and kills a full town has, where half of the people look and half fight.

#include "benchmark.h"
#include "town_guest.h"

#include "game/core/pve_zones.h"
#include "game/people/bots/ghost_hands.h"
#include "game/play/player/player_movement.h"

#include <algorithm>

namespace {

constexpr double REST = 20, MINUTES = 10, PATIENCE = 120;
constexpr float DAY_TRIP = 300;                         // metres to the next sight, at most
constexpr const char* BEHIND_A_DOOR = "Behrens’ Stube"; // and visitors open none

class Visitor : public TownGuest {
public:
    using TownGuest::TownGuest;
    int rests = 0;

private:
    void begin_anew() override { _sight = nullptr; }

    void live(PlayerCharacter& player, double seconds) override
    {
        if (_rest_left > 0) {
            _rest_left -= seconds;
            GhostHands::aim(player, direction_of(_self.now * 0.4), seconds);
            return _legs.walk({.faces_way = false}, seconds);
        }
        if (!_sight || (_until -= seconds) <= 0 || _legs.is_lost())
            _choose(player.position);
        const Vector2 centre = _sight->area.centre;
        const Vector3 goal{float(centre.x), player.position.y, float(centre.y)};
        if (_sight->area.contains(player.position)) {
            _inside += seconds;
            if (_inside > 1.5 || goal.flat_distance(player.position) < 2) {
                ++rests;
                _rest_left = REST;
                _last = std::exchange(_sight, nullptr);
                return;
            }
        }
        if ((_look_left -= seconds) <= 0) {
            _look_left = 0.2;
            _legs.find_way(goal, 1);
        }
        _legs.walk({.goal = goal, .speed = PlayerMovement::WALK_SPEED}, seconds);
    }

    void _choose(Vector3 here)
    {
        std::vector<const PveZone*> near;
        for (const PveZone& zone : pve_zones(_self.player).zones())
            if (const double away = (zone.area.centre - Vector2{here.x, here.z}).length();
                !zone.name.empty() && zone.name != BEHIND_A_DOOR && &zone != _last && away < DAY_TRIP)
                near.push_back(&zone);
        _sight = _self.random.one_of(near);
        _until = PATIENCE;
        _inside = 0;
    }

    const PveZone *_sight = nullptr, *_last = nullptr;
    double _until = 0, _inside = 0, _rest_left = 0, _look_left = 0;
};

void look_at_the_town()
{
    constexpr int VISITORS = 12;
    int downs = 0, most = 0, rests = 0;
    for (int i = 0; i < VISITORS; ++i) {
        const std::unique_ptr<Party> town = open_town();
        const Visitor& visitor = let_in<Visitor>(*town, i);
        town->run(60 * MINUTES);
        downs += visitor.downs;
        most = std::max(most, visitor.downs);
        rests += visitor.rests;
    }
    report("visitor: defeats in ten minutes", double(downs) / VISITORS, "", "at most " + std::to_string(most));
    report("visitor: sights seen", double(rests) / VISITORS, "");
}

void fill_the_town(int people)
{
    const std::unique_ptr<Party> town = open_town();
    std::vector<const TownGuest*> visitors, newcomers;
    for (int i = 0; i < people; ++i)
        if (i / 4 % 2)
            newcomers.push_back(&let_in_newcomer(*town, i));
        else
            visitors.push_back(&let_in<Visitor>(*town, i));
    const double before = thread_milliseconds();
    town->run(60 * MINUTES);
    const double step = (thread_milliseconds() - before) / (60 * 60 * MINUTES);
    const auto downs = [](const std::vector<const TownGuest*>& guests) {
        double all = 0;
        for (const TownGuest* guest : guests)
            all += guest->downs;
        return all / double(guests.size());
    };
    double kills = 0;
    for (const TownGuest* guest : newcomers)
        kills += guest->kills();
    const std::string who = std::to_string(people) + " people: ";
    report(who + "defeats of who looks, in ten minutes", downs(visitors), "");
    report(who + "defeats of who fights", downs(newcomers), "");
    report(who + "kills a minute of who fights", kills / MINUTES / double(newcomers.size()), "");
    report(who + "server's step", step, "ms");
}

const Benchmark ALONE{"visitors", look_at_the_town};
const Benchmark FULL{"town full of people", [] {
                         fill_the_town(12);
                         fill_the_town(20);
                     }};

} // namespace
