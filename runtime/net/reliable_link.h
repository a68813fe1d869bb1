#pragma once

#include "net/transport.h"

#include <deque>
#include <string>
#include <string_view>
#include <vector>

// One connection's datagram numbers, acknowledgements, fragments, resending and rate. It knows neither sockets nor
// a clock: time comes in, and collect() hands out the datagrams. So tests run in simulated time.
//
// A datagram inside the session, little-endian: u16 its number, u16 the newest number received, u64 a bit for each of
// the 64 before that one, u8 milliseconds since its arrival (255: nothing received yet). Then any number of chunks:
//   0 ordered, 1 bulk fragment (+ 0x80 on the last of a message): u8, u16 fragment number, u16 length, data
//   2 unreliable message: u8, u16 length, data      3 ping: u8      4 goodbye: u8, u16 length, text
class ReliableLink {
public:
    static constexpr std::size_t LONGEST_DATAGRAM = 1160; // with DTLS, UDP and IPv6 headers below 1280 bytes
    static constexpr std::size_t HEADER = 13;
    static constexpr std::size_t FRAGMENT_HEADER = 5;
    static constexpr std::size_t MESSAGE_HEADER = 3;
    static constexpr std::size_t LONGEST_FRAGMENT = LONGEST_DATAGRAM - HEADER - FRAGMENT_HEADER;
    static constexpr std::size_t WINDOW = 512; // fragments of a lane on their way

    struct Delivered {
        Lane lane;
        std::uint64_t order; // number of the datagram
        std::string data;
    };

    explicit ReliableLink(std::size_t longest_message);

    // False for an unreliable message that fits in no datagram.
    bool send(Lane lane, std::string_view data);
    // False when the other side breaks the protocol: nothing it sends can be trusted any more.
    bool receive(double now, std::string_view datagram, std::vector<Delivered>& delivered);
    // Once a tick: all that is due, in as few datagrams as possible.
    std::vector<std::string> collect(double now);
    // After each receive(). In a slow frame more may arrive than one acknowledgement can name.
    std::vector<std::string> collect_answers(double now);
    // Says goodbye as soon as all reliable data has arrived, after a second at the latest.
    void close(std::string_view reason, double now);

    bool is_closed() const { return _is_closed; } // the other side knows, or stays silent
    bool has_goodbye() const { return _has_goodbye; }
    const std::string& goodbye_text() const { return _goodbye_text; }
    std::size_t queued_bytes() const { return _queued_bytes; }
    double round_trip() const { return _round_trip; }
    double loss() const { return _loss; } // share of our datagrams over the last seconds

private:
    struct Fragment {
        std::string data;
        bool is_last = false;
        bool is_acknowledged = false;
        bool is_waiting = true; // for its first or next sending
        int copies = 0;
        std::uint32_t tick = 0;
    };
    struct Early {
        bool is_here = false;
        bool is_last = false;
        std::string data;
    };
    struct Stream {
        std::deque<Fragment> out; // from number `base` on
        std::uint64_t base = 0, next = 0;
        std::deque<std::uint64_t> again;
        std::uint64_t expected = 0;
        std::vector<Early> early; // arrived before its turn, by number modulo WINDOW
        std::string partial;
    };
    struct Sent {
        std::uint64_t number = ~0ull;
        double time = 0;
        bool is_open = false, asks_answer = false, is_reliable = false, is_goodbye = false;
        std::vector<std::pair<int, std::uint64_t>> fragments; // lane and number
    };

    Fragment* _due(int lane, std::uint64_t& number);
    bool _append_fragment(int lane, std::uint64_t number);
    bool _append(std::uint8_t kind, std::string_view data);
    void _append_goodbye(double now);
    void _repeat_short_ones();
    void _emit(double now);
    void _acknowledged(Sent& sent);
    void _lost(Sent& sent);
    void _find_losses(double now);
    void _adapt_rate(double now);
    bool _note_number(std::uint64_t number, double now);
    bool _read_acknowledgements(double now, std::string_view datagram);
    void _measure(double round_trip);
    bool _take_fragment(int lane, std::uint16_t low_number, bool is_last, std::string_view data, std::uint64_t order,
        std::vector<Delivered>& delivered);
    bool _take(int lane, bool is_last, std::string_view data, std::uint64_t order, std::vector<Delivered>& delivered);

    std::size_t _longest_message;
    std::size_t _queued_bytes = 0;
    Stream _streams[2]; // ORDERED, BULK
    std::vector<std::string> _unreliable;
    std::vector<Sent> _sent; // by number modulo its size
    std::uint64_t _next_number = 1, _first_open = 1, _highest_acknowledged = 0;

    std::string _datagram; // the one being filled
    Sent _current;
    std::vector<std::string> _ready;

    std::uint64_t _received_highest = 0, _received_bits = 0;
    double _received_time = 0;
    int _unanswered = 0;
    bool _must_answer = false;

    // Seconds
    double _round_trip = 0.1, _deviation = 0.05, _shortest_trip = 1e9, _shortest_of_round = 1e9;
    double _round_start = 0, _last_collect = 0, _last_emit = 0;
    bool _has_measured = false;

    // Rate, in datagrams with reliable data
    double _window = 16, _budget = 0, _backoff = 1, _loss = 0;
    int _in_flight = 0, _round_acknowledged = 0, _round_lost = 0, _seen_acknowledged = 0, _seen_lost = 0;
    bool _is_growing = true, _was_limited = false;
    std::uint32_t _tick = 0;

    bool _is_closing = false, _is_closed = false, _has_goodbye = false;
    double _close_deadline = 0, _last_goodbye = -1;
    std::string _close_text, _goodbye_text;
};
