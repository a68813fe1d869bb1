#pragma once

#include "base/function.h"
#include "net/wire_types.h"
#include "scene/signal.h"

struct Caller;
struct RealmPlayer;
class PlayerCharacter;
class RealmSession;
class RemoteCalls;

// What a realm's characters look like and may choose from, both ends: wardrobe, hair and colours, souvenir badges and
// what these can do.
class RealmLooks : public Node {
public:
    explicit RealmLooks(RealmSession& realm);

    // --- Client: the own character, for its sheet ------------------------------------------------

    Record own_wardrobe; // in its effective form: CharRules
    std::string own_look;
    Signal<> look_changed;
    std::vector<std::string> own_badges;
    std::string own_worn; // badges, as Andenken writes them
    Signal<> badges_changed;

    void choose_slot(const std::string& slot, int item); // below 0: take it off
    void choose_trait(const std::string& key, const std::string& value);
    void wear_badges(const std::string& slot, const std::vector<std::string>& ids);
    void use_badge(const std::string& id);

    // --- Server --------------------------------------------------------------------------------

    int server_unlock_wardrobe(int peer, const std::string& unlocks); // "pants:2, cap:1"; how many were new
    bool server_add_andenken(int peer, const std::string& id);
    void server_sync_sight(int peer); // after each change of the worn gear
    void server_sync_holo(int peer);
    void send_all(int peer); // at spawn
    Record effective_wardrobe(int peer) const;
    std::string patch_text(const Record& character) const;

    // Set by the quests: what the finished ones unlock, slot to items.
    Function<Record(int peer)> wardrobe_from_quests;

private:
    void request_look_slot(Caller caller, Text<16> slot, int item);
    void request_look_trait(Caller caller, Text<16> key, Text<16> value);
    void request_andenken_slot(Caller caller, Text<16> slot, const std::vector<std::string>& ids);
    void request_andenken_effekt(Caller caller, Text<64> id);
    void _store_look(RealmPlayer& player, const Record& look);
    void _send_look(int peer);
    void _send_badges(int peer);
    void _send_effect(int peer, const std::string& id, double active, double pause, const std::string& text);
    PlayerCharacter* _figure(int peer) const;

    void _sync_look(const Record& wardrobe, const std::string& look);
    void _sync_andenken(const std::vector<std::string>& owned, const std::string& worn);
    void _sync_effekt(const std::string& id, double active, double pause, const std::string& text);

    static const RemoteCalls CALLS;
    RealmSession& _realm;
};
