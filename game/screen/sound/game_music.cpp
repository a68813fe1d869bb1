/*
 * Chooses between three decks of music, calm, fight and shop, and blends from one to another. The
 * decks are made in the first frame in which there is a player; from then on all three are stepped
 * in every frame, so that one fades out while another comes in. The shop goes before the fight,
 * and the fight before the calm.
 */
#include "game/screen/sound/game_music.h"

#include "game/core/game_world.h"
#include "game/core/map_profile.h"
#include "game/core/session.h"
#include "game/play/player/player_character.h"
#include "game/screen/sound/heartbeat.h"
#include "game/screen/sound/music_settings.h"
#include "math/scalar.h"
#include "scene/tree.h"

#include <cmath>

namespace {

constexpr double DB_LOOP = -10, DB_FIGHT = -6; // at full slider
constexpr double FIGHT_HOLD = 10;              // seconds after enemies were last seen
constexpr double FIGHT_IN = 1.5, FIGHT_OUT = 4;
constexpr double SHOP_FADE = 2.5;
constexpr double LOOP_FADE = 4;

// Squaring makes the slider's lower half finer. Half the slider at -6 dB gives 0.25 * 0.5, about
// 0.125.
double volume(double slider, double full_db) { return slider * slider * std::pow(10.0, full_db / 20); }

} // namespace

MusicChoice MusicChoice::of(const std::string& map, bool is_battleground)
{
    const bool is_home = map == MapProfile::HOME;
    MusicChoice choice;
    // Tested before home: a battleground on the home map gets the music of the first branch, yet
    // keeps its shop.
    if (is_battleground || map == MapProfile::ZEDIVAVEZID || map == MapProfile::DUNGEON) {
        choice.calm = {"loop_13", "loop_14"};
        choice.fight = {"kampf_02", "kampf_03", "kampf_05", "kampf_06"};
    } else if (is_home) {
        choice.calm = {"loop_10", "loop_11"};
        choice.fight = {"kampf_02", "kampf_03", "kampf_05"};
    }
    if (is_home)
        choice.shop = {"laden_09"};
    return choice;
}

GameMusic::GameMusic() : Node("GameMusic") {}

void GameMusic::ready()
{
    run_frames(has_display());
    if (!has_display())
        return;
    // Only fills what nobody has put in before. The heartbeat is looked up once, so it must
    // already be among the parent's children; if it goes away later, the handle is empty and no
    // enemy is seen.
    if (!sees_enemy)
        sees_enemy = [heart = Handle<Heartbeat>(parent()->child<Heartbeat>("Heartbeat"))] {
            return heart && heart->is_seeing();
        };
    if (!is_in_shop)
        is_in_shop = [this](Vector3 place) {
            const MapGround& ground = world_of(*this).ground;
            return ground.has_own_music && ground.has_own_music(place);
        };
}

void GameMusic::_choose()
{
    const MusicChoice choice = MusicChoice::of(map_profile(*this).current, session(*this).battleground);
    _calm = make<MusicDeck>(*this, choice.calm, true);
    _fight = make<MusicDeck>(*this, choice.fight, false);
    _shop = make<MusicDeck>(*this, choice.shop, false);
}

void GameMusic::frame(double seconds)
{
    const Node3D* here = player ? player.get() : first(LOCAL_PLAYER);
    const bool is_here = here;
    if (is_here && !_calm)
        _choose();
    if (!_calm)
        return;
    const bool is_shopping = is_here && is_in_shop && is_in_shop(here->world_position());
    // Each sighting starts the ten seconds anew, which bridges short moments without sight.
    // Without a player the rest is dropped at once.
    if (is_here && sees_enemy && sees_enemy())
        _fight_left = FIGHT_HOLD;
    else
        _fight_left = is_here ? move_toward(_fight_left, 0, seconds) : 0;
    // _fight_left also runs on in the shop, so one who leaves it soon enough comes back to fight
    // music.
    const bool is_fighting = is_here && _fight_left > 0 && !is_shopping;

    const MusicSettings& settings = tree().keep<MusicSettings>();
    const double calm = volume(settings.loop_volume, DB_LOOP), fight = volume(settings.fight_volume, DB_FIGHT);
    _shop->step(seconds, is_shopping, SHOP_FADE, SHOP_FADE, calm);
    // A deck fades out as fast as its successor fades in: in 2.5 seconds for the shop, but in 4
    // when calm returns. The calm deck below does likewise and gives way to a fight in 1.5.
    _fight->step(seconds, is_fighting, FIGHT_IN, is_shopping ? SHOP_FADE : FIGHT_OUT, fight);
    _calm->step(seconds, is_here && !is_fighting && !is_shopping, LOOP_FADE, is_fighting ? FIGHT_IN : SHOP_FADE, calm);
}
