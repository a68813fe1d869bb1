#include "game/maps/dungeon/dungeon_zones.h"

namespace {

constexpr ArcSpan DARK_SECTIONS[] = {{160, 225}, {470, 540}, {760, 830}, {1010, 1090}, {1300, 1370}};

const std::vector<ArcSpan>& wall_openings()
{
    static const std::vector<ArcSpan> SPANS = [] {
        std::vector<ArcSpan> spans;
        for (const DungeonPair& pair : DUNGEON_PAIRS)
            spans.push_back({pair.arc - 1.5, pair.arc + 1.5, pair.side});
        return spans;
    }();
    return SPANS;
}

const std::vector<ArcSpan>& keep_free()
{
    static const std::vector<ArcSpan> SPANS = [] {
        std::vector<ArcSpan> spans;
        for (const DungeonPair& pair : DUNGEON_PAIRS) {
            spans.push_back({pair.arc - 7, pair.arc + 7, pair.side});
            if (pair.gate > 0)
                spans.push_back({pair.gate - 8, pair.gate + 8, 0});
        }
        spans.push_back({END_GATE_ARC - 8, END_GATE_ARC + 8, 0});
        return spans;
    }();
    return SPANS;
}

} // namespace

bool DungeonZones::opening_between(double from, double to, int side)
{
    for (const ArcSpan& span : wall_openings())
        if (span.side == side && span.from < to && span.to > from)
            return true;
    return false;
}

bool DungeonZones::in_keep_free(double arc, int side)
{
    for (const ArcSpan& span : keep_free())
        if (span.contains(arc) && (span.side == 0 || side == 0 || span.side == side))
            return true;
    return false;
}

bool DungeonZones::overlaps_keep_free(const ArcSpan& wanted)
{
    for (const ArcSpan& span : keep_free())
        if (span.from < wanted.to && span.to > wanted.from && (span.side == 0 || span.side == wanted.side))
            return true;
    return false;
}

bool DungeonZones::in_dark_section(double arc)
{
    for (const ArcSpan& span : DARK_SECTIONS)
        if (arc >= span.from && arc <= span.to)
            return true;
    return false;
}
