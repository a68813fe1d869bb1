#include "game/play/realm/account_edits.h"

#include "base/calendar.h"
#include "base/letters.h"
#include "base/text.h"
#include "game/play/items/item_bag.h"
#include "game/play/realm/account_login.h"
#include "game/play/realm/account_rules.h"
#include "game/play/realm/character_record.h"
#include "game/play/realm/gm_mode.h"

#include <charconv>

static constexpr double RESET_HOURS = 24;

// Numbers come from people. What isn't one changes nothing, instead of counting as 0.
static bool read_whole(std::string_view text, int& number)
{
    text = trimmed(text);
    auto [end, problem] = std::from_chars(text.data(), text.data() + text.size(), number);
    return problem == std::errc() && end == text.data() + text.size();
}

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

std::string AccountEdits::run(const std::vector<std::string>& fields)
{
    if (fields.size() < 2)
        return "Befehl unvollstaendig.";
    const std::string &command = fields[0], &account = fields[1];
    auto field = [&](std::size_t index) { return fields.size() > index ? fields[index] : ""; };
    bool has_two = fields.size() > 2, has_three = fields.size() > 3, has_four = fields.size() > 4;
    int first = 0, second = 0;
    auto on_char = [&](const char* missing, bool is_complete, auto edit) {
        return is_complete ? _change_char(account, field(2), edit) : std::string(missing);
    };

    if (command == "kick")
        return "";
    if (command == "rename_account")
        return has_two ? rename_account(account, field(2)) : "Neuer Name fehlt.";
    if (command == "delete_account")
        return remove_account(account);
    if (command == "set_password" || command == "set_password_otp")
        return has_two ? set_password(account, field(2), command == "set_password_otp") : "Passwort fehlt.";
    if (command == "rename_char")
        return has_three ? rename_char(account, field(2), field(3)) : "Name fehlt.";
    if (command == "delete_char")
        return on_char("Charakter fehlt.", has_two, [](const Record& record, const Record& character) -> std::string {
            record.array("chars").remove(CharacterRecord::index_of(record, character.text("id")));
            return "";
        });
    if (command == "set_faction")
        return on_char("Fraktion fehlt.", has_three && read_whole(field(3), first),
            [&](const Record&, Record character) -> std::string {
                if (first < 0 || first > 3)
                    return "Fraktion ungueltig (0 Blau, 1 Rot, 2 Gelb, 3 Gruen).";
                families.migrate(character.make_record("quests"), character.whole("faction"), first);
                character.set("faction", first);
                return "";
            });
    if (command == "give_item")
        return on_char("Item oder Menge fehlt.", has_four && read_whole(field(4), first),
            [&](const Record&, const Record& character) { return _give_item(character, field(3), first); });
    if (command == "remove_item")
        return on_char("Platz oder Menge fehlt.",
            has_four && read_whole(field(3), first) && read_whole(field(4), second),
            [&](const Record&, const Record& character) { return _remove_item(character, first - 1, second); });
    if (command == "clear_bag")
        return on_char("Charakter fehlt.", has_two, [](const Record&, Record character) -> std::string {
            character.set("bag", ItemBag().stored());
            Array bar;
            bar.resize(CharacterRecord::BAR_SIZE, "");
            character.set("bar", bar);
            return "";
        });
    if (command == "set_bar")
        return on_char("Schacht oder Item fehlt.", has_four && read_whole(field(3), first),
            [&](const Record&, const Record& character) {
                return _set_bar(character, first - 1, field(4) == "-" ? "" : field(4));
            });
    if (command == "set_gm")
        return has_two ? set_gm(account, field(2)) : "Stufe fehlt (aus, tester, gm).";
    if (command == "clear_bans")
        return on_char("Charakter fehlt.", has_two, [](const Record&, const Record& character) -> std::string {
            character.record("quests").remove("hausverbote");
            return "";
        });
    if (command == "set_level")
        return on_char("Level oder XP fehlt.", has_four && read_whole(field(3), first) && read_whole(field(4), second),
            [&](const Record&, Record character) -> std::string {
                if (first < 1 || second < 0)
                    return "Level ab 1, XP ab 0.";
                character.set("level", first);
                character.set("xp", second);
                return "";
            });
    return format("Unbekannter Befehl %s.", command);
}

std::string AccountEdits::rename_account(const std::string& reference, const std::string& name)
{
    if (std::string problem = AccountRules::check_account_name(name); !problem.empty())
        return problem;
    const AccountStore::Found found = _find(reference);
    if (found.id.empty())
        return found.problem;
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
    if (std::string problem = AccountRules::check_password(password); !problem.empty())
        return problem;
    return _change(reference, [&](Record account) -> std::string {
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
    if (name != GmMode::NAMES[GmMode::level_of(name)])
        return "Stufe ungueltig (aus, tester oder gm).";
    return _change(reference, [&](Record account) -> std::string {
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
    if (std::string problem = AccountRules::check_char_name(name); !problem.empty())
        return problem;
    const AccountStore::Found found = _find(reference);
    if (found.id.empty())
        return found.problem;
    return store
        .change_names(found.id,
            [&](Record account, const AccountIndex& others) -> std::string {
                Record renamed = CharacterRecord::find_by_name(account, character);
                if (renamed.is_empty())
                    return format("Charakter %s gibt es im Konto %s nicht.", character, reference);
                if (!same_ignoring_case(renamed.text("name"), name) && !others.with_character(lower_case(name)).empty())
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
