#include "game/app/previews/picture_series.h"

#include "scene/tree.h"
#include "system/client_loop.h"
#include "system/command_line.h"
#include "system/display.h"
#include "system/main_loop.h"

PictureSeries::PictureSeries(std::vector<std::string> names, Function<void(int)> show, int frames, int before)
    : Node("Bilderserie")
    , _names(std::move(names))
    , _show(std::move(show))
    , _frames(frames)
    , _before(before)
{
}

std::string PictureSeries::folder(const Node& scene)
{
    return ClientLoop::picture_folder(scene.tree().keep<CommandLine>());
}

void PictureSeries::save(const Node& scene, const std::string& name)
{
    if (const std::string into = folder(scene); !into.empty())
        scene.tree().keep<Display>().save_as = into + "/" + name + ".png";
}

void PictureSeries::ready()
{
    if (!folder(*this).empty())
        _take();
}

Task<> PictureSeries::_take()
{
    co_await after_frames(_before);
    for (std::size_t i = 0; i < _names.size(); ++i) {
        _show(static_cast<int>(i));
        co_await after_frames(_frames);
        save(*this, _names[i]);
        co_await after_frames(1);
    }
    MainLoop::quit(tree());
}
