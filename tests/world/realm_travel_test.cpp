#include "base/calendar.h"
#include "base/letters.h"
#include "base/random.h"
#include "base/text.h"
#include "files/file.h"
#include "game/core/assembly.h"
#include "game/core/session.h"
#include "game/play/items/bag_of.h"
#include "game/play/items/player_inventory.h"
#include "game/play/player/player_character.h"
#include "game/play/realm/account_characters.h"
#include "game/play/realm/account_login.h"
#include "game/play/realm/realm_characters.h"
#include "game/play/realm/realm_login.h"
#include "game/play/realm/realm_session.h"
#include "game/play/session/server_connection.h"
#include "net/remote_calls.h"
#include "real_programs.h"
#include "real_time.h"

#include <map>
#include <memory>
#include <sys/resource.h>

namespace {

constexpr int TRAVELLERS = 7, BARS = 300;
constexpr int MIN_VISITS = 100;
constexpr double MIN_LENGTH = 12, MAX_LENGTH = 180; // seconds; busy machines need more
constexpr const char* ITEM = "energieriegel";

class QuietWorld : public GameWorld {
    bool has_map() const override { return false; } // a town takes its time
    void enter_world() override { add_world_parts(*this); }
};

// A player who goes from server to server and eats an energy bar or two on each.
class Traveller {
public:
    explicit Traveller(std::string name) : name(std::move(name)) {}

    const std::string name;
    int visits = 0, refusals = 0;
    int eaten = 0;       // and saved, since he left in order
    int maybe_eaten = 0; // on servers that were killed over it

    void advance(const std::vector<int>& ports, Random& random)
    {
        if (!_tree)
            return _arrive(ports[static_cast<std::size_t>(random.whole(0, static_cast<int>(ports.size()) - 1))]);
        double now = passed_seconds();
        _tree->advance(now - _last);
        _last = now;
        if (!_message().empty() || now - _since > 20) {
            // Killed, or refused because another server hasn't saved yet.
            maybe_eaten += _asked;
            ++refusals;
            return _leave();
        }
        PlayerInventory* bag = _bag();
        if (!bag || !bag->is_active() || bag->count_item(ITEM) == 0)
            return;
        if (_had < 0) {
            _had = bag->count_item(ITEM);
            _left = {}; // nobody gets in before the server that he left has saved
        }
        _eaten_here = _had - bag->count_item(ITEM);
        if (_eaten_here < _wanted && _asked == _eaten_here) {
            ++_asked;
            for (int slot = 0; slot < PlayerInventory::BAG_SIZE; ++slot)
                if (bag->bag()[slot].item() == ITEM)
                    return bag->to_server(&PlayerInventory::request_use, PlayerInventory::Source::BAG, slot);
        }
        if (_eaten_here == _wanted) {
            (_is_server_dead ? maybe_eaten : eaten) += _eaten_here;
            ++visits;
            _tree->network().stop();
            if (!_is_server_dead)
                _left = {_port, _eaten_here};
            _leave();
        }
    }
    // Whom a server has no time to save any more when it dies has been there in vain.
    void server_died(int port)
    {
        _is_server_dead |= port == _port; // its last words may still arrive
        if (_left.port == port) {
            eaten -= _left.eaten;
            maybe_eaten += _left.eaten;
        }
        _left = {};
    }
    void stop()
    {
        if (_tree) {
            maybe_eaten += _asked;
            _tree->network().stop();
            _leave();
        }
    }

private:
    PlayerInventory* _bag()
    {
        PlayerCharacter* figure = _tree->scene<GameWorld>()->find_player(_tree->network().own_id());
        return figure ? bag_of(*figure) : nullptr;
    }
    std::string _message() { return _tree->keep<Session>().last_message; }

    void _arrive(int port)
    {
        _port = port;
        _is_server_dead = false;
        _tree = make<Tree>();
        _tree->keep<CommandLine>().game = {"--join=hier"};
        _tree->change_scene([]() -> Owned<Node> { return make<QuietWorld>(); });
        _tree->advance(0.01);
        _since = _last = passed_seconds();
        _had = -1;
        _asked = _eaten_here = 0;
        _wanted = 1 + visits % 3;
        GameWorld& world = *_tree->scene<GameWorld>();
        LoginSettings login;
        login.address = "127.0.0.1";
        login.port = port;
        login.user = name;
        login.password = "geheim-" + name;
        RealmSession& realm = RealmSession::of(world);
        _tree->network().joined.connect(world, [&realm, login] { realm.login.client_login(login); });
        realm.login.logged_in.connect(world,
            [&realm](std::string, Array characters) { realm.characters.play_char(characters[0].record().text("id")); });
        world.part<ServerConnection>()->connect(login);
    }
    void _leave() { _tree = nullptr; }

    struct Left {
        int port = 0;
        int eaten = 0;
    } _left;
    Owned<Tree> _tree;
    int _port = 0;
    bool _is_server_dead = false;
    double _since = 0, _last = 0;
    int _had = -1, _asked = 0, _wanted = 0, _eaten_here = 0;
};

class RealmServers {
public:
    RealmServers()
    {
        for (const char* map : {"Wendelmoor", "Bunker", "Dungeon", "Operation_Zedivavezid"}) {
            maps.push_back(map);
            ports.push_back(free_port());
            programs.emplace_back();
        }
    }
    ~RealmServers() { delete_folder(folder); }

    void start(std::size_t index)
    {
        programs[index] = std::make_unique<RealProgram>(std::vector<std::string>{"--server", "--realm",
            "--port=" + std::to_string(ports[index]), std::string("--map=") + maps[index], "--data-dir=" + folder,
            "--log-dir=" + folder + "/logs-" + maps[index], "--save-interval=5"});
    }

    std::string folder = testing::TempDir() + "realm-travel-" + std::to_string(own_process_id());
    std::vector<const char*> maps;
    std::vector<int> ports;
    std::vector<std::unique_ptr<RealProgram>> programs;
};

} // namespace

// Players travel between four servers while these are killed and started again, a disk is full for a while, and an
// administrator hands out things. Afterwards nobody has lost or doubled anything.
TEST(RealmTravel, EveryAccountHoldsWhatItShould)
{
    RealmServers realm;
    std::vector<Traveller> travellers;
    {
        AccountStore store({realm.folder});
        for (int i = 0; i < TRAVELLERS; ++i) {
            travellers.emplace_back("Reisender" + std::to_string(i));
            const std::string& name = travellers.back().name;
            std::string id = AccountLogin::create(store, {name, "geheim-" + name}).account.text("id");
            AccountCharacters::create(store, id, {name, "soldier", i % 4, 0, "w"});
            store.change(id, [](Record account) -> std::string {
                Array bag = account.array("chars")[0].record().array("bag");
                for (int slot = 0; slot < BARS / 10; ++slot)
                    BagEntry(bag[slot].record()).put(ITEM, 10);
                return "";
            });
        }
    }
    for (std::size_t i = 0; i < realm.programs.size(); ++i)
        realm.start(i);
    for (auto& program : realm.programs)
        ASSERT_TRUE(program->wait_for("Realm: XP je Enemy", 40));

    Random random(7);
    const std::string at_home = travellers.back().name; // never leaves
    travellers.pop_back();
    const std::string commands = realm.folder + "/logs-Wendelmoor/accounts.cmd";
    std::vector<std::string> gifts; // to whom, by number
    int kills = 0;
    double start = passed_seconds(), next_kill = start + 2, next_gift = start + 1;
    bool is_full = false;
    auto limit_files = [&](rlim_t bytes) {
        rlimit limit{bytes, RLIM_INFINITY};
        prlimit(realm.programs[0]->process.id(), RLIMIT_FSIZE, &limit, nullptr);
    };
    auto visits = [&] {
        int sum = 0;
        for (const Traveller& traveller : travellers)
            sum += traveller.visits;
        return sum;
    };
    for (double now = start; now < start + MIN_LENGTH || (visits() < MIN_VISITS && now < start + MAX_LENGTH);
         now = passed_seconds()) {
        for (Traveller& traveller : travellers)
            traveller.advance(realm.ports, random);
        usleep(2000);
        if (now > next_kill) { // not the one that hands things out: nobody could tell whether it did
            next_kill = now + 2.5;
            auto victim = static_cast<std::size_t>(random.whole(1, 3));
            for (Traveller& traveller : travellers)
                traveller.server_died(realm.ports[victim]);
            realm.programs[victim]->process.kill();
            realm.programs[victim]->process.wait(5);
            realm.start(victim);
            ++kills;
        }
        if (now > next_gift) {
            next_gift = now + 1.5;
            const std::string& name = random.one_of(travellers).name;
            append_file(commands, format("%d\tgive_item\t%s\t%s\t%s\t1\n", gifts.size(), name, name, ITEM));
            gifts.push_back(name);
        }
        bool should_be_full = now > start + 6 && now < start + 10;
        if (should_be_full != is_full) {
            is_full = should_be_full;
            limit_files(is_full ? 2000 : RLIM_INFINITY); // less than any account
            append_file(commands, format("%s\tset_level\t%s\t%s\t9\t0\n", is_full ? "voll" : "frei", at_home, at_home));
        }
    }
    if (is_full) { // the last round took long
        limit_files(RLIM_INFINITY);
        append_file(commands, format("frei\tset_level\t%s\t%s\t9\t0\n", at_home, at_home));
    }
    for (Traveller& traveller : travellers)
        traveller.stop();
    std::string results = realm.folder + "/logs-Wendelmoor/accounts.res";
    for (int i = 0; i < 600 && split(read_file(results), '\n').size() <= gifts.size() + 2; ++i)
        usleep(100'000);
    for (auto& program : realm.programs)
        program->process.ask_to_end();
    for (auto& program : realm.programs)
        EXPECT_EQ(program->wait_for_end(20), 0);

    std::map<std::string, int> given;
    for (const std::string& answer : split(read_file(results), '\n'))
        if (std::vector<std::string> fields = split(answer, '\t');
            fields.size() > 1 && fields[1] == "ok" && fields[0] != "frei")
            ++given[gifts[std::stoul(fields[0])]];
    AccountStore store({realm.folder});
    int refusals = 0;
    for (const Traveller& traveller : travellers) {
        Record character = store.load(store.resolve(traveller.name).id).array("chars")[0].record();
        int owned = ItemBag(character.array("bag")).count(ITEM);
        int most = BARS + given[traveller.name] - traveller.eaten;
        EXPECT_LE(owned, most) << traveller.name << " has something twice";
        EXPECT_GE(owned, most - traveller.maybe_eaten) << traveller.name << " has lost something";
        refusals += traveller.refusals;
    }
    print("%d Besuche, %d Abbrueche, %d getoetete Server, %d Geschenke", visits(), refusals, kills, gifts.size());
    EXPECT_GE(visits(), MIN_VISITS);
    std::string answers = read_file(results);
    EXPECT_NE(answers.find("voll\tfehler\tKonto konnte nicht gespeichert werden."), std::string::npos) << answers;
    EXPECT_NE(answers.find("frei\tok"), std::string::npos) << answers;
}
