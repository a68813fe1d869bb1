#include "game/play/realm/account_store.h"

#include "base/calendar.h"
#include "base/letters.h"
#include "base/side_by_side.h"
#include "base/text.h"
#include "files/file.h"
#include "files/json.h"
#include "game/play/realm/account_rules.h"
#include "game/play/realm/character_record.h"
#include "system/crypto.h"

#include <algorithm>

static constexpr double LONGEST_WAIT = 10; // for another server that writes

static std::string lock_file(const std::string& data_folder) { return data_folder + "/realm/konten.sperre"; }

AccountStore::AccountStore(Settings settings)
    : _settings(std::move(settings))
    , _realm(_settings.data_folder + "/realm")
    , _folder(folder(_settings.data_folder))
    , _unfinished(_folder + "/angefangen")
{
    make_folder(_folder);
    if (!is_read_only()) {
        _leases = make<AccountLeases>(_realm);
        // The servers of a realm start together, and one of them converts.
        if (FileLock lock = _lock(); lock.is_held())
            _convert_old_files();
    }
    _read_all();
    _news = {};
    print("Realm: %d Konto/Konten, %d Charakter(e) in %s", all_ids().size(), character_count(), absolute_path(_folder));
}

FileLock AccountStore::_lock()
{
    FileLock lock(lock_file(_settings.data_folder), LONGEST_WAIT);
    return lock.is_held() && _finish_writing() ? std::move(lock) : FileLock();
}

// Reading

Record AccountStore::_read(const std::string& id) const
{
    Record account = read_json(file_of(id));
    if (account.is_empty())
        return account;
    // The id becomes a file's name: what stands in the file doesn't decide that.
    account.set("id", id);
    Array characters;
    for (const Record& character : account.array("chars").records())
        characters.append(CharacterRecord::normalize(character, _settings.badges));
    account.set("chars", characters);
    return account;
}

Record AccountStore::load(const std::string& id) const { return is_hex(id, 32) ? _read(id) : Record(); }

void AccountStore::_read_all()
{
    std::vector<std::string> ids;
    for (const std::string& name : files_in(_folder, ".json"))
        if (std::string id = base_name(name); is_hex(id, 32))
            ids.push_back(id);

    std::vector<AccountIndex::Entry> entries(ids.size());
    side_by_side(ids.size(), 200, [&](std::size_t i) {
        std::string stamp = file_stamp(file_of(ids[i]));
        if (Record account = read_json(file_of(ids[i])); !account.is_empty()) {
            entries[i] = AccountIndex::describe(account);
            entries[i].stamp = stamp;
        }
    });

    std::lock_guard guard(_mutex);
    for (std::size_t i = 0; i < ids.size(); ++i)
        if (!entries[i].stamp.empty())
            _index.entries[ids[i]] = std::move(entries[i]);
        else if (_unreadable.insert(ids[i]).second)
            warn(
                "Realm: Kontodatei nicht lesbar, niemand kann sich damit anmelden: %s", absolute_path(file_of(ids[i])));
}

bool AccountStore::can_write(const std::string& data_folder)
{
    make_folder(folder(data_folder));
    const FileLock lock(lock_file(data_folder), LONGEST_WAIT);
    const std::string probe = folder(data_folder) + "/schreibprobe", as_large_as_an_account(64 << 10, ' ');
    return lock.is_held() && write_file(probe, as_large_as_an_account) && delete_file(probe);
}

void AccountStore::refresh()
{
    std::set<std::string> there;
    for (const std::string& name : files_in(_folder, ".json")) {
        std::string id = base_name(name), stamp = file_stamp(file_of(id));
        if (!is_hex(id, 32) || stamp.empty())
            continue;
        there.insert(id);
        {
            std::lock_guard guard(_mutex);
            auto known = _index.entries.find(id);
            if (known != _index.entries.end() && known->second.stamp == stamp)
                continue;
        }
        Record account = read_json(file_of(id));
        if (account.is_empty()) {
            std::lock_guard guard(_mutex);
            if (_unreadable.insert(id).second)
                warn("Realm: Kontodatei nicht lesbar: %s", absolute_path(file_of(id)));
            continue;
        }
        AccountIndex::Entry entry = AccountIndex::describe(account);
        entry.stamp = stamp;
        std::lock_guard guard(_mutex);
        _unreadable.erase(id);
        _index.entries[id] = std::move(entry);
        _news.changed.insert(id);
    }
    std::lock_guard guard(_mutex);
    for (auto entry = _index.entries.begin(); entry != _index.entries.end();)
        if (there.count(entry->first))
            ++entry;
        else {
            _news.changed.erase(entry->first);
            _news.removed.insert(entry->first);
            entry = _index.entries.erase(entry);
        }
}

// Finding

AccountStore::Found AccountStore::resolve(std::string_view typed)
{
    typed = trimmed(typed);
    if (typed.empty() || letter_count(typed) > AccountRules::EMAIL_MAX)
        return {};
    std::string reference = lower_case(typed);
    std::string hash = reference.find('@') == std::string::npos ? "" : email_hash(reference);
    // A name alone must not find one of two accounts only because the other was made on another server.
    bool is_bare_name = reference.find_first_of("@#") == std::string::npos && !is_hex(typed, 32);
    for (bool looks_again : {false, true}) {
        if (is_bare_name && !looks_again)
            continue;
        if (looks_again)
            refresh();
        std::lock_guard guard(_mutex);
        if (_index.entries.count(std::string(typed)))
            return {std::string(typed)};
        if (reference.find('@') != std::string::npos) {
            if (std::string id = _index.with_email(hash); !id.empty())
                return {id};
        } else if (reference.find('#') != std::string::npos) {
            if (std::string id = _index.with_tag(reference); !id.empty())
                return {id};
        } else {
            std::vector<std::string> ids = _index.with_name(reference);
            if (ids.size() == 1)
                return {ids[0]};
            if (ids.size() > 1)
                return {"",
                    format(
                        "Der Name %s ist mehrfach vergeben. Bitte mit Nummer angeben (Name#1234).", one_line(typed))};
        }
    }
    return {};
}

std::vector<std::string> AccountStore::all_ids() const
{
    std::lock_guard guard(_mutex);
    std::set<std::string> ids = _unreadable;
    for (const auto& [id, entry] : _index.entries)
        ids.insert(id);
    return {ids.begin(), ids.end()};
}

int AccountStore::character_count() const
{
    std::lock_guard guard(_mutex);
    std::size_t count = 0;
    for (const auto& [id, entry] : _index.entries)
        count += entry.characters.size();
    return static_cast<int>(count);
}

std::string AccountStore::email_hash(std::string_view address) const
{
    return _settings.pepper.empty() ? "" : hmac_sha256(_settings.pepper, lower_case(trimmed(address)));
}

std::vector<std::string> AccountStore::ids_due_for_deletion() const
{
    std::lock_guard guard(_mutex);
    std::vector<std::string> ids;
    for (const auto& [id, entry] : _index.entries)
        if (entry.remove > 0 && unix_time() >= static_cast<double>(entry.remove))
            ids.push_back(id);
    return ids;
}

std::vector<std::string> AccountStore::ids_web_pending() const
{
    std::lock_guard guard(_mutex);
    std::vector<std::string> ids;
    for (const auto& [id, entry] : _index.entries)
        if (entry.is_web_pending)
            ids.push_back(id);
    return ids;
}

// Changing

bool AccountStore::_write(const Record& account)
{
    std::string id = account.text("id");
    if (!write_file(file_of(id), to_json(account, JsonStyle::INDENTED), Readers::ONLY_OWNER)) {
        warn("Realm: Konto nicht speicherbar: %s", absolute_path(file_of(id)));
        return false;
    }
    AccountIndex::Entry entry = AccountIndex::describe(account);
    entry.stamp = file_stamp(file_of(id));
    std::lock_guard guard(_mutex);
    _index.entries[id] = std::move(entry);
    _news.changed.insert(id);
    return true;
}

// Two accounts are two files. What shall be in both or in none is written down beside them first, and whoever locks the
// accounts next brings to an end what a server died over.
bool AccountStore::_write_together(const Array& accounts, const Street& street)
{
    const bool changes_street
        = !street.server.empty() && to_json(street.things) != to_json(things_on_street(street.server));
    if (accounts.size() == 1 && !changes_street)
        return _write(accounts[0].record());
    Record work{{"konten", accounts}};
    if (changes_street)
        work.set("strassen", Record{{street.server, street.things}});
    return write_file(_unfinished, to_json(work), Readers::ONLY_OWNER) && _finish_writing();
}

bool AccountStore::_finish_writing()
{
    if (!file_exists(_unfinished))
        return true;
    const Record work = read_json(_unfinished);
    for (const Record& account : work.array("konten").records())
        if (!_write(account))
            return false;
    for (const auto& [server, things] : work.record("strassen"))
        if (!write_file(_file_of_street(server), to_json(Record{{"dinge", things}}), Readers::ONLY_OWNER))
            return false;
    return delete_file(_unfinished);
}

AccountStore::Changed AccountStore::_store(Record account, std::string problem)
{
    if (problem.empty() && !_write(account))
        problem = NOT_SAVED;
    return problem.empty() ? Changed{"", account} : Changed{problem, load(account.text("id"))};
}

AccountStore::Changed AccountStore::change(const std::string& id, const Function<std::string(Record account)>& edit)
{
    if (is_read_only())
        return {"", load(id)};
    FileLock lock = _lock();
    Record account = load(id);
    if (!lock.is_held() || account.is_empty())
        return {NOT_SAVED};
    std::string problem = edit(account);
    return _store(account, problem);
}

AccountStore::Changed AccountStore::change_names(const std::string& id, const NamingEdit& edit)
{
    FileLock lock = _lock();
    Record account = id.empty() ? Record() : load(id);
    if (is_read_only() || !lock.is_held() || account.is_empty() != id.empty())
        return {NOT_SAVED, account};
    refresh();
    std::string problem;
    {
        std::lock_guard guard(_mutex);
        problem = edit(account, _index);
    }
    return _store(account, problem);
}

bool AccountStore::remove(const std::string& id, const Function<bool(const Record& account)>& still_wanted)
{
    FileLock lock = _lock();
    if (is_read_only() || !lock.is_held() || !is_hex(id, 32) || (still_wanted && !still_wanted(load(id)))
        || !delete_file(file_of(id)))
        return false;
    std::lock_guard guard(_mutex);
    _index.entries.erase(id);
    _news.changed.erase(id);
    _news.removed.insert(id);
    return true;
}

// Playing

bool AccountStore::take(const std::string& id, const std::string& reason)
{
    if (is_read_only())
        return true;
    FileLock lock = _lock();
    return lock.is_held() && _leases->take(id, reason);
}

bool AccountStore::give_back(const std::string& id)
{
    if (is_read_only())
        return true;
    FileLock lock = _lock();
    if (lock.is_held())
        _leases->give_back(id);
    return lock.is_held();
}

Array AccountStore::things_on_street(const std::string& server) const
{
    return read_json(_file_of_street(server)).array("dinge");
}

std::map<std::string, AccountStore::SaveResult> AccountStore::save_characters(
    const Characters& characters, const Street& street)
{
    std::map<std::string, SaveResult> results;
    for (const auto& [id, character] : characters)
        results[id] = is_read_only() ? SAVED : FAILED;
    if (is_read_only())
        return results;
    FileLock lock = _lock();
    if (!lock.is_held())
        return results;
    Array accounts;
    for (const auto& [id, character] : characters) {
        Record account = load(id);
        int index = CharacterRecord::index_of(account, character.text("id"));
        if (index < 0 || !_leases->has(id)) {
            results[id] = NOT_OURS;
            continue;
        }
        account.array("chars").set(index, CharacterRecord::normalize(character, _settings.badges));
        accounts.append(account);
    }
    if (accounts.size() > 0 && _write_together(accounts, street))
        for (const Record& account : accounts.records())
            results[account.text("id")] = SAVED;
    return results;
}

// For the web panel

AccountStore::News AccountStore::take_news()
{
    std::lock_guard guard(_mutex);
    return std::exchange(_news, {});
}

void AccountStore::put_back(const News& news)
{
    std::lock_guard guard(_mutex);
    for (const std::string& id : news.changed)
        if (_index.entries.count(id))
            _news.changed.insert(id);
    _news.removed.insert(news.removed.begin(), news.removed.end());
}

// Files were once named after their accounts.
void AccountStore::_convert_old_files()
{
    struct Old {
        std::string name;
        Record account;
    };
    std::vector<Old> old;
    for (const std::string& name : files_in(_folder, ".json"))
        if (!is_hex(base_name(name), 32))
            if (Record account = read_json(_folder + '/' + name); !account.is_empty())
                old.push_back({name, account});
    if (old.empty())
        return;
    _read_all(); // which tags are taken
    // Old files with a tag keep it, so they come before those that still get one.
    std::ranges::stable_partition(old, [](const Old& file) { return file.account.whole("tag") > 0; });
    std::string backup = _realm + "/konten_vor_umbau";
    int converted = 0;
    for (Old& file : old) {
        Record& account = file.account;
        if (!file_exists(backup + '/' + file.name))
            copy_file(_folder + '/' + file.name, backup + '/' + file.name, Readers::ONLY_OWNER);
        account.set("name", account.text("name", base_name(file.name)));
        std::string id = account.text("id");
        // A copy that somebody made by hand must not replace the account it was made of.
        if (is_hex(id, 32) && file_exists(file_of(id))) {
            warn("Realm: Kontodatei %s ist die Kopie eines anderen Kontos und bleibt liegen.", file.name);
            continue;
        }
        account.set("id", is_hex(id, 32) ? id : random_hex(16));
        if (account.whole("tag") <= 0)
            account.set("tag", _index.free_tag(lower_case(account.text("name"))));
        if (!account.has("created_unix"))
            account.set("created_unix", static_cast<std::int64_t>(unix_time()));
        if (!_write(account)) {
            print("Realm: Konto %s konnte beim Umbau nicht geschrieben werden.", account.text("name"));
            continue;
        }
        delete_file(_folder + '/' + file.name);
        ++converted;
    }
    print("Realm: %d Konto/Konten auf ID-Dateien umgestellt (Sicherung: %s).", converted, absolute_path(backup));
}
