#include "files/file.h"
#include "game/play/items/item_catalog.h"
#include "game/play/items/item_texts.h"
#include "system/command_line.h"

#include <gtest/gtest.h>
#include <unistd.h>

// An operator's folder of items, over the packaged ones.
class Items : public testing::Test {
protected:
    std::string folder = testing::TempDir() + "items-test-" + std::to_string(getpid());
    ItemCatalog catalog;

    Items() { catalog.context = "openworld"; }
    ~Items() override { delete_folder(folder); }

    void file(const std::string& name, const std::string& text)
    {
        ASSERT_TRUE(write_file(folder + "/Wendelmoor/items/" + name, text));
    }
    void load()
    {
        CommandLine line;
        line.game = {"--content-dir=" + folder};
        std::string context = catalog.context;
        catalog.load(line);
        catalog.context = context;
    }
    ItemType with(const std::string& keys)
    {
        file("typen/x.cfg", "[item]\nart=\"ausruestung\"\n" + keys);
        load();
        return catalog.type("x");
    }
};

TEST_F(Items, FieldsAreBoundedAndClientsSeeTheSame)
{
    file("klassen.cfg", "[selten]\nname=\"Selten\"\nfarbe=\"#3fa7ff\"\n");
    file("boni.cfg", "[grenzen]\nschussrate=0\n");
    file("typen/kaputt.cfg", "[item]\nart=gewehr\n");
    file("typen/fremd.cfg", "[item]\nart=\"kanone\"\n");
    file("typen/Mine.cfg", "[item]\nart=\"mine\"\nschaden_radius=4\n");
    ItemType helmet = with("name=\"Helm\"\nmax_stapel=5000\nmax_besitz=-3\nklasse=\"selten\"\nplatz=\"brust\"\n"
                           "boni=\"schussrate:+30%, hp:+20, hp:5%, unsinn:3\"\n");
    EXPECT_EQ(helmet.max_stack, 999);
    EXPECT_EQ(helmet.max_owned, 0);
    EXPECT_FALSE(catalog.has_type("kaputt") || catalog.has_type("fremd"));
    EXPECT_EQ(catalog.first_of_art("mine").id, "Mine"); // capitals come first
    EXPECT_EQ(catalog.tuned("mine", &ItemType::damage_radius, 3), 4);
    EXPECT_EQ(catalog.tuned("mine", &ItemType::damage, 7), 7);

    ItemCatalog client;
    client.context = "openworld";
    client.take(catalog.to_record());
    EXPECT_EQ(client.size(), catalog.size());
    EXPECT_EQ(client.type("x").class_name, "Selten");
    EXPECT_EQ(client.to_record(), catalog.to_record());
    Record gear;
    for (const char* slot : {"brust", "brust_2", "brust_3"})
        gear.set(slot, Record{{"i", "x"}});
    for (const ItemCatalog* side : {&catalog, &client}) {
        EXPECT_EQ(side->gear_bonus(gear, BonusStat::FIRE_RATE), (GearBonus{90, 0})); // no cap here
        EXPECT_EQ(side->gear_bonus(gear, BonusStat::HEALTH), (GearBonus{15, 60}));
    }
    client.context = gear_context("Bunker", false);
    EXPECT_EQ(client.gear_bonus(gear, BonusStat::HEALTH), GearBonus());
}

TEST_F(Items, AServerNamesAllKindsWhenItDoesNotKnowOne)
{
    file("typen/fremd.cfg", "[item]\nart=\"kanone\"\n");
    testing::internal::CaptureStderr();
    load();
    EXPECT_NE(testing::internal::GetCapturedStderr().find(
                  "unbekannte art \"kanone\" (moeglich: gewehr, pistole, steinschleuder, zugang, freischaltung, "
                  "sanitaet, tarnung, ausruestung, shock_schwarz, shock_tan, slowergun, pushergun, granate, laser, "
                  "lampe, drohne, mine, rauch, stoergranate, verband, energieriegel, quest, socken, knicklicht, "
                  "heiligenschein, feuerwerk, antidrohne, zettel, hologramm, medipack), wird uebersprungen."),
        std::string::npos);
}

TEST_F(Items, RegenerationWaits)
{
    with("platz=\"hals\"\nboni=\"regeneration:2\"\nregeneration_pause=8\n");
    Record gear{{"hals", Record{{"i", "x"}}}};
    EXPECT_EQ(catalog.regeneration(gear, 7.9), 0);
    EXPECT_EQ(catalog.regeneration(gear, 8), 2);
}

TEST_F(Items, TextsForPeople)
{
    ItemType item = with("boni=\"schussrate:10%, hp:20, regeneration:1.5\"\nkategorie=\"Kleidung / Hosen\"\n");
    EXPECT_EQ(ItemTexts::bonus_lines(item),
        (std::vector<std::string>{"+10 % Schussrate", "+20 Leben", "+1,5 HP Regeneration pro Sekunde"}));
    EXPECT_EQ(ItemTexts::main_category(item) + "|" + ItemTexts::sub_category(item), "Kleidung|Hosen");

    ItemType drone = with("abklingzeit=3600\nhaltezeit=3\ntempo_kmh=100\n");
    drone.art = "antidrohne";
    EXPECT_EQ(ItemTexts::extra_lines(drone),
        (std::vector<std::string>{"Pause nach dem Benutzen: 1 Std", "Aufschaltzeit: 3 s", "Tempo: 100 km/h"}));
    const std::pair<double, const char*> DURATIONS[]
        = {{45, "45 s"}, {59.6, "60 s"}, {90, "1,5 Min"}, {600, "10 Min"}, {3599, "60 Min"}, {5400, "1,5 Std"}};
    for (const auto& [seconds, text] : DURATIONS)
        EXPECT_EQ(ItemTexts::duration(seconds), text);
}
