#pragma once

#include "base/value.h"
#include "game/looks/clothing/dressed_meshes.h"
#include "game/looks/figures/char_lying.h"
#include "game/looks/figures/character_figure.h"
#include "game/looks/figures/face_life.h"
#include "game/looks/figures/ground_below.h"
#include "game/looks/figures/person_animator.h"

class GroundShade;
class MeshInstance;

// A person as its look says: body, face, hair and clothes, moved by clips. Meshes and materials are shared by all that
// are dressed alike, so the second one costs next to nothing.
class LookFigure : public CharacterFigure {
public:
    struct Options {
        Color team_color = CLEAR;  // of the armbands instead of the look's
        bool looks_around = false; // head towards the local player
        bool moves_eyes = false;
        bool blinks = false;
        bool strokes_hair = false;
        bool is_relaxed = false; // breathes slower
        double gaze_range = 8;
        bool has_team_hat = false; // a festive one in the team's colour
        int face = 0;              // people of equal looks differ by this
    };
    static Options options_from(const Record& npc); // from its definition

    static bool available();                                                    // bodies and clips are there
    static Owned<LookFigure> build(const Record& look, const Options& options); // nothing when impossible
    // Whether its meshes stand already; has_team: it will be built with a team's colour.
    static bool is_cheap(const Record& look, bool has_team = false);
    // The same, and has them made beside the main loop: ask again with the next picture.
    static bool is_sewn(const Node& node, const Record& look, bool has_team = false);

    const Record& look() const { return _look; }
    void set_look(Record look); // dressed anew where it stands
    void apply_slot(std::string_view slot, int item);

    Skeleton& skeleton() { return *_skeleton; }
    PersonAnimator& animator() { return *_animator; }
    CharLying& lying() { return _lying; } // also sits and waves

    void update(double seconds, const Motion& motion) override;
    void fire_shot() override { _animator->fire_shot(); }
    void show_item(ItemKind item, bool is_there) override { _animator->show_item(item, is_there); }
    void set_team_color(Color color) override;
    void hide_body(bool is_hidden) override;
    Vector3 hand() const override;
    Vector3 muzzle() const override;
    Vector3 eye() const override;

private:
    LookFigure(const BodyMesh& body, Options options);
    void ready() override;
    void _stroke_hair_later();
    Worn _worn() const;
    void _dress();
    struct FarBody;
    void _paint_far();
    void _show_far(FarBody& far);
    void _put_on_hats();
    MeshInstance& _show(DressedMeshes::Piece piece, const Shared<Mesh>& mesh, Shared<Material> material);
    int _cloth_of(DressedMeshes::Piece piece) const; // -1: of another stuff
    Shared<Mesh> _with_face(const Shared<Mesh>& common) const;
    Color _color_of(DressedMeshes::Piece piece) const;
    Shared<Material> _material_of(DressedMeshes::Piece piece) const;
    void _set_size();
    void _choose_distances();

    const BodyMesh& _body;
    Options _options;
    Record _look;
    Node3D& _model;
    Skeleton* _skeleton;
    Owned<PersonAnimator> _animator;
    CharLying _lying;
    Owned<FaceLife> _face;                    // only for people whom one meets
    std::vector<Handle<MeshInstance>> _parts; // what is worn and the skin
    GroundShade& _ground_shade;
    bool _has_far_version = false; // the last part
    Shared<FarBody> _waiting_far;  // while it is painted
    GroundBelow _ground;
    float _far_away = 0; // metres: from there on one mesh for all
};
