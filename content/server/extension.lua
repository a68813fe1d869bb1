-- Diese Datei lädt jeder Server beim Start. Was in der Liste steht, liegt nebenan; was ein Skript kann, zeigt
-- "beispiel.lua". Hat eines einen Fehler, laufen die anderen trotzdem.
local aufrufe = {on_event = {}, check_join = {}, on_time = {}}
for _, name in ipairs {"wetter"} do
    local geht, fehler = pcall(require, name)
    if not geht then
        print("Skript: " .. fehler)
    end
    for aufruf, alle in pairs(aufrufe) do -- jedes hat seine eigenen
        table.insert(alle, _G[aufruf])
        _G[aufruf] = nil
    end
end

for aufruf, alle in pairs(aufrufe) do
    _G[aufruf] = #alle > 0 and function(...)
        local ablehnung = ""
        for _, einer in ipairs(alle) do
            local geht, antwort = pcall(einer, ...)
            if not geht then
                print("Skript: " .. tostring(antwort))
            elseif ablehnung == "" then
                ablehnung = antwort or ""
            end
        end
        return ablehnung
    end or nil
end
