-- Eine Erweiterung für Server. Steht "beispiel" in der Liste von "extension.lua", läuft sie auf jedem.
--
-- Der Server ruft drei Funktionen auf, alle dürfen fehlen:
--   on_event(name, werte)          was auf dem Server geschieht, als Liste von Werten
--   check_join(id, info, adresse)  vor jedem Beitritt; ein Text lehnt ihn ab
--   on_time(zeit)                  alle zwei Sekunden, mit der Unixzeit
--
-- Was geschieht, mit seinen Werten (Spieler sind Tabellen wie in players(), bei "join" und "leave" ist es ihre id):
--   join id, name, fraktion, adresse        leave id                  login id, konto, adresse, ergebnis
--   down spieler, schütze                   revive spieler, helfer    respawn spieler
--   hit schütze, getroffener, eigenes_team  enemy spieler, art        level spieler, stufe
--   quest spieler, quest, was, stand        npc name, was, spieler    chat spieler, art, an, text
--   drop spieler, item, anzahl              firework spieler, ort, zu_viele
--   enemy_hit spieler, gegner, schaden, was ihm an Leben bleibt
-- Ein Gegner hat nur name und position, auch als schütze.
--
-- Zur Verfügung stehen:
--   args              die Schalter des Servers, zum Beispiel args["port"]
--   players()         alle Spieler: id, name, team, alive, health, position, bot
--   say(text, id)     sagt es einem Spieler im Chat, ohne id allen
--   kick(id, text)    trennt einen Spieler mit einer Nachricht
--   print(text)       schreibt in die Ausgabe des Servers
--   data_folder       der Datenordner des Servers
--
-- Für das Wetter, "regler" ist eine Tabelle mit regen, blitze, nebel, schnee, wind, boeen von 0 bis 100:
--   weather()                                 wie es ist: art, regler, wolken (0 bis 10), decke, nass (0 bis 1)
--   set_weather(regler, wolken, nass, decke)  ohne nass und decke rechnet der Server den Boden aus
--   set_ground(decke, nass)                   sofort
--   set_weather_tempo(faktor)                 wie schnell der Boden nass und weiß wird, 1 bis 600
--   set_season(prozent)                       wie sehr der echte Lauf der Sonne gilt
--   weather_kind(art)                         name, regler und wolken von 0 klar, 1 Regen, 2 Nebel, 3 Gewitter, 4 Schnee
--   least_clouds(regler)                      so viele Wolken gehören mindestens dazu, 0 bis 10
--   weather_plan(text, zeit)                  was ein Wetterplan für diese Zeit will, und seine Fehler
--   weather_plan_template()                   ein Plan zum Anfangen
--   weather_service(text)                     stellt den Wetterdienst ein; ohne Text nur, was er zuletzt gemeldet hat, und wann
--                                             er gefragt wurde
--   weather_service_template()                Einstellungen zum Anfangen

local gesperrt = {"Troll", "Schummler"}
local abschuesse = {}

function check_join(id, info, adresse)
    for _, name in ipairs(gesperrt) do
        if info.name and info.name:find(name, 1, true) then
            return "Dieser Name ist hier gesperrt."
        end
    end
    return ""
end

function on_event(name, werte)
    if name == "join" then
        say("Willkommen, " .. werte[2] .. "! Es spielen " .. #players() .. ".", werte[1])
    elseif name == "down" and werte[2] then
        local schuetze = werte[2].name
        abschuesse[schuetze] = (abschuesse[schuetze] or 0) + 1
        print(schuetze .. " hat " .. abschuesse[schuetze] .. " getroffen.")
    end
end
