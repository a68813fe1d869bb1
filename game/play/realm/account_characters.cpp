#include "game/play/realm/account_characters.h"

#include "base/calendar.h"
#include "base/letters.h"
#include "base/text.h"
#include "game/looks/figures/char_look.h"
#include "game/play/realm/account_rules.h"
#include "game/play/realm/char_rules.h"
#include "game/play/realm/character_record.h"
#include "system/crypto.h"

static bool is_faction(int faction) { return faction >= 0 && faction <= 3; }

// Disks fill up while people play: the reason stands for all that couldn't be written.
static AccountStore::Changed with_text(AccountStore::Changed changed, const char* not_saved)
{
    if (changed.problem == AccountStore::NOT_SAVED)
        changed.problem = not_saved;
    return changed;
}

AccountStore::Changed AccountCharacters::create(
    AccountStore& store, const std::string& account_id, const Wanted& wanted)
{
    auto edit = [&](Record account, const AccountIndex& others) -> std::string {
        if (std::string problem = AccountRules::check_char_name(wanted.name); !problem.empty())
            return problem;
        Array characters = account.make_array("chars");
        if (characters.size() >= AccountRules::MAX_CHARS)
            return format("Du hast schon %d Charaktere.", AccountRules::MAX_CHARS);
        if (!is_faction(wanted.faction))
            return "Bitte eine Fraktion wählen.";
        if (!CharRules::valid_sex(wanted.sex))
            return "Bitte Mann oder Frau wählen.";
        if (others.has_character(wanted.name))
            return format("Den Namen %s gibt es schon.", wanted.name);
        characters.append(
            CharacterRecord::normalize(Record{{"id", random_hex(6)}, {"name", wanted.name}, {"figure", wanted.figure},
                                           {"faction", wanted.faction}, {"uniform", wanted.uniform},
                                           {"sex", wanted.sex}, {"created", date_time_text(local_moment(unix_time()))}},
                Andenken(Record())));
        return "";
    };
    return with_text(store.change_names(account_id, edit), "Charakter konnte nicht gespeichert werden.");
}

AccountStore::Changed AccountCharacters::update(AccountStore& store, const std::string& account_id,
    const std::string& id, const Wanted& wanted, const QuestFamilies& families)
{
    auto edit = [&](Record account) -> std::string {
        Record character = CharacterRecord::find(account, id);
        if (character.is_empty())
            return "Charakter nicht gefunden.";
        if (!is_faction(wanted.faction))
            return "Bitte eine Fraktion wählen.";
        if (wanted.uniform < 0 || wanted.uniform > 2)
            return "Bitte eine Uniform wählen.";
        if (!wanted.sex.empty() && wanted.sex != character.text("sex")) {
            if (!CharRules::valid_sex(wanted.sex))
                return "Bitte Mann oder Frau wählen.";
            if (!character.text("sex").empty() && !CharRules::SEX_CHANGE_ALLOWED)
                return "Das Geschlecht ist fest und kann nicht mehr geändert werden.";
            character.set("sex", wanted.sex);
            character.set("look", CharLook::encode(CharRules::start_look(wanted.sex)));
        }
        families.migrate(character.make_record("quests"), character.whole("faction"), wanted.faction);
        character.set("faction", wanted.faction);
        character.set("uniform", wanted.uniform);
        return "";
    };
    return with_text(store.change(account_id, edit), "Änderung konnte nicht gespeichert werden.");
}

AccountStore::Changed AccountCharacters::remove(
    AccountStore& store, const std::string& account_id, const std::string& id)
{
    return store.change(account_id, [&](Record account) -> std::string {
        int index = CharacterRecord::index_of(account, id);
        account.array("chars").remove(index);
        return index < 0 ? "Charakter nicht gefunden." : "";
    });
}
