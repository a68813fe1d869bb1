#include "game/people/npc/npc_figure.h"

#include "base/hash.h"
#include "base/letters.h"
#include "base/text.h"
#include "files/content.h"
#include "game/core/developer_mode.h"
#include "game/core/layers.h"
#include "game/looks/effects/christmas_lights.h"
#include "game/looks/effects/vivianit.h"
#include "game/looks/figures/char_look.h"
#include "game/looks/figures/look_figure.h"
#include "game/people/npc/npc_seats.h"
#include "game/people/npc/quest_npc.h"
#include "game/play/player/player_character.h"
#include "math/scalar.h"
#include "physics/physics_world.h"
#include "render/camera.h"
#include "render/label3d.h"
#include "render/mesh_instance.h"
#include "render/render_settings.h"
#include "scene/tree.h"

#include <algorithm>
#include <cmath>
#include <utility>

static constexpr double LIE_DOWN = 1.4;                         // seconds
static constexpr float SEEN_TO = 130, AT_ONCE_TO = 8;           // metres
static constexpr double NAME_HEIGHT = 2.15, SIGN_HEIGHT = 2.75; // above adults

static constexpr float SIGN_OUTLINE = 36, SIGN_SIZE = 220; // the way to the next quest is seen over the roofs

NpcFigure::NpcFigure(const QuestNpc& npc)
    : Node3D("Figur")
    , _npc(npc)
    , _sit_drop(npc.definition.sits() ? NpcSeats::drop(npc.size, npc.definition.seat_height) : 0)
    , _pivot(add<Node3D>("Liegen"))
    , _lying(npc.definition.pose == NpcPose::LIES)
    , _bones(npc)
{
}

void NpcFigure::ready()
{
    const NpcDefinition& definition = _npc.definition;
    const Record& wishes = definition.section;
    const std::string object(trimmed(wishes.text("objekt"))), seat(trimmed(wishes.text("sitzobjekt")));
    if (wishes.flag("unsichtbar")) // only its mark hangs in the air
        _pivot.is_shown = false;
    else if (!object.empty())
        _build_object(_pivot, object, clamp(wishes.number("objekt_groesse", 1), 0.05, 20.0));
    else
        _is_person = true;
    if (definition.sits() && !seat.empty())
        _build_object(*this, seat, clamp(wishes.number("sitzobjekt_groesse", 1), 0.1, 10.0));

    if (definition.has_plate && !definition.is_hidden && _pivot.is_shown) {
        _plate = &add<Label3D>("Name", definition.name);
        _plate->size = 44;
        _plate->outline = 10;
        _plate->grows_until = Label3D::OVER_HEADS;
        _plate->color = {1, 0.92, 0.55};
    }
    if (wishes.flag("verwundbar")) {
        _health = &add<Label3D>("Leben");
        _health->size = 30;
        _health->outline = 10;
        _health->grows_until = Label3D::OVER_HEADS;
        _health->color = {1, 0.45, 0.4};
        _health->position.y = static_cast<float>(2.4 * _npc.size);
    }
    if (definition.is_hidden || definition.symbol == NpcDefinition::NEVER)
        return;
    _sign = &add<Label3D>("Zeichen");
    _sign->size = SIGN_SIZE;
    _sign->outline = SIGN_OUTLINE;
    _sign->grows_until = Label3D::OVER_HEADS;
    _sign->outline_color = {0.25, 0.12, 0};
    _sign->is_bold = true;
}

// A whole street that dresses at once needs much memory and a long frame. Who stands about nearest is first.
bool NpcFigure::_is_my_turn(float distance) const
{
    constexpr float AS_NEAR = 3; // the camera moves from picture to picture
    struct Dressing {
        double next = 0, picture = 0;
        float nearest = 0, nearest_before = 0; // of those who wait, in this picture and in the last one
    };
    Dressing& dressing = tree().keep<Dressing>();
    const double now = tree().seconds();
    if (std::exchange(dressing.picture, now) != now)
        dressing.nearest_before = std::exchange(dressing.nearest, distance);
    dressing.nearest = std::min(dressing.nearest, distance);
    const bool must_wait = now < dressing.next || distance > dressing.nearest_before + AS_NEAR;
    if (must_wait && !tree().keep<RenderSettings>().lacks_nothing)
        return false;
    dressing.next = now + 0.04;
    return LookFigure::is_sewn(*this, CharLook::decode(_npc.definition.look));
}

// A body costs megabytes and time in each frame, and a town has people everywhere.
void NpcFigure::_come_and_go()
{
    const Camera* camera = current_camera(tree());
    const float distance = camera ? camera->world_position().distance(_npc.position) : 1e9f;
    if (!_figure && distance < SEEN_TO && (distance < AT_ONCE_TO || _is_my_turn(distance)))
        _build_person();
    else if (_figure && distance > 1.3f * SEEN_TO)
        std::exchange(_figure, nullptr)->remove();
    if (!_figure)
        _person = nullptr;
}

void NpcFigure::_build_person()
{
    const NpcDefinition& definition = _npc.definition;
    CharacterFigure::Wish wish;
    wish.look = definition.look;
    wish.figure = definition.figure;
    wish.has_helmet = false;
    if (definition.look.empty()) { // of the classic figure's body and clothes
        wish.player_color = {0.55, 0.45, 0.3};
        wish.team_color = {0.35, 0.4, 0.45};
    }
    wish.habits = definition.section.deep_copy();
    const bool lies_awake
        = definition.pose == NpcPose::LIES && lower_case(trimmed(definition.section.text("liegen"))) == "wach";
    if (definition.pose == NpcPose::LIES && !lies_awake) {
        wish.habits.set("blick", false);
        wish.habits.set("augen", false);
        wish.habits.set("blinzeln", true); // it has lids then, which stay shut
    }
    wish.face = static_cast<int>(text_hash(definition.id) & 0xffff); // the same each time
    _figure = &_pivot.adopt(CharacterFigure::make(wish));
    _person = dynamic_cast<LookFigure*>(_figure);
    if (!_person)
        return;
    _person->animator().down_hand_up = definition.pose == NpcPose::KNEELS_HAND_UP;
    _person->lying().sleeps = !lies_awake; // whoever walks about lies down for that alone
    if (definition.sits()) {
        _person->lying().sit = 1;
        _person->lying().sit_down = mix(0.02, 0.25, clamp((_npc.size - 0.72) / 0.28, 0.0, 1.0));
    }
    if (definition.section.flag("bart"))
        _hang_beard();
}

void NpcFigure::_build_object(Node3D& parent, const std::string& name, double size)
{
    const Record& wishes = _npc.definition.section;
    if (name == "vivianit") {
        Owned<Vivianit> crystal
            = Vivianit::from_object({{"groesse", 0.4 * size}, {"farbe", wishes.text("objekt_farbe", "#4db3ff")}});
        crystal->blocks = false;
        parent.adopt(std::move(crystal));
        return;
    }
    const auto model = Model::load(has_content(name) ? name : "objects/" + name);
    if (!model)
        return;
    Node3D& object = parent.adopt(build_model(*model, "Objekt"));
    object.scale = Vector3{1, 1, 1} * static_cast<float>(size);
    if (ChristmasLights::fits(object))
        object.add<ChristmasLights>(
            ChristmasLights::Habit{wishes.flag("funkeln", true), clamp(wishes.number("funkel_tempo", 1), 0.1, 5.0)});
}

void NpcFigure::_hang_beard()
{
    Skeleton& skeleton = _person->skeleton();
    const int head = skeleton.pose.rig().find("Head");
    const auto model = Model::load("objects/Weihnachten/bart.glb");
    if (head < 0 || !model)
        return;
    BoneHolder& holder = skeleton.add<BoneHolder>("Bart", head);
    Node3D& beard = holder.adopt(build_model(*model));
    beard.position = {0, 0, 0.085f};
    beard.rotation.y = float(-PI / 2);
}

void NpcFigure::update(double seconds, double speed, bool lies)
{
    if (_is_person)
        _come_and_go();
    _speed += (speed - _speed) * approach(8, seconds);
    const bool lies_down = lies || _npc.definition.pose == NpcPose::LIES;
    _lying = move_toward(_lying, lies_down, seconds / LIE_DOWN);
    _pose(seconds, lies_down);
    if (_person && developer_mode(*this))
        _bones.update(*_person, seconds, lies, _lying, _speed);
    _label(seconds);
}

void NpcFigure::_pose(double seconds, bool lies)
{
    const double lying = smooth_step(0, 1, _lying);
    _pivot.rotation.z = static_cast<float>(lying * PI / 2);
    _pivot.position.y = static_cast<float>(lying * LYING_LIFT * _npc.size - _sit_drop);
    const NpcDefinition& definition = _npc.definition;
    if (_person) {
        const double awake = definition.sits() ? 1 / 2.6 : definition.section.flag("locker", true) ? 1 / 1.8 : 1;
        _person->animator().idle_scale = mix(awake, 1 / 3.4, lying); // breathes slower
        _person->lying().amount = lying;
        if (definition.section.whole("schlitten") > 0)
            _wave(seconds);
    }
    const NpcPose pose = definition.pose;
    if (_figure)
        _figure->update(seconds,
            {.speed = lies ? 0 : _speed,
                .crouches = pose == NpcPose::CROUCHES,
                .is_down = pose == NpcPose::KNEELS || pose == NpcPose::KNEELS_HAND_UP,
                .hold = _person && _lying < 0.5 ? CharLook::hold_value(_person->look()) : HOLD_NONE});
}

// Riders of the sleigh greet whoever comes near, each with the arm on the outside.
void NpcFigure::_wave(double seconds)
{
    constexpr float WAVE_RANGE = 25;
    CharLying& pose = _person->lying();
    const PlayerCharacter* player = first(LOCAL_PLAYER);
    const bool waves = player && player->position.distance(_npc.position) < WAVE_RANGE;
    pose.wave_left = _npc.definition.section.whole("schlitten") == 1;
    pose.wave = move_toward(pose.wave, waves, 1.5 * seconds);
}

void NpcFigure::_label(double seconds)
{
    const double lying = smooth_step(0, 1, _lying), size = _npc.size;
    const auto height = [&](double above_people, double above_top, double above_lying) {
        return static_cast<float>(_npc.definition.girth > 0 ? _npc.definition.girth_height + above_top
                                                            : mix(above_people, above_lying * size, lying));
    };
    if (_plate)
        _plate->position.y = height(NAME_HEIGHT * size, 0.5, 0.75);
    if (_health)
        _health->text = _npc.health() < _npc.full_health ? format("%d / %d", _npc.health(), _npc.full_health) : "";
    if (!_sign)
        return;
    const QuestNpc::Marker marker = _npc.marker();
    _bob += seconds;
    _sign->position.y = height(SIGN_HEIGHT * size - _sit_drop, 1.15, 1.2);
    _fit_below_ceiling();
    _sign->position.y += 0.08f * static_cast<float>(std::sin(_bob * 2.2));
    const bool offers = marker == QuestNpc::AVAILABLE || marker == QuestNpc::LOCKED;
    _sign->text = marker == QuestNpc::NONE ? std::string() : std::string(1, offers ? '!' : '?');
    _sign->color
        = marker == QuestNpc::AVAILABLE || marker == QuestNpc::READY ? Color{1, 0.84, 0.1} : Color{0.62, 0.62, 0.62};
}

void NpcFigure::_fit_below_ceiling()
{
    constexpr float HIGHEST = 4, GAP = 0.1f, HIGH_PER_SIZE = 0.0048f;
    if (!_figure) // the house may not stand yet
        return;
    if (_ceiling <= 0) {
        const Vector3 from = _npc.position + UP;
        const RayHit hit = physics(*this).ray(from, from + UP * HIGHEST, WORLD, {&_npc});
        _ceiling = hit ? hit.point.y - _npc.position.y : 100;
    }
    const float lowest = (_plate ? _plate->position.y : 1.8f) + GAP, room = _ceiling - GAP - lowest;
    _sign->size = clamp(room / HIGH_PER_SIZE, 50.f, SIGN_SIZE);
    _sign->outline = SIGN_OUTLINE * _sign->size / SIGN_SIZE;
    if (_sign->size < SIGN_SIZE)
        _sign->position.y = lowest + room / 2;
}
