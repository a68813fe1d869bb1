#include "game/people/bots/ghost_manager.h"

#include "base/text.h"
#include "game/core/environment/day_cycle.h"
#include "game/core/game_world.h"
#include "game/core/teams.h"
#include "game/people/bots/ghost_brain.h"
#include "game/play/player/player_supplies.h"
#include "game/play/session/admission.h"
#include "math/scalar.h"
#include "scene/tree.h"

#include <algorithm>

constexpr double INTEL_TIME = 20;
constexpr double HAT_SHARE = 0.5;

GhostBrain& GhostManager::_brain(const Bot& bot) { return static_cast<GhostBrain&>(*bot.player->brain); }

PlayerCharacter* GhostManager::spawn(int team, int mode, const std::string& account, double accuracy)
{
    if (ghost_count() >= MAX_GHOSTS || team < 0 || team >= Teams::COUNT)
        return nullptr;
    const int id = take_id(), number = _next_number++; // never used again, whatever happens
    Node* node = world_of(*this).part<Admission>()->server_add_ghost(
        team, id, format("Geist %d", number), Random().whole(5, 25));
    if (!node)
        return nullptr;
    auto& player = static_cast<PlayerCharacter&>(*node);
    auto brain = make<GhostBrain>(player, *this, accuracy);
    brain->sight.mode = clamp<int>(mode, GhostSight::MODE_GM, GhostSight::MODE_ALL);
    brain->sight.owner_account = account;
    print("Geist %d angelegt: Team %s, Ziel %s, Treffsicherheit %d %%", number, Teams::team_name(team),
        brain->sight.mode == GhostSight::MODE_ALL ? "alle Spieler" : "nur GM",
        static_cast<int>(nearest(brain->hands.accuracy * 100)));
    player.brain = std::move(brain);
    player.state.fest_hat = _wears_hat(id);
    _bots.push_back({id, number, player});
    _choose_scouts();
    return &player;
}

int GhostManager::spawn_many(int team, int amount, int mode, const std::string& account, double accuracy)
{
    int made = 0;
    for (int i = 0; i < amount; ++i)
        made += spawn(team, mode, account, accuracy) != nullptr;
    return made;
}

void GhostManager::remove_ghost(int id)
{
    for (const Bot& bot : _bots)
        if (bot.id == id && bot.player)
            bot.player->remove();
    _choose_scouts();
}

void GhostManager::clear()
{
    for (const Bot& bot : _bots)
        if (bot.player)
            bot.player->remove();
    _choose_scouts();
}

void GhostManager::set_mode(int id, int mode)
{
    for (const Bot& bot : _bots)
        if (bot.id == id && bot.player)
            _brain(bot).sight.mode = clamp<int>(mode, GhostSight::MODE_GM, GhostSight::MODE_ALL);
}

void GhostManager::set_mode_all(int mode)
{
    for (const Bot& bot : _bots)
        set_mode(bot.id, mode);
}

// The same bot always gives the same answer.
bool GhostManager::_wears_hat(int id) const
{
    return _hats_on && Random(static_cast<std::uint64_t>(-id) * 2246822519u + 11).chance(HAT_SHARE);
}

void GhostManager::set_hats(bool on)
{
    _hats_on = on;
    for (const Bot& bot : _bots)
        if (bot.player)
            bot.player->state.fest_hat = _wears_hat(bot.id);
}

Array GhostManager::list() const
{
    Array rows;
    for (const Bot& bot : _bots)
        if (bot.player)
            rows.append(Record{{"id", bot.id}, {"number", bot.number}, {"name", bot.player->player_name},
                {"team", bot.player->team}, {"mode", _brain(bot).sight.mode}, {"alive", bot.player->is_alive()},
                {"scout", _brain(bot).scout.is_on}, {"aim", _brain(bot).hands.accuracy}, {"hats", _hats_on}});
    return rows;
}

// One in each faction, for as long as it is there
void GhostManager::_choose_scouts()
{
    std::erase_if(_bots, [](const Bot& bot) { return !bot.player; });
    for (int team = 0; team < Teams::COUNT; ++team) {
        std::vector<const Bot*> members;
        bool has_scout = false;
        for (const Bot& bot : _bots)
            if (bot.player->team == team) {
                members.push_back(&bot);
                has_scout |= _brain(bot).scout.is_on;
            }
        if (members.empty() || has_scout)
            continue;
        const Bot& scout = *Random().one_of(members);
        _brain(scout).scout.is_on = true;
        scout.player->supplies.give_drone();
    }
}

void GhostManager::step(double seconds)
{
    if ((_until_look -= seconds) > 0)
        return;
    _until_look = 1;
    if (const DayCycle* day = world_of(*this).part<DayCycle>())
        _darkness = day->darkness_by_clock();
    _choose_scouts();
}

// --- What they know ---------------------------------------------------------------------------------

void GhostManager::add_intel(int team, CapsuleBody& body)
{
    if (team < 0 || team >= Teams::COUNT)
        return;
    std::vector<Sighting>& known = _intel[static_cast<std::size_t>(team)];
    std::erase_if(known, [&](const Sighting& row) { return row.body == &body; });
    known.push_back({body, body.position, tree().seconds()});
}

const std::vector<GhostManager::Sighting>& GhostManager::intel_for(int team)
{
    static const std::vector<Sighting> NOTHING;
    if (team < 0 || team >= Teams::COUNT)
        return NOTHING;
    std::vector<Sighting>& known = _intel[static_cast<std::size_t>(team)];
    std::erase_if(known, [this](const Sighting& row) { return !row.body || tree().seconds() - row.time > INTEL_TIME; });
    return known;
}
