#include "game/play/realm/level_table.h"

#include "game/core/enemy_kinds.h"
#include "game/core/map_content.h"
#include "game/play/items/item_catalog.h"
#include "math/scalar.h"

static constexpr int BUILT_IN_LEVELS = 59;

LevelTable::LevelTable() : _steps{0}
{
    for (const EnemyKind& kind : enemy_kinds())
        if (kind.experience > 0)
            _enemies.push_back({kind.kind, kind.experience});
    for (int level = 1; level <= BUILT_IN_LEVELS; ++level)
        _steps.push_back(100 * level + 5 * level * level);
}

// Of the files of that name the last one counts alone.
static Record read_section(const CommandLine& line, std::string_view file_name, const char* section)
{
    const std::vector<std::string> files = map_file_layers(line, file_name);
    if (files.empty())
        return {};
    const IniFile file = read_ini(files.back());
    if (!file)
        warn_of_item_file(files.back(), "nicht lesbar.");
    return file.sections.record(section);
}

void LevelTable::load(const CommandLine& line)
{
    *this = LevelTable();
    const Record enemies = read_section(line, "xp/enemies.cfg", "xp");
    for (Enemy& enemy : _enemies)
        enemy.value = enemies.whole(enemy.kind, enemy.value);
    _helper_share = clamp(enemies.number("helfer_anteil", _helper_share), 0.0, 1.0);

    // "level_2" is the way from level 1 to 2.
    const Record levels = read_section(line, "xp/level.cfg", "level");
    std::vector<int> steps{0};
    for (int level = 2; levels.has("level_" + std::to_string(level)); ++level)
        steps.push_back(clamp(levels.whole("level_" + std::to_string(level)), 1, 1'000'000'000));
    if (steps.size() > 1)
        _steps = steps;
}

int LevelTable::needed(int level) const
{
    return level >= 1 && level < top_level() ? _steps[static_cast<std::size_t>(level)] : 0;
}

LevelTable::Standing LevelTable::after(int level, int xp, int amount) const
{
    Standing now{level, xp + amount};
    for (; now.level < top_level() && now.xp >= needed(now.level); ++now.level, ++now.gained)
        now.xp -= needed(now.level);
    if (now.level >= top_level())
        now.xp = 0;
    return now;
}

int LevelTable::kill_value(const std::string& kind, bool as_helper) const
{
    int value = _enemies.front().value;
    for (const Enemy& enemy : _enemies)
        if (enemy.kind == kind)
            value = enemy.value;
    return as_helper ? static_cast<int>(nearest(value * _helper_share)) : value;
}
