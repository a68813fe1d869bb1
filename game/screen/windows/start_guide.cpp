#include "game/screen/windows/start_guide.h"

#include "base/text.h"
#include "game/core/notices.h"
#include "game/play/chat/map_marks.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_zones.h"
#include "scene/tree.h"

#include <utility>

static constexpr double INTRO_SECONDS = 16;

StartGuide::StartGuide()
{
    centre().font(26).color(QUEST_COLOR).outline(7, BLACK).visible(false);
    run_frames(true);
}

void StartGuide::frame(double)
{
    const PlayerCharacter* player = tree().root().first(LOCAL_PLAYER);
    const MapMark* target = nullptr;
    const std::vector<MapMark> marks = tree().keep<MapMarks>().collect();
    for (const MapMark& mark : marks)
        if (mark.kind == MapMark::TARGET)
            target = &mark;
    const double distance = player && target ? target->place.flat_distance(player->position) : 0;
    const bool is_far = target && distance > target->near_enough;
    visible(is_far);
    if (!is_far)
        return;
    text(format("Gehe zum %s  (%d m)", target->name, int(distance)));
    // Not before the news of the camp, which would take its place.
    if (player && player->zones.has_told() && !std::exchange(_has_welcomed, true))
        show_notice(tree(),
            format(
                "Willkommen im Spiel! Du bist jetzt Airsoft-Spieler in Wendelmoor. Geh zum %s und hol dir deine Waffe. "
                "Ohne Waffe kannst du die Enemies nicht besiegen - achte auf sie. Willkommen beim Airsoft!",
                target->name),
            INTRO_SECONDS);
}
