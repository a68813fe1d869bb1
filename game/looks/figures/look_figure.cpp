#include "game/looks/figures/look_figure.h"

#include "base/random.h"
#include "game/looks/clothing/boots.h"
#include "game/looks/clothing/cloth.h"
#include "game/looks/clothing/clothing_fest.h"
#include "game/looks/clothing/clothing_helmet.h"
#include "game/looks/clothing/robe.h"
#include "game/looks/clothing/robe_sway.h"
#include "game/looks/figures/char_look.h"
#include "game/looks/figures/face_shape.h"
#include "game/looks/figures/far_picture.h"
#include "game/looks/figures/ground_shade.h"
#include "game/looks/figures/hair_stroke.h"
#include "game/looks/figures/look_colors.h"
#include "math/scalar.h"
#include "models/model.h"
#include "models/texture.h"
#include "render/mesh_instance.h"
#include "render/render_settings.h"
#include "scene/tree.h"
#include "system/workers.h"

#include <algorithm>
#include <cmath>
#include <set>

static constexpr Color HAIR_COLOR{0.75, 0.45, 0.25}, BROWN{0.3, 0.2, 0.13};
// Whatever the pose, and for all parts alike: they come and go together.
static constexpr Box3 REACH{{-0.9f, -0.3f, -0.9f}, {0.9f, 2.2f, 0.9f}};
static constexpr double IDLE_SLOWDOWN = 1.8;

LookFigure::Options LookFigure::options_from(const Record& npc)
{
    Options options;
    options.looks_around = npc.flag("blick");
    options.moves_eyes = npc.flag("augen");
    options.blinks = npc.flag("blinzeln");
    options.strokes_hair = npc.flag("haare");
    options.is_relaxed = npc.flag("locker");
    options.gaze_range = clamp(npc.number("blick_reichweite", 8), 1.0, 40.0);
    return options;
}

bool LookFigure::available() { return BodyMesh::of("w") && BodyMesh::of("m") && PersonAnimator::available(); }

static Worn worn_by(const Record& look, bool has_team = false)
{
    auto item = [&look](const char* slot) { return CharLook::worn_index(look, slot); };
    Worn worn;
    worn.trousers = item("pants") >= 0;
    worn.shirt = item("shirt") >= 0;
    worn.carrier = item("carrier") >= 0;
    worn.armbands = item("armband") >= 0;
    worn.mask = item("mask") >= 0;
    worn.gloves = item("gloves") >= 0;
    worn.cap = item("cap") >= 0 && item("cap") < CharLook::santa_index() && item("muetze") < 0;
    const bool is_open = item("cap") == CharLook::santa_index() + 1; // a kokoshnik stands before the hair
    worn.hat = item("helm") >= 0 || (item("cap") >= CharLook::santa_index() && !is_open) || item("muetze") >= 0;
    worn.outfit = item("outfit");
    worn.robe = item("robe");
    if (worn.robe >= 0) // it hides the band on the shirt and has its own
        worn.armbands = has_team || look.whole("armband", -1) >= 0;
    worn.boots = item("boots");
    worn.goggles = item("goggles") < 0 ? -1 : item("goggles") / 2;
    worn.hair = look.whole("hair", -1);
    if (worn.hair < 0)
        worn.hair = look.text("sex") == CharLook::SEX_MALE ? 1 : 0;
    return worn;
}

Worn LookFigure::_worn() const { return worn_by(_look, _options.team_color.a > 0); }

bool LookFigure::is_cheap(const Record& look, bool has_team)
{
    const BodyMesh* body = BodyMesh::of(look.text("sex"));
    return body && DressedMeshes::is_known(*body, worn_by(look, has_team));
}

bool LookFigure::is_sewn(const Node& node, const Record& look, bool has_team)
{
    if (node.tree().keep<RenderSettings>().lacks_nothing || look.is_empty() || !available() || is_cheap(look, has_team))
        return true;
    struct Orders {
        std::set<std::string> keys;
    };
    const BodyMesh& body = *BodyMesh::of(look.text("sex"));
    const Worn worn = worn_by(look, has_team);
    if (node.tree().keep<Orders>().keys.insert(worn.key(body.is_male)).second)
        Workers::of(node).add([&body, worn] { DressedMeshes::of(body, worn); }, [] {});
    return false;
}

Owned<LookFigure> LookFigure::build(const Record& look, const Options& options)
{
    if (look.is_empty() || !available())
        return nullptr;
    Owned<LookFigure> figure(new LookFigure(*BodyMesh::of(look.text("sex")), options));
    figure->set_look(look);
    return figure;
}

LookFigure::LookFigure(const BodyMesh& body, Options options)
    : CharacterFigure("CharFigur")
    , _body(body)
    , _options(options)
    , _model(add<Node3D>(body.is_male ? "Superhero_Male_FullBody" : "Superhero_Female_FullBody"))
    , _skeleton(&_model.add<Skeleton>(body.model->rig))
    , _animator(::make<PersonAnimator>(*_skeleton, body))
    , _lying(*_skeleton)
    , _ground_shade(add<GroundShade>())
{
    _model.rotation.y = static_cast<float>(PI); // bodies face +z
    if (_options.is_relaxed)
        _animator->idle_scale = 1 / IDLE_SLOWDOWN;
    if (_options.looks_around || _options.moves_eyes || _options.blinks)
        _face = ::make<FaceLife>(*_skeleton, body,
            FaceLife::Wish{_options.looks_around, _options.moves_eyes, _options.blinks, _options.gaze_range},
            [this] { return _animator->is_gesture_running(); });
    _skeleton->change_pose(Skeleton::SIZE, *this, [this](double) { _set_size(); });
}

void LookFigure::ready()
{
    if (!_has_far_version)
        _paint_far();
    if (!_options.strokes_hair)
        return;
    if (const Shared<const Clip> idle = _animator->clip("Idle"))
        if (Shared<const Clip> stroke = hair_stroke(_skeleton->pose.shared_rig(), *idle)) {
            _animator->add_clip(std::move(stroke));
            _stroke_hair_later();
        }
}

void LookFigure::_stroke_hair_later()
{
    call_after(Random().real(180, 300), [this] {
        _animator->play_gesture("Haare"); // or not, when the hands are busy
        _stroke_hair_later();
    });
}

void LookFigure::set_look(Record look)
{
    _look = look.deep_copy();
    const double size = CharLook::size_scale(_look), width = _look.whole("width", 100) / 100.0 * size;
    _model.scale = {float(width), float(_look.whole("height", 100) / 100.0 * size), float(width)};
    _animator->sole_extra = boot_raise(std::max(_look.whole("boots", -1), _look.whole("outfit", -1)));
    const bool has_skirt = !_body.is_male && (_look.whole("robe", -1) >= 0 || _look.whole("outfit", -1) >= 0);
    _lying.lap = has_skirt ? 0.28f : 0.1f;
    _dress();
}

void LookFigure::apply_slot(std::string_view slot, int item)
{
    _look.set(slot, item);
    set_look(_look);
}

void LookFigure::set_team_color(Color color)
{
    _options.team_color = color;
    _dress();
}

// The fine parts never cast a shadow, and what casts theirs is never seen.
void LookFigure::hide_body(bool is_hidden)
{
    CharacterFigure::hide_body(is_hidden);
    const std::size_t fine = _has_far_version ? _parts.size() - 2 : _parts.size();
    for (std::size_t i = 0; i < fine; ++i)
        if (_parts[i]) {
            _parts[i]->is_shown = !is_hidden;
            _parts[i]->shadow = Visual::NONE;
        }
    if (_has_far_version && _parts[fine])
        _parts[fine]->shadow = Visual::ONLY;
}

void LookFigure::_set_size()
{
    Pose& pose = _skeleton->pose;
    const double head = CharLook::SIZE_HEAD[clamp(_look.whole("size"), 0, 2)] * _look.whole("kopf", 100) / 100;
    const struct {
        const char* bone;
        double size;
    } SIZES[] = {{"Head", head}, {"upperarm_l", _look.whole("arms", 100) / 100.0},
        {"upperarm_r", _look.whole("arms", 100) / 100.0}, {"thigh_l", _look.whole("legs", 100) / 100.0},
        {"thigh_r", _look.whole("legs", 100) / 100.0}};
    for (const auto& row : SIZES)
        if (row.size != 1)
            if (const int bone = pose.rig().find(row.bone); bone >= 0)
                pose.set_size(bone, static_cast<float>(row.size));
}

// ---- Colours ----

int LookFigure::_cloth_of(DressedMeshes::Piece piece) const
{
    const char* slot = piece == DressedMeshes::TROUSERS ? "pants"
        : piece == DressedMeshes::SHIRT                 ? "shirt"
        : piece == DressedMeshes::CARRIER               ? "carrier"
        : piece == DressedMeshes::MASK                  ? "mask"
        : piece == DressedMeshes::GLOVES                ? "gloves"
        : piece == DressedMeshes::CAP                   ? "cap"
                                                        : "";
    return *slot ? _look.whole(slot, -1) : -1;
}

// What the corners' colours are multiplied with.
Color LookFigure::_color_of(DressedMeshes::Piece piece) const
{
    auto item = [this](const char* slot) { return _look.whole(slot, -1); };
    switch (piece) {
    case DressedMeshes::BODY:
    case DressedMeshes::HEAD: return skin_tint(_look, _body.is_male);
    case DressedMeshes::POUCHES: return pouch_color(item("carrier"));
    case DressedMeshes::ARMBANDS:
        return _options.team_color.a > 0 ? _options.team_color : CharLook::armband_color(item("armband"));
    case DressedMeshes::HAIR: {
        const std::string wanted = _look.text("haircol");
        return wanted.empty() ? HAIR_COLOR : written_color(wanted);
    }
    default: return WHITE;
    }
}

Shared<Material> LookFigure::_material_of(DressedMeshes::Piece piece) const
{
    switch (piece) {
    case DressedMeshes::BODY:
    case DressedMeshes::HEAD: return tinted(_body.surface.material, _color_of(piece));
    case DressedMeshes::TROUSERS:
    case DressedMeshes::SHIRT:
    case DressedMeshes::CARRIER: return sewn_material(_cloth_of(piece), _body.is_male, piece == DressedMeshes::CARRIER);
    case DressedMeshes::MASK:
    case DressedMeshes::CAP: return cloth_material(_cloth_of(piece), 7, piece == DressedMeshes::CAP);
    case DressedMeshes::GLOVES: return cloth_material(_cloth_of(piece), 14);
    case DressedMeshes::GLASS: return lens_material(_look.whole("goggles"));
    case DressedMeshes::GOGGLES:
    case DressedMeshes::BOOTS: return many_things_material();
    case DressedMeshes::POUCHES: return plain_material(0.9f);
    case DressedMeshes::ARMBANDS: return plain_material(_look.whole("robe", -1) < 0 ? 0.8f : 0.85f);
    case DressedMeshes::ROBE:
    case DressedMeshes::ROBE_INNER: return plain_material(0.85f, true);
    case DressedMeshes::HAIR: {
        const int style = worn_by(_look).hair;
        const Model* hair = hair_model(style);
        const float tips = style == LONG_HAIR ? _body.eye_height - 0.2f : 0; // over the collar, not inside the clothes
        return hair && !hair->materials.empty()
            ? hair_material(hair->materials[0], _color_of(piece), style >= FIRST_SHAVED, tips)
            : plain_material(0.6f);
    }
    case DressedMeshes::ROBE_SKIRT: return skirt_material(_look.whole("robe"), _body.is_male);
    case DressedMeshes::ROBE_INNER_SKIRT: return skirt_material(_look.whole("robe"), _body.is_male, true);
    case DressedMeshes::ROBE_TRIMS: return robe_trim_material(_look.whole("robe"), _body.is_male);
    case DressedMeshes::OUTFIT: return linen_material();
    default: return plain_material(0.85f);
    }
}

// ---- Dressing ----

// Nobody else wears it or cuts from it.
static Shared<Mesh> own_mesh(Surface surface)
{
    Shared<Mesh> mesh = share<Mesh>(std::move(surface));
    mesh->pack();
    return mesh;
}

MeshInstance& LookFigure::_show(DressedMeshes::Piece piece, const Shared<Mesh>& mesh, Shared<Material> material)
{
    MeshInstance& part = _skeleton->add<MeshInstance>(DressedMeshes::NAMES[piece], mesh);
    part.material = std::move(material);
    part.skeleton = *_skeleton;
    part.skin = _body.skin;
    part.shadow = Visual::NONE; // the far version casts it
    part.extent = REACH;
    _parts.emplace_back(part);
    return part;
}

// Most people are never seen so near that it matters: it takes shape when it is drawn.
Shared<Mesh> LookFigure::_with_face(const Shared<Mesh>& common) const
{
    Surface empty;
    empty.material = common->surfaces[0].material;
    Shared<Mesh> mesh = share<Mesh>(std::move(empty));
    auto shaped = [common, &body = _body, face = FaceShape::of(static_cast<unsigned>(_options.face))] {
        Surface surface = common->surfaces[0];
        face.apply(surface, body.eye_height, body.is_male, body.bind("Head"));
        return surface;
    };
    mesh->make_surface = share<Function<Surface()>>(std::move(shaped));
    for (const Mesh::Far& far : common->far_versions)
        mesh->far_versions.push_back({far.from, _with_face(far.mesh)});
    return mesh;
}

void LookFigure::_dress()
{
    for (const Handle<MeshInstance>& part : _parts)
        if (part)
            part->remove();
    _parts.clear();
    _has_far_version = false;
    _waiting_far = nullptr;
    _far_away = 0;

    const DressedMeshes& meshes = DressedMeshes::of(_body, _worn());
    for (int i = 0; i < DressedMeshes::PIECES; ++i) {
        const auto piece = static_cast<DressedMeshes::Piece>(i);
        Shared<Mesh> mesh = meshes.pieces[piece];
        if (!mesh)
            continue;
        if (piece == DressedMeshes::HEAD || piece == DressedMeshes::MASK)
            mesh = _with_face(mesh);
        MeshInstance& part = _show(piece, mesh, _material_of(piece));
        if (piece == DressedMeshes::ARMBANDS || piece == DressedMeshes::POUCHES)
            part.tint = _color_of(piece);
    }
    for (const Model::Part& part : _body.model->parts) {
        const bool is_eyes = part.name == "Eyes", is_brows = part.name == "Eyebrows";
        if (!is_eyes && !is_brows)
            continue;
        Shared<Mesh> mesh = part.mesh;
        Shared<Material> material = mesh->surfaces[0].material;
        if (is_eyes)
            material = eyes_of(material, _look.text("eyecol"));
        if (is_eyes && _face) {
            const Color skin = skin_base(_body.is_male), tint = skin_tint(_look, _body.is_male);
            _face->set_looks(material, {skin.r * tint.r, skin.g * tint.g, skin.b * tint.b},
                tinted(_body.surface.material, tint, true));
            if (_face->has_own_eyes())
                continue;
        }
        if (std::string hair = _look.text("haircol"); is_brows && !hair.empty())
            material = tinted(material, written_color(hair));
        if (is_brows)
            mesh = _with_face(mesh);
        _show(DressedMeshes::HEAD, mesh, material);
    }
    _choose_distances();
    if (is_in_world()) // else ready() sees to the rest
        _paint_far();
    _put_on_hats();
    if (auto* sway = _skeleton->find<RobeSway>())
        sway->remove();
    if (meshes.pieces[DressedMeshes::ROBE_SKIRT])
        _skeleton->add<RobeSway>(*_skeleton);
}

// Helmet first, what is mounted on it, then a festive hat, on top of the helmet if need be.
void LookFigure::_put_on_hats()
{
    auto item = [this](const char* slot) { return CharLook::worn_index(_look, slot); };
    ClothingHelmet::remove(*_skeleton);
    ClothingFest::remove_hat(*_skeleton);
    if (item("helm") >= 0)
        if (Node3D* helmet = ClothingHelmet::put(*_skeleton, item("helm"))) {
            if (item("halter") >= 0)
                ClothingHelmet::put_lamp(*helmet);
            if (item("sicht") >= 0)
                ClothingHelmet::put_sight(*helmet);
        }
    const int hat = item("muetze") >= 0 ? 0 : item("cap") - CharLook::santa_index();
    if (hat >= 0) {
        ClothingFest::put_hat(*_skeleton, _options.has_team_hat ? _options.team_color : ClothingFest::HAT_RED, true,
            ClothingFest::HATS[hat]);
        if (item("helm") >= 0)
            ClothingFest::raise_hat(*_skeleton);
    }
}

// What a person is from afar, on the way there.
struct LookFigure::FarBody {
    FarPicture wanted;
    DressedMeshes::Far versions[DressedMeshes::FARS];
    Pixels picture;
    Shared<Mesh> meshes[DressedMeshes::FARS];

    void paint(const BodyMesh& body) // in any thread
    {
        picture = wanted.paint(body, versions);
        for (int i = 0; i < DressedMeshes::FARS; ++i)
            meshes[i] = own_mesh(std::move(versions[i].surface));
    }
};

// It takes some milliseconds, and many people may appear at once: done beside the main loop.
void LookFigure::_paint_far()
{
    const DressedMeshes& meshes = DressedMeshes::of(_body, _worn());
    _waiting_far = share<FarBody>();
    FarBody& far = *_waiting_far;
    FarPicture& wanted = far.wanted;
    for (int piece = 0; piece < DressedMeshes::PIECES; ++piece)
        wanted.stuffs[piece] = {_color_of(DressedMeshes::Piece(piece)), _cloth_of(DressedMeshes::Piece(piece))};
    Color& hair = wanted.stuffs[DressedMeshes::HAIR].tint;
    hair = hair.darkened(0.22); // as near by, where strands shade each other
    wanted.brows = _look.text("haircol").empty() ? BROWN : written_color(_look.text("haircol")).darkened(0.2);
    wanted.iris = _look.text("eyecol").empty() ? BROWN : written_color(_look.text("eyecol"));
    if (meshes.pieces[DressedMeshes::GLASS]) {
        const Color lens = lens_material(_look.whole("goggles"))->albedo;
        wanted.lens = lens.alpha(1 - (1 - lens.a) * (1 - lens.a)); // one looks through both of its faces
    }
    std::copy(std::begin(meshes.far), std::end(meshes.far), far.versions);
    for (DressedMeshes::Far& version : far.versions) {
        Surface& surface = version.surface;
        surface.colors.resize(surface.places.size());
        for (std::size_t corner = 0; corner < surface.colors.size(); ++corner) {
            const auto piece = static_cast<DressedMeshes::Piece>(version.pieces[corner]);
            const FarPicture::Stuff& stuff = wanted.stuffs[piece];
            const bool is_skin = piece == DressedMeshes::BODY || piece == DressedMeshes::HEAD;
            const Color own = is_skin ? WHITE : Color(surface.colors[corner]);
            const Color tint = has_far_picture(piece) ? WHITE : stuff.cloth < 0 ? stuff.tint : cloth_color(stuff.cloth);
            const float rough = piece == DressedMeshes::ARMBANDS ? 0.8f : 0.85f;
            surface.colors[corner] = Color{own.r * tint.r, own.g * tint.g, own.b * tint.b, rough};
        }
    }
    FarPicture::read_stuffs(_body);
    if (tree().keep<RenderSettings>().lacks_nothing) {
        far.paint(_body);
        return _show_far(far);
    }
    Workers::of(*this).add([far = _waiting_far, &body = _body] { far->paint(body); },
        [figure = Handle<LookFigure>(*this), far = _waiting_far] {
            if (figure && figure->_waiting_far == far) // else dressed anew meanwhile
                figure->_show_far(*far);
        });
}

void LookFigure::_show_far(FarBody& far)
{
    const DressedMeshes& meshes = DressedMeshes::of(_body, _worn());
    const bool has_skirt = meshes.pieces[DressedMeshes::ROBE_SKIRT] || meshes.pieces[DressedMeshes::OUTFIT];
    auto material = share<Material>(*plain_material(0.85f, has_skirt)); // coats may be open
    if (meshes.pieces[DressedMeshes::ROBE_TRIMS])                       // some glow
        material->hook = robe_trim_material(_look.whole("robe"), _body.is_male)->hook;
    material->roughness_in_alpha = material->hook != nullptr; // by it they are told from a blue armband
    material->picture = share<Texture>(std::move(far.picture));
    material->picture->repeats = false;
    material->picture->is_only_shown = true;
    _show(DressedMeshes::BODY, far.meshes[1], material).shadow = Visual::ONLY;
    far.meshes[0]->far_versions = {{0, far.meshes[1]}, {0, far.meshes[2]}};
    _show(DressedMeshes::BODY, far.meshes[0], material).shadow = Visual::CASTS;
    _waiting_far = nullptr;
    _has_far_version = true;
    _far_away = 0;
    _choose_distances();
}

// What is coarser takes over where it can't be told apart: that depends on the picture's lines.
void LookFigure::_choose_distances()
{
    static constexpr float FROM[][DressedMeshes::FARS] = {{3, 8, 18}, {8, 20, 40}, {12, 28, 55}};
    const float(&from)[DressedMeshes::FARS]
        = FROM[is_in_world() ? tree().keep<RenderSettings>().quality : RenderSettings::HIGH];
    if (from[0] == _far_away)
        return;
    _far_away = from[0];
    if (_face)
        _face->set_seen_to(_far_away);
    for (std::size_t i = 0; i < _parts.size(); ++i)
        if (MeshInstance* part = _parts[i].get()) { // the last one is for afar
            const bool is_far = _has_far_version && i + 1 == _parts.size();
            part->from = is_far ? from[0] : 0;
            part->to = is_far || !_has_far_version ? 0 : from[0]; // until it is painted people are fine from afar, too
            for (int k = 1; is_far && k < DressedMeshes::FARS; ++k)
                part->mesh->far_versions[std::size_t(k) - 1].from = from[k];
        }
}

// ---- Movement ----

void LookFigure::update(double seconds, const Motion& motion)
{
    _choose_distances();
    const bool stands = _lying.sit < 0.1 && _lying.amount < 0.1;
    const bool is_still = !motion.is_down && !motion.crouches && std::hypot(motion.speed, motion.side_speed) < 0.3;
    if (is_in_world())
        _animator->ground = _ground.feel(*_skeleton, stands ? _far_away : 0, is_still, seconds);
    _ground_shade.is_shown = !motion.flies && _lying.amount < 0.1 && _lying.sit < 0.1;
    if (_face)
        _face->sleeps = _lying.sleeps && _lying.amount > 0.5;
    _animator->update(seconds, motion);
}

Vector3 LookFigure::hand() const { return _skeleton->to_world(_animator->hand()); }
Vector3 LookFigure::muzzle() const { return _skeleton->to_world(_animator->muzzle()); }
Vector3 LookFigure::eye() const { return _skeleton->to_world(_animator->eye()); }
