#include "game/play/items/item_catalog.h"

#include "base/letters.h"
#include "base/text.h"
#include "game/core/map_content.h"
#include "math/scalar.h"
#include "scene/node.h"
#include "scene/tree.h"

#include <algorithm>

namespace {

struct Art {
    const char* key;
    ItemKind kind;
    const char* label;
};

// The order in which a server names them.
constexpr std::string_view ORDER[] = {"gewehr", "pistole", "steinschleuder", "zugang", "freischaltung", "sanitaet",
    "tarnung", "ausruestung", "shock_schwarz", "shock_tan", "slowergun", "pushergun", "granate", "laser", "lampe",
    "drohne", "mine", "rauch", "stoergranate", "verband", "energieriegel", "quest", "socken", "knicklicht",
    "heiligenschein", "feuerwerk", "antidrohne", "zettel", "hologramm", "medipack"};

const std::vector<Art>& arts()
{
    static const std::vector<Art> ARTS = [] {
        std::vector<Art> all = {
            // no hand ever holds these
            {"ausruestung", ItemKind::NONE, "Ausrüstung"},
            {"freischaltung", ItemKind::NONE, "Ausrüstung"},
            {"hologramm", ItemKind::NONE, "Ausrüstung"},
            {"medipack", ItemKind::NONE, "Verbrauchsgegenstand"},
            {"zugang", ItemKind::NONE, "Quest-Gegenstand"},
        };
        for (int number = 0; number <= static_cast<int>(ItemKind::LAST); ++number) {
            const ItemKind kind = item_kind(number);
            all.push_back({traits_of(kind).art, kind, traits_of(kind).group});
        }
        std::ranges::stable_sort(all, {}, [](const Art& art) { return std::ranges::find(ORDER, art.key); });
        return all;
    }();
    return ARTS;
}

const Art* find_art(std::string_view key)
{
    for (const Art& art : arts())
        if (art.key == key)
            return &art;
    return nullptr;
}

// Every field once: its key in files and messages, its place, its bounds.
template<class Visitor>
void each_field(Visitor&& field)
{
    constexpr int MANY = 1'000'000'000;
    field("name", &ItemType::name);
    field("art", &ItemType::art);
    field("max_stapel", &ItemType::max_stack, 1, 999);
    field("max_besitz", &ItemType::max_owned, 0, MANY);
    field("regeneration_pause", &ItemType::regeneration_pause, 0);
    field("mindestlevel", &ItemType::min_level, 0, MANY);
    field("heilung", &ItemType::heal_amount, 0, MANY);
    field("farbe", &ItemType::color);
    field("kategorie", &ItemType::category);
    field("klasse", &ItemType::class_id);
    field("platz", &ItemType::place);
    field("ausgeblendet", &ItemType::is_hidden);
    field("boni", &ItemType::bonus_text);
    field("gilt_in", &ItemType::context_text);
    field("dungeon_modus", &ItemType::dungeon_mode);
    field("dungeons", &ItemType::dungeons);
    field("dungeon_zu", &ItemType::turns_into);
    field("praegung", &ItemType::binds_on_use);
    field("text", &ItemType::text);
    field("hinweis", &ItemType::hint);
    field("leuchtet", &ItemType::glows);
    field("dreht", &ItemType::spins);
    field("modell", &ItemType::model);
    field("einmalig", &ItemType::is_unique);
    field("schaltet", &ItemType::unlocks);
    field("garderobe", &ItemType::wardrobe_unlocks);
    field("sicht", &ItemType::sight);
    field("sicht_rand", &ItemType::has_sight_rim);
    field("muetze", &ItemType::is_cap);
    field("hologramm", &ItemType::hologram);
    field("stoert", &ItemType::jams);
    field("heil_radius", &ItemType::heal_radius, 1);
    field("heil_pro_sekunde", &ItemType::heal_per_second, 0);
    field("welten", &ItemType::worlds);
    field("spieler_schaden", &ItemType::player_damage, 0, MANY);
    field("plakette", &ItemType::has_plaque);
    field("farbig", &ItemType::is_tinted);
    field("dauer", &ItemType::duration, 0);
    field("abklingzeit", &ItemType::cooldown, 0);
    field("licht_reichweite", &ItemType::light_range, 0);
    field("licht_energie", &ItemType::light_energy, 0);
    field("schutz_radius", &ItemType::protection_radius, 0);
    field("zuendzeit", &ItemType::fuse, 0);
    field("loeschzeit", &ItemType::burn_out, 0);
    field("lockruf_radius", &ItemType::lure_radius, 0);
    field("lockruf_faktor", &ItemType::lure_factor, 0);
    field("angriffs_radius", &ItemType::attack_radius, 0);
    field("haltezeit", &ItemType::lock_time, 0);
    field("reichweite_m", &ItemType::range, 0);
    field("schaden_pro_sekunde", &ItemType::damage_per_second, 0);
    field("tempo_kmh", &ItemType::speed_kmh, 0);
    field("ausloese_radius", &ItemType::trigger_radius, 0);
    field("schaden_radius", &ItemType::damage_radius, 0);
    field("schaden", &ItemType::damage, 0);
    field("scharfzeit", &ItemType::arming_time, 0);
    field("rauch_radius", &ItemType::smoke_radius, 0);
    field("ausbreitzeit", &ItemType::spread_time, 0);
    field("ausduennzeit", &ItemType::thin_out_time, 0);
}

struct FieldReader {
    const Record& from;
    ItemType& to;

    void operator()(const char* key, std::string ItemType::*field)
    {
        to.*field = std::string(trimmed(from.text(key, to.*field)));
    }
    void operator()(const char* key, bool ItemType::*field) { to.*field = from.flag(key, to.*field); }
    void operator()(const char* key, int ItemType::*field, int least, int most)
    {
        to.*field = clamp(from.whole(key, to.*field), least, most);
    }
    void operator()(const char* key, double ItemType::*field, double least)
    {
        to.*field = clamp(from.number(key, to.*field), least, 1e9);
    }
};

struct FieldWriter {
    const ItemType& from;
    Record& to;

    // What is as in an unknown item needn't travel.
    template<class T>
    void operator()(const char* key, T ItemType::*field, double = 0, double = 0)
    {
        static const ItemType PLAIN;
        if (from.*field != PLAIN.*field)
            to.set(key, from.*field);
    }
};

ItemType read_type(const std::string& id, const Record& from)
{
    ItemType type;
    type.id = type.name = id;
    each_field(FieldReader{from, type});
    if (const Art* art = find_art(type.art))
        type.kind = art->kind;
    return type;
}

} // namespace

void warn_of_item_file(const std::string& path, const std::string& problem)
{
    warn("Item-Datei %s: %s", path, problem);
}

std::optional<Record> read_item_file(const std::string& path, const char* section)
{
    const IniFile content = read_ini(path);
    if (content.sections.has(section))
        return content.sections.record(section);
    const std::string place = content.problem > 0 ? format(" Der Fehler steht in Zeile %d.", content.problem) : "";
    warn_of_item_file(path, format("nicht lesbar oder Abschnitt [%s] fehlt.%s", section, place));
    return {};
}

ItemCatalog::ItemCatalog()
{
    for (int i = 0; i < BONUS_STATS; ++i)
        _caps[i] = bonus_stat_info(static_cast<BonusStat>(i)).cap;
}

ItemCatalog& ItemCatalog::of(const Node& node) { return node.tree().keep<ItemCatalog>(); }

const ItemType& ItemCatalog::type(std::string_view id) const
{
    static const ItemType UNKNOWN;
    auto found = _types.find(id);
    return found == _types.end() ? UNKNOWN : found->second;
}

std::string ItemCatalog::item_name(std::string_view id) const
{
    const ItemType& found = type(id);
    return found.is_known() ? found.name : std::string(id);
}

const ItemType& ItemCatalog::first_of_art(std::string_view art) const
{
    for (const auto& [id, type] : _types)
        if (type.art == art)
            return type;
    return type("");
}

double ItemCatalog::tuned(std::string_view art, double ItemType::*field, double otherwise) const
{
    double value = first_of_art(art).*field;
    return value > 0 ? value : otherwise;
}

const char* ItemCatalog::art_label(std::string_view key)
{
    const Art* art = find_art(key);
    return art ? art->label : "";
}

// Worn gear

bool ItemCatalog::works_here(const ItemType& type) const
{
    for (const std::string& place : type.contexts)
        if (place == context)
            return true;
    return false;
}

GearBonus ItemCatalog::gear_bonus(const Record& gear, BonusStat stat) const
{
    GearBonus sum;
    for (const Value& worn : gear.values())
        if (const ItemType& item = type(worn.record().text("i")); works_here(item)) {
            sum.percent += item.bonuses[stat].percent;
            sum.flat += item.bonuses[stat].flat;
        }
    double cap = _caps[static_cast<int>(stat)];
    double& capped = stat == BonusStat::REGENERATION ? sum.flat : sum.percent;
    if (cap > 0 && capped > cap)
        capped = cap;
    return sum;
}

double ItemCatalog::regeneration(const Record& gear, double seconds_since_damage) const
{
    double sum = 0, cap = _caps[static_cast<int>(BonusStat::REGENERATION)];
    for (const Value& worn : gear.values())
        if (const ItemType& item = type(worn.record().text("i"));
            works_here(item) && seconds_since_damage >= item.regeneration_pause)
            sum += item.bonuses[BonusStat::REGENERATION].flat;
    return cap > 0 && sum > cap ? cap : sum;
}

// Reading and sending

void ItemCatalog::load(const CommandLine& line)
{
    *this = ItemCatalog();
    for (const std::string& path : map_file_layers(line, "items/klassen.cfg"))
        for (const auto& [id, section] : read_ini(path).sections)
            _classes[id] = {section.record().text("name", id), section.record().text("farbe", "#ffffff")};
    if (_classes.empty())
        _classes["gewoehnlich"] = {"Gewöhnlich", "#ffffff"};

    for (const std::string& path : map_file_layers(line, "items/boni.cfg")) {
        Record caps = read_ini(path).sections.record("grenzen");
        for (int i = 0; i < BONUS_STATS; ++i) {
            double cap = caps.number(bonus_stat_info(static_cast<BonusStat>(i)).key, _caps[i]);
            _caps[i] = cap > 0 ? cap : 0;
        }
    }

    std::vector<std::string> ids;
    for (const MapFile& file : map_files(line, "items/typen")) {
        const std::optional<Record> section = read_item_file(file.path, "item");
        if (!section)
            continue;
        const Record& item = *section;
        if (!find_art(item.text("art"))) {
            std::vector<std::string> possible;
            for (const Art& art : arts())
                possible.push_back(art.key);
            warn_of_item_file(file.path,
                format("unbekannte art \"%s\" (moeglich: %s), wird uebersprungen.", item.text("art"),
                    joined(possible, ", ")));
            continue;
        }
        std::string known;
        each_field([&](const char* key, auto, auto...) { (known += key) += ' '; });
        for (const std::string& key : unknown_keys(item, known))
            warn_of_item_file(file.path, format("unbekannter Schluessel \"%s\".", key));
        _types[file.id] = read_type(file.id, item);
        ids.push_back(file.id);
    }
    _derive();
    print("Items: %d Typ(en): %s", size(), joined(ids, ", "));
}

void ItemCatalog::_derive()
{
    for (auto& [id, type] : _types) {
        type.bonuses = GearBonuses::parse(type.bonus_text);
        type.contexts.clear();
        for (const std::string& place : split_list(lower_case(type.context_text)))
            for (const GearContext& known : GEAR_CONTEXTS)
                if (place == known.key)
                    type.contexts.push_back(place);
        if (type.contexts.empty())
            type.contexts = {"openworld", "dungeon"};
        if (auto found = _classes.find(type.class_id); found != _classes.end()) {
            type.class_name = found->second.name;
            type.class_color = found->second.color;
        }
    }
}

Record ItemCatalog::to_record() const
{
    Record types, classes, table;
    for (const auto& [id, type] : _types) {
        Record fields;
        each_field(FieldWriter{type, fields});
        types.set(id, fields);
    }
    for (const auto& [id, entry] : _classes)
        classes.set(id, Array{entry.name, entry.color});
    Array caps;
    for (double cap : _caps)
        caps.append(cap);
    table.set("typen", types);
    table.set("klassen", classes);
    table.set("grenzen", caps);
    return table;
}

void ItemCatalog::take(const Record& table)
{
    std::string place = context;
    *this = ItemCatalog();
    context = place;
    for (const auto& [id, fields] : table.record("typen"))
        _types[id] = read_type(id, fields.record());
    for (const auto& [id, entry] : table.record("klassen"))
        _classes[id] = {entry.array()[0].text(), entry.array()[1].text()};
    for (int i = 0; i < BONUS_STATS; ++i)
        _caps[i] = table.array("grenzen")[i].number(_caps[i]);
    _derive();
}
