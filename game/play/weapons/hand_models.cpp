#include "game/play/weapons/hand_models.h"

#include "game/core/teams.h"
#include "game/looks/effects/carried_light.h"
#include "game/looks/figures/classic_models.h"
#include "game/looks/figures/figure_props.h"
#include "game/looks/figures/glow_gun.h"
#include "game/play/items/bag_of.h"
#include "game/play/items/player_inventory.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_look.h"
#include "game/play/weapons/carried_glow.h"
#include "game/play/weapons/cluster_mine.h"
#include "game/play/weapons/jam_grenade.h"
#include "game/play/weapons/lamp_light.h"
#include "game/play/weapons/launcher_model.h"
#include "game/play/weapons/player_hands.h"
#include "math/scalar.h"
#include "models/material.h"
#include "models/model.h"
#include "models/shapes.h"
#include "render/light.h"
#include "render/mesh_instance.h"

#include <algorithm>
#include <map>

namespace {

constexpr double FLASH_SECONDS = 0.045, FLASH_ENERGY = 8;

struct Stuff {
    Color color; // clear: that of the player's team
    float metallic = 0, roughness = 0.85f, glow = 0;
};
constexpr Stuff TEAM{CLEAR, 0, 0.5f};
constexpr Stuff FUSE{{0.45, 0.46, 0.44}, 0.8f, 0.35f};
constexpr Stuff LASER_METAL{{0.1, 0.1, 0.12}, 0.7f, 0.3f}, LASER_BUTTON{{0.6, 0.05, 0.03}};
constexpr Stuff LAMP{{0.08, 0.08, 0.09}, 0.5f, 0.45f}, LENS{{0.8, 0.82, 0.85}};
constexpr Stuff HOUSING{ClusterMine::HOUSING}, MINE_GLOW{.color = ClusterMine::GLOW, .glow = 1}, TUBE{{0.8, 0.8, 0.8}};

enum Form { BOX, ROD, POST }; // a rod lies along the view, a post stands; both: radius, length

struct Piece {
    Form form;
    Vector3 size;
    Vector3 place;
    Stuff stuff;
};
struct HandModel {
    Vector3 place;
    std::vector<Piece> pieces;
    const char* file = nullptr; // instead of pieces
    float length = 0;           // of what is in the file
    Vector3 turn;               // of it, in degrees
    bool glows = false;         // it is one of the glow guns
};

HandModel thing(const char* file, float length, Vector3 place)
{
    return {.place = place, .file = file, .length = length};
}

// Its barrel points to +x.
HandModel gun(const char* file, float length, Vector3 place)
{
    return {.place = place, .file = file, .length = length, .turn = {0, 90, 0}};
}

const std::map<ItemKind, HandModel>& models()
{
    static const std::map<ItemKind, HandModel> MODELS = {
        {ItemKind::RIFLE, gun("objects/airsoftshop/gewehr_m4_schwarz.glb", 0.91f, {0, -0.05f, -0.125f})},
        {ItemKind::PISTOL, gun(FigureProps::PISTOL_MODEL, float(FigureProps::PISTOL_LENGTH), {0, 0.03f, -0.1f})},
        {ItemKind::GRENADE, thing("objects/gegenstaende/granate.glb", 0.09f, {-0.02f, -0.01f, -0.08f})},
        {ItemKind::LASER,
            {{-0.02f, 0, -0.05f},
                {
                    {ROD, {0.009f, 0.15f}, {0, 0, 0}, LASER_METAL},
                    {BOX, {0.006f, 0.004f, 0.012f}, {0, 0.009f, -0.02f}, LASER_BUTTON},
                }}},
        {ItemKind::FLASHLIGHT,
            {{-0.02f, -0.01f, -0.05f},
                {
                    {ROD, {0.016f, 0.15f}, {0, 0, 0}, LAMP},
                    {ROD, {0.026f, 0.045f}, {0, 0, -0.095f}, LAMP},
                    {ROD, {0.022f, 0.004f}, {0, 0, -0.119f}, LENS},
                }}},
        {ItemKind::SOCKS, thing("objects/gegenstaende/socken.glb", 0.09f, {-0.02f, -0.01f, -0.08f})},
        {ItemKind::GLOWSTICK, {{-0.02f, -0.02f, -0.08f}, {{ROD, {0.012f, 0.15f}, {0, 0, 0}, TUBE}}}},
        {ItemKind::SMOKE,
            {{-0.02f, -0.02f, -0.08f},
                {
                    {POST, {0.024f, 0.08f}, {0, 0, 0}, TEAM},
                    {POST, {0.012f, 0.02f}, {0, 0.05f, 0}, FUSE},
                    {BOX, {0.008f, 0.07f, 0.012f}, {0.026f, 0.01f, 0}, FUSE},
                }}},
        {ItemKind::SLING,
            {.place = {-0.03f, -0.05f, -0.08f},
                .file = "objects/zeitreise/Steinschleuder.glb",
                .length = 0.235f,
                .turn = {-8, 0, 0}}},
        {ItemKind::SHOCK_BLACK, {.place = {-0.02f, -0.02f, -0.08f}, .glows = true}},
        {ItemKind::SHOCK_TAN, {.place = {-0.02f, -0.02f, -0.08f}, .glows = true}},
        {ItemKind::PUSHER, {.place = {-0.02f, -0.02f, -0.08f}, .glows = true}},
        {ItemKind::SLOWER, {.place = {0, 0, -0.12f}, .glows = true}},
        {ItemKind::FIREWORK,
            {{0.02f, -0.05f, -0.2f},
                {
                    {POST, {0.035f, 0.17f}, {0, 0, 0}, {{0.85, 0.2, 0.15}}},
                    {POST, {0.037f, 0.03f}, {0, 0, 0}, {{0.98, 0.82, 0.25}}},
                }}},
        {ItemKind::MINE,
            {{-0.04f, -0.02f, -0.1f},
                {
                    {BOX, ClusterMine::BODY_SIZE * 0.6f, {0, 0, 0}, HOUSING},
                    {BOX, {0.12f, 0.008f, 0.012f}, {0, 0.045f, 0}, MINE_GLOW},
                }}},
    };
    return MODELS;
}

// Jammers look after what they disturb, and the bar may hold several.
class HeldJammer : public Node3D {
public:
    explicit HeldJammer(const PlayerCharacter& player) : Node3D("Stoergranate"), _player(player) {}

private:
    void frame(double) override
    {
        const auto* bag = bag_of(_player);
        const std::string jams = bag ? ItemCatalog::of(*this).type(bag->bar_item(_player.motion.active_slot)).jams : "";
        if (std::exchange(_shown, jams) == jams)
            return;
        remove_children();
        set_shadow(adopt(JamGrenade::build_model(jams)), Visual::NONE); // as of all that one holds
    }
    const PlayerCharacter& _player;
    std::string _shown;
};

Surface shape_of(const Piece& piece)
{
    switch (piece.form) {
    case BOX: return make_box(piece.size);
    default: return make_cylinder(piece.size.x, piece.size.x, piece.size.y);
    }
}

} // namespace

HandModels::HandModels(PlayerCharacter& player) : Node3D("Models"), _player(player)
{
    scale = Vector3{1, 1, 1} * NEARER;
    PointLight& flash = player.hands.add<PointLight>("Flash");
    flash.color = {1, 0.9, 0.7};
    flash.range = 4; // the ground must not flicker with each shot
    flash.is_shown = false;
    _flash = flash;
}

Node3D* HandModels::_build(ItemKind kind)
{
    if (kind == ItemKind::JAMMER) {
        Node3D& jammer = add<HeldJammer>(_player);
        jammer.position = {-0.02f, -0.02f, -0.08f};
        return &jammer;
    }
    if (kind == ItemKind::ANTIDRONE)
        return &add<LauncherModel>(_player);
    auto row = models().find(kind);
    if (row == models().end())
        return nullptr;
    const HandModel& wanted = row->second;
    if (wanted.file) {
        Owned<Node3D> model = ClassicModels::build_fitted(wanted.file, wanted.length);
        if (!model)
            return nullptr;
        model->position = wanted.place;
        model->rotation = wanted.turn * static_cast<float>(radians(1));
        return &adopt(std::move(model));
    }
    if (wanted.glows) {
        Owned<Node3D> gun = build_glow_gun(kind);
        if (!gun)
            return nullptr;
        gun->position = wanted.place;
        return &adopt(std::move(gun));
    }
    Node3D& model = add<Node3D>(traits_of(kind).label);
    model.position = wanted.place;
    for (const Piece& piece : wanted.pieces) {
        auto material = share<Material>();
        material->albedo = piece.stuff.color == CLEAR ? Teams::color(_player.team) : piece.stuff.color;
        material->metallic = piece.stuff.metallic;
        material->roughness = piece.stuff.roughness;
        material->emission = material->albedo;
        material->emission_energy = piece.stuff.glow;
        // The last piece is the one that shines.
        if (kind == ItemKind::GLOWSTICK)
            _stick = material;
        else if (kind == ItemKind::FLASHLIGHT) {
            _lens = material;
            material->emission = LampLight::COLOR;
        }
        MeshInstance& part = model.add<MeshInstance>("Teil", share<Mesh>(shape_of(piece)));
        part.material = material;
        part.position = piece.place;
        part.rotation.x = piece.form == ROD ? float(PI / 2) : 0;
    }
    return &model;
}

void HandModels::show(ItemKind kind)
{
    if (kind == _shown)
        return;
    if (_shown != ItemKind::NONE && _models[static_cast<int>(_shown)])
        _models[static_cast<int>(_shown)]->is_shown = false;
    _shown = kind;
    if (kind == ItemKind::NONE)
        return;
    Handle<Node3D>& model = _models[static_cast<int>(kind)];
    if (!model)
        model = _build(kind);
    if (!model)
        return;
    set_shadow(*model, Visual::NONE); // the own figure's falls already
    model->is_shown = true;
}

void HandModels::fire() { _flash_left = FLASH_SECONDS; }

Vector3 HandModels::muzzle(ItemKind kind)
{
    switch (kind) {
    case ItemKind::PISTOL: return {0, 0.08f, -0.2f};
    case ItemKind::SLING: return {0, 0.09f, -0.04f};
    case ItemKind::SLOWER: return {0, 0.07f, -0.24f};
    case ItemKind::SHOCK_BLACK:
    case ItemKind::SHOCK_TAN:
    case ItemKind::PUSHER: return {-0.02f, 0.04f, -0.41f};
    default: return {0, 0.03f, -0.58f};
    }
}

Vector3 HandModels::lamp_tip(ItemKind kind)
{
    return kind == ItemKind::LASER ? Vector3{-0.02f, 0, -0.126f} : Vector3{-0.02f, -0.01f, -0.175f};
}

void HandModels::frame(double seconds)
{
    _flash_left = std::max(0.0, _flash_left - seconds);
    _flash->is_shown = _flash_left > 0;
    if (_flash->is_shown) {
        _flash->position = _player.hands.to_local(_player.hands.muzzle_position());
        shine_softly(*_flash, FLASH_ENERGY, _player.hands.glare(), 2);
    }
    if (_stick) {
        const CarriedGlow::Shine shine = CarriedGlow::of(_player);
        _stick->emission = shine.color;
        _stick->albedo = shine.strength > 0 ? shine.color.darkened(0.3) : TUBE.color;
        _stick->emission_energy = 10 * shine.strength;
    }
    if (_lens)
        _lens->emission_energy = _player.motion.tool_on ? 4 : 0;
    position = _player.hands.to_local(_player.eye()) * (1 - NEARER);
}
