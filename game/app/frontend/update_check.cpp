#include "game/app/frontend/update_check.h"

#include "base/calendar.h"
#include "base/letters.h"
#include "base/text.h"
#include "files/content.h"
#include "files/file.h"
#include "files/ini.h"
#include "files/json.h"
#include "files/pack.h"
#include "game/core/net_config.h"
#include "game/play/session/download_server.h"
#include "system/command_line.h"
#include "system/crypto.h"
#include "system/http.h"
#include "system/process.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr double MANIFEST_TIMEOUT = 8;
constexpr int AUTO_RETRIES = 3;
constexpr double MEGABYTE = 1048576;
constexpr const char* INSTALLED_FILE = "installed.cfg";

std::string in_update_folder(const std::string& name) { return UpdateCheck::update_folder() + "/" + name; }

// It is replaced as a whole, so nobody else may have a folder of that name.
std::string unpacked_name(const std::string& pack) { return base_name(pack) + ".unpacked"; }

// Two games may update at once.
std::string part_file() { return in_update_folder(format("%d.part", own_process_id())); }

void delete_parts_of_the_dead()
{
    for (const std::string& name : files_in(UpdateCheck::update_folder(), ".part"))
        if (!process_is_alive(std::atoi(name.c_str())))
            delete_file(in_update_folder(name));
}

// The last part of a path on the server, if it can name a pack here.
std::string pack_name(const std::string& path)
{
    const std::string name = file_name(path);
    return name.size() > 4 && name.ends_with(".pck") && name[0] != '.' && is_content_name(name) ? name : "";
}

std::string host_of(std::string_view address)
{
    const std::size_t from = address.find("://");
    const std::string_view rest = from == std::string_view::npos ? address : address.substr(from + 3);
    return std::string(rest.substr(0, rest.find('/')));
}

} // namespace

UpdateSetup UpdateSetup::read(const CommandLine& line)
{
    UpdateSetup setup;
    setup.urls = download_servers(line);
    setup.launcher_page = WENDELMOOR_LAUNCHER_PAGE;
    setup.builtin_version = line.text("qovar-binary", NetConfig::builtin_version());
    setup.current_version = NetConfig::game_version();
#if defined(__ANDROID__)
    setup.platform = "android";
#elif defined(_WIN32)
    setup.platform = "windows";
#elif defined(__aarch64__)
    setup.platform = "arm64";
#else
    setup.platform = "linux";
#endif
    setup.from_loader = line.has("from-loader");
    const std::string program = program_path();
    const std::size_t dot = program.find_last_of("./");
    const std::string stem = program[dot] == '.' ? program.substr(0, dot) : program;
    setup.is_split_install = setup.platform != "android" && file_exists(stem + ".pck");
    setup.runs_pack = !line.main_pack.empty();
    return setup;
}

std::string UpdateCheck::update_folder() { return user_path("update"); }

std::string UpdateCheck::unpacked(const std::string& pack)
{
    for (const std::string& place : {folder_of(absolute_path(pack)), update_folder()}) { // the first may be read-only
        const std::string folder = place + '/' + unpacked_name(pack), mark = folder + "/.complete";
        if (file_exists(mark))
            return folder;
        delete_folder(folder); // what a crash may have left
        if (unpack(pack, folder) && write_file(mark, ""))
            return folder;
        delete_folder(folder);
    }
    return "";
}

void UpdateCheck::answer(int choice)
{
    if (const Owned<Answer<int>> waiting = std::move(_answer)) {
        asked("", {});
        waiting->give(choice);
    }
}

Task<int> UpdateCheck::_ask(std::string text, Choices choices)
{
    _answer = make<Answer<int>>();
    asked(text, choices);
    return _answer->task();
}

Task<> UpdateCheck::start_update()
{
    if (_setup.from_loader || _setup.urls.empty() || !make_folder(update_folder())) {
        game_may_start();
        co_return;
    }
    delete_parts_of_the_dead();
    if (!_setup.is_split_install && _use_installed_pack())
        co_return; // another program goes on with it
    status("Suche nach Updates ...");
    Task<bool> finding = _find_manifest();
    const bool is_found = co_await finding;
    const std::string newest = _manifest.text("version");
    if (!is_found) {
        print("Update-Server nicht erreichbar, starte Version %s.", _setup.current_version);
    } else if (NetConfig::compare_versions(_manifest.text("min_binary"), _setup.builtin_version) > 0) {
        _need_new_binary();
        co_return;
    } else if (NetConfig::compare_versions(newest, _setup.current_version) > 0) {
        const std::string head = format("Neue Version %s (du hast %s).\n", newest, _setup.current_version);
        if (_setup.is_split_install) {
            std::string text = head + "Bitte starte das Spiel über den Launcher, er aktualisiert es selbst.";
            Choices choices{"Beenden"};
            if (const std::string host = host_of(_setup.launcher_page); !host.empty()) {
                text += "\nDen Launcher gibt es auf " + host + ".";
                choices.insert(choices.begin(), "Webseite öffnen");
            }
            for (bool opens = true; opens;) {
                Task<int> asking = _ask(text, choices);
                const int choice = co_await asking;
                opens = choice == 0 && choices.size() > 1;
                if (opens)
                    open_web_page(_setup.launcher_page);
            }
            quit_wanted();
            co_return;
        }
        const Record pack = _manifest.record("packs").record(_is_mobile() ? "android" : "desktop");
        if (pack_name(pack.text("file")).empty() || pack.text("sha256").empty()) {
            _need_new_binary();
            co_return;
        }
        Task<int> asking = _ask(head
                + format("Das Update ist nötig, um weiterzuspielen.\nDownload: %.1f MB. Jetzt herunterladen?",
                    pack.number("size") / MEGABYTE),
            {"Herunterladen", "Beenden"});
        const int choice = co_await asking;
        if (choice != 0) {
            quit_wanted();
            co_return;
        }
        Task<bool> downloading = _download(pack);
        const bool is_installed = co_await downloading;
        if (!is_installed) {
            quit_wanted();
            co_return;
        }
        const std::string path = in_update_folder(pack_name(pack.text("file")));
        if (!_is_mobile()) {
            restart_wanted(path);
            co_return;
        }
        _mount(path);
    }
    game_may_start();
}

// True: the program starts anew from it.
bool UpdateCheck::_use_installed_pack()
{
    const IniFile file = read_ini(in_update_folder(INSTALLED_FILE));
    if (!file)
        return false;
    const Record installed = file.sections.record("pack");
    const std::string name = pack_name(installed.text("file"));
    for (const std::string& other : files_in(update_folder(), ".pck"))
        if (other != name) {
            delete_file(in_update_folder(other));
            delete_folder(in_update_folder(unpacked_name(other)));
        }
    const std::string path = in_update_folder(name);
    if (name.empty() || !file_exists(path)
        || NetConfig::compare_versions(installed.text("version"), _setup.builtin_version) <= 0)
        return false;
    if (_is_mobile())
        _mount(path);
    if (_is_mobile() || _setup.runs_pack)
        return false;
    if (unpacked(path).empty()) { // else every start would hand over to a program without content
        warn("Update-Paket %s nicht ladbar, starte die eingebaute Version.", path);
        delete_file(path);
        return false;
    }
    restart_wanted(path);
    return true;
}

void UpdateCheck::_mount(const std::string& pack)
{
    const std::string folder = unpacked(pack);
    if (folder.empty())
        return warn("Update-Paket %s nicht ladbar, starte die eingebaute Version.", pack);
    add_content_layer(folder);
    _setup.current_version = NetConfig::game_version();
}

Task<bool> UpdateCheck::_find_manifest()
{
    for (_base = 0; _base < _setup.urls.size(); ++_base) {
        if (_base > 0)
            print("Update-Server nicht erreichbar, versuche %s", _setup.urls[_base]);
        HttpRequest request;
        request.url = format("%smanifest.json?t=%.0f", _setup.urls[_base], unix_time());
        request.time_out = MANIFEST_TIMEOUT;
        Task<HttpAnswer> asking = Http::of(*this).send(std::move(request));
        const HttpAnswer got = co_await asking;
        _manifest = parse_json(got.body).record();
        if (got.is_ok() && !_manifest.text("version").empty())
            co_return true;
    }
    _manifest = {};
    co_return false;
}

Task<> UpdateCheck::_need_new_binary()
{
    const std::string file = _manifest.record("binaries").text(_setup.platform);
    std::string text
        = format("Für Version %s brauchst du eine neue Installation des Spiels.", _manifest.text("version"));
    Choices choices{"Beenden"};
    if (!file.empty()) {
        text += format("\nBitte lade %s herunter und installiere es.", file);
        choices.insert(choices.begin(), "Download öffnen");
    }
    for (bool opens = true; opens;) {
        Task<int> asking = _ask(text, choices);
        const int choice = co_await asking;
        opens = choice == 0 && !file.empty();
        if (opens)
            open_web_page(_setup.urls[_base] + file);
    }
    quit_wanted();
}

// False: the player had enough.
Task<bool> UpdateCheck::_download(Record pack)
{
    for (int retries = 0;;) {
        if (const std::string lack = _missing_room(pack); !lack.empty()) {
            Task<int> asking = _ask(lack, {"Erneut versuchen", "Beenden"});
            const int choice = co_await asking;
            if (choice != 0)
                co_return false;
            continue;
        }
        Task<std::string> trying = _try_download(pack);
        const std::string problem = co_await trying;
        if (problem.empty())
            co_return true;
        if (++retries <= AUTO_RETRIES) {
            status(
                format("%s Neuer Versuch in %.0f s (%d/%d) ...", problem, _setup.retry_delay, retries, AUTO_RETRIES));
            co_await after(_setup.retry_delay);
            continue;
        }
        retries = 0;
        Task<int> asking = _ask(problem + "\nBitte prüfe die Internetverbindung.", {"Erneut versuchen", "Beenden"});
        const int choice = co_await asking;
        if (choice != 0)
            co_return false;
    }
}

std::string UpdateCheck::_missing_room(const Record& pack) const
{
    const double needed = 2.1 * pack.number("size"), free = free_space(update_folder()); // packed and unpacked
    return free >= needed ? ""
                          : format("Auf der Festplatte ist zu wenig Platz: Das Update braucht %.0f MB, frei sind %.0f "
                                   "MB.\nBitte räume etwas auf.",
                              needed / MEGABYTE, free / MEGABYTE);
}

Task<std::string> UpdateCheck::_try_download(Record pack)
{
    const double size = pack.number("size");
    progress(0);
    status("Update wird geladen ...");
    HttpRequest request;
    request.url = _setup.urls[_base] + pack.text("file");
    request.time_out = 0;
    request.to_file = part_file();
    request.progress = [this, size](long long received) {
        progress(size > 0 ? std::min(double(received) / size, 1.0) : 0);
        status(format("Update wird geladen ...  %.1f / %.1f MB", double(received) / MEGABYTE, size / MEGABYTE));
    };
    Task<HttpAnswer> loading = Http::of(*this).send(std::move(request));
    const HttpAnswer got = co_await loading;
    if (!got.was_asked())
        co_return "Download konnte nicht starten.";
    if (!got.is_ok()) {
        delete_file(part_file()); // a full disk would stay full
        co_return format("Download abgebrochen (Fehler %d, HTTP %d).", got.error, got.status);
    }
    status("Update wird geprüft ...");
    const std::string problem = _install(pack);
    co_return problem;
}

std::string UpdateCheck::_install(const Record& pack)
{
    const std::string part = part_file(), target = in_update_folder(pack_name(pack.text("file")));
    if (double(file_size(part)) != pack.number("size", -1) || sha256_of_file(part) != lower_case(pack.text("sha256"))) {
        delete_file(part);
        return "Die Datei ist beschädigt angekommen.";
    }
    const std::string folder = in_update_folder(unpacked_name(target));
    if (sha256_of_file(target) != lower_case(pack.text("sha256"))) // else a second game was faster, and runs from it
        delete_folder(folder);
    if (!rename_file(part, target) || unpacked(target).empty()) {
        delete_file(target);
        delete_folder(folder);
        return "Das Update konnte nicht gespeichert werden.";
    }
    const std::string version = _manifest.text("version");
    if (!write_ini(
            in_update_folder(INSTALLED_FILE), {{"pack", Record{{"version", version}, {"file", file_name(target)}}}}))
        return "Das Update konnte nicht gespeichert werden.";
    print("Update %s installiert: %s", version, target);
    return "";
}
