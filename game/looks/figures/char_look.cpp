#include "game/looks/figures/char_look.h"

#include "base/letters.h"
#include "game/core/teams.h"
#include "math/scalar.h"

#include <algorithm>

static constexpr const char* ARMBAND_NAMES[] = {"Weiß", "Blau", "Rot", "Gelb", "Grün"};
// The four cloth colours, then the festive caps.
static constexpr const char* CAP_NAMES[] = {"Schwarz", "Tan", "Woodland", "BW Flecktarn", "Nikolausmütze", "Kokoschnik",
    "Bürgerhut", "Barett", "Haube", "Krone"};
static constexpr const char* HOLDER_NAMES[] = {"Lampenhalter"};
static constexpr const char* SIGHT_NAMES[] = {"Nachtsicht", "Wärmebild", "Beides", "Enemy"};
static constexpr const char* CHRISTMAS_HAT_NAMES[] = {"Weihnachtsmütze"};
static constexpr const char* ROBE_NAMES[] = {"Geschlossen", "Offen", "Patrizier blau", "Patrizier weinrot",
    "Patrizier schwarz", "Adel purpur", "Adel königsblau", "Adel smaragd", "Väterchen Frost", "Snegurotschka"};
static constexpr const char* HOLD_NAMES[] = {"Keine", "Gewehr", "Pistole", "Lampe", "Gerät"};
static constexpr int HOLD_VALUES[] = {0, 1, 3, 6, 7};

static constexpr struct {
    std::string_view slot;
    NameList names;
} ITEMS[] = {
    {"armband", ARMBAND_NAMES},
    {"boots", BOOT_NAMES},
    {"cap", CAP_NAMES},
    {"goggles", GOGGLE_NAMES},
    {"halter", HOLDER_NAMES},
    {"helm", HELMET_NAMES},
    {"hold", HOLD_NAMES},
    {"muetze", CHRISTMAS_HAT_NAMES},
    {"outfit", OUTFIT_NAMES},
    {"robe", ROBE_NAMES},
    {"sicht", SIGHT_NAMES},
};

bool is_color_text(std::string_view text)
{
    return text.size() == 6 && text.find_first_not_of("0123456789abcdefABCDEF") == text.npos;
}

// Lenient: the digits before the first point, whatever stands between them.
static int whole_number(std::string_view text)
{
    int number = 0;
    bool is_negative = false, has_digits = false;
    for (char c : text.substr(0, text.find('.'))) {
        if (c == '-' && !has_digits)
            is_negative = true;
        if (c < '0' || c > '9')
            continue;
        has_digits = true;
        number = std::min(number * 10 + (c - '0'), 1'000'000); // everything is clamped further below that
    }
    return is_negative ? -number : number;
}

const char* CharLook::slot_label(std::string_view key)
{
    for (const Slot& slot : SLOTS)
        if (slot.key == key)
            return slot.label;
    return key == "hold" ? "In der Hand" : "";
}

Record CharLook::default_look(std::string_view sex)
{
    Record look{{"sex", sex}};
    for (const Slot& slot : SLOTS)
        look.set(slot.key, slot.at_first);
    look.set("hold", 0);
    look.set("size", 0);
    return look;
}

std::string CharLook::encode(const Record& look)
{
    std::string text = "sex=" + look.text("sex", SEX_FEMALE);
    auto add = [&text](const char* key, const std::string& value) { text += std::string(" ") + key + "=" + value; };
    for (const Slot& slot : SLOTS)
        add(slot.key, std::to_string(look.whole(slot.key, -1)));
    add("hold", std::to_string(look.whole("hold", -1)));
    if (look.whole("size") > 0)
        add("size", std::to_string(look.whole("size")));
    if (look.whole("hair", -1) >= 0)
        add("hair", std::to_string(look.whole("hair")));
    for (const ColorTrait& color : COLORS)
        if (std::string value = look.text(color.key); !value.empty())
            add(color.key, value);
    for (const Proportion& part : PROPORTIONS)
        if (int percent = look.whole(part.key, 100); percent != 100)
            add(part.key, std::to_string(percent));
    return text;
}

static void read_token(Record& look, std::string_view key, std::string_view value)
{
    if (key == "sex")
        return look.set(key, value == CharLook::SEX_MALE ? CharLook::SEX_MALE : CharLook::SEX_FEMALE);
    if (key == "size")
        return look.set(key, clamp(whole_number(value), 0, CharLook::SIZES - 1));
    if (key == "hair")
        return look.set(key, clamp(whole_number(value), -1, CharLook::HAIRS - 1));
    for (const CharLook::ColorTrait& color : CharLook::COLORS)
        if (key == color.key) {
            if (!is_color_text(value))
                return;
            std::string lower(value);
            for (char& c : lower)
                if (c >= 'A' && c <= 'F')
                    c += 'a' - 'A';
            return look.set(key, lower);
        }
    for (const CharLook::Proportion& part : CharLook::PROPORTIONS)
        if (key == part.key)
            return look.set(key, clamp(whole_number(value), part.least, part.most));
    if (key == "hold" || *CharLook::slot_label(key)) {
        const int items = static_cast<int>(CharLook::item_names(key).size());
        look.set(key, clamp(whole_number(value), -1, items - 1));
    }
}

Record CharLook::decode(std::string_view text)
{
    if (text.find_first_not_of(" \t\r\n") == text.npos)
        return {};
    Record look = default_look();
    while (!text.empty()) {
        const std::size_t end = std::min(text.find(' '), text.size());
        const std::string_view token = text.substr(0, end);
        text.remove_prefix(std::min(end + 1, text.size()));
        const std::size_t equals = token.find('=');
        if (equals != token.npos && token.find('=', equals + 1) == token.npos)
            read_token(look, token.substr(0, equals), token.substr(equals + 1));
    }
    return look;
}

std::string CharLook::summary(const Record& look)
{
    if (look.is_empty())
        return "(Standardfigur)";
    std::string text = look.text("sex", SEX_FEMALE) == SEX_FEMALE ? "Frau" : "Mann";
    for (const char* slot : {"robe", "cap", "mask", "goggles", "carrier", "pants"}) {
        const NameList names = item_names(slot);
        const int item = look.whole(slot, -1);
        if (item < 0 || item >= static_cast<int>(names.size()))
            continue;
        const std::string_view label = slot_label(slot);
        text += ", " + std::string(label.substr(0, label.find(' '))) + " " + names[item];
    }
    return text;
}

NameList CharLook::item_names(std::string_view slot)
{
    for (const auto& row : ITEMS)
        if (row.slot == slot)
            return row.names;
    return CLOTH_NAMES;
}

int CharLook::hold_value(const Record& look) { return HOLD_VALUES[clamp(look.whole("hold"), 0, 4)]; }

double CharLook::size_scale(const Record& look) { return SIZE_SCALE[clamp(look.whole("size"), 0, SIZES - 1)]; }

Color CharLook::armband_color(int armband) { return armband <= 0 ? WHITE : Teams::color(armband - 1); }

int CharLook::santa_index() { return std::size(CLOTH_NAMES); }

bool CharLook::is_below_outfit(std::string_view slot)
{
    return is_one_of(slot, {"pants", "shirt", "carrier", "armband", "gloves", "boots", "robe"});
}

int CharLook::worn_index(const Record& look, std::string_view slot)
{
    const int item = look.whole(slot, -1);
    if (slot == "cap" && look.whole("helm", -1) >= 0 && item != santa_index())
        return -1;
    if (look.whole("outfit", -1) >= 0 && is_below_outfit(slot))
        return -1;
    if (look.whole("robe", -1) >= 0) {
        if (is_one_of(slot, {"shirt", "carrier", "armband"}))
            return -1;
        if (slot == "pants" && look.text("sex") != SEX_MALE)
            return -1;
    }
    return item;
}

bool CharLook::depends_on_robe(std::string_view slot)
{
    for (const char* other : {"robe", "outfit", "shirt", "carrier", "armband", "pants", "gloves", "boots"})
        if (slot == other)
            return true;
    return false;
}

bool CharLook::needs_rebuild(std::string_view slot, const Record& look)
{
    if (slot == "robe" || slot == "outfit")
        return true;
    return depends_on_robe(slot) && (look.whole("robe", -1) >= 0 || look.whole("outfit", -1) >= 0);
}
