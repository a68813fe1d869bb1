#include "game/looks/clothing/andenken.h"

#include "base/letters.h"
#include "files/content.h"
#include "files/ini.h"
#include "scene/node.h"
#include "scene/tree.h"

#include <algorithm>

namespace {

constexpr const char* CATALOG_FILE = "data/andenken.cfg";

struct Place {
    std::string_view name;
    std::vector<std::string> slots;
};

const std::vector<Place>& places()
{
    static const std::vector<Place> PLACES = {
        {"schulter_links", {"schulter_l"}},
        {"schulter_rechts", {"schulter_r"}},
        {"arm_links", {"arm_l"}},
        {"arm_rechts", {"arm_r"}},
        {"brust", {"brust"}},
        {"schulter", {"schulter_l", "schulter_r"}},
        {"arm", {"arm_l", "arm_r"}},
        {"koerper", {"arm_l", "arm_r", "brust"}},
    };
    return PLACES;
}

// Enough to go on with when the file can't be read.
Record built_in()
{
    constexpr const char* BODY = "arm_links,arm_rechts,brust";
    return {
        {"stein_fuhrwerk",
            Record{{"name", "Stein vom Fuhrwerk"}, {"plaetze", BODY}, {"standard", "arm_links"},
                {"text", "Ein Stein vom gebrochenen Fuhrwerk. Mit ihm begann Wendelmoor."}}},
        {"vivianit_splitter",
            Record{{"name", "Vivianit-Splitter"}, {"plaetze", BODY}, {"standard", "arm_rechts"},
                {"text", "Ein Splitter vom leuchtenden Gestein, das wie der Schweifstern flackert."}}},
        {"schweifstern_taler",
            Record{{"name", "Schweifstern-Taler"}, {"plaetze", BODY}, {"standard", "brust"},
                {"text", "Ein Taler vom Schweifsternfest 1862."}}},
        {"schuetzenschnur",
            Record{{"name", "Schützenschnur"}, {"plaetze", BODY}, {"standard", "brust"},
                {"text", "Die Schnur der Schützen von Wendelmoor, verdient auf dreißig Meter."}}},
        {"rang_rekrut",
            Record{{"name", "Rangabzeichen: Rekrut"}, {"plaetze", "schulter_links,schulter_rechts"},
                {"standard", "schulter_links"}, {"text", "Die Schulterklappe eines Rekruten. Der erste Rang."}}},
    };
}

bool holds(const Array& list, std::string_view id)
{
    for (const Value& entry : list)
        if (entry.text() == id)
            return true;
    return false;
}

bool holds(const std::vector<std::string>& list, std::string_view id)
{
    return std::find(list.begin(), list.end(), id) != list.end();
}

} // namespace

const Andenken::Slot* Andenken::find_slot(std::string_view key)
{
    for (const Slot& slot : SLOTS)
        if (slot.key == key)
            return &slot;
    return nullptr;
}

Andenken::Andenken()
{
    IniFile file = read_ini(content_path(CATALOG_FILE));
    _is_complete = static_cast<bool>(file);
    _read(file ? file.sections : built_in());
}

Andenken::Andenken(const Record& ini) { _read(ini); }

const Andenken& Andenken::of(const Node& node) { return node.tree().keep<Andenken>(); }

void Andenken::_read(const Record& ini)
{
    for (const auto& [id, section] : ini) {
        Record from = section.record();
        Badge badge{id, from.text("name", id), from.text("text"), parse_places(from.text("plaetze"))};
        std::vector<std::string> wanted = parse_places(from.text("standard"));
        if (!wanted.empty() && holds(badge.slots, wanted.front()))
            badge.first_slot = wanted.front();
        else if (!badge.slots.empty())
            badge.first_slot = badge.slots.front();
        badge.model = from.text("modell", id);
        badge.effect = from.text("effekt");
        badge.effect_seconds = from.number("effekt_dauer", badge.effect_seconds);
        badge.effect_pause = from.number("effekt_pause", badge.effect_pause);
        badge.shape = BadgeShape::read(from);
        badge.image_source = from.text("motiv_quelle");
        _badges.push_back(std::move(badge));
    }
}

const Andenken::Badge* Andenken::find(std::string_view id) const
{
    for (const Badge& badge : _badges)
        if (badge.id == id)
            return &badge;
    return nullptr;
}

std::string Andenken::display_name(std::string_view id) const
{
    const Badge* badge = find(id);
    return badge ? badge->name : std::string(id);
}

std::string Andenken::icon(std::string_view id)
{
    std::string name = "textures/andenken/" + std::string(id) + ".png";
    return has_content(name) ? name : "";
}

std::vector<std::string> Andenken::parse_places(std::string_view marker)
{
    std::vector<std::string> slots;
    for (const std::string& name : split_list(lower_case(marker)))
        for (const Place& place : places())
            for (const std::string& slot : place.slots)
                if (place.name == name && !holds(slots, slot))
                    slots.push_back(slot);
    return slots;
}

Record Andenken::normalize(const Value& stored) const
{
    Record from = stored.record(), effects, worn;
    Array owned;
    for (const auto& [id, effect] : from.record("effekte"))
        if (effect.is(Value::RECORD))
            effects.set(id, Record{{"bis", effect.record().number("bis")}, {"kuehl", effect.record().number("kuehl")}});
    for (const Value& entry : from.array("besitz"))
        if (std::string id = entry.text(); !holds(owned, id) && (find(id) || !_is_complete))
            owned.append(id);

    std::vector<std::string> placed;
    for (const Slot& slot : SLOTS) {
        Array here;
        for (const Value& entry : from.record("slots").array(slot.key)) {
            std::string id = entry.text();
            const Badge* badge = find(id);
            bool is_allowed = badge ? holds(badge->slots, slot.key) : !_is_complete;
            if (is_allowed && holds(owned, id) && !holds(placed, id) && here.size() < slot.capacity) {
                here.append(id);
                placed.push_back(id);
            }
        }
        worn.set(slot.key, here);
    }
    return {{"besitz", owned}, {"slots", worn}, {"effekte", effects}};
}

bool Andenken::grant(Record record, std::string_view id) const
{
    const Badge* badge = find(id);
    if (!badge || holds(record.array("besitz"), id))
        return false;
    record.make_array("besitz").append(id);
    if (const Slot* slot = find_slot(badge->first_slot)) {
        Array worn = record.make_record("slots").make_array(slot->key);
        if (worn.size() < slot->capacity)
            worn.append(id);
    }
    return true;
}

bool Andenken::set_slot(Record record, std::string_view key, const std::vector<std::string>& ids) const
{
    const Slot* slot = find_slot(key);
    if (!slot || static_cast<int>(ids.size()) > slot->capacity)
        return false;
    Array wanted;
    for (const std::string& id : ids) {
        const Badge* badge = find(id);
        if (!badge || !holds(badge->slots, key) || !holds(record.array("besitz"), id) || holds(wanted, id))
            return false;
        for (const Slot& other : SLOTS)
            if (other.key != key && holds(record.record("slots").array(other.key), id))
                return false;
        wanted.append(id);
    }
    record.make_record("slots").set(key, wanted);
    return true;
}

std::string Andenken::encode(const Record& record)
{
    std::vector<std::string> words;
    for (const Slot& slot : SLOTS)
        words.push_back(slot.key + ("=" + joined(record.record("slots").array(slot.key).texts(), ",")));
    return joined(words, " ");
}

Record Andenken::decode(std::string_view text) const
{
    Record worn;
    for (const Slot& slot : SLOTS)
        worn.set(slot.key, Array());
    for (const std::string& word : split_list(text, ' ')) {
        std::vector<std::string> sides = split(word, '=');
        const Slot* slot = find_slot(sides[0]);
        if (!slot || sides.size() != 2)
            continue;
        Array here = worn.array(slot->key);
        for (const std::string& id : split_list(sides[1]))
            if (find(id) && here.size() < slot->capacity)
                here.append(id);
    }
    return worn;
}
