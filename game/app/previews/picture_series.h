#pragma once

#include "scene/task.h"

#include <string>
#include <vector>

// The pictures that a scene takes of itself. --shot=FOLDER writes one for each name and ends the program, without a
// screen too; else nothing happens:
//
//     add<PictureSeries>(PictureSeries::names(VIEWS), [this](int i) { _look(VIEWS[i]); });
class PictureSeries : public Node {
public:
    // `show` sets the view, `frames` later it is saved. `before` the first one cloth may come to rest.
    PictureSeries(std::vector<std::string> names, Function<void(int)> show, int frames = 6, int before = 1);

    // The folder of --shot=, for scenes whose pictures don't come one after the other; empty without one.
    static std::string folder(const Node& scene);
    static void save(const Node& scene, const std::string& name); // the next picture, as PNG, if there is a folder

    template<class View, std::size_t COUNT>
    static std::vector<std::string> names(const View (&views)[COUNT])
    {
        std::vector<std::string> all;
        for (const View& view : views)
            all.push_back(view.name);
        return all;
    }

private:
    void ready() override;
    Task<> _take();

    std::vector<std::string> _names;
    Function<void(int)> _show;
    const int _frames, _before;
};
