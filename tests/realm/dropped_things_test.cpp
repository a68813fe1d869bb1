#include "game/play/items/bag_of.h"
#include "realm_party.h"

#include "game/play/items/player_inventory.h"
#include "game/play/items/street_pickup.h"
#include "game/play/player/player_forces.h"
#include "net/remote_calls.h"

#include <csignal>
#include <sys/wait.h>

namespace {

constexpr const char* ITEM = "druckverband"; // nothing that lies about on the map
constexpr int BANDAGES = 5;

int bandages_of(PlayerCharacter& figure) { return bag_of(figure)->count_item(ITEM); }

// Two players who throw the same bandages to each other for ever.
void play_catch(const std::string& ready_file)
{
    RealmParty party({"--save-interval=5"});
    RealmParty::Client* owner = &party.play("Anna");
    RealmParty::Client* other = &party.play("Berta");
    bag_of(*party.figure(*owner))->server_add(ITEM, BANDAGES);
    party.server().save_soon();
    party.run(2);
    write_file(ready_file, "");
    for (;; std::swap(owner, other)) {
        PlayerInventory& bag = *bag_of(*owner->figure());
        party.run([&] { return bag.count_item(ITEM) == BANDAGES; });
        for (int slot = 0; slot < PlayerInventory::BAG_SIZE; ++slot)
            if (bag.bag()[slot].item() == ITEM)
                bag.to_server(&PlayerInventory::request_drop, slot);
        party.run([&] { return bandages_of(*party.figure(*owner)) == 0; });
        for (StreetPickup& pickup : party.server().all(PICKUPS)) // the map's own loot lies elsewhere
            if (pickup.position.distance(party.figure(*owner)->position) < 3)
                party.figure(*other)->forces.server_move_to(pickup.position);
        party.run([&] { return bandages_of(*party.figure(*other)) == BANDAGES; });
        party.run(1.2); // so that each throw is in a save of its own
    }
}

} // namespace

// What one drops and another picks up exists once, whenever the server dies.
TEST(DroppedThings, AreNeverDoubledByADyingServer)
{
    const int rounds = std::getenv("LONG") ? 200 : 8;
    int lost = 0, moved = 0;
    const auto ready_file = [](int round) { return testing::TempDir() + "bereit-" + std::to_string(round); };
    std::vector<int> servers; // side by side: most of their time they wait
    for (int round = 0; round < rounds; ++round) {
        while (static_cast<int>(servers.size()) < std::min(rounds, round + 4)) {
            const std::string ready = ready_file(static_cast<int>(servers.size()));
            servers.push_back(fork());
            if (servers.back() == 0) {
                std::freopen("/dev/null", "w", stdout);
                std::freopen("/dev/null", "w", stderr);
                play_catch(ready);
            }
        }
        const std::string ready = ready_file(round);
        const int server = servers[static_cast<std::size_t>(round)];
        for (int i = 0; i < 30'000 && !file_exists(ready); ++i)
            usleep(1000);
        usleep(static_cast<useconds_t>((round * 7919 + 13) % 2500) * 1000);
        kill(server, SIGKILL);
        waitpid(server, nullptr, 0);
        const std::string folder = testing::TempDir() + "realm-test-" + std::to_string(server);
        {
            AccountStore store({folder});
            int sum = 0;
            for (const std::string& id : store.all_ids())
                for (const Record& character : store.load(id).array("chars").records()) {
                    const int count = ItemBag(character.array("bag")).count(ITEM);
                    sum += count;
                    moved += count > 0 && character.text("name") == "Berta";
                }
            EXPECT_LE(sum, BANDAGES);
            lost += sum < BANDAGES;
        }
        delete_folder(folder);
    }
    std::printf("%d getoetete Server, %d mal lagen die Verbände gerade auf der Strasse, %d mal hatte sie der andere\n",
        rounds, lost, moved);
    EXPECT_GT(moved + lost, 0) << "nothing was ever thrown";
    EXPECT_LT(lost, rounds);
}
