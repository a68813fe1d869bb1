#include "game/app/frontend/chars_pages.h"

#include "base/text.h"
#include "files/file.h"
#include "game/app/frontend/faction_items.h"
#include "game/app/frontend/main_menu.h"
#include "game/core/developer_mode.h"
#include "game/core/net_config.h"
#include "game/core/teams.h"
#include "game/looks/figures/char_look.h"
#include "game/looks/figures/uniforms.h"
#include "game/play/realm/account_rules.h"
#include "gui/gui.h"

#include <algorithm>

namespace {

constexpr double CHAR_ROWS_VISIBLE = 5.5, ROW_GAP = 6;

const char* sex_name(const std::string& sex) { return sex == CharLook::SEX_MALE ? "Mann" : "Frau"; }

std::string figure_text(const Record& character)
{
    if (const std::string sex = character.text("sex"); !sex.empty())
        return sex_name(sex); // who has one wears clothes of its own
    const std::string figure = character.text("figure", NetConfig::FIGURE_SOLDIER);
    if (figure == NetConfig::FIGURE_VOXEL)
        return "Voxel";
    if (figure != NetConfig::FIGURE_SOLDIER)
        return base_name(figure);
    return std::string("Soldat, ") + Uniforms::uniform_name(character.whole("uniform"));
}

} // namespace

// A character's row: one press chooses it, two play it.
class CharsPage::Entry : public Button {
public:
    using Button::Button;
    bool is_twice = false;

    bool press(const Press& press) override
    {
        is_twice = press.twice && press.button == MouseButton::LEFT;
        return Button::press(press);
    }

protected:
    double measure_height(double) override { return 0; } // the list says how high it is
};

CharsPage::CharsPage(MainMenu& menu) : MenuPage(menu)
{
    const double font = menu.is_touch() ? 18 : 16;
    add(_account).font(font).color(theme().dim);
    add(_list, ROW_GAP);
    Row& play = add<Row>(8).equal();
    play.add(_play_button, "Spielen").look(Theme::PRIMARY).font(1.3 * font).height(3 * font).on_press([this] {
        _play();
    });
    play.add(_battleground_button, "Battleground")
        .font(1.3 * font)
        .on_press([this] { _play_battleground(); })
        .tooltip("Runden gegen die anderen Fraktionen. Du nimmst eine Kopie deiner Tasche mit, dazu Gewehr und Lampe.\n"
                 "Keine XP; deine Tasche bleibt danach unverändert.");
    Flow& others = add<Flow>(8);
    others.font(0.94 * font);
    others.add(_new_button, "Neuer Charakter").on_press([this] { leave_to("create"); });
    others.add(_edit_button, "Ändern")
        .on_press([this] { _edit(); })
        .tooltip("Fraktion und Uniform des gewählten Charakters ändern");
    others.add(_delete_button, "Löschen").on_press([this] { _ask_delete(); });
    others.add<Button>("Passwort ändern")
        .on_press([&menu] { menu.show_password_change(false); })
        .tooltip("Eigenes Passwort ändern (alle gespeicherten Anmeldungen werden abgemeldet)");
    if (developer_mode(menu))
        others.add<Button>("Realm wechseln")
            .on_press(menu.realm_switch_requested)
            .tooltip("Zurück zur Realm-Wahl, angemeldet bleibst du");
    others.add<Button>("Abmelden").on_press(menu.logout_requested);
    _render();
}

void CharsPage::account(const std::string& name)
{
    _account->text(
        format("Angemeldet als %s  ·  Realm %s", name, NetConfig::realms()[std::size_t(menu.realm_index())].name));
}

void CharsPage::update(const Array& characters)
{
    const std::vector<Record> before = std::move(_characters);
    _characters = characters.records();
    const auto has = [](const std::vector<Record>& list, const std::string& id) {
        return std::any_of(list.begin(), list.end(), [&](const Record& c) { return c.text("id") == id; });
    };
    if (!before.empty())
        for (const Record& character : _characters)
            if (!has(before, character.text("id")))
                _selected = character.text("id");
    if (_characters.size() == 1 || !has(_characters, _selected))
        _selected = _characters.empty() ? "" : _characters[0].text("id");
    _render();
}

const Record* CharsPage::_selected_char() const
{
    for (const Record& character : _characters)
        if (character.text("id") == _selected)
            return &character;
    return nullptr;
}

void CharsPage::_render()
{
    const double high = menu.is_touch() ? 52 : 44;
    Look chosen = theme()[Theme::BUTTON];
    chosen.pressed = theme()[Theme::PRIMARY].normal;
    chosen.pressed.fill = chosen.pressed.fill.darkened(0.35);
    _list->remove_children();
    if (_characters.empty())
        _list->add<Label>("Noch kein Charakter. Lege einen an!").centre().height(high);
    for (const Record& character : _characters) {
        const std::string id = character.text("id");
        const int faction = character.whole("faction");
        Entry& entry = _list->add<Entry>(format("%s     Level %d     %s     %s", character.text("name"),
            character.whole("level", 1), Teams::team_name(faction), figure_text(character)));
        entry.icon(faction_icon(faction), 16).across(Align::START).down(id == _selected).height(high);
        entry.font(menu.is_touch() ? 22 : 19);
        if (id == _selected) {
            entry.look(chosen);
            entry.call_after(0.05, [this, &entry] { _list->show(entry); }); // a new one is the last
        }
        entry.on_press([this, id, &entry] {
            const bool plays = entry.is_twice;
            _select(id);
            if (plays)
                _play();
        });
    }
    const double rows = std::min(double(std::max<std::size_t>(_characters.size(), 1)), CHAR_ROWS_VISIBLE);
    _list->height((high + ROW_GAP) * rows - ROW_GAP);
    apply_rules();
}

void CharsPage::_select(const std::string& id)
{
    _selected = id;
    _render(); // removes the row that was pressed
    start_at(*_play_button);
}

void CharsPage::apply_rules()
{
    const bool chosen = _selected_char();
    for (Button* button : {_play_button, _battleground_button, _edit_button, _delete_button})
        button->enabled(chosen);
    _battleground_button->visible(NetConfig::realms()[std::size_t(menu.realm_index())].battleground_port > 0);
    _new_button->enabled(_characters.size() < AccountRules::MAX_CHARS);
}

void CharsPage::_play()
{
    if (!_selected_char())
        return;
    menu.set_busy(true);
    menu.set_status("Betrete die Welt ...");
    menu.char_play_requested(_selected);
}

void CharsPage::_play_battleground()
{
    menu.set_busy(true);
    menu.set_status("Wechsle zum Battleground ...");
    menu.battleground_requested(_selected);
}

void CharsPage::_ask_delete()
{
    const Record* character = _selected_char();
    if (!character)
        return;
    add<Dialog>("Charakter löschen",
        format("%s wirklich löschen? Level, Tasche und Quests sind dann weg.", character->text("name")))
        .risk("Löschen",
            [this, id = _selected] {
                menu.set_busy(true);
                menu.char_delete_requested(id);
            })
        .cancel("Abbrechen")
        .theme(theme());
}

// Ändern

void CharsPage::_edit()
{
    const Record* character = _selected_char();
    if (!character)
        return;
    const std::string sex = character->text("sex");
    Dialog& dialog = add<Dialog>(format("Fraktion und Figur: %s", character->text("name")), "");
    dialog.theme(theme());
    Form& form = dialog.body().add<Form>();
    DropDown& faction = form.row("Fraktion").add<DropDown>().grow().items(faction_items());
    faction.select(character->whole("faction"));
    Row& uniform_row = form.row("Uniform");
    DropDown& uniform = uniform_row.add<DropDown>(uniform_names()).grow().select(character->whole("uniform"));
    Row& figure_row = form.row("Figur");
    DropDown& figure
        = figure_row.add<DropDown>(std::vector<std::string>{"Soldat (bisherige Figur)", "Mann", "Frau"}).grow();
    uniform_row.visible(sex.empty());
    figure_row.visible(sex.empty());
    form.add<Label>(sex.empty()
                ? "Du kannst EINMAL auf Mann oder Frau umstellen. Danach ist das Geschlecht fest."
                : format("Figur: %s. Das Geschlecht ist fest. Kleidung änderst du im Charfenster (C).", sex_name(sex)))
        .wrap()
        .color(theme().heading);
    form.note("Ist die neue Fraktion gerade voll, ist der Wechsel nicht möglich. Level, Tasche und Quests bleiben.");
    dialog.choice("Speichern", [this, &faction, &uniform, &figure] {
        _confirm_edit(faction.selected(), uniform.selected(), figure.selected());
    });
    dialog.cancel("Abbrechen");
}

void CharsPage::_confirm_edit(int faction, int uniform, int figure)
{
    if (figure == 0)
        return _send_update(faction, uniform, "");
    const char* sex = figure == 1 ? CharLook::SEX_MALE : CharLook::SEX_FEMALE;
    Dialog& dialog = add<Dialog>("Geschlecht festlegen", "");
    dialog.body()
        .add<Label>(
            format("Du wählst die Figur \"%s\". Das Geschlecht ist danach FEST und kann nicht mehr geändert werden.\n\n"
                   "Der Soldat und seine Uniformen entfallen, du kleidest den Charakter dann im Charfenster (C) selbst "
                   "an. Level, Tasche, Quests und Andenken bleiben.\n\nWirklich wechseln?",
                sex_name(sex)))
        .wrap()
        .width(520);
    dialog.risk("Ja, endgültig wechseln", [this, faction, uniform, sex] { _send_update(faction, uniform, sex); })
        .cancel("Abbrechen")
        .theme(theme());
}

void CharsPage::_send_update(int faction, int uniform, const std::string& sex)
{
    if (!_selected_char())
        return;
    menu.set_busy(true);
    menu.set_status("Speichere ...");
    menu.char_update_requested(_selected, faction, uniform, sex);
}

// Neuer Charakter

CreatePage::CreatePage(MainMenu& menu) : MenuPage(menu)
{
    title("Neuer Charakter");
    _name = &text_row("Name", "3-16 Zeichen: a-z, A-Z, 0-9, Leerzeichen", AccountRules::NAME_MAX).on_enter([this] {
        _create();
    });
    row("Figur").add(_figure, std::vector<std::string>{"Mann", "Frau"}).grow();
    note("Das Geschlecht ist danach fest. Kleidung und Farben änderst du später im Charfenster (C).");
    row("Fraktion").add(_faction).grow().items(faction_items());
    note(
        "Die Fraktion kannst du später in der Charakterauswahl ändern (\"Ändern\"). Ein Wechsel der Fraktion geht nur, "
        "wenn sie nicht voll ist.");
    Row& row = buttons();
    row.add<Button>("Erstellen").look(Theme::PRIMARY).on_press([this] { _create(); });
    row.add<Button>("Zurück").on_press([this] {
        this->menu.set_status("");
        if (this->menu.has_characters())
            this->menu.show_page("chars");
        else
            this->menu.logout_requested();
    });
}

void CreatePage::shown()
{
    _name->text("");
    start_at(*_name);
}

void CreatePage::_create()
{
    if (menu.is_busy())
        return;
    if (const std::string problem = AccountRules::check_char_name(_name->text()); !problem.empty())
        return menu.set_status(problem);
    menu.set_status("");
    menu.set_busy(true);
    menu.char_create_requested({.name = _name->text(),
        .figure = NetConfig::FIGURE_SOLDIER,
        .faction = _faction->selected(),
        .sex = _figure->selected() == 0 ? CharLook::SEX_MALE : CharLook::SEX_FEMALE});
}
