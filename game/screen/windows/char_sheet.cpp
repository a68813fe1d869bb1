#include "game/screen/windows/char_sheet.h"

#include "base/color_text.h"
#include "base/text.h"
#include "game/core/bb_numbers.h"
#include "game/core/developer_mode.h"
#include "game/core/map_profile.h"
#include "game/core/teams.h"
#include "game/looks/clothing/andenken.h"
#include "game/looks/clothing/holo_generator.h"
#include "game/looks/clothing/worn_badges.h"
#include "game/looks/figures/char_look.h"
#include "game/looks/figures/look_colors.h"
#include "game/looks/figures/uniforms.h"
#include "game/play/items/bag_of.h"
#include "game/play/items/item_tooltip.h"
#include "game/play/items/player_inventory.h"
#include "game/play/player/player_character.h"
#include "game/play/player/player_health.h"
#include "game/play/player/player_lamps.h"
#include "game/play/player/player_look.h"
#include "game/play/realm/char_rules.h"
#include "game/play/realm/realm_looks.h"
#include "game/play/realm/realm_session.h"
#include "game/play/weapons/holo_light.h"
#include "game/screen/windows/badge_page.h"
#include "game/screen/windows/figure_studio.h"
#include "game/screen/windows/gear_cells.h"
#include "gui/gui.h"
#include "gui/painter.h"
#include "input/keys.h"
#include "render/camera.h"
#include "scene/tree.h"
#include "system/command_line.h"

#include <algorithm>
#include <cmath>

static constexpr double VALUES_INTERVAL = 0.5;
static constexpr Color BONUS{0.45, 1, 0.45};

struct TraitColor {
    const char* trait;
    const char* permission;
    Color usual;
};
static constexpr TraitColor TRAIT_COLORS[] = {
    {"haircol", "haarfarbe", {0.75, 0.45, 0.25}},
    {"skincol", "hautfarbe", CLEAR}, // the body's own
    {"eyecol", "augenfarbe", {0.45, 0.28, 0.12}},
};

// Pulled, it turns; the wheel brings it nearer.
class CharSheet::Figure : public View3D {
public:
    explicit Figure(FigureStudio& studio)
        : View3D([&studio](int width, int height) {
            studio.width = width;
            studio.height = height;
            return studio.chip_texture;
        })
        , _studio(studio)
    {
        Control::mouse(Mouse::TAKES);
    }
    bool press(const Press& press) override
    {
        _turns = press.button == MouseButton::LEFT;
        return true;
    }
    void move(Vector2, Vector2 by) override
    {
        if (_turns)
            _studio.turn(by.x * 0.01);
    }
    bool wheel(Vector2, double steps) override
    {
        _studio.come_nearer(steps * 0.2);
        return true;
    }

    // A badge that is dropped on the figure goes to the nearest place of the uniform that may have it.
    bool accepts(const Drag& dragged, Vector2 at) override
    {
        const auto* badge = dragged.as<BadgePage::Badge>();
        return badge && badges && !_place_at(at, badge->id).empty()
            && badges->can_move(*badge, _place_at(at, badge->id));
    }
    void drop(const Drag& dragged, Vector2 at) override
    {
        const auto* badge = dragged.as<BadgePage::Badge>();
        badges->move_badge(*badge, _place_at(at, badge->id));
    }
    Handle<BadgePage> badges;

private:
    std::string _place_at(Vector2 at, const std::string& id)
    {
        const Skeleton* skeleton = _studio.find<Skeleton>();
        const Andenken::Badge* type = Andenken::of(_studio).find(id);
        std::string found;
        double nearest = DROP_REACH;
        for (const Andenken::Slot& slot : Andenken::SLOTS) {
            if (!skeleton || !type || !std::ranges::count(type->slots, slot.key))
                continue;
            const Vector3 anchor = WornBadges::anchor(*skeleton, slot.key);
            const double distance = (_studio.camera->project(anchor, rect().size()) - at).length();
            if (distance < nearest && !_studio.camera->is_behind(anchor)) {
                nearest = distance;
                found = slot.key;
            }
        }
        return found;
    }

    static constexpr double DROP_REACH = 150; // pixels
    FigureStudio& _studio;
    bool _turns = false;
};

CharSheet::CharSheet(PlayerCharacter& player)
    : Layer(22, "CharSheet")
    , _player(player)
    , _inventory(bag_of(player))
    , _looks(player.realm ? &RealmSession::of(player).looks : nullptr)
{
    steered_by_keys();
    Node& self = *this;
    _studio = &self.add<FigureStudio>(FigureStudio::WHOLE, 360, 520);
    add<Shade>(0.35).on_press(closed);
    Panel& panel = add<Panel>().pin(At::CENTRE).shrink_to_fit({0.98, 0.98});
    panel.look(Look::plain({0.07, 0.08, 0.11, 0.97}, {0.45, 0.4, 0.25}, 2, 8, 16));
    Row& body = panel.add<Row>(14);
    Figure& figure = body.add<Figure>(*_studio);
    figure.size(360, 520);
    figure.add(_over_figure[GEAR]).fill();
    figure.add(_over_figure[BADGES]).fill();

    Column& right = body.add<Column>().width(440);
    Row& head = right.add<Row>();
    head.add<Label>(format("%s   Stufe %d", player.player_name, player.state.level))
        .font(22)
        .color(theme().heading)
        .grow();
    head.add<Button>("Schließen  (ESC)").on_press(closed);
    right.add(_tabs).height(520).on_change([this](int page) { open(Page(page)); });
    _clothes = &_tabs->page<Scroll>("Ausrüstung").grow();
    Scroll& gear = _tabs->page<Scroll>("Anlegen").grow();
    Scroll& badges = _tabs->page<Scroll>("Andenken").grow();
    _values = &_tabs->page<Column>("Werte").font(17);
    ItemTooltip* tip = nullptr;
    if (_inventory)
        add(tip);
    if (_inventory) {
        _over_figure[GEAR]->add<WornGear>(*_inventory, *tip);
        gear.add<GearBag>(*_inventory, *tip);
        _inventory->changed.connect(*this, &CharSheet::_show_values);
    }
    if (_looks) {
        figure.badges = badges.add<BadgePage>(*_looks, *_over_figure[BADGES]);
        _looks->look_changed.connect(*this, &CharSheet::_show_clothes);
        _looks->badges_changed.connect(*this, &CharSheet::_show_figure);
    }
    _player.dress_changed.connect(*this, &CharSheet::_show_figure); // a hologram generator is put on or off
    _show_clothes();
    const int first = developer_mode(player) ? player.tree().keep<CommandLine>().whole("zr-char-tab") : CLOTHES;
    open(Page(std::clamp(first, int(CLOTHES), int(VALUES))));
}

void CharSheet::open(Page page)
{
    _tabs->select(page);
    for (const Page over : {GEAR, BADGES})
        _over_figure[over]->visible(over == page);
    _show_values();
}

bool CharSheet::key(const Key& key)
{
    if (key.code != Keys::ESCAPE)
        return false;
    closed();
    return true;
}

void CharSheet::frame(double seconds)
{
    _until_values -= seconds;
    if (_until_values <= 0 && _tabs->selected() == VALUES)
        _show_values();
}

void CharSheet::_show_figure()
{
    CharacterFigure::Wish wish = PlayerLook::wish_of(_player);
    if (const std::string look = _look(); !look.empty())
        wish.look = look;
    const HoloGenerator holo = HoloGenerator::read(_player.patch_text);
    const bool knows_badges = _looks && !_looks->own_worn.empty();
    const std::string badges = knows_badges ? _looks->own_worn + holo.written() : _player.patch_text;
    _studio->show(wish).wear_badges(
        Andenken::of(_player), badges, bb_color(_player.team), HoloLight::is_of_shock_kind(_player, holo));
}

std::string CharSheet::_look() const
{
    return _looks && !_looks->own_look.empty() ? _looks->own_look : _player.look_text;
}

static void add_heading(Form& form, const char* text) { form.heading(text).font(19).bold(false); }

// --- Clothes and looks -------------------------------------------------------------------------

void CharSheet::_show_clothes()
{
    _show_figure();
    _clothes->remove_children();
    Form& form = _clothes->add<Form>(Form::Widths{.caption = 150, .gap = 12, .control = 230});
    const Record look = CharLook::decode(_look());
    if (look.is_empty()) {
        add_heading(form, "Uniform");
        form.add<Label>(Uniforms::uniform_name(_player.uniform)).font(17);
        form.add<Label>(format("Helm in der Teamfarbe %s", Teams::team_name(_player.team))).font(17);
        form.note("Du kannst einmalig auf Mann oder Frau umstellen: in der Charakterauswahl beim Anmelden unter "
                  "\"Ändern\" (Figur). Danach ist das Geschlecht fest und du kleidest den Charakter hier an.")
            .font(17);
        return;
    }
    add_heading(form, "Kleidung");
    const Record wardrobe = _looks ? _looks->own_wardrobe : Record{};
    for (const char* slot : CharRules::PLAYER_SLOTS) {
        std::vector<int> items = _player.tree().keep<CharRules>().unlocked(wardrobe, slot);
        const NameList names = CharLook::item_names(slot);
        std::erase_if(items, [&](int item) { return item < 0 || item >= int(names.size()); });
        if (!CharRules::is_mandatory(slot))
            items.insert(items.begin(), -1);
        std::vector<std::string> texts;
        for (const int item : items)
            texts.push_back(item < 0 ? "– nichts –" : std::string_view(slot) == "armband" ? "Teamfarbe" : names[item]);
        const auto worn = std::ranges::find(items, look.whole(slot, -1));
        const int selected = worn == items.end() ? 0 : int(worn - items.begin());
        form.choice(CharLook::slot_label(slot), texts, selected,
                [this, slot, items](int chosen) {
                    if (_looks)
                        _looks->choose_slot(slot, items[chosen]);
                })
            .enabled(items.size() > 1);
    }
    _add_traits(form, look);
    if (look.whole("helm", -1) >= 0 && look.whole("halter", -1) >= 0) {
        const int level = _player.lamps.level();
        form.choice("Lampe: Helligkeit", {"Hell", "Mittel", "Dunkel"}, level,
            [this](int chosen) { _player.lamps.set_level(chosen); });
    }
    form.note("Die Schutzbrille ist Pflicht und die Armbinde zeigt dein Team. Alles andere darfst du ablegen. Weitere "
              "Teile und Farben bekommst du durch Quests.")
        .font(16);
}

void CharSheet::_add_traits(Form& form, const Record& look)
{
    if (!_looks)
        return;
    const Record permitted = _looks->own_wardrobe.record("_frei");
    bool may_change = permitted.flag("frisur");
    for (const TraitColor& trait : TRAIT_COLORS)
        may_change |= permitted.flag(trait.permission);
    if (may_change)
        add_heading(form, "Aussehen");
    const auto choose = [this](const char* trait, std::string value) {
        return [this, trait, value] { _looks->choose_trait(trait, value); };
    };
    if (permitted.flag("frisur")) {
        std::vector<std::string> styles{"Standard"};
        styles.insert(styles.end(), std::begin(CharLook::HAIR_NAMES), std::end(CharLook::HAIR_NAMES));
        form.choice("Frisur", styles, look.whole("hair", -1) + 1,
            [this](int chosen) { _looks->choose_trait("hair", std::to_string(chosen - 1)); });
    }
    for (const TraitColor& trait : TRAIT_COLORS) {
        if (!permitted.flag(trait.permission))
            continue;
        const auto* label
            = std::ranges::find(CharLook::COLORS, std::string_view(trait.trait), &CharLook::ColorTrait::key);
        Row& row = form.row(label->label);
        const Color usual = trait.usual == CLEAR ? skin_base(look.text("sex") == "m") : trait.usual;
        row.add<ColorButton>(color_of(look.text(trait.trait), usual)).on_choose([this, &trait](Color color) {
            _looks->choose_trait(trait.trait, color_text(color));
        });
        row.add<Button>("Standard").font(0.82 * theme().text.size).on_press(choose(trait.trait, ""));
    }
}

// --- Values ------------------------------------------------------------------------------------

static std::string written_bonus(const GearBonus& bonus)
{
    std::string text;
    if (bonus.percent != 0)
        text = format("%+d %%", int(std::round(bonus.percent)));
    if (bonus.flat != 0)
        text += format(" %+d", int(std::round(bonus.flat)));
    return text;
}

void CharSheet::_show_values()
{
    _until_values = VALUES_INTERVAL;
    _values->remove_children();
    const auto line = [this](const std::string& text) -> Label& { return _values->add<Label>(text); };
    const PlayerStateRecord& state = _player.state;
    line(format("Name:   %s", _player.player_name));
    line(format("Fraktion:   %s", Teams::team_name(_player.team)));
    line(format("Stufe:   %d", state.level));
    if (state.xp_next > 0)
        line(format("Erfahrung:   %d / %d", int(state.xp), int(state.xp_next)));
    line(format("Leben:   %d / %d", std::max(int(state.health), 0), _player.health.max_health()));
    for (int i = 0; _inventory && i < BONUS_STATS; ++i) {
        const BonusStat stat = static_cast<BonusStat>(i);
        if (const GearBonus bonus = _inventory->bonus(stat); bonus != GearBonus{})
            line(format("%s:   %s", bonus_stat_info(stat).label, written_bonus(bonus))).font(16).color(BONUS);
    }
    line(format("Ort:   %s", MapProfile::title(map_profile(_player).current)));
}
