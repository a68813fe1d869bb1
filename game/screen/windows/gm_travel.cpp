#include "game/screen/windows/gm_travel.h"

#include "base/letters.h"
#include "base/text.h"
#include "game/core/game_world.h"
#include "game/core/map_geo.h"
#include "game/core/map_object_list.h"
#include "game/people/npc/quest_manager.h"
#include "game/play/items/item_catalog.h"
#include "game/play/items/street_pickup.h"
#include "game/play/player/player_character.h"
#include "game/play/realm/gm_commands.h"
#include "gui/gui.h"

#include <algorithm>

std::optional<Vector2> GmTravel::read_place(std::string_view text)
{
    std::string line = lower_case(trimmed(text));
    std::ranges::replace_if(
        line, [](char c) { return c == ',' || c == ';'; }, ' ');
    const bool is_gps = line.starts_with("gps");
    const std::vector<std::string> words = split_list(is_gps ? line.substr(3) : line, ' ');
    double numbers[2];
    if (words.size() < 2 || !read_real(words[0], numbers[0]) || !read_real(words[1], numbers[1]))
        return {};
    return is_gps ? MapGeo::to_game({numbers[0], numbers[1]}) : Vector2{numbers[0], numbers[1]};
}

void GmTravel::ready()
{
    for (const QuestNpc& npc : _player.all(QUEST_NPCS))
        _givers.push_back(&npc);
    std::ranges::sort(_givers,
        [](const QuestNpc* a, const QuestNpc* b) { return comes_before(a->definition.name, b->definition.name); });
    std::vector<std::string> names{"– keiner –"};
    for (const QuestNpc* npc : _givers)
        names.push_back(npc->definition.name.empty() ? npc->definition.id : npc->definition.name);

    const double caption_width = 110 * theme().text.size / 17;
    const auto choice = [&](const char* caption, DropDown*& list) -> DropDown& {
        Row& row = add<Row>(10);
        row.add<Label>(caption).width(caption_width);
        return row.add(list).cut().grow();
    };
    choice("Questgeber", _giver).items({names.begin(), names.end()}).on_change([this](int) { _show_quests(); });
    choice("Quest", _quest).on_change([this](int) { _show_targets(); });
    choice("Position", _spot);
    Button& opener = add<Button>("Items ▸").align(Align::START);
    add(_thing).cut().visible(false);
    opener.on_press([this, &opener] {
        _thing->visible(!_thing->is_visible());
        opener.text(_thing->is_visible() ? "Items ▾" : "Items ▸");
    });
    Row& row = add<Row>(10);
    row.add<Button>("Hin").on_press([this] { _go(); });
    row.add(_answer).cut().color(theme().dim).grow();
    _show_quests();
}

void GmTravel::_show_quests()
{
    const QuestManager& quests = *world_of(_player).part<QuestManager>();
    _quests.clear();
    std::vector<DropDown::Item> items{{"– keine –"}};
    for (const QuestNpc* npc : _givers)
        if (_giver->selected() == 0 || npc == _givers[_giver->selected() - 1])
            for (const QuestDefinition* quest : quests.quests_at(*npc))
                if (quest->allows(_player.team) && std::ranges::find(_quests, quest) == _quests.end()) {
                    _quests.push_back(quest);
                    items.push_back({format("%s (%s)", quest->title, quest->id)});
                }
    _quest->items(items).select(0);
    _show_targets();
}

void GmTravel::_show_targets()
{
    _spots.clear();
    _things.clear();
    if (_quest->selected() > 0)
        _add_targets(*_quests[_quest->selected() - 1]);
    std::vector<DropDown::Item> spots{{"– keine –"}}, things{{"– keins –"}};
    for (const Spot& spot : _spots)
        spots.push_back({spot.label});
    for (const Thing& thing : _things)
        things.push_back({format("%s (%s)", ItemCatalog::of(_player).item_name(thing.item), thing.item)});
    _spot->items(spots).select(0);
    _thing->items(things).select(0);
}

static Record map_object(const Node& node, std::string_view type, const std::string& id)
{
    for (const Record& object : map_objects(node))
        if (!id.empty() && object.text("type") == type && object.text("id") == id)
            return object;
    return {};
}

static Vector2 place_of(const Record& object) { return {object.number("x"), object.number("z")}; }

void GmTravel::_add_targets(const QuestDefinition& quest)
{
    const auto add_spot = [this](std::string label, const Record& object) {
        const std::string id = object.text("type") + " " + object.text("id");
        if (!object.is_empty() && std::ranges::find(_spots, id, &Spot::object) == _spots.end())
            _spots.push_back({id, std::move(label), place_of(object)});
    };
    const auto add_thing = [this](const std::string& item, const std::string& area) {
        const auto known = std::ranges::find(_things, item, &Thing::item);
        if (known == _things.end() && !item.empty())
            _things.push_back({item, area});
        else if (known != _things.end() && known->area.empty())
            known->area = area;
    };
    const auto add_area = [&](int step, const std::string& id) {
        const Record area = map_object(_player, "area", id);
        add_spot(format("Schritt %d: %s", step, area.text("name", id)), area);
    };
    for (const std::string& item : quest.items)
        add_thing(item, "");
    int number = 0;
    for (const QuestStep& step : quest.steps) {
        ++number;
        add_spot(format("Schritt %d: Glitzern %s", number, step.glitter), map_object(_player, "glitter", step.glitter));
        for (const auto* conditions : {&step.wanted, &step.failing})
            for (const StepCondition& condition : *conditions) {
                add_area(number, condition.area);
                if (condition.kind() == StepCondition::PICKED_UP)
                    add_thing(condition.item, condition.area);
            }
        for (const auto* actions : {&step.then, &step.otherwise})
            for (const StepAction& action : *actions) {
                add_area(number, action.area);
                if (action.kind == StepAction::SPAWN_ITEM)
                    add_thing(action.item, action.area);
            }
    }
}

std::optional<Vector2> GmTravel::_place_of(const Thing& thing) const
{
    const StreetPickup* nearest = nullptr;
    for (const StreetPickup& pickup : _player.all(PICKUPS))
        if (pickup.item == thing.item
            && (!nearest || pickup.position.distance(_player.position) < nearest->position.distance(_player.position)))
            nearest = &pickup;
    if (nearest)
        return Vector2{nearest->position.x, nearest->position.z};
    const Record area = map_object(_player, "area", thing.area);
    return area.is_empty() ? std::nullopt : std::optional(place_of(area));
}

bool GmTravel::_asks_for_thing() const { return _thing->is_visible() && _thing->selected() > 0; }

std::optional<Vector2> GmTravel::_chosen_place() const
{
    if (_asks_for_thing())
        return _place_of(_things[_thing->selected() - 1]);
    if (_spot->selected() > 0)
        return _spots[_spot->selected() - 1].place;
    if (_quest->selected() > 0)
        return !_spots.empty() ? _spots.front().place : !_things.empty() ? _place_of(_things.front()) : std::nullopt;
    return {};
}

const QuestNpc* GmTravel::_chosen_giver() const
{
    const bool is_meant = !_asks_for_thing() && _spot->selected() == 0 && _quest->selected() == 0;
    return is_meant && _giver->selected() > 0 ? _givers[_giver->selected() - 1] : nullptr;
}

void GmTravel::_go()
{
    if (const QuestNpc* giver = _chosen_giver()) { // by name: his place alone may mean the roof above him
        _answer->text("");
        return _gm.ask("zu_npc", {giver->definition.id});
    }
    const std::optional<Vector2> place = _chosen_place();
    _answer->text(place ? ""
            : _asks_for_thing()
            ? format("Item \"%s\" liegt gerade nicht in der Welt.", _things[_thing->selected() - 1].item)
            : "Kein Ziel gewählt oder gefunden.");
    if (place)
        _gm.ask("teleport", {place->x, place->y});
}
