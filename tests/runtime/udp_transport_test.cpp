#include "base/calendar.h"
#include "net/udp_transport.h"

#include "files/file.h"
#include "net/udp_socket.h"
#include "test_certificate.h"

#include <gtest/gtest.h>
#include <unistd.h>

namespace {

using Event = Transport::Event;

struct End {
    explicit End(const UdpOptions& options = {}) : udp(options) {}

    void tick()
    {
        for (Event event{}; udp.next(event);)
            events.push_back(std::move(event));
        udp.flush();
    }
    const Event* find(Event::Kind kind) const
    {
        for (const Event& event : events)
            if (event.kind == kind)
                return &event;
        return nullptr;
    }
    std::string end() const { return find(Event::DISCONNECTED) ? find(Event::DISCONNECTED)->data : "runs"; }

    UdpTransport udp;
    std::vector<Event> events;
};

template<class Condition>
bool run(std::vector<End*> ends, Condition done, double most = 5)
{
    for (double start = passed_seconds(); !done() && passed_seconds() - start < most;) {
        for (End* end : ends)
            end->tick();
        usleep(500);
    }
    return done();
}

const TestCertificate& certificate()
{
    static const TestCertificate made(testing::TempDir());
    return made;
}

} // namespace

TEST(UdpTransport, CarriesAllLanesPlainAndEncryptedOverBothFamilies)
{
    for (bool encrypted : {false, true})
        for (const char* ip : {"127.0.0.1", "::1"}) {
            SCOPED_TRACE(std::string(ip) + (encrypted ? " DTLS" : " plain"));
            End server, client;
            if (encrypted)
                ASSERT_EQ(server.udp.use_certificate(certificate().certificate_file, certificate().key_file), 0);
            ASSERT_EQ(server.udp.listen(0), UdpTransport::NONE);
            ASSERT_EQ(encrypted
                    ? client.udp.connect(ip, server.udp.port(), {"spiel.test", true, certificate().certificate_file})
                    : client.udp.connect(ip, server.udp.port()),
                UdpTransport::NONE);
            ASSERT_TRUE(run(
                {&server, &client}, [&] { return server.find(Event::CONNECTED) && client.find(Event::CONNECTED); }));
            int peer = server.find(Event::CONNECTED)->peer;
            EXPECT_EQ(server.udp.address(peer), ip);

            std::string long_text(300000, 'l');
            server.udp.send(peer, Lane::BULK, long_text);
            for (int i = 0; i < 100; ++i)
                server.udp.send(peer, Lane::ORDERED, std::to_string(i));
            server.udp.send(peer, Lane::UNRELIABLE, "x");
            server.udp.close(peer, "Server ist voll.");
            ASSERT_TRUE(run({&server, &client}, [&] { return client.find(Event::DISCONNECTED); }));
            EXPECT_EQ(client.end(), "Server ist voll.");
            int next = 0, bulk = 0, unreliable = 0;
            for (const Event& event : client.events)
                if (event.kind == Event::MESSAGE) {
                    next += event.lane == Lane::ORDERED && event.data == std::to_string(next);
                    bulk += event.lane == Lane::BULK && event.data == long_text;
                    unreliable += event.lane == Lane::UNRELIABLE;
                }
            EXPECT_EQ(next, 100);
            EXPECT_EQ(bulk, 1);
            EXPECT_EQ(unreliable, 1);
        }
}

TEST(UdpTransport, AnswersFromTheAddressThatWasCalled)
{
    End server, client;
    ASSERT_EQ(server.udp.listen(0), UdpTransport::NONE);
    ASSERT_EQ(client.udp.connect("127.0.0.2", server.udp.port()), UdpTransport::NONE); // not the machine's usual one
    EXPECT_TRUE(run({&server, &client}, [&] { return client.find(Event::CONNECTED) != nullptr; }));
}

TEST(UdpTransport, ChecksTheServersCertificate)
{
    const std::string own = certificate().certificate_file;
    const struct {
        ServerCheck check;
        const char* end;
    } CASES[] = {
        {{"spiel.test", true, own}, "runs"},
        {{"127.0.0.1", true, own}, "runs"},
        {{"falsch.test", true, own}, "hostname mismatch"},
        {{"10.0.0.9", true, own}, "IP address mismatch"},
        {{"spiel.test", true, ""}, "self-signed certificate"},
        {{"falsch.test", false, ""}, "runs"},
    };
    for (const auto& c : CASES) {
        End server, client;
        server.udp.use_certificate(own, certificate().key_file);
        server.udp.listen(0);
        client.udp.connect("::1", server.udp.port(), c.check);
        run({&server, &client}, [&] { return !client.events.empty(); });
        EXPECT_EQ(client.end(), c.end) << c.check.name;
    }
    End server;
    EXPECT_EQ(server.udp.use_certificate("nichts.pem", own), UdpTransport::CERTIFICATE);
    EXPECT_EQ(End().udp.use_certificate(own, "nichts.pem"), UdpTransport::KEY);
}

TEST(UdpTransport, UsesARenewedCertificateWithoutARestart)
{
    const std::string folder = testing::TempDir() + "erneuert";
    make_folder(folder);
    TestCertificate old(folder, -1);
    End server(UdpOptions{.certificate_interval = 0});
    ASSERT_EQ(server.udp.use_certificate(old.certificate_file, old.key_file), UdpTransport::NONE);
    server.udp.listen(0);
    auto join = [&](End& client) {
        client.udp.connect("::1", server.udp.port(), {"spiel.test", true, old.certificate_file});
        run({&server, &client}, [&] { return !client.events.empty(); });
        return client.end();
    };
    End early, late;
    EXPECT_EQ(join(early), "certificate has expired");
    TestCertificate renewed(folder);
    EXPECT_EQ(join(late), "runs");
    write_file(renewed.key_file, "kaputt"); // half way through a renewal
    server.tick();
    late.udp.send(1, Lane::ORDERED, "noch da");
    EXPECT_TRUE(run({&server, &late}, [&] { return server.find(Event::MESSAGE); }));
    End later;
    EXPECT_EQ(join(later), "runs");
    delete_folder(folder);
}

TEST(UdpTransport, GivesOneHouseholdItsShareOnly)
{
    for (bool is_spared : {false, true}) {
        End server(UdpOptions{.most_peers_per_host = 3, .spares_own_machine = is_spared});
        server.udp.listen(0);
        std::vector<Owned<End>> clients;
        std::vector<End*> all{&server};
        for (int i = 0; i < 5; ++i) {
            clients.push_back(make<End>());
            clients.back()->udp.connect("::1", server.udp.port());
            all.push_back(clients.back().get());
        }
        run(
            all, [&] { return server.events.size() == 5; }, 0.3);
        EXPECT_EQ(server.events.size(), is_spared ? 5u : 3u);
        EXPECT_EQ(clients.back()->end(), is_spared ? "runs" : "household full");
    }
    EXPECT_EQ(household_of("2001:db8:1:2:aaaa::1"), household_of("2001:db8:1:2:bbbb::2"));
    EXPECT_NE(household_of("2001:db8:1:2::1"), household_of("2001:db8:1:3::1"));
    EXPECT_NE(household_of("192.0.2.1"), household_of("192.0.2.2"));
}

// One address that never stops knocking has its share already.
TEST(UdpTransport, WhoIsRefusedTakesNoNewcomersPlace)
{
    End server(UdpOptions{.most_peers_per_host = 1, .newcomers_a_second = 2, .newcomers_at_once = 2});
    server.udp.listen(0);
    std::vector<Owned<End>> knocking(40);
    auto knock = [&] {
        std::vector<End*> all{&server};
        for (Owned<End>& end : knocking) {
            if (!end || end->find(Event::DISCONNECTED)) {
                end = make<End>();
                end->udp.connect("::1", server.udp.port());
            }
            all.push_back(end.get());
        }
        return all;
    };
    for (int i = 0; i < 30; ++i)
        run(
            knock(), [] { return false; }, 0.05);
    End newcomer;
    newcomer.udp.connect("127.0.0.1", server.udp.port());
    for (int i = 0; i < 12 && !newcomer.find(Event::CONNECTED); ++i) {
        std::vector<End*> all = knock();
        all.push_back(&newcomer);
        run(
            all, [&] { return newcomer.find(Event::CONNECTED); }, 0.05);
    }
    EXPECT_TRUE(newcomer.find(Event::CONNECTED));
}

// Nor does one that begins again and again, and never goes on.
TEST(UdpTransport, WhoNeverFinishesTakesNoNewcomersPlace)
{
    End server(UdpOptions{.connect_timeout = 1, .newcomers_a_second = 0, .newcomers_at_once = 12});
    server.udp.use_certificate(certificate().certificate_file, certificate().key_file);
    server.udp.listen(0);
    std::vector<Owned<End>> beginners;
    for (int i = 0; i < 30; ++i) {
        if (i == 15) // by then the server has given up the first ones
            run(
                {&server}, [] { return false; }, 1.1);
        beginners.push_back(make<End>());
        beginners.back()->udp.connect("::1", server.udp.port(), {"", false, ""});
        for (int turn = 0; turn < 2; ++turn) { // its first words, and those with the server's cookie
            beginners.back()->tick();
            usleep(500);
            server.tick();
            usleep(500);
        }
    }
    End newcomer;
    newcomer.udp.connect("127.0.0.1", server.udp.port(), {"", false, ""});
    EXPECT_TRUE(run({&server, &newcomer}, [&] { return newcomer.find(Event::CONNECTED); }));
}

TEST(UdpTransport, ACrowdThatNeverLogsInKeepsNobodyOut)
{
    End server(UdpOptions{.most_strangers = 4}), newcomer;
    server.udp.listen(0);
    std::vector<Owned<End>> crowd;
    std::vector<End*> all{&server};
    for (int i = 0; i < 6; ++i) {
        crowd.push_back(make<End>());
        crowd.back()->udp.connect("::1", server.udp.port());
        all.push_back(crowd.back().get());
    }
    ASSERT_TRUE(run(all, [&] { return server.events.size() == 4; }));
    newcomer.udp.connect("127.0.0.1", server.udp.port());
    all.push_back(&newcomer);
    EXPECT_TRUE(run(all, [&] { return newcomer.find(Event::CONNECTED); }));
}

TEST(UdpTransport, TellsWhyNothingComes)
{
    End server;
    ASSERT_EQ(server.udp.listen(0), UdpTransport::NONE);
    int port = server.udp.port();
    EXPECT_EQ(End().udp.listen(port), UdpTransport::PORT) << "two servers must not share a port";
    EXPECT_EQ(End().udp.listen(70000), UdpTransport::PORT);
    EXPECT_EQ(End().udp.connect("spiel.test", port), UdpTransport::ADDRESS) << "names are looked up before";

    End client;
    client.udp.connect("127.0.0.1", port);
    ASSERT_TRUE(run({&server, &client}, [&] { return client.find(Event::CONNECTED); }));
    usleep(1'600'000); // saving takes its time
    server.udp.shut_down("Neustart");
    run({&client}, [&] { return client.find(Event::DISCONNECTED); });
    EXPECT_EQ(client.end(), "Neustart");

    End nobody;
    nobody.udp.connect("127.0.0.1", port);
    run({&nobody}, [&] { return nobody.find(Event::DISCONNECTED); });
    EXPECT_EQ(nobody.end(), "refused");

    UdpOptions impatient;
    impatient.silence = impatient.connect_timeout = 0.3;
    End hanging, waiting(impatient), deaf;
    waiting.udp.listen(0);
    hanging.udp.connect("::1", waiting.udp.port());
    ASSERT_TRUE(run({&waiting, &hanging}, [&] { return hanging.find(Event::CONNECTED); }));
    run({&waiting}, [&] { return waiting.find(Event::DISCONNECTED); });
    EXPECT_EQ(waiting.end(), "silent");
    deaf.udp.listen(0);
    End unheard(impatient);
    unheard.udp.connect("::1", deaf.udp.port());
    run({&unheard}, [&] { return unheard.find(Event::DISCONNECTED); });
    EXPECT_EQ(unheard.end(), "timeout");
}

TEST(UdpTransport, WaitsForWhoseMachineIsBusy)
{
    UdpOptions impatient;
    impatient.silence = 0.2;
    End server(impatient), busy, gone;
    server.udp.listen(0);
    busy.udp.connect("::1", server.udp.port());
    ASSERT_TRUE(run({&server, &busy}, [&] { return server.find(Event::CONNECTED); }));
    const int awaited = server.find(Event::CONNECTED)->peer;
    server.udp.wait_for(awaited, 60);
    gone.udp.connect("::1", server.udp.port());
    ASSERT_TRUE(run({&server, &gone}, [&] { return gone.find(Event::CONNECTED); }));
    ASSERT_TRUE(run({&server}, [&] { return server.find(Event::DISCONNECTED); }));
    EXPECT_NE(server.find(Event::DISCONNECTED)->peer, awaited);
    server.events.clear();
    server.udp.wait_for(awaited, 0);
    run({&server}, [&] { return server.find(Event::DISCONNECTED); });
    EXPECT_EQ(server.end(), "silent");
}

// On a slow line a client repeats its first words; a copy may arrive when all is settled.
TEST(UdpTransport, LateCopiesOfTheFirstWordsEndNothing)
{
    for (bool encrypted : {false, true}) {
        End server, client;
        if (encrypted)
            server.udp.use_certificate(certificate().certificate_file, certificate().key_file);
        server.udp.listen(0);
        UdpSocket relay;
        relay.open(0);
        encrypted ? client.udp.connect("::1", relay.port(), {"", false, ""}) : client.udp.connect("::1", relay.port());
        const NetAddress to_server = *NetAddress::parse("::1", server.udp.port());
        NetAddress from, to_client;
        std::vector<std::string> said;
        std::string data;
        auto pass_on = [&] {
            while (relay.receive(from, data) == UdpSocket::DATAGRAM) {
                const bool is_answer = from.port == to_server.port;
                if (!is_answer) {
                    to_client = from;
                    said.push_back(data);
                }
                relay.send(is_answer ? to_client : to_server, data);
            }
        };
        ASSERT_TRUE(run({&server, &client}, [&] {
            pass_on();
            return server.find(Event::CONNECTED) && client.find(Event::CONNECTED);
        }));
        for (const std::string& copy : std::vector<std::string>(said))
            relay.send(to_server, copy);
        run(
            {&server}, [] { return false; }, 0.05);
        client.udp.send(1, Lane::ORDERED, "noch da");
        EXPECT_TRUE(run({&server, &client}, [&] {
            pass_on();
            return server.find(Event::MESSAGE);
        })) << (encrypted ? "DTLS" : "plain");
        EXPECT_EQ(server.end(), "runs");
    }
}

// Random datagrams and half handshakes, from a player's own address too: the player stays, the server takes no peers.
TEST(UdpTransport, IgnoresStrangers)
{
    for (bool encrypted : {false, true}) {
        End server, client;
        if (encrypted)
            server.udp.use_certificate(certificate().certificate_file, certificate().key_file);
        server.udp.listen(0);
        encrypted ? client.udp.connect("::1", server.udp.port(), {"", false, ""})
                  : client.udp.connect("::1", server.udp.port());
        ASSERT_TRUE(run({&server, &client}, [&] { return server.find(Event::CONNECTED); }));
        server.events.clear();

        UdpSocket stranger;
        stranger.open(0);
        NetAddress to = *NetAddress::parse("::1", server.udp.port());
        unsigned random = 3;
        for (int i = 0; i < 2000; ++i) {
            std::string data(random >> 21, '\0');
            for (char& c : data)
                c = static_cast<char>((random = random * 1664525u + 1013904223u) >> 24);
            random = random * 1664525u + 1013904223u;
            if (!data.empty() && i % 2)
                data[0] = encrypted ? 22 : static_cast<char>(0xF0 + i % 4);
            stranger.send(to, data);
            if (i % 100 == 0)
                server.tick();
        }
        client.udp.send(1, Lane::ORDERED, "noch da");
        ASSERT_TRUE(run({&server, &client}, [&] { return server.find(Event::MESSAGE); }));
        EXPECT_EQ(server.events.size(), 1u);
        EXPECT_EQ(server.events[0].data, "noch da");
    }
}

TEST(UdpTransport, WhoFindsAllPlacesTakenHearsIt)
{
    const struct {
        bool encrypted, admits; // who hasn't logged in takes nobody's place
    } CASES[] = {{false, true}, {true, true}, {false, false}};
    for (const auto& [encrypted, admits] : CASES) {
        End server(UdpOptions{.most_peers = 1}), first, second;
        if (encrypted)
            server.udp.use_certificate(certificate().certificate_file, certificate().key_file);
        server.udp.listen(0);
        for (End* client : {&first, &second}) {
            encrypted ? client->udp.connect("::1", server.udp.port(), {"", false, ""})
                      : client->udp.connect("::1", server.udp.port());
            run(
                {&server, &first, client}, [&] { return !client->events.empty() && client->end() != "runs"; }, 0.5);
            if (const Event* arrival = server.find(Event::CONNECTED); arrival && admits)
                server.udp.admit(arrival->peer);
        }
        EXPECT_EQ(first.end(), "runs");
        EXPECT_EQ(second.end(), admits ? "full" : "runs");
        EXPECT_EQ(server.events.size(), admits ? 1u : 2u);
    }
}

TEST(UdpTransport, FullServerRefusesWithText)
{
    UdpOptions options;
    options.most_peers = 6;
    End server(options);
    server.udp.listen(0);
    std::vector<Owned<End>> clients;
    std::vector<End*> all{&server};
    for (int i = 0; i < 8; ++i) {
        clients.push_back(make<End>());
        clients.back()->udp.connect("::1", server.udp.port());
        all.push_back(clients.back().get());
    }
    std::size_t read = 0;
    int inside = 0;
    run(
        all,
        [&] {
            for (; read < server.events.size(); ++read)
                if (server.events[read].kind == Event::CONNECTED && ++inside > 4)
                    server.udp.close(server.events[read].peer, "Server ist voll.");
            return false;
        },
        0.5);
    int refused = 0, playing = 0;
    for (Owned<End>& client : clients) {
        refused += client->end() == "Server ist voll.";
        playing += client->find(Event::CONNECTED) && client->end() == "runs";
    }
    EXPECT_EQ(playing, 4);
    EXPECT_GE(refused, 2);
}
