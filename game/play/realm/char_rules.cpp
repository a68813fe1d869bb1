#include "game/play/realm/char_rules.h"

#include "base/letters.h"
#include "game/looks/figures/char_look.h"

#include <algorithm>

static constexpr struct {
    std::string_view key;
    const char* flag;
} TRAITS[] = {{"hair", "frisur"}, {"haircol", "haarfarbe"}, {"skincol", "hautfarbe"}, {"eyecol", "augenfarbe"}};

static bool holds(const Array& items, int item)
{
    for (const Value& other : items)
        if (other.whole(-1) == item)
            return true;
    return false;
}

bool CharRules::is_player_slot(std::string_view slot) { return is_one_of(slot, PLAYER_SLOTS); }

bool CharRules::is_mandatory(std::string_view slot) { return slot == "goggles" || slot == "armband"; }

bool CharRules::valid_sex(std::string_view sex) { return sex == CharLook::SEX_FEMALE || sex == CharLook::SEX_MALE; }

Record CharRules::start_look(std::string_view sex)
{
    Record look = CharLook::default_look(sex);
    look.set("carrier", -1);
    look.set("goggles", 1);
    return look;
}

CharRules::CharRules()
    : _start{
        {"pants", Array{0}}, {"shirt", Array{0}}, {"boots", Array{0}}, {"goggles", Array{1}}, {"armband", Array{0}}}
{
    for (const auto& trait : TRAITS)
        _free.set(trait.flag, false);
}

void CharRules::read(const Record& file)
{
    const Record start = file.record("start"), free = file.record("frei");
    for (const char* slot : PLAYER_SLOTS) {
        if (!start.has(slot))
            continue;
        Array items;
        for (const std::string& number : split_list(start.text(slot)))
            if (int item; read_whole(number, item))
                items.append(item);
        _start.set(slot, items);
    }
    for (const auto& trait : TRAITS)
        if (free.has(trait.flag))
            _free.set(trait.flag, free.flag(trait.flag));
}

Record CharRules::decorate(const Record& wardrobe) const
{
    Record effective = wardrobe.deep_copy();
    for (const auto& [slot, items] : _start) {
        Array all = effective[slot].is(Value::ARRAY) ? effective.array(slot) : Array();
        for (const Value& item : items.array())
            if (!holds(all, item.whole()))
                all.append(item);
        effective.set(slot, all);
    }
    effective.set("_start", true);
    effective.set("_frei", _free.deep_copy());
    return effective;
}

std::vector<int> CharRules::unlocked(const Record& wardrobe, std::string_view slot) const
{
    std::vector<int> all;
    auto add = [&all](const Array& items) {
        for (const Value& item : items)
            if (std::find(all.begin(), all.end(), item.whole()) == all.end())
                all.push_back(item.whole());
    };
    if (!wardrobe.has("_start"))
        add(_start.array(slot));
    add(wardrobe.array(slot));
    return all;
}

bool CharRules::slot_allowed(const Record& wardrobe, std::string_view slot, int item) const
{
    if (!is_player_slot(slot))
        return false;
    if (item < 0)
        return !is_mandatory(slot);
    const std::vector<int> items = unlocked(wardrobe, slot);
    return std::find(items.begin(), items.end(), item) != items.end();
}

bool CharRules::trait_allowed(const Record& wardrobe, std::string_view key, std::string_view value) const
{
    const auto trait
        = std::find_if(std::begin(TRAITS), std::end(TRAITS), [key](const auto& t) { return t.key == key; });
    if (trait == std::end(TRAITS))
        return false;
    const Record free = wardrobe["_frei"].is(Value::RECORD) ? wardrobe.record("_frei") : _free;
    if (!free.flag(trait->flag))
        return false;
    if (value.empty())
        return true;
    if (key != "hair")
        return is_color_text(value);
    int hair;
    return value.find(' ') == value.npos && read_whole(value, hair) && hair >= -1 && hair < CharLook::HAIRS;
}
