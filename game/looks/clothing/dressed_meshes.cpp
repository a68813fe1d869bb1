#include "game/looks/clothing/dressed_meshes.h"

#include "game/looks/clothing/boots.h"
#include "game/looks/clothing/collar.h"
#include "game/looks/clothing/garment.h"
#include "game/looks/clothing/headwear.h"
#include "game/looks/clothing/outfit.h"
#include "game/looks/clothing/robe.h"
#include "game/looks/clothing/robe_styles.h"
#include "math/scalar.h"
#include "models/model.h"
#include "models/simplify.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <mutex>
#include <tuple>
#include <unordered_map>

static constexpr struct {
    const char* file;
    bool is_male; // the head it was made on
} HAIRS[] = {{"velmo/haare/Hair_Long.gltf", false}, {"velmo/haare/Hair_SimpleParted.gltf", true},
    {"velmo/haare/Hair_Buns.gltf", false}, {"velmo/haare/Hair_Buzzed.gltf", true},
    {"velmo/haare/Hair_BuzzedFemale.gltf", false}};

const Model* hair_model(int hair)
{
    if (hair < 0 || hair >= static_cast<int>(std::size(HAIRS)))
        return nullptr;
    return Model::load(HAIRS[hair].file).get(); // the loader keeps it
}

std::string Worn::key(bool is_male) const
{
    std::string key = is_male ? "m" : "w";
    for (bool flag : {trousers, shirt, carrier, armbands, mask, gloves, cap, hat})
        key += flag ? '1' : '0';
    return key + std::to_string(boots) + "," + std::to_string(goggles) + "," + std::to_string(hair) + ","
        + std::to_string(robe) + "," + std::to_string(outfit);
}

bool has_far_picture(DressedMeshes::Piece piece)
{
    return piece <= DressedMeshes::CARRIER || piece == DressedMeshes::MASK;
}

bool is_collar(Vector3 place) { return place.y > 1.465f && place.y < 1.53f && std::fabs(place.x) < 0.1f; }

namespace {

void push_out(Surface& surface, float metres)
{
    for (std::size_t i = 0; i < surface.places.size(); ++i)
        surface.places[i] += surface.normals[i] * metres;
}

// For whoever is far away: the ragged ends of trousers stay inside boots and shirt.
void tuck_in_ends(Surface& cloth, float at_waist)
{
    for (std::size_t i = 0; i < cloth.places.size(); ++i) {
        const float y = cloth.places[i].y;
        const double inside = 1 - smooth_step(0.22, 0.29, y) + at_waist * smooth_step(0.88, 0.93, y);
        cloth.places[i] -= cloth.normals[i].flat() * float(0.016 * inside);
    }
}

// A piece as it looks with certain things worn over it, from near by and from two distances.
struct Made {
    Shared<Mesh> near;
    Surface far[DressedMeshes::FARS];
};

class Dresser {
public:
    Dresser(const BodyMesh& body, const Worn& worn, DressedMeshes& out) : _body(body), _worn(worn), _out(out) {}

    void dress()
    {
        _hidden.resize(_body.surface.places.size());
        _hidden_far.resize(_hidden.size());
        _room.resize(_hidden.size(), 1);
        // From the outermost layer inwards: each leaves out what those before it hide.
        if (_worn.robe >= 0)
            _add_robe();
        else if (_worn.armbands)
            _keep(DressedMeshes::ARMBANDS, 2 + _worn.shirt,
                [this] { return make_armbands(_body, _worn.shirt ? cut_shirt(_body).surface : _body.surface); });
        if (_worn.gloves)
            _add(DressedMeshes::GLOVES, cut_gloves(_body));
        if (_worn.carrier) {
            Garment carrier = cut_carrier(_body);
            _keep(DressedMeshes::POUCHES, 0, [&] { return make_pouches(carrier).surface; });
            _add(DressedMeshes::CARRIER, std::move(carrier));
        }
        if (_worn.shirt)
            _add(DressedMeshes::SHIRT, cut_shirt(_body));
        if (_worn.outfit >= 0)
            _add_outfit();
        if (_worn.boots >= 0)
            _add_boots(BOOT_COLORS[std::min(_worn.boots, 1)], std::min(_worn.boots, 1));
        if (_worn.trousers)
            _add(DressedMeshes::TROUSERS, cut_trousers(_body));
        if (_worn.mask)
            _add(DressedMeshes::MASK, cut_mask(_body));
        _add_skin();
        _add_hair();
        if (_worn.goggles >= 0) {
            const std::vector<Vector3> shown_hair = _worn.mask ? std::vector<Vector3>() : _hair;
            const int variant = _worn.goggles + (_worn.mask ? 0 : 4 + _worn.hair * 4 + 2 * (_worn.cap || _worn.hat));
            auto make = [&] { return _worn.goggles == 0 ? make_goggles(_body, shown_hair) : make_work_glasses(_body); };
            _keep(DressedMeshes::GOGGLES, variant, [&] { return simplified(welded(make().solid), FEWEST, FINE); });
            _keep(DressedMeshes::GLASS, _worn.goggles, [&] { return simplified(welded(make().glass), FEWEST, FINE); });
        }
        if (_worn.cap) {
            Surface without_seams;
            _keep(
                DressedMeshes::CAP, _worn.hair * 2 + (_worn.goggles == 0),
                [&] {
                    without_seams = welded(make_basecap(_body, _hair, _worn.goggles == 0, true));
                    return simplified(welded(make_basecap(_body, _hair, _worn.goggles == 0)), FEWEST, THIN);
                },
                &without_seams);
        }
    }

private:
    // As few triangles as keep the shape: this far away from it, in metres.
    static constexpr int FEWEST = 100;
    static constexpr float BELOW = 0.008f; // the next garment, so that no edge comes through when a leg swings back
    static constexpr float FACE = 0.00012f, THIN = 0.0004f, SKIN = 0.0014f, FINE = 0.0014f, COARSE = 0.0035f;

    // Made once for each variant and for all that can be worn over it.
    // For whoever is far away, filled in by `make`: `rough`, what to begin with, and `overlap`, more of it below other
    // garments. `cut_for_far`: what is shown there.
    template<class Make>
    void _keep(DressedMeshes::Piece piece, int variant, Make make, const Surface* rough = nullptr,
        const Surface* cut_for_far = nullptr, const Surface* overlap = nullptr)
    {
        static std::map<std::tuple<bool, int, int, std::size_t>, Made> pieces; // as lasting as models
        auto [entry, is_new]
            = pieces.try_emplace({_body.is_male, piece, variant, std::hash<std::vector<bool>>()(_hidden)});
        Made& made = entry->second;
        if (is_new) {
            Surface surface = make();
            if (cut_for_far && !surface.indices.empty()) {
                made.far[0] = cut_for_far[0];
                made.far[1] = cut_for_far[1];
                made.far[2] = simplified(made.far[1], FEWEST / 12, 0.02f);
                for (Surface& version : made.far)
                    version.texture_places.clear();
            } else if (!surface.indices.empty() && piece != DressedMeshes::GLASS) {
                Surface whole = rough ? *rough : surface;
                if (overlap)
                    whole.add(*overlap, {});
                _make_far(piece, whole, made.far);
            }
            if (!surface.indices.empty()) {
                made.near = share<Mesh>(std::move(surface));
                made.near->name = DressedMeshes::NAMES[piece];
                _add_step(piece, *made.near, rough ? *rough : made.near->surfaces[0]);
                made.near->surfaces[0].shrink();
                for (Mesh::Far& step : made.near->far_versions)
                    step.mesh->surfaces[0].shrink();
            }
            for (Surface& version : made.far)
                version.shrink();
        }
        if (!made.near)
            return;
        _out.pieces[piece] = made.near;
        for (int i = 0; i < DressedMeshes::FARS; ++i) {
            DressedMeshes::Far& far = _out.far[i];
            far.surface.add(made.far[i], {});
            far.pieces.resize(far.surface.places.size(), static_cast<std::uint8_t>(piece));
        }
    }

    // Three metres away hems and small bumps are smaller than a pixel.
    static void _add_step(DressedMeshes::Piece piece, Mesh& near, const Surface& without_hems)
    {
        if (near.triangles() < 3 * FEWEST || piece >= DressedMeshes::ROBE) // skirts need their corners to bend
            return;
        const bool keeps_border = piece <= DressedMeshes::TROUSERS; // they reach collar and boots
        const bool is_thick = piece == DressedMeshes::CARRIER || piece == DressedMeshes::BOOTS; // one would see through
        const bool is_fine
            = piece == DressedMeshes::HEAD || piece == DressedMeshes::MASK || piece == DressedMeshes::HAIR;
        Surface coarse = simplified(
            is_thick ? near.surfaces[0] : without_hems, FEWEST / 4, is_fine ? 0.0012f : 0.003f, nullptr, keeps_border);
        if (piece == DressedMeshes::HAIR || piece == DressedMeshes::CAP) // what is below them is coarser, too
            push_out(coarse, piece == DressedMeshes::CAP ? 0.004f : 0.002f);
        near.far_versions = {{3, share<Mesh>(std::move(coarse))}};
    }

    // As simplified() does it with bent knees: on a straight leg no corners would stay to bend it.
    Surface _simplified(const Surface& surface, int triangles, float error, bool keeps_border = false) const
    {
        constexpr double BLEND = 0.05, ANGLE = 1.2;
        const Vector3 left = _body.rig[_body.rig.find("calf_l")].at_rest.place;
        Surface bent = surface;
        for (Vector3& p : bent.places) {
            const float side = p.x < 0 ? -1 : 1;
            const Vector3 knee{left.x * side, left.y, left.z}, aslant = normalized(Vector3{1, 0, 0.5f * side});
            const double share = 1 - smooth_step(knee.y - BLEND, knee.y + BLEND, p.y);
            p = knee + Quaternion::about(aslant, float(ANGLE * share)) * (p - knee); // all sides of the leg fold
        }
        std::vector<std::uint32_t> kept;
        Surface fewer = simplified(bent, triangles, error, &kept, keeps_border);
        for (std::size_t i = 0; i < kept.size(); ++i)
            fewer.places[i] = surface.places[kept[i]];
        return fewer;
    }

    // Heads, hair and what is small stay finer than the rest. Skin and sewn cloth keep their places on the picture.
    void _make_far(DressedMeshes::Piece piece, const Surface& surface, Surface (&far)[DressedMeshes::FARS]) const
    {
        struct Errors {
            float near, far;
        };
        const auto errors = [piece]() -> Errors {
            switch (piece) {
            case DressedMeshes::HEAD: return {0.003f, 0.01f};
            case DressedMeshes::MASK: return {0.006f, 0.012f};
            case DressedMeshes::BODY: return {0.0075f, 0.035f}; // hands keep their fingers
            case DressedMeshes::CAP: return {0.003f, 0.013f};
            case DressedMeshes::HAIR: return {0.0042f, 0.013f};
            case DressedMeshes::GOGGLES: return {0.0034f, 0.012f};
            case DressedMeshes::ARMBANDS: return {0.0055f, 0.014f};
            case DressedMeshes::BOOTS: return {0.007f, 0.022f};
            case DressedMeshes::ROBE_TRIMS: return {0.0105f, 0.0185f};
            case DressedMeshes::CARRIER: return {0.013f, 0.03f};
            default: return {0.0102f, 0.03f};
            }
        }();
        const bool is_flat = has_far_picture(piece);
        far[0] = _simplified(is_flat ? surface : joined(surface), FEWEST / 4, errors.near,
            piece == DressedMeshes::TROUSERS            // their hems reach the boots
                || piece == DressedMeshes::BOOTS        // one would see through above the sole
                || piece == DressedMeshes::ROBE_TRIMS); // ribbons follow the skirt
        const bool is_over
            = piece == DressedMeshes::ARMBANDS || piece == DressedMeshes::CAP || piece == DressedMeshes::ROBE_TRIMS;
        const bool is_tight = piece == DressedMeshes::HAIR || piece == DressedMeshes::BOOTS;
        if (is_over || is_tight) // what is rough below it must not come through
            push_out(far[0], is_over ? 0.007f : 0.004f);
        if (piece == DressedMeshes::TROUSERS)
            tuck_in_ends(far[0], 0.8f);
        far[1] = _simplified(far[0], FEWEST / 8, errors.far, piece == DressedMeshes::ROBE_TRIMS);
        far[2] = _simplified(far[1], FEWEST / 12, errors.far * 1.8f);
        if (piece == DressedMeshes::BOOTS) // else whole shafts would shine in the sun like their upper edge
            for (int i : {0, 1, 2})
                far[i].make_normals();
        if (piece == DressedMeshes::HAIR || piece == DressedMeshes::CAP) // flat sides cut into what is below
            for (int i : {1, 2})
                push_out(far[i], (piece == DressedMeshes::CAP ? 0.011f : 0.006f) * float(i));
        if (!is_flat)
            for (Surface& version : far)
                version.texture_places.clear();
    }

    // Adds a garment without what is hidden already, then hides what lies below it.
    void _add(DressedMeshes::Piece piece, Garment garment, int variant = 0)
    {
        _tuck_in(garment);
        Surface rough, overlap;
        _keep(
            piece, variant,
            [&] {
                overlap = _margin(garment.surface, &garment.corners);
                return _cut_away(garment,
                    piece == DressedMeshes::GLOVES     ? COARSE * 0.7f
                        : piece == DressedMeshes::MASK ? THIN // it is a face, too
                        : piece == DressedMeshes::ROBE ? COARSE * 2
                                                       : COARSE,
                    &rough, piece == DressedMeshes::SHIRT, piece == DressedMeshes::CARRIER);
            },
            &rough, nullptr, &overlap);
        _hide_below(garment);
    }

    // `rough`: the same without hems.
    Surface _cut_away(const Garment& garment, float error, Surface* rough = nullptr, bool has_sleeves = false,
        bool is_thick = false) const
    {
        std::vector<std::uint32_t> corners, kept;
        Surface shown = part_of(garment.surface, _shown(garment.surface.indices, &garment.corners), &corners);
        if (shown.indices.empty())
            return shown;
        shown = simplified(shown, FEWEST, error, &kept, true);
        for (std::size_t i = 0; i < kept.size(); ++i) {
            kept[i] = garment.corners[corners[kept[i]]];
            if (_hidden[kept[i]])
                shown.places[i] -= shown.normals[i] * BELOW;
        }
        if (rough)
            *rough = shown;
        if (rough && is_thick) { // without hems one would look in below its edges
            const std::vector<bool> inside = _without_border(_covered(garment));
            for (std::size_t i = 0; i < kept.size(); ++i)
                if (!inside[_body.twins[kept[i]]] && !is_collar(rough->places[i]))
                    rough->places[i] -= rough->normals[i] * 0.017f;
        }
        close_hems(_body, garment, shown, kept);
        if (has_sleeves && !_worn.gloves)
            line_cuffs(_body, shown);
        if (has_sleeves && !_worn.carrier) { // its straps lie there
            const Surface collar = make_collar(garment.surface);
            shown.add(collar, {});
            if (rough)
                rough->add(collar, {});
        }
        return shown;
    }

    // A strip more of it below other garments, for whoever is far away: coarse borders must overlap.
    Surface _margin(const Surface& whole, const std::vector<std::uint32_t>* corners_of_body = nullptr) const
    {
        std::vector<bool> is_border(whole.places.size());
        std::vector<std::uint32_t> strip, kept;
        auto is_in = [&](const std::vector<bool>& hidden, const std::uint32_t* t) {
            return std::all_of(
                t, t + 3, [&](std::uint32_t i) { return hidden[corners_of_body ? (*corners_of_body)[i] : i]; });
        };
        for (std::size_t i = 0; i + 2 < whole.indices.size(); i += 3) {
            const std::uint32_t* t = &whole.indices[i];
            if (!is_in(_hidden, t))
                is_border[t[0]] = is_border[t[1]] = is_border[t[2]] = true;
            else if (!is_in(_hidden_far, t))
                strip.insert(strip.end(), t, t + 3);
        }
        Surface surface = part_of(whole, strip, &kept);
        for (std::size_t i = 0; i < kept.size(); ++i)
            if (!is_border[kept[i]] || (corners_of_body && _hidden[(*corners_of_body)[kept[i]]]))
                surface.places[i] -= surface.normals[i] * BELOW;
        return surface;
    }

    std::vector<bool> _covered(const Garment& garment) const
    {
        std::vector<bool> covered(_hidden.size());
        for (std::uint32_t corner : garment.corners)
            covered[_body.twins[corner]] = true;
        return covered;
    }

    void _hide_below(const Garment& garment)
    {
        const std::vector<bool> inside = _without_border(_without_border(_covered(garment)));
        const std::vector<bool> deep_inside = _without_border(inside);
        for (std::size_t i = 0; i < _hidden.size(); ++i)
            if (inside[_body.twins[i]] && !is_collar(_body.surface.places[i])) {
                _hidden[i] = true;
                _hidden_far[i] = _hidden_far[i] || deep_inside[_body.twins[i]];
            }
    }

    void _hide(std::size_t corner) { _hidden[corner] = _hidden_far[corner] = true; }

    // Under another garment cloth lies closer to the skin than that one does.
    void _tuck_in(Garment& garment)
    {
        constexpr float GAP = 0.007f;
        const std::vector<float> before = _room; // corners at the same place must stay there
        for (std::size_t i = 0; i < garment.corners.size(); ++i) {
            const std::uint32_t corner = garment.corners[i];
            if (is_collar(_body.surface.places[corner]))
                continue;
            const Vector3 out = _body.surface.normals[corner];
            Vector3& place = garment.surface.places[i];
            const std::uint32_t twin = _body.twins[corner];
            const float away = dot(place - _body.surface.places[corner], out);
            if (away > before[twin])
                place -= out * (away - before[twin]);
            _room[twin] = std::max(std::min(away, before[twin]) - GAP, 0.001f);
        }
    }

    void _add_robe()
    {
        const RobeStyle& style = robe_style(_worn.robe, _body.is_male);
        const Robe robe = make_robe(_body, style);
        auto keep = [&](DressedMeshes::Piece piece, const Surface& surface, const Surface* for_far = nullptr) {
            _keep(
                piece, _worn.robe, [&] { return surface.indices.empty() ? surface : _fewer(surface); }, nullptr,
                for_far);
        };
        if (_worn.armbands)
            _keep(DressedMeshes::ARMBANDS, _worn.robe + 4, [&] { return robe.armbands; });
        _keep(
            DressedMeshes::ROBE_TRIMS, _worn.robe, [&] { return simplified(robe.trims, 900, 0.002f, nullptr, true); },
            &robe.far_trims);
        keep(DressedMeshes::ROBE_SKIRT, robe.skirt, robe.far_skirts);
        keep(DressedMeshes::ROBE_INNER_SKIRT, robe.inner_skirt, robe.far_inner_skirts);
        _add(DressedMeshes::ROBE, robe.coat, _worn.robe);
        _add(DressedMeshes::ROBE_INNER, robe.inner, _worn.robe);
        if (!style.is_open || !_body.is_male) // below an open gown there is a closed skirt
            _hide_legs(style.hem);
    }

    // Enough corners stay for a skirt to bend.
    static Surface _fewer(const Surface& surface) { return simplified(surface, 900, FINE, nullptr, true); }

    void _hide_legs(float hem) // of a skirt that closes round them
    {
        for (std::size_t i = 0; i < _hidden.size(); ++i)
            if (_body.surface.places[i].y > hem + 0.12f
                && (_body.parts[i] == BodyPart::THIGH || _body.parts[i] == BodyPart::CALF
                    || (_body.parts[i] == BodyPart::PELVIS && _body.surface.places[i].y < 0.98f)))
                _hide(i);
    }

    void _add_outfit()
    {
        Outfit outfit = make_outfit(_body, _worn.outfit);
        Surface all = _body.is_male ? _fewer(outfit.loose) : outfit.loose; // an apron must lie as its skirt does
        if (outfit.hem < 1)                                                // the shirt ends inside the skirt
            for (std::size_t i = 0; i < _hidden.size(); ++i)
                if (_body.parts[i] <= BodyPart::PELVIS && _body.surface.places[i].y < 1.01f)
                    _hide(i);
        for (Garment& layer : outfit.layers) {
            _tuck_in(layer);
            Surface without_hems;
            all.add(_cut_away(layer, _body.is_male ? COARSE : COARSE * 0.6f, &without_hems), {});
            tuck_in_ends(without_hems, 0);
            for (int i : {0, 1})
                outfit.far_loose[i].add(_simplified(without_hems, FEWEST / 4, i ? 0.018f : 0.01f, i == 0), {});
            _hide_below(layer);
        }
        all.texture_places.clear();
        _hide_legs(outfit.hem);
        _keep(
            DressedMeshes::OUTFIT, _worn.outfit, [&] { return all; }, nullptr, outfit.far_loose);
        _add_boots(outfit.boots, 2 + _worn.outfit);
    }

    void _add_boots(const BootColors& colors, int color)
    {
        Surface leather;
        _keep(
            DressedMeshes::BOOTS, color,
            [&] {
                const Boots boots = make_boots(_body, colors);
                leather = simplified(boots.leather, FEWEST, THIN);
                Surface all = leather;
                all.add(boots.laces, {});
                return all;
            },
            &leather);
        for (std::size_t i = 0; i < _hidden.size(); ++i)
            if (_body.parts[i] == BodyPart::FOOT
                || (_body.parts[i] == BodyPart::CALF && _body.surface.places[i].y < 0.19f))
                _hide(i);
    }

    // Only corners all of whose triangles are covered.
    std::vector<bool> _without_border(const std::vector<bool>& covered) const
    {
        std::vector<bool> inside = covered;
        const std::vector<std::uint32_t>& all = _body.surface.indices;
        for (std::size_t i = 0; i + 2 < all.size(); i += 3) {
            const std::uint32_t t[] = {_body.twins[all[i]], _body.twins[all[i + 1]], _body.twins[all[i + 2]]};
            if (!covered[t[0]] || !covered[t[1]] || !covered[t[2]])
                inside[t[0]] = inside[t[1]] = inside[t[2]] = false;
        }
        return inside;
    }

    std::vector<std::uint32_t> _shown(
        const std::vector<std::uint32_t>& indices, const std::vector<std::uint32_t>* corners) const
    {
        std::vector<std::uint32_t> shown;
        auto is_hidden = [&](std::uint32_t index) { return _hidden[corners ? (*corners)[index] : index]; };
        for (std::size_t i = 0; i + 2 < indices.size(); i += 3)
            if (!is_hidden(indices[i]) || !is_hidden(indices[i + 1]) || !is_hidden(indices[i + 2]))
                shown.insert(shown.end(), indices.begin() + i, indices.begin() + i + 3);
        return shown;
    }

    // The head apart: its shape is everybody's own.
    void _add_skin()
    {
        std::vector<std::uint32_t> head, rest, neck;
        const std::vector<std::uint32_t> shown = _shown(_body.surface.indices, nullptr);
        for (std::size_t i = 0; i + 2 < shown.size(); i += 3) {
            const std::uint32_t* t = &shown[i];
            const bool is_head
                = std::any_of(t, t + 3, [this](std::uint32_t corner) { return _body.parts[corner] == BodyPart::HEAD; });
            std::vector<std::uint32_t>& part = is_head ? head : rest;
            part.insert(part.end(), t, t + 3);
            if (!is_head && _body.surface.places[*t].y > _body.eye_height - 0.15f)
                neck.insert(neck.end(), t, t + 3);
        }
        auto keep = [&](DressedMeshes::Piece piece, const std::vector<std::uint32_t>& part, float error) {
            if (part.empty())
                return;
            Surface overlap;
            auto make = [&] {
                overlap = piece == DressedMeshes::HEAD ? part_of(_body.surface, neck) : _margin(_body.surface);
                Surface skin = part_of(_body.surface, part);
                overlap.extra[0].clear();
                skin.extra[0].clear();
                return simplified(skin, FEWEST, error, nullptr, true);
            };
            _keep(piece, 0, make, nullptr, nullptr, &overlap);
        };
        keep(DressedMeshes::HEAD, head, FACE);
        keep(DressedMeshes::BODY, rest, SKIN);
    }

    // Hair files have bones of their own; its skin is fitted by name, so only the order of the binds differs.
    void _add_hair()
    {
        const Model* model = hair_model(_worn.hair);
        const Model::Part* part = nullptr;
        if (model)
            for (const Model::Part& candidate : model->parts)
                if (candidate.mesh && candidate.skin && !part)
                    part = &candidate;
        if (!part)
            return;
        Surface hair = part->mesh->surfaces[0];
        const int theirs = model->rig->find("Head"), ours = _body.rig.find("Head");
        if (theirs < 0 || ours < 0)
            return;
        const Vector3 moved = _body.rig[ours].at_rest.place - (*model->rig)[theirs].at_rest.place;
        const float larger = BodyMesh::head_size(_body.is_male) / BodyMesh::head_size(HAIRS[_worn.hair].is_male);
        const Vector3 eyes{0, _body.eye_height, 0};
        for (Vector3& place : hair.places)
            place = eyes + (place + moved - eyes) * larger;
        for (std::uint16_t& joint : hair.joints)
            joint = _body.bind(part->skin->binds[joint].bone);
        const bool is_pressed = _worn.cap || _worn.hat;
        if (is_pressed)
            press_hair(_body, hair.places);
        _hair = hair.places;
        if (!_worn.mask)
            _keep(DressedMeshes::HAIR, _worn.hair * 2 + is_pressed, [&] {
                return simplified(hair, FEWEST,
                    _worn.hair >= FIRST_SHAVED ? THIN
                        : is_pressed           ? FINE * 1.4f
                                               : FINE * 1.9f);
            });
    }

    const BodyMesh& _body;
    const Worn& _worn;
    DressedMeshes& _out;
    std::vector<bool> _hidden;     // by corner of the body
    std::vector<bool> _hidden_far; // the same for whoever is far away: coarse borders must overlap
    std::vector<float> _room;      // by corner: between the skin and the innermost garment so far
    std::vector<Vector3> _hair;
};

struct {
    std::mutex sewing;                                     // one after another: pieces are shared
    std::mutex lock;                                       // for what follows, never long
    std::unordered_map<std::string, DressedMeshes> meshes; // as lasting as models
} known;

const DressedMeshes* find_known(const std::string& key)
{
    std::lock_guard guard(known.lock);
    const auto entry = known.meshes.find(key);
    return entry == known.meshes.end() ? nullptr : &entry->second;
}

} // namespace

bool DressedMeshes::is_known(const BodyMesh& body, const Worn& worn) { return find_known(worn.key(body.is_male)); }

const DressedMeshes& DressedMeshes::of(const BodyMesh& body, const Worn& worn)
{
    const std::string key = worn.key(body.is_male);
    if (const DressedMeshes* meshes = find_known(key))
        return *meshes;
    std::lock_guard sewing(known.sewing);
    if (const DressedMeshes* meshes = find_known(key)) // by whoever sewed just now
        return *meshes;
    DressedMeshes made;
    Dresser(body, worn, made).dress();
    for (Far& far : made.far)
        far.surface.shrink();
    std::lock_guard guard(known.lock);
    return known.meshes.try_emplace(key, std::move(made)).first->second;
}
