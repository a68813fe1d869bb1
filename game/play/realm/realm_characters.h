#pragma once

#include "base/value.h"
#include "game/play/realm/account_characters.h"
#include "net/wire_types.h"
#include "scene/signal.h"
#include "scene/task.h"

struct Caller;
struct RealmPlayer;
class RealmSession;
class RemoteCalls;

// The characters of an account, both ends: made, changed and deleted before one of them enters the world.
class RealmCharacters : public Node {
public:
    explicit RealmCharacters(RealmSession& realm);

    // --- Client --------------------------------------------------------------------------------

    void create_char(const AccountCharacters::Wanted& wanted);
    void update_char(const std::string& id, int faction, int uniform, const std::string& sex = "");
    void delete_char(const std::string& id);
    void play_char(const std::string& id);
    std::string played_char_id; // the last one, which a change of maps plays again

    Signal<Array> chars_changed; // summaries, after every change
    Signal<std::string> message; // why something was refused

    // --- Server --------------------------------------------------------------------------------

    void send_message(int peer, const std::string& text);

private:
    void ready() override;

    void request_create_char(Caller caller, Text<64> name, Text<128> figure, int faction, int uniform, Text<8> sex);
    void request_update_char(Caller caller, Text<32> id, int faction, int uniform, Text<8> sex);
    void request_delete_char(Caller caller, Text<32> id);
    void request_play(Caller caller, Text<32> id);
    // Does the change, tells the client and answers whether it was done.
    template<class Work>
    Task<> _change(int peer, Work work, std::string outcome, bool is_new = false);
    bool _may_change(const RealmPlayer* player) const;
    bool _is_full(int faction) const;
    void _play(RealmPlayer& player, const std::string& id);
    void _player_spawned(int peer, const Record& info);

    void _chars(const Array& characters);
    void _message(const std::string& text);

    static const RemoteCalls CALLS;
    RealmSession& _realm;
};
