#include "game/app/frontend/splash.h"

#include "base/calendar.h"
#include "base/text.h"
#include "files/content.h"
#include "files/file.h"
#include "game/core/assembly.h"
#include "game/core/developer_mode.h"
#include "game/core/game_world.h"
#include "game/core/input/touch_settings.h"
#include "game/core/themes.h"
#include "game/screen/sound/menu_music.h"
#include "gui/gui.h"
#include "scene/tree.h"
#include "system/command_line.h"
#include "system/display.h"
#include "system/main_loop.h"
#include "system/process.h"
#include "system/workers.h"

#include <algorithm>

namespace {

constexpr const char *SPLASH_XMAS = "textures/splash_weihnacht.webp", *SPLASH_EASTER = "textures/splash_ostern.webp";
constexpr double MIN_SECONDS = 1.5, BAR_SPEED = 1.2;
constexpr Color GOLD{1.0, 0.84, 0.3};

Date easter_sunday(int year)
{
    const int a = year % 19, b = year / 100, c = year % 100;
    const int h = (19 * a + b - b / 4 - (b - (b + 8) / 25 + 1) / 3 + 15) % 30;
    const int l = (32 + 2 * (b % 4) + 2 * (c / 4) - h - c % 4) % 7;
    const int n = h + l - 7 * ((a + 11 * h + 22 * l) / 451) + 114;
    return {year, n / 31, n % 31 + 1};
}

} // namespace

const char* Splash::splash_for_date(const Date& date)
{
    const auto day = day_number(date);
    const Date christmas{date.year, 12, 25};
    const int weekday = (weekday_of(christmas) + 1) % 7; // 0 is Sunday
    const auto advent = day_number(christmas) - (weekday == 0 ? 7 : weekday) - 21;
    if (day >= std::min(advent, day_number({date.year, 12, 1})) && day <= day_number({date.year, 12, 28}))
        return SPLASH_XMAS;
    const auto since_easter = day - day_number(easter_sunday(date.year));
    return since_easter >= -7 && since_easter <= 1 ? SPLASH_EASTER : START_PICTURE;
}

void Splash::ready()
{
    prepare_display(tree());
    MenuMusic::of(*this).play_menu();
    _build();

    _update = &add<UpdateCheck>(UpdateSetup::read(tree().keep<CommandLine>()));
    _update->status.connect(*this, [this](const std::string& text) { _status->text(text); });
    _update->progress.connect(*this, [this](double share) { _bar->value(share); });
    _update->asked.connect(*this, &Splash::_ask);
    _update->game_may_start.connect(*this, &Splash::_load_game);
    _update->restart_wanted.connect(*this, &Splash::_restart_with);
    _update->quit_wanted.connect(*this, [this] { MainLoop::quit(tree()); });
    if (developer_mode(*this)) // the own build is the newest
        _load_game();
    else
        _update->start_update();
}

void Splash::_build()
{
    Layer& layer = add<Layer>(0).steered_by_keys();
    const bool touch = tree().keep<TouchSettings>().active();
    layer.theme(menu_theme(touch));
    const bool is_test = developer_mode(*this) && file_exists(user_path("weihnachten_test.txt"));
    const char* picture = is_test ? SPLASH_XMAS : splash_for_date(local_moment(unix_time()));
    layer.add<Picture>(Image::load(has_content(picture) ? picture : START_PICTURE), Fit::COVER).fill();
    layer.add<Tint>(BLACK.alpha(0.65), CLEAR).fill_part({0, 0, 1, 0.3});
    layer.add<Tint>(CLEAR, BLACK.alpha(0.65)).fill_part({0, 0.75, 1, 0.25});

    Column& title = layer.add<Column>(6).pin(At::TOP, 0, 80).fade_in(0.9);
    title.add<Label>("WENDELMOOR")
        .centre()
        .text_style({
            .size = 84,
            .color = hex(0xfff3dc),
            .outline = 4,
            .outline_color = hex(0x1a1006, 0.95),
            .spacing = 13,
            .glow = 9,
            .face = Typeface::TITLE,
        });
    title.add<Tint>(GOLD).size(360, 2).align(Align::CENTRE);

    Control& foot = layer.add<Control>().fill_part({0.25, 0.86, 0.5, 0.08});
    foot.add(_status, "Lade ...").font(18).outline(4).pin(At::TOP);
    foot.add(_bar, GOLD, BLACK.alpha(0.55)).fill({0, 34, 0, 0});
    _bar->fill_part({0, 0.6, 1, 0.12});

    layer.add(_panel, 18).width(560).pin(At::CENTRE).shrink_to_fit({1, 1}, {0, 16}).visible(false);
    _panel->add(_question).wrap().centre().font(18);
    _panel->add(_choices, 10).pack(Align::CENTRE);
}

void Splash::_ask(const std::string& text, const UpdateCheck::Choices& choices)
{
    _panel->visible(!text.empty());
    _question->text(text);
    _choices->remove_children();
    for (std::size_t i = 0; i < choices.size(); ++i)
        _choices->add<Button>(choices[i]).look(i == 0 ? Theme::PRIMARY : Theme::BUTTON).on_press([this, i] {
            _update->answer(int(i));
        });
}

void Splash::_restart_with(const std::string& pack)
{
    Process next;
    if (next.start({.words = {program_path(), "--main-pack", absolute_path(pack), "--",
                        "--qovar-binary=" + _update->builtin_version()}}))
        return MainLoop::quit(tree());
    warn("Update-Paket %s nicht ladbar, starte die eingebaute Version.", pack);
    _load_game();
}

void Splash::_load_game()
{
    if (!has_content("data/town.json")) { // the console says more
        _status->text("Laden fehlgeschlagen");
        return;
    }
    _status->text("Lade ...");
    _bar->value(0);
    _loading = true;
    _preload = share<Preload>();
    for (const std::string& name : content_files("textures", ".jpg"))
        if (name != "minimap.jpg") // no material shows it, the interface reads it itself
            _preload->textures.push_back(Texture::load("textures/" + name));
    for (std::size_t i = 0; i < _preload->textures.size(); ++i)
        Workers::of(*this).add(
            [preload = _preload, i] {
                if (preload->textures[i])
                    preload->textures[i]->read_ahead();
                ++preload->done;
            },
            [] {});
}

void Splash::frame(double seconds)
{
    if (!_loading || _done)
        return;
    _elapsed += seconds;
    const double ready = double(_preload->done) / std::max<double>(double(_preload->textures.size()), 1);
    _shown = std::min(_shown + BAR_SPEED * seconds, std::min({ready, _elapsed / MIN_SECONDS, 1.0}));
    _bar->value(_shown);
    _status->text(format("Lade ...  %d %%", int(_shown * 100)));
    if (_shown < 1)
        return;
    _done = true;
    // The picture stays while the map is built, which takes a moment more.
    tree().change_scene([] { return Owned<Node>(make<GameWorld>()); });
}
