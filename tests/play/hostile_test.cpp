#include "game/play/items/bag_of.h"
#include "game/play/items/player_inventory.h"
#include "net/remote_calls.h"
#include "net/simulated_line.h"
#include "realm_party.h"

namespace {

struct Lies {
    bool of_server = false;
    int copies = 0; // false ones of what the client says
    int told = 0;
};

// Between an honest server and its client: turns bits of what one of them says, or says something else.
class LyingLine : public Transport {
public:
    LyingLine(Owned<Transport> line, unsigned seed, Lies& lies) : _line(std::move(line)), _random(seed), _lies(lies) {}
    bool is_server() const override { return false; }
    void send(int peer, Lane lane, const std::string& data) override
    {
        _line->send(peer, lane, data);
        for (int i = 0; i < _lies.copies; ++i)
            _line->send(peer, lane, _lie(data));
    }
    void flush() override { _line->flush(); }
    void close(int peer, const std::string& reason) override { _line->close(peer, reason); }
    void shut_down(const std::string& reason) override { _line->shut_down(reason); }

    bool next(Event& event) override
    {
        if (!_line->next(event))
            return false;
        if (event.kind != Event::MESSAGE || event.data.empty() || !_lies.of_server || _next() % 3)
            return true;
        event.data = _lie(event.data);
        return true;
    }

private:
    std::string _lie(std::string data)
    {
        if (data.empty())
            return data;
        ++_lies.told;
        if (_next() % 4 == 0) // something else, but of the right length
            for (std::size_t i = 1; i < data.size(); ++i)
                data[i] = static_cast<char>(_next());
        else
            for (unsigned i = 0, count = 1 + _next() % 8; i < count; ++i)
                data[_next() % data.size()] ^= static_cast<char>(1 << _next() % 8);
        return data;
    }
    unsigned _next() { return (_random = _random * 1664525u + 1013904223u) >> 8; }
    Owned<Transport> _line;
    unsigned _random;
    Lies& _lies;
};

// Honest until it is told otherwise.
Owned<Tree> join_through_lies(RealmParty& party, int round, Lies& lies)
{
    auto tree = make<Tree>();
    tree->keep<CommandLine>().game = {"--join=hier"};
    tree->change_scene([]() -> Owned<Node> { return make<QuietWorld>(); });
    tree->advance(Tree::STEP);
    lies = {.told = lies.told};
    tree->network().start(make<LyingLine>(party.party.line.client(5000 + round), static_cast<unsigned>(round), lies));
    return tree;
}

} // namespace

// Whatever a server says, a client neither crashes nor hangs; at worst it is back in the menu.
TEST(HostileServer, ClientsOutliveItsLies)
{
    RealmParty party;
    RealmParty::Client& honest = party.play("Anna");
    Lies lies;
    const int rounds = std::getenv("LONG") ? 2000 : 40;
    for (int round = 0; round < rounds; ++round) {
        const Owned<Tree> tree = join_through_lies(party, round, lies);
        lies.of_server = round % 2 == 0; // from the first word, or from the first look at the world
        for (int frame = 0; frame < 200 && tree->network().is_online(); ++frame) {
            if (frame == 10 && tree->network().own_id() != 0) {
                LoginSettings login;
                login.user = "Lotte" + std::to_string(round);
                login.password = "geheim1";
                login.register_account = true;
                RealmSession::of(*tree->scene()).login.client_login(login);
            }
            lies.of_server = lies.of_server || frame == 60;
            party.figure(honest)->state.health = 50 + frame % 50;
            party.figure(honest)->state.xp = frame;
            party.party.run(Tree::STEP);
            tree->advance(Tree::STEP);
            usleep(500); // accounts are looked up beside the game
        }
    }
    EXPECT_GT(lies.told, rounds);
    EXPECT_TRUE(honest.figure());
    std::printf("%d falsche Nachrichten\n", lies.told);
}

// One who logs in and then talks nonsense beside what he does. The others play on, and he keeps what is his.
TEST(HostileClient, HarmsNobody)
{
    RealmParty party;
    RealmParty::Client& honest = party.play("Anna");
    const int bag = bag_of(*party.figure(honest))->count_item("taler");
    Lies lies;
    const int rounds = std::getenv("LONG") ? 1000 : 20;
    for (int round = 0; round < rounds; ++round) {
        const Owned<Tree> tree = join_through_lies(party, round, lies);
        RealmSession& realm = RealmSession::of(*tree->scene());
        RealmParty::Client client(*tree);
        auto run = [&](int frames, const std::function<bool()>& done) {
            for (int frame = 0; frame < frames && tree->network().is_online() && !done(); ++frame) {
                party.party.run(Tree::STEP);
                tree->advance(Tree::STEP);
                usleep(500);
            }
            return tree->network().is_online();
        };
        run(30, [&] { return tree->network().own_id() != 0; });
        LoginSettings login;
        login.user = "Troll";
        login.password = "geheim1";
        login.register_account = round == 0;
        lies.copies = round % 4 == 3 ? 5 : 0; // some before they are known
        realm.login.client_login(login);
        run(300, [&] { return !client.account.empty(); });
        if (round == 0 && client.characters.size() == 0) {
            realm.characters.create_char({"Troll", "soldier", 1, 0, "w"});
            run(100, [&] { return client.characters.size() == 1; });
        }
        if (client.characters.size() > 0) {
            realm.characters.play_char(client.characters[0].record().text("id"));
            run(100, [&] { return client.figure() != nullptr; });
        }
        lies.copies = 5;
        for (int i = 0; i < 60 && client.figure(); ++i) {
            auto& bag_of_troll = *bag_of(*client.figure());
            bag_of_troll.to_server(&PlayerInventory::request_drop, i % PlayerInventory::BAG_SIZE);
            run(2, [] { return false; });
        }
    }
    EXPECT_GT(lies.told, rounds);
    EXPECT_TRUE(honest.figure());
    EXPECT_EQ(bag_of(*party.figure(honest))->count_item("taler"), bag);
    std::printf("%d falsche Nachrichten\n", lies.told);
}
