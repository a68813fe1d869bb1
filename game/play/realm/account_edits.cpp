#include "game/play/realm/account_edits.h"

#include "base/calendar.h"
#include "base/letters.h"
#include "base/text.h"
#include "game/play/items/item_bag.h"
#include "game/play/realm/account_login.h"
#include "game/play/realm/account_rules.h"
#include "game/play/realm/character_record.h"
#include "game/play/realm/gm_mode.h"

static constexpr double RESET_HOURS = 24;

static void clean_bar(const Record& character, const std::string& item)
{
    Array bar = character.array("bar");
    if (ItemBag(character.array("bag")).count(item) == 0)
        for (int slot = 0; slot < bar.size(); ++slot)
            if (bar[slot].text() == item)
                bar.set(slot, "");
}

// Without an id it says why.
AccountStore::Found AccountEdits::_find(const std::string& reference)
{
    AccountStore::Found found = store.resolve(reference);
    if (found.id.empty() && found.problem.empty())
        found.problem = format("Konto %s gibt es nicht.", reference);
    return found;
}

std::string AccountEdits::_change(const std::string& reference, const Function<std::string(Record)>& edit)
{
    const AccountStore::Found found = _find(reference);
    if (found.id.empty())
        return found.problem;
    return store.change(found.id, edit).problem;
}

std::string AccountEdits::_change_char(const std::string& reference, const std::string& character,
    const Function<std::string(Record account, Record character)>& edit)
{
    return _change(reference, [&](Record account) {
        Record found = CharacterRecord::find_by_name(account, character);
        return found.is_empty() ? format("Charakter %s gibt es im Konto %s nicht.", character, reference)
                                : edit(account, found);
    });
}

// --- Commands ----------------------------------------------------------------------------------

struct AccountEdits::Arguments {
    const std::vector<std::string>& fields; // the command's name, the account, then these
    const std::string& account() const { return fields[1]; }
    const std::string& text(std::size_t index) const { return fields[2 + index]; }
    int number(std::size_t index) const
    {
        int number = 0;
        read_whole(text(index), number);
        return number;
    }
    bool fit(std::string_view kinds) const
    {
        int number = 0;
        for (std::size_t i = 0; i < kinds.size(); ++i)
            if (fields.size() <= 2 + i || (kinds[i] == 'n' && !read_whole(text(i), number)))
                return false;
        return true;
    }
};

struct AccountEdits::Command {
    const char* name;
    const char* arguments; // t is a text, n a whole number
    const char* missing;   // what is said then
    std::string (*run)(AccountEdits& edits, const Arguments& with);
    // Those whose first argument is a character
    std::string (*change)(const AccountEdits& edits, const Arguments& with, Record account, Record character) = nullptr;
};

const std::vector<AccountEdits::Command> AccountEdits::COMMANDS = {
    {"kick", "", "", [](auto& edits, auto& with) { return edits._find(with.account()).problem; }}, // as before all
    {"rename_account", "t", "Neuer Name fehlt.",
        [](auto& edits, auto& with) { return edits.rename_account(with.account(), with.text(0)); }},
    {"delete_account", "", "", [](auto& edits, auto& with) { return edits.remove_account(with.account()); }},
    {"set_password", "t", "Passwort fehlt.",
        [](auto& edits, auto& with) { return edits.set_password(with.account(), with.text(0), false); }},
    {"set_password_otp", "t", "Passwort fehlt.",
        [](auto& edits, auto& with) { return edits.set_password(with.account(), with.text(0), true); }},
    {"set_gm", "t", "Stufe fehlt (aus, tester, gm).",
        [](auto& edits, auto& with) { return edits.set_gm(with.account(), with.text(0)); }},
    {"rename_char", "tt", "Name fehlt.",
        [](auto& edits, auto& with) { return edits.rename_char(with.account(), with.text(0), with.text(1)); }},
    {"delete_char", "t", "Charakter fehlt.", nullptr,
        [](auto&, auto&, Record account, Record character) -> std::string {
            account.array("chars").remove(CharacterRecord::index_of(account, character.text("id")));
            return "";
        }},
    {"set_faction", "tn", "Fraktion fehlt.", nullptr,
        [](auto& edits, auto& with, Record, Record character) -> std::string {
            const int faction = with.number(1);
            if (faction < 0 || faction > 3)
                return "Fraktion ungueltig (0 Blau, 1 Rot, 2 Gelb, 3 Gruen).";
            edits.families.migrate(character.make_record("quests"), character.whole("faction"), faction);
            character.set("faction", faction);
            return "";
        }},
    {"set_level", "tnn", "Level oder XP fehlt.", nullptr,
        [](auto&, auto& with, Record, Record character) -> std::string {
            if (with.number(1) < 1 || with.number(2) < 0)
                return "Level ab 1, XP ab 0.";
            character.set("level", with.number(1));
            character.set("xp", with.number(2));
            return "";
        }},
    {"clear_bans", "t", "Charakter fehlt.", nullptr,
        [](auto&, auto&, Record, Record character) -> std::string {
            character.record("quests").remove("hausverbote");
            return "";
        }},
    {"give_item", "ttn", "Item oder Menge fehlt.", nullptr,
        [](auto& edits, auto& with, Record, Record character) {
            return edits._give_item(character, with.text(1), with.number(2));
        }},
    {"remove_item", "tnn", "Platz oder Menge fehlt.", nullptr,
        [](auto& edits, auto& with, Record, Record character) {
            return edits._remove_item(character, with.number(1) - 1, with.number(2));
        }},
    {"clear_bag", "t", "Charakter fehlt.", nullptr,
        [](auto&, auto&, Record, Record character) -> std::string {
            character.set("bag", ItemBag().stored());
            Array bar;
            bar.resize(CharacterRecord::BAR_SIZE, "");
            character.set("bar", bar);
            return "";
        }},
    {"set_bar", "tnt", "Schacht oder Item fehlt.", nullptr,
        [](auto& edits, auto& with, Record, Record character) {
            return edits._set_bar(character, with.number(1) - 1, with.text(2) == "-" ? "" : with.text(2));
        }},
};

std::string AccountEdits::run(const std::vector<std::string>& fields)
{
    if (fields.size() < 2)
        return "Befehl unvollstaendig.";
    const Arguments with{fields};
    for (const Command& command : COMMANDS) {
        if (command.name != fields[0])
            continue;
        if (!with.fit(command.arguments))
            return command.missing;
        if (command.run)
            return command.run(*this, with);
        return _change_char(with.account(), with.text(0),
            [&](Record account, Record character) { return command.change(*this, with, account, character); });
    }
    return format("Unbekannter Befehl %s.", fields[0]);
}

std::string AccountEdits::rename_account(const std::string& reference, const std::string& name)
{
    const AccountStore::Found found = _find(reference);
    if (found.id.empty())
        return found.problem;
    if (std::string problem = AccountRules::check_account_name(name); !problem.empty())
        return problem;
    return store
        .change_names(found.id,
            [&](Record account, const AccountIndex& others) -> std::string {
                int tag = account.whole("tag");
                if (tag <= 0 || others.has_tag(lower_case(name), tag, found.id))
                    tag = others.free_tag(lower_case(name));
                if (tag == 0)
                    return "Für diesen Namen gibt es keine freie Nummer mehr.";
                account.set("name", name);
                account.set("tag", tag);
                return "";
            })
        .problem;
}

std::string AccountEdits::remove_account(const std::string& reference)
{
    const AccountStore::Found found = _find(reference);
    if (found.id.empty())
        return found.problem;
    return store.remove(found.id) ? "" : "Konto konnte nicht geloescht werden.";
}

std::string AccountEdits::set_password(const std::string& reference, const std::string& password, bool once)
{
    return _change(reference, [&](Record account) -> std::string {
        if (std::string problem = AccountRules::check_password(password); !problem.empty())
            return problem;
        AccountLogin::set_password(account, password);
        if (once) {
            account.set("reset_pending", true);
            account.set("reset_until", unix_time() + RESET_HOURS * 3600);
        }
        return "";
    });
}

std::string AccountEdits::set_gm(const std::string& reference, const std::string& level)
{
    std::string name = lower_case(trimmed(level));
    return _change(reference, [&](Record account) -> std::string {
        if (name != GmMode::NAMES[GmMode::level_of(name)])
            return "Stufe ungueltig (aus, tester oder gm).";
        if (name == GmMode::NAMES[GmMode::OFF])
            account.remove("gm");
        else
            account.set("gm", name);
        return "";
    });
}

std::string AccountEdits::rename_char(
    const std::string& reference, const std::string& character, const std::string& name)
{
    const AccountStore::Found found = _find(reference);
    if (found.id.empty())
        return found.problem;
    return store
        .change_names(found.id,
            [&](Record account, const AccountIndex& others) -> std::string {
                Record renamed = CharacterRecord::find_by_name(account, character);
                if (renamed.is_empty())
                    return format("Charakter %s gibt es im Konto %s nicht.", character, reference);
                if (std::string problem = AccountRules::check_char_name(name); !problem.empty())
                    return problem;
                if (!same_ignoring_case(renamed.text("name"), name) && others.has_character(name))
                    return format("Den Namen %s gibt es schon.", name);
                renamed.set("name", name);
                return "";
            })
        .problem;
}

std::string AccountEdits::_give_item(Record character, const std::string& item, int amount) const
{
    const ItemType& type = items.type(item);
    ItemBag bag(character.array("bag"));
    if (!type.is_known())
        return format("Item %s gibt es nicht.", item);
    if (amount < 1)
        return "Menge ab 1.";
    if (type.is_unique && bag.count(item) > 0)
        return format("%s gibt es nur einmal pro Spieler und er hat es schon.", type.name);
    amount = type.is_unique ? 1 : amount;
    if (int room = bag.space_for(type); room < amount)
        return format("Nur %d von %d passen in die Tasche.", room, amount);
    bag.put(type, amount);
    return "";
}

std::string AccountEdits::_remove_item(Record character, int slot, int amount) const
{
    ItemBag bag(character.array("bag"));
    if (slot < 0 || slot >= ItemBag::SIZE || bag[slot].is_empty())
        return format("Auf Platz %d liegt nichts.", slot + 1);
    BagEntry entry = bag[slot];
    std::string item = entry.item();
    entry.set_count(amount <= 0 ? 0 : entry.count() - amount);
    clean_bar(character, item);
    return "";
}

std::string AccountEdits::_set_bar(Record character, int slot, const std::string& item) const
{
    Array bar = character.array("bar");
    const ItemType& type = items.type(item);
    if (slot < 0 || slot >= bar.size())
        return format("Schacht 1 bis %d.", bar.size());
    if (!item.empty() && ItemBag(character.array("bag")).count(item) == 0)
        return format("%s liegt nicht in der Tasche.", items.item_name(item));
    if (!item.empty() && !type.belongs_on_bar())
        return format("%s kann nicht auf die Aktionsleiste.", items.item_name(item));
    for (int other = 0; other < bar.size(); ++other)
        if (!item.empty() && bar[other].text() == item)
            bar.set(other, "");
    bar.set(slot, item);
    return "";
}
