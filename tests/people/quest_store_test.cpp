#include "game/people/npc/quest_store.h"

#include "files/file.h"
#include "files/ini.h"

#include <gtest/gtest.h>

#include <filesystem>

TEST(QuestStore, KeepsEverybodysProgress)
{
    const std::string folder = testing::TempDir() + "/quest_store";
    delete_folder(folder);
    QuestStore one, other; // two servers with one data folder
    one.open(folder);
    other.open(folder);
    one.take("fp-dev:anna").set("q_lampen", "angenommen");
    one.changed("fp-dev:anna");
    other.take("fp-dev:ben").set("name", "Ben \"der Zweite\"\n[fp-dev:anna]");
    other.changed("fp-dev:ben");
    one.update(4.9);
    EXPECT_FALSE(file_exists(one.path()));
    one.update(0.2);
    other.leave("fp-dev:ben");
    EXPECT_EQ(other.take("fp-dev:anna").text("q_lampen"), "angenommen") << "neither erases what the other wrote";
    EXPECT_EQ(one.take("fp-dev:ben").text("name"), "Ben \"der Zweite\"\n[fp-dev:anna]");

    // The disk is full: nothing is forgotten, and it is tried again.
    Record anna = one.take("fp-dev:anna");
    anna.set("q_lampen", "fertig");
    one.changed("fp-dev:anna");
    std::filesystem::remove_all(folder);
    ASSERT_TRUE(write_file(folder, "no folder any more"));
    EXPECT_FALSE(one.save());
    one.leave("fp-dev:anna");
    std::filesystem::remove(folder);
    make_folder(folder);
    one.update(5.1);
    EXPECT_EQ(read_ini(one.path()).sections.record("fp-dev:anna").text("q_lampen"), "fertig");

    // A damaged file is set aside, not overwritten.
    write_file(one.path(), "[fp-dev:carl]\nq_lampen = ange");
    one.take("fp-dev:dora");
    EXPECT_EQ(files_in(folder, "").size(), 2u) << "the lock file and what is left of the damaged one";
    for (const std::string& name : files_in(folder))
        EXPECT_NE(name, QuestStore::FILE_NAME);
}
