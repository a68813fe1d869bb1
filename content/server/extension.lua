-- Diese Datei lädt jeder Server beim Start. Was in der Liste steht, liegt nebenan; was ein Skript kann, zeigt
-- "beispiel.lua". Hat eines einen Fehler, laufen die anderen trotzdem.
for _, name in ipairs {"wetter"} do
    local geht, fehler = pcall(require, name)
    if not geht then
        print("Skript: " .. fehler)
    end
end
