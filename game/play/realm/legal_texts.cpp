#include "game/play/realm/legal_texts.h"

#include "base/calendar.h"
#include "base/letters.h"
#include "base/text.h"
#include "files/file.h"
#include "files/json.h"
#include "game/play/session/download_server.h"
#include "scene/tree.h"
#include "system/command_line.h"
#include "system/crypto.h"
#include "system/http.h"

static constexpr const char* KEYS[] = {"eula", "datenschutz"};
static constexpr const char* FILE_NAME = "rechtstexte.json";
static constexpr double INTERVAL = 600, TIME_OUT = 20;
static constexpr int LONGEST = 200'000;

void LegalTexts::setup(const std::string& data_folder, bool fetches)
{
    _copy = data_folder + "/realm/" + FILE_NAME;
    const CommandLine& switches = tree().keep<CommandLine>();
    _servers = download_servers(switches);
    if (!fetches)
        _servers.clear();
    if (std::string file = switches.text("legal-file"); !file.empty()) {
        _is_fixed = true;
        const std::string text = read_file(file);
        if (text.empty())
            warn("Rechtstexte: Datei %s fehlt oder ist leer, keine Abfrage beim Anmelden.", file);
        _apply(text, "Datei " + file, false);
        return;
    }
    _until_next = _servers.empty() ? INTERVAL : 1;
    _read_copy();
    if (!is_active() && _servers.empty())
        print("Rechtstexte: keine Ablage, keine Abfrage beim Anmelden.");
}

void LegalTexts::_read_copy()
{
    // The server that fetches them deletes its copy when there are none any more.
    if (!file_exists(_copy))
        _texts = Record();
    else
        _apply(read_file(_copy), "Ablage", false);
}

void LegalTexts::catch_up()
{
    if (!_is_fixed && (_servers.empty() || file_exists(_copy)))
        _read_copy();
}

void LegalTexts::frame(double seconds)
{
    if (_is_fixed || _is_fetching || _copy.empty())
        return;
    _until_next -= seconds;
    if (_until_next > 0)
        return;
    _until_next = INTERVAL;
    if (_servers.empty())
        _read_copy();
    else
        _fetch();
}

Task<> LegalTexts::_fetch()
{
    _is_fetching = true;
    for (std::string base : _servers) {
        HttpRequest request;
        request.url = base + FILE_NAME + "?t=" + std::to_string(static_cast<long long>(unix_time()));
        request.time_out = TIME_OUT;
        Task<HttpAnswer> asking = Http::of(*this).send(std::move(request));
        HttpAnswer answer = co_await asking;
        if (answer.status == 404) {
            if (is_active())
                print("Rechtstexte: %s%s nicht mehr vorhanden, Abfrage aus.", base, FILE_NAME);
            _texts = Record();
            delete_file(_copy);
            break;
        }
        if (answer.is_ok() && _apply(answer.body, base, true))
            break;
    }
    _is_fetching = false;
}

static std::string versions_of(const Record& texts)
{
    std::vector<std::string> versions;
    for (const auto& [key, text] : texts)
        versions.push_back(key + " " + text.record().text("version"));
    return joined(versions, ", ");
}

bool LegalTexts::_apply(const std::string& json, const std::string& source, bool keeps_copy)
{
    if (json.empty())
        return false;
    Value file = parse_json(json);
    if (!file.record()["texte"].is(Value::RECORD)) {
        warn("Rechtstexte: %s ungueltig.", source);
        return false;
    }
    Record texts;
    for (const char* key : KEYS) {
        Record entry = file.record().record("texte").record(key);
        std::string text = entry.text("text");
        // The operator hasn't replaced a template that still says it is one.
        if (trimmed(text).empty() || letter_count(text) > LONGEST
            || contains_ignoring_case(text, "HINWEIS FUER DEN BETREIBER"))
            continue;
        texts.set(key,
            Record{{"titel", first_letters(entry.text("titel", key), 80)},
                {"knopf", first_letters(entry.text("knopf", "Weiter"), 20)},
                {"stand", first_letters(entry.text("stand"), 40)}, {"version", sha256(text).substr(0, 16)},
                {"text", text}});
    }
    if (!texts.has("eula")) {
        warn("Rechtstexte: %s ohne gueltige EULA.", source);
        return false;
    }
    if (versions_of(texts) == versions_of(_texts))
        return true;
    _texts = texts;
    print("Rechtstexte aus %s: %s", source, versions_of(texts));
    if (keeps_copy)
        write_file(_copy, to_json(Record{{"texte", texts}}, JsonStyle::INDENTED));
    return true;
}

Array LegalTexts::missing_for(const Record& account) const
{
    Array missing;
    if (!is_active())
        return missing;
    for (const auto& [key, text] : _texts)
        if (account.record("rechtstexte").record(key).text("version") != text.record().text("version")) {
            Record entry = text.record().deep_copy();
            entry.set("key", key);
            missing.append(entry);
        }
    return missing;
}

std::string LegalTexts::accept(Record account, const Record& versions, bool is_16) const
{
    std::vector<Record> missing = missing_for(account).records();
    for (const Record& text : missing) {
        std::string key = text.text("key");
        if (versions.text(key) != text.text("version"))
            return "Die Texte wurden gerade aktualisiert. Bitte noch einmal lesen.";
        if (key == "eula" && !is_16)
            return "Bitte bestätige, dass du mindestens 16 Jahre alt bist.";
    }
    auto now = static_cast<std::int64_t>(unix_time());
    for (const Record& text : missing) {
        Record accepted = account.make_record("rechtstexte");
        accepted.set(text.text("key"), Record{{"version", text.text("version")}, {"zeit", now}});
        if (text.text("key") == "eula")
            accepted.set("alter16", now);
    }
    return "";
}
