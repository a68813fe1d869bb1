#include "game/app/previews/ghost_preview.h"

#include "game/core/environment/day_cycle.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/core/teams.h"
#include "game/people/bots/ghost_brain.h"
#include "game/people/bots/ghost_manager.h"
#include "game/play/items/item_catalog.h"
#include "game/play/player/player_health.h"
#include "math/scalar.h"
#include "net/spawn_root.h"
#include "physics/physics_world.h"
#include "render/camera.h"
#include "scene/tree.h"
#include "system/command_line.h"

#include <cstdio>

namespace {

// Bots fight in the town, seen by somebody who stands among them or by the one of them who has most to do.
class GhostPreview : public GameWorld {
    bool starts_session() const override { return false; }

    void _begin()
    {
        const CommandLine& line = tree().keep<CommandLine>();
        ItemCatalog::of(*this).load(line);
        part<DayCycle>()->freeze_at(line.number("hour", 12) * 3600);
        float x = 24, z = -48;
        std::sscanf(line.text("at").c_str(), "%f,%f", &x, &z);
        _middle = ground_at(*this, {x, 0, z}, 4).value_or(Vector3{x, 0, z});
        GhostManager& ghosts = *part<GhostManager>();
        const int count = line.whole("ghosts", 8), enemy_count = line.whole("enemies");
        auto place_of = [&](int i, int of) {
            const Vector3 place
                = _middle + direction_of(static_cast<float>(i * TAU / of)) * float(line.number("distance", 25));
            return ground_at(*this, place, 4).value_or(place);
        };
        for (int i = 0; i < count; ++i)
            if (PlayerCharacter* ghost
                = ghosts.spawn(i % Teams::COUNT, GhostSight::MODE_ALL, "", line.number("aim", 0.25)))
                ghost->position = place_of(i, count);
        const char* KINDS[] = {"enemy", "enemy", "blue_enemy", "yellow_enemy"};
        for (int i = 0; i < enemy_count; ++i)
            spawn(enemies, {{"t", KINDS[i % 4]}, {"p", place_of(i, enemy_count)}});
        if (line.text("view") == "behind")
            return add<Camera>("Zuschauer").make_current();
        players.spawn({{"t", "player"}, {"id", 1}, {"name", "Ich"}, {"team", 0}, {"p", _middle}});
        find_player(1)->health.is_invulnerable = true;
    }

    // Who shot last, or whom somebody there sees best.
    PlayerCharacter* _choose(const PlayerCharacter* self) const
    {
        PlayerCharacter* best = nullptr;
        double most = 0;
        for (PlayerCharacter& player : all(ALL_PLAYERS)) {
            if (!player.ghost || !player.is_alive())
                continue;
            const double score = !self                                 ? player.last_shot
                : physics(*this).ray(self->eye(), player.eye(), WORLD) ? -1e6
                                                                       : -player.position.distance(self->position);
            if (!best || score > most) {
                best = &player;
                most = score;
            }
        }
        return best;
    }

    void frame(double seconds) override
    {
        if (!std::exchange(_has_begun, true))
            _begin();
        PlayerCharacter* self = find_player(1);
        if ((_next_look -= seconds) <= 0) {
            _next_look = 4;
            _watched = _choose(self);
        }
        if (!_watched)
            return;
        if (self) {
            const Vector3 way = _watched->eye() - self->eye();
            self->turn(yaw_of(way) - self->rotation.y, pitch_of(way) - self->head.rotation.x);
        } else if (Camera* camera = child<Camera>("Zuschauer")) {
            camera->position = _watched->eye() - _watched->view().flat() * 2.6f + UP * 0.5f;
            camera->look_at(_watched->eye() + _watched->view() * 10);
        }
    }

    bool _has_begun = false;
    Vector3 _middle;
    double _next_look = 0;
    Handle<PlayerCharacter> _watched;
};

} // namespace

Owned<Node> build_ghost_preview() { return make<GhostPreview>(); }
