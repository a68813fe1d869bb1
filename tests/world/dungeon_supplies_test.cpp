#include "base/text.h"
#include "files/file.h"
#include "game/play/realm/account_edits.h"
#include "game/play/realm/account_login.h"
#include "real_programs.h"

#include <gtest/gtest.h>

constexpr const char* PACE = "--pace=5"; // of both clocks: most of this road is waiting

// A game master's client walks through the dungeon's supplies by itself: whom it meets, what it may take in one life,
// what comes into the bag, and what the things do in its hand.
TEST(DungeonSupplies, AreHandedOutOnceInALife)
{
    const std::string folder = testing::TempDir() + "supplies-" + std::to_string(own_process_id());
    {
        AccountStore store({folder});
        const std::string id = AccountLogin::create(store, {"Pruefer", "geheim-42"}).account.text("id");
        ASSERT_EQ((AccountEdits{store, {}, {}}.set_gm(id, "gm")), "");
    }
    const std::string port = std::to_string(free_port());
    RealProgram server({"--server", "--realm", "--map=Dungeon", "--port=" + port, "--data-dir=" + folder,
        "--log-dir=" + folder + "/logs", PACE});
    ASSERT_TRUE(server.wait_for("Server laeuft auf Port", 60));
    RealProgram client({"--developer", "--join=127.0.0.1", "--port=" + port, "--map=Dungeon", "--user=Pruefer",
        "--password=geheim-42", "--char=Pruefer", "--dungeon-supply-test", PACE});
    EXPECT_TRUE(client.wait_for("SUPPLYTEST fertig", 150));
    EXPECT_EQ(client.wait_for_end(20), 0);

    const std::string told = client.output();
    for (const char* line : {
             "dg_waffe_shock (erwartet: ja) -> Tasche: shock_m4_schwarz x1 |",
             "dg_waffe_pistole (erwartet: ja) -> Tasche: pistole x1 |", // and the others went back
             "dg_verbrauch_rauch (erwartet: gesperrt) -> Tasche: pistole x1, granate x3 |",
             "dg_zub_verband (erwartet: gesperrt) -> Tasche: pistole x1, granate x3, lampe x1, knicklicht x1, laser x1 "
             "|",
             "nach neuem Leben, Tasche: (leer)",
             "danach gewehr + cluster geholt, Tasche: waffe x1, mine x2",
             "zu frueh losgelassen: Ladung 0.0",
             "5,5 s geladen: Ladung 2.5",
             "geworfen: Knicklichter am Boden: 1, Leuchtdauer in der Hand 0",
         })
        EXPECT_NE(told.find(line), std::string::npos) << line;
    delete_folder(folder);
}
