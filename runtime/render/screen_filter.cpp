#include "render/screen_filter.h"

ScreenFilter::ScreenFilter(std::string name, const SurfaceHook& hook) : Node(std::move(name))
{
    material.hook = &hook;
    join(SCREEN_FILTERS);
}
