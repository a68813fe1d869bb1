#pragma once

#include "net/net_part.h"
#include "net/network.h"
#include "net/spawn_root.h"

#include <unordered_map>

// What the sources of the network share: network.cpp has connections and addresses, remote_calls.cpp the gate for what
// others want, synchronizer.cpp and spawn_root.cpp what is equal everywhere.
//
// On the wire, a lane is a row of messages, each with its length in front. Nodes are called by number; before the
// first use of a number its path goes out once, to each receiver.

enum class Wire : std::uint8_t { WELCOME, ADDRESS, CALL, SPAWN, REMOVAL, CHANGES, ALL_VALUES, MOTION };

Packer begin_message(Wire kind);
void append_message(std::string& lane, const std::string& message);
std::uint16_t short_hash(std::string_view text);

inline const Group<SpawnRoot> SPAWN_ROOTS{"spawn_roots"};

struct Network::Link {
    struct Address {
        std::vector<std::string> path;
        Handle<Node> node;
    };

    int peer;
    std::uint64_t bit = 0; // strangers have none: however many there are, nobody who plays goes without
    std::string ordered, bulk, unreliable;
    Packer motion; // the open group of one table
    std::unordered_map<std::uint16_t, Address> addresses;
    struct Allowance {
        double calls, since;
    };
    std::unordered_map<const RemoteCall*, Allowance> allowances; // of calls that have a limit
    double budget = 0;                                           // messages that it may still send
    int refused = 0;
    std::size_t address_bytes = 0;
    bool is_admitted = false; // on clients: never asked
};

struct Network::Inside {
    struct MotionGroup {
        const FieldTable* table;
        std::vector<Synchronizer*> members;
        std::size_t next_sorted = 0;
    };

    Network& network;
    std::vector<Owned<Link>> links;
    std::vector<Synchronizer*> on_change;
    std::vector<MotionGroup> always;
    std::uint16_t last_number = 0;
    std::unordered_map<std::uint16_t, Node*> numbers;
    std::size_t next_sorted = 0;

    // Sending
    std::uint16_t number_of(Node& node);
    void introduce(Link& link, Node& node, Lane lane);
    bool decides(const Synchronizer& synchronizer) const;
    bool wants(const Synchronizer& synchronizer, const Link& link) const;
    void sort(Synchronizer& synchronizer);
    void look_for_changes(Synchronizer& synchronizer, double seconds);
    void send_motion(MotionGroup& group, double now);
    void send_all_values(Link& link, Synchronizer& synchronizer);
    void send_spawn(Link& link, Node& node);
    void welcome(Link& link);
    void admit(Link& link);
    Link* link_of(int peer);
    void forget(Link& link);
    void flush(Link& link, bool everything);

    // Receiving
    void arrive(Link& link, std::uint64_t order, std::string_view data);
    void refuse(Link& link, const char* why);
    Node* node_at(Link& link, std::int64_t number);
    void receive_call(Link& link, Unpacker& from);
    void receive_spawn(Link& link, Unpacker& from);
    void receive_values(Link& link, Unpacker& from, bool all);
    void receive_motion(Link& link, Unpacker& from, std::uint64_t order);
};
