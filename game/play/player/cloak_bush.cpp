#include "game/play/player/cloak_bush.h"

#include "base/random.h"
#include "base/text.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_look.h"
#include "gui/layer.h"
#include "gui/picture.h"
#include "math/scalar.h"
#include "models/model.h"
#include "render/mesh_instance.h"

constexpr float HEIGHT = 1.8f;
constexpr Color SHIMMER{0.1, 0.4, 0.12, 0.1};

CloakBush::CloakBush(PlayerCharacter& player) : Node3D("TarnBusch"), _player(player) {}

void CloakBush::frame(double)
{
    const int wanted = _player.state.cloaked ? _player.state.cloak_bush : -1;
    if (std::exchange(_shown, wanted) == wanted)
        return;
    remove_children();
    if (wanted >= 0)
        _build();
}

void CloakBush::_build()
{
    const Shared<const Model> model = Model::load(format("objects/Strauch/Bush-0%d.glb", _shown % 4 + 1));
    if (!model)
        return;
    const Box3& box = model->bounds();
    const float size = box.size().y < 0.01f ? 1 : HEIGHT / box.size().y;
    Node3D& bush = adopt(build_model(*model, "Busch"));
    bush.scale = {size, size, size};
    bush.position = {-box.middle().x * size, -box.low.y * size, -box.middle().z * size};
    rotation.y = static_cast<float>(Random().real(0, 2 * PI));
    if (!_player.is_local())
        return;
    set_shadow(bush, Visual::ONLY);
    add<Layer>(0, "Tarnung").add<Tint>(SHIMMER).fill();
}
