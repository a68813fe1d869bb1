#include "game/people/npc/readable_sign.h"

#include "game/core/game_world.h"
#include "game/core/input/touch_settings.h"
#include "game/core/themes.h"
#include "game/people/npc/quest_manager.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_controls.h"
#include "game/play/player/usable.h"
#include "gui/gui.h"
#include "scene/tree.h"

ReadableSign::ReadableSign(std::string id, std::string title, std::string text)
    : Node3D("Tafel_" + id)
    , id(std::move(id))
    , title(std::move(title))
    , text(std::move(text))
{
    join(READABLE_SIGNS);
}

void ReadableSign::enter_world()
{
    tree().keep<Uses>().offers[Uses::SIGN] = [](const PlayerCharacter& player) {
        ReadableSign* sign = _in_reach(player);
        if (!sign)
            sign = _open_one(player);
        if (!sign)
            return Use{};
        return Use{.touch = "LESEN", .act = [sign] { sign->toggle(); }}; // its hint stands further down
    };
}

ReadableSign* ReadableSign::_open_one(const Node& node)
{
    for (ReadableSign& sign : node.all(READABLE_SIGNS))
        if (sign.is_open())
            return &sign;
    return nullptr;
}

ReadableSign* ReadableSign::_in_reach(const PlayerCharacter& player)
{
    ReadableSign* nearest = nullptr;
    float least = READ_DISTANCE;
    for (ReadableSign& sign : player.all(READABLE_SIGNS))
        if (const float distance = sign.world_position().distance(player.position); distance <= least) {
            least = distance;
            nearest = &sign;
        }
    return nearest;
}

void ReadableSign::toggle()
{
    if (ReadableSign* open = _open_one(*this)) {
        open->_panel->remove();
        if (open == this)
            return;
    }
    _open_for = 0;
    const bool touch = tree().keep<TouchSettings>().active();
    Layer& layer = add<Layer>(60, "TafelAnzeige");
    layer.theme(game_theme(touch));
    Panel& panel = layer.add<Panel>(12).width(touch ? 860 : 600).pin(At::CENTRE).shrink_to_fit({0.96, 0.92});
    panel.add<Label>(title).font(touch ? 34 : 26).bold().color(layer.theme().title).wrap();
    panel.add<Label>(text).font(touch ? 26 : 19).wrap();
    panel.add<Button>("Schließen  (E)").silent().align(Align::END).on_press([this] { toggle(); });
    _panel = layer;
}

void ReadableSign::_show_hint(const PlayerCharacter& player)
{
    const bool is_meant = _in_reach(player) == this && !_open_one(*this) && player.controls
        && player.controls->input_active()
        && !tree().keep<TouchSettings>().active(); // fingers have a button that says so
    if (is_meant && !_hint) {
        _hint = add<Layer>(4, "TafelHinweis");
        _hint->add<Label>("E  lesen").font(24).outline(5).pin(At::BOTTOM, 0, -160);
    }
    if (_hint)
        _hint->visible(is_meant);
}

void ReadableSign::frame(double seconds)
{
    const PlayerCharacter* player = first(LOCAL_PLAYER);
    if (!player)
        return;
    _show_hint(*player);
    if (!_panel)
        return;
    if (player->position.distance(world_position()) > CLOSE_DISTANCE)
        return toggle();
    const bool was_read = _open_for >= READ_SECONDS;
    _open_for += seconds;
    if (!was_read && _open_for >= READ_SECONDS && !is_server())
        world_of(*this).part<QuestManager>()->sign_read(id);
}
