#include "game/people/npc/step_engine.h"

#include "base/text.h"
#include "game/core/game_world.h"
#include "game/people/enemies/enemy_waves.h"
#include "game/people/npc/quest_areas.h"
#include "game/people/npc/quest_manager.h"
#include "game/people/npc/quest_rewards.h"
#include "game/people/npc/quest_server.h"
#include "game/play/items/bag_of.h"
#include "game/play/items/loot_placement.h"
#include "game/play/items/player_inventory.h"
#include "game/play/player/player_character.h"
#include "game/play/player/stance.h"
#include "net/remote_calls.h"

#include <algorithm>

void StepEngine::start()
{
    _arrivals.clear();
    for (const QuestNpc& npc : _server.all(QUEST_NPCS))
        if (!npc.definition.appears_after.empty())
            _arrivals.push_back({npc.definition.id, npc.definition.appears_after});
}

StepView StepEngine::_view_of(const PlayerCharacter& figure) const
{
    StepView view{.place = figure.position,
        .is_alive = figure.is_alive(),
        .crouches = figure.motion.crouching,
        .darkness = _server.darkness(),
        .shine = ShineDetector::detect(figure),
        .areas = &quest_areas(_server)};
    if (const Weather* weather = world_of(_server).part<Weather>())
        view.weather = weather->state();
    if (const PlayerInventory* bag = bag_of(figure))
        view.count_item = [bag](const std::string& item) { return bag->count_item(item); };
    return view;
}

void StepEngine::update(double seconds)
{
    for (auto& [peer, player] : _server.players()) {
        PlayerCharacter* figure = _server.figure(peer);
        std::optional<StepView> view; // with a ray: only for those who need it, and once
        for (const QuestDefinition* quest : _server.quests()) {
            if (!figure || quest->goal != QuestGoal::STEPS || player.progress.state(quest->id) != QuestState::ACTIVE)
                continue;
            const QuestStep* step = quest->step(player.progress.step(quest->id));
            if (!step) { // the quest has fewer steps than it had
                player.progress.set_state(quest->id, QuestState::READY);
                _server.tell(player);
                continue;
            }
            if (!view)
                view = _view_of(*figure);
            StepRun& run = player.runs[quest->id];
            run.waited = player.progress.step_age(quest->id);
            if (const StepRules::Outcome outcome = StepRules::update(*step, run, *view, seconds);
                outcome != StepRules::GOES_ON)
                finish_step(player, *quest, outcome == StepRules::DONE ? step->then : step->otherwise, outcome);
        }
    }
}

void StepEngine::finish_step(QuestPlayer& player, const QuestDefinition& quest, const std::vector<StepAction>& actions,
    StepRules::Outcome outcome)
{
    PlayerCharacter* figure = _server.figure(player.peer);
    for (const StepAction& action : actions)
        if (!action.is_flow())
            _run(player, figure, quest, action);
    if (player.progress.state(quest.id) != QuestState::ACTIVE) // one of them ended it
        return _server.tell(player);
    const int steps = static_cast<int>(quest.steps.size()), current = player.progress.step(quest.id);
    const int next = StepRules::next(actions, outcome, current, steps);
    if (next < 0) {
        if (figure)
            figure->notice(format("Quest gescheitert: %s", quest.title), "cat_penalty");
        return _server.drop(player, quest, "gescheitert");
    }
    player.progress.begin_step(quest.id, next);
    player.runs.erase(quest.id);
    if (outcome == StepRules::FAILED && next == current) // the same step anew: nothing that he would see
        return _server.keep(player);
    if (next >= steps)
        _server.set_ready(player, quest);
    _server.tell(player);
}

Vector3 StepEngine::_place(const StepAction& action, const PlayerCharacter* figure) const
{
    const QuestAreas& areas = quest_areas(_server);
    const auto area = areas.find(action.area);
    if (area == areas.end())
        return figure ? figure->position : Vector3();
    const GameWorld& world = world_of(_server);
    const auto x = static_cast<float>(area->second.centre.x), z = static_cast<float>(area->second.centre.y);
    return floor_at(world, {x, 0, z}, world.ground.height_at(x, z));
}

void StepEngine::_run(
    QuestPlayer& player, PlayerCharacter* figure, const QuestDefinition& running, const StepAction& action)
{
    GameWorld& world = world_of(_server);
    const QuestDefinition* quest = _server.quest(action.quest);
    switch (action.kind) {
    case StepAction::NOTICE:
        if (figure)
            figure->notice(action.text, "");
        break;
    case StepAction::SOUND:
        if (figure)
            figure->play_sound(action.sound);
        break;
    case StepAction::GIVE_ITEM:
        if (figure)
            quest_gives(*figure, action.item, action.count);
        break;
    case StepAction::TAKE_ITEMS:
        if (figure)
            take_for_step(*figure, player.progress, running.id, action);
        break;
    case StepAction::SPAWN_ITEM: spawn_item(world, action.item, action.count, _place(action, figure)); break;
    case StepAction::SPAWN_ENEMIES:
        if (EnemyWaves* waves = world.part<EnemyWaves>())
            waves->server_spawn_enemies(action.enemy, std::min(action.count, 20), _place(action, figure),
                action.distance, action.model, player.peer);
        break;
    case StepAction::BAN:
        player.progress.ban(action.shop);
        _keep(player);
        break;
    case StepAction::START_QUEST:
        if (quest) {
            player.progress.set_count(quest->id, quest->count);
            _server.set_ready(player, *quest, "gestartet");
            _server.tell(player);
        }
        break;
    case StepAction::DROP_QUEST:
        if (quest && player.progress.state(quest->id) != QuestState::NONE)
            _server.drop(player, *quest, "entfernt");
        break;
    case StepAction::HIDE_NPC:
    case StepAction::SHOW_NPC:
        player.progress.set_gone(action.npc, action.kind == StepAction::HIDE_NPC);
        _keep(player);
        break;
    case StepAction::FESTIVITY: _server.celebrate(player.peer, action.seconds); break;
    default: break;
    }
}

void StepEngine::_keep(QuestPlayer& player)
{
    _server.tell(player);
    _server.save();
}

std::vector<std::string> StepEngine::gone_for(const QuestPlayer& player) const
{
    std::vector<std::string> gone = player.progress.gone_npcs();
    for (const Arrival& arrival : _arrivals)
        if (player.progress.state(arrival.quest) != QuestState::DONE)
            gone.push_back(arrival.npc);
    return gone;
}
