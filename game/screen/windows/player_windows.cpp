#include "game/screen/windows/player_windows.h"

#include "base/text.h"
#include "game/core/assembly.h"
#include "game/core/developer_mode.h"
#include "game/core/game_world.h"
#include "game/core/graphics_settings.h"
#include "game/core/input/actions.h"
#include "game/core/input/touch_settings.h"
#include "game/core/map_profile.h"
#include "game/core/notices.h"
#include "game/core/session.h"
#include "game/core/sound/sound.h"
#include "game/people/npc/quest_log.h"
#include "game/people/npc/quest_manager.h"
#include "game/people/npc/quest_window.h"
#include "game/play/chat/map_marks.h"
#include "game/play/combat/team_match.h"
#include "game/play/items/bag_of.h"
#include "game/play/items/item_texts.h"
#include "game/play/items/player_inventory.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_controls.h"
#include "game/play/player/player_movement.h"
#include "game/play/realm/gm_commands.h"
#include "game/play/realm/gm_mode.h"
#include "game/play/realm/realm_experience.h"
#include "game/play/realm/realm_session.h"
#include "game/play/session/leaving.h"
#include "game/play/weapons/drone.h"
#include "game/play/weapons/held_bb_guns.h"
#include "game/play/weapons/held_beams.h"
#include "game/play/weapons/player_hands.h"
#include "game/play/weapons/shock_rifle.h"
#include "game/screen/input/touch_controls.h"
#include "game/screen/windows/bag_window.h"
#include "game/screen/windows/char_portrait.h"
#include "game/screen/windows/char_sheet.h"
#include "game/screen/windows/chat_box.h"
#include "game/screen/windows/gm_menu.h"
#include "game/screen/windows/mini_map.h"
#include "game/screen/windows/mouse_diagnosis.h"
#include "game/screen/windows/pause_menu.h"
#include "game/screen/windows/player_hud.h"
#include "game/screen/windows/player_message.h"
#include "game/screen/windows/radar.h"
#include "game/screen/windows/sky_tester.h"
#include "game/screen/windows/world_map.h"
#include "input/input.h"
#include "input/keys.h"
#include "net/network.h"
#include "scene/tree.h"

// A window with a key of its own: a Layer with a signal `closed`. Without what it shows it stays closed.
struct PlayerWindows::Kind {
    const Action& key;
    void (*open)(PlayerWindows& in);
};

const PlayerWindows::Kind PlayerWindows::KINDS[] = {
    {TOGGLE_BAG,
        [](PlayerWindows& in) {
            if (PlayerInventory* inventory = bag_of(in.player))
                in._add_window<BagWindow>(*inventory, in._touch);
        }},
    {TOGGLE_CHAR, [](PlayerWindows& in) { in._add_window<CharSheet>(in.player); }},
    {TOGGLE_QUESTS,
        [](PlayerWindows& in) {
            if (QuestManager* quests = world_of(in).part<QuestManager>())
                in._add_window<QuestLog>(*quests);
        }},
};

PlayerWindows::PlayerWindows(PlayerCharacter& player)
    : PlayerPart(player, "Windows")
    , hud(add<PlayerHUD>())
    , _portrait(add<CharPortrait>(player))
{
}

void add_player_windows(PlayerCharacter& player) { player.add<PlayerWindows>(player); }

void PlayerWindows::ready()
{
    Tree& program = tree();
    program.keep<NoticeLine>().show
        = [this](const std::string& text, double seconds) { hud.show_notice(text, seconds); };
    hud.radar->player = hud.minimap->player = player;
    hud.radar->visible(session(*this).show_radar);
    hud.set_xp_visible(!_sees_match());
    hud.world_map->close_requested.connect(*this, &PlayerWindows::_close_world_map);
    if (auto* inventory = bag_of(player))
        inventory->gained.connect(*this, [this](const std::string& item, int amount) { hud.show_loot(item, amount); });
    RealmSession::of(*this).experience.gained.connect(*this, [this](int amount, int new_level) {
        if (new_level == 0)
            return hud.show_xp_popup(amount);
        constexpr double READING_TIME = 2.5; // what a quest gave is told just before
        call_after(hud.has_new_notice() ? READING_TIME : 0,
            [this, new_level] { show_notice(tree(), format("LEVEL %d ERREICHT!", new_level), 6); });
        play(*this, "round_start");
    });
    if (QuestManager* quests = world_of(*this).part<QuestManager>()) {
        const auto note = [this, quests] {
            hud.has_quests = !quests->all_in({QuestState::ACTIVE, QuestState::READY}).empty();
        };
        note();
        quests->states_changed.connect(*this, note);
    }
    if (GmCommands* gm = player.child<GmCommands>("Gm"))
        gm->informed.connect(*this, &PlayerWindows::_open_gm_menu);
    _portrait.pressed.connect(*this, [this] { _toggle(TOGGLE_CHAR); });
    refresh_touch();
    show_notice(program, session(*this).update_notice);
    program.keep<Input>().listen(
        *this, Input::AFTER_INTERFACE, [this](const InputEvent& event) { return _takes(event); });
    // As in every window, and nobody ducks for it.
    program.keep<Input>().listen(*this, Input::BEFORE_INTERFACE, [this](const InputEvent& event) {
        const bool goes_back = event.kind == InputEvent::PAD_BUTTON && event.phase == InputEvent::DOWN
            && event.code == int(PadButton::B) && hud.world_map->is_visible();
        if (goes_back)
            _close_world_map();
        return goes_back;
    });
    if (developer_mode(*this)) {
        add<MouseDiagnosis>(*player.controls, hud);
        add<SkyTester>();
    }
}

void PlayerWindows::leave_world()
{
    tree().keep<NoticeLine>() = {};
    tree().keep<Input>().capture_mouse(false);
}

// Keys. What is open closes first.

bool PlayerWindows::_takes(const InputEvent& event)
{
    const PlayerControls::Windows& open = player.controls->windows;
    const bool closes = event.presses(TOGGLE_MOUSE) || event.is_key(Keys::BACK); // a phone's own button
    if (closes && open.other) {
        _close_window();
        return true;
    }
    for (const Kind& window : KINDS)
        if (event.presses(window.key) && (player.realm || &window.key != &TOGGLE_BAG)) { // others have no bag
            if (!open.chat || open.other || &window.key != &TOGGLE_CHAR) // the portrait opens it also beside the chat
                _toggle(window.key);
            return true;
        }
    if (GmCommands* gm = player.child<GmCommands>("Gm"); gm && event.is_key(Keys::F10)) {
        if (_has_room_for(TOGGLE_QUESTS)) {
            _wants_gm_menu = true;
            gm->ask("info");
        }
        return true;
    }
    if (event.presses(TOGGLE_CHAT) && !open.any() && network().is_online())
        if (ChatBox* chat = world_of(*this).find<ChatBox>()) { // looks through the whole world: never for a mouse's way
            chat->open(player);
            return true;
        }
    const bool map_is_open = hud.world_map->is_visible();
    if (event.presses(TOGGLE_MINIMAP) || (closes && map_is_open)) {
        if (map_is_open)
            _close_world_map();
        else if (!open.any())
            _open_world_map();
        return true;
    }
    if (closes) {
        if (open.dialog)
            world_of(*this).part<QuestManager>()->close_dialog();
        else
            open.pause ? _close_pause_menu() : _open_pause_menu();
        return true;
    }
    if (event.presses(TOGGLE_RADAR)) {
        bool& shown = session(*this).show_radar;
        shown = !shown;
        hud.radar->visible(shown);
        play(*this, shown ? "radar_on" : "radar_off");
        return true;
    }
    return false;
}

// Windows

template<class Window, class... Of>
void PlayerWindows::_add_window(Of&&... of)
{
    Window& window = add<Window>(std::forward<Of>(of)...);
    window.closed.connect(*this, &PlayerWindows::_close_window);
    _window = window;
    player.controls->windows.other = true;
    play(*this, "ui_click");
}

void PlayerWindows::_close_window()
{
    if (_window)
        _window->remove();
    player.controls->windows.other = false;
    if (_opened_by == &TOGGLE_QUESTS) // the others close without a sound
        play(*this, "ui_click");
}

// Only the character sheet makes room for another one, and only it opens above the pause menu, as the portrait lies.
bool PlayerWindows::_has_room_for(const Action& key) const
{
    const PlayerControls::Windows& open = player.controls->windows;
    return !open.dialog && !open.map && (!open.pause || &key == &TOGGLE_CHAR)
        && (!open.other || _opened_by == &TOGGLE_CHAR);
}

void PlayerWindows::_toggle(const Action& key)
{
    const PlayerControls::Windows& open = player.controls->windows;
    const bool was_open = open.other && _opened_by == &key;
    if (!was_open && !_has_room_for(key))
        return;
    if (open.other)
        _close_window();
    if (was_open)
        return;
    _opened_by = &key;
    for (const Kind& window : KINDS)
        if (&window.key == &key)
            window.open(*this);
}

// The server has told what this account may.
void PlayerWindows::_open_gm_menu()
{
    if (!std::exchange(_wants_gm_menu, false) || player.admin_level == GmMode::OFF || !_has_room_for(TOGGLE_QUESTS))
        return;
    if (player.controls->windows.other)
        _close_window();
    _opened_by = &TOGGLE_QUESTS; // whose key closes it, too
    _add_window<GmMenu>(player, *player.child<GmCommands>("Gm"));
}

void PlayerWindows::_open_world_map()
{
    hud.world_map->open_map();
    player.controls->windows.map = true;
    play(*this, "map_open");
}

void PlayerWindows::_close_world_map()
{
    hud.world_map->close_map();
    player.controls->windows.map = false;
    play(*this, "map_close");
}

void PlayerWindows::_open_pause_menu()
{
    if (_pause)
        return;
    _pause = add<PauseMenu>();
    _pause->resume_requested.connect(*this, &PlayerWindows::_close_pause_menu);
    _pause->leave_requested.connect(*this, [this] { leave_game(*this); });
    _pause->settings_changed.connect(*this, &PlayerWindows::refresh_touch);
    player.controls->windows.pause = true;
}

void PlayerWindows::_close_pause_menu()
{
    if (_pause)
        _pause->remove();
    player.controls->windows.pause = false;
}

void PlayerWindows::refresh_touch()
{
    TouchSettings& touch = tree().keep<TouchSettings>();
    touch.apply();
    _touch = touch.active();
    hud.apply_touch_layout(_touch);
    if (_touch_controls) // made anew: their size may have changed
        _touch_controls->remove();
    if (_touch)
        _touch_controls = add<TouchControls>(player, *this);
    const GraphicsSettings& comfort = tree().keep<GraphicsSettings>();
    player.controls->head_bob = comfort.effective_head_bob();
    player.movement.has_inertia = comfort.move_inertia;
}

bool PlayerWindows::touch_tap_hud(Vector2 point)
{
    if (_portrait.contains_point(point) && !player.controls->windows.any()) {
        _toggle(TOGGLE_CHAR);
        return true;
    }
    if (hud.world_map->is_visible() || !hud.minimap->on_screen().contains(point))
        return false;
    _open_world_map();
    return true;
}

// Each picture

void PlayerWindows::frame(double)
{
    // Free for windows and fingers, else it turns the view.
    Input& input = tree().keep<Input>();
    const bool captured = !player.controls->windows.any() && !_touch;
    if (captured != input.is_mouse_captured())
        input.capture_mouse(captured);
    Node3D* eyes = player.controls->drone_view ? static_cast<Node3D*>(player.drone.get()) : &player;
    hud.radar->player = hud.minimap->player = eyes;
    hud.visible(!player.controls->antidrone_view); // which has its own
    hud.has_window = player.controls->windows.other;
    _show_status();
}

bool PlayerWindows::_sees_match() const
{
    return !player.realm || player.battleground || map_profile(*this).has_rounds();
}

void PlayerWindows::_show_status()
{
    PlayerHands& weapon = player.hands;
    const ItemKind hand = weapon.active_item();
    const HeldBbGuns::Magazine& magazine = hand == ItemKind::PISTOL ? weapon.guns().pistol() : weapon.guns().rifle();
    hud.update_status({player.position, magazine.rounds, magazine.size, magazine.is_reloading(),
        MapProfile::title(map_profile(*this).current)});
    hud.update_stamina(player.movement.stamina.level, player.movement.stamina.is_exhausted);
    hud.set_crosshair_visible(traits_of(hand).has_crosshair);
    hud.set_charge(weapon.shock_rifle().charge());
    if (hand == ItemKind::SLOWER || hand == ItemKind::PUSHER) {
        const BeamCharge& charge = weapon.beam_guns().charge();
        hud.show_energy_bar(traits_of(hand).label + std::string(charge.is_locked ? " lädt auf ..." : ""), charge.level,
            charge.is_locked);
    } else {
        hud.hide_energy_bar();
    }

    const ItemCatalog& catalog = ItemCatalog::of(*this);
    const PlayerInventory* inventory = bag_of(player);
    std::vector<std::string> infos, names;
    std::vector<bool> filled;
    std::vector<const Image*> icons;
    _bar_icons.resize(SLOT_COUNT);
    for (int slot = 0; slot < SLOT_COUNT; ++slot) {
        infos.push_back(weapon.slot_info(slot));
        filled.push_back(weapon.slot_filled(slot));
        const std::string item = inventory ? inventory->bar_item(slot) : "";
        const std::string shown = inventory ? item : traits_of(weapon.slot_item(slot)).icon;
        BarIcon& icon = _bar_icons[std::size_t(slot)];
        if (icon.item != shown) {
            const std::string file = ItemTexts::icon(shown);
            icon = {shown, file.empty() ? nullptr : Image::load(file)};
        }
        names.push_back(!inventory ? traits_of(weapon.slot_item(slot)).label
                : item.empty()     ? ""
                                   : catalog.item_name(item));
        icons.push_back(icon.image);
    }
    hud.update_weapon_bar(player.motion.active_slot, infos, filled, names, icons);

    if (player.realm)
        hud.update_xp(player.state.level, player.state.xp, player.state.xp_next);
    if (const TeamMatch* match = world_of(*this).part<TeamMatch>(); match && _sees_match())
        hud.update_match(*match, player);
    hud.show_message(player_message(player, _touch));
}
