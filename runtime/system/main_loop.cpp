#include "system/main_loop.h"

#include "scene/tree.h"
#include "system/command_line.h"
#include "system/frame_counter.h"

#include <algorithm>
#include <chrono>
#include <csignal>
#include <thread>

namespace {

struct Ending {
    bool wanted = false;
    int code = 0;
};

volatile std::sig_atomic_t signal_came = 0;

} // namespace

void MainLoop::quit(Tree& tree, int code)
{
    Ending& ending = tree.keep<Ending>();
    if (!ending.wanted)
        ending = {true, code};
}

bool MainLoop::is_ending(Tree& tree) { return signal_came || tree.keep<Ending>().wanted; }
double MainLoop::pace(Tree& tree) { return std::clamp(tree.keep<CommandLine>().number("pace", 1), 0.05, 6.0); }
int MainLoop::exit_code(Tree& tree) { return tree.keep<Ending>().code; }

void MainLoop::hear_signals()
{
    const auto end = [](int) { signal_came = 1; };
    std::signal(SIGINT, end);
    std::signal(SIGTERM, end);
    if (std::signal(SIGHUP, end) == SIG_IGN) // the terminal was closed; who started with nohup wants to outlive it
        std::signal(SIGHUP, SIG_IGN);
    std::signal(SIGPIPE, SIG_IGN); // what can't be written any more is told by the writing itself
    std::signal(SIGXFSZ, SIG_IGN);
}

int MainLoop::run(Tree& tree)
{
    using Clock = std::chrono::steady_clock;
    hear_signals();
    const auto step = std::chrono::duration_cast<Clock::duration>(std::chrono::duration<double>(Tree::STEP));
    const double pace = MainLoop::pace(tree);
    auto last = Clock::now(), due = last;
    FrameCounter counter;
    while (!is_ending(tree)) {
        auto now = Clock::now();
        tree.advance(std::chrono::duration<double>(now - last).count() * pace);
        counter.count(tree.keep<Display>());
        last = now;
        due = std::max(due + step, now); // a late round is not made up for
        std::this_thread::sleep_until(due);
    }
    return exit_code(tree);
}
