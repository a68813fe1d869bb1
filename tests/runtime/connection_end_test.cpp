#include "net/simulated_line.h"
#include "net/spawn_root.h"
#include "net/synchronizer.h"
#include "net/udp_transport.h"
#include "scene/tree.h"

#include <gtest/gtest.h>
#include <unistd.h>

namespace {

struct Line {
    virtual ~Line() = default;
    virtual Owned<Transport> server() = 0;
    virtual Owned<Transport> client() = 0;
    virtual void pass_time() = 0; // 600 times are longer than any silence
};

struct RealLine : Line {
    Owned<Transport> server() override
    {
        auto udp
            = make<UdpTransport>(UdpOptions{.most_peers_per_host = 100, .silence = 0.3, .newcomers_at_once = 1000});
        udp->listen(0);
        port = udp->port();
        return udp;
    }
    Owned<Transport> client() override
    {
        auto udp = make<UdpTransport>();
        udp->connect("::1", port);
        return udp;
    }
    void pass_time() override { usleep(1000); }
    int port = 0;
};

struct CalculatedLine : Line {
    Owned<Transport> server() override { return line.server(); }
    Owned<Transport> client() override { return line.client(++last_id); }
    void pass_time() override { line.advance(0.1); }
    SimulatedLine line{{.delay = 0}};
    int last_id = 1000;
};

struct BallMotion {
    Place position;
};
const Fields<BallMotion> BALL_MOTION = {{":position", &BallMotion::position}};

class Ball : public Node3D {
public:
    explicit Ball(const Record& record) : Node3D(record.text("n"))
    {
        set_owner(record.whole("owner"));
        sync(motion, BALL_MOTION, {.from = OWNER, .mode = ALWAYS});
        sync(motion, BALL_MOTION, {.mode = ALWAYS});
    }
    BallMotion motion;
};

Owned<Node> build_world()
{
    auto world = make<Node3D>("World");
    world->add<SpawnRoot>("Balls", [](const Record& record) -> Owned<Node> { return make<Ball>(record); });
    return world;
}

struct Program {
    explicit Program(Owned<Transport> transport)
    {
        tree.change_scene(build_world);
        tree.advance(Tree::STEP);
        tree.network().start(std::move(transport));
    }
    Tree tree;
};

void listen(Transport& stranger)
{
    for (Transport::Event event{}; stranger.next(event);)
        ;
    stranger.flush();
}

// A server, and strangers who speak only as long as they are asked to.
struct Server : Program {
    explicit Server(Line& line) : Program(line.server()), line(line)
    {
        tree.network().peer_connected.connect(tree.root(), [this](int peer) { here.push_back(peer); });
        tree.network().peer_left.connect(tree.root(), [this](int peer) {
            std::erase(here, peer);
            ++farewells;
        });
    }
    template<class Condition>
    bool run(std::vector<Program*> others, Transport* stranger, Condition done)
    {
        for (int i = 0; i < 600 && !done(); ++i) {
            line.pass_time();
            tree.advance(Tree::STEP);
            for (Program* other : others)
                other->tree.advance(Tree::STEP);
            if (stranger)
                listen(*stranger);
        }
        return done();
    }
    Line& line;
    std::vector<int> here;
    int farewells = 0;
};

void each_line(const std::function<void(Line&)>& test)
{
    RealLine real;
    CalculatedLine calculated;
    {
        SCOPED_TRACE("real");
        test(real);
    }
    SCOPED_TRACE("simulated");
    test(calculated);
}

} // namespace

TEST(Connections, EndForTheGameHoweverTheyEnd)
{
    enum How { GOODBYE, CRASH, SENT_AWAY, SENT_AWAY_AND_DEAF };
    each_line([](Line& line) {
        Server server(line);
        for (How how : {GOODBYE, CRASH, SENT_AWAY, SENT_AWAY_AND_DEAF}) {
            SCOPED_TRACE(how);
            Owned<Transport> client = line.client();
            ASSERT_TRUE(server.run({}, client.get(), [&] { return server.here.size() == 1; }));
            server.farewells = 0;
            if (how == GOODBYE)
                client->shut_down("bis bald");
            else if (how == CRASH)
                client = nullptr;
            else
                server.tree.network().disconnect(server.here[0], "geh");
            Transport* talks = how == SENT_AWAY ? client.get() : nullptr;
            EXPECT_TRUE(server.run({}, talks, [&] { return server.here.empty(); }));
            EXPECT_TRUE(server.tree.network().peers().empty());
            if (client)
                client->send(1, Lane::ORDERED, "noch etwas");
            server.run({}, talks, [] { return false; });
            EXPECT_EQ(server.farewells, 1);
        }
    });
}

// Places are few, and each comes back: else whoever comes late sees nobody move.
TEST(Connections, LateComersSeeTheWorldMoveAfterManyHaveLeft)
{
    each_line([](Line& line) {
        Server server(line);
        for (int round = 0; round < 3; ++round) {
            std::vector<Owned<Transport>> strangers;
            for (int peer : server.here)
                server.tree.network().disconnect(peer, "Keine Anmeldung."); // in the tick in which others come
            for (int i = 0; i < 20; ++i)
                strangers.push_back(line.client());
            ASSERT_TRUE(server.run({}, nullptr, [&] {
                for (Owned<Transport>& stranger : strangers)
                    listen(*stranger);
                return server.here.size() == 20 && server.farewells == 20 * round;
            }));
        }
        for (int peer : std::vector(server.here))
            server.tree.network().disconnect(peer, "Keine Anmeldung.");

        server.tree.network().admits_everybody = false; // and a crowd that never logs in
        std::vector<Owned<Transport>> crowd;
        for (int i = 0; i < 60; ++i)
            crowd.push_back(line.client());
        ASSERT_TRUE(server.run({}, nullptr, [&] {
            for (Owned<Transport>& stranger : crowd)
                listen(*stranger);
            return server.here.size() >= 60;
        }));
        server.tree.network().admits_everybody = true;

        Program mover(line.client()), watcher(line.client());
        ASSERT_TRUE(server.run({&mover, &watcher}, nullptr, [&] {
            return mover.tree.network().own_id() && watcher.tree.network().own_id() && server.here.size() >= 2;
        }));
        server.tree.scene()->find<SpawnRoot>("Balls")->spawn({{"n", "ball"}, {"owner", mover.tree.network().own_id()}});
        ASSERT_TRUE(server.run({&mover, &watcher}, nullptr,
            [&] { return mover.tree.scene()->find<Ball>("ball") && watcher.tree.scene()->find<Ball>("ball"); }));
        mover.tree.scene()->find<Ball>("ball")->motion.position = Vector3{10, 0, -20};
        EXPECT_TRUE(server.run({&mover, &watcher}, nullptr, [&] {
            return Vector3(watcher.tree.scene()->find<Ball>("ball")->motion.position).distance({10, 0, -20}) < 0.1f;
        }));
    });
}
