#include "game/maps/village/shooting_range.h"

#include "base/letters.h"
#include "base/text.h"
#include "game/core/developer_mode.h"
#include "game/core/game_world.h"
#include "game/core/layers.h"
#include "game/core/notices.h"
#include "game/core/sound/sound.h"
#include "game/maps/town/map_parts.h"
#include "game/people/npc/quest_manager.h"
#include "game/people/npc/quest_memories.h"
#include "game/people/npc/quest_server.h"
#include "game/people/npc/quest_tally.h"
#include "game/play/player/player_character.h"
#include "game/play/realm/realm_session.h"
#include "game/play/session/admission.h"
#include "math/scalar.h"
#include "models/model.h"
#include "net/remote_calls.h"
#include "physics/physics_body.h"
#include "render/camera.h"
#include "render/label3d.h"
#include "render/mesh_instance.h"
#include "scene/tree.h"

#include <algorithm>

constexpr const char *FLAG = "ehrlos_schiessstand", *APOLOGY = "zr_schiess_entschuldigung";
constexpr Color CREAM{0.95, 0.92, 0.8}, SHAME{1.0, 0.35, 0.3}, GOLD{0.95, 0.8, 0.2}, BONUS{1.0, 0.78, 0.1};

// --- A target ----------------------------------------------------------------------------------

static RangeScores::Target worth_of(const std::string& name)
{
    return name.ends_with("_30m") ? RangeScores::Target{30, 3}
        : name.ends_with("_20m")  ? RangeScores::Target{20, 2}
                                  : RangeScores::Target{};
}

RangeTarget::RangeTarget(ShootingRange& range, const std::string& name, const Transform& place)
    : Node3D(name)
    , worth(worth_of(name))
    , _range(range)
{
    set_local(place);
    const Shared<const Model> model = Model::load(ShootingRange::TARGET_MODEL);
    if (!model)
        return;
    Triangles solid;
    for (const Model::Part& part : model->parts)
        if (part.mesh)
            for (const Surface& surface : part.mesh->surfaces)
                solid.add({surface.places, {surface.indices.begin(), surface.indices.end()}}, model->place_of(part));
    add<StaticBody>(Shape(solid), WORLD, "Koerper");
}

void RangeTarget::take_shot(const Shot& shot) { _range.hit(*this, shot); }

// --- What stands there -------------------------------------------------------------------------

bool ShootingRange::build(const Record& object, const Transform& place, MapParts& parts)
{
    const std::string kind = object.text("typ");
    if (kind == "scheibe") {
        add<RangeTarget>(*this, object.text("name"), place);
        parts.copies.add("zeitreise/Scheibe.glb", place);
    } else if (kind == "tafel") {
        _build_board(place, parts);
    } else {
        return false;
    }
    return true;
}

void ShootingRange::_build_board(const Transform& place, MapParts& parts)
{
    constexpr Color OAK{0.30, 0.21, 0.13}, DARK{0.16, 0.11, 0.07};
    constexpr float WIDTH = 4.8f;
    const auto wood = [&](Vector3 size, Vector3 at, Color color) {
        parts.solid.add_box(size, place * Transform::at(at));
        parts.seen.add_box(size, place * Transform::at(at), {share<Material>(), color});
    };
    for (float side : {-0.5f, 0.5f})
        wood({0.16f, 3.4f, 0.16f}, {side * WIDTH, 1.7f, -0.07f}, OAK);
    wood({WIDTH, 1.9f, 0.06f}, {0, 2.05f, 0}, DARK);
    wood({WIDTH + 0.5f, 0.1f, 0.5f}, {0, 3.4f, 0}, OAK);
    const auto write = [&](const char* name, Vector3 at, float pixel, Color color, const std::string& text) {
        Label3D& label = add<Label3D>(name, text);
        label.set_local(place * Transform::at(at));
        label.facing = Label3D::FIXED;
        label.metres_per_pixel = pixel;
        label.outline = 6;
        label.color = color;
        return Handle<Label3D>(label);
    };
    _board = write("Anzeige", {-1.1f, 2, 0.06f}, 0.0055f, CREAM, _scores.board());
    _shame = write("Ehrlos", {1.35f, 2, 0.06f}, 0.0048f, SHAME, "");
}

// --- Server ------------------------------------------------------------------------------------

ShootingRange::ShootingRange() : Node3D("Schiessstand")
{
    static const RemoteCalls CALLS = {
        {"fx_scheibe", &ShootingRange::fx_scheibe, SERVER},
        {"range_board", &ShootingRange::range_board, SERVER},
        {"request_range_board", &ShootingRange::request_range_board, ANYONE, {.most_per_second = 1}},
    };
    answers(CALLS);
}

void ShootingRange::ready()
{
    call_every(3, [this] { // a player's map stands before he is connected
        if (!_has_board && !is_server() && first(LOCAL_PLAYER))
            to_server(&ShootingRange::request_range_board);
    });
    GameWorld& world = world_of(*this);
    if (QuestManager* quests = world.part<QuestManager>())
        quests->server.handed_in.connect(*this, [this](int peer, const std::string& quest) {
            if (PlayerCharacter* player = quest == APOLOGY ? world_of(*this).find_player(peer) : nullptr)
                _forgive(*player);
        });
    world.part<Admission>()->player_joined.connect(*this, [this](int peer, const Record&) {
        call_at_frame_end([this, peer] { // when his quests are here, too
            PlayerCharacter* player = world_of(*this).find_player(peer);
            if (!player || !RealmSession::of(*this).char_of(peer).flag(FLAG))
                return;
            _dishonour(*player);
            to_all(&ShootingRange::range_board, _scores.board(), _scores.dishonest());
        });
    });
}

void ShootingRange::hit(const RangeTarget& target, const Shot& shot)
{
    const Vector3 point = target.to_local(shot.point);
    const int ring = RangeScores::ring_at(Vector3{point.x, point.y - float(RangeScores::CENTRE_HEIGHT), 0}.length());
    PlayerCharacter& player = shot.shooter;
    const RangeScores::Shot counted = _scores.shoot(player.player_name, ring, target.worth, shot.from.x < LINE_X);
    QuestManager* quests = world_of(*this).part<QuestManager>();
    if (counted.is_first_cheat && quests)
        quests->server.tally.range_cheat(player.peer_id);
    if (ring > 0 && shot.from.x >= LINE_X && quests) {
        quests->server.tally.range_hit(player.peer_id, target.worth.distance);
        quests->memories.add_achievement(player.peer_id, "erster_treffer", "Der erste Treffer",
            "Mit der Steinschleuder auf die Scheibe am Schiessstand getroffen.");
    }
    if (counted.has_cheated)
        _dishonour(player);
    else if (counted.is_last && !counted.is_dishonest)
        _reward(player, counted);
    to_all(&ShootingRange::fx_scheibe, player.peer_id, shot.point, counted.ring, counted.bonus, counted.penalty,
        counted.number, counted.points, counted.is_last, counted.result, counted.is_dishonest);
    if (counted.is_last)
        to_all(&ShootingRange::range_board, _scores.board(), _scores.dishonest());
    if (developer_mode(*this))
        print("Scheibe: Ring %d +%d -%d, Serie %d/%d = %d (Ergebnis %d, ehrlos %s), Tafel: %s | Ehrlos: %s",
            counted.ring, counted.bonus, counted.penalty, counted.number, RangeScores::SERIES, counted.points,
            counted.result, counted.is_dishonest ? "true" : "false", replaced(_scores.board(), "\n", " | "),
            replaced(_scores.dishonest(), "\n", ", "));
}

void ShootingRange::_reward(const PlayerCharacter& player, const RangeScores::Shot& shot)
{
    QuestManager* quests = world_of(*this).part<QuestManager>();
    if (!quests)
        return;
    QuestMemories& memories = quests->memories;
    memories.add_achievement(player.peer_id, "erste_serie", "Die erste volle Serie",
        "Zehn Schuss am Schiessstand von 1862, alle von der Abschusslinie.");
    quests->server.tally.range_series(player.peer_id, shot.distance, shot.result);
    if (shot.is_best)
        memories.add_achievement(player.peer_id, "bestwert", "Bestwert am Schiessstand",
            format("Deine beste Serie: %d Punkte.", shot.result), true);
    if (_scores.rank(player.player_name) <= RangeScores::LINES)
        memories.add_achievement(player.peer_id, "ehrentafel", "Auf der Ehrentafel",
            "Dein Name steht auf der Ehrentafel des Schiessstands von 1862.");
}

void ShootingRange::_dishonour(PlayerCharacter& player)
{
    _scores.dishonour(player.player_name);
    _remember(player, true);
    if (QuestManager* quests = world_of(*this).part<QuestManager>())
        quests->server.make_ready(player.peer_id, APOLOGY);
}

// He has apologized.
void ShootingRange::_forgive(PlayerCharacter& player)
{
    _scores.forgive(player.player_name);
    _remember(player, false);
    to_all(&ShootingRange::range_board, _scores.board(), _scores.dishonest());
}

void ShootingRange::_remember(PlayerCharacter& player, bool is_dishonest)
{
    RealmSession& realm = RealmSession::of(*this);
    if (Record character = realm.char_of(player.peer_id); !character.is_empty()) {
        character.set(FLAG, is_dishonest);
        realm.mark_dirty(player.peer_id);
    }
}

void ShootingRange::request_range_board(Caller caller)
{
    to_peer(caller.peer, &ShootingRange::range_board, _scores.board(), _scores.dishonest());
}

// --- What everybody sees -----------------------------------------------------------------------

void ShootingRange::range_board(std::string board, std::string dishonest)
{
    _has_board = true;
    if (!_board)
        return;
    _board->text = board;
    _shame->text = dishonest.empty() ? "" : "EHRLOSE TREFFER\n" + dishonest;
}

void ShootingRange::_show_ring(Vector3 point, int ring, int bonus, int penalty)
{
    const auto float_up = [&](const std::string& text, Vector3 at, Color color, float size, double rise) {
        Label3D& label = add<Label3D>("Ring", text);
        label.position = at;
        label.size = size;
        label.metres_per_pixel = 0.002f;
        label.keeps_screen_size = true;
        label.tests_depth = false;
        label.outline = 8;
        label.tween(1.9, [&label, at, color, rise](double share) {
            const double fade = clamp((1.9 * share - 0.5) / 1.4, 0.0, 1.0);
            label.position = at + UP * static_cast<float>(rise * std::min(1.9 * share / 1.4, 1.0));
            label.color = color.faded(1 - fade);
            label.outline_color = BLACK.alpha(1 - fade);
            if (share == 1)
                label.remove();
        });
    };
    const Vector3 above = point + UP * 0.1f;
    if (penalty > 0)
        return float_up(format("-%d", penalty), above, {1.0, 0.3, 0.25}, 48, 0.7);
    float_up(ring > 0 ? std::to_string(ring) : "x", above, ring >= 9 ? GOLD : CREAM, 48, 0.7);
    const Camera* camera = current_camera(tree());
    if (bonus == 0 || !camera)
        return;
    const Vector3 way = point - camera->world_position();
    constexpr float BESIDE = 0.14f; // in the picture, whatever the distance
    float_up(format("+%d", bonus), above + cross(way, UP) * BESIDE, BONUS, 44, 0.6);
}

void ShootingRange::fx_scheibe(int shooter, Place point, Points ring, Points bonus, Points penalty, Points number,
    Points points, bool is_last, Points result, bool is_dishonest)
{
    if (!has_display())
        return;
    _show_ring(point, ring, bonus, penalty);
    const PlayerCharacter* player = world_of(*this).find_player(shooter);
    if (!player || !player->is_local())
        return;
    if (ring > 0 && penalty == 0)
        play(*this, "hit_marker");
    std::string text = penalty > 0 ? format("Abzug -%d (vor der Linie geschossen)", int(penalty))
        : ring == 0                ? "Daneben (Rand)"
        : bonus > 0                ? format("Ring %d  +%d Entfernung", int(ring), int(bonus))
                                   : format("Ring %d", int(ring));
    if (is_last && is_dishonest)
        text = "Serie beendet: 0 Punkte - Schüsse vor der Linie zählen nicht. Ehrlos! Sprich mit Schützenmeister "
               "Kaspar.";
    else if (is_last)
        text += format("   -   Serie beendet: %d Punkte", int(result));
    else
        text += format("   -   Serie %d/%d: %d Punkte", int(number), RangeScores::SERIES, int(points));
    show_notice(tree(), text, is_last ? 6 : 4);
}
