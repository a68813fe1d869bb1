#include "game/people/npc/npc_seats.h"

#include "base/text.h"
#include "game/core/map_object.h"
#include "math/placing.h"
#include "math/scalar.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double HIP_ABOVE_SEAT = 0.12, STANDING_HIP = 0.88, MAX_DISTANCE = 8;

struct Kind {
    const char* type;
    std::initializer_list<float> across;
    float back;
    double height;
    bool looks_back = false;
};
constexpr Kind KINDS[] = {
    {"zr_bank", {-0.9f, 0, 0.9f}, 0.03f, 0.6},
    {"zr_stand", {-0.45f, 0.45f}, 0.26f, 1.03, true},
};

const Kind* kind_of(const Record& object)
{
    for (const Kind& kind : KINDS)
        if (object.text("type") == kind.type)
            return &kind;
    return nullptr;
}

} // namespace

NpcSeats::NpcSeats(const std::vector<Record>& map_objects)
{
    for (const Record& object : map_objects) {
        const Kind* kind = kind_of(object);
        if (!kind)
            continue;
        const Vector2 middle = point_of(object);
        const float yaw = yaw_of(object);
        const float side = std::cos(yaw), ahead = std::sin(yaw);
        Bench bench{lifted(middle, 0), {}};
        for (const float across : kind->across)
            bench.free.push_back(
                {bench.middle + Vector3{across * side + kind->back * ahead, 0, kind->back * side - across * ahead},
                    static_cast<float>(wrapped_angle(yaw + (kind->looks_back ? PI : 0))), kind->height});
        _benches.push_back(std::move(bench));
    }
}

std::optional<NpcSeats::Seat> NpcSeats::assign(Vector3 place, const std::string& npc_id)
{
    Bench* nearest = nullptr;
    for (Bench& bench : _benches)
        if (!bench.free.empty()
            && (!nearest || bench.middle.flat_distance(place) < nearest->middle.flat_distance(place)))
            nearest = &bench;
    if (!nearest || nearest->middle.flat_distance(place) > MAX_DISTANCE) {
        print("Sitzplatz: %s findet keine freie Bank oder keinen freien Stand im Umkreis von %d m (naechste: %s m), er "
              "bleibt stehen. Bank 1862 oder Marktstand 1862 in die Naehe setzen.",
            npc_id, int(MAX_DISTANCE),
            nearest ? std::to_string(std::lround(nearest->middle.flat_distance(place))) : "keine frei");
        return {};
    }
    const auto seat = std::min_element(nearest->free.begin(), nearest->free.end(),
        [place](const Seat& a, const Seat& b) { return a.place.flat_distance(place) < b.place.flat_distance(place); });
    const Seat taken = *seat;
    nearest->free.erase(seat);
    return taken;
}

double NpcSeats::drop(double size, double seat_height) { return STANDING_HIP * size - (seat_height + HIP_ABOVE_SEAT); }
