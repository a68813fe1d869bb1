#include "game/play/items/loot_point.h"

#include "base/letters.h"
#include "base/text.h"
#include "game/core/map_content.h"
#include "game/play/items/item_catalog.h"

#include <algorithm>

static constexpr std::string_view KEYS
    = "abstand_max_m abstand_min_m anker dreht gebaeude_abstand_m hoehe_m item leuchtet menge modell norden osten "
      "quest respawn_sek sichtbar streuung_m teilen";

std::vector<LootPoint> load_loot(const CommandLine& line, const ItemCatalog& items, const std::string& map)
{
    std::vector<LootPoint> points;
    if (!items.size())
        return points; // a preview, which needs none
    for (const MapFile& file : map_files(line, "items", map)) {
        // The home map's folder holds the classes and caps of all items too.
        if (file.id == "boni" || file.id == "klassen")
            continue;
        const std::optional<Record> section = read_item_file(file.path, "loot");
        if (!section)
            continue;
        const Record& from = *section;
        for (const std::string& key : unknown_keys(from, KEYS))
            warn_of_item_file(file.path, format("unbekannter Schluessel \"%s\".", key));
        auto metres = [&](const char* key) { return std::max(from.number(key), 0.0); };
        LootPoint point;
        point.id = file.id;
        point.item = from.text("item");
        point.count = std::max(from.whole("menge", 1), 1);
        point.anchor = from.text("anker", "mitte");
        point.east = from.number("osten");
        point.north = from.number("norden");
        point.spread = metres("streuung_m");
        point.ring_to = metres("abstand_max_m");
        point.ring_from = std::min(metres("abstand_min_m"), point.ring_to);
        point.building_distance = metres("gebaeude_abstand_m");
        point.respawn = std::max(from.number("respawn_sek", 300), 5.0);
        point.quest = from.text("quest");
        point.is_always_visible = from.text("sichtbar") == "immer";
        point.is_for_team = from.text("teilen") == "team";
        point.glows = from.text("leuchtet");
        point.spins = from.text("dreht");
        point.model = from.text("modell");
        if (from.has("hoehe_m"))
            point.height = from.number("hoehe_m");
        if (!items.has_type(point.item)) {
            warn_of_item_file(file.path,
                format("unbekanntes item \"%s\" (Typ fehlt in items/typen), wird uebersprungen.", point.item));
            continue;
        }
        constexpr std::string_view ANCHORS[] = {"mitte", "spawn_blau", "spawn_rot", "spawn_gelb", "spawn_gruen"};
        if (!is_one_of(point.anchor, ANCHORS)) {
            warn_of_item_file(file.path, format("unbekannter anker \"%s\", nehme \"mitte\".", point.anchor));
            point.anchor = "mitte";
        }
        points.push_back(std::move(point));
    }
    return points;
}

Record pickup_look(const ItemCatalog& items, const std::string& item, const LootPoint* point)
{
    const ItemType& type = items.type(item);
    static const LootPoint PLAIN;
    const LootPoint& own = point ? *point : PLAIN;
    auto wish = [](const std::string& word, bool otherwise) {
        return word == "ja" ? true : word == "nein" ? false : otherwise;
    };
    Record look{{"gl", wish(own.glows, type.glows)}, {"sp", wish(own.spins, type.spins)},
        {"md",
            own.model == "standard" ? ""
                : own.model.empty() ? type.model
                                    : own.model}};
    if (type.has_plaque)
        look.set("pl", items.item_name(item));
    if (type.is_tinted)
        look.set("fb", true);
    if (own.is_always_visible)
        look.set("vi", true);
    if (own.is_for_team)
        look.set("sh", true);
    return look;
}
