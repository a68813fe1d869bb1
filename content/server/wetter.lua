-- Das Wetter eines Servers. Alle Server mit demselben Datenordner haben dasselbe. In dem Ordner liegen:
--   wetterplan.txt    Termine und Jahreszeiten
--   wetterdienst.txt  ob das echte Wetter geholt wird, und von wo
--   wetter.txt        von Hand, gilt vor allem anderen, solange es die Datei gibt, zum Beispiel: schnee=100 decke=80
-- Änderungen gelten nach zwei Sekunden.

-- Steht in einem neuen Plan unter der Vorlage. Kurze Wetterlagen, damit kein Abend wie der andere wird.
local FESTE = [[

# Kurze Wetterlagen: Jeder Abend bringt etwas anderes, und öfter Sonne als Grau
profil fruehling = klar:6 regnet:2 wolken:1-5 dauer:3
profil sommer = klar:7 regnet:1.5 wolken:1-4 dauer:3
profil herbst = klar:5 regnet:2 nebel:1.5 schneit:0 wolken:1-5 dauer:3
profil winter = klar:5 regnet:0.5 nebel:1 wolken:1-5 dauer:3

# Feste im Jahr
termin = 30.04. 20:00 - 01.05. 02:00 regen=0 blitze=0 nebel=45 schnee=0 wind=15 boeen=10 bewoelkung=20
termin = 21.06. 18:00 - 22.06. 03:00 regen=0 blitze=0 nebel=0 schnee=0 wind=5 boeen=0 bewoelkung=10
termin = 31.10. 17:00 - 01.11. 03:00 regen=0 blitze=0 nebel=80 schnee=0 wind=10 boeen=15 bewoelkung=40
termin = 06.12. 16:00-23:00 regen=0 blitze=0 nebel=15 schnee=45 wind=8 boeen=0 bewoelkung=90
termin = 31.12. 00:00 - 01.01. 12:00 nass=0 decke=70
termin = 31.12. 16:00-22:00 regen=0 blitze=0 nebel=10 schnee=35 wind=8 boeen=0 bewoelkung=90
termin = 31.12. 22:00 - 01.01. 02:00 regen=0 blitze=0 nebel=0 schnee=0 wind=5 boeen=0 bewoelkung=15
]]

local FAELLT = {regen = true, schnee = true, blitze = true}
local texte, jetzt, gemeldet, gewartet = {}, nil, nil, 0

-- Ob sich die Datei geändert hat. Fehlt sie, entsteht sie aus der Vorlage, im Ganzen: andere Server lesen mit.
local function ist_neu(name, vorlage)
    local pfad = data_folder .. "/" .. name
    local datei = io.open(pfad)
    if not datei and vorlage then
        local daneben = pfad .. "." .. (args.port or "neu")
        local neu = io.open(daneben, "w")
        if neu then
            local ganz = neu:write(vorlage)
            ganz = neu:close() and ganz -- auf einer vollen Platte merkt man es erst hier
            if ganz then os.rename(daneben, pfad) else os.remove(daneben) end
        end
    end
    local text = datei and datei:read("a") or vorlage or ""
    if datei then datei:close() end
    local geaendert = text ~= texte[name]
    texte[name] = text
    return geaendert
end

local function von_hand()
    local text = texte["wetter.txt"]:gsub("#[^\n]*", ""):gsub("%s*=%s*", "="):gsub("%s+", " ")
    return text:find("%S") and "termin = 01.01. 00:00 - 31.12. 24:00 " .. text or ""
end

-- Termine gelten vor dem Wetterdienst, er vor der Jahreszeit. Deren Wetter ist an keinen zwei Tagen gleich stark.
local function gewuenscht(zeit, dienst)
    local hand = von_hand()
    local plan = weather_plan(texte["wetterplan.txt"] .. "\n" .. hand, zeit)
    local gesagt = weather_plan(hand, zeit).regler
    local faellt = gesagt.regen or gesagt.schnee -- dann nichts anderes dazu
    local art, staerke = weather_kind(plan.wetter), 0.5 + 0.5 * (zeit // 86400 * 0.618034 % 1)
    local regler, wolken = {}, plan.wolken
    if dienst and dienst.regler and plan.quelle_wetter == "profil" then wolken = dienst.wolken end
    for name, wert in pairs(art.regler) do
        local von_selbst = wert * (plan.quelle_wetter == "profil" and staerke or 1)
        if dienst and dienst.regler and plan.quelle_wetter == "profil" then von_selbst = dienst.regler[name] end
        if faellt and FAELLT[name] then von_selbst = 0 end
        regler[name] = plan.regler[name] or von_selbst
    end
    wolken = math.max(wolken, least_clouds(regler))
    if plan.bewoelkung >= 0 then wolken = plan.bewoelkung / 10 end
    if plan.quelle_wolken == "termin" then wolken = plan.wolken end

    local nass, decke = plan.nass >= 0 and plan.nass / 100 or nil, plan.decke >= 0 and plan.decke / 100 or nil
    if plan.boden == "schnee" then decke = decke or plan.menge end
    if plan.boden == "nass" then nass = nass or plan.menge end
    if plan.boden == "trocken" then decke = decke or 0 end
    if plan.quelle_boden == "termin" and plan.boden == "trocken" then nass = nass or 0 end
    return {regler = regler, wolken = wolken, nass = nass, decke = decke}
end

-- Was an einem Tag gefallen ist, liegt schon, wenn der Server startet. Der Wetterdienst kennt nur das Wetter von jetzt.
local function boden_von_gestern(zeit, dienst)
    local decke, nass = 0, 0
    for halbe_stunde = 48, 1, -1 do
        local damals = math.floor(zeit) - halbe_stunde * 1800
        local wetter, stunde = gewuenscht(damals, dienst), os.date("*t", damals).hour
        local schnee, regen = wetter.regler.schnee, wetter.regler.regen
        local sonne = stunde >= 9 and stunde < 18 and 1 or 0.05
        local dazu = schnee >= 5 and schnee / 66 or regen >= 5 and -regen / 33 or -sonne / 6
        decke = math.max(0, math.min(1, decke + dazu))
        nass = math.max(0, math.min(1, nass + wetter.regler.regen / 20 - 0.5))
        decke, nass = wetter.decke or decke, wetter.nass or nass
    end
    set_ground(decke, nass)
end

function on_time(zeit)
    local plan_neu = ist_neu("wetterplan.txt", weather_plan_template() .. FESTE)
    local hand_neu = ist_neu("wetter.txt")
    if ist_neu("wetterdienst.txt", weather_service_template()) then
        weather_service(texte["wetterdienst.txt"])
    end
    local dienst = weather_service()
    local meldung = dienst and (dienst.fehler ~= "" and dienst.fehler or dienst.text)
    if meldung and meldung ~= gemeldet then print("Wetterdienst: " .. meldung) end
    gemeldet = meldung
    local ziel = gewuenscht(zeit, dienst)
    if plan_neu then
        for _, fehler in ipairs(weather_plan(texte["wetterplan.txt"], zeit).fehler) do print("wetterplan.txt: " .. fehler) end
    end
    if hand_neu then
        for _, fehler in ipairs(weather_plan(von_hand(), zeit).fehler) do print("wetter.txt: " .. fehler) end
    end
    if not jetzt then
        -- Wer die Uhr anhält, will das Licht dieser Stunde, nicht das der Jahreszeit.
        set_season((args["daylight-time"] or args["daylight"] or "real") ~= "real" and 0 or 100)
        -- Antwortet der Wetterdienst, beginnt es gleich mit dem echten Wetter.
        local fragt = dienst.gefragt > 0 and dienst.fehler == "" and not dienst.regler
        gewartet = gewartet + 1
        if gewartet == 1 or fragt and gewartet < 15 then return end
    end
    if not jetzt or hand_neu then
        if not jetzt or von_hand() == "" then -- was von Hand kam, geht mit der Datei
            boden_von_gestern(zeit, dienst)
        elseif ziel.decke then
            set_ground(ziel.decke, ziel.nass or weather().nass)
        end
        jetzt = ziel
    end
    -- Erst zieht der Himmel zu, dann fällt etwas. Das Wetter braucht dafür zwei bis drei Minuten.
    local ist_offen = jetzt.wolken < math.min(ziel.wolken, least_clouds(ziel.regler)) - 0.01
    for name, wert in pairs(ziel.regler) do
        local bisher = jetzt.regler[name]
        if ist_offen and FAELLT[name] then wert = math.min(wert, bisher) end
        jetzt.regler[name] = bisher + math.max(-2, math.min(2, wert - bisher))
    end
    -- Der Himmel reißt erst auf, wenn nichts mehr fällt.
    local wolken = ziel.wolken
    if least_clouds(jetzt.regler) > least_clouds(ziel.regler) then wolken = math.max(wolken, jetzt.wolken) end
    jetzt.wolken = jetzt.wolken + math.max(-0.2, math.min(0.2, wolken - jetzt.wolken))
    set_weather(jetzt.regler, jetzt.wolken, ziel.nass, ziel.decke)
end
