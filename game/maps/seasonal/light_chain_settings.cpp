#include "game/maps/seasonal/light_chain_settings.h"

#include "base/calendar.h"
#include "base/value.h"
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

bool LightChainSettings::hang(const Date& today) const
{
    return mode == "an" || (mode == "auto" && SeasonRange::active(from, to, today));
}
