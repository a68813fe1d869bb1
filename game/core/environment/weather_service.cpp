#include "game/core/environment/weather_service.h"

#include "base/calendar.h"
#include "base/letters.h"
#include "base/text.h"
#include "files/json.h"
#include "game/core/environment/astronomy.h"
#include "math/scalar.h"
#include "system/http.h"

#include <algorithm>
#include <cmath>

namespace {

// What a service reports, before it becomes sliders.
struct Observation {
    double rain = 0;   // mm an hour
    double snow = 0;   // cm an hour
    double wind = 0;   // m/s
    double gust = 0;   // m/s
    double clouds = 3; // tenths
    double fog = 0, lightning = 0;

    WeatherService::Reading reading(const std::string& remark) const
    {
        auto slider = [](double share) { return static_cast<float>(clamp(share * 100, 0.0, 100.0)); };
        WeatherService::Reading result;
        result.sky = {slider(rain / RAIN_MM_FULL), slider(lightning / 100), slider(fog / 100), slider(snow / 2),
            slider(wind / 25), slider(std::max(gust - wind, 0.0) / 15)};
        result.clouds = clamp(clouds, 0.0, 10.0);
        result.text = format("Regen %.1f mm/h, Schnee %.1f cm/h, Wind %.1f m/s, Boeen %.1f m/s, Wolken %d %%, %s", rain,
            snow, wind, gust, static_cast<int>(nearest(result.clouds * 10)), remark);
        return result;
    }
};

double number(const Record& record, const char* key, double otherwise)
{
    const Value value = record[key];
    return value.is(Value::WHOLE) || value.is(Value::REAL) ? value.number() : otherwise;
}

// At least so much, by the service's code for the weather: shares of 20 mm rain and 2 cm snow an hour.
struct CodeRow {
    int code;
    double rain, snow, fog, lightning;
};
constexpr CodeRow CODES[] = {
    {45, 0, 0, 70, 0},
    {48, 0, 0, 70, 0},
    {51, 0.03, 0, 0, 0},
    {53, 0.06, 0, 0, 0},
    {55, 0.10, 0, 0, 0},
    {56, 0.04, 0, 0, 0},
    {57, 0.08, 0, 0, 0},
    {61, 0.08, 0, 0, 0},
    {63, 0.20, 0, 0, 0},
    {65, 0.50, 0, 0, 0},
    {66, 0.15, 0, 0, 0},
    {67, 0.40, 0, 0, 0},
    {71, 0, 0.10, 0, 0},
    {73, 0, 0.25, 0, 0},
    {75, 0, 0.60, 0, 0},
    {77, 0, 0.25, 0, 0},
    {80, 0.12, 0, 0, 0},
    {81, 0.30, 0, 0, 0},
    {82, 0.60, 0, 0, 0},
    {85, 0, 0.10, 0, 0},
    {86, 0, 0.25, 0, 0},
    {95, 0.40, 0, 0, 40},
    {96, 0.40, 0, 0, 70},
    {99, 0.40, 0, 0, 70},
};

// At most four decimals, no trailing zeros.
std::string degrees_text(double degrees)
{
    std::string text = format("%.4f", degrees);
    while (text.ends_with('0'))
        text.pop_back();
    if (text.ends_with('.'))
        text.pop_back();
    return text;
}

} // namespace

WeatherService::Settings::Settings() : latitude(Astronomy::LATITUDE), longitude(Astronomy::LONGITUDE) {}

bool WeatherService::Settings::is_same_place(const Settings& other) const
{
    return std::fabs(latitude - other.latitude) < 1e-6 && std::fabs(longitude - other.longitude) < 1e-6
        && sources == other.sources;
}

void WeatherService::Settings::read(std::string_view text)
{
    for (const std::string& line : split(text, '\n')) {
        const std::string_view content = std::string_view(line).substr(0, line.find('#'));
        const std::size_t equals = content.find('=');
        if (equals == std::string_view::npos)
            continue;
        const std::string key = lower_case(trimmed(content.substr(0, equals)));
        const std::string value = lower_case(trimmed(content.substr(equals + 1)));
        if (key == "dienst") {
            is_enabled = value == "an" || value == "ein" || value == "ja" || value == "1" || value == "true";
        } else if (key == "quellen") {
            sources.clear();
            for (const std::string& item : split_list(value)) {
                const std::string source = replaced(replaced(item, "bright sky", "dwd"), "brightsky", "dwd");
                if ((source == "open-meteo" || source == "dwd")
                    && std::find(sources.begin(), sources.end(), source) == sources.end())
                    sources.push_back(source);
            }
        } else if (key == "ort") {
            std::vector<double> numbers;
            for (const std::string& item : split_list(replaced(replaced(value, "\t", ","), " ", ","))) {
                if (double number; read_real(item, number))
                    numbers.push_back(number);
                else
                    break;
            }
            if (numbers.size() >= 2) {
                latitude = clamp(numbers[0], -85.0, 85.0);
                longitude = clamp(numbers[1], -180.0, 180.0);
            }
        } else if (key == "intervall") {
            if (int number; read_whole(value, number))
                minutes = clamp(number, 5, 120);
        }
    }
}

std::string WeatherService::Settings::template_text()
{
    const Settings home;
    return format(R"(# Holt das echte Wetter von Wendelmoor. Die Datei wird alle 2 s auf Aenderungen geprueft.
# "dienst = aus" beendet sofort alle Anfragen, dann gilt das Profil der Jahreszeit. Eingaben von Hand und Termine
# des Wetterplans stehen immer darueber.
# Das Werkzeug qovar_htop schaltet den Dienst mit der Taste W.
dienst = an
# In dieser Reihenfolge gefragt; die zweite Quelle springt ein, wenn die erste ausfaellt.
quellen = open-meteo, dwd
# Breite und Laenge
ort = %s %s
# Abfrageabstand in Minuten (5 bis 120)
intervall = %d
)",
        degrees_text(home.latitude), degrees_text(home.longitude), home.minutes);
}

WeatherService::Reading WeatherService::parse_open_meteo(const Record& answer)
{
    const Record now = answer.record("current");
    if (!now.has("weather_code") && !now.has("cloud_cover"))
        return {};
    const double an_hour = 3600 / std::max(number(now, "interval", 900), 60.0);
    const int code = static_cast<int>(number(now, "weather_code", 0));
    Observation seen;
    seen.rain = (number(now, "rain", 0) + number(now, "showers", 0)) * an_hour;
    seen.snow = number(now, "snowfall", 0) * an_hour;
    for (const CodeRow& row : CODES)
        if (row.code == code) {
            seen.rain = std::max(seen.rain, row.rain * RAIN_MM_FULL);
            seen.snow = std::max(seen.snow, row.snow * 2);
            seen.fog = row.fog;
            seen.lightning = row.lightning;
        }
    seen.wind = number(now, "wind_speed_10m", 0);
    seen.gust = number(now, "wind_gusts_10m", seen.wind);
    seen.clouds = number(now, "cloud_cover", 30) / 10;
    Reading reading = seen.reading(format("Code %d", code));
    reading.source = "open-meteo";
    return reading;
}

WeatherService::Reading WeatherService::parse_bright_sky(const Record& answer)
{
    const Record now = answer.record("weather");
    if (!now.has("condition") && !now.has("cloud_cover") && !now.has("wind_speed_10"))
        return {};
    const std::string condition = now.text("condition");
    Observation seen;
    seen.rain = number(now, "precipitation_10", -1) >= 0 ? number(now, "precipitation_10", 0) * 6
                                                         : number(now, "precipitation_60", 0);
    if (condition == "snow") {
        seen.snow = std::max(seen.rain, 0.2);
        seen.rain = 0;
    } else if (condition == "sleet") {
        seen.snow = std::max(seen.rain * 0.5, 0.2);
        seen.rain = std::max(seen.rain * 0.5, 1.6);
    } else if (condition == "rain") {
        seen.rain = std::max(seen.rain, 1.6);
    } else if (condition == "hail" || condition == "thunderstorm") {
        seen.lightning = 40;
        seen.rain = std::max(seen.rain, 8.0);
    } else if (condition == "fog") {
        seen.fog = 70;
    }
    const double visibility = number(now, "visibility", 20000);
    if (visibility < 1000)
        seen.fog = std::max(seen.fog, clamp((1 - visibility / 1000) * 100, 30.0, 100.0));
    const double wind = number(now, "wind_speed_10", 0); // km/h
    seen.wind = wind / 3.6;
    seen.gust = number(now, "wind_gust_speed_10", wind) / 3.6;
    seen.clouds = number(now, "cloud_cover", 30) / 10;
    Reading reading = seen.reading(condition);
    reading.source = "dwd";
    return reading;
}

void WeatherService::configure(const Settings& settings)
{
    if (!settings.is_same_place(_settings))
        _reading = {};
    if (!settings.is_enabled || !settings.is_same_place(_settings)) { // what is being asked isn't wanted any more
        ++_round;
        _is_asking = false;
    }
    _settings = settings;
    _settings.minutes = clamp(settings.minutes, 5, 120);
    _left = _reading ? std::min(_left, _settings.minutes * 60.0) : 0;
}

WeatherService::Reading WeatherService::current() const
{
    return _settings.is_enabled && _reading && unix_time() - _reading.time <= 5400 ? _reading : Reading{};
}

void WeatherService::frame(double seconds)
{
    if (_settings.is_enabled && !_is_asking && (_left -= seconds) <= 0)
        _ask_all(_settings);
}

Task<> WeatherService::_ask_all(Settings settings)
{
    _is_asking = true;
    const int round = ++_round;
    std::vector<std::string> problems;
    Reading reading;
    for (const std::string& source : settings.sources) {
        const std::string place[] = {degrees_text(settings.latitude), degrees_text(settings.longitude)};
        HttpRequest request;
        request.time_out = 12;
        request.url = source == "dwd"
            ? format("%s/current_weather?lat=%s&lon=%s", bright_sky, place[0], place[1])
            : format("%s/v1/forecast?latitude=%s&longitude=%s&current=temperature_2m,precipitation,rain,showers,"
                     "snowfall,weather_code,cloud_cover,wind_speed_10m,wind_gusts_10m&wind_speed_unit=ms&timezone=UTC",
                open_meteo, place[0], place[1]);
        _last_attempt = std::floor(unix_time());
        const Task<HttpAnswer> asking = Http::of(*this).send(std::move(request));
        const HttpAnswer answer = co_await asking;
        if (round != _round)
            co_return;
        if (!answer.was_asked()) {
            problems.push_back(format("%s: Anfrage nicht moeglich", source));
        } else if (answer.status == 0) {
            problems.push_back(format("%s: keine Verbindung (Fehler %d)", source, answer.error));
        } else if (!answer.is_ok()) {
            problems.push_back(format("%s: Antwort %d", source, answer.status));
        } else {
            const Record body = parse_json(answer.body).record();
            reading = source == "dwd" ? parse_bright_sky(body) : parse_open_meteo(body);
            if (reading)
                break;
            problems.push_back(format("%s: Antwort nicht lesbar", source));
        }
    }
    _is_asking = false;
    if (reading) {
        reading.time = unix_time();
        _reading = reading;
        _last_error.clear();
        _left = _settings.minutes * 60;
    } else {
        _last_error = settings.sources.empty() ? "keine Quelle eingestellt" : joined(problems, "; ");
        _left = 120;
    }
}
