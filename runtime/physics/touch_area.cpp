#include "physics/touch_area.h"

#include "physics/capsule_body.h"

#include <algorithm>

TouchArea::TouchArea(Shape shape, int mask, std::string name)
    : Node3D(std::move(name))
    , _shape(std::move(shape))
    , _mask(mask)
{
}

std::vector<CapsuleBody*> TouchArea::inside() const { return physics(*this).capsules_in(_shape, world(), _mask); }

void TouchArea::step(double)
{
    const std::vector<CapsuleBody*> now = inside();
    if (now.empty() && _inside.empty())
        return;
    const std::vector<Handle<CapsuleBody>> before = std::exchange(_inside, {now.begin(), now.end()});
    for (const Handle<CapsuleBody>& body : before)
        if (body && std::find(now.begin(), now.end(), body.get()) == now.end())
            left(*body);
    for (CapsuleBody* body : now)
        if (std::none_of(before.begin(), before.end(), [&](const auto& known) { return known == body; })
            && !body->is_removed())
            entered(*body);
}
