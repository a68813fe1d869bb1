-- Eine Erweiterung für Server. Als "extension.lua" neben dieser Datei wird sie beim Start geladen.
--
-- Der Server ruft zwei Funktionen auf, beide dürfen fehlen:
--   on_event(name, werte)          was auf dem Server geschieht, als Liste von Werten
--   check_join(id, info, adresse)  vor jedem Beitritt; ein Text lehnt ihn ab
--
-- Zur Verfügung stehen:
--   args              die Schalter des Servers, zum Beispiel args["port"]
--   players()         alle Spieler: id, name, team, alive, health, position, bot
--   kick(id, text)    trennt einen Spieler mit einer Nachricht
--   print(text)       schreibt in die Ausgabe des Servers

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
        print("Willkommen, " .. werte[2] .. "! Es spielen " .. #players() .. ".")
    elseif name == "down" and werte[2] then
        local schuetze = werte[2].name
        abschuesse[schuetze] = (abschuesse[schuetze] or 0) + 1
        print(schuetze .. " hat " .. abschuesse[schuetze] .. " getroffen.")
    end
end
