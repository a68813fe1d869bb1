#include "input/controllers.h"

#include <SDL2/SDL.h>
#include <algorithm>

struct Controllers::Device {
    SDL_GameController* controller = nullptr;
    SDL_Joystick* joystick = nullptr; // of one that SDL doesn't know

    void close() const
    {
        if (controller)
            SDL_GameControllerClose(controller);
        else
            SDL_JoystickClose(joystick);
    }
};

Controllers::Controllers() = default;

Controllers::~Controllers()
{
    if (!SDL_WasInit(SDL_INIT_JOYSTICK))
        return; // closed with everything else
    for (const Device& device : _devices)
        device.close();
}

const Controllers::Device* Controllers::_device(int pad) const
{
    for (std::size_t i = 0; i < _pads.size(); ++i)
        if (_pads[i].id == pad)
            return &_devices[i];
    return nullptr;
}

bool Controllers::open(int index)
{
    Device device;
    if (SDL_IsGameController(index))
        device.controller = SDL_GameControllerOpen(index);
    else
        device.joystick = SDL_JoystickOpen(index);
    SDL_Joystick* joystick = device.controller ? SDL_GameControllerGetJoystick(device.controller) : device.joystick;
    if (!joystick || _device(SDL_JoystickInstanceID(joystick)))
        return false;
    Pad pad;
    pad.id = SDL_JoystickInstanceID(joystick);
    char guid[33] = {};
    SDL_JoystickGetGUIDString(SDL_JoystickGetGUID(joystick), guid, sizeof guid);
    pad.guid = guid;
    const char* name = device.controller ? SDL_GameControllerName(device.controller) : SDL_JoystickName(joystick);
    pad.name = name ? name : "Controller";
    pad.is_known = device.controller;
    _pads.push_back(pad);
    _devices.push_back(device);
    return true;
}

void Controllers::close(int pad)
{
    for (std::size_t i = 0; i < _pads.size(); ++i) {
        if (_pads[i].id != pad)
            continue;
        _devices[i].close();
        _devices.erase(_devices.begin() + long(i));
        _pads.erase(_pads.begin() + long(i));
        return;
    }
}

void Controllers::look_again()
{
    for (int index = 0; index < SDL_NumJoysticks(); ++index) {
        const int id = SDL_JoystickGetDeviceInstanceID(index);
        const auto pad = std::ranges::find(_pads, id, &Pad::id);
        if (pad == _pads.end() || pad->is_known || !SDL_IsGameController(index))
            continue;
        close(id);
        open(index);
    }
}

double Controllers::axis(int pad, int axis) const
{
    const Device* device = _device(pad);
    if (!device)
        return 0;
    const auto share = [](int value) { return std::max(value / 32767.0, -1.0); };
    if (device->controller)
        return share(SDL_GameControllerGetAxis(device->controller, static_cast<SDL_GameControllerAxis>(axis)));
    Sint16 rest = 0; // pedals and levers lie at one end: nobody pushes them
    SDL_JoystickGetAxisInitialState(device->joystick, axis, &rest);
    const double way = share(SDL_JoystickGetAxis(device->joystick, axis)) - share(rest);
    return way == 0 ? 0 : way / (way > 0 ? 1 - share(rest) : 1 + share(rest));
}
