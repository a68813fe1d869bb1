#include "game/screen/windows/gm_menu.h"

#include "base/text.h"
#include "game/core/environment/day_cycle.h"
#include "game/core/game_world.h"
#include "game/core/input/touch_settings.h"
#include "game/core/map_geo.h"
#include "game/people/npc/quest_manager.h"
#include "game/play/items/item_texts.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_health.h"
#include "game/play/player/player_movement.h"
#include "game/play/realm/gm_commands.h"
#include "game/play/realm/gm_mode.h"
#include "game/play/session/map_travel.h"
#include "game/screen/windows/gm_ghosts.h"
#include "game/screen/windows/gm_travel.h"
#include "gui/gui.h"
#include "input/keys.h"
#include "scene/tree.h"

#include <algorithm>

namespace {

constexpr Color TITLE{1.0, 0.84, 0.1};
constexpr int SPEEDS[] = {1, 5, 25, 100};
constexpr int HIGHEST_LEVEL = 60;

struct Deed {
    const char *label, *command;
    int value = 0; // the only argument, if there is one
};
constexpr Deed DEEDS[] = {
    {"Hausverbot aufheben", "clear_bans"},
    {"Feuerwerk-Sperre aufheben", "firework_reset"},
    {"Anti-Drohnen-Pause aufheben", "antidrone_reset"},
    {"Zorize-Pause aufheben", "zorize_reset"},
    {"Tarnumhang-Pause aufheben", "cloak_reset"},
    {"Neues Leben (Dungeon-Ausgabe)", "neues_leben"},
    {"Test-Gegner (Dungeon, 10 HP)", "test_gegner", 10},
    {"Test-Treffer auf Gegner", "test_gegner_treffer"},
    {"CTF-Punkte zurücksetzen", "ctf_reset"},
};

struct OtherWorld {
    const char *label, *map, *missing;
};
constexpr OtherWorld WORLDS[] = {
    {"Zeitreise 1862 betreten (Test)", "Zeitreise", "Kein Zeitreise-Server bekannt (Simulation wählen)."},
    {"Operation Zaruvirudive betreten (Test)", "Dungeon", "Kein Dungeon-Server bekannt (Simulation waehlen)."},
    {"Operation Zedivavezid betreten (Test)", "Operation_Zedivavezid",
        "Kein Zedivavezid-Server bekannt (Simulation waehlen)."},
};

Theme theme_for(double scale)
{
    Theme theme = Theme::standard();
    theme.text.size = 17 * scale;
    theme.text.color = {0.93, 0.9, 0.82};
    theme.dim = {0.7, 0.68, 0.62};
    theme.row_height *= scale;
    theme.check_size *= scale;
    theme[Theme::WINDOW].padding = 18 * scale;
    return theme;
}

// Letters grow with those of the menu, which are larger for fingers.
double font_size(const Control& in, double size) { return in.theme().text.size * size / 17; }

void add_note(Control& to, const std::string& text, double size = 15)
{
    to.add<Label>(text).wrap().font(font_size(to, size)).color(to.theme().dim);
}

} // namespace

GmMenu::GmMenu(PlayerCharacter& player, GmCommands& gm) : Layer(16, "GmMenu"), _player(player), _gm(gm) {}

void GmMenu::ready()
{
    const double scale = tree().keep<TouchSettings>().active() ? 1.3 : 1;
    const bool is_gm = _player.admin_level >= GmMode::GM;
    theme(theme_for(scale));
    Panel& panel = add<Panel>().pin(At::CENTRE).shrink_to_fit({0.98, 0.98});
    _list = &panel.add<Scroll>(8).size(560 * scale, 560 * scale);
    _list->add<Label>(format("%s-Menü (F10 zum Schließen)", is_gm ? "GM" : "Tester"))
        .font(font_size(*_list, 26))
        .bold()
        .color(TITLE);
    add_note(*_list, "Alle Aktionen stehen im Server-Log.");
    _add_sky();
    _add_movement();
    _add_travel();
    _add_worlds();
    _add_quests();
    if (is_gm) {
        _add_items();
        _add_level();
        _section("Geister (Computerspieler)").add<GmGhosts>(_player.team, _gm);
    }
    _list->add<Button>("Schließen").on_press(closed);
}

bool GmMenu::key(const Key& key)
{
    if (key.code != Keys::F10 && key.code != Keys::ESCAPE && key.code != Keys::BACK)
        return false;
    closed();
    return true;
}

Column& GmMenu::_section(const char* title)
{
    _list->add<Rule>();
    _list->add<Label>(title).font(font_size(*_list, 20)).bold().color(TITLE);
    return _list->add<Column>(8);
}

void GmMenu::_add_sky()
{
    Label& sky = _section("Himmel (nur Anzeige)").add<Label>().wrap();
    const auto show = [this, &sky] {
        if (const DayCycle* day = world_of(_player).part<DayCycle>())
            sky.text(day->sky_info());
    };
    show();
    call_every(1, show);
}

void GmMenu::_add_movement()
{
    Column& section = _section("Bewegung");
    PlayerMovement& movement = _player.movement;
    Row& row = section.add<Row>(10);
    row.add<Label>("Tempo");
    std::vector<std::string> speeds;
    for (int speed : SPEEDS)
        speeds.push_back(format("%dx", speed));
    const auto current = std::ranges::find(SPEEDS, static_cast<int>(movement.admin_speed));
    row.add<DropDown>(speeds)
        .select(current == std::end(SPEEDS) ? 0 : static_cast<int>(current - SPEEDS))
        .on_change([&movement](int index) { movement.admin_speed = SPEEDS[index]; });
    section.add<CheckBox>("Unendliche Ausdauer", movement.has_endless_stamina).on_change([&movement](bool on) {
        movement.has_endless_stamina = on;
    });
    CheckBox& god = section.add<CheckBox>("Unverwundbar", _player.health.is_invulnerable);
    god.on_change([this](bool on) { _gm.ask("god", {on}); });
    _gm.informed.connect(god, [this, &god] { god.checked(_player.health.is_invulnerable); }); // it may have refused
}

void GmMenu::_add_travel()
{
    Column& section = _section("Teleport");
    section.add<GmTravel>(_player, _gm);
    Row& row = section.add<Row>(10);
    const GeoPlace home = MapGeo::to_gps({});
    TextField& field
        = row.add<TextField>().placeholder(format("x z   oder   gps %.5f %.5f", home.latitude, home.longitude));
    const auto go = [this, &field] {
        if (const std::optional<Vector2> place = GmTravel::read_place(field.text()))
            _gm.ask("teleport", {place->x, place->y});
    };
    field.on_enter(go).grow();
    row.add<Button>("Hin").on_press(go);
    const GeoPlace here = MapGeo::to_gps({_player.position.x, _player.position.z});
    add_note(section,
        format("Du: x %.0f, z %.0f  |  GPS %.6f, %.6f", _player.position.x, _player.position.z, here.latitude,
            here.longitude));
}

void GmMenu::_add_worlds()
{
    Column& section = _section("Welt");
    for (const OtherWorld& other : WORLDS)
        section.add<Button>(other.label).on_press([this, &other] {
            if (map_port(_player, other.map) > 0)
                change_map(_player, other.map);
            else
                add_note(*_list, other.missing);
        });
    section.add<Button>("Zaruvirudive-Portal oeffnen/schliessen (Test, lokal)").on_press([this] {
        if (const auto& press = tree().keep<GmPortalSwitch>().press)
            press();
    });
}

void GmMenu::_add_quests()
{
    Column& section = _section("Quests");
    const QuestManager& manager = *world_of(_player).part<QuestManager>();
    std::vector<std::string> ids, names;
    for (const QuestNpc& npc : _player.all(QUEST_NPCS))
        for (const QuestDefinition* quest : manager.quests_at(npc))
            if (quest->allows(_player.team) && std::ranges::find(ids, quest->id) == ids.end()) {
                ids.push_back(quest->id);
                names.push_back(format("%s (%s)", quest->title, quest->id));
            }
    DropDown& quests = section.add<DropDown>(names).cut();
    Flow& buttons = section.add<Flow>(8);
    const auto for_quest = [&](const char* label, const char* command) {
        buttons.add<Button>(label).on_press([this, ids, &quests, command] {
            if (!ids.empty())
                _gm.ask(command, {ids[std::max(quests.selected(), 0)]});
        });
    };
    for_quest("Schritt überspringen", "skip_step");
    for (const Deed& deed : DEEDS)
        buttons.add<Button>(deed.label).on_press([this, &deed] {
            _gm.ask(deed.command, deed.value ? Array{deed.value} : Array{});
        });
    if (_player.admin_level < GmMode::GM)
        return;
    for_quest("Abschließen", "quest_done");
    for_quest("Zurücksetzen", "quest_reset");
    add_note(section, "Abschließen gibt keine Belohnung, schaltet aber Folgequests frei.", 14);
}

void GmMenu::_add_items()
{
    Column& section = _section("Items und Level");
    const ItemCatalog& catalog = ItemCatalog::of(_player);
    std::vector<std::string> categories = ItemTexts::main_categories(catalog);
    categories.insert(categories.begin(), "Alle Kategorien");
    Row& shelves = section.add<Row>(10);
    DropDown& main = shelves.add<DropDown>(categories);
    main.grow();
    DropDown& sub = shelves.add<DropDown>();
    sub.grow();
    TextField& search = section.add<TextField>().placeholder("Suchen (Name oder ID)").clearable();
    Row& row = section.add<Row>(10);
    DropDown& item = row.add<DropDown>().cut();
    item.grow();
    NumberField& count = row.add<NumberField>(1, 99, 1);
    auto ids = share<std::vector<std::string>>();
    const auto show_items = [&main, &sub, &search, &item, &catalog, ids] {
        ItemTexts::Filter filter{.search = search.text()};
        if (main.selected() > 0)
            filter.main = main.says();
        if (sub.selected() > 0)
            filter.sub = sub.says();
        *ids = ItemTexts::items_in(catalog, filter);
        std::vector<DropDown::Item> names;
        for (const std::string& id : *ids)
            names.push_back({format("%s (%s)", catalog.item_name(id), id)});
        item.items(names).select(0);
    };
    const auto show_shelf = [&main, &sub, &catalog, show_items] {
        std::vector<DropDown::Item> names{{"Alle Unterkategorien"}};
        if (main.selected() > 0)
            for (const std::string& name : ItemTexts::sub_categories(catalog, main.says()))
                names.push_back({name});
        sub.items(names).select(0).enabled(names.size() > 1);
        show_items();
    };
    main.on_change([show_shelf](int) { show_shelf(); });
    sub.on_change([show_items](int) { show_items(); });
    search.on_change(show_items);
    row.add<Button>("Geben").on_press([this, &item, &count, ids] {
        if (item.selected() >= 0 && item.selected() < static_cast<int>(ids->size()))
            _gm.ask("give_item", {(*ids)[item.selected()], count.value()});
    });
    show_shelf();
}

void GmMenu::_add_level()
{
    _list->add<Button>("Prägung lösen (Ausrüstung und Tasche)").on_press([this] { _gm.ask("unbind_gear"); });
    Row& row = _list->add<Row>(10);
    row.add<Label>("Level setzen");
    NumberField& level = row.add<NumberField>(1, HIGHEST_LEVEL, _player.state.level);
    row.add<Button>("Setzen").on_press([this, &level] { _gm.ask("set_level", {level.value()}); });
    _list->add<Button>("Alle Enemies entfernen").on_press([this] { _gm.ask("clear_enemies"); });
}
