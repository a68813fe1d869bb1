#include "game/play/items/boss_loot.h"

#include "base/color_text.h"
#include "base/letters.h"
#include "base/random.h"
#include "base/text.h"
#include "game/core/map_content.h"
#include "game/looks/clothing/andenken.h"
#include "game/play/items/item_catalog.h"
#include "math/scalar.h"
#include "scene/node.h"
#include "scene/tree.h"

#include <map>

static constexpr std::string_view BADGE = "andenken:";
static constexpr int MOST = 1'000'000; // of one thing: sums of several entries stay whole numbers

std::string BossLoot::Drop::badge() const { return item.starts_with(BADGE) ? item.substr(BADGE.size()) : ""; }

BossLoot& BossLoot::of(const Node& node) { return node.tree().keep<BossLoot>(); }

void BossLoot::load(const CommandLine& line)
{
    *this = BossLoot();
    for (const std::string& path : map_file_layers(line, "boss/endboss.cfg", "Dungeon"))
        *this = read(read_ini(path).sections);
}

// "granate:30:1:3", and for a badge "andenken:rang_rekrut:5", whose id holds the separator itself.
static bool read_option(std::string_view text, BossLoot::Option& option)
{
    std::vector<std::string> fields = split(trimmed(text), ':');
    if (fields.size() > 1 && trimmed(fields[0]) == "andenken") {
        fields[0] = "andenken:" + std::string(trimmed(fields[1]));
        fields.erase(fields.begin() + 1);
    }
    option.item = trimmed(fields[0]);
    if (fields.size() < 2 || option.item.empty())
        return false;
    option.chance = clamp(Value(fields[1]).number(), 0.0, 100.0);
    option.least = fields.size() > 2 ? clamp(Value(fields[2]).whole(), 1, MOST) : 1;
    option.most = fields.size() > 3 ? clamp(Value(fields[3]).whole(), option.least, MOST) : option.least;
    return true;
}

BossLoot BossLoot::read(const Record& ini)
{
    BossLoot loot;
    loot.once_for_all = ini.record("loot").text("wuerfeln") == "einmal";
    loot.on_the_floor = ini.record("loot").text("ziel") == "boden";
    Record look = ini.record("aussehen");
    loot.body = color_of(look.text("koerper"), loot.body);
    loot.visor = color_of(look.text("visier"), loot.visor);
    loot.size = clamp(look.number("groesse", loot.size), 1.5, 4.0);
    loot.width = clamp(look.number("breite", loot.width), 0.5, 2.0);

    std::map<int, Record> sections; // by number, whatever their order in the file
    for (const auto& [name, section] : ini)
        if (name.starts_with("eintrag"))
            if (std::string digits = name.substr(7);
                !digits.empty() && digits.find_first_not_of("0123456789") == digits.npos)
                sections[Value(digits).whole()] = section.record();
    for (const auto& [number, section] : sections) {
        Entry entry;
        entry.is_choice = section.text("art") == "oder";
        if (entry.is_choice) {
            for (const std::string& part : split_list(section.text("auswahl"), ';'))
                if (Option option; read_option(part, option))
                    entry.options.push_back(option);
        } else {
            int least = clamp(section.whole("min", 1), 1, MOST);
            entry.options.push_back({section.text("item"), clamp(section.number("chance", 100), 0.0, 100.0), least,
                clamp(section.whole("max", least), least, MOST)});
        }
        loot.entries.push_back(entry);
    }
    return loot;
}

std::vector<BossLoot::Drop> BossLoot::roll(const ItemCatalog& items, const Andenken& badges, Random& random) const
{
    std::vector<Drop> drops;
    for (const Entry& entry : entries) {
        double rolled = random.real(0, 100), sum = 0;
        for (const Option& option : entry.options) {
            sum += option.chance;
            if (rolled >= sum)
                continue;
            Drop drop{option.item, 0};
            if (drop.is_badge() ? badges.find(drop.badge()) != nullptr : items.has_type(drop.item)) {
                drop.count = random.whole(option.least, option.most);
                Drop* same = nullptr;
                for (Drop& other : drops)
                    if (other.item == drop.item)
                        same = &other;
                if (same)
                    same->count += drop.count;
                else
                    drops.push_back(drop);
            }
            break;
        }
    }
    return drops;
}

std::string BossLoot::describe(const std::vector<Drop>& drops, const ItemCatalog& items, const Andenken& badges)
{
    std::vector<std::string> parts;
    for (const Drop& drop : drops)
        parts.push_back(drop.is_badge() ? "Abzeichen: " + badges.display_name(drop.badge())
                                        : format("%d× %s", drop.count, items.item_name(drop.item)));
    return parts.empty() ? "nichts" : joined(parts, ", ");
}

Color BossLoot::visor_glow(const Color& visor)
{
    return color_text(visor) == color_text(BossLoot().visor) ? Color{1, 0.04, 0} : visor;
}
