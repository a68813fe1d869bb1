#include "game/core/quest_families.h"

#include <algorithm>

namespace {

// What is stored of a quest under "q_<id>" and these endings, and moves with it.
constexpr std::string_view KEY_SUFFIXES[] = {"", "_kills", "_schritt", "_loot", "_total", "_done_at", "_t0", "_gibt"};

int rank(const Value& state)
{
    std::string text = state.text();
    return text == "abgegeben" ? 3 : text == "fertig" ? 2 : text == "angenommen" ? 1 : 0;
}

} // namespace

std::string QuestFamilies::without_suffix(std::string quest)
{
    for (std::string_view suffix : SUFFIXES)
        if (quest.ends_with(suffix))
            quest.resize(quest.size() - suffix.size());
    return quest;
}

bool QuestFamilies::_is_known(std::string_view quest) const
{
    return std::find(known.begin(), known.end(), quest) != known.end();
}

int QuestFamilies::faction_of(std::string_view quest) const
{
    for (int faction = 1; faction < 4; ++faction)
        if (std::string_view suffix = SUFFIXES[faction]; quest.ends_with(suffix))
            if (_is_known(quest.substr(0, quest.size() - suffix.size())))
                return faction;
    return 0;
}

std::string QuestFamilies::family_of(std::string_view quest) const
{
    return std::string(quest.substr(0, quest.size() - std::string_view(SUFFIXES[faction_of(quest)]).size()));
}

std::string QuestFamilies::variant_for(std::string_view family, int faction) const
{
    if (faction < 0 || faction >= 4)
        return "";
    std::string variant = std::string(family).append(SUFFIXES[faction]);
    return _is_known(variant) ? variant : "";
}

int QuestFamilies::migrate(Record progress, int from_faction, int to_faction) const
{
    int moved = 0;
    if (from_faction == to_faction)
        return moved;
    for (const std::string& quest : known) {
        std::string variant = variant_for(family_of(quest), to_faction);
        std::string old = "q_" + quest, fresh = "q_" + variant;
        if (faction_of(quest) != from_faction || variant.empty() || variant == quest || !progress.has(old))
            continue;
        bool takes_over = rank(progress[old]) > rank(progress[fresh]);
        for (std::string_view suffix : KEY_SUFFIXES) {
            std::string key = old + std::string(suffix);
            if (takes_over && progress.has(key))
                progress.set(fresh + std::string(suffix), progress[key]);
            progress.remove(key);
        }
        ++moved;
    }
    return moved;
}
