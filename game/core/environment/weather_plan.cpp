#include "game/core/environment/weather_plan.h"

#include "base/letters.h"
#include "base/random.h"
#include "base/text.h"
#include "base/value.h"
#include "math/scalar.h"

#include <cstdlib>
#include <regex>

namespace {

constexpr const char* SEASON_NAMES[] = {"fruehling", "sommer", "herbst", "winter"};
constexpr int DAY_MINUTES = 1440, BLOCK_MINUTES = 120;

std::vector<std::string> words(std::string_view text)
{
    std::vector<std::string> found;
    for (const std::string& part : split(replaced(text, "\t", " "), ' '))
        if (!part.empty())
            found.push_back(part);
    return found;
}

// One weather in blocks of two hours: repeatable, so any past or future moment has its own.
double drawn(std::int64_t block, int salt) { return Random(static_cast<std::uint64_t>(block * 31 + salt)).share(); }

int kind_of_block(const WeatherPlan::SeasonProfile& profile, std::int64_t block, int depth = 0)
{
    const double keeps_on = clamp(1 - 2 / std::max(profile.hours, 1.0), 0.0, 0.92);
    if (depth < 12 && drawn(block, 1) < keeps_on)
        return kind_of_block(profile, block - 1, depth + 1);
    double sum = 0;
    for (double weight : profile.weights)
        sum += weight;
    double left = drawn(block, 2) * sum;
    for (std::size_t kind = 0; kind < profile.weights.size() && sum > 0; ++kind)
        if ((left -= profile.weights[kind]) < 0)
            return static_cast<int>(kind);
    return 0;
}

double clouds_of_block(const WeatherPlan::SeasonProfile& profile, std::int64_t block)
{
    return mix(profile.clouds_min, profile.clouds_max, drawn(block, 3));
}

std::string profile_line(int season)
{
    const WeatherPlan::SeasonProfile& profile = WeatherPlan::default_profiles()[static_cast<std::size_t>(season)];
    std::string line = format("profil %s =", SEASON_NAMES[season]);
    for (std::size_t kind = 0; kind < profile.weights.size(); ++kind) {
        std::string weight = format("%.1f", profile.weights[kind]);
        if (weight.ends_with(".0"))
            weight.resize(weight.size() - 2);
        line += format(" %s:%s", weather_kind(static_cast<WeatherKind>(kind)).in_files, weight);
    }
    return line
        + format(" wolken:%d-%d dauer:%d haftet:%d\n", static_cast<int>(profile.clouds_min),
            static_cast<int>(profile.clouds_max), static_cast<int>(profile.hours), profile.sticks);
}

} // namespace

const std::array<WeatherPlan::SeasonProfile, 4>& WeatherPlan::default_profiles()
{
    static const std::array<SeasonProfile, 4> PROFILES = [] {
        std::array<SeasonProfile, 4> profiles
            = {{{{}, 2, 6, 5, false}, {{}, 1, 5, 4, false}, {{}, 3, 8, 7, false}, {{}, 4, 8, 8, true}}};
        for (std::size_t season = 0; season < profiles.size(); ++season)
            for (std::size_t kind = 0; kind < WEATHER_KINDS; ++kind)
                profiles[season].weights[kind] = weather_kind(static_cast<WeatherKind>(kind)).weights[season];
        return profiles;
    }();
    return PROFILES;
}

WeatherSliders WeatherPlan::Wishes::free()
{
    WeatherSliders sliders;
    sliders.fill(-1);
    return sliders;
}

WeatherPlan::Season WeatherPlan::season_of(int month)
{
    return month >= 3 && month <= 11 ? static_cast<Season>(month / 3 - 1) : WINTER;
}

int WeatherPlan::minute_of_year(int month, int day, int hour, int minute)
{
    static constexpr int BEFORE[] = {0, 31, 59, 90, 120, 151, 181, 212, 243, 273, 304, 334};
    const int days = BEFORE[clamp(month, 1, 12) - 1] + std::min(day, month == 2 ? 28 : 31) - 1;
    return days * DAY_MINUTES + hour * 60 + minute;
}

bool WeatherPlan::Rule::holds(int minute) const
{
    return from < to ? from <= minute && minute < to : from > to && (minute >= from || minute < to);
}

WeatherPlan WeatherPlan::parse(std::string_view text)
{
    WeatherPlan plan;
    int number = 0;
    for (const std::string& line : split(text, '\n')) {
        ++number;
        const std::string_view content = trimmed(std::string_view(line).substr(0, line.find('#')));
        if (content.empty())
            continue;
        const std::size_t equals = content.find('=');
        if (equals == std::string_view::npos) {
            plan.errors.push_back(format("Zeile %d: '=' fehlt.", number));
            continue;
        }
        const std::string left = lower_case(trimmed(content.substr(0, equals)));
        const std::string_view right = trimmed(content.substr(equals + 1));
        if (left == "termin")
            plan._read_rule(number, right);
        else if (left.starts_with("profil "))
            plan._read_profile(number, std::string(trimmed(std::string_view(left).substr(7))), right);
        else
            plan.errors.push_back(format("Zeile %d: unbekannt '%s'.", number, left));
    }
    return plan;
}

void WeatherPlan::_read_rule(int line, std::string_view text)
{
    static const std::regex WINDOW(
        R"(^\s*(\d{1,2})\.(\d{1,2})\.\s*(\d{1,2}):(\d{2})\s*-\s*(?:(\d{1,2})\.(\d{1,2})\.\s*)?(\d{1,2}):(\d{2})(?!\d))");
    std::cmatch found;
    if (!std::regex_search(text.data(), text.data() + text.size(), found, WINDOW)) {
        errors.push_back(format("Zeile %d: Zeitraum nicht lesbar (Beispiel: 24.12. 00:00-12:00 oder 23.12. 18:00 - "
                                "25.12. 24:00).",
            line));
        return;
    }
    auto number = [&](int group, int otherwise = 0) {
        return found[static_cast<std::size_t>(group)].matched
            ? std::atoi(found[static_cast<std::size_t>(group)].str().c_str())
            : otherwise;
    };
    const int day = number(1), month = number(2), hour = number(3), minute = number(4);
    const int last_day = number(5, day), last_month = number(6, month), last_hour = number(7), last_minute = number(8);
    auto is_date = [](int d, int m) { return d >= 1 && d <= 31 && m >= 1 && m <= 12; };
    if (!is_date(day, month) || !is_date(last_day, last_month) || hour > 23 || minute > 59 || last_minute > 59
        || last_hour > 24 || (last_hour == 24 && last_minute > 0)) {
        errors.push_back(format("Zeile %d: Datum oder Uhrzeit ungueltig.", line));
        return;
    }
    Rule rule;
    rule.from = minute_of_year(month, day, hour, minute);
    rule.to = minute_of_year(last_month, last_day, last_hour, last_minute);
    rule.text = text;
    bool has_any = false;
    for (const std::string& setting : words(text.substr(static_cast<std::size_t>(found.length()))))
        _read_wish(line, setting, rule, has_any);
    if (has_any)
        rules.push_back(std::move(rule));
}

void WeatherPlan::_read_wish(int line, const std::string& setting, Rule& rule, bool& has_any)
{
    Wishes& wishes = rule.wishes;
    const std::size_t equals = setting.find('=');
    if (equals == std::string::npos) {
        errors.push_back(format("Zeile %d: '%s' verstehe ich nicht (regen=, blitze=, nebel=, schnee=, wind=, boeen=, "
                                "bewoelkung=, nass=, decke=).",
            line, setting));
        return;
    }
    std::string key = lower_case(setting.substr(0, equals));
    const std::string value = lower_case(setting.substr(equals + 1));
    if (key == "böen")
        key = "boeen";
    double number = 0;
    const bool is_numeric = read_real(value, number);

    double* percent = key == "bewoelkung" ? &wishes.cloud_percent
        : key == "nass"                   ? &wishes.wet_percent
        : key == "decke"                  ? &wishes.cover_percent
                                          : nullptr;
    int slider = 0;
    while (slider < WeatherSlider::COUNT && key != SLIDER_KEYS[slider])
        ++slider;
    if (slider < WeatherSlider::COUNT || percent) {
        if (!is_numeric) {
            errors.push_back(format("Zeile %d: %s braucht eine Zahl 0 bis 100.", line, key));
            return;
        }
        if (percent)
            *percent = clamp(number, 0.0, 100.0);
        else
            wishes.sliders[static_cast<std::size_t>(slider)] = static_cast<float>(clamp(number, 0.0, 100.0));
    } else if (key == "wetter") {
        const int kind = weather_kind_named(value);
        if (kind < 0) {
            errors.push_back(
                format("Zeile %d: wetter '%s' unbekannt (klar, nebel, regnet, schneit, gewitter).", line, value));
            return;
        }
        wishes.kind = kind;
    } else if (key == "wolken") {
        if (!is_numeric) {
            errors.push_back(format("Zeile %d: wolken braucht eine Zahl 0 bis 10.", line));
            return;
        }
        wishes.clouds = clamp(number, 0.0, 10.0);
    } else if (key == "boden") {
        const std::size_t colon = value.find(':');
        const std::string ground = value.substr(0, colon);
        if (ground != "trocken" && ground != "nass" && ground != "schnee") {
            errors.push_back(format("Zeile %d: boden '%s' unbekannt (trocken, nass, schnee[:Prozent]).", line, value));
            return;
        }
        wishes.ground = ground;
        if (colon != std::string::npos && read_real(value.substr(colon + 1), number))
            wishes.amount = clamp(number / 100, 0.0, 1.0);
    } else {
        errors.push_back(format("Zeile %d: '%s' unbekannt.", line, setting.substr(0, equals)));
        return;
    }
    has_any = true;
}

void WeatherPlan::_read_profile(int line, const std::string& name, std::string_view text)
{
    const std::string plain = replaced(replaced(name, "ü", "ue"), "ä", "ae");
    std::size_t season = 0;
    while (season < profiles.size() && plain != SEASON_NAMES[season])
        ++season;
    if (season == profiles.size()) {
        errors.push_back(
            format("Zeile %d: Jahreszeit '%s' unbekannt (fruehling, sommer, herbst, winter).", line, name));
        return;
    }
    SeasonProfile& profile = profiles[season];
    for (const std::string& setting : words(text)) {
        const std::size_t colon = setting.find(':');
        if (colon == std::string::npos) {
            errors.push_back(format("Zeile %d: '%s' verstehe ich nicht (Name:Wert).", line, setting));
            continue;
        }
        const std::string key = lower_case(setting.substr(0, colon)), value = setting.substr(colon + 1);
        const std::size_t dash = value.find('-');
        double number = 0;
        const bool is_numeric = read_real(value, number);
        if (const int kind = weather_kind_named(key); kind >= 0 && is_numeric) {
            profile.weights[static_cast<std::size_t>(kind)] = std::max(number, 0.0);
        } else if (key == "wolken" && dash != std::string::npos) {
            profile.clouds_min = clamp(Value(value.substr(0, dash)).number(), 0.0, 10.0);
            profile.clouds_max = clamp(Value(value.substr(dash + 1)).number(), profile.clouds_min, 10.0);
        } else if (key == "dauer" && is_numeric) {
            profile.hours = clamp(number, 1.0, 48.0);
        } else if (key == "haftet" && is_numeric) {
            profile.sticks = number >= 0.5;
        } else {
            errors.push_back(format("Zeile %d: '%s' unbekannt.", line, setting));
        }
    }
}

WeatherPlan::Result WeatherPlan::evaluate(const Moment& moment) const
{
    const SeasonProfile& profile = profiles[season_of(moment.month)];
    const int minute = minute_of_year(moment.month, moment.day, moment.hour, moment.minute);
    const std::int64_t day = static_cast<std::int64_t>(moment.year) * 366 + minute / DAY_MINUTES;
    const std::int64_t block = day * (DAY_MINUTES / BLOCK_MINUTES) + moment.hour / 2;

    Result result;
    result.kind = kind_of_block(profile, block);
    result.clouds = mix(clouds_of_block(profile, block - 1), clouds_of_block(profile, block),
        smooth_step(0, 30, minute % BLOCK_MINUTES));
    for (const Rule& rule : rules) {
        if (!rule.holds(minute))
            continue;
        const Wishes& wishes = rule.wishes;
        auto take = [](double wish, double& value) {
            if (wish >= 0)
                value = wish;
            return wish >= 0;
        };
        if (wishes.kind >= 0) {
            result.kind = wishes.kind;
            result.kind_source = "termin";
        }
        if (take(wishes.clouds, result.clouds))
            result.clouds_source = "termin";
        for (std::size_t i = 0; i < wishes.sliders.size(); ++i)
            if (wishes.sliders[i] >= 0)
                result.sliders[i] = wishes.sliders[i];
        take(wishes.cloud_percent, result.cloud_percent);
        take(wishes.wet_percent, result.wet_percent);
        take(wishes.cover_percent, result.cover_percent);
        if (!wishes.ground.empty()) {
            result.ground = wishes.ground;
            result.amount = wishes.amount;
            result.ground_source = "termin";
        }
    }
    if (result.kind == static_cast<int>(WeatherKind::SNOW) && result.ground.empty() && !profile.sticks) {
        result.ground = "trocken";
        result.ground_source = "profil (haftet=0)";
    }
    return result;
}

std::string WeatherPlan::template_text()
{
    std::string text = R"(# Wetterplan. Er wird alle 2 s auf Aenderungen geprueft und laesst sich mit qovar_weather oder
# von Hand bearbeiten.
# qovar_weather format 2 (Regler)
# termin = TT.MM. hh:mm - TT.MM. hh:mm regen= blitze= nebel= schnee= wind= boeen= bewoelkung= nass= decke= (0..100);
# gilt jedes Jahr, auch ueber mehrere Tage
# Regen 100 sind 20 mm/h. Nicht genannte Regler kommen vom Wetterdienst oder aus dem Profil, Naesse und Schneedecke
# rechnet der Server sonst selbst aus.

# Weihnachten mit Schnee
termin = 24.12. 00:00-24:00 nass=0 decke=100
termin = 24.12. 00:00-12:00 regen=0 blitze=0 nebel=55 schnee=100 wind=17 boeen=0 bewoelkung=80
termin = 24.12. 12:00-18:00 regen=0 blitze=0 nebel=0 schnee=0 wind=0 boeen=0 bewoelkung=30
termin = 24.12. 18:00-24:00 regen=0 blitze=0 nebel=55 schnee=100 wind=17 boeen=0 bewoelkung=80

# Profile: Gewichte der Wetterlagen, Grundbewoelkung, mittlere Dauer in Stunden, haftet = Schnee bleibt liegen
)";
    for (int season = SPRING; season <= WINTER; ++season)
        text += profile_line(season);
    return text;
}
