#pragma once

#include "base/color.h"
#include "base/value.h"
#include "game/looks/clothing/clothing_names.h"

// How a character looks: a Record of the sex, an item for each of fifteen places, size, hair, colours and proportions.
// As text ("sex=w pants=0 ...") it is stored, sent and written into content; it reads the same on every machine.
// The empty text is no look at all: a classic figure. What is made of a look stands in look_figure.h.
class CharLook {
public:
    static constexpr const char* SEX_FEMALE = "w";
    static constexpr const char* SEX_MALE = "m";

    struct Slot {
        const char* key;
        const char* label;
        int at_first; // in the default look
    };
    // Also the order of the text and of dressing.
    static constexpr Slot SLOTS[] = {
        {"pants", "Beine", 0},
        {"shirt", "Hemd", 0},
        {"carrier", "Brust (Plattenträger)", 0},
        {"armband", "Armbinde", 0},
        {"goggles", "Augen", 0},
        {"cap", "Kopf", -1},
        {"helm", "Helm", -1},
        {"halter", "Helm-Lampenhalter", -1},
        {"sicht", "Helm-Sichtgerät", -1},
        {"muetze", "Weihnachtsmütze (Item)", -1},
        {"mask", "Gesicht", -1},
        {"gloves", "Hände", -1},
        {"boots", "Füße", 0},
        {"robe", "Festkleid", -1},
        {"outfit", "Tracht (ersetzt die Kleidung)", -1},
    };
    static const char* slot_label(std::string_view key); // also of "hold"; empty for an unknown key

    static constexpr int SIZES = 3;
    static constexpr const char* SIZE_NAMES[SIZES] = {"Erwachsen", "Jugendlich", "Kind"};
    static constexpr double SIZE_SCALE[SIZES] = {1.0, 0.86, 0.72};
    static constexpr double SIZE_HEAD[SIZES] = {1.0, 1.12, 1.3};

    static constexpr int HAIRS = 6;
    static constexpr const char* HAIR_NAMES[HAIRS]
        = {"Lang", "Kurz gescheitelt", "Dutt", "Raspelkurz", "Raspelkurz (Frau)", "Kahl"};

    struct ColorTrait {
        const char* key;
        const char* label;
    };
    static constexpr ColorTrait COLORS[] = {{"haircol", "Haarfarbe"}, {"skincol", "Hautton"}, {"eyecol", "Augenfarbe"}};

    struct Proportion {
        const char* key;
        const char* label;
        int least, most; // per cent; 100 is neutral
    };
    static constexpr Proportion PROPORTIONS[] = {
        {"height", "Körpergröße", 60, 130},
        {"width", "Körperbreite", 70, 140},
        {"kopf", "Kopfgröße", 70, 150},
        {"arms", "Armlänge", 70, 130},
        {"legs", "Beinlänge", 70, 130},
    };

    static Record default_look(std::string_view sex = SEX_FEMALE);
    static std::string encode(const Record& look);
    static Record decode(std::string_view text); // never fails: clamps and skips; blank gives the empty record
    static std::string summary(const Record& look);

    static NameList item_names(std::string_view slot); // also of "hold"
    static int hold_value(const Record& look);         // as the animators count what is held
    static double size_scale(const Record& look);
    static Color armband_color(int armband);
    static int santa_index(); // the only cap that stays on under a helmet

    // What is really worn when helmet, robe and costume hide other things; -1: hidden or nothing.
    static int worn_index(const Record& look, std::string_view slot);
    static bool is_below_outfit(std::string_view slot); // a costume hides it
    static bool depends_on_robe(std::string_view slot);
    // Can't be changed on the standing figure. The look already holds the change.
    static bool needs_rebuild(std::string_view slot, const Record& look);
};

// Six hexadecimal digits without a prefix, as looks write colours.
bool is_color_text(std::string_view text);
