#include "game/play/realm/web_link.h"

#include "base/calendar.h"
#include "base/letters.h"
#include "base/text.h"
#include "files/file.h"
#include "files/ini.h"
#include "files/json.h"
#include "system/crypto.h"
#include "system/http.h"

static constexpr double TIME_OUT = 12;
static constexpr int KEY_MIN = 32;

// Unsigned eyes may read along only on this machine. The whole host counts: "localhost.example.org" isn't here.
static bool is_safe_address(std::string_view url)
{
    if (url.starts_with("https://"))
        return true;
    if (!url.starts_with("http://"))
        return false;
    std::string_view host = url.substr(7, url.find_first_of("/?#", 7) - 7);
    // What stands before an "@" is a name and a password, not the host.
    if (host.find('@') != std::string_view::npos)
        return false;
    host = host.substr(0, host.find(':'));
    return host == "127.0.0.1" || host == "localhost";
}

void WebLink::setup(const std::string& data_folder)
{
    std::string path = data_folder + "/realm/web.cfg";
    IniFile file = read_ini(path);
    if (!file)
        return print("Realm: Web-Anbindung aus (%s fehlt). Neue Konten brauchen keine E-Mail.", absolute_path(path));
    Record settings = file.sections.record("web");
    _url = trimmed(settings.text("url"));
    _key = settings.text("key");
    pepper = settings.text("pepper");
    if (!is_safe_address(_url))
        warn("Realm: web.cfg: url muss mit https:// beginnen.");
    else if (letter_count(_key) < KEY_MIN || letter_count(pepper) < KEY_MIN)
        warn("Realm: web.cfg: key und pepper brauchen je mindestens %d Zeichen.", KEY_MIN);
    else
        is_enabled = true;
    is_admin_enabled = is_enabled && settings.flag("admin");
    print("Realm: Web-Anbindung %s (%s), Admin-Panel %s.", is_enabled ? "an" : "AUS (web.cfg unvollstaendig)", _url,
        is_admin_enabled ? "an" : "aus");
}

Task<WebLink::Answer> WebLink::call_api(std::string action, Record payload)
{
    Answer answer;
    if (!is_enabled)
        co_return answer;
    Record message = payload.deep_copy();
    message.set("aktion", action);
    HttpRequest request;
    request.url = _url;
    request.is_post = true;
    request.body = to_json(message);
    std::string time = std::to_string(static_cast<long long>(unix_time()));
    request.headers = {"Content-Type: application/json", "X-MWW-Zeit: " + time,
        "X-MWW-Signatur: " + hmac_sha256(_key, time + "\n" + request.body)};
    request.time_out = TIME_OUT;
    Task<HttpAnswer> asking = Http::of(*this).send(std::move(request));
    HttpAnswer came = co_await asking;
    answer.status = came.status;
    Value data = parse_json(came.body);
    if (data.is(Value::RECORD)) {
        answer.is_unreachable = false;
        answer.data = data.record();
        answer.is_ok = came.status == 200 && answer.data.flag("ok");
    }
    co_return answer;
}

std::string WebLink::Answer::code() const
{
    return is_ok ? "ok" : is_unreachable ? "netz" : data.text("fehler", "unbekannt");
}
