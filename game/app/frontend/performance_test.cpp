#include "game/app/frontend/performance_test.h"

#include "base/calendar.h"
#include "base/letters.h"
#include "base/text.h"
#include "files/content.h"
#include "files/file.h"
#include "game/app/frontend/main_menu.h"
#include "game/core/developer_mode.h"
#include "game/core/game_world.h"
#include "game/core/graphics_settings.h"
#include "game/core/layers.h"
#include "game/core/spawn_points.h"
#include "game/core/teams.h"
#include "game/core/themes.h"
#include "game/play/player/player_character.h"
#include "gui/gui.h"
#include "input/keys.h"
#include "math/scalar.h"
#include "physics/physics_world.h"
#include "render/camera.h"
#include "render/render_settings.h"
#include "scene/tree.h"
#include "system/command_line.h"
#include "system/device.h"
#include "system/display.h"
#include "system/main_loop.h"

#include <algorithm>
#include <numeric>

namespace {

constexpr double WARMUP = 1.5, SPOT_TIME = 1.5, SPOT_SKIP = 0.3; // seconds
constexpr double MIN_AVG_FPS = 40, MIN_LOW_FPS = 25;
constexpr double TURN_DEGREES_PER_SECOND = 24;
constexpr float CAMERA_HEIGHT = 3;
constexpr int STEP_COUNT = int(std::size(GraphicsSettings::STEPS));
constexpr int SIDES = 4; // of each spot

MainMenu* menu_of(Tree& tree) { return tree.root().find<MainMenu>(); }

} // namespace

bool PerformanceTest::can_run(Tree& tree)
{
    const MainMenu* menu = menu_of(tree);
    return tree.has_display && tree.scene<GameWorld>() && menu && menu->is_visible()
        && !tree.root().first(LOCAL_PLAYER);
}

bool PerformanceTest::start(Tree& tree)
{
    if (!can_run(tree))
        return false;
    tree.scene()->add<PerformanceTest>();
    return true;
}

PerformanceTest::PerformanceTest() : Layer(90, "Leistungstest")
{
    steered_by_keys();
    add(_status).centre().font(22).outline(5).pin(At::TOP, 0, 24);
}

void PerformanceTest::ready()
{
    GameWorld& world = world_of(*this);
    _before = tree().keep<GraphicsSettings>().snapshot();
    _waited_for_screen = std::exchange(tree().keep<Display>().waits_for_screen, false);
    menu_of(tree())->visible(false);
    for (int team = 0; team < Teams::COUNT; ++team) {
        const Vector3 spawn = team_spawn(world, team);
        const RayHit ground = physics(*this).ray(spawn + UP * 80, spawn - UP * 80, WORLD);
        _spots.push_back((ground ? ground.point : spawn) + UP * CAMERA_HEIGHT);
    }
    _camera = world.add<Camera>("PerformanceCamera");
    _camera->make_current();
    _is_running = true;
    _begin_step(0);
    tree().keep<RenderSettings>().lacks_nothing = true;
}

void PerformanceTest::leave_world()
{
    if (_is_running) // the world went while it ran
        _restore_settings();
}

void PerformanceTest::_restore_settings()
{
    GraphicsSettings& settings = tree().keep<GraphicsSettings>();
    settings.restore(_before);
    settings.apply();
    settings.apply_vegetation();
    settings.save_settings(); // F11 and the dialog that started this have saved a step's values
    tree().keep<Display>().waits_for_screen = _waited_for_screen;
    tree().keep<RenderSettings>().lacks_nothing = false;
}

// The menu has hidden the town, and on every machine its first pictures take long: they don't count.
bool PerformanceTest::_looks_round()
{
    const int last = SIDES * int(_spots.size());
    if (_pictures > last)
        return false;
    if (_pictures < last) {
        _show_spot(_pictures / SIDES);
        _camera->rotation.y = float(TAU * (_pictures % SIDES) / SIDES);
    } else {
        tree().keep<RenderSettings>().lacks_nothing = false;
        _begin_step(0);
    }
    ++_pictures;
    return true;
}

void PerformanceTest::_begin_step(int step)
{
    _step = step;
    _spot = -1;
    _time = 0;
    _frame_times.clear();
    tree().keep<GraphicsSettings>().apply_step(step);
    tree().keep<Display>().most_frames = 0;
    _show_spot(0);
}

void PerformanceTest::_show_spot(int spot)
{
    _yaw = 0;
    _camera->position = _spots[std::size_t(spot)];
    _camera->rotation = {float(radians(-6)), 0, 0};
}

void PerformanceTest::frame(double seconds)
{
    if (!_is_running || !_camera)
        return;
    _status->text(format("Leistung wird geprueft ... Stufe %d von %d (%s)\n%.0f Bilder/s   (Esc bricht ab)", _step + 1,
        STEP_COUNT, GraphicsSettings::STEPS[_step].name, tree().keep<Display>().frames_per_second));
    if (_looks_round())
        return;
    _time += seconds;
    _yaw += radians(TURN_DEGREES_PER_SECOND) * seconds;
    _camera->rotation.y = float(_yaw);
    if (_spot >= 0 && _time > SPOT_SKIP)
        _frame_times.push_back(seconds);
    if (_time < (_spot < 0 ? WARMUP : SPOT_TIME))
        return;
    _time = 0;
    if (++_spot < int(_spots.size()))
        return _show_spot(_spot);
    _results.push_back(judge(_step, std::move(_frame_times)));
    if (_results.back().ok && _step + 1 < STEP_COUNT)
        _begin_step(_step + 1);
    else
        _finish(false);
}

PerformanceTest::StepResult PerformanceTest::judge(int step, std::vector<double> times)
{
    std::sort(times.begin(), times.end());
    const double count = double(times.size());
    const double mean = std::accumulate(times.begin(), times.end(), 0.0) / std::max(count, 1.0);
    const double slow = times.empty() ? 1 : times[std::min(std::size_t(0.99 * count), times.size() - 1)];
    StepResult result{step, 1 / std::max(times.empty() ? 1 : mean, 0.0001), 1 / std::max(slow, 0.0001), int(count)};
    result.ok = result.avg >= MIN_AVG_FPS && result.low >= MIN_LOW_FPS;
    return result;
}

void PerformanceTest::_finish(bool aborted)
{
    _is_running = false;
    _restore_settings();
    if (_camera)
        _camera->remove();
    if (MainMenu* menu = menu_of(tree()))
        menu->visible(true);
    int best = 0;
    for (const StepResult& result : _results)
        if (result.ok)
            best = result.step;
    _write_log(aborted, best);
    _status->remove();
    if (!aborted)
        return _show_result(best);
    finished(false);
    remove();
}

void PerformanceTest::_write_log(bool aborted, int best) const
{
    const Display& display = tree().keep<Display>();
    std::string text = format("--- %s %s ---\nGeraet: %s | %s | Grafik %s | Fenster (%d, %d) | Pi-Profil: %s\n",
        replaced(date_time_text(local_moment(unix_time())), " ", "T"), aborted ? "ABGEBROCHEN" : "Test",
        Device::model(), Device::system(), tree().keep<Device>().chip, display.width, display.height,
        tree().keep<GraphicsSettings>().is_pi() ? "true" : "false");
    for (const StepResult& r : _results)
        text += format("Stufe %d %s: avg %.1f, langsamste 1%% %.1f, Bilder %d, %s\n", r.step + 1,
            GraphicsSettings::STEPS[r.step].name, r.avg, r.low, r.frames, r.ok ? "ok" : "zu langsam");
    append_file(user_path("performance.log"), text + format("Empfehlung: Stufe %d\n", best + 1));
}

void PerformanceTest::_show_result(int best)
{
    theme(game_theme(false));
    add<Shade>(0.82);
    Panel& panel = add<Panel>(12).width(620).pin(At::CENTRE).shrink_to_fit({1, 1}, {0, 16});
    panel.look(Look::plain({0.09, 0.11, 0.14, 0.98}, theme().good, 1, 8, 16));
    panel.add<Label>("Ergebnis des Leistungstests").font(24).bold().color(theme().title);
    bool has_passed = false;
    for (const StepResult& r : _results) {
        has_passed |= r.ok;
        panel
            .add<Label>(format("%s %-9s  Ø %3d Bilder/s, langsamste 1 %%: %3d", r.ok ? "✔" : "✘",
                GraphicsSettings::STEPS[r.step].name, int(r.avg), int(r.low)))
            .text_style({.size = 15, .color = r.ok ? theme().good : theme().bad, .face = Typeface::COLUMNS});
    }
    panel
        .add<Label>(has_passed ? format("Empfohlen: Stufe \"%s\".", GraphicsSettings::STEPS[best].name)
                               : "Schon die sparsamste Stufe schafft keine ruhigen 30 Bilder pro Sekunde. Du kannst "
                                 "sie trotzdem nehmen.")
        .wrap();
    const auto decide = [this, best](bool takes) {
        GraphicsSettings& settings = tree().keep<GraphicsSettings>();
        if (takes)
            settings.apply_step(best);
        settings.test_state = GraphicsSettings::DECIDED;
        settings.save_settings();
        finished(takes);
        remove();
    };
    Row& buttons = panel.add<Row>(10).equal();
    buttons.add<Button>("Übernehmen").look(Theme::PRIMARY).on_press([decide] { decide(true); });
    buttons.add<Button>("Verwerfen").on_press([decide] { decide(false); });
    if (const std::string file = tree().keep<CommandLine>().text("leistung-bild");
        !file.empty() && developer_mode(*this))
        _save_picture(file);
}

Task<> PerformanceTest::_save_picture(std::string file)
{
    co_await after(0.8);
    Display& display = tree().keep<Display>();
    display.save_as = file;
    co_await after_frames(2);
    print("Leistungstest-Bild: (%d, %d), %s", display.width, display.height, file_exists(file) ? "OK" : "Fehler");
    MainLoop::quit(tree());
}

bool PerformanceTest::key(const Key& key)
{
    if (_is_running && (key.code == Keys::ESCAPE || key.code == Keys::BACK))
        _finish(true);
    return true;
}
