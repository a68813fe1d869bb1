#include "game/play/chat/chat_manager.h"

#include "base/letters.h"
#include "base/text.h"
#include "game/core/game_world.h"
#include "game/play/player/player_character.h"
#include "game/play/realm/realm_session.h"
#include "game/play/session/admission.h"
#include "game/play/session/server_hooks.h"
#include "net/network.h"
#include "net/remote_calls.h"
#include "scene/tree.h"

#include <algorithm>

static constexpr double BURST = 3, REFILL_SECONDS = 2.5;

const RemoteCalls ChatManager::CALLS = {
    {"_receive", &ChatManager::_receive, SERVER},
    {"request_duzide", &ChatManager::request_duzide, ANYONE, {.most_per_second = 2}},
    {"request_send", &ChatManager::request_send, ANYONE, {.most_per_second = 10}},
};

ChatManager::ChatManager() : Node("Chat") { answers(CALLS); }

void ChatManager::ready()
{
    if (Admission* admission = world_of(*this).part<Admission>())
        admission->player_left.connect(*this, [this](int peer) { _buckets.erase(peer); });
}

// Server

std::string ChatManager::cleaned(std::string_view text)
{
    std::string out;
    for (int read = 0; !text.empty() && read < 2 * MAX_LENGTH; ++read) {
        const char32_t code = take_letter(text);
        if (code == '\t' || code == '\n')
            out += ' ';
        else if (code >= 32 && code != 127)
            out += letter(code);
    }
    return first_letters(trimmed(out), MAX_LENGTH);
}

void ChatManager::server_tell(
    int peer, const std::string& kind, const std::string& from, int team, const std::string& text)
{
    to_peer(peer, &ChatManager::_receive, kind, from, team, text);
}

void ChatManager::server_announce(const std::string& kind, int team, const std::string& text, int only_team)
{
    if (!is_server())
        return;
    for (const PlayerCharacter& player : all(ALL_PLAYERS))
        if (!player.ghost && (only_team < 0 || player.team == only_team))
            server_tell(player.peer_id, kind, "", team, text);
}

bool ChatManager::_may_speak(int peer)
{
    const double now = tree().seconds();
    ChatBucket& bucket = _buckets.try_emplace(peer, ChatBucket{BURST, now}).first->second;
    bucket = {std::min(bucket.tokens + (now - bucket.time) / REFILL_SECONDS, BURST), now};
    if (bucket.tokens < 1)
        return false;
    bucket.tokens -= 1;
    return true;
}

void ChatManager::request_send(Caller caller, Text<2> kind, Text<64> target, Text<MAX_LENGTH * 5> written)
{
    const PlayerCharacter* sender = world_of(*this).find_player(caller.peer);
    if (!sender || (kind != ChatKind::SAID && kind != ChatKind::TEAM && kind != ChatKind::WHISPER))
        return;
    const auto notice = [&](const std::string& text) { server_tell(caller.peer, ChatKind::NOTICE, "", -1, text); };
    const RealmSession& realm = RealmSession::of(*this);
    if (realm.is_server_realm() && !realm.is_verified(caller.peer))
        return notice("Chat ist erst möglich, wenn du deine E-Mail-Adresse bestätigt hast (/mail erneut, /mail aendern "
                      "adresse).");
    const std::string text = cleaned(written);
    if (text.empty())
        return;
    if (!_may_speak(caller.peer))
        return notice("Bitte warte kurz.");

    const std::string wanted = cleaned(target);
    std::string receiver; // of a whisper
    for (const PlayerCharacter& mate : all(ALL_PLAYERS)) {
        if (mate.ghost || mate.team != sender->team)
            continue;
        if (kind != ChatKind::WHISPER) {
            if (kind == ChatKind::TEAM || mate.position.distance(sender->position) <= RANGE_SAY)
                server_tell(mate.peer_id, kind, sender->player_name, sender->team, text);
        } else if (receiver.empty() && &mate != sender && same_ignoring_case(mate.player_name, wanted)) {
            server_tell(mate.peer_id, ChatKind::WHISPER, sender->player_name, sender->team, text);
            server_tell(caller.peer, ChatKind::OWN_WHISPER, mate.player_name, sender->team, text);
            receiver = mate.player_name;
        }
    }
    if (kind == ChatKind::WHISPER && receiver.empty())
        return notice(format("Spieler \"%s\" nicht gefunden.", wanted));
    if (ServerHooks* hooks = world_of(*this).part<ServerHooks>())
        hooks->notify("chat", {ServerHooks::describe(sender), std::string(kind), receiver, text});
}

void ChatManager::request_duzide(Caller caller)
{
    if (PlayerCharacter* player = world_of(*this).find_player(caller.peer))
        duzide_called(*player);
}

// Client

void ChatManager::_receive(Text<2> kind, Text<64> from, int team, Text<MAX_LENGTH * 4> text)
{
    heard(kind, from, team, text);
}

void ChatManager::send(const std::string& kind, const std::string& target, const std::string& text)
{
    to_server(&ChatManager::request_send, kind, target, text);
}

void ChatManager::call_duzide() { to_server(&ChatManager::request_duzide); }
