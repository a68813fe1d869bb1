#include "game/maps/village/range_scores.h"

#include "base/text.h"

#include <algorithm>
#include <vector>

int RangeScores::ring_at(double from_centre)
{
    const int rings = static_cast<int>(from_centre / RING_WIDTH);
    return from_centre < 10 * RING_WIDTH ? std::clamp(10 - rings, 1, 10) : 0;
}

RangeScores::Shot RangeScores::shoot(const std::string& name, int ring, Target target, bool is_before_line)
{
    Series& series = _series[name];
    Shot shot{.ring = ring, .bonus = ring > 0 ? target.bonus : 0};
    const int points = shot.ring + shot.bonus;
    series.distance = series.shots == 0 || series.distance == target.distance ? target.distance : -1;
    shot.number = ++series.shots;
    if (!is_before_line) {
        series.honest_points += points;
        series.shown_points += points;
    } else {
        shot.is_first_cheat = !series.has_cheated;
        series.has_cheated = true;
        shot.penalty = std::min(points, series.honest_points);
        const bool can_lose = series.honest_points > 0;
        series.honest_points -= shot.penalty;
        series.shown_points = std::max(series.shown_points + (can_lose ? -shot.penalty : points), 0);
    }
    shot.points = series.shown_points;
    if (series.shots < SERIES)
        return shot;

    const Series whole = std::exchange(series, {});
    shot.is_last = true;
    shot.distance = std::max(whole.distance, 0);
    shot.has_cheated = whole.has_cheated;
    if (whole.has_cheated)
        dishonour(name);
    shot.is_dishonest = is_dishonest(name);
    if (shot.is_dishonest)
        return shot;
    shot.result = whole.honest_points;
    const auto best = _best.try_emplace(name, -1).first;
    shot.is_best = shot.result > best->second;
    best->second = std::max(best->second, shot.result);
    return shot;
}

void RangeScores::forgive(const std::string& name)
{
    _dishonest.erase(name);
    _series.erase(name);
}

// The best first; equal ones by name.
static std::vector<std::pair<std::string, int>> sorted(const std::map<std::string, int>& best)
{
    std::vector<std::pair<std::string, int>> names(best.begin(), best.end());
    std::stable_sort(names.begin(), names.end(), [](const auto& a, const auto& b) { return a.second > b.second; });
    return names;
}

int RangeScores::rank(const std::string& name) const
{
    int place = 0;
    for (const auto& [other, result] : sorted(_best)) {
        ++place;
        if (other == name)
            return place;
    }
    return 0;
}

std::string RangeScores::board() const
{
    if (_best.empty())
        return format("Noch keine Serie\n(%d Schuss)", SERIES);
    std::string text;
    int place = 0;
    for (const auto& [name, result] : sorted(_best))
        if (++place <= LINES)
            text += format("%s%d.  %s   %d", place > 1 ? "\n" : "", place, name, result);
    return text;
}

std::string RangeScores::dishonest() const
{
    std::string text;
    int line = 0;
    for (const std::string& name : _dishonest)
        if (++line <= LINES)
            text += (line > 1 ? "\n" : "") + name;
    return text;
}
