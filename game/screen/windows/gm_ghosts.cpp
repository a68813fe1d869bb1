#include "game/screen/windows/gm_ghosts.h"

#include "base/text.h"
#include "game/core/teams.h"
#include "game/people/bots/ghost_manager.h"
#include "game/play/realm/gm_commands.h"
#include "gui/gui.h"
#include "gui/screen.h"

void GmGhosts::ready()
{
    add<Label>(
        "Geister kämpfen im gewählten Team gegen andere Teams, Geister und Enemies und schießen nie auf das eigene "
        "Team. Sie bleiben aktiv, wenn du dich ausloggst (nach einem Serverneustart sind sie weg).")
        .wrap()
        .font(theme().text.size * 14 / 17)
        .color(theme().dim);
    Row& who = add<Row>(10);
    who.add<Label>("Team");
    DropDown& team = who.add<DropDown>(std::vector<std::string>(std::begin(Teams::NAMES), std::end(Teams::NAMES)));
    team.select((_own_team + 1) % 4).grow();
    who.add<Label>("Anzahl");
    NumberField& amount = who.add<NumberField>(1, GhostManager::MAX_GHOSTS, 1);
    Row& against = add<Row>(10);
    against.add<Label>("Greift an:");
    DropDown& mode = against.add<DropDown>(std::vector<std::string>{"Nur mich (GM)", "Alle echten Spieler"});
    mode.grow();
    Row& how_well = add<Row>(10);
    how_well.add<Label>("Treffsicherheit");
    Slider& accuracy = how_well.add<Slider>(10, 100, 5).value(40).width(180);
    Label& percent = how_well.add<Label>("40 %").width(60);
    accuracy.on_change([&percent](double value) { percent.text(format("%.0f %%", value)); });
    add<Button>("Geister erzeugen").on_press([this, &team, &amount, &mode, &accuracy] {
        _gm.ask("ghost_spawn", {team.selected(), amount.value(), mode.selected(), accuracy.value() / 100});
    });
    add(_hats, "Weihnachtsmützen (etwa die Hälfte, in Teamfarbe)").on_change([this](bool on) {
        _gm.ask("ghost_hats", {on});
    });
    add(_count).color(theme().dim);
    add(_list, 6);
    Flow& all = add<Flow>(8);
    all.add<Button>("Alle: nur mich").on_press([this] { _gm.ask("ghost_mode_all", {0}); });
    all.add<Button>("Alle: alle Spieler").on_press([this] { _gm.ask("ghost_mode_all", {1}); });
    all.add<Button>("Alle entfernen").on_press([this] { _gm.ask("ghost_clear"); });

    _gm.ghosts_listed.connect(*this, &GmGhosts::_show);
    _gm.ask("ghost_list");
    call_every(2, [this] { _gm.ask("ghost_list"); });
    _show({});
}

void GmGhosts::_show(const Array& ghosts)
{
    _count->text(format("%d von %d Geistern aktiv", ghosts.size(), GhostManager::MAX_GHOSTS));
    const Screen* window = screen();
    if (ghosts == _shown || (window && window->popup())) // an open list would close each time
        return;
    _shown = ghosts;
    if (ghosts.size() > 0)
        _hats->checked(ghosts[0].record().flag("hats"));
    _list->remove_children();
    for (const Record& ghost : ghosts.records()) {
        const int id = ghost.whole("id"), team = ghost.whole("team");
        Row& row = _list->add<Row>(8);
        row.add<Label>(format("%s · %s%s%s", ghost.text("name"), Teams::NAMES[team],
                           ghost.flag("alive") ? "" : " [DOWN]", ghost.flag("scout") ? "  ✈" : ""))
            .color(Teams::color(team).lightened(0.35))
            .cut()
            .grow();
        row.add<DropDown>(std::vector<std::string>{"nur GM", "alle Spieler"})
            .select(ghost.whole("mode"))
            .on_change([this, id](int mode) {
                _gm.ask("ghost_mode", {id, mode});
            });
        row.add<Button>("Entfernen").on_press([this, id] { _gm.ask("ghost_remove", {id}); });
    }
}
