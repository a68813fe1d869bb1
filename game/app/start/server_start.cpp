#include "game/app/start/server_start.h"

#include "base/text.h"
#include "files/content.h"
#include "files/file.h"
#include "game/app/start/net_stats.h"
#include "game/core/environment/day_cycle.h"
#include "game/core/game_world.h"
#include "game/core/map_content.h"
#include "game/core/map_profile.h"
#include "game/core/net_config.h"
#include "game/core/session.h"
#include "game/core/start_settings.h"
#include "game/maps/town/map_override.h"
#include "game/people/npc/quest_manager.h"
#include "game/people/npc/quest_server.h"
#include "game/play/combat/ctf_manager.h"
#include "game/play/items/item_catalog.h"
#include "game/play/items/pickup_supply.h"
#include "game/play/realm/realm_session.h"
#include "game/play/session/leaving.h"
#include "game/play/session/server_hooks.h"
#include "net/network.h"
#include "net/udp_socket.h"
#include "net/udp_transport.h"
#include "scene/tree.h"
#include "system/command_line.h"
#include "system/main_loop.h"
#include "system/process.h"

namespace {

constexpr const char* DEATH_MODE_NAMES[] = {"RESPAWN", "REVIVE", "BOTH"};

// Empty when connections will be encrypted.
std::string use_dtls(UdpTransport& udp, const std::string& certificate, const std::string& key)
{
    switch (udp.use_certificate(certificate, key)) {
    case UdpTransport::NONE: return "";
    case UdpTransport::CERTIFICATE: return format("DTLS: Zertifikat %s nicht lesbar.", certificate);
    case UdpTransport::KEY: return format("DTLS: Schluessel %s nicht lesbar.", key);
    default: return "DTLS: Einrichten fehlgeschlagen.";
    }
}

// Whoever started this server for itself wants it to go too.
void watch_parent(GameWorld& world, int process)
{
    world.call_every(1.0, [&world, process] {
        if (process_is_alive(process))
            return;
        print("Das Spiel (Prozess %d) laeuft nicht mehr: Server beendet sich.", process);
        MainLoop::quit(world.tree());
    });
}

// Some managers look at theirs only when their time comes.
void name_unread_switches(GameWorld& world)
{
    world.call_after(5, [&world] {
        for (const std::string& word : world.tree().keep<CommandLine>().unread())
            warn("Schalter ohne Wirkung auf diesem Server: %s", word);
    });
}

void take_rules(GameWorld& world, const StartSettings& settings)
{
    world.tree().keep<MatchRules>() = settings.rules;
    Session& mode = session(world);
    mode.round_minutes = settings.round_minutes;
    mode.drop_items = settings.drop_items;
}

void print_start_lines(const StartSettings& settings)
{
    std::string version = NetConfig::game_version();
    print("Server Version %s, Clients mit Version %s.x", version, NetConfig::release_version(version));
    print(
        "Server laeuft auf Port %d | max %d Spieler | Friendly Fire (eigenes Team) %s, Abzug %d je Treffer | Tod-Modus "
        "%s | Runde %.0f min | Items beim Verlassen %s",
        settings.port, NetConfig::MAX_PLAYERS, settings.rules.friendly_fire ? "an" : "aus",
        settings.rules.friendly_fire_penalty, DEATH_MODE_NAMES[static_cast<int>(settings.rules.death_mode)],
        settings.round_minutes, settings.drop_items ? "liegen lassen" : "an den Team-Spawn");
}

} // namespace

void start_server(GameWorld& world, const CommandLine& args)
{
    StartSettings settings(args);
    // Messages are long enough for every request.
    auto udp = make<UdpTransport>(UdpOptions{.spares_own_machine = true, .longest_message = 256 << 10});
    udp->set_quality(LineQuality::parse(args.text("bad-line")));
    bool has_dtls = args.has("dtls-cert") || args.has("dtls-key");
    std::string dtls_problem = has_dtls ? use_dtls(*udp, args.text("dtls-cert"), args.text("dtls-key")) : "";
    if (settings.port < 1 || udp->listen(settings.port) != UdpTransport::NONE)
        return fail(world, format("Server konnte nicht starten. Ist Port %d schon belegt?", settings.port), true);
    if (!dtls_problem.empty())
        return fail(world, dtls_problem, true);
    if (has_dtls)
        print("DTLS: Verbindungen werden verschluesselt (%s).", args.text("dtls-cert"));

    Session& mode = session(world);
    mode.battleground = args.has("battleground");
    mode.realm = args.has("realm") && !mode.battleground;
    if (mode.has_accounts() && !RealmSession::of(world).can_keep_accounts())
        return MainLoop::quit(world.tree(), 1);
    world.network().admits_everybody = false;
    world.network().start(std::move(udp));
    if (args.has("parent-pid"))
        watch_parent(world, args.whole("parent-pid"));
    take_rules(world, settings);
    world.part<DayCycle>()->configure(args);
    print_start_lines(settings);

    world.part<ServerHooks>()->load_extension(content_path("server/extension.lua"), args);
    const std::string own = server_content_folder(args);
    if (args.has("content-dir") && !folder_exists(own + '/' + HOME_MAP)
        && !folder_exists(own + '/' + map_profile(world).current))
        warn("Eigene Inhalte: In %s fehlt der Ordner \"%s\".", own, map_profile(world).current);
    ItemCatalog::of(world).load(args);
    if (mode.has_accounts() && !has_dtls)
        warn("REALM ohne DTLS: Passwoerter gehen unverschluesselt durchs Netz.");
    if (mode.has_accounts())
        RealmSession::of(world).server_start();
    if (mode.realm)
        print("REALM: Login, Charaktere, Tasche und XP aktiv, Open World ohne Runden.");
    if (mode.battleground)
        print("BATTLEGROUND: Login wie im Realm, Runden, Tasche als Kopie, keine XP und keine Quests.");
    world.part<MapOverride>()->server_start();
    world.part<CtfManager>()->server_start();
    if (!mode.battleground)
        world.part<QuestManager>()->server.start();
    world.part<PickupSupply>()->server_start();
    if (args.has("net-stats"))
        world.add<NetStats>(args.number("net-stats", 10));
    name_unread_switches(world);
}
