#include "game/play/realm/account_snapshot.h"

#include "game/play/items/item_catalog.h"
#include "game/play/realm/account_rules.h"

#include <map>

// From keys such as "q_lampen", "q_lampen_angenommen_at", "q_lampen_abgebrochen".
static Array quest_list(const Record& progress)
{
    std::map<std::string, std::string> states; // sorted by id
    for (const auto& [key, value] : progress) {
        constexpr std::string_view CANCELLED = "_abgebrochen";
        if (!key.starts_with("q_"))
            continue;
        std::string text = value.text();
        if (text == "angenommen" || text == "fertig" || text == "abgegeben")
            states[key.substr(2)] = text;
        else if (key.ends_with(CANCELLED))
            states.emplace(key.substr(2, key.size() - 2 - CANCELLED.size()), "");
    }
    Array list;
    for (const auto& [id, state] : states) {
        auto number = [&](const char* suffix) { return progress["q_" + id + suffix].long_whole(); };
        if (state.empty() && number("_abgebrochen") == 0)
            continue;
        list.append(Record{{"id", id}, {"status", state.empty() ? "abgebrochen" : state},
            {"angenommen", number("_angenommen_at")}, {"abgegeben", number("_abgegeben_at")},
            {"abgebrochen", number("_abgebrochen")}, {"abgebrochen_am", number("_abgebrochen_at")}});
    }
    return list;
}

static Record character_snapshot(const Record& character)
{
    Array bag, bans;
    for (int slot = 0; slot < character.array("bag").size(); ++slot)
        if (Record entry = character.array("bag")[slot].record(); !entry.text("i").empty())
            bag.append(Array{slot + 1, entry.text("i"), entry.whole("n")});
    for (const auto& [shop, until] : character.record("quests").record("hausverbote"))
        bans.append(Record{{"laden", shop}, {"bis", until.long_whole()}});
    return {{"id", character.text("id")}, {"name", character.text("name")}, {"figur", character.text("figure")},
        {"fraktion", character.whole("faction")}, {"level", character.whole("level", 1)}, {"xp", character.whole("xp")},
        {"gespielt", character["played"].long_whole()}, {"angelegt", character.text("created")}, {"tasche", bag},
        {"leiste", character.array("bar").deep_copy()}, {"hausverbote", bans},
        {"questliste", quest_list(character.record("quests"))}};
}

Record account_snapshot(const Record& account)
{
    Array characters;
    for (const Record& character : account.array("chars").records())
        characters.append(character_snapshot(character));
    return {{"id", account.text("id")}, {"rufmark", AccountRules::rufmark(account)}, {"name", account.text("name")},
        {"status", account.text("status", "aktiv")}, {"gm", account.text("gm", "aus")},
        {"angelegt", account["created_unix"].long_whole()}, {"letzter_login", account.text("last_login")},
        {"rechtstexte", account.record("rechtstexte").deep_copy()}, {"sperre", account["verify_lock"].long_whole()},
        {"loeschung", account["verify_delete"].long_whole()}, {"einmalpasswort", account.flag("reset_pending")},
        {"chars", characters}};
}

Array item_list(const ItemCatalog& items)
{
    Array list;
    for (const auto& [id, type] : items.types())
        list.append(Record{{"id", id}, {"name", type.name}, {"art", type.art}, {"max", type.max_stack},
            {"einmalig", type.is_unique}, {"leiste", type.belongs_on_bar()}});
    return list;
}
