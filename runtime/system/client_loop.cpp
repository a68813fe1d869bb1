#include "system/client_loop.h"

#include "base/letters.h"
#include "base/text.h"
#include "gui/robot.h"
#include "gui/screen.h"
#include "input/input.h"
#include "render/render_settings.h"
#include "render/renderer.h"
#include "scene/tree.h"
#include "system/command_line.h"
#include "system/device.h"
#include "system/display.h"
#include "system/frame_counter.h"
#include "system/give_back_memory.h"
#include "system/main_loop.h"
#include "system/sparse_blocks.h"
#include "system/window.h"

#include <SDL2/SDL.h>
#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <thread>

using Clock = std::chrono::steady_clock;

namespace {

// "walk.png" becomes "walk-03.png".
std::string numbered(const std::string& file, int number)
{
    const std::size_t dot = std::min(file.rfind('.'), file.size());
    return file.substr(0, dot) + format("-%02d", number) + file.substr(dot);
}

class Client {
public:
    Client(Tree& tree, Window& window)
        : _tree(tree)
        , _window(window)
        , _line(tree.keep<CommandLine>())
        , _display(tree.keep<Display>())
        , _input(tree.keep<Input>())
        , _screen(tree.root())
    {
    }

    void play();
    void take_pictures(const std::string& file);
    void wait_for_pictures(); // that the scene takes of itself

private:
    void _round(double seconds);
    bool _save(const std::string& file);
    void _name_unknown_switches();
    void _settle();

    Tree& _tree;
    Window& _window;
    const CommandLine& _line;
    Display& _display;
    Input& _input;
    Renderer _renderer;
    Screen _screen;
    FrameCounter _counter;
    const Function<bool(const SDL_Event&)> _interface
        = [this](const SDL_Event& event) { return _screen.handle(event); };
    Handle<Node> _scene;
    int _rounds_of_scene = 0;
    int _idle_rounds = 0; // without a picture that the scene wanted
    bool _is_saved = true;
};

void Client::_round(double seconds)
{
    for (SDL_Event event; _window.next_event(event);) {
        if (event.type == SDL_QUIT)
            MainLoop::quit(_tree);
        _input.handle(event, _interface);
    }
    _tree.advance(seconds);
    _window.fulfil(_display);
    if (_window.is_minimized() && _display.save_as.empty()) { // the game goes on, for the others in it
        std::this_thread::sleep_for(std::chrono::duration<double>(Tree::STEP));
        return;
    }
    _screen.resize(_display.width, _display.height, _display.interface_scale());
    _screen.update(seconds);
    _renderer.draw(_tree, _display.width, _display.height);
    _screen.draw(_renderer.frame_buffer());
    _window.show(_renderer.frame_buffer(), _display.width, _display.height);
    _counter.count(_display);
    ++_idle_rounds;
    if (_display.save_as.empty())
        return;
    _idle_rounds = 0;
    _is_saved = _save(std::exchange(_display.save_as, {}));
}

bool Client::_save(const std::string& file)
{
    const Pixels picture = _renderer.read();
    const int rows = static_cast<int>(static_cast<float>(picture.height) * _display.saved_share);
    const bool is_saved = write_png(file, picture.part(0, (picture.height - rows) / 2, picture.width, rows));
    if (!is_saved)
        warn("Bild lässt sich nicht speichern: %s", file);
    return is_saved;
}

// Of scenes; the game's own are read when their time comes.
void Client::_name_unknown_switches()
{
    for (const std::string& word : _line.unread())
        if (!_line.scene.empty())
            warn("Die Szene \"%s\" kennt den Schalter %s nicht.", _line.scene, word);
}

void Client::wait_for_pictures()
{
    constexpr int PATIENCE = 600;
    while (!MainLoop::is_ending(_tree)) {
        if (_idle_rounds == PATIENCE) {
            warn("Von dieser Szene gibt es keine Bilderserie, nur einzelne Bilder: --shot=DATEI.png");
            MainLoop::quit(_tree, 1);
        }
        _round(Tree::STEP);
        if (!_is_saved)
            MainLoop::quit(_tree, 1);
    }
    _name_unknown_switches();
}

void Client::take_pictures(const std::string& file)
{
    const auto has_ended = [this] { return MainLoop::is_ending(_tree); }; // Ctrl-C, or the scene itself
    Robot robot(_tree, _screen, [&](double seconds) {
        if (!has_ended())
            _round(seconds);
    });
    robot.wait(); // the scene is there now, and may ask for more rounds
    if (const int rounds = _line.whole("wait", _display.rounds_before_shot); rounds > 1)
        robot.wait((rounds - 1) * Tree::STEP);
    for (const std::string& order : split_list(_line.text("do"), ';'))
        if (has_ended())
            return;
        else if (order.starts_with("shot "))
            _save(order.substr(5));
        else if (!robot.act(order))
            warn("Das kann niemand tun: %s", order);
    const int count = _line.whole("shots");
    bool is_saved = true;
    for (int i = 0; i < std::max(count, 1) && is_saved; ++i) {
        robot.wait(i == 0 ? 0 : std::max(_line.whole("every", 10), 1) * Tree::STEP);
        if (has_ended())
            return;
        const std::string name = count > 0 ? numbered(file, i + 1) : file;
        is_saved = _save(name);
        if (is_saved)
            print("%s",
                _display.names_shot
                    ? "Bild gespeichert: " + name
                    : format("Bild gespeichert, %d FPS", static_cast<int>(std::lround(_display.frames_per_second))));
    }
    _name_unknown_switches();
    MainLoop::quit(_tree, is_saved ? 0 : 1);
}

void Client::_settle()
{
    if (_scene != _tree.scene())
        _rounds_of_scene = 0;
    _scene = _tree.scene();
    if (++_rounds_of_scene == 8) // the map stands, the loading cover still hides that the picture does, too
        give_back_memory();
}

void Client::play()
{
    const double pace = MainLoop::pace(_tree);
    int rounds = 0;
    for (auto last = Clock::now(); !MainLoop::is_ending(_tree);) {
        const auto start = Clock::now();
        if (++rounds == 60)
            _name_unknown_switches();
        _round(std::chrono::duration<double>(start - last).count() * pace);
        _settle();
        last = start;
        if (_display.most_frames > 0)
            std::this_thread::sleep_until(start
                + std::chrono::duration_cast<Clock::duration>(
                    std::chrono::duration<double>(1.0 / _display.most_frames)));
    }
}

} // namespace

bool ClientLoop::is_wanted(Tree& tree)
{
    const CommandLine& line = tree.keep<CommandLine>();
    return !line.headless && (Window::is_possible() || line.has("shot") || line.has("shots"));
}

std::string ClientLoop::picture_folder(const CommandLine& line)
{
    const std::string shot = line.text("shot"), shots = line.text("shots");
    if (!shot.empty())
        return lower_case(shot).ends_with(".png") ? "" : shot;
    return shots.find_first_not_of("0123456789") == std::string::npos ? "" : shots;
}

int ClientLoop::run(Tree& tree)
{
    const CommandLine& line = tree.keep<CommandLine>();
    const std::string shot = line.text("shot");
    const bool scene_takes_pictures = !picture_folder(line).empty();
    share_heap();
    use_sparse_blocks();

    Display& display = tree.keep<Display>();
    std::sscanf(line.text("resolution", line.text("size")).c_str(), "%dx%d", &display.width, &display.height);
    display.width = std::clamp(display.width, 16, 8192);
    display.height = std::clamp(display.height, 16, 8192);
    Window window(display, !shot.empty() || scene_takes_pictures);
    if (!window)
        return 1;
    tree.has_display = true;
    tree.keep<Device>().chip = window.chip();
    MainLoop::hear_signals();
    tree.keep<RenderSettings>().lacks_nothing = !shot.empty() || scene_takes_pictures;
    Client client(tree, window);
    if (scene_takes_pictures)
        client.wait_for_pictures();
    else if (!shot.empty())
        client.take_pictures(shot);
    else
        client.play();
    if (scene_takes_pictures || !shot.empty())
        MainLoop::quit(tree, 1); // interrupted: else they have ended it themselves
    return MainLoop::exit_code(tree);
}
