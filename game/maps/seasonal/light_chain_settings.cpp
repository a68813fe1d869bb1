#include "game/maps/seasonal/light_chain_settings.h"

#include "base/calendar.h"
#include "base/value.h"
#include "files/content.h"
#include "files/file.h"
#include "game/core/developer_mode.h"
#include "game/core/map_object_list.h"
#include "game/core/season_range.h"

LightChainSettings LightChainSettings::from_objects(const std::vector<Record>& map_objects)
{
    LightChainSettings s;
    for (const Record& object : map_objects) {
        if (object.text("type") != "light_chains")
            continue;
        s.mode = object.text("modus", s.mode);
        s.from = object.text("von", s.from);
        s.to = object.text("bis", s.to);
        s.only_by_night = object.flag("nur_nachts", s.only_by_night);
        s.twinkles = object.flag("funkeln", s.twinkles);
        s.form = object.text("form", s.form);
        s.has_side_streets = object.flag("seiten", s.has_side_streets);
        s.has_chains = object.flag("ketten", s.has_chains);
        s.has_trees = object.flag("haeuser", s.has_trees);
        s.has_wound_trees = object.flag("strassenbaeume", s.has_wound_trees);
        s.has_sleigh = object.flag("schlitten", s.has_sleigh);
    }
    return s;
}

// Developers have Christmas on any day, as long as they have that file.
LightChainSettings LightChainSettings::of(const Node& node)
{
    LightChainSettings settings = from_objects(map_objects(node));
    if (developer_mode(node) && file_exists(user_path("weihnachten_test.txt")))
        settings.mode = "an";
    return settings;
}

bool LightChainSettings::hang(const Date& today) const
{
    return mode == "an" || (mode == "auto" && SeasonRange::active(from, to, today));
}
