/*
 * Runs the goggles of the local player. A key press steps through the modes that the worn device
 * offers, and _set_mode undoes the traces of the old mode before it starts the next. From then on
 * frame checks that device, player and camera still allow the mode, repaints the figures at
 * intervals and gives the filter fresh glares for each picture. When the player looks through
 * another camera the mode is kept, but its effects are taken back until he returns to his own eye.
 */
#include "game/screen/sight/sight_gear.h"

#include "base/letters.h"
#include "base/text.h"
#include "game/core/input/actions.h"
#include "game/core/layers.h"
#include "game/core/sound/sound.h"
#include "game/looks/figures/char_look.h"
#include "game/looks/figures/character_figure.h"
#include "game/looks/figures/classic_models.h"
#include "game/people/ai/street_cat.h"
#include "game/people/enemies/street_enemy.h"
#include "game/people/npc/quest_npc.h"
#include "game/play/items/bag_of.h"
#include "game/play/items/player_inventory.h"
#include "game/play/player/cloak_bush.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_controls.h"
#include "game/play/player/player_look.h"
#include "game/play/weapons/jam_grenade.h"
#include "game/play/weapons/smoke_grenade.h"
#include "game/screen/sight/hidden_marks.h"
#include "gui/label.h"
#include "gui/layer.h"
#include "input/input.h"
#include "math/scalar.h"
#include "physics/physics_world.h"
#include "render/camera.h"
#include "render/environment.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double REFRESH = 0.2;
// The two ranges are distances in the world; GLARE_MIN and GLARE_MAX bound a radius in heights of
// the picture, so that a far glare stays noticeable and a near one does not grow without end.
constexpr float GLARE_RANGE = 80, GLARE_NEAR = 5, GLARE_MIN = 0.09f, GLARE_MAX = 1.7f;

// By the modes' numbers. Items and jammers use the same words.
constexpr std::string_view KINDS[] = {"", "nacht", "waerme", "enemy"};
// Indexed by SightMode like KINDS: a new mode needs its entry at the same place in both.
constexpr const char* NAMES[] = {"Aus", "Nachtsicht", "Wärmebild", "Enemy-Sicht"};

} // namespace

SightGear::SightGear() : Node("SightGear"), _air(::make<Environment>("Brillenluft"))
{
    // Even light on a plain grey backdrop, without haze, lets the coats of SightPaint keep their
    // meaning at any distance. Night view does not use it.
    _air->background = Environment::COLOR;
    _air->background_color = {0.3, 0.32, 0.34};
    _air->ambient = WHITE;
    _air->ambient_energy = 0.7f;
    _air->has_fog = _air->has_glow = false;
}

SightGear::~SightGear() = default;

// OFF comes first, so the list is never empty. The others follow the order of the words in the
// item, not that of the enum, and unknown words are dropped: "enemy, nacht" gives OFF, ENEMY,
// NIGHT.
std::vector<SightMode> SightGear::modes_of(const ItemType& type)
{
    std::vector<SightMode> modes{SightMode::OFF};
    for (const std::string& part : split(type.sight, ','))
        for (int mode = 1; mode <= static_cast<int>(SightMode::LAST); ++mode)
            if (trimmed(part) == KINDS[mode])
                modes.push_back(static_cast<SightMode>(mode));
    return modes;
}

void SightGear::ready()
{
    _filter = &add<SightFilter>();
    // The callback holds this node, which is why leave_world has to clear it.
    tree().keep<PlaqueTint>().through_goggles = [this](Color usual) { return plaque_color(usual); };
    _label = &add<Layer>(0, "Sicht").add<Label>();
    _label->pin(At::BOTTOM, 0, -150).font(18).outline(6).visible(false);
    // is_available is false without a local player, so the player may be used only after that
    // test. The key counts as taken only when the mode was really switched.
    tree().keep<Input>().listen(*this, Input::AFTER_INTERFACE, [this](const InputEvent& event) {
        const PlayerCharacter* player = first(LOCAL_PLAYER);
        if (!event.presses(TOGGLE_SIGHT) || !is_available() || !player->controls->input_active())
            return false;
        next_mode();
        return true;
    });
}

// Switching off comes first, while the figures and the label can still be reached to be put right.
void SightGear::leave_world()
{
    _set_mode(SightMode::OFF);
    tree().keep<PlaqueTint>() = {};
}

// --- The device --------------------------------------------------------------------------------

const ItemType* SightGear::_device() const
{
    const PlayerCharacter* player = first(LOCAL_PLAYER);
    const PlayerInventory* gear = player ? bag_of(*player) : nullptr;
    // Goggles sit on a helmet: with no "helm" in the worn look there is no device, even if the
    // slot for goggles is filled.
    if (!gear || CharLook::worn_index(CharLook::decode(player->look_text), "helm") < 0)
        return nullptr;
    const ItemType& type = ItemCatalog::of(*this).type(gear->gear_item("brille"));
    return type.sight.empty() ? nullptr : &type;
}

// The current camera must hang directly on the player's head, and neither of the two drone views
// may be on. In any other case the goggles have no picture to change.
Camera* SightGear::_own_eye() const
{
    const PlayerCharacter* player = first(LOCAL_PLAYER);
    Camera* camera = current_camera(tree());
    return player && camera && camera->parent() == &player->head && !player->controls->drone_view
            && !player->controls->antidrone_view
        ? camera
        : nullptr;
}

bool SightGear::is_available() const { return _own_eye() && _device(); }

void SightGear::next_mode()
{
    const PlayerCharacter* player = first(LOCAL_PLAYER);
    const ItemType* device = _device();
    // A device implies a player, as _device finds none without him, so he needs no test of his
    // own.
    if (!device || !player->is_alive())
        return;
    const std::vector<SightMode> modes = modes_of(*device);
    const auto current = std::find(modes.begin(), modes.end(), _mode);
    // The last mode wraps round to OFF, and so does one that the device lacks. With OFF, NIGHT,
    // ENEMY the key gives NIGHT, ENEMY, OFF in turn.
    _set_mode(current == modes.end() || current + 1 == modes.end() ? SightMode::OFF : current[1]);
    play(*this, "flashlight_click");
}

void SightGear::_set_mode(SightMode mode)
{
    if (mode == _mode)
        return;
    _restore();
    _mode = mode;
    _is_suspended = false;
    // Lets the next frame paint at once instead of waiting out the rest of the interval.
    _until_paint = 0;
    _label->text(format("%s  [TAB]", NAMES[static_cast<int>(mode)]));
    _show(mode != SightMode::OFF);
}

// Labels take their colour from plaque_color, which reads _mode and _is_suspended. Both must
// therefore be set before this is called.
void SightGear::_show(bool is_shown)
{
    _filter->show(is_shown ? _mode : SightMode::OFF);
    _label->visible(is_shown);
    for (PlayerCharacter& player : all(ALL_PLAYERS))
        if (player.look)
            player.look->refresh_label();
}

Color SightGear::plaque_color(Color usual) const
{
    if (_mode == SightMode::OFF || _is_suspended)
        return usual;
    // The comparison serves as the opacity: 1 in night view, 0 in the enemy view, where names
    // vanish.
    return _mode == SightMode::THERMAL ? SightFilter::NAME : WHITE.alpha(_mode != SightMode::ENEMY);
}

// --- Each picture ------------------------------------------------------------------------------

void SightGear::frame(double seconds)
{
    if (_mode == SightMode::OFF)
        return;
    const PlayerCharacter* player = first(LOCAL_PLAYER);
    const ItemType* device = _device();
    const std::vector<SightMode> modes = device ? modes_of(*device) : std::vector<SightMode>();
    // Death, taking the device off or changing it for one without this mode ends the mode for
    // good; it does not come back by itself.
    if (!device || !player->is_alive() || std::find(modes.begin(), modes.end(), _mode) == modes.end())
        return _set_mode(SightMode::OFF);
    Camera* eye = _own_eye();
    // The exchange stores the new state and yields the old one, so the block runs only when the
    // eye is lost or regained. On the return _until_paint is zero, and the figures are painted
    // within this same frame.
    if (std::exchange(_is_suspended, !eye) != !eye) {
        _restore();
        _show(eye);
        _until_paint = 0;
    }
    if (!eye)
        return;
    if ((_until_paint -= seconds) <= 0) {
        _until_paint = REFRESH;
        _paint();
        eye->environment = _mode == SightMode::NIGHT ? nullptr : _air.get();
    }
    // Done in each frame, not with the repaint, so that a grenade thrown just now looks right at
    // once. The same holds for the smoke.
    for (JamGrenade& jammer : all(JAMMERS))
        jammer.shows_dome = _mode == SightMode::ENEMY;
    for (SmokeGrenade& smoke : all(SMOKE_GRENADES))
        smoke.is_seen_through = _mode == SightMode::THERMAL;
    _filter->show(_mode, device->has_sight_rim, jamming(*eye));
}

void SightGear::_paint()
{
    const bool is_thermal = _mode == SightMode::THERMAL, is_night = _mode == SightMode::NIGHT;
    const SightPaint::Stuff alive = is_thermal ? SightPaint::WARM : SightPaint::FAINT;
    // The old coats must come off first. Otherwise paint would note a coat as the figure's own
    // material, and the figure could not get its real look back.
    _coats.restore();
    for (PlayerCharacter& player : all(ALL_PLAYERS)) {
        if (player.is_local())
            continue;
        // Has to come before the night view leaves the loop: that view hides the team but paints
        // nobody.
        if (player.look)
            player.look->hide_team(is_night);
        if (is_night)
            continue;
        if (auto* figure = player.find<CharacterFigure>())
            _coats.paint(*figure, alive);
        // A bush keeps its usual look in the enemy view. In the thermal one it gets a weaker
        // warmth than a body, 0.28 against 0.72.
        if (auto* bush = player.find<CloakBush>(); bush && is_thermal)
            _coats.paint(*bush, SightPaint::CLOAKED);
    }
    for (Node3D& mark : all(HIDDEN_MARKS))
        mark.is_shown = _mode == SightMode::ENEMY;
    if (is_night)
        return;
    for (QuestNpc& npc : all(QUEST_NPCS))
        if (auto* figure = npc.find<CharacterFigure>(); figure && npc.definition.figure != NetConfig::FIGURE_BIN)
            _coats.paint(*figure, alive);
    for (StreetCat& cat : all(STREET_CATS))
        _coats.paint(cat, alive);
    // Street enemies stand out by being cold among warm people, or by glowing among faint ones.
    for (StreetEnemy& enemy : all(STREET_ENEMIES))
        _coats.paint(enemy, is_thermal ? SightPaint::COLD : SightPaint::GLOWING);
}

// Takes back the effects of all modes without asking which was on, so it may be called in any
// state and more than once.
void SightGear::_restore()
{
    _coats.restore();
    for (PlayerCharacter& player : all(ALL_PLAYERS)) {
        if (player.look)
            player.look->hide_team(false);
        // The camera is sought on the head and not through _own_eye, which finds nothing once the
        // player looks elsewhere, and that is just when this is needed.
        if (player.is_local())
            if (auto* eye = player.head.find<Camera>())
                eye->environment = nullptr;
    }
    for (Node3D& mark : all(HIDDEN_MARKS))
        mark.is_shown = false;
    for (JamGrenade& jammer : all(JAMMERS))
        jammer.shows_dome = false;
    for (SmokeGrenade& smoke : all(SMOKE_GRENADES))
        smoke.is_seen_through = false;
}

// --- Jammers -----------------------------------------------------------------------------------

float SightGear::glare_size(float distance)
{
    // Halving the distance doubles the glare: 0.5 at 5 away, 0.25 at 10. At 80 the result of about
    // 0.03 is raised to 0.09; right in front, 5 is cut to 1.7. The floor of 0.5 keeps a distance
    // of zero from dividing.
    return clamp(GLARE_NEAR / std::max(distance, 0.5f) * 0.5f, GLARE_MIN, GLARE_MAX);
}

float SightGear::dome_size(float distance, float half_view)
{
    // Radius by distance is the size one unit ahead, where the picture is 2 * half_view high. Four
    // radii away with a half_view of 0.5 that gives 0.25, and 0.2875 with the margin of 15
    // percent. The distance must not be zero; jamming calls this only from outside the dome.
    return clamp(JamGrenade::DOME_RADIUS / distance / (2 * half_view) * 1.15f, GLARE_MIN, GLARE_MAX);
}

Jamming SightGear::jamming(const Camera& eye) const
{
    Jamming jamming;
    const Vector3 from = eye.world_position();
    const auto half_view = static_cast<float>(std::tan(radians(eye.field_of_view) / 2));
    const auto sees = [&](Vector3 point) { return !physics(*this).ray(from, point, WORLD); };
    for (const JamGrenade& jammer : all(JAMMERS)) {
        // A jammer disturbs just the mode whose word it carries.
        if (!jammer.is_active() || jammer.kind != KINDS[static_cast<int>(_mode)])
            continue;
        constexpr float RADIUS = JamGrenade::DOME_RADIUS;
        const float away = from.distance(jammer.position);
        Jamming::Glare glare{jammer.glare_point(), glare_size(away), _mode == SightMode::ENEMY};
        bool is_seen = false;
        if (!glare.is_dome) {
            // Smoke hides a glare from night view only; the thermal picture looks through it.
            is_seen = away <= GLARE_RANGE && sees(glare.place)
                && !(_mode == SightMode::NIGHT && SmokeGrenade::blocks_sight(*this, from, glare.place));
        } else if (away <= RADIUS + 0.3f) {
            // Inside, the whole picture is disturbed: is_seen stays false and this dome adds no
            // glare of its own.
            jamming.is_in_dome = true;
        } else {
            glare.place = jammer.position + UP * (0.4f * RADIUS);
            glare.size = dome_size(away, half_view);
            // Two heights are tried, so a dome whose top rises over a wall still shows. Its range
            // is measured from the near side, hence the added radius.
            is_seen
                = away <= GLARE_RANGE + RADIUS && (sees(glare.place) || sees(jammer.position + UP * (0.95f * RADIUS)));
        }
        // A point behind the camera has no proper place in the picture.
        if (is_seen && !eye.is_behind(glare.place))
            jamming.glares.push_back(glare);
    }
    std::sort(jamming.glares.begin(), jamming.glares.end(),
        [](const Jamming::Glare& a, const Jamming::Glare& b) { return a.size > b.size; });
    // Works only after the sorting: it is the smallest glares that are dropped.
    if (jamming.glares.size() > SightFilter::MOST_GLARES)
        jamming.glares.resize(SightFilter::MOST_GLARES);
    return jamming;
}
