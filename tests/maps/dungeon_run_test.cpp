#include "game/maps/dungeon/dungeon_run.h"

#include "game/core/map_profile.h"
#include "game/core/notices.h"
#include "game/looks/figures/char_look.h"
#include "game/looks/figures/look_figure.h"
#include "game/maps/dungeon/boss_mind.h"
#include "game/maps/dungeon/dungeon_arena.h"
#include "game/maps/dungeon/dungeon_guard.h"
#include "game/maps/dungeon/dungeon_mind.h"
#include "game/maps/dungeon/dungeon_rooms.h"
#include "game/maps/dungeon/dungeon_sight.h"
#include "game/maps/dungeon/dungeon_world.h"
#include "game/people/npc/quest_manager.h"
#include "game/people/npc/quest_server.h"
#include "game/play/items/bag_of.h"
#include "game/play/items/boss_loot.h"
#include "game/play/items/item_catalog.h"
#include "game/play/items/player_inventory.h"
#include "game/play/items/street_pickup.h"
#include "game/play/player/player_forces.h"
#include "game/play/player/player_health.h"
#include "physics/capsule_body.h"
#include "physics/physics_body.h"
#include "play/match.h"
#include "play/realm_party.h"
#include "render/camera.h"

#include <cmath>

#include <gtest/gtest.h>

namespace {

struct DungeonGame : GameWorld {
    void enter_world() override
    {
        map_profile(*this).current = MapProfile::DUNGEON;
        GameWorld::enter_world();
    }
};

// A server and its players in the dungeon.
struct DungeonParty : Party {
    DungeonParty() : Party([] { return Owned<Node>(make<DungeonGame>()); }) {}

    static GameWorld& world(Tree& tree) { return *tree.scene<GameWorld>(); }
    static DungeonWorld& dungeon(Tree& tree) { return *world(tree).part<DungeonWorld>(); }
    DungeonRun& run_state() { return *dungeon(server).run; }

    PlayerCharacter& enter(int id)
    {
        Tree& tree = join(id);
        run(0.3);
        Admission& door = *world(server).part<Admission>();
        door.let_in(id);
        door.server_add_player(id, {{"name", "P" + std::to_string(id)}, {"team", 0}});
        run(0.3);
        return *world(tree).find_player(id);
    }
    void put(const PlayerCharacter& player, Vector3 place)
    {
        world(server).find_player(player.peer_id)->forces.server_move_to(place);
        run(0.5);
    }
    static void hold_key(PlayerCharacter& player, bool down)
    {
        player.tree().keep<Input>().feed(INTERACT, player, down ? 1 : 0);
    }
};

} // namespace

// Who walks straight on and never jumps arrives, on whatever side he keeps to.
TEST(DungeonWorld, IsWalkedOnNineLanesBothWays)
{
    Tree tree;
    tree.change_scene([] { return Owned<Node>(make<DungeonGame>()); });
    tree.advance(Tree::STEP);
    DungeonWorld& dungeon = *tree.scene<GameWorld>()->part<DungeonWorld>();
    for (const char* in_the_way : {"Hindernisse", "Dekor"})
        dungeon.child(in_the_way)->remove();
    for (int i = 0; i < DungeonRooms::DOORS; ++i)
        dungeon.rooms->door(i).put(true);
    tree.advance(Tree::STEP);

    constexpr double STEP = 0.05, SPEED = 6;
    const DungeonPath& path = dungeon.path;
    CapsuleBody& walker = tree.scene()->add<CapsuleBody>("Wanderer", 0, WORLD);
    for (int lane = -4; lane <= 4; ++lane)
        for (int way : {1, -1}) {
            double arc = way > 0 ? 1 : path.length() - 1;
            walker.position = path.beside(arc, float(lane)) + UP * 0.1f;
            walker.velocity = {};
            double since_progress = 0;
            while (arc > 0.5 && arc < path.length() - 0.5 && since_progress < 2) {
                const Vector3 wish = (path.beside(arc + way, float(lane)) - walker.position).flat();
                if (wish.length() < 1) {
                    arc += way * 0.5;
                    since_progress = 0;
                    continue;
                }
                const Vector3 ahead = normalized(wish) * float(SPEED);
                walker.velocity = {ahead.x, walker.is_on_floor() ? 0 : walker.velocity.y - float(9.8 * STEP), ahead.z};
                walker.move(STEP);
                since_progress += STEP;
            }
            EXPECT_LT(since_progress, 2) << "lane " << lane << (way > 0 ? " down" : " up") << ", stuck at " << arc;
            EXPECT_LT(std::abs(walker.position.y - path.beside(arc, float(lane)).y), 0.5f) << lane << " " << way;
        }
}

TEST(DungeonWorld, ShowsTheCorridorToWhoLooksBackFromASideRoom)
{
    Tree tree;
    tree.has_display = true;
    tree.change_scene([] { return Owned<Node>(make<DungeonGame>()); });
    tree.advance(Tree::STEP);
    DungeonWorld& dungeon = *tree.scene<GameWorld>()->part<DungeonWorld>();
    Camera& camera = tree.scene()->add<Camera>();
    camera.make_current();
    for (int room = 0; room < int(std::size(DUNGEON_PAIRS)); ++room) {
        camera.position = dungeon.rooms->questgiver_position(room) + UP * 1.7f;
        tree.advance(Tree::STEP);
        const double arc = DUNGEON_PAIRS[room].arc;
        EXPECT_TRUE(dungeon.sight->reaches(arc, arc)) << DUNGEON_PAIRS[room].name;
    }
}

TEST(DungeonRun, DoorsOpenForThoseWhoAskedAndCloseAgain)
{
    DungeonParty party;
    PlayerCharacter& anna = party.enter(1000);
    DungeonWorld& seen = party.dungeon(anna.tree());
    EXPECT_EQ(seen.layout_seed(), party.dungeon(party.server).layout_seed());
    EXPECT_NE(seen.layout_seed(), 0);
    party.world(party.server).enemies.remove_children();

    party.run_state().state.unlocked = 0; // as where somebody knows the passwords
    party.put(anna, seen.path.arc_point(263));
    party.hold_key(anna, true);
    party.run(5.5);
    EXPECT_FALSE(seen.rooms->door(0).is_open()) << "nobody knows the password yet";
    party.run_state().unlock_door(0, 1000);
    party.run(3);
    EXPECT_FALSE(seen.rooms->door(0).is_open()) << "the key must be held for five seconds";
    party.run(3);
    party.hold_key(anna, false);
    EXPECT_TRUE(seen.rooms->door(0).is_open());

    PlayerCharacter& late = party.enter(1001);
    EXPECT_TRUE(party.dungeon(late.tree()).rooms->door(0).is_open());
    EXPECT_EQ(party.dungeon(late.tree()).layout_seed(), seen.layout_seed());

    party.put(anna, seen.path.arc_point(265));
    party.run(35);
    EXPECT_TRUE(seen.rooms->door(0).is_open()) << "somebody stands in it";
    party.put(anna, seen.start_center);
    party.run(3);
    EXPECT_FALSE(seen.rooms->door(0).is_open());
}

TEST(DungeonRun, ClosingDoorsLeadOutWhoStandsInThem)
{
    DungeonParty party;
    PlayerCharacter& anna = party.enter(1000);
    party.world(party.server).enemies.remove_children();
    DungeonRooms& rooms = *party.dungeon(anna.tree()).rooms;
    for (const int number : {0, 5}) {
        const DungeonDoor& door = rooms.door(number);
        party.run_state().open_door(number, true);
        party.run(DungeonDoor::OPENING_DELAY + DungeonDoor::TRAVEL_TIME + 1);
        party.put(anna, door.position + UP * 0.1f);
        party.run_state().open_door(number, false);
        party.run(DungeonDoor::CLOSING_DELAY + DungeonDoor::TRAVEL_TIME + 1);
        EXPECT_GT(std::abs(door.to_local(anna.position).z), 0.6f) << "walled in by door " << number + 1;
        EXPECT_LT(door.position.distance(anna.position), 3);
    }

    // Runners can be where a half just turns solid.
    DungeonRun& run = party.run_state();
    run.begin();
    StreetEnemy& guard = *party.server.scene()->first(STREET_ENEMIES);
    const DungeonDoor& door = party.dungeon(party.server).rooms->door(0);
    run.open_door(0, true);
    party.run(DungeonDoor::OPENING_DELAY + DungeonDoor::TRAVEL_TIME + 1);
    run.open_door(0, false);
    while (door.progress() > 0.58)
        party.run(Tree::STEP);
    guard.position = door.to_world({-3.5f, 0.1f, 0.1f});
    party.put(anna, door.to_world({3.5f, 0.1f, 0.1f}));
    party.run(DungeonDoor::TRAVEL_TIME);
    for (const Vector3 place : {anna.position, guard.position})
        EXPECT_GT(std::abs(door.to_local(place).z), 0.5f) << "held fast by the door"; // the guard may lean on it
}

TEST(DungeonRun, PeopleInTheSideRoomsKnowThePasswords)
{
    DungeonParty party;
    GameWorld& world = party.world(party.server);
    world.part<QuestManager>()->server.start();
    PlayerCharacter& anna = party.enter(1000);
    DungeonRun::State& run = party.run_state().state;
    EXPECT_EQ(run.unlocked, 0);
    QuestManager& quests = *party.world(anna.tree()).part<QuestManager>();
    int met = 0;
    for (const QuestNpc& npc : anna.all(QUEST_NPCS)) {
        if (npc.definition.quests.at(0).blast_door == 0) // hands out gear at the start
            continue;
        EXPECT_TRUE(std::isfinite(party.dungeon(party.server).rooms->floor_y(npc.position))) << npc.definition.id;
        party.put(anna, npc.position + UP * 0.2f);
        quests.accept(npc, npc.definition.quests[0]);
        party.run(0.5);
        EXPECT_EQ(run.unlocked >> (npc.definition.quests[0].blast_door - 1) & 1, 1) << npc.definition.id;
        ++met;
    }
    EXPECT_EQ(met, 6);
}

TEST(DungeonRun, FightBeginsIsLostAndWon)
{
    DungeonParty party;
    PlayerCharacter& anna = party.enter(1000);
    DungeonRun& run = party.run_state();
    DungeonWorld& dungeon = party.dungeon(party.server);
    DungeonGuard* boss = nullptr;
    for (StreetEnemy& enemy : party.server.scene()->all(STREET_ENEMIES))
        if (auto* guard = dynamic_cast<DungeonGuard*>(&enemy); guard && guard->is_boss())
            boss = guard;
        else
            enemy.remove();
    ASSERT_TRUE(boss);
    EXPECT_EQ(boss->state.max_health, 270);

    party.put(anna, dungeon.boss_center + UP * 0.1f);
    party.run(2);
    EXPECT_EQ(run.state.phase, DungeonRun::Phase::FIGHT);
    party.run(7);
    EXPECT_TRUE(run.is_fighting());
    EXPECT_TRUE(party.dungeon(anna.tree()).arena->is_boss_gate_open());
    boss->take_damage(100);
    EXPECT_EQ(boss->state.health, 265) << "a hundred points take five from it";

    party.put(anna, dungeon.start_center);
    party.run(4);
    EXPECT_EQ(run.state.phase, DungeonRun::Phase::WAITING);
    EXPECT_EQ(boss->state.health, 270);

    party.put(anna, dungeon.boss_center + UP * 0.1f);
    party.run(1.5);
    ItemCatalog::of(run).load({});
    BossLoot& loot = BossLoot::of(run);
    loot.on_the_floor = true;
    loot.entries = {{.options = {{.item = "taler"}}}};
    std::vector<std::pair<std::string, double>> news;
    anna.tree().keep<NoticeLine>().show
        = [&](const std::string& text, double) { news.emplace_back(text, anna.tree().seconds()); };
    boss->take_damage(99999, party.world(party.server).find_player(1000));
    party.run(0.3);
    EXPECT_EQ(run.state.phase, DungeonRun::Phase::DEFEATED);
    EXPECT_TRUE(party.dungeon(anna.tree()).at_portal(dungeon.portal_position));
    int coins = 0;
    for (const StreetPickup& pickup : anna.all(PICKUPS))
        coins += pickup.item == "taler";
    EXPECT_EQ(coins, 1) << "what the boss has left behind";
    party.run(5);
    ASSERT_EQ(news.size(), 2u) << "soon enough for who leaves at once";
    EXPECT_EQ(news[0].first, "Endboss besiegt! Das Portal ist offen.");
    EXPECT_GT(news[1].second - news[0].second, 2) << "else nobody could read the first";
}

TEST(DungeonRun, WhoComesBackToLifeStartsNoFight)
{
    DungeonParty party;
    PlayerCharacter& anna = party.enter(1000);
    DungeonRun& run = party.run_state();
    party.world(party.server).enemies.remove_children();
    party.put(anna, party.dungeon(party.server).boss_center + UP * 0.1f);
    party.run(2);
    PlayerCharacter& figure = *party.world(party.server).find_player(1000);
    figure.health.end_protection();
    figure.health.take_damage(1000, nullptr);
    party.run(4);
    ASSERT_EQ(run.state.phase, DungeonRun::Phase::WAITING);
    figure.health.server_respawn();
    for (int i = 0; i < 120; ++i) {
        party.run(Tree::STEP);
        ASSERT_EQ(run.state.phase, DungeonRun::Phase::WAITING) << "the server still has the place where she fell";
    }
    EXPECT_LT(anna.position.distance(party.dungeon(party.server).start_center), 20);
}

TEST(DungeonRun, DeathCostsWhatWasFoundHere)
{
    RealmParty realm;
    GameWorld& world = *realm.party.server.scene<GameWorld>();
    map_profile(world).current = MapProfile::DUNGEON;
    DungeonWorld::build(world);
    PlayerCharacter& figure = *realm.figure(realm.play("Anna"));
    PlayerInventory& bag = *bag_of(figure);
    bag.server_add("waffe", 1);
    figure.health.end_protection();
    figure.health.take_damage(1000, nullptr);
    realm.run(0.2);
    EXPECT_EQ(bag.count(ItemKind::RIFLE), 1) << "a mate may still help";
    figure.health.server_respawn();
    realm.run(0.2);
    EXPECT_EQ(bag.count(ItemKind::RIFLE), 0);
}

// A patrol follows somebody who always stays ahead, past all that stands in the way. In each of these layouts
// there was a corner that kept it.
TEST(DungeonGuards, GetThroughTheWholeCorridor)
{
    DungeonParty party;
    party.enter(1000);
    GameWorld& world = party.world(party.server);
    PlayerCharacter& prey = *world.find_player(1000);
    prey.health.is_invulnerable = true;
    DungeonWorld& dungeon = party.dungeon(party.server);
    const DungeonPath& path = dungeon.path;
    world.enemies.remove_children();
    const Record widest{
        {"t", "dungeon_guard"}, {"p", path.arc_point(90)}, {"dr", "streife"}, {"ss", 1.18}, {"lat", 2.5}};
    auto& patrol = world.spawn<DungeonGuard>(world.enemies, widest);
    dungeon.run->state.open = 63;
    party.run(16); // the doors are open
    for (int layout : {1277168, 1300925, 2007925, 4308853}) {
        dungeon.rebuild_obstacles(dungeon.run->state.layout_seed = layout);
        for (int way : {1, -1}) {
            double arc = way > 0 ? 90 : path.length() - 40, best = arc, since_progress = 0;
            patrol.position = path.arc_point(arc) + UP * 0.1f;
            while (since_progress < 6 && (way > 0 ? arc < path.length() - 45 : arc > 60)) {
                prey.position = path.arc_point(arc + 28 * way) + UP * 0.1f;
                patrol.dungeon_mind()->raise_alarm(prey.position);
                party.server.advance(Tree::STEP);
                if (const double now = path.nearest_arc(patrol.position, patrol.position.y); now >= 0)
                    arc = now;
                since_progress += Tree::STEP;
                if ((arc - best) * way > 1) {
                    best = arc;
                    since_progress = 0;
                }
            }
            EXPECT_LT(since_progress, 6) << (way > 0 ? "down" : "up") << ", stuck at " << arc << ", layout " << layout;
        }
    }
}

TEST(DungeonGuards, CanBeHitInTheFace)
{
    const DungeonGuard guard({{"t", "dungeon_guard"}, {"dr", "posten"}});
    for (const char* look : {"sex=w", "sex=m"}) {
        const Owned<LookFigure> figure = LookFigure::build(CharLook::decode(look), {});
        figure->skeleton().update(0.1);
        EXPECT_LT(figure->animator().eye().y + 0.1f, guard.height) << look;
    }
}

TEST(DungeonGuards, BeginInsideOfNothing)
{
    DungeonParty party;
    for (int layout = 0; layout < 4; ++layout) {
        party.run_state().begin();
        for (const StreetEnemy& guard : party.server.scene()->all(STREET_ENEMIES))
            EXPECT_FALSE(physics(guard).touches({guard.position + UP * 0.2f, guard.radius, guard.height - 0.3f}, WORLD))
                << "layout " << party.run_state().state.layout_seed;
    }
    DungeonWorld& dungeon = party.dungeon(party.server);
    dungeon.rebuild_obstacles(0);
    const Vector3 below_a_gallery = dungeon.path.beside(600.0, 3);
    EXPECT_GT(dungeon.lanes.free_place(below_a_gallery, 600).distance(below_a_gallery), 1) << "nobody gets out there";
    const Vector3 taken = dungeon.first(STREET_ENEMIES)->position;
    EXPECT_GT(dungeon.lanes.free_place(taken, dungeon.path.nearest_arc(taken, taken.y)).distance(taken), 0.6f)
        << "somebody stands there";
}

TEST(DungeonGuards, GoRoundTheWallOnWhichTheyLean)
{
    Tree tree;
    tree.change_scene([] { return Owned<Node>(make<DungeonGame>()); });
    tree.advance(Tree::STEP);
    DungeonWorld& dungeon = *tree.scene<GameWorld>()->part<DungeonWorld>();
    for (const DungeonCoverPoint& cover : dungeon.layout().cover_points)
        for (int way : {1, -1}) {
            const Vector3 ahead = dungeon.path.tangent_at(cover.arc) * static_cast<float>(way);
            const Vector3 place = cover.pos - ahead * 0.65f;
            if (physics(dungeon).touches({place + UP * 0.3f, 0.35f, 1.5f}, WORLD))
                continue; // something else stands there
            const Vector3 next = dungeon.lanes.next(place, dungeon.path.nearest_arc(place, place.y), way, 0);
            EXPECT_FALSE(physics(dungeon).ray(place + UP, next + UP, WORLD)) << "at " << cover.arc << ", way " << way;
        }
}

TEST(DungeonGuards, RunToWhoShootsFromAfar)
{
    DungeonParty party;
    PlayerCharacter& anna = party.enter(1000);
    DungeonGuard* patrol = nullptr;
    for (StreetEnemy& enemy : party.server.scene()->all(STREET_ENEMIES))
        if (auto* guard = dynamic_cast<DungeonGuard*>(&enemy); guard && guard->role == "streife" && !patrol)
            patrol = guard;
        else
            enemy.remove();
    const DungeonPath& path = party.dungeon(party.server).path;
    const double arc = path.nearest_arc(patrol->position, patrol->position.y);
    party.put(anna, path.arc_point(arc - 45) + UP * 0.1f);
    PlayerCharacter& figure = *party.world(party.server).find_player(1000);
    patrol->take_damage(20, &figure);
    party.run(4);
    EXPECT_LT(path.nearest_arc(patrol->position, patrol->position.y), arc - 12);
}

TEST(DungeonGuards, LookBehindWhatThePursuedHidesBehind)
{
    DungeonParty party;
    party.enter(1000);
    GameWorld& world = party.world(party.server);
    PlayerCharacter& prey = *world.find_player(1000);
    prey.health.is_invulnerable = true;
    DungeonWorld& dungeon = party.dungeon(party.server);
    world.enemies.remove_children();
    for (const char* in_the_way : {"Hindernisse", "Dekor"})
        dungeon.child(in_the_way)->remove();
    dungeon.lanes.forget();
    const Vector3 place = dungeon.path.arc_point(118) + UP * 0.1f, side = dungeon.path.side_at(118);
    party.put(prey, place);
    auto& patrol = world.spawn<DungeonGuard>(world.enemies,
        {{"t", "dungeon_guard"}, {"p", dungeon.path.arc_point(110)}, {"dr", "streife"}, {"pf", 100}, {"pt", 120}});
    patrol.dungeon_mind()->raise_alarm(place);
    party.run(3); // it sees him, and won't let go

    party.put(prey, place + side * 3);
    world.add<StaticBody>(Shape::box({3, 4, 3}, place + side * 0.7f), WORLD, "Kiste");
    dungeon.lanes.forget();
    patrol.position = place - side * 2;
    prey.health.is_invulnerable = false;
    const int health = prey.state.health;
    for (int i = 0; i < 15 && prey.state.health == health; ++i)
        party.run(1);
    EXPECT_LT(prey.state.health, health) << patrol.position.distance(prey.position) << " m from him";
}

TEST(DungeonGuards, FightWhoComesNearAndStayAtTheirPostsElse)
{
    DungeonParty party;
    PlayerCharacter& anna = party.enter(1000);
    PlayerCharacter& figure = *party.world(party.server).find_player(1000);
    std::vector<std::pair<Handle<StreetEnemy>, Vector3>> places;
    for (StreetEnemy& enemy : party.server.scene()->all(STREET_ENEMIES))
        places.emplace_back(enemy, enemy.position);
    EXPECT_GT(places.size(), 60u);
    party.run(12);
    int away = 0;
    for (auto& [enemy, place] : places)
        away += enemy->position.distance(place) > 60;
    EXPECT_EQ(away, 0);
    EXPECT_TRUE(figure.is_alive()) << "nobody hunts people at the entrance";

    figure.state.halo_left = 600; // which keeps nobody off but enemies in the street
    party.put(anna, party.dungeon(party.server).path.arc_point(118));
    for (int i = 0; i < 60 && figure.state.health == 100; ++i) // a patrol may have to come by
        party.run(1);
    EXPECT_LT(figure.state.health, 100);
}

TEST(DungeonGuards, FallToOrdinaryRifles)
{
    DungeonParty party;
    PlayerCharacter& anna = party.enter(1000);
    Handle<StreetEnemy> guard;
    for (StreetEnemy& enemy : party.server.scene()->all(STREET_ENEMIES))
        guard ? enemy.remove() : void(guard = enemy);
    party.put(anna, guard->position + UP * 0.1f);
    Match::press(anna, SHOOT);
    for (int i = 0; i < 300 && guard; ++i) {
        party.world(party.server).find_player(1000)->state.health = 100;
        Match::look_at(anna, guard->position + UP * 1.2f);
        party.run(0.1);
    }
    EXPECT_FALSE(guard);
}

TEST(DungeonGuards, AreHealedByAMedicWhoSeesThem)
{
    DungeonParty party;
    PlayerCharacter& anna = party.enter(1000);
    DungeonGuard *medic = nullptr, *patient = nullptr;
    for (StreetEnemy& enemy : party.server.scene()->all(STREET_ENEMIES)) {
        auto* guard = dynamic_cast<DungeonGuard*>(&enemy);
        if (guard && guard->role == "sanitaeter")
            medic = guard;
        else if (guard && guard->role == "posten")
            patient = guard;
    }
    ASSERT_TRUE(medic && patient);
    patient->position = medic->position + Vector3{0.4f, 0, 0}; // no cover fits between them
    const DungeonPath& path = party.dungeon(party.server).path;
    party.put(anna, path.arc_point(path.nearest_arc(medic->position, medic->position.y) - 60)); // they wake, unseen
    patient->state.health = patient->state.max_health - 15; // two treatments, the second one no more than that
    for (int i = 0; i < 15 && patient->state.health < patient->state.max_health; ++i)
        party.run(1);
    EXPECT_EQ(patient->state.health, patient->state.max_health);
}

TEST(BossMind, HitsHarderFromAfar)
{
    const struct {
        double distance, chance;
        int rifle, pistol, beam, ball;
    } CASES[] = {{5, 0.15, 2, 3, 1, 2}, {14, 0.35, 2, 4, 2, 3}, {20, 0.55, 3, 5, 2, 4}, {27.5, 0.775, 4, 6, 3, 5},
        {50, 1, 5, 8, 3, 6}};
    for (const auto& c : CASES) {
        EXPECT_NEAR(BossMind::hit_chance(c.distance), c.chance, 1e-6);
        EXPECT_EQ(BossMind::damage(3, c.distance), c.rifle) << c.distance;
        EXPECT_EQ(BossMind::damage(5, c.distance), c.pistol) << c.distance;
        EXPECT_EQ(BossMind::damage(2, c.distance), c.beam) << c.distance;
        EXPECT_EQ(BossMind::damage(4, c.distance), c.ball) << c.distance;
    }
}
