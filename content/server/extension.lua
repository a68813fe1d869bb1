-- Diese Datei lädt jeder Server beim Start. Was nebenan liegt, holt "require"; was ein Skript kann, zeigt "beispiel.lua".
require "wetter"
