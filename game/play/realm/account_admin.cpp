#include "game/play/realm/account_admin.h"

#include "base/calendar.h"
#include "base/letters.h"
#include "base/text.h"
#include "files/file.h"
#include "game/play/realm/account_edits.h"
#include "game/play/realm/realm_session.h"
#include "scene/tree.h"

#include <set>

static constexpr double CHECK_INTERVAL = 2, LIST_INTERVAL = 5, WAIT_SECONDS = 15;
static constexpr long long RES_MAX_BYTES = 65536;
static constexpr const char* KICK_MESSAGE = "Dein Konto wird vom Admin bearbeitet. Bitte melde dich gleich neu an.";

static std::string cell(std::string_view text) { return one_line(text); } // tabs and line breaks part the fields

void AccountAdmin::setup(const std::string& log_folder)
{
    _folder = log_folder;
    make_folder(_folder);
    if (!append_file(_folder + "/accounts.cmd", "", Readers::ONLY_OWNER) // there may be passwords in it
        || !append_file(_folder + "/accounts.res", ""))
        warn("Realm: In %s kann der Server nicht schreiben, Befehle in accounts.cmd liest er nicht.",
            absolute_path(_folder));
    if (file_size(_folder + "/accounts.res") > RES_MAX_BYTES)
        write_file(_folder + "/accounts.res", "");
    _write_lists();
    call_every(LIST_INTERVAL, [this] { _write_lists(); });
    call_every(CHECK_INTERVAL, [this] { _read_commands(); });
}

void AccountAdmin::frame(double)
{
    if (!_waiting.empty() && !_is_running)
        _run_all();
}

void AccountAdmin::_write_lists()
{
    std::string online;
    for (const RealmSession::Online& player : _realm.online_list())
        online += cell(player.account) + '\t' + cell(player.character) + '\t' + std::to_string(player.peer) + '\n';
    std::string items;
    const ItemCatalog& catalog = ItemCatalog::of(*this);
    if (catalog.size() != _items_written)
        for (const auto& [id, type] : catalog.types())
            items += id + '\t' + cell(type.name) + '\t' + type.art + '\t' + std::to_string(type.max_stack) + '\t'
                + (type.is_unique ? '1' : '0') + '\n';
    _items_written = catalog.size();
    Workers::of(*this).add(
        [folder = _folder, online, items] {
            write_file(folder + "/accounts_online.txt", online);
            if (!items.empty())
                write_file(folder + "/accounts_items.txt", items);
        },
        {});
}

void AccountAdmin::_read_commands()
{
    std::string file = _folder + "/accounts.cmd", taken = file + ".jetzt";
    if (file_size(file) <= 0 && file_size(taken) < 0)
        return;
    FileLock lock(file + ".sperre", 0); // servers may share a folder, but each command runs once
    if (!lock.is_held())
        return;
    // Taken away first, so that no line is lost that a tool writes meanwhile. A server that ended over it reads it now.
    if (file_size(taken) < 0 && (file_size(file) <= 0 || !rename_file(file, taken)))
        return;
    std::string text = read_file(taken);
    delete_file(taken);
    append_file(file, "", Readers::ONLY_OWNER);
    for (const std::string& line : split(text, '\n')) {
        std::string_view whole = line;
        while (!whole.empty() && (whole.back() == '\r' || whole.back() == ' ' || whole.back() == '\t'))
            whole.remove_suffix(1);
        std::vector<std::string> fields = split(whole, '\t');
        if (fields.size() < 2 || fields[0].empty())
            continue;
        std::string id = fields[0];
        fields.erase(fields.begin());
        _waiting.push_back({id, fields});
    }
}

void AccountAdmin::add_web(std::int64_t id, const std::vector<std::string>& fields)
{
    for (const Command& command : _waiting)
        if (command.is_from_web && command.id == std::to_string(id))
            return;
    _waiting.push_back({std::to_string(id), fields, true});
}

std::vector<std::int64_t> AccountAdmin::open_web_commands() const
{
    std::vector<std::int64_t> ids;
    for (const Command& command : _waiting)
        if (command.is_from_web)
            ids.push_back(std::stoll(command.id));
    return ids;
}

// In the order in which they came, but nobody waits for a command about somebody else.
Task<> AccountAdmin::_run_all()
{
    _is_running = true;
    std::set<std::string> busy, held;
    for (std::size_t i = 0; i < _waiting.size();) {
        Command command = _waiting[i];
        std::string problem = "Befehl unvollstaendig.", id;
        if (command.fields.size() > 1) {
            Task<AccountStore::Found> finding = _realm.in_store(
                [reference = command.fields[1]](AccountStore& store) { return store.resolve(reference); });
            AccountStore::Found found = co_await finding;
            id = found.id;
            // Whoever plays with it, here or on another server, has to stop first: he would overwrite the change.
            bool is_free = id.empty() || held.count(id);
            if (!is_free && !busy.count(id)) {
                Task<bool> taking = _realm.take_account(id, KICK_MESSAGE, 0.1);
                is_free = co_await taking;
                if (is_free)
                    held.insert(id);
            }
            if (!is_free && unix_time() - command.since < WAIT_SECONDS) {
                busy.insert(id);
                ++i;
                continue;
            }
            problem = "Konto ist noch online, Spieler konnte nicht getrennt werden.";
            if (is_free) {
                auto edits = [fields = command.fields, items = ItemCatalog::of(*this),
                                 families = tree().keep<QuestFamilies>()](AccountStore& store) {
                    return AccountEdits{store, items, families}.run(fields);
                };
                Task<std::string> editing = _realm.in_store(edits);
                problem = co_await editing;
            }
        }
        _waiting.erase(_waiting.begin() + static_cast<std::ptrdiff_t>(i));
        _finish(command, problem);
    }
    for (const std::string& id : held)
        _realm.release_account(id);
    co_await after(0.2);
    _is_running = false;
}

void AccountAdmin::_finish(const Command& command, const std::string& problem)
{
    const char* status = problem.empty() ? "ok" : "fehler";
    if (command.is_from_web) {
        web_results.push_back({std::stoll(command.id), problem.empty(), problem});
        print("Realm: Web-Panel-Befehl %s %s: %s %s", command.id, cell(command.fields[0]), status, problem);
        web_command_done();
    } else
        append_file(_folder + "/accounts.res", cell(command.id) + '\t' + status + '\t' + cell(problem) + '\n');
}
