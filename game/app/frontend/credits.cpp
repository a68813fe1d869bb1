#include "game/app/frontend/credits.h"

#include "base/letters.h"
#include "base/text.h"
#include "game/core/net_config.h"
#include "game/looks/clothing/andenken.h"
#include "gui/rich_text.h"

namespace {

struct Entry {
    const char *title, *use, *licence, *source;
};
struct Section {
    const char* title;
    std::vector<Entry> entries;
};

constexpr const char* OWN = "© Orvo, alle Rechte vorbehalten";

const std::vector<Section> SECTIONS{
    {"Spiel-Engine", {{"Wendelmoor-Laufzeit", "Szenen, Physik, Netzwerk, Grafik und Ton", OWN, ""}}},
    {"Kartendaten", {{"Stadtplan von Wendelmoor", "Straßen, Häuser und Gärten, erdacht und berechnet", OWN, ""}}},
    {"Texturen", {{"Oberflächen", "Boden, Laub, Fels, Rinde, Mauern und Stoffe, berechnet", OWN, ""}}},
    {"Töne", {{"Klangeffekte", "Waffen, Schritte, Türen, Wetter und Geräte, synthetisiert", OWN, ""}}},
    {"Sprache",
        {{"Suopuhe, Sprecher \"mv\"", "Männerstimmen und Durchsagen, Urheber: Nicholas Volk, Martti Vainio",
             "LGPL 2 oder später", "www.ling.helsinki.fi/suopuhe"},
            {"Suopuhe, Sprecherin \"lj\"",
                "Frauen- und Kinderstimmen, Urheber: Nicholas Volk, Martti Vainio, Stefan Werner", "LGPL 2 oder später",
                "phon.joensuu.fi/suopuhe"}}},
    {"Modelle und Himmel",
        {{"Figuren, Pflanzen und Gegenstände", "alles, was in der Welt steht und läuft", OWN, ""},
            {"Keplersche Bahnelemente der Planeten", "Planeten, Sonne und Mond am Nachthimmel", "Public Domain",
                "ssd.jpl.nasa.gov"}}},
    {"Musik und Klänge",
        {{"FluidR3 GM", "die Instrumente der Musik, Urheber: Frank Wen", "MIT", "musescore.org"},
            {"Musik im Spiel", "Menü, Kampf, Laden, Kirche und Zeitreise, für dieses Spiel komponiert", OWN, ""}}},
    {"Logos und Marken", {{"Orvo", "Zeichen des Herstellers", OWN, ""}}},
    {"Eigene Werke",
        {{"Wendelmoor Dusterfall",
            "Figuren, Waffen und Geräte, Fahrzeuge, Gebäude, Möbel, Symbole, Animationen und "
            "Programmcode",
            OWN, ""}}},
};

constexpr const char* RUNTIME_LICENCE
    = "Copyright © 2026-2027 Orvo. Alle Rechte vorbehalten.\n\n"
      "Die Laufzeit gehört zu Wendelmoor Dusterfall 3D. Du darfst sie zusammen mit dem Spiel benutzen und das Spiel "
      "unverändert sichern. Wer sie verändern, weitergeben oder in ein anderes Programm einbauen möchte, fragt vorher "
      "Orvo.\n\n"
      "Sie wird so bereitgestellt, wie sie ist. Soweit das Gesetz es zulässt, gibt es keine Gewähr und keine Haftung "
      "für Schäden, die aus ihrer Benutzung entstehen.\n\n"
      "Für die Bestandteile von Dritten gelten allein deren eigene Lizenzen.";

// What the program is built from, as Debian packages it.
struct Component {
    const char *name, *files, *licence;
};
constexpr Component COMPONENTS[] = {
    {"cURL", "libcurl", "curl"},
    {"DejaVu Sans", "DejaVuSans.ttf, DejaVuSansMono.ttf", "Bitstream Vera"},
    {"FreeType", "libfreetype", "FreeType License"},
    {"HarfBuzz", "libharfbuzz", "MIT"},
    {"Lato", "Lato-Medium.ttf, Lato-Bold.ttf, Lato-Black.ttf, Lato-MediumItalic.ttf, Lato-BoldItalic.ttf",
        "SIL Open Font License 1.1"},
    {"libepoxy", "libepoxy", "MIT"},
    {"libpng", "libpng16", "libpng"},
    {"libsndfile", "libsndfile", "LGPL 2.1"},
    {"libwebp", "libwebp", "BSD-3-Clause"},
    {"Lua", "liblua5.4", "MIT"},
    {"meshoptimizer", "libmeshoptimizer", "MIT"},
    {"nlohmann/json", "nlohmann/json.hpp", "MIT"},
    {"Noto Sans Symbols", "NotoSansSymbols-Regular.ttf", "SIL Open Font License 1.1"},
    {"OpenAL Soft", "libopenal", "LGPL 2"},
    {"OpenSSL", "libssl, libcrypto", "Apache-2.0"},
    {"Clipper", "libpolyclipping", "Boost Software License 1.0"},
    {"SDL", "libSDL2", "zlib"},
    {"stb", "stb_image.h", "Public Domain"},
};

} // namespace

std::string Credits::bbcode(const Andenken& badges)
{
    std::string text = format(
        "[center][b]Wendelmoor Dusterfall 3D[/b][/center]\n[center]Version %s[/center]\n\n", NetConfig::game_version());
    text += "Diese Quellen nutzen wir mit freundlicher Genehmigung bzw. unter den genannten Lizenzen. Danke an alle, "
            "die ihre Arbeit frei zur Verfügung stellen.\n";
    for (const Section& section : SECTIONS) {
        text += format("\n[color=#ffd54d][b]%s[/b][/color]\n", section.title);
        for (const Entry& entry : section.entries) {
            text += format("  [b]%s[/b] – %s\n    [i]%s[/i]", entry.title, entry.use, entry.licence);
            text += *entry.source ? format("  ·  %s\n", entry.source) : "\n";
        }
    }
    std::string pictures;
    for (const Andenken::Badge& badge : badges.badges())
        if (badge.shape.symbol == "motiv" && !badge.image_source.empty())
            pictures += format("  [b]%s[/b] – Motiv des Andenkens \"%s\"\n    [i]CC0 (Public Domain)[/i]  ·  %s\n",
                badge.id, badge.name, badge.image_source);
    if (!pictures.empty())
        text += "\n[color=#ffd54d][b]Andenken-Motive[/b][/color]\n" + pictures;
    return text;
}

std::string Credits::engine_license_bbcode()
{
    std::string text = format("[b]Wendelmoor-Laufzeit[/b]\n\n%s\n\n[b]Bestandteile von Dritten[/b]\n", RUNTIME_LICENCE);
    for (const Component& part : COMPONENTS)
        text += format("\n[b]%s[/b]\n  %s  –  %s\n", part.name, first_letters(part.files, 160), part.licence);
    return text;
}
