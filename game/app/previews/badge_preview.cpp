#include "game/app/previews/badge_preview.h"

#include "base/letters.h"
#include "base/text.h"
#include "game/app/previews/picture_series.h"
#include "game/app/previews/studio.h"
#include "game/looks/clothing/andenken.h"
#include "math/scalar.h"
#include "models/pixels.h"
#include "render/camera.h"
#include "render/offscreen_view.h"
#include "scene/tree.h"
#include "system/command_line.h"
#include "system/main_loop.h"

#include <algorithm>
#include <cmath>

static constexpr int PICTURE = 900;
static constexpr Color TEAM{0.2, 0.4, 0.9};
static constexpr Vector3 CHEST{0, 1.2f, 0};
static constexpr struct {
    const char* name;
    double degrees;
} SIDES[] = {{"vorn", 0}, {"links", 90}, {"rechts", -90}, {"hinten", 180}};

void BadgePreview::read_folder(CommandLine& line)
{
    if (line.has("shot") || line.has("shots") || line.has("models"))
        return;
    const auto folder = std::ranges::find_if(line.game, [](const auto& word) { return !word.starts_with("--"); });
    line.game.push_back("--shot=" + (folder == line.game.end() ? "/tmp" : *folder));
}

void BadgePreview::ready()
{
    add_studio(
        *this, {.background = {0.35, 0.4, 0.45}, .ambient = {0.7, 0.7, 0.7}, .sun_pitch = -40, .sun_yaw = 180 + 30});
    const CommandLine& line = tree().keep<CommandLine>();
    if (line.has("models"))
        return _write_models(line.text("models"));
    const bool is_full = line.has("voll"), has_carrier = line.has("traeger");
    const std::string sex = line.has("frau") ? "w" : line.has("mann") ? "m" : "";
    const std::string look = sex.empty() ? "" : format("sex=%s carrier=%d goggles=-1", sex, has_carrier ? 0 : -1);
    _figure = adopt(CharacterFigure::make({.look = look, .player_color = WHITE, .team_color = TEAM}));
    _figure->wear_badges(Andenken::of(*this), _badges(is_full), TEAM);
    _camera = add<Camera>("Fotograf");
    _camera->field_of_view = 40;
    _camera->make_current();
    _look_from(SIDES[0].degrees);
    if (const std::string folder = PictureSeries::folder(*this); has_display() && !folder.empty())
        _take_pictures(folder + "/andenken_" + sex + (has_carrier ? "traeger_" : "") + (is_full ? "voll_" : ""));
}

void BadgePreview::_look_from(double degrees)
{
    const double angle = radians(degrees);
    _camera->position = {float(std::sin(angle) * 1.9), 1.25f, float(-std::cos(angle) * 1.9)};
    _camera->look_at(CHEST);
}

void BadgePreview::_write_models(const std::string& folder)
{
    int failed = 0;
    for (const Andenken::Badge& badge : Andenken::of(*this).badges())
        if (const std::string file = folder + "/" + badge.model + ".glb"; !write_badge(badge.shape, file)) {
            warn("Modell lässt sich nicht speichern: %s", file);
            ++failed;
        }
    MainLoop::quit(tree(), failed ? 1 : 0);
}

std::string BadgePreview::_badges(bool all) const
{
    if (!all)
        return "arm_l=stein_fuhrwerk arm_r=vivianit_splitter brust=schweifstern_taler,schuetzenschnur "
               "schulter_l=rang_rekrut schulter_r=rang_rekrut";
    std::vector<std::string> badges;
    for (const Andenken::Badge& badge : Andenken::of(*this).badges())
        if (std::find(badge.slots.begin(), badge.slots.end(), "brust") != badge.slots.end())
            badges.push_back(badge.id);
    const std::string arm = joined(badges, ",");
    badges.resize(std::min<std::size_t>(badges.size(), 2));
    return format(
        "arm_l=%s arm_r=%s brust=%s schulter_l=rang_rekrut schulter_r=rang_rekrut", arm, arm, joined(badges, ","));
}

void BadgePreview::frame(double)
{
    if (_figure)
        _figure->update(0, {}); // it holds still
}

Task<> BadgePreview::_take_pictures(std::string start)
{
    OffscreenView& view = add<OffscreenView>("Bild", PICTURE, PICTURE);
    view.has_own_world = false;
    view.fineness = 2;
    view.camera = _camera;
    co_await after(0.5);
    for (const auto& side : SIDES) {
        _look_from(side.degrees);
        co_await after_frames(3);
        const std::string file = start + side.name + ".png";
        if (!write_png(file, view.read())) {
            warn("Bild lässt sich nicht speichern: %s", file);
            MainLoop::quit(tree(), 1);
            co_return;
        }
    }
    MainLoop::quit(tree());
}
