#include "game/play/items/item_texts.h"

#include "base/color_text.h"
#include "base/german.h"
#include "base/letters.h"
#include "base/text.h"
#include "files/content.h"
#include "math/scalar.h"

#include <algorithm>
#include <set>

namespace {

constexpr const char* CATEGORY_ORDER[] = {"Waffen", "Wurf und Fallen", "Zubehör", "Verbrauch", "Kleidung", "Ausrüstung",
    "Questitems", "Zeitreise 1862", "Sonstiges"};

enum Unit { SECONDS, METRES, KMH, NUMBER };

struct ExtraLine {
    double ItemType::*real;
    int ItemType::*whole;
    const char* label;
    Unit unit;
    std::vector<std::string_view> arts; // empty: all

    double value(const ItemType& type) const { return real ? type.*real : type.*whole; }
};

const std::vector<ExtraLine>& extra_table()
{
    static const std::vector<ExtraLine> LINES = {
        {&ItemType::range, nullptr, "Reichweite: %s", METRES, {}},
        {&ItemType::cooldown, nullptr, "Pause nach dem Benutzen: %s", SECONDS, {}},
        {&ItemType::duration, nullptr, "Dauer: %s", SECONDS, {}},
        {&ItemType::lock_time, nullptr, "Aufschaltzeit: %s", SECONDS, {"antidrohne"}},
        {&ItemType::fuse, nullptr, "Zündzeit: %s", SECONDS, {"feuerwerk", "mine"}},
        {&ItemType::burn_out, nullptr, "Löschzeit: %s", SECONDS, {"feuerwerk"}},
        {&ItemType::damage_per_second, nullptr, "Schaden: %s pro Sekunde", NUMBER, {"slowergun", "pushergun"}},
        {nullptr, &ItemType::player_damage, "Schaden an Spielern: %s", NUMBER, {"shock_schwarz", "shock_tan"}},
        {&ItemType::heal_radius, nullptr, "Heilkreis: %s Radius", METRES, {"sanitaet"}},
        {&ItemType::heal_per_second, nullptr, "Heilt %s HP pro Sekunde", NUMBER, {"sanitaet"}},
        {&ItemType::protection_radius, nullptr, "Schutzbereich: %s Radius", METRES, {"heiligenschein"}},
        {&ItemType::lure_radius, nullptr, "Lockruf: %s Umkreis", METRES, {"feuerwerk"}},
        {&ItemType::attack_radius, nullptr, "Angriffsradius: %s", METRES, {"feuerwerk"}},
        {&ItemType::speed_kmh, nullptr, "Tempo: %s", KMH, {"antidrohne"}},
        {nullptr, &ItemType::max_owned, "Höchstens %s tragbar", NUMBER, {}},
        {&ItemType::regeneration_pause, nullptr, "Regeneration setzt %s nach dem letzten Schaden ein", SECONDS, {}},
    };
    return LINES;
}

std::string with_unit(double value, Unit unit)
{
    switch (unit) {
    case SECONDS: return ItemTexts::duration(value);
    case METRES: return short_decimal(value) + " m";
    case KMH: return decimal(nearest(value), 0) + " km/h";
    case NUMBER: return short_decimal(value);
    }
    return "";
}

int rounded(double value) { return static_cast<int>(nearest(value)); }

} // namespace

Color ItemTexts::color(const ItemType& type) { return color_of(type.color, DEFAULT_COLOR); }

Color ItemTexts::name_color(const ItemType& type)
{
    return color_of(type.class_name.empty() ? type.color : type.class_color, WHITE);
}

std::string ItemTexts::icon(std::string_view id)
{
    std::string name = "icons/items/" + std::string(id) + ".png";
    return !id.empty() && has_content(name) ? name : "";
}

std::string ItemTexts::main_category(const ItemType& type)
{
    std::string_view category = type.category.empty() ? "Sonstiges" : std::string_view(type.category);
    return std::string(trimmed(category.substr(0, category.find('/'))));
}

std::string ItemTexts::sub_category(const ItemType& type)
{
    std::vector<std::string> parts = split(type.category, '/');
    return parts.size() > 1 ? std::string(trimmed(parts[1])) : "";
}

std::vector<std::string> ItemTexts::main_categories(const ItemCatalog& catalog)
{
    std::set<std::string> found;
    for (const auto& [id, type] : catalog.types())
        found.insert(main_category(type));
    std::vector<std::string> result;
    for (const char* name : CATEGORY_ORDER)
        if (found.erase(name))
            result.emplace_back(name);
    result.insert(result.end(), found.begin(), found.end());
    return result;
}

std::vector<std::string> ItemTexts::sub_categories(const ItemCatalog& catalog, std::string_view main)
{
    std::set<std::string> found;
    for (const auto& [id, type] : catalog.types())
        if (main_category(type) == main && !sub_category(type).empty())
            found.insert(sub_category(type));
    return {found.begin(), found.end()};
}

std::vector<std::string> ItemTexts::items_in(const ItemCatalog& catalog, const Filter& filter)
{
    std::string search(trimmed(filter.search));
    std::vector<std::string> ids;
    for (const auto& [id, type] : catalog.types())
        if ((filter.with_hidden || !type.is_hidden) && (filter.main.empty() || main_category(type) == filter.main)
            && (filter.sub.empty() || sub_category(type) == filter.sub)
            && (contains_ignoring_case(type.name, search) || contains_ignoring_case(id, search)))
            ids.push_back(id);
    std::stable_sort(ids.begin(), ids.end(), [&](const std::string& a, const std::string& b) {
        return comes_before(catalog.type(a).name, catalog.type(b).name);
    });
    return ids;
}

std::vector<std::string> ItemTexts::bonus_lines(const ItemType& type)
{
    std::vector<std::string> lines;
    for (int i = 0; i < BONUS_STATS; ++i) {
        auto stat = static_cast<BonusStat>(i);
        const GearBonus& bonus = type.bonuses[stat];
        if (bonus.percent != 0)
            lines.push_back(format("%+d %% %s", rounded(bonus.percent), bonus_stat_info(stat).label));
        if (bonus.flat != 0 && stat == BonusStat::REGENERATION)
            lines.push_back(format("+%s HP Regeneration pro Sekunde", short_decimal(bonus.flat)));
        else if (bonus.flat != 0)
            lines.push_back(format("%+d %s", rounded(bonus.flat), bonus_stat_info(stat).label));
    }
    return lines;
}

std::vector<std::string> ItemTexts::extra_lines(const ItemType& type)
{
    bool is_beam = type.art == "slowergun" || type.art == "pushergun";
    std::vector<std::string> lines;
    for (const ExtraLine& line : extra_table()) {
        bool is_for_it
            = line.arts.empty() || std::find(line.arts.begin(), line.arts.end(), type.art) != line.arts.end();
        if (line.value(type) <= 0 || !is_for_it)
            continue;
        const char* label = line.label;
        if (is_beam && line.real == &ItemType::cooldown)
            label = "Aufladung von leer auf voll: %s";
        if (is_beam && line.real == &ItemType::duration)
            label = "Dauerfeuer höchstens: %s";
        lines.push_back(fill(label, {with_unit(line.value(type), line.unit)}));
    }
    return lines;
}

std::string ItemTexts::duration(double seconds)
{
    if (seconds >= 3600)
        return short_decimal(seconds / 3600) + " Std";
    if (seconds >= 60)
        return short_decimal(seconds / 60) + " Min";
    return decimal(nearest(seconds), 0) + " s";
}
