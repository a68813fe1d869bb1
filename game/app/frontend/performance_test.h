#pragma once

#include "base/value.h"
#include "gui/layer.h"
#include "math/vector3.h"
#include "scene/signal.h"
#include "scene/task.h"

class Camera;
class Label;

// Flies over the town in each quality step, from the lightest on, and finds the best one that stays smooth here.
class PerformanceTest : public Layer {
public:
    PerformanceTest();

    static bool can_run(Tree& tree);
    static bool start(Tree& tree); // false once a player is in the world

    Signal<bool> finished; // whether the player took the recommended step

    struct StepResult {
        int step = 0;
        double avg = 0, low = 0; // frames a second; of the slowest hundredth
        int frames = 0;
        bool ok = false;
    };
    static StepResult judge(int step, std::vector<double> frame_times);

    bool key(const Key&) override;

private:
    void ready() override;
    void frame(double seconds) override;
    void leave_world() override;
    bool _looks_round();
    void _begin_step(int step);
    void _show_spot(int spot);
    void _restore_settings();
    void _finish(bool aborted);
    void _write_log(bool aborted, int best) const;
    void _show_result(int best);
    Task<> _save_picture(std::string file);

    Handle<Camera> _camera;
    std::vector<Vector3> _spots;
    Record _before; // the player's settings
    bool _waited_for_screen = true, _is_running = false;
    int _pictures = 0; // before the first step
    int _step = 0, _spot = -1;
    double _time = 0, _yaw = 0;
    std::vector<double> _frame_times;
    std::vector<StepResult> _results;
    Label* _status = nullptr;
};
