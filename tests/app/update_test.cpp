#include "base/calendar.h"
#include "files/file.h"
#include "files/ini.h"
#include "game/app/frontend/splash.h"
#include "game/app/frontend/update_check.h"
#include "http_double.h"
#include "own_home.h"
#include "scene/tree.h"
#include "system/crypto.h"

#include <gtest/gtest.h>

namespace {

std::string pack_of(const std::string& name, const std::string& data)
{
    return "WPACK 1\n" + std::to_string(data.size()) + " " + name + "\n" + data;
}

// A download server, and somebody who presses the buttons.
struct UpdateStage : OwnHome {
    std::string pack = pack_of("data/neu.txt", "neuer Inhalt"), sha, version = "2.0", min_binary, binaries = "{}";
    std::size_t size = 0;
    int status = 200;
    std::vector<std::string> asked; // of the server
    HttpDouble server{[this](const HttpDouble::Question& q) -> HttpDouble::Reply {
        asked.push_back(q.first_line);
        if (q.first_line.find("manifest.json") == std::string::npos)
            return {status, pack};
        return {200,
            R"({"version":")" + version + R"(","min_binary":")" + min_binary + R"(","binaries":)" + binaries
                + R"(,"packs":{"desktop":{"file":"packs/w.pck","sha256":")" + sha + R"(","size":)"
                + std::to_string(size) + "}}}"};
    }};
    UpdateSetup setup{.urls = {"http://127.0.0.1:9/", server.url()},
        .builtin_version = "1.0",
        .current_version = "1.0",
        .platform = "linux",
        .retry_delay = 0.01};
    std::string told; // texts without their numbers of megabytes

    UpdateStage()
    {
        sha = sha256(pack);
        size = pack.size();
    }
    // Presses these buttons, one after the other; answers how it ended.
    std::string run(std::vector<int> presses)
    {
        Tree tree;
        UpdateCheck& check = tree.root().add<UpdateCheck>(setup);
        std::string end;
        told.clear();
        check.status.connect(check, [&](const std::string& text) { told += text + "|"; });
        check.asked.connect(check, [&](const std::string& text, const UpdateCheck::Choices&) {
            if (text.empty())
                return;
            told += "? " + text + "|";
            const int press = presses.empty() ? 1 : presses.front();
            if (!presses.empty())
                presses.erase(presses.begin());
            check.call_at_frame_end([&check, press] { check.answer(press); });
        });
        check.game_may_start.connect(check, [&] { end = "starts"; });
        check.restart_wanted.connect(check, [&](const std::string& path) { end = "restarts with " + file_name(path); });
        check.quit_wanted.connect(check, [&] { end = "ends"; });
        check.start_update();
        for (int i = 0; i < 3000 && end.empty(); ++i) {
            tree.advance(Tree::STEP);
            usleep(1000);
        }
        return end;
    }
};

TEST(UpdateCheck, InstallsAGoodPack)
{
    UpdateStage stage;
    EXPECT_EQ(stage.run({0}), "restarts with w.pck") << stage.told;
    const std::string path = UpdateCheck::update_folder() + "/w.pck";
    EXPECT_EQ(read_file(UpdateCheck::unpacked(path) + "/data/neu.txt"), "neuer Inhalt");

    write_file(UpdateCheck::update_folder() + "/old.pck", "x");
    EXPECT_EQ(stage.run({}), "restarts with w.pck") << "at the next start without asking";
    EXPECT_FALSE(file_exists(UpdateCheck::update_folder() + "/old.pck"));
    stage.setup.runs_pack = true;
    stage.setup.current_version = "2.0";
    EXPECT_EQ(stage.run({}), "starts");
}

TEST(UpdateCheck, ADamagedPackIsNeverInstalled)
{
    UpdateStage stage;
    const struct {
        const char* what;
        std::string sha;
        std::size_t size;
        int status;
        const char* reason;
    } CASES[] = {
        {"wrong digest", std::string(64, '0'), stage.size, 200, "Die Datei ist beschädigt angekommen."},
        {"wrong length", stage.sha, stage.size + 1, 200, "Die Datei ist beschädigt angekommen."},
        {"missing on the server", stage.sha, stage.size, 404, "Download abgebrochen (Fehler 0, HTTP 404)."},
    };
    for (const auto& c : CASES) {
        stage.sha = c.sha;
        stage.size = c.size;
        stage.status = c.status;
        stage.asked.clear();
        EXPECT_EQ(stage.run({0, 1}), "ends") << c.what;
        EXPECT_NE(stage.told.find(std::string(c.reason) + " Neuer Versuch in 0 s (3/3) ..."), std::string::npos)
            << c.what << ": " << stage.told;
        EXPECT_EQ(stage.asked.size(), 5u) << "the manifest, one try and three more";
        EXPECT_TRUE(files_in(UpdateCheck::update_folder(), ".pck").empty()) << c.what;
    }
}

TEST(UpdateCheck, OtherwiseTheGameStartsOrSaysWhatToDo)
{
    UpdateStage stage;
    const auto ends = [&](auto change, std::vector<int> presses = {}) {
        UpdateStage fresh;
        change(fresh);
        std::string end = fresh.run(presses);
        stage.told = fresh.told;
        return end;
    };
    EXPECT_EQ(ends([](UpdateStage& s) { s.version = "1.0.0"; }), "starts") << "the same version";
    EXPECT_EQ(ends([](UpdateStage& s) { s.version = "0.9.9"; }), "starts") << "an older one";
    EXPECT_EQ(ends([](UpdateStage& s) { s.setup.urls = {"http://127.0.0.1:9/"}; }), "starts") << "no network";
    EXPECT_EQ(ends([](UpdateStage& s) { s.setup.from_loader = true; }), "starts");
    EXPECT_EQ(ends([](UpdateStage& s) { s.min_binary = "1.1"; }, {0}), "ends");
    EXPECT_NE(stage.told.find("brauchst du eine neue Installation"), std::string::npos);
    EXPECT_EQ(ends([](UpdateStage& s) { s.setup.is_split_install = true; }), "ends");
    EXPECT_TRUE(stage.told.ends_with("über den Launcher, er aktualisiert es selbst.|"))
        << "and no address that is none";
    EXPECT_EQ(ends([](UpdateStage& s) { s.size = std::size_t(1) << 60; }, {0, 1}), "ends");
    EXPECT_NE(stage.told.find("zu wenig Platz"), std::string::npos) << stage.told;
}

TEST(UpdateCheck, ADamagedInstallationStartsWithoutIt)
{
    UpdateStage stage;
    stage.setup.urls = {"http://127.0.0.1:9/"};
    make_folder(UpdateCheck::update_folder());
    for (const std::string& bad :
        {std::string("WPACK 1\n99 a.txt\nkurz"), pack_of("../oben.txt", "x"), std::string()}) {
        write_file(UpdateCheck::update_folder() + "/w.pck", bad);
        write_ini(
            UpdateCheck::update_folder() + "/installed.cfg", {{"pack", Record{{"version", "2.0"}, {"file", "w.pck"}}}});
        EXPECT_EQ(stage.run({}), "starts");
        EXPECT_FALSE(file_exists(UpdateCheck::update_folder() + "/oben.txt"));
    }
}

TEST(Splash, PicturesOfTheSeason)
{
    const struct {
        Date date;
        const char* picture;
    } CASES[] = {
        {{2023, 11, 30}, "splash.png"},
        {{2023, 12, 1}, "splash_weihnacht.webp"},
        {{2023, 12, 28}, "splash_weihnacht.webp"},
        {{2023, 12, 29}, "splash.png"},
        {{2022, 11, 26}, "splash.png"},
        {{2022, 11, 27}, "splash_weihnacht.webp"},
        {{2025, 4, 12}, "splash.png"},
        {{2025, 4, 13}, "splash_ostern.webp"},
        {{2025, 4, 21}, "splash_ostern.webp"},
        {{2025, 4, 22}, "splash.png"},
        {{2024, 3, 24}, "splash_ostern.webp"},
        {{2024, 4, 2}, "splash.png"},
    };
    for (const auto& c : CASES)
        EXPECT_EQ(Splash::splash_for_date(c.date), std::string("textures/") + c.picture)
            << c.date.year << "-" << c.date.month << "-" << c.date.day;
}

} // namespace
