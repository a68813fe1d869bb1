#pragma once

#include "net/wire_types.h"
#include "scene/signal.h"

#include <map>

class PlayerCharacter;
class RemoteCalls;
struct Caller;

// What a line of the chat is, as it travels.
namespace ChatKind {
constexpr const char* SAID = "s"; // to those near
constexpr const char* TEAM = "t";
constexpr const char* WHISPER = "w";
constexpr const char* OWN_WHISPER = "wo"; // as its sender sees it
constexpr const char* QUEST = "q";        // and capture points
constexpr const char* DOWN = "d";
constexpr const char* HIT = "h";
constexpr const char* LEVEL = "l";
constexpr const char* NOTICE = "n"; // for one player
} // namespace ChatKind

// The chat of a map. The server hands on what players say, and tells news; clients with a display have a ChatBox below
// it.
class ChatManager : public Node {
public:
    ChatManager();

    static constexpr float RANGE_SAY = 30; // metres
    static constexpr int MAX_LENGTH = 200; // letters

    // Server: news in a faction's colour, for everybody or for one faction.
    void server_announce(const std::string& kind, int team, const std::string& text, int only_team = -1);
    // Server: a line for one player; bots speak this way.
    void server_tell(int peer, const std::string& kind, const std::string& from, int team, const std::string& text);
    Signal<PlayerCharacter&> duzide_called; // server: a player wishes for its cat

    // Client
    Signal<const std::string&, const std::string&, int, const std::string&> heard; // kind, from, team, text
    void send(const std::string& kind, const std::string& target, const std::string& text);
    void call_duzide();

    static std::string cleaned(std::string_view text); // without control characters and what is too long

private:
    void ready() override;
    void request_send(Caller caller, Text<2> kind, Text<64> target, Text<MAX_LENGTH * 5> text);
    void request_duzide(Caller caller);
    void _receive(Text<2> kind, Text<64> from, int team, Text<MAX_LENGTH * 4> text);
    bool _may_speak(int peer);

    // A few lines at once are fine, many in a row are not.
    struct ChatBucket {
        double tokens, time;
    };
    static const RemoteCalls CALLS;
    std::map<int, ChatBucket> _buckets; // server, by peer
};
