#include "game/play/realm/character_record.h"

#include "base/letters.h"
#include "game/looks/clothing/andenken.h"
#include "game/looks/figures/char_look.h"
#include "game/play/items/worn_gear.h"
#include "game/play/realm/char_rules.h"
#include "math/scalar.h"

#include <algorithm>

namespace {

Array normal_bag(const Array& stored)
{
    Array bag;
    for (int slot = 0; slot < CharacterRecord::BAG_SIZE; ++slot) {
        Record from = stored[slot].record(), entry;
        if (!from.text("i").empty() && from.whole("n") > 0) {
            entry.set("i", from.text("i"));
            entry.set("n", from.whole("n"));
            if (from["b"] == true)
                entry.set("b", true);
        }
        bag.append(entry);
    }
    return bag;
}

Array normal_bar(const Array& stored)
{
    Array bar;
    for (int slot = 0; slot < CharacterRecord::BAR_SIZE; ++slot)
        bar.append(stored[slot].text());
    return bar;
}

Record gear_of(const Record& stored)
{
    Record gear;
    for (const auto& [slot, entry] : stored)
        if (std::string item = entry.record().text("i"); is_gear_slot(slot) && !item.empty())
            gear.set(slot, Record{{"i", item}, {"b", entry.record().flag("b")}});
    return gear;
}

Record counts_of(const Record& stored)
{
    Record counts;
    for (const auto& [item, count] : stored)
        if (count.whole() > 0)
            counts.set(item, count.whole());
    return counts;
}

Value place_of(const Array& stored)
{
    bool is_place = stored.size() == 3;
    for (const Value& part : stored)
        is_place &= (part.is(Value::REAL) || part.is(Value::WHOLE)) && __builtin_isfinite(part.number());
    return is_place ? Value(stored.deep_copy()) : Value();
}

Record own_copy(const Record& stored) { return stored.deep_copy(); } // of anything but a record: an empty one

} // namespace

Record CharacterRecord::normalize(const Record& from, const Andenken& badges)
{
    constexpr int MANY = 2'000'000'000;
    auto not_below = [&](const char* key, double least) { return std::max(from.number(key), least); };
    std::string sex = CharRules::valid_sex(from.text("sex")) ? from.text("sex") : "";
    std::string look = from.text("look");
    if (look.empty() && !sex.empty())
        look = CharLook::encode(CharRules::start_look(sex));

    Record to;
    to.set("id", from.text("id"));
    to.set("name", from.text("name"));
    to.set("figure", from.text("figure", "soldier"));
    to.set("faction", clamp(from.whole("faction"), 0, 3));
    to.set("uniform", clamp(from.whole("uniform"), 0, 2));
    to.set("level", clamp(from.whole("level", 1), 1, MANY));
    to.set("xp", clamp(from.whole("xp"), 0, MANY));
    to.set("bag", normal_bag(from.array("bag")));
    to.set("bar", normal_bar(from.array("bar")));
    to.set("dungeon_items", counts_of(from.record("dungeon_items")));
    to.set("quests", own_copy(from.record("quests")));
    to.set("erinnerungen", own_copy(from.record("erinnerungen")));
    to.set("sex", sex);
    to.set("look", look);
    to.set("garderobe", own_copy(from.record("garderobe")));
    to.set("ehrlos_schiessstand", from.flag("ehrlos_schiessstand"));
    to.set("andenken", badges.normalize(from["andenken"]));
    to.set("ausruestung", gear_of(from.record("ausruestung")));
    to.set("pos", place_of(from.array("pos")));
    to.set("created", from.text("created"));
    to.set("played", from["played"].long_whole());
    to.set("antidrone_until", not_below("antidrone_until", 0));
    to.set("zorize_until", not_below("zorize_until", 0));
    to.set("tarn_until", not_below("tarn_until", 0));
    to.set("zorize_carry", not_below("zorize_carry", 0));
    to.set("zorize_carry_until", not_below("zorize_carry_until", 0));
    to.set("zorize_carry_look", from.text("zorize_carry_look"));
    for (const char* key : {"dg_woche", "dg_anzahl"})
        if (from.has(key))
            to.set(key, from.whole(key));
    if (from.has("heimweg_bis"))
        to.set("heimweg_bis", from.number("heimweg_bis"));
    return to;
}

Record CharacterRecord::summary(const Record& character)
{
    return {{"id", character.text("id")}, {"name", character.text("name")}, {"figure", character.text("figure")},
        {"faction", character.whole("faction")}, {"level", character.whole("level", 1)},
        {"uniform", character.whole("uniform")}, {"sex", character.text("sex")}};
}

Array CharacterRecord::summaries(const Record& account)
{
    Array list;
    for (const Record& character : account.array("chars").records())
        list.append(summary(character));
    return list;
}

int CharacterRecord::index_of(const Record& account, std::string_view id)
{
    Array characters = account.array("chars");
    for (int i = 0; i < characters.size(); ++i)
        if (characters[i].record().text("id") == id)
            return i;
    return -1;
}

Record CharacterRecord::find(const Record& account, std::string_view id)
{
    int index = id.empty() ? -1 : index_of(account, id);
    return index < 0 ? Record() : account.array("chars")[index].record();
}

Record CharacterRecord::find_by_name(const Record& account, std::string_view reference)
{
    for (const Record& character : account.array("chars").records())
        if (character.text("id") == reference || same_ignoring_case(character.text("name"), reference))
            return character;
    return Record();
}
