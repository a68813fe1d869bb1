#include "game/play/realm/account_index.h"

#include "base/letters.h"
#include "base/random.h"
#include "game/play/realm/account_rules.h"

#include <algorithm>
#include <set>

AccountIndex::Entry AccountIndex::describe(const Record& account)
{
    bool is_verified = AccountRules::is_verified(account);
    Entry entry;
    entry.name = lower_case(account.text("name"));
    entry.tag = account.whole("tag");
    entry.email = account.text("email_hash");
    entry.created = account["created_unix"].long_whole();
    if (!is_verified) {
        entry.email_login = entry.email.empty() ? account.text("email_login_hash") : "";
        entry.lock = account["verify_lock"].long_whole();
        entry.remove = account["verify_delete"].long_whole();
        entry.is_web_pending = !account.flag("web_sent", true);
    }
    for (const Record& character : account.array("chars").records())
        entry.characters.push_back(lower_case(character.text("name")));
    return entry;
}

std::string AccountIndex::with_tag(std::string_view reference) const
{
    for (const auto& [id, entry] : entries)
        if (entry.tag > 0 && entry.name + "#" + std::to_string(entry.tag) == reference)
            return id;
    return "";
}

std::vector<std::string> AccountIndex::with_name(std::string_view name) const
{
    std::vector<std::string> ids;
    for (const auto& [id, entry] : entries)
        if (entry.name == name)
            ids.push_back(id);
    return ids;
}

std::string AccountIndex::with_email(std::string_view hash) const
{
    std::string oldest;
    for (const auto& [id, entry] : entries) {
        if (!hash.empty() && entry.email == hash)
            return id;
        if (!hash.empty() && entry.email_login == hash
            && (oldest.empty() || entry.created < entries.at(oldest).created))
            oldest = id;
    }
    return oldest;
}

bool AccountIndex::has_character(std::string_view name) const
{
    return std::ranges::any_of(
        entries, [&](const auto& row) { return std::ranges::count(row.second.characters, lower_case(name)) > 0; });
}

bool AccountIndex::has_tag(std::string_view name, int tag, std::string_view besides) const
{
    for (const auto& [id, entry] : entries)
        if (id != besides && entry.name == name && entry.tag == tag)
            return true;
    return false;
}

int AccountIndex::free_tag(std::string_view name) const
{
    constexpr int LEAST = 1000, MOST = 9999, MOST_LONG = 99999;
    std::set<int> used;
    for (const auto& [id, entry] : entries)
        if (entry.name == name)
            used.insert(entry.tag);
    Random random;
    for (int i = 0; i < 64; ++i)
        if (int tag = random.whole(LEAST, MOST); !used.count(tag))
            return tag;
    for (int tag = LEAST; tag <= MOST_LONG; ++tag)
        if (!used.count(tag))
            return tag;
    return 0;
}
