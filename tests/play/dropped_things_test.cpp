#include "game/play/items/bag_of.h"
#include "realm_party.h"

#include "game/core/map_profile.h"
#include "game/play/items/player_inventory.h"
#include "game/play/items/street_pickup.h"
#include "game/play/player/player_forces.h"
#include "game/play/realm/realm_bags.h"
#include "net/remote_calls.h"

#include <csignal>
#include <sys/wait.h>

namespace {

constexpr const char* THINGS[] = {"druckverband", "feldverband"}; // nothing that lies about on the map
constexpr int COUNT = 5;
constexpr const char* SWAPPED = "-getauscht"; // after the name of the file that says that all is ready

void be_quiet()
{
    std::freopen("/dev/null", "w", stdout);
    std::freopen("/dev/null", "w", stderr);
}

void drop_all(PlayerInventory& bag, const char* thing)
{
    for (int slot = 0; slot < PlayerInventory::BAG_SIZE; ++slot)
        if (bag.bag()[slot].item() == thing)
            bag.to_server(&PlayerInventory::request_drop, slot);
}

// Two players who swap for ever: both throw, and each goes to where the other's things lie.
void swap_things(const std::string& ready_file)
{
    RealmParty party({"--save-interval=30"});
    RealmParty::Client* clients[] = {&party.play("Anna"), &party.play("Berta")};
    const auto has = [&](int client, int thing) {
        return bag_of(*party.figure(*clients[client]))->count_item(THINGS[thing]) == COUNT;
    };
    for (int i : {0, 1})
        bag_of(*party.figure(*clients[i]))->server_add(THINGS[i], COUNT);
    party.server().save_soon();
    party.run(2);
    write_file(ready_file, "");
    for (int round = 0;; ++round) {
        Vector3 places[2];
        for (int i : {0, 1}) {
            const int thing = (i + round) % 2;
            PlayerInventory& bag = *bag_of(*clients[i]->figure());
            party.run([&] { return bag.count_item(THINGS[thing]) == COUNT; });
            drop_all(bag, THINGS[thing]);
            party.run([&] { return !has(i, thing); });
            for (StreetPickup& pickup : party.server().all(PICKUPS))
                if (pickup.item == THINGS[thing] && pickup.position.distance(party.figure(*clients[i])->position) < 3)
                    places[i] = pickup.position;
        }
        for (int i : {0, 1})
            party.figure(*clients[i])->forces.server_move_to(places[1 - i]);
        party.run([&] { return has(0, (round + 1) % 2) && has(1, round % 2); });
        party.run(1.5); // so that each swap is in a save of its own
        write_file(ready_file + SWAPPED, "");
    }
}

} // namespace

// What two players swap is neither doubled nor lost, whenever the server dies.
TEST(DroppedThings, ExistOnceWheneverTheServerDies)
{
    const int rounds = std::getenv("LONG") ? 200 : 8;
    int swapped = 0;
    const auto ready_file = [](int round) { return testing::TempDir() + "bereit-" + std::to_string(round); };
    std::vector<int> servers; // side by side: most of their time they wait
    for (int round = 0; round < rounds; ++round) {
        while (static_cast<int>(servers.size()) < std::min(rounds, round + 4)) {
            const std::string ready = ready_file(static_cast<int>(servers.size()));
            servers.push_back(fork());
            if (servers.back() == 0) {
                be_quiet();
                swap_things(ready);
            }
        }
        const bool is_last = round + 1 == rounds; // it lives until it has swapped once, however busy the machine is
        const std::string ready = ready_file(round) + (is_last ? SWAPPED : "");
        const int server = servers[static_cast<std::size_t>(round)];
        for (int i = 0; i < 30'000 && !file_exists(ready); ++i)
            usleep(1000);
        if (!is_last)
            usleep(static_cast<useconds_t>((round * 7919 + 13) % 2500) * 1000);
        kill(server, SIGKILL);
        waitpid(server, nullptr, 0);
        const std::string folder = testing::TempDir() + "realm-test-" + std::to_string(server);
        {
            AccountStore store({folder});
            int sums[2] = {0, 0};
            for (const std::string& id : store.all_ids())
                for (const Record& character : store.load(id).array("chars").records())
                    for (int i : {0, 1}) {
                        const int count = ItemBag(character.array("bag")).count(THINGS[i]);
                        sums[i] += count;
                        swapped += count > 0 && i == 0 && character.text("name") == "Berta";
                    }
            EXPECT_EQ(sums[0], COUNT);
            EXPECT_EQ(sums[1], COUNT);
        }
        delete_folder(folder);
    }
    std::printf("%d getoetete Server, %d mal war schon getauscht\n", rounds, swapped);
    EXPECT_GT(swapped, 0) << "nothing was ever swapped";
}

TEST(DroppedThings, LieThereForAFriendThoughTheOwnerHasGoneAndTheServerDied)
{
    const std::string gone = testing::TempDir() + "gegangen-" + std::to_string(getpid());
    const int server = fork();
    if (server == 0) {
        be_quiet();
        RealmParty party;
        RealmParty::Client& anna = party.play("Anna");
        party.play("Berta"); // without players nothing lies on the street
        PlayerInventory& bag = *bag_of(*anna.figure());
        bag_of(*party.figure(anna))->server_add(THINGS[0], COUNT);
        party.run([&] { return bag.count_item(THINGS[0]) == COUNT; });
        drop_all(bag, THINGS[0]);
        party.run([&] { return bag.count_item(THINGS[0]) == 0; });
        party.party.server.network().disconnect(anna.tree.network().own_id(), "bis morgen");
        party.run(2);
        write_file(gone, "");
        pause();
    }
    for (int i = 0; i < 30'000 && !file_exists(gone); ++i)
        usleep(1000);
    kill(server, SIGKILL);
    waitpid(server, nullptr, 0);
    delete_file(gone);
    std::rename((testing::TempDir() + "realm-test-" + std::to_string(server)).c_str(), RealmParty::folder().c_str());
    const auto lying = [] { return AccountStore({RealmParty::folder()}).things_on_street("Wendelmoor_7777").size(); };
    EXPECT_EQ(lying(), 1);

    RealmParty party; // the next server
    RealmParty::Client& friend_of_anna = party.play("Cora");
    const StreetPickup* thing = party.server().first(PICKUPS);
    ASSERT_TRUE(thing);
    party.figure(friend_of_anna)->forces.server_move_to(thing->position);
    EXPECT_TRUE(party.run([&] { return bag_of(*party.figure(friend_of_anna))->count_item(THINGS[0]) == COUNT; }));
    party.run(2);
    EXPECT_EQ(lying(), 0) << "or the next server has it once more";
}

TEST(DroppedThings, LieThereAgainAfterAServerEndedInOrder)
{
    {
        RealmParty party;
        RealmParty::Client& anna = party.play("Anna");
        PlayerInventory& bag = *bag_of(*anna.figure());
        bag_of(*party.figure(anna))->server_add(THINGS[0], COUNT);
        party.run([&] { return bag.count_item(THINGS[0]) == COUNT; });
        drop_all(bag, THINGS[0]);
        ASSERT_TRUE(party.run([&] { return bag.count_item(THINGS[0]) == 0; }));
    }
    RealmParty party;
    const StreetPickup* thing = party.server().first(PICKUPS);
    ASSERT_TRUE(thing);
    EXPECT_EQ(thing->amount(), COUNT);
}

TEST(DroppedThings, AreForFriendsInTheDungeonToo)
{
    RealmParty party;
    RealmParty::Client& client = party.play("Clara");
    PlayerInventory& bag = *bag_of(*party.figure(client));
    bag.server_clear_all();
    bag.server_add("energieriegel", 3);
    map_profile(party.server()).current = MapProfile::DUNGEON;
    party.server().bags.prepare(*party.server().player(bag.player().peer_id));
    party.server().bags.attach(bag.player());
    bag.server_add("verband", 2); // from its supplies
    party.run(0.3);
    for (const char* thing : {"energieriegel", "verband"})
        drop_all(*bag_of(*client.figure()), thing);
    party.run(0.3);
    EXPECT_EQ(bag.count_item("energieriegel"), 0) << "brought along";
    EXPECT_EQ(bag.count_item("verband"), 0) << "found there";
}
