#include "game/maps/seasonal/silvester_plan.h"

#include "math/scalar.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int MAX_PER_SECOND = 60;

int minutes(const Moment& moment) { return moment.hour * 60 + moment.minute; }
bool is_last_day(const Date& date) { return date.month == 12 && date.day == 31; }
bool is_first_day(const Date& date) { return date.month == 1 && date.day == 1; }

// How many of independent events happen when `mean` are expected.
int poisson(Random& random, double mean)
{
    if (mean > 30) {
        const double count = mean + std::sqrt(mean) * random.normal();
        return static_cast<int>(clamp(nearest(count), 0.0, double(MAX_PER_SECOND)));
    }
    const double limit = std::exp(-mean);
    int count = 0;
    for (double product = random.share(); product > limit && count < MAX_PER_SECOND; product *= random.share())
        ++count;
    return count;
}

FireworkKind kind_of(double size, double pick, const SilvesterPlan::SizeMix& mix, bool is_night)
{
    if (size < mix.small) {
        if (pick < 0.5)
            return FireworkKind::BOELLER;
        return pick < 0.75 ? FireworkKind::KETTE : is_night ? FireworkKind::FONTAENE : FireworkKind::BOELLER;
    }
    if (size < mix.small + mix.medium)
        return pick < 0.55 ? FireworkKind::BATTERIE : FireworkKind::RAKETE;
    return pick < 0.5 ? FireworkKind::GROSSRAKETE : FireworkKind::VERBUND;
}

} // namespace

SilvesterPlan::Settings SilvesterPlan::Settings::from_objects(const std::vector<Record>& map_objects)
{
    Settings settings;
    for (const Record& object : map_objects)
        if (object.text("type") == "silvester") {
            settings.mode = object.text("modus", settings.mode);
            settings.from = object.text("von", settings.from);
            settings.to = object.text("bis", settings.to);
            settings.strength = std::max(object.number("staerke", settings.strength), 0.0);
        }
    return settings;
}

double SilvesterPlan::rate_per_minute(const Moment& moment)
{
    struct Row {
        double before; // minute of the day
        double rate;
    };
    static constexpr Row LAST_DAY[] = {{480, 4}, {960, 15}, {1200, 25}, {1380, 45}, {1430, 80}, {1440, 150}};
    static constexpr Row OTHER_DAYS[] = {{480, 2}, {1080, 6}, {1440, 10}};
    const double minute = minutes(moment) + moment.second / 60.0;
    if (is_first_day(moment))
        return minute < 30 ? 1500
            : minute < 90  ? mix(1500, 60, (minute - 30) / 60)
            : minute < 240 ? mix(60, 10, (minute - 90) / 150)
                           : 4;
    const auto look_up = [minute](const auto& rows) {
        for (const Row& row : rows)
            if (minute < row.before)
                return row.rate;
        return 0.0;
    };
    return is_last_day(moment) ? look_up(LAST_DAY) : look_up(OTHER_DAYS);
}

SilvesterPlan::SizeMix SilvesterPlan::size_mix(const Moment& moment, bool is_night)
{
    SizeMix mix{0.65, 0.28, 0.07};
    if (is_first_day(moment) && minutes(moment) < 90)
        mix = {0.3, 0.35, 0.35};
    else if ((is_last_day(moment) && minutes(moment) >= 960) || (is_first_day(moment) && minutes(moment) < 240))
        mix = {0.5, 0.33, 0.17};
    if (!is_night)
        mix = {mix.small + 0.15, std::max(mix.medium - 0.05, 0.05), std::max(mix.large - 0.1, 0.02)};
    const double sum = mix.small + mix.medium + mix.large;
    return {mix.small / sum, mix.medium / sum, mix.large / sum};
}

std::vector<SilvesterPlan::Launch> SilvesterPlan::launches(
    std::int64_t second, const Moment& moment, double strength, bool is_night, const std::vector<Vector2>& places)
{
    std::vector<Launch> launches;
    const double mean = rate_per_minute(moment) / 60 * std::max(strength, 0.0);
    if (mean <= 0 || places.empty())
        return launches;
    Random random(static_cast<std::uint32_t>(static_cast<std::uint64_t>(second) * 2654435761u + 3112));
    const SizeMix mix = size_mix(moment, is_night);
    launches.resize(static_cast<std::size_t>(poisson(random, mean)));
    for (Launch& launch : launches) { // in this order on all machines
        launch.place = places[random.bits() % places.size()];
        const double size = random.share(), pick = random.share();
        launch.kind = kind_of(size, pick, mix, is_night);
        launch.place.x += random.real(-2, 2);
        launch.place.y += random.real(-2, 2);
        launch.time = static_cast<double>(second) + random.share();
        launch.seed = random.bits();
    }
    return launches;
}
