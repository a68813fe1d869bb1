#include "system/client_loop.h"

#include "base/letters.h"
#include "base/text.h"
#include "gui/robot.h"
#include "gui/screen.h"
#include "input/input.h"
#include "render/renderer.h"
#include "scene/tree.h"
#include "system/command_line.h"
#include "system/device.h"
#include "system/display.h"
#include "system/large_pages.h"
#include "system/main_loop.h"
#include "system/window.h"

#include <SDL2/SDL.h>
#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <thread>

using Clock = std::chrono::steady_clock;

namespace {

double seconds_since(Clock::time_point start) { return std::chrono::duration<double>(Clock::now() - start).count(); }

// Frames a second over the last half second.
class FrameCounter {
public:
    void count(Display& display)
    {
        ++_frames;
        if (double seconds = seconds_since(_start); seconds >= 0.5) {
            display.frames_per_second = _frames / seconds;
            _frames = 0;
            _start = Clock::now();
        }
    }

private:
    Clock::time_point _start = Clock::now();
    int _frames = 0;
};

// "walk.png" becomes "walk-03.png".
std::string numbered(const std::string& file, int number)
{
    const std::size_t dot = std::min(file.rfind('.'), file.size());
    return file.substr(0, dot) + format("-%02d", number) + file.substr(dot);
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
    use_large_pages();

    Display& display = tree.keep<Display>();
    std::sscanf(line.text("size").c_str(), "%dx%d", &display.width, &display.height);
    display.width = std::clamp(display.width, 16, 8192);
    display.height = std::clamp(display.height, 16, 8192);
    Window window(display, !shot.empty() || scene_takes_pictures);
    if (!window)
        return 1;
    tree.has_display = true;
    tree.keep<Device>().chip = window.chip();
    Renderer renderer;
    Screen screen(tree.root());
    Input& input = tree.keep<Input>();
    const Function<bool(const SDL_Event&)> interface = [&](const SDL_Event& event) { return screen.handle(event); };
    FrameCounter counter;
    MainLoop::hear_signals();

    const auto save = [&](const std::string& file) {
        const bool is_saved = write_png(file, renderer.read());
        if (is_saved)
            print("Bild gespeichert, %d FPS", static_cast<int>(std::lround(display.frames_per_second)));
        else
            warn("Bild lässt sich nicht speichern: %s", file);
        return is_saved;
    };
    int idle_rounds = 0; // without a picture that the scene wanted
    const auto round = [&](double seconds) {
        for (SDL_Event event; window.next_event(event);) {
            if (event.type == SDL_QUIT)
                MainLoop::quit(tree);
            input.handle(event, interface);
        }
        tree.advance(seconds);
        window.fulfil(display);
        screen.resize(display.width, display.height, display.interface_scale());
        screen.update(seconds);
        renderer.draw(tree, display.width, display.height);
        screen.draw(renderer.frame_buffer());
        window.show(renderer.frame_buffer(), display.width, display.height);
        counter.count(display);
        ++idle_rounds;
        if (display.save_as.empty())
            return;
        idle_rounds = 0;
        if (!save(std::exchange(display.save_as, {})) && scene_takes_pictures)
            MainLoop::quit(tree, 1);
    };

    const auto name_unknown_switches = [&] { // of scenes; the game's own are read when their time comes
        for (const std::string& word : line.unread())
            if (!line.scene.empty())
                warn("Die Szene \"%s\" kennt den Schalter %s nicht.", line.scene, word);
    };

    if (scene_takes_pictures) {
        constexpr int PATIENCE = 600;
        while (!MainLoop::is_ending(tree)) {
            if (idle_rounds == PATIENCE) {
                warn("Von dieser Szene gibt es keine Bilderserie, nur einzelne Bilder: --shot=DATEI.png");
                MainLoop::quit(tree, 1);
            }
            round(Tree::STEP);
        }
        name_unknown_switches();
        return MainLoop::exit_code(tree);
    }
    if (!shot.empty()) {
        Robot robot(tree, screen, round);
        robot.wait(); // the scene is there now, and may ask for more rounds
        if (const int rounds = line.whole("wait", display.rounds_before_shot); rounds > 1)
            robot.wait((rounds - 1) * Tree::STEP);
        for (const std::string& order : split_list(line.text("do"), ';'))
            if (order.starts_with("shot "))
                save(order.substr(5));
            else if (!robot.act(order))
                warn("Das kann niemand tun: %s", order);
        const int count = line.whole("shots");
        bool is_saved = true;
        for (int i = 0; i < std::max(count, 1) && is_saved; ++i) {
            robot.wait(i == 0 ? 0 : std::max(line.whole("every", 10), 1) * Tree::STEP);
            is_saved = save(count > 0 ? numbered(shot, i + 1) : shot);
        }
        name_unknown_switches();
        MainLoop::quit(tree, is_saved ? 0 : 1);
        return MainLoop::exit_code(tree);
    }
    int rounds = 0;
    for (auto last = Clock::now(); !MainLoop::is_ending(tree);) {
        const auto start = Clock::now();
        if (++rounds == 60)
            name_unknown_switches();
        round(std::chrono::duration<double>(start - last).count());
        last = start;
        if (display.most_frames > 0)
            std::this_thread::sleep_until(start
                + std::chrono::duration_cast<Clock::duration>(std::chrono::duration<double>(1.0 / display.most_frames)));
    }
    return MainLoop::exit_code(tree);
}
