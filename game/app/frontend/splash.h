#pragma once

#include "game/app/frontend/update_check.h"
#include "models/texture.h"
#include "scene/node.h"

#include <atomic>

struct Date;
class Bar;
class Label;
class Layer;
class Panel;
class Row;

// The first thing a player sees: a picture of the season, while the program looks for updates and reads the map's
// pictures.
class Splash : public Node {
public:
    Splash() : Node("Splash") {}

    static const char* splash_for_date(const Date& date); // the picture's name in the content

private:
    void ready() override;
    void frame(double seconds) override;
    void _build();
    void _ask(const std::string& text, const UpdateCheck::Choices& choices);
    void _restart_with(const std::string& pack);
    void _load_game();

    Label* _status = nullptr;
    Bar* _bar = nullptr;
    Panel* _panel = nullptr;
    Label* _question = nullptr;
    Row* _choices = nullptr;
    UpdateCheck* _update = nullptr;

    // Read beside the main loop, so that the map finds them ready.
    struct Preload {
        std::vector<Shared<Texture>> textures;
        std::atomic<int> done = 0;
    };
    Shared<Preload> _preload;
    bool _loading = false, _done = false;
    double _elapsed = 0, _shown = 0;
};
