#include "game/play/realm/account_leases.h"

#include "base/calendar.h"
#include "files/file.h"
#include "files/json.h"
#include "system/crypto.h"

static constexpr double HANGS = 20; // seconds without a sign of life

AccountLeases::AccountLeases(const std::string& realm_folder)
    : _file(realm_folder + "/sitzungen.json")
    , _servers(realm_folder + "/server/")
    , _own_id(random_hex(8))
    , _life(_servers + _own_id, 1)
{
    // Servers that were killed leave theirs behind. One that is just starting may not have locked its own yet.
    for (const std::string& server : files_in(_servers, ""))
        if (unix_time() - file_changed(_servers + server) > HANGS && FileLock::is_free(_servers + server))
            delete_file(_servers + server);
}

AccountLeases::~AccountLeases() { delete_file(_servers + _own_id); }

bool AccountLeases::_is_alive(const std::string& server) const
{
    std::string file = _servers + server;
    if (server == _own_id)
        return true;
    if (server.empty() || FileLock::is_free(file)) {
        delete_file(file);
        return false;
    }
    return unix_time() - file_changed(file) < HANGS;
}

bool AccountLeases::take(const std::string& account, const std::string& reason)
{
    Record leases = read_json(_file), lease = leases.record(account);
    std::string holder = lease.text("server");
    if (holder == _own_id)
        return true;
    bool is_taken = _is_alive(holder);
    if (is_taken && lease.has("grund"))
        return false; // asked already
    if (is_taken)
        lease.set("grund", reason);
    else
        leases.set(account, Record{{"server", _own_id}});
    write_file(_file, to_json(leases, JsonStyle::INDENTED));
    return !is_taken && has(account);
}

bool AccountLeases::has(const std::string& account) const
{
    return read_json(_file).record(account).text("server") == _own_id;
}

void AccountLeases::give_back(const std::string& account)
{
    Record leases = read_json(_file);
    if (leases.record(account).text("server") != _own_id)
        return;
    leases.remove(account);
    write_file(_file, to_json(leases, JsonStyle::INDENTED));
}

std::vector<AccountLeases::Wanted> AccountLeases::wanted() const
{
    std::vector<Wanted> result;
    for (const auto& [account, lease] : read_json(_file))
        if (lease.record().text("server") == _own_id && lease.record().has("grund"))
            result.push_back({account, lease.record().text("grund")});
    return result;
}

void AccountLeases::show_life() const { touch_file(_servers + _own_id); }
