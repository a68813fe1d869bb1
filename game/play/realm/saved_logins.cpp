#include "game/play/realm/saved_logins.h"

#include "files/content.h"
#include "files/ini.h"

// [login] is the last one; each realm has a section of its own beside it. Older files know only [login].

static std::string path() { return user_path("login.cfg"); }
static std::string section_of(std::string_view realm) { return "login/" + std::string(realm); }

SavedLogins::Saved SavedLogins::find(std::string_view realm)
{
    Record file = read_ini(path()).sections;
    Record last = file.record("login");
    std::string last_realm = last.text("realm"), own = section_of(realm);
    bool has_own = !realm.empty() && (file.has(own) || last_realm != realm);
    Record login = has_own ? file.record(own) : last;
    return {has_own ? std::string(realm) : last_realm, login.text("user"), login.text("token")};
}

void SavedLogins::save(const std::string& realm, const std::string& user, const std::string& token)
{
    Record file = read_ini(path()).sections;
    Record last = file.make_record("login");
    if (std::string other = last.text("realm"); !other.empty() && other != realm && !file.has(section_of(other)))
        file.set(section_of(other), Record{{"user", last.text("user")}, {"token", last.text("token")}});
    file.set(section_of(realm), Record{{"user", user}, {"token", token}});
    file.set("login", Record{{"realm", realm}, {"user", user}, {"token", token}});
    write_secret_ini(path(), file);
}

void SavedLogins::forget(const std::string& realm)
{
    IniFile file = read_ini(path());
    if (!file)
        return;
    file.sections.remove(section_of(realm));
    if (file.sections.record("login").text("realm") == realm)
        file.sections.remove("login");
    write_secret_ini(path(), file.sections);
}
