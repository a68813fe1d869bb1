#include "game/looks/figures/npc_voice.h"

#include "audio/sound_player.h"
#include "audio/sound_player_3d.h"
#include "base/hash.h"
#include "base/letters.h"
#include "base/text.h"
#include "files/content.h"
#include "files/json.h"
#include "game/core/developer_mode.h"
#include "game/core/map_profile.h"
#include "game/looks/figures/char_look.h"
#include "scene/tree.h"

#include <algorithm>

namespace {

struct Line {
    const char* name; // of the recordings
    double pause;     // seconds before the same speaker says one of this kind again
};
constexpr Line LINES[] = {{"gruss", 8}, {"abschied", 4}, {"hm", 6}, {"hit", 1.2}};

constexpr double VOLUME_DB = -10;
constexpr double MAX_DISTANCE = 14;
constexpr double UNIT_SIZE = 4;
constexpr double HM_CHANCE = 0.12; // instead of a greeting
constexpr const char* SILENT = "stumm";

} // namespace

NpcVoice& NpcVoice::of(const Node& node) { return node.tree().keep<NpcVoice>(); }

std::string NpcVoice::voice_of(const Record& definition, std::string_view npc_id)
{
    if (definition.flag("versteckt") || definition.flag("unsichtbar") || !definition.text("objekt").empty())
        return SILENT;
    static constexpr std::string_view VOICES[]
        = {SILENT, "mann", "mann2", "frau", "frau2", "alter", "alte", "kind", "koenig"};
    const std::string chosen = lower_case(trimmed(definition.text("stimme")));
    if (is_one_of(chosen, VOICES))
        return chosen;
    const std::string variant = text_hash(npc_id) % 2 ? "2" : "";
    const Record look = CharLook::decode(definition.text("aussehen"));
    if (look.whole("size") > 0)
        return "kind";
    return (look.text("sex") == CharLook::SEX_FEMALE ? "frau" : "mann") + variant;
}

std::string NpcVoice::voice_of_player(std::string_view look_text, int peer_id)
{
    const Record look = CharLook::decode(look_text);
    if (look.is_empty())
        return "";
    const std::string variant = peer_id % 2 == 1 ? "2" : ""; // bots, whose ids are negative, have the first
    return (look.text("sex") == CharLook::SEX_FEMALE ? "frau" : "mann") + variant;
}

void NpcVoice::play(Node3D& npc, std::string_view npc_id, const Record& definition, Kind kind)
{
    _speak(npc, format("%s:%s", npc_id, LINES[kind].name), voice_of(definition, npc_id), kind);
}

void NpcVoice::play_player(Node3D& player, int peer_id, std::string_view look_text, Kind kind)
{
    _speak(player, format("p%d:%s", peer_id, LINES[kind].name), voice_of_player(look_text, peer_id), kind);
}

void NpcVoice::_speak(Node3D& speaker, const std::string& key, const std::string& voice, Kind asked)
{
    if (!_tree.has_display || voice.empty() || voice == SILENT || !speaker.is_in_world())
        return;
    Speaker* memory = nullptr;
    for (Speaker& known : _speakers)
        if (known.key == key)
            memory = &known;
    if (memory && _tree.seconds() - memory->last_line < LINES[asked].pause)
        return;
    if (!memory)
        memory = &_speakers.emplace_back(Speaker{key, 0});
    memory->last_line = _tree.seconds();

    const std::string epoch = _epoch();
    const bool only_hums = asked == GREETING && _count(epoch, voice, HM) > 0 && _random.chance(HM_CHANCE);
    const Kind kind = only_hums ? HM : asked;
    const int count = _count(epoch, voice, kind);
    if (count == 0)
        return;
    int number = _random.whole(1, count);
    if (number == memory->last_number[kind])
        number = number % count + 1;
    memory->last_number[kind] = number;
    const Sound sound = _recording(epoch, voice, kind, number);
    if (!sound)
        return;
    if (developer_mode(speaker))
        print("Stimme: %s/%s %s (%s)", epoch, voice, LINES[kind].name, key);

    if (Node* earlier = speaker.child("Stimme"))
        earlier->remove();
    SoundPlayer3D& player = speaker.add<SoundPlayer3D>("Stimme");
    player.position = {0, 1.5f, 0};
    player.level = VOLUME_DB;
    player.unit_size = UNIT_SIZE;
    player.max_distance = MAX_DISTANCE;
    player.remove_when_finished();
    player.play(sound);
}

void NpcVoice::preview(std::string_view wanted, Node& parent, std::string_view wanted_epoch)
{
    if (!_tree.has_display || wanted == SILENT)
        return;
    const std::string voice(wanted.empty() ? "mann" : wanted);
    const std::string epoch = wanted_epoch.empty() ? _epoch() : std::string(wanted_epoch);
    const int number = _random.whole(1, std::max(_count(epoch, voice, GREETING), 1));
    SoundPlayer& player = parent.add<SoundPlayer>("Stimme");
    player.level = VOLUME_DB;
    player.remove_when_finished();
    player.play(_recording(epoch, voice, GREETING, number));
}

std::string NpcVoice::_epoch() const { return map_profile(_tree.root()).is_zeitreise() ? "historisch" : "modern"; }

int NpcVoice::_count(const std::string& epoch, const std::string& voice, Kind kind)
{
    if (!_has_counts)
        _counts = read_json(content_path("data/stimmen.json"));
    _has_counts = true;
    return static_cast<int>(_counts.record(epoch + "/" + voice).whole(LINES[kind].name));
}

Sound NpcVoice::_recording(const std::string& epoch, const std::string& voice, Kind kind, int number)
{
    const std::string path = format("sounds/stimmen/%s/%s/%s_%d.ogg", epoch, voice, LINES[kind].name, number);
    for (const Recording& known : _recordings)
        if (known.path == path)
            return known.sound;
    _recordings.push_back({path, Sound::read(content_path(path))});
    return _recordings.back().sound;
}
