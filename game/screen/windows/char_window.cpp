#include "game/screen/windows/char_window.h"

#include "base/letters.h"
#include "base/text.h"
#include "game/core/item_kinds.h"
#include "game/core/net_config.h"
#include "game/looks/figures/char_look.h"
#include "game/looks/figures/look_figure.h"
#include "gui/gui.h"
#include "math/scalar.h"
#include "render/camera.h"
#include "render/environment.h"
#include "render/light.h"
#include "render/offscreen_view.h"

#include <cmath>

static constexpr const char* DROPDOWN_SLOTS[]
    = {"outfit", "cap", "mask", "goggles", "armband", "robe", "carrier", "shirt", "gloves", "pants", "boots", "hold"};
static constexpr ItemKind HELD[]
    = {ItemKind::NONE, ItemKind::RIFLE, ItemKind::PISTOL, ItemKind::FLASHLIGHT, ItemKind::DRONE}; // as "hold" counts
static constexpr double LIST_WIDTH = 360, FIGURES_WIDTH = 330, VIEW_WIDTH = 420, VIEW_HEIGHT = 560;
static constexpr Vector3 CAMERA_TARGET{0, 0.95f, 0};
static constexpr Color TITLE_COLOR{1, 0.92, 0.55};
static constexpr const char* NO_MODELS = "Die Figurenmodelle fehlen (Ordner velmo/).";

// The figure in a world of its own, seen from all sides.
class CharWindow::Stage : public OffscreenView {
public:
    Stage() : OffscreenView("Vorschau", int(VIEW_WIDTH), int(VIEW_HEIGHT))
    {
        fineness = 2;
        Environment& air = add<Environment>();
        air.background = Environment::COLOR;
        air.background_color = {0.13, 0.14, 0.17};
        air.ambient = {0.75, 0.78, 0.85};
        air.ambient_energy = 0.9f;
        air.has_fog = air.has_glow = false;
        const struct {
            const char* name;
            double pitch, yaw;
            float energy;
        } LIGHTS[] = {{"Hauptlicht", -35, 35, 1.1f}, {"Fülllicht", -10, 215, 0.5f}}; // people look along -z
        for (const auto& row : LIGHTS) {
            DirectionalLight& light = add<DirectionalLight>(row.name);
            light.rotation = {float(radians(row.pitch)), float(radians(row.yaw)), 0};
            light.energy = row.energy;
            light.has_shadow = false;
        }
        Camera& eye = add<Camera>();
        eye.field_of_view = 40;
        camera = eye;
        turn({});
    }

    void turn(Vector2 pixels)
    {
        _yaw -= 0.01 * pixels.x;
        _pitch = clamp(_pitch + 0.005 * pixels.y, -0.3, 0.6);
        _place_camera();
    }
    void come_nearer(double steps)
    {
        _distance = clamp(_distance - 0.2 * steps, 1.6, 6.0);
        _place_camera();
    }
    void show(Owned<CharacterFigure> figure)
    {
        if (_figure)
            _figure->remove();
        _figure = {};
        if (figure)
            _figure = adopt(std::move(figure));
    }
    LookFigure* person() const { return dynamic_cast<LookFigure*>(_figure.get()); }

private:
    void frame(double seconds) override
    {
        if (!_figure)
            return;
        const LookFigure* person = this->person();
        _figure->update(seconds, {.hold = person ? CharLook::hold_value(person->look()) : HOLD_NONE});
    }
    void _place_camera()
    {
        const double flat = std::cos(_pitch) * _distance;
        camera->position = CAMERA_TARGET
            + Vector3{float(std::sin(_yaw) * flat), float(std::sin(_pitch) * _distance), float(std::cos(_yaw) * flat)};
        camera->look_at(CAMERA_TARGET);
    }

    Handle<CharacterFigure> _figure;
    double _yaw = PI + 0.45, _pitch = 0.08, _distance = 3.1;
};

class CharWindow::Preview : public View3D {
public:
    explicit Preview(Stage& stage) : View3D([&stage](int, int) { return stage.chip_texture; }), _stage(stage)
    {
        Control::mouse(Mouse::TAKES).pointer(Pointer::MOVE);
    }
    bool press(const Press& press) override { return press.button == MouseButton::LEFT; }
    void move(Vector2, Vector2 by) override { _stage.turn(by); }
    bool wheel(Vector2, double steps) override
    {
        _stage.come_nearer(steps);
        return true;
    }

private:
    Stage& _stage;
};

CharWindow::CharWindow() : Panel(8), _stage(static_cast<Node&>(*this).add<Stage>())
{
    size(860, 640).look(Look::plain({0.07, 0.07, 0.09}, CLEAR, 0, 0, {12}));
}

void CharWindow::setup(
    const std::string& look_text, bool locked, const std::string& figure, std::vector<FigureGroup> groups)
{
    _sex_locked = locked;
    _figure_groups = std::move(groups);
    _figure_value = figure;
    _look = CharLook::decode(look_text);
    const bool figure_mode = !_figure_groups.empty() && _look.is_empty();
    if (_look.is_empty())
        _look = CharLook::default_look();

    Row& row = add<Row>(10).grow();
    _build_view(row);
    _build_options(row);
    _build_figures(row);
    Row& bottom = add<Row>(8);
    bottom.add(_status).wrap().grow();
    bottom.add<Button>("Abbrechen").on_press(canceled);
    bottom.add<Button>("Übernehmen").look(Theme::PRIMARY).on_press([this] {
        confirmed(current_text(), _figure_value);
    });
    _set_mode(figure_mode);
}

std::string CharWindow::current_text() const { return _figure_mode ? "" : CharLook::encode(_look); }

// ---- Building ----

void CharWindow::_build_view(Control& row)
{
    Column& view = row.add<Column>(6);
    if (!_figure_groups.empty()) {
        Row& modes = view.add<Row>().align(Align::CENTRE);
        modes.add(_look_button, "Ausrüstung (Velmo)").focusable(false).on_press([this] { _set_mode(false); });
        modes.add(_figure_button, "Fertige Figur (Liste)").focusable(false).on_press([this] { _set_mode(true); });
    }
    Row& sexes = view.add<Row>().align(Align::CENTRE);
    sexes.add(_woman, "Frau").focusable(false).on_press([this] { _on_sex(CharLook::SEX_FEMALE); });
    sexes.add(_man, "Mann").focusable(false).on_press([this] { _on_sex(CharLook::SEX_MALE); });
    _sexes = &sexes;
    view.add<Preview>(_stage).size(VIEW_WIDTH, VIEW_HEIGHT);
}

void CharWindow::_build_options(Control& row)
{
    Scroll& options = row.add<Scroll>(10).width(LIST_WIDTH).grow();
    _options = &options;
    const std::vector<std::string> sizes(std::begin(CharLook::SIZE_NAMES), std::end(CharLook::SIZE_NAMES));
    options.add<Label>("Größe").color(TITLE_COLOR);
    options.add(_size_list, sizes).focusable(false);
    _size_list->on_change([this](int size) {
        _look.set("size", size);
        _rebuild_figure();
    });
    for (const char* slot : DROPDOWN_SLOTS) {
        const int offset = std::string_view(slot) == "hold" ? 0 : 1;
        std::vector<std::string> entries(offset, "—");
        for (const char* name : CharLook::item_names(slot))
            entries.emplace_back(name);
        options.add<Label>(CharLook::slot_label(slot)).color(TITLE_COLOR);
        DropDown& list = options.add<DropDown>(entries).focusable(false);
        list.on_change([this, slot, offset](int entry) { _equip(slot, entry - offset); });
        _slot_lists.push_back({slot, &list, offset});
    }
}

void CharWindow::_build_figures(Control& row)
{
    Column& panel = row.add<Column>(6).width(FIGURES_WIDTH).grow();
    _figure_panel = &panel;
    panel.add<Label>("Fertige Figur wählen").color(TITLE_COLOR);
    panel.add(_figure_search).placeholder("Suchen …").clearable().on_change([this] { _fill_figures(); });
    panel.add(_figure_list, 2).grow();
    _fill_figures();
}

void CharWindow::_fill_figures()
{
    _figure_list->remove_children();
    const std::string needle = lower_case(trimmed(_figure_search->text()));
    for (const FigureGroup& group : _figure_groups) {
        bool has_heading = false;
        for (const auto& [value, label] : group.figures) {
            if (lower_case(label).find(needle) == std::string::npos
                && lower_case(value).find(needle) == std::string::npos)
                continue;
            if (!has_heading)
                _figure_list->add<Label>(group.title).color(TITLE_COLOR);
            has_heading = true;
            _figure_list->add<Button>(label)
                .look(Theme::LIST_ROW)
                .across(Align::START)
                .down(value == _figure_value)
                .on_press([this, value] { _choose_figure(value); });
        }
    }
}

// ---- What the user does ----

void CharWindow::_set_mode(bool figure_mode)
{
    _figure_mode = figure_mode && !_figure_groups.empty();
    _options->visible(!_figure_mode);
    _sexes->visible(!_figure_mode);
    _figure_panel->visible(_figure_mode);
    if (_look_button) {
        _look_button->down(!_figure_mode);
        _figure_button->down(_figure_mode);
    }
    _show_preview();
}

void CharWindow::_choose_figure(const std::string& value)
{
    _figure_value = value;
    _fill_figures();
    _show_preview();
}

void CharWindow::_on_sex(const std::string& sex)
{
    if (_sex_locked || _look.text("sex") == sex)
        return _refresh_slots();
    _look.set("sex", sex);
    _rebuild_figure();
}

bool CharWindow::pick(std::string_view slot, int entry)
{
    for (const SlotList& row : _slot_lists)
        if (slot == row.slot && entry >= 0 && entry < row.offset + int(CharLook::item_names(slot).size())) {
            _equip(row.slot, entry - row.offset);
            return true;
        }
    return false;
}

void CharWindow::_equip(const char* slot, int item)
{
    _look.set(slot, item);
    if (LookFigure* person = _stage.person()) {
        person->apply_slot(slot, item);
        person->show_item(HELD[clamp(_look.whole("hold"), 0, 4)], true);
    }
    _refresh_slots();
}

// ---- What is seen ----

void CharWindow::_rebuild_figure()
{
    _stage.show(LookFigure::build(_look, {}));
    if (LookFigure* person = _stage.person())
        person->show_item(HELD[clamp(_look.whole("hold"), 0, 4)], true);
    _refresh_slots();
}

void CharWindow::_show_preview()
{
    if (!_figure_mode)
        return _rebuild_figure();
    CharacterFigure::Wish wish;
    wish.player_color = {0.55, 0.45, 0.3};
    wish.team_color = {0.35, 0.4, 0.45};
    wish.has_helmet = false;
    wish.figure = _figure_value;
    const bool is_file = _figure_value != NetConfig::FIGURE_SOLDIER && _figure_value != NetConfig::FIGURE_VOXEL
        && _figure_value != NetConfig::FIGURE_BIN && _figure_value.find('/') == std::string::npos;
    if (is_file)
        wish.figure = std::string(NetConfig::CHARACTER_DIR) + "/" + _figure_value;
    _stage.show(_figure_value.empty() ? nullptr : CharacterFigure::make(wish));
    _refresh_slots();
}

void CharWindow::_refresh_slots()
{
    _size_list->select(_look.whole("size"));
    const bool has_outfit = _look.whole("outfit", -1) >= 0;
    for (const SlotList& row : _slot_lists) {
        const bool is_covered = has_outfit && CharLook::is_below_outfit(row.slot);
        row.list->select(_look.whole(row.slot, row.offset == 0 ? 0 : -1) + row.offset).enabled(!is_covered);
    }
    const bool is_male = _look.text("sex") == CharLook::SEX_MALE;
    _woman->down(!is_male).enabled(!_sex_locked || !is_male);
    _man->down(is_male).enabled(!_sex_locked || is_male);
    _status->text(_figure_mode ? "Figur: " + _figure_value : _stage.person() ? CharLook::summary(_look) : NO_MODELS);
}
