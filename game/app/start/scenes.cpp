#include "game/app/start/scenes.h"

#include "base/text.h"
#include "game/app/frontend/splash.h"
#include "game/app/previews/anti_drone_preview.h"
#include "game/app/previews/badge_preview.h"
#include "game/app/previews/bunker_preview.h"
#include "game/app/previews/cat_preview.h"
#include "game/app/previews/costume_preview.h"
#include "game/app/previews/dungeon_preview.h"
#include "game/app/previews/fireworks_preview.h"
#include "game/app/previews/gallery.h"
#include "game/app/previews/ghost_preview.h"
#include "game/app/previews/headgear.h"
#include "game/app/previews/interface_preview.h"
#include "game/app/previews/map_view.h"
#include "game/app/previews/model_preview.h"
#include "game/app/previews/people.h"
#include "game/app/previews/ramp_preview.h"
#include "game/app/previews/range_preview.h"
#include "game/app/previews/robes.h"
#include "game/app/previews/shock_preview.h"
#include "game/app/previews/sight_preview.h"
#include "game/app/previews/sky_preview.h"
#include "game/app/previews/soldier_preview.h"
#include "game/app/previews/town_preview.h"
#include "game/app/previews/tunnel_preview.h"
#include "game/app/previews/vegetation_preview.h"
#include "game/app/previews/village_preview.h"
#include "game/app/previews/wardrobe.h"
#include "game/app/previews/weapon_gallery.h"
#include "game/app/previews/weather_preview.h"
#include "game/core/game_world.h"

template<class Scene>
static Owned<Node> build()
{
    return make<Scene>();
}

// In alphabetical order.
static const SceneEntry SCENES[] = {
    {"antidrone", "the drone catcher and its sight, alone: --shot=FOLDER", build<AntiDronePreview>},
    {"backrooms", "a room of the bunker in any layout: --seed=7, N for the next; walk or fly", build<BackroomsPreview>},
    {"badges", "pictures of souvenirs on a uniform: FOLDER frau, mann, traeger, voll", build<BadgePreview>,
        BadgePreview::read_folder},
    {"bunker", "the bunker to walk and fly through: --cam=x,y,z,yaw,pitch --lampe", build<BunkerPreview>},
    {"cat", "the street cats in their gaits: --view=rechts --gait=0 to 2, --black", build<CatPreview>},
    {"costumes", "the people of 1862 in a row: --gruppe=kinder, patrizier, adel; --liegen=1, --speed=1.5",
        build<CostumePreview>},
    {"dungeon", "the dungeon with working doors: --bogen=250 --raum=2 --tor=1 --tore-offen --portal-aktiv --heilkreis",
        build<DungeonPreview>},
    {"fireworks", "the New Year's show, every kind: --hour=23 --seed=5 --near=4", build<FireworksPreview>},
    {"gallery", "what the renderer can do, a picture each: --page=materials and others", build<Gallery>},
    {"game", "the game itself", build<GameWorld>},
    {"ghosts", "bots fight in the town: --at=24,-48 --ghosts=8 --enemies=12 --aim=0.25 --view=behind",
        build_ghost_preview},
    {"headgear", "helmets, their lamps and hats: --page=lamp, helmets, hats; --shot=FOLDER", build<HeadgearPreview>},
    {"interface", "any window alone: --window=NAME", build_interface_preview},
    {"map", "any map without a game: --map=Dungeon --at=0,2,0 --look=10,2,5 --arc=250 --people", build<MapView>},
    {"models", "model files side by side: --files=objects/anti_drohne.glb --yaw=25", build<ModelPreview>},
    {"people", "figures side by side: --page=poses, sides, face, faces, street; --look=TEXT", build<PeoplePreview>},
    {"ramp", "the way into the underground garage, from six sides: --shot=FOLDER", build<RampPreview>},
    {"range", "walk and shoot alone: --hold=move_forward,sprint,shoot --view=outside", build_range_preview},
    {"robes", "festive robes on the move: --shot=FOLDER, --page=stand", build<RobesPreview>},
    {"shock", "both fire modes of a shock gun: --shot=FOLDER", build<ShockPreview>},
    {"sight", "what goggles make of everybody: --shot=FOLDER", build<SightPreview>},
    {"sky", "the sky at any time: --hour=21.5 --clouds=0.2 --yaw=180 --comet", build<SkyPreview>},
    {"soldier", "the classic soldier at any speed, by keys and panel", build<SoldierPreview>},
    {"splash", "the start of the program", build<Splash>},
    {"town",
        "the home town without a server: --place=market --hour=17.5, or --eye=x,y,z --at=x,y,z; --self is a player "
        "there; --rooms=FILE lists views of all rooms, --views=FILE --shot=FOLDER takes them",
        build_town_preview},
    {"tunnel", "a draft of a deeper way into the bunker, on foot: --shots=FOLDER", build<TunnelPreview>},
    {"vegetation", "what grows low, and what it costs: --density=0.5 --nowind --shot=FILE --wait=200",
        build<VegetationPreview>},
    {"village", "the village of 1862: --zeit=4 --wolken=0.1 --allgras --cam=x,y,z,yaw,pitch", build<VillagePreview>},
    {"wardrobe", "dress and move figures by hand: --figure=w, m or both", build<Wardrobe>},
    {"weapons", "guns on a turntable, with glowing lines: --shot=FOLDER --oben", build<WeaponGallery>},
    {"weather", "five kinds of weather over a few houses: --shot=FOLDER", build<WeatherPreview>},
};

const SceneEntry* find_scene(std::string_view name)
{
    for (const SceneEntry& entry : SCENES)
        if (entry.name == name)
            return &entry;
    return nullptr;
}

void print_scenes()
{
    for (const SceneEntry& entry : SCENES)
        print("  %s: %s", entry.name, entry.about);
}
