#include "game/play/realm/account_login.h"

#include "base/calendar.h"
#include "base/letters.h"
#include "game/play/realm/account_rules.h"
#include "system/crypto.h"

#include <algorithm>

namespace {

std::string now_text() { return date_time_text(local_moment(unix_time())); }

void forget_secrets(Record account)
{
    account.set("tokens", Array());
    account.remove("reset_pending");
    account.remove("reset_until");
}

} // namespace

std::string AccountLogin::problem_of(const NewAccount& wanted)
{
    std::string problem = AccountRules::check_account_name(wanted.name);
    if (problem.empty())
        problem = AccountRules::check_password(wanted.password);
    if (problem.empty() && !wanted.may_be_reserved && AccountRules::is_reserved(wanted.name))
        problem = "Diesen Namen kannst du nicht wählen.";
    return problem;
}

AccountStore::Changed AccountLogin::create(AccountStore& store, const NewAccount& wanted)
{
    if (std::string problem = problem_of(wanted); !problem.empty())
        return {problem};

    // Before the lock, since it takes its time.
    Record secrets;
    set_password(secrets, wanted.password);
    std::string email_hash = wanted.is_unverified ? store.email_hash(wanted.email) : "";
    return store.change_names("", [&](Record account, const AccountIndex& others) -> std::string {
        int tag = others.free_tag(lower_case(wanted.name));
        if (tag == 0)
            return "Für diesen Namen gibt es keine freie Nummer mehr. Bitte einen anderen Namen wählen.";
        auto now = static_cast<std::int64_t>(unix_time());
        account.set("id", random_hex(16));
        account.set("name", wanted.name);
        account.set("tag", tag);
        for (const char* key : {"salt", "hash", "rounds"})
            account.set(key, secrets[key]);
        account.set("created", now_text());
        account.set("created_unix", now);
        account.set("chars", Array());
        if (!wanted.is_unverified)
            return "";
        account.set("status", "unbestaetigt");
        account.set("verify_lock", now + 7 * 86400);
        account.set("verify_delete", now + 30 * 86400);
        account.set("web_sent", false);
        account.set("email_pending", wanted.email);
        if (!email_hash.empty())
            account.set("email_login_hash", email_hash);
        return "";
    });
}

AccountLogin::Result AccountLogin::by_password(
    AccountStore& store, const std::string& reference, const std::string& password)
{
    AccountStore::Found found = store.resolve(reference);
    if (found.id.empty() || letter_count(password) > AccountRules::PASSWORD_MAX)
        return {Result::REFUSED, "", found.problem};
    Record account = store.load(found.id);
    if (!has_password(account, password))
        return {Result::REFUSED, found.id};
    if (account.flag("reset_pending") && unix_time() > account.number("reset_until"))
        return {Result::EXPIRED, found.id};
    if (AccountRules::is_locked(account))
        return {Result::LOCKED, found.id};
    store.change(found.id, [](Record newest) -> std::string {
        newest.set("last_login", now_text());
        return "";
    });
    return {Result::ACCEPTED, found.id};
}

AccountLogin::Result AccountLogin::by_token(AccountStore& store, const std::string& reference, const std::string& token)
{
    if (token.size() != TOKEN_LENGTH)
        return {};
    AccountStore::Found found = store.resolve(reference);
    if (found.id.empty())
        return {};
    std::string hash = sha256(token);
    bool is_known = false;
    auto use = [&](Record account) -> std::string {
        is_known = false;
        for (Record& entry : account.array("tokens").records())
            if (!is_known && same_secret(entry.text("hash"), hash) && !AccountRules::is_locked(account)) {
                is_known = true;
                entry.set("used", now_text());
                account.set("last_login", now_text());
            }
        return is_known ? "" : "unbekannt";
    };
    if (store.is_read_only())
        use(store.load(found.id));
    else
        store.change(found.id, use);
    return is_known ? Result{Result::ACCEPTED, found.id} : Result{};
}

bool AccountLogin::has_password(const Record& account, const std::string& password)
{
    // The rounds come from a file: a wrong number there must not keep the server busy for ever.
    int rounds = std::min(account.whole("rounds", HASH_ROUNDS), 10 * HASH_ROUNDS);
    return letter_count(password) <= AccountRules::PASSWORD_MAX
        && same_secret(account.text("hash"), slow_hash(password, account.text("salt"), rounds));
}

void AccountLogin::set_password(Record account, const std::string& password)
{
    std::string salt = random_hex(16);
    account.set("salt", salt);
    account.set("hash", slow_hash(password, salt, HASH_ROUNDS));
    account.set("rounds", HASH_ROUNDS);
    forget_secrets(account);
}

std::string AccountLogin::set_password_hash(
    Record account, const std::string& salt, const std::string& hash, int rounds)
{
    if (rounds != HASH_ROUNDS || !is_hex(salt, 32) || !is_hex(hash, 64))
        return "Ungueltiger Passwort-Hash.";
    account.set("salt", salt);
    account.set("hash", hash);
    account.set("rounds", rounds);
    forget_secrets(account);
    return "";
}

std::string AccountLogin::new_token(Record account, const std::string& device)
{
    std::string token = random_hex(TOKEN_LENGTH / 2), now = now_text();
    std::vector<Record> entries = account.array("tokens").records();
    // First in the list, so that among equally old ones the new token stays.
    entries.insert(entries.begin(),
        Record{{"hash", sha256(token)}, {"device", first_letters(device, 12)}, {"created", now}, {"used", now}});
    std::stable_sort(entries.begin(), entries.end(),
        [](const Record& a, const Record& b) { return a.text("used") > b.text("used"); });
    Array kept;
    for (const Record& entry : entries)
        if (kept.size() < MAX_TOKENS)
            kept.append(entry);
    account.set("tokens", kept);
    return token;
}

void AccountLogin::forget_token(Record account, const std::string& token)
{
    Array kept;
    for (const Record& entry : account.array("tokens").records())
        if (entry.text("hash") != sha256(token))
            kept.append(entry);
    account.set("tokens", kept);
}

void AccountLogin::mark_verified(Record account, const std::string& email_hash)
{
    account.set("status", "aktiv");
    account.set("email_hash", email_hash);
    for (const char* key : {"verify_lock", "verify_delete", "email_pending", "email_login_hash", "web_sent",
             "web_error", "email_nachtrag"})
        account.remove(key);
}
