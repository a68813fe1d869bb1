#include "files/file.h"
#include "net/udp_transport.h"
#include "real_programs.h"
#include "test_certificate.h"

#include <csignal>
#include <gtest/gtest.h>

// Other programs wait for these lines, so they are tested as they stand.
TEST(ServerStart, TellsItsRulesInOrder)
{
    std::string port = std::to_string(free_port());
    RealProgram server({"--server", "--port=1", "--port=" + port, "--battleground", "--realm", "--death-mode=revive",
        "--round-minutes=5", "--ff-penalty=-3", "--drop-items=on", "--net-stats=2.5", "--daylight=fixed",
        "--daylight-time=13:00", "--relam"});
    ASSERT_TRUE(server.wait_for("NETZ: Messung alle"));
    std::string output = server.output();
    std::size_t last = 0;
    for (const std::string& line : {std::string("Tageszeit: "), std::string("Server Version "),
             "Server laeuft auf Port " + port
                 + " | max 20 Spieler | Friendly Fire (eigenes Team) an, Abzug 0 je Treffer | Tod-Modus REVIVE | Runde "
                   "5 "
                   "min | Items beim Verlassen liegen lassen",
             std::string("BATTLEGROUND: Login wie im Realm, Runden, Tasche als Kopie, keine XP und keine Quests.")}) {
        std::size_t at = output.find(line);
        EXPECT_NE(at, std::string::npos) << line;
        EXPECT_GE(at, last) << line;
        last = at;
    }
    EXPECT_EQ(output.find("REALM: "), std::string::npos);
    EXPECT_TRUE(server.wait_for("Schalter ohne Wirkung auf diesem Server: --relam"));
    output = server.output();
    EXPECT_NE(output.find("ohne Wirkung auf diesem Server: --port=1\n"), std::string::npos) << "the last one counts";
    EXPECT_EQ(output.find("ohne Wirkung auf diesem Server: --round-minutes"), std::string::npos);
    kill(server.process.id(), SIGHUP); // its terminal was closed
    EXPECT_EQ(server.wait_for_end(), 0);
}

TEST(ServerStart, EndsWhenItCanNotServe)
{
    std::string port = std::to_string(free_port());
    RealProgram first({"--server", "--port=" + port});
    ASSERT_TRUE(first.wait_for("Server laeuft auf Port"));
    const std::string taken = "Server konnte nicht starten. Ist Port ";
    make_folder(testing::TempDir() + "andere");
    TestCertificate files(testing::TempDir()), others(testing::TempDir() + "andere");
    const struct {
        std::vector<std::string> switches;
        std::string message;
        int code;
    } CASES[] = {
        {{"--port=" + port}, taken + port, 1},
        {{"--port=viele"}, taken + "0", 1},
        {{"--port=70000"}, taken + "70000", 1},
        {{"--dtls-key=" + files.key_file}, "DTLS: Zertifikat  nicht lesbar.", 1},
        {{"--dtls-cert=" + files.certificate_file}, "DTLS: Schluessel  nicht lesbar.", 1},
        {{"--dtls-cert=" + files.certificate_file, "--dtls-key=" + others.key_file}, "DTLS: Einrichten fehlgeschlagen.",
            1},
        {{"--parent-pid=0"}, "Das Spiel (Prozess 0) laeuft nicht mehr: Server beendet sich.", 0},
    };
    for (const auto& c : CASES) {
        // The last port that is named counts. A town takes its time, the bunker stands at once.
        std::vector<std::string> switches = {"--server", "--map=Bunker", "--port=" + std::to_string(free_port())};
        switches.insert(switches.end(), c.switches.begin(), c.switches.end());
        RealProgram second(switches);
        EXPECT_EQ(second.wait_for_end(), c.code) << c.message;
        EXPECT_NE(second.output().find(c.message), std::string::npos) << c.message;
    }
}

TEST(ServerStart, ClientWithoutServerEndsWithItsMessage)
{
    RealProgram client({"--join=127.0.0.1", "--port=" + std::to_string(free_port()), "--user=Anna#1234"});
    EXPECT_EQ(client.wait_for_end(), 1);
    EXPECT_NE(client.output().find("Server 127.0.0.1 antwortet nicht."), std::string::npos);
}

TEST(ServerStart, WhoFindsItFullReadsSo)
{
    UdpTransport full(UdpOptions{.most_peers = 0});
    ASSERT_EQ(full.listen(0), UdpTransport::NONE);
    RealProgram client({"--join=127.0.0.1", "--port=" + std::to_string(full.port()), "--user=Anna#1234"});
    int code = -1;
    for (int i = 0; i < 1000 && code < 0; ++i) {
        for (Transport::Event event{}; full.next(event);) {}
        full.flush();
        code = client.wait_for_end(0.02);
    }
    EXPECT_EQ(code, 1);
    EXPECT_NE(client.output().find("Server 127.0.0.1 ist gerade voll."), std::string::npos) << client.output();
}
