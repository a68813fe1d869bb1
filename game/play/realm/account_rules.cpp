#include "game/play/realm/account_rules.h"

#include "base/calendar.h"
#include "base/letters.h"
#include "base/text.h"

namespace {

bool is_name_letter(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9'); }

bool is_plain(std::string_view name, bool with_blanks)
{
    for (char c : name)
        if (!is_name_letter(c) && !(with_blanks && c == ' '))
            return false;
    return true;
}

bool has_length(std::string_view text, int least, int most)
{
    int length = letter_count(text);
    return length >= least && length <= most;
}

} // namespace

std::string AccountRules::check_account_name(std::string_view name)
{
    if (!has_length(name, NAME_MIN, NAME_MAX))
        return format("Der Benutzername muss %d bis %d Zeichen lang sein.", NAME_MIN, NAME_MAX);
    return is_plain(name, false) ? "" : "Der Benutzername darf nur a-z, A-Z und 0-9 enthalten.";
}

std::string AccountRules::check_char_name(std::string_view name)
{
    if (!has_length(name, NAME_MIN, NAME_MAX))
        return format("Der Name muss %d bis %d Zeichen lang sein.", NAME_MIN, NAME_MAX);
    if (name.front() == ' ' || name.back() == ' ')
        return "Der Name darf nicht mit einem Leerzeichen beginnen oder enden.";
    if (name.find("  ") != name.npos)
        return "Im Namen dürfen keine zwei Leerzeichen hintereinander stehen.";
    return is_plain(name, true) ? "" : "Der Name darf nur a-z, A-Z, 0-9 und Leerzeichen enthalten.";
}

std::string AccountRules::check_password(std::string_view password)
{
    return has_length(password, PASSWORD_MIN, PASSWORD_MAX)
        ? ""
        : format("Das Passwort muss %d bis %d Zeichen lang sein.", PASSWORD_MIN, PASSWORD_MAX);
}

std::string AccountRules::check_email(std::string_view address)
{
    address = trimmed(address);
    if (address.empty())
        return "Bitte eine E-Mail-Adresse angeben.";
    if (letter_count(address) > EMAIL_MAX)
        return "Die E-Mail-Adresse ist zu lang.";
    std::size_t at = address.find('@');
    std::string_view domain = address.substr(std::min(at, address.size() - 1) + 1);
    std::size_t point = domain.find('.', 1);
    bool is_sound = at != 0 && at != address.npos && domain.find('@') == domain.npos && point != domain.npos
        && domain.size() > point + 1;
    for (char c : address)
        is_sound &= c != '"' && c != '\\' && c != '<' && c != '>' && c != ',' && c != ';'
            && static_cast<unsigned char>(c) > ' ' && c != 0x7F;
    return is_sound ? "" : "Die E-Mail-Adresse sieht nicht richtig aus.";
}

bool AccountRules::is_reserved(std::string_view name)
{
    for (const char* reserved : {"admin", "administrator", "gm", "gamemaster", "moderator", "mod", "support", "system",
             "server", "mosswickworks", "mww", "rufmark", TEST_USER})
        if (same_ignoring_case(name, reserved))
            return true;
    return false;
}

std::string AccountRules::rufmark(const Record& account)
{
    int tag = account.whole("tag");
    return tag > 0 ? account.text("name") + "#" + std::to_string(tag) : account.text("name");
}

bool AccountRules::is_verified(const Record& account) { return account.text("status", "aktiv") == "aktiv"; }

bool AccountRules::is_locked(const Record& account)
{
    return !is_verified(account) && unix_time() >= account.number("verify_lock");
}

bool AccountRules::has_email(const Record& account) { return !account.text("email_hash").empty(); }
