#include "runtime/gui_stage.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>

namespace {

// The height of wrapped text is known at once, at every width.
TEST(Gui, TextFitsItsWidth)
{
    const struct {
        const char* text;
        double width, height;
    } CASES[] = {
        {"Donaudampfschifffahrtsgesellschaft und noch mehr", 1000, 20},
        {"Donaudampfschifffahrtsgesellschaft und noch mehr", 150, 60}, // a word wider than the box breaks
        {"Donau\u00addampfschiff", 1000, 20},
        {"Donau\u00addampfschiff", 130, 40}, // a soft hyphen shows only where it is needed
    };
    for (const auto& c : CASES) {
        Column box;
        EXPECT_EQ(box.add<Label>(c.text).wrap().height_needed(c.width), c.height) << c.text << " in " << c.width;
    }
}

TEST(Gui, ForeignTextOpensNoMarks)
{
    Column box;
    EXPECT_EQ(RichText::escaped("[b]Max"), "[lb]b]Max");
    RichText& plain = box.add<RichText>("[lb]b]Max");
    EXPECT_EQ(plain.width_needed(), box.add<Label>("[b]Max").width_needed());
    EXPECT_EQ(box.add<RichText>("[center][b]Fett[/b]\n[unbekannt][/center]").height_needed(300), 40);
}

struct FormWindow : Layer {
    FormWindow() : Layer(10)
    {
        steered_by_keys();
        Form& form = add<Form>().pin(At::CENTRE).width(400);
        form.add(name, "").longest(8).on_enter([this] { told += "enter "; });
        form.check("Merken", remember);
        form.choice("Stufe", {"Aus", "Schwach", "Stark"}, level, [this] { told += "level "; });
        form.slider("Blick", 0, 1, look);
        form.button("Weiter", [this] { told += "go "; }).align(Align::END);
    }
    TextField* name = nullptr;
    std::string told;
    bool remember = false;
    int level = 0;
    double look = 0.5;
};

TEST(Gui, FormByKeys)
{
    GuiStage stage;
    FormWindow& window = stage.tree.root().add<FormWindow>();
    stage.robot.wait();
    for (int key : {SDL_SCANCODE_TAB})
        stage.robot.press_key(key);
    stage.robot.type("Käthe#48219");
    EXPECT_EQ(window.name->text(), "Käthe#48") << "no more than eight letters, umlauts count once";
    EXPECT_TRUE(stage.robot.press_key(SDL_SCANCODE_W)) << "a field keeps letters from the game";
    for (int key : {SDL_SCANCODE_F10, SDL_SCANCODE_AC_BACK})
        EXPECT_FALSE(stage.robot.press_key(key)) << "and leaves it what writes nothing";
    for (int key : {SDL_SCANCODE_HOME, SDL_SCANCODE_RIGHT, SDL_SCANCODE_DELETE, SDL_SCANCODE_RETURN, // without its ä
             SDL_SCANCODE_TAB, SDL_SCANCODE_SPACE,                                                   // ticks
             SDL_SCANCODE_DOWN, SDL_SCANCODE_RETURN, SDL_SCANCODE_DOWN, SDL_SCANCODE_RETURN,         // chooses
             SDL_SCANCODE_RIGHT,                      // nothing lies beside it
             SDL_SCANCODE_DOWN, SDL_SCANCODE_RIGHT,   // more
             SDL_SCANCODE_DOWN, SDL_SCANCODE_RETURN}) // presses
        stage.robot.press_key(key);
    EXPECT_EQ(window.name->text(), "Kthe#48");
    EXPECT_TRUE(window.remember);
    EXPECT_EQ(window.level, 1);
    EXPECT_NEAR(window.look, 0.55, 1e-9);
    EXPECT_EQ(window.told, "enter level go ");
}

TEST(Gui, FormByStick)
{
    GuiStage stage;
    FormWindow& window = stage.tree.root().add<FormWindow>();
    const auto push = [&](double down) {
        SDL_Event e{};
        e.type = SDL_CONTROLLERAXISMOTION;
        e.caxis.axis = SDL_CONTROLLER_AXIS_LEFTY;
        e.caxis.value = Sint16(down * 32767);
        stage.screen.handle(e);
    };
    const auto press = [&](SDL_GameControllerButton button) {
        SDL_Event e{};
        e.type = SDL_CONTROLLERBUTTONDOWN;
        e.cbutton.button = Uint8(button);
        return stage.screen.handle(e);
    };
    stage.robot.wait();
    stage.robot.point(window.name->on_screen().centre()); // where the mouse was left
    EXPECT_TRUE(press(SDL_CONTROLLER_BUTTON_A)) << "the game must not jump";
    EXPECT_EQ(stage.screen.focused(), window.name) << "who presses first sees what he can choose";
    for (const double down : {0.7, 0.5, 0.9, 0.0}) // one push: only letting go ends it
        push(down);
    stage.robot.wait();
    EXPECT_EQ(stage.screen.hovered(), nullptr) << "two would look chosen";
    press(SDL_CONTROLLER_BUTTON_A);
    EXPECT_TRUE(window.remember);
    push(1);
    stage.robot.wait(2); // held: on to the last
    push(0);
    press(SDL_CONTROLLER_BUTTON_A);
    EXPECT_EQ(window.told, "go ");
}

TEST(Gui, LongListByControllerAndFinger)
{
    GuiStage stage;
    Layer& window = stage.tree.root().add<Layer>(1).steered_by_keys();
    Scroll& list = window.add<Scroll>().size(400, 200);
    int pressed = 0;
    const auto fill = [&] {
        list.remove_children();
        for (int i = 0; i < 20; ++i)
            list.add<Button>("Zeile").height(40).on_press([&pressed, i] { pressed = i; });
        stage.robot.wait();
    };
    fill();

    SDL_Event e{};
    e.type = SDL_CONTROLLERBUTTONDOWN;
    e.cbutton.button = SDL_CONTROLLER_BUTTON_DPAD_DOWN;
    stage.screen.handle(e);
    stage.robot.wait(4); // held: on to the last
    e.type = SDL_CONTROLLERBUTTONUP;
    stage.screen.handle(e);
    EXPECT_EQ(list.position(), list.range()); // the chosen row is seen
    fill();                                   // as an answer of the server does
    EXPECT_EQ(stage.screen.focused(), list.controls().back());

    const auto finger = [&](Uint32 type, int number, double y) {
        SDL_Event touch{};
        touch.type = type;
        touch.tfinger.fingerId = number;
        touch.tfinger.x = 100 / 1280.f;
        touch.tfinger.y = float(y / 720);
        stage.screen.handle(touch);
    };
    finger(SDL_FINGERDOWN, 0, 150); // a thumb that rests there
    finger(SDL_FINGERDOWN, 1, 20);
    for (const double y : {30, 60, 120}) {
        finger(SDL_FINGERMOTION, 1, y);
        finger(SDL_FINGERMOTION, 0, 151);
    }
    finger(SDL_FINGERUP, 0, 151);
    finger(SDL_FINGERUP, 1, 120);
    EXPECT_NEAR(list.position(), list.range() - 100, 1);
    EXPECT_EQ(pressed, 0); // it was pushed, not pressed
}

TEST(Gui, FingersOnASlider)
{
    GuiStage stage;
    Scroll& list = stage.tree.root().add<Layer>(1).add<Scroll>().size(400, 200);
    Form& form = list.add<Form>();
    double clouds = 0.5;
    const Slider& slider = form.slider("Wolken", 0, 1, clouds);
    for (int i = 0; i < 20; ++i)
        form.add<Button>("Zeile").height(40);
    stage.robot.wait();
    const Rect at = slider.on_screen();
    const auto finger = [&](Uint32 type, Vector2 place) {
        SDL_Event touch{};
        touch.type = type;
        touch.tfinger.x = float(place.x / 1280);
        touch.tfinger.y = float(place.y / 720);
        stage.screen.handle(touch);
        stage.robot.wait();
    };
    const Vector2 left{at.x + 30, at.centre().y}, right{at.right() - 8, at.centre().y};
    finger(SDL_FINGERDOWN, left);
    finger(SDL_FINGERMOTION, left - Vector2{2, 5});
    finger(SDL_FINGERMOTION, left - Vector2{4, 60});
    finger(SDL_FINGERUP, left - Vector2{4, 60});
    EXPECT_EQ(clouds, 0.5) << "it pushed the list";
    EXPECT_GT(list.position(), 50);
    list.scroll_to(0);
    finger(SDL_FINGERDOWN, left);
    finger(SDL_FINGERMOTION, right);
    finger(SDL_FINGERUP, right);
    EXPECT_EQ(clouds, 1);
    stage.robot.touch(left);
    EXPECT_LT(clouds, 0.5) << "a tap";
    form.each_below<Slider>([](Slider& same) { same.value(0.85); });
    stage.robot.wait();
    EXPECT_TRUE(stage.robot.find("0.85")) << "also what the program sets";
}

TEST(Gui, FingerOnAListInAList)
{
    GuiStage stage;
    Scroll& page = stage.tree.root().add<Layer>(1).add<Scroll>().size(400, 300);
    Panel& panel = page.add<Panel>();
    panel.add<Label>("Titel").height(100);
    Scroll& text = panel.add<Scroll>().size(300, 200);
    text.add<Label>("Text").height(400);
    panel.add<Button>("Zustimmen").height(100);
    stage.robot.wait();
    const auto push_up = [&](double y) {
        for (const double way : {0, 10, 110}) {
            SDL_Event touch{};
            touch.type = way == 0 ? SDL_FINGERDOWN : SDL_FINGERMOTION;
            touch.tfinger.x = 150 / 1280.f;
            touch.tfinger.y = float((y - way) / 720);
            stage.screen.handle(touch);
        }
    };
    push_up(250);
    EXPECT_EQ(page.position(), 0) << "the text comes first";
    EXPECT_GT(text.position(), 50);
    text.scroll_to(text.range());
    push_up(250);
    EXPECT_GT(page.position(), 50) << "at its end";
    page.scroll_to(0);
    push_up(50);
    EXPECT_GT(page.position(), 50) << "beside it";
}

TEST(Gui, FormByMouse)
{
    GuiStage stage(1920, 1080, 1.5);
    FormWindow& window = stage.tree.root().add<FormWindow>();
    stage.robot.wait();
    stage.robot.click("Merken");
    stage.robot.click("Aus");
    stage.robot.click("Stark");
    stage.robot.click("Weiter");
    EXPECT_TRUE(window.remember);
    EXPECT_EQ(window.level, 2);
    EXPECT_EQ(window.told, "level go ");
    window.enabled(false);
    stage.robot.click("Weiter");
    EXPECT_EQ(window.told, "level go ") << "a disabled window hears nothing";
    stage.robot.point({5, 5});
    stage.robot.click();
    EXPECT_TRUE(stage.robot.game_got_it()) << "presses beside a form belong to the game";
}

TEST(Gui, QuickFingersGoOnInTheNextField)
{
    SDL_InitSubSystem(SDL_INIT_EVENTS);
    GuiStage stage;
    Column& form = stage.tree.root().add<Layer>(1).add<Column>();
    TextField &name = form.add<TextField>(), &password = form.add<TextField>();
    stage.robot.wait();
    name.grab_focus();
    stage.robot.wait();
    SDL_Event letter{};
    letter.type = SDL_TEXTINPUT;
    letter.text.text[0] = 'x';
    SDL_PushEvent(&letter); // typed before the Tab was looked at
    stage.robot.press_key(SDL_SCANCODE_TAB);
    for (SDL_Event e; SDL_PollEvent(&e);)
        stage.screen.handle(e);
    EXPECT_EQ(password.text(), "x");
    SDL_QuitSubSystem(SDL_INIT_EVENTS);
}

TEST(Gui, SearchIsClearedAndGoesOn)
{
    GuiStage stage;
    TextField& search = stage.tree.root().add<Layer>(1).add<TextField>("Keller").clearable().pin(At::CENTRE).width(200);
    int changes = 0;
    search.on_change([&] { changes++; });
    stage.robot.wait();
    const Rect field = search.on_screen();
    const auto press_end = [&] {
        stage.robot.point({field.right() - 15, field.centre().y});
        stage.robot.click();
    };
    press_end();
    EXPECT_EQ(search.text(), "");
    stage.robot.type("Tür");
    EXPECT_EQ(search.text(), "Tür") << "the field keeps the keys";
    EXPECT_EQ(changes, 4) << "once cleared, three letters";
    press_end();
    press_end(); // nothing left to clear: an ordinary press into the field
    EXPECT_EQ(changes, 5);
}

TEST(Gui, WrittenNumberCountsWithoutEnter)
{
    GuiStage stage;
    Row& row = stage.tree.root().add<Layer>(1).add<Row>();
    row.pin(At::TOP_LEFT, 20, 20);
    NumberField& level = row.add<NumberField>(1, 60, 3);
    int sent = 0;
    row.add<Button>("Setzen").on_press([&] { sent = level.value(); });
    for (const auto& [written, value] : {std::pair{"25", 25}, {"99", 60}}) {
        stage.robot.wait();
        stage.robot.point(level.on_screen().centre());
        stage.robot.click();
        stage.robot.press_key(SDL_SCANCODE_BACKSPACE);
        stage.robot.press_key(SDL_SCANCODE_BACKSPACE);
        stage.robot.type(written);
        stage.robot.click("Setzen");
        EXPECT_EQ(sent, value);
    }
}

TEST(Gui, ColorIsToldOnceWhenTheChoiceCloses)
{
    GuiStage stage;
    ColorButton& button = stage.tree.root().add<Layer>(1).add<ColorButton>(hex(0x804020)).pin(At::TOP, 0, 20);
    std::vector<Color> told;
    button.on_choose([&](Color color) { told.push_back(color); });
    stage.robot.wait();
    stage.robot.point(button);
    stage.robot.click();
    stage.robot.wait();
    const Rect shades = stage.screen.popup()->controls()[0]->controls()[0]->on_screen();
    stage.robot.drag(shades.centre(), {shades.right() + 30, shades.y - 30}); // beyond the corner: full and bright
    EXPECT_TRUE(told.empty());
    stage.robot.point({5, 700});
    stage.robot.click();
    ASSERT_EQ(told.size(), 1u);
    EXPECT_NEAR(told[0].r, 1, 1e-6);
    EXPECT_NEAR(told[0].g, 1 / 3.0, 1e-6) << "the hue stays";
    EXPECT_NEAR(told[0].b, 0, 1e-6);
    for (int key : {SDL_SCANCODE_RETURN, SDL_SCANCODE_LEFT, SDL_SCANCODE_RETURN})
        stage.robot.press_key(key);
    ASSERT_EQ(told.size(), 2u);
    EXPECT_NEAR(told[1].b, 0.05, 1e-6) << "keys make it paler";
}

TEST(Gui, DialogTakesEverything)
{
    GuiStage stage;
    FormWindow& window = stage.tree.root().add<FormWindow>();
    std::string chosen;
    const auto ask = [&] {
        window.name->grab_focus(); // as after a press on what opens it
        stage.robot.wait();
        window.add<Dialog>("Löschen?", "Max ist dann weg.")
            .choice("Löschen", [&] { chosen += "ja "; })
            .cancel("Abbrechen", [&] { chosen += "nein "; });
        stage.robot.wait();
    };
    ask();
    stage.robot.point({5, 5});
    stage.robot.click();
    EXPECT_FALSE(stage.robot.game_got_it());
    stage.robot.click("Löschen");
    EXPECT_FALSE(stage.robot.find("Löschen?")) << "a choice closes the dialog";
    ask();
    stage.robot.press_key(SDL_SCANCODE_ESCAPE);
    ask();
    for (int key : {SDL_SCANCODE_TAB, SDL_SCANCODE_RIGHT, SDL_SCANCODE_RETURN})
        stage.robot.press_key(key);
    EXPECT_EQ(chosen, "ja nein nein ");
    EXPECT_EQ(window.told, "") << "keys never reach what lies below";
    stage.robot.wait();
    EXPECT_EQ(stage.screen.focused(), window.name) << "where it was before";
}

TEST(Gui, ListGoesWithItsWindow)
{
    GuiStage stage;
    Layer& window = stage.tree.root().add<Layer>(1);
    DropDown& list = window.add<DropDown>(std::vector<std::string>{"Blau", "Rot"}).pin(At::TOP, 0, 20);
    stage.robot.wait();
    stage.robot.point(list);
    stage.robot.click();
    ASSERT_TRUE(stage.screen.popup());
    window.remove();
    stage.robot.wait();
    EXPECT_FALSE(stage.screen.popup()) << "its entries would speak to a list that is gone";
}

TEST(Gui, KeysHeldSinceBeforeAreNotTyped)
{
    GuiStage stage;
    TextField& password = stage.tree.root().add<Layer>(1).add<TextField>();
    stage.robot.wait();
    password.grab_focus();
    stage.robot.wait();
    for (const bool is_repeated : {true, true, false, true}) {
        SDL_Event key{}, letter{};
        key.type = SDL_KEYDOWN;
        key.key.keysym.scancode = SDL_SCANCODE_W;
        key.key.repeat = is_repeated;
        letter.type = SDL_TEXTINPUT;
        letter.text.text[0] = 'w';
        stage.screen.handle(key);
        stage.screen.handle(letter);
    }
    EXPECT_EQ(password.text(), "ww");
}

TEST(Gui, DropsOnlyWhereWanted)
{
    struct Apple {
        int size;
    };
    struct Tree : Kind<Tree> {
        Tree() { mouse(Mouse::TAKES); }
        Owned<Drag> drag_from(Vector2) override { return drag(Apple{3}, make<Label>("Apfel")); }
    };
    GuiStage stage;
    Layer& layer = stage.tree.root().add<Layer>(1);
    layer.add<Tree>().size(50, 50).pin(At::LEFT, 100);
    std::string got;
    const auto basket = [&](Vector2 where, int largest) {
        takes_drag<Apple>(
            layer.add<Panel>().size(50, 50).pin(where, 0), [largest](const Apple& a) { return a.size <= largest; },
            [&got, largest](const Apple&) { got += std::to_string(largest) + " "; });
    };
    basket(At::TOP, 2);
    basket(At::BOTTOM, 5);
    stage.robot.wait();
    stage.robot.drag({125, 360}, {640, 25});
    stage.robot.drag({125, 360}, {640, 700});
    stage.robot.drag({125, 360}, {640, 360});
    EXPECT_EQ(got, "5 ");
    EXPECT_FALSE(stage.robot.find("Apfel")) << "what was dragged is gone";
}

TEST(Gui, ScrollsToWhatIsAskedFor)
{
    GuiStage stage;
    Scroll& list = stage.tree.root().add<Layer>(1).add<Scroll>().pin(At::CENTRE).size(300, 200);
    std::string pressed;
    for (int i = 0; i < 40; i++)
        list.add<Button>("Zeile " + std::to_string(i)).on_press([&pressed, i] { pressed += std::to_string(i) + " "; });
    stage.robot.wait();
    stage.robot.click("Zeile 30");
    EXPECT_EQ(pressed, "30 ");
    stage.robot.wheel(100);
    EXPECT_EQ(list.position(), 0);

    DropDown& names = list.add<DropDown>(std::vector<std::string>(40, "Anna"));
    stage.robot.wait();
    list.show(names);
    stage.robot.wait();
    stage.robot.point(names);
    stage.robot.click();
    ASSERT_TRUE(stage.screen.popup());
    stage.robot.wheel(100);
    EXPECT_GT(list.position(), 0) << "what is open moves, not what lies behind it";
}

TEST(Gui, LongTextsAreReadByKeysAndLeftAtTheirEnd)
{
    GuiStage stage;
    Layer& layer = stage.tree.root().add<Layer>(1);
    layer.steered_by_keys();
    Column& page = layer.add<Column>().width(300);
    Scroll& area = page.add<Scroll>().height(200).focusable(true);
    for (int i = 0; i < 20; i++)
        area.add<Label>("Zeile");
    bool is_accepted = false;
    page.add<Button>("Weiter").on_press([&] { is_accepted = true; });
    stage.robot.wait();
    area.grab_focus();
    for (int i = 0; i < 40; i++)
        stage.robot.press_key(SDL_SCANCODE_DOWN);
    EXPECT_EQ(area.position(), area.range());
    stage.robot.press_key(SDL_SCANCODE_RETURN);
    EXPECT_TRUE(is_accepted);
}

} // namespace
