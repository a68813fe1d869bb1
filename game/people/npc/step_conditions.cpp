#include "game/people/npc/step_conditions.h"

#include "base/letters.h"
#include "game/core/environment/darkness.h"
#include "game/core/map_area.h"

#include <algorithm>
#include <numeric>

using C = const StepCondition&;
using R = const StepRun&;
using V = const StepView&;

namespace {

// Tells whether it is met, or as a number how much of it is done.
struct Rule {
    bool (*is_met)(C, R, V) = nullptr;
    int (*done)(C, R, V) = nullptr;

    template<class Function>
    constexpr Rule(Function function)
    {
        if constexpr (std::is_same_v<std::invoke_result_t<Function, C, R, V>, int>)
            done = function;
        else
            is_met = function;
    }
};

} // namespace

struct StepCondition::Row {
    const char* word;
    Rule rule;
    Kind kind = OTHER;
    double seconds = 0; // when the file doesn't say
    int distance = 0;
};

namespace {

template<class Key>
int number_of(const std::map<Key, int>& counts, const Key& key)
{
    const auto found = counts.find(key);
    return found == counts.end() ? 0 : found->second;
}

int hits(const std::map<int, int>& by_distance, int distance)
{
    if (distance > 0)
        return number_of(by_distance, distance);
    return std::accumulate(by_distance.begin(), by_distance.end(), 0,
        [](int sum, const std::pair<const int, int>& hits) { return sum + hits.second; });
}

int in_bag(V view, const std::string& item) { return view.count_item ? view.count_item(item) : 0; }

bool is_outside(C c, V view)
{
    return view.areas && view.areas->count(c.area) && !view.is_in(c.area, view.place)
        && (c.items.empty()
            || std::ranges::any_of(c.items, [&](const std::string& item) { return in_bag(view, item) > 0; }));
}

// Some weather comes when it likes. Then time will do.
bool has_waited(C c, R run) { return c.seconds > 0 && run.seconds >= c.seconds; }

// By alphabet. content/README.md tells the same to those who write quests.
constexpr StepCondition::Row ROWS[] = {
    {"ausserhalb_bereich", [](C c, R, V v) { return is_outside(c, v); }, StepCondition::OUTSIDE_AREA},
    {"daemmerung", [](C, R, V v) { return v.darkness >= Darkness::DUSK && v.darkness < Darkness::NIGHT; }},
    {"gegner_getoetet", [](C, R r, V) { return r.kills; }, StepCondition::KILLS},
    {"im_bereich", [](C c, R, V v) { return v.is_in(c.area, v.place); }, StepCondition::IN_AREA},
    {"item_gesammelt", [](C c, R r, V) { return number_of(r.picked_up, c.item); }, StepCondition::PICKED_UP},
    {"item_in_tasche", [](C c, R, V v) { return in_bag(v, c.item); }},
    {"licht_in_bereich",
        [](C c, R r, V) { return r.light.count(c.area + c.tool) && r.light.at(c.area + c.tool) >= c.seconds; },
        StepCondition::LIGHT_IN_AREA, 3},
    {"liegt_still", [](C c, R r, V) { return r.still >= c.seconds; }, StepCondition::OTHER, 10},
    {"nachts", [](C, R, V v) { return v.darkness >= Darkness::NIGHT; }},
    {"nicht_nachts", [](C, R, V v) { return v.darkness < Darkness::NIGHT; }},
    {"npc_gesprochen", [](C c, R r, V) { return r.talked.count(c.npc) > 0; }, StepCondition::TALKED},
    {"npc_gesprochen_nachts", [](C c, R r, V) { return r.talked.count(c.npc) && r.talked.at(c.npc); },
        StepCondition::TALKED_AT_NIGHT},
    {"scheibe_serie", [](C c, R r, V) { return number_of(r.series, c.distance) >= c.count; },
        StepCondition::TARGET_SERIES, 0, 10},
    {"scheibe_treffer", [](C c, R r, V) { return hits(r.hits, c.distance); }, StepCondition::TARGET_HITS},
    {"spieler_down", [](C, R, V v) { return !v.is_alive; }},
    {"sturm", [](C c, R r, V v) { return v.weather.storm_setting() || has_waited(c, r); }},
    {"tafel_gelesen", [](C c, R r, V) { return r.signs.count(c.sign) > 0; }, StepCondition::SIGN_READ},
    {"taste_r", [](C c, R r, V v) { return r.pressed_r && v.is_in(c.area, v.place); }, StepCondition::KEY_R},
    {"wartezeit", [](C c, R r, V) { return r.waited >= c.seconds; }, StepCondition::OTHER, 3},
    {"wind", [](C c, R r, V v) { return v.weather.wind_setting() >= c.strength || has_waited(c, r); }},
    {"zeit", [](C c, R r, V) { return r.seconds >= c.seconds; }, StepCondition::TIME, 3},
};

} // namespace

bool StepView::is_in(const std::string& area, Vector3 point) const
{
    if (!areas)
        return false;
    const auto found = areas->find(area);
    return found != areas->end() && found->second.contains(point);
}

StepCondition StepCondition::read(const Record& r)
{
    StepCondition condition;
    const Row* row = std::ranges::find(ROWS, r.text("ereignis"), &Row::word);
    if (row == std::end(ROWS))
        return condition;
    condition.row = row;
    condition.area = r.text("bereich");
    condition.item = r.text("item");
    condition.npc = r.text("npc");
    condition.sign = r.text("tafel");
    condition.items = split_list(r.text("nur_mit_items"));
    condition.tool = r.text("werkzeug", "egal");
    condition.seconds = r.number("sekunden", row->seconds);
    condition.count = row->kind == TARGET_SERIES ? r.whole("punkte", 25) : r.whole("anzahl", 1);
    condition.distance = r.whole("entfernung", row->distance);
    condition.strength = r.number("staerke", 20);
    return condition;
}

StepCondition::Kind StepCondition::kind() const { return row ? row->kind : OTHER; }

std::string_view StepCondition::word() const { return row ? row->word : ""; }

std::optional<int> StepCondition::done(R run, V view) const
{
    return row && row->rule.done ? std::optional(row->rule.done(*this, run, view)) : std::nullopt;
}

bool StepCondition::is_met(R run, V view) const
{
    if (const std::optional<int> number = done(run, view))
        return *number >= count;
    return row && row->rule.is_met(*this, run, view);
}

bool StepCondition::is_lit(V view) const
{
    if (kind() != LIGHT_IN_AREA || !view.shine || !view.is_in(area, view.shine->point))
        return false;
    return tool == "laser" ? view.shine->is_laser : tool == "lampe" ? view.shine->is_lamp : true;
}
