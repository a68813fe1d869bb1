#include "net/reliable_link.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>
#include <utility>

static_assert(std::endian::native == std::endian::little, "numbers travel little-endian");

namespace {

enum Chunk : std::uint8_t { ORDERED_FRAGMENT, BULK_FRAGMENT, MESSAGE, PING, GOODBYE, LAST_FRAGMENT = 0x80 };

constexpr std::size_t REMEMBERED = 1024; // datagrams that may still be acknowledged
constexpr double MOST_A_SECOND = 500;    // 4.6 Mbit/s: leaves room on a line of 10
constexpr double PING_AFTER = 1.0;
constexpr std::size_t SHORT = 200; // what may go over the window, so that long messages don't hold it up
constexpr std::size_t LONGEST_REASON = 400;

template<class T>
T read(std::string_view data, std::size_t at)
{
    T value;
    std::memcpy(&value, data.data() + at, sizeof value);
    return value;
}

template<class T>
void write(std::string& data, std::size_t at, T value)
{
    std::memcpy(data.data() + at, &value, sizeof value);
}

// The full number nearest to `near` that ends with these 16 bits.
std::uint64_t expand(std::uint16_t low, std::uint64_t near)
{
    auto distance = static_cast<std::int16_t>(low - static_cast<std::uint16_t>(near));
    return near + static_cast<std::uint64_t>(static_cast<std::int64_t>(distance));
}

} // namespace

ReliableLink::ReliableLink(std::size_t longest_message)
    : _longest_message(longest_message)
    , _sent(REMEMBERED)
    , _datagram(HEADER, '\0')
{
    for (Stream& stream : _streams)
        stream.early.resize(WINDOW);
}

bool ReliableLink::send(Lane lane, std::string_view data)
{
    if (lane == Lane::UNRELIABLE) {
        if (data.size() > LONGEST_DATAGRAM - HEADER - MESSAGE_HEADER)
            return false;
        _unreliable.emplace_back(data);
        return true;
    }
    std::deque<Fragment>& out = _streams[static_cast<int>(lane)].out;
    _queued_bytes += data.size();
    do {
        Fragment& fragment = out.emplace_back();
        fragment.data = data.substr(0, LONGEST_FRAGMENT);
        data.remove_prefix(fragment.data.size());
        fragment.is_last = data.empty();
    } while (!data.empty());
    return true;
}

void ReliableLink::close(std::string_view reason, double now)
{
    if (_is_closing)
        return;
    _is_closing = true;
    _close_text = reason.substr(0, LONGEST_REASON);
    _close_deadline = now + 1.0;
}

// Sending

ReliableLink::Fragment* ReliableLink::_due(int lane, std::uint64_t& number)
{
    Stream& stream = _streams[lane];
    while (!stream.again.empty()) {
        number = stream.again.front();
        if (number >= stream.base) {
            Fragment& fragment = stream.out[number - stream.base];
            if (fragment.is_waiting && !fragment.is_acknowledged)
                return &fragment;
        }
        stream.again.pop_front();
    }
    if (stream.next - stream.base >= std::min(stream.out.size(), WINDOW))
        return nullptr;
    number = stream.next;
    return &stream.out[number - stream.base];
}

bool ReliableLink::_append_fragment(int lane, std::uint64_t number)
{
    Stream& stream = _streams[lane];
    Fragment& fragment = stream.out[number - stream.base];
    std::size_t at = _datagram.size();
    if (at + FRAGMENT_HEADER + fragment.data.size() > LONGEST_DATAGRAM)
        return false;
    _datagram.resize(at + FRAGMENT_HEADER);
    write(_datagram, at, static_cast<std::uint8_t>(lane | (fragment.is_last ? LAST_FRAGMENT : 0)));
    write(_datagram, at + 1, static_cast<std::uint16_t>(number));
    write(_datagram, at + 3, static_cast<std::uint16_t>(fragment.data.size()));
    _datagram += fragment.data;
    _current.fragments.emplace_back(lane, number);
    _current.is_reliable = _current.asks_answer = true;
    ++fragment.copies;
    fragment.tick = _tick;
    if (fragment.is_waiting) {
        fragment.is_waiting = false;
        if (!stream.again.empty() && stream.again.front() == number)
            stream.again.pop_front();
        else if (number == stream.next)
            ++stream.next;
    }
    return true;
}

bool ReliableLink::_append(std::uint8_t kind, std::string_view data)
{
    std::size_t at = _datagram.size();
    if (at + MESSAGE_HEADER + data.size() > LONGEST_DATAGRAM)
        return false;
    _datagram.resize(at + MESSAGE_HEADER);
    write(_datagram, at, kind);
    write(_datagram, at + 1, static_cast<std::uint16_t>(data.size()));
    _datagram += data;
    _current.asks_answer = true;
    return true;
}

void ReliableLink::_emit(double now)
{
    write(_datagram, 0, static_cast<std::uint16_t>(_next_number));
    write(_datagram, 2, static_cast<std::uint16_t>(_received_highest));
    write(_datagram, 4, _received_bits);
    double waited = std::clamp((now - _received_time) * 1000, 0.0, 254.0);
    write(_datagram, 12, static_cast<std::uint8_t>(_received_highest ? waited : 255));

    Sent& place = _sent[_next_number % REMEMBERED];
    if (place.is_open)
        _lost(place);
    _current.number = _next_number++;
    _current.time = now;
    _current.is_open = true;
    if (_current.is_reliable) {
        ++_in_flight;
        _budget -= 1;
    }
    place = std::exchange(_current, {});
    _last_emit = now;
    _unanswered = 0;
    _must_answer = false;
    _ready.push_back(std::exchange(_datagram, std::string(HEADER, '\0')));
}

std::vector<std::string> ReliableLink::collect(double now)
{
    if (_is_closed)
        return {};
    ++_tick;
    _find_losses(now);
    _adapt_rate(now);
    double rate = std::min(MOST_A_SECOND, 1.25 * _window / std::max(_round_trip, 0.017));
    _budget = std::clamp(_budget + rate * (now - _last_collect), -32.0, 16.0);
    _last_collect = now;

    constexpr int ORDERED = static_cast<int>(Lane::ORDERED), BULK = static_cast<int>(Lane::BULK);
    std::uint64_t number = 0;
    while (Fragment* fragment = _due(ORDERED, number)) {
        bool is_held
            = fragment->data.size() <= SHORT ? _in_flight >= _window + 16 : _in_flight >= _window || _budget < 1;
        if (is_held)
            break;
        if (!_append_fragment(ORDERED, number))
            _emit(now);
    }
    for (const std::string& message : _unreliable)
        if (!_append(MESSAGE, message)) {
            _emit(now);
            _append(MESSAGE, message);
        }
    _unreliable.clear();
    if (_datagram.size() > HEADER)
        _repeat_short_ones();
    while (_due(BULK, number) && _in_flight < _window && _budget >= 1)
        if (!_append_fragment(BULK, number))
            _emit(now);
    if (_in_flight >= _window - 1 && (_due(BULK, number) || _due(ORDERED, number)))
        _was_limited = true;

    bool all_arrived = _streams[ORDERED].out.empty() && _streams[BULK].out.empty();
    if (_is_closing && (all_arrived || now > _close_deadline)) {
        if (now > _close_deadline + 0.5) {
            _is_closed = true;
            return std::exchange(_ready, {});
        }
        _append_goodbye(now);
    } else if (_datagram.size() == HEADER && now - _last_emit >= PING_AFTER) {
        _datagram += static_cast<char>(PING);
        _current.asks_answer = true;
    }
    // One may wait a moment for company. More may not: the sender would take them for lost.
    bool is_overdue = _unanswered >= 2 || (_unanswered > 0 && now - _received_time >= 0.030);
    if (_datagram.size() > HEADER || _must_answer || is_overdue)
        _emit(now);
    return std::exchange(_ready, {});
}

void ReliableLink::_append_goodbye(double now)
{
    if (now - _last_goodbye < 0.05)
        return;
    if (!_append(GOODBYE, _close_text)) {
        _emit(now);
        _append(GOODBYE, _close_text);
    }
    _current.is_goodbye = true;
    _last_goodbye = now;
}

// A free ride for short ordered messages that nobody has acknowledged yet: most losses heal within a tick.
void ReliableLink::_repeat_short_ones()
{
    Stream& stream = _streams[static_cast<int>(Lane::ORDERED)];
    for (std::uint64_t number = stream.base; number < stream.next && number < stream.base + 32; ++number) {
        const Fragment& fragment = stream.out[number - stream.base];
        if (fragment.tick != _tick && !fragment.is_acknowledged && !fragment.is_waiting && fragment.copies == 1
            && fragment.data.size() <= 160)
            _append_fragment(static_cast<int>(Lane::ORDERED), number);
    }
}

std::vector<std::string> ReliableLink::collect_answers(double now)
{
    if (_unanswered >= 32 && _datagram.size() == HEADER)
        _emit(now);
    return std::exchange(_ready, {});
}

// Acknowledgements, losses, rate

void ReliableLink::_acknowledged(Sent& sent)
{
    sent.is_open = false;
    if (sent.asks_answer)
        ++_seen_acknowledged;
    if (sent.is_goodbye)
        _is_closed = true;
    if (!sent.is_reliable)
        return;
    --_in_flight;
    ++_round_acknowledged;
    for (auto [lane, number] : sent.fragments) {
        Stream& stream = _streams[lane];
        if (number >= stream.base)
            stream.out[number - stream.base].is_acknowledged = true;
        while (!stream.out.empty() && stream.out.front().is_acknowledged) {
            _queued_bytes -= stream.out.front().data.size();
            stream.out.pop_front();
            ++stream.base;
        }
    }
}

void ReliableLink::_lost(Sent& sent)
{
    sent.is_open = false;
    if (sent.asks_answer)
        ++_seen_lost;
    if (!sent.is_reliable)
        return;
    --_in_flight;
    ++_round_lost;
    for (auto [lane, number] : sent.fragments) {
        Stream& stream = _streams[lane];
        if (number < stream.base)
            continue;
        Fragment& fragment = stream.out[number - stream.base];
        if (fragment.is_acknowledged || fragment.is_waiting)
            continue;
        fragment.is_waiting = true;
        stream.again.push_back(number);
    }
}

void ReliableLink::_find_losses(double now)
{
    double late = 1.25 * _round_trip + 0.005;
    double silent = std::min(1.0, std::max(0.1, _round_trip + 4 * _deviation + 0.05) * _backoff);
    bool has_timed_out = false;
    while (_first_open < _next_number && !_sent[_first_open % REMEMBERED].is_open)
        ++_first_open;
    for (std::uint64_t number = _first_open; number < _next_number; ++number) {
        Sent& sent = _sent[number % REMEMBERED];
        if (!sent.is_open)
            continue;
        double age = now - sent.time;
        if (age <= late)
            break; // those after it are younger
        if (!sent.asks_answer) {
            if (age > 2)
                sent.is_open = false;
        } else if (_highest_acknowledged > number) {
            _lost(sent);
        } else if (age > silent) {
            _lost(sent);
            has_timed_out = true;
        }
    }
    if (has_timed_out)
        _backoff = std::min(_backoff * 2, 8.0);
}

void ReliableLink::_adapt_rate(double now)
{
    if (now - _round_start < std::max(_round_trip, 0.033))
        return;
    _round_start = now;
    int all = _round_acknowledged + _round_lost;
    // 33 ms may be the ticks of both sides. Lone losses are the radio's, not a full line.
    bool has_queue = _shortest_of_round < 1e8 && _shortest_of_round > _shortest_trip + 0.050;
    bool loses_much = _round_lost >= 4 && _round_lost > 0.2 * all;
    if (has_queue || loses_much) {
        _window = std::max(12.0, _window * 0.7);
        _is_growing = false;
    } else if (_was_limited && _round_acknowledged) {
        _window = std::min(256.0, _is_growing ? _window * 1.6 : _window + 4);
    }
    if (_shortest_of_round < 1e8)
        _shortest_trip = std::min(_shortest_trip * 1.002, _shortest_of_round);
    _shortest_of_round = 1e9;
    _round_acknowledged = _round_lost = 0;
    _was_limited = false;
    if (int seen = _seen_acknowledged + _seen_lost; seen >= 100) {
        _loss += 0.3 * (static_cast<double>(_seen_lost) / seen - _loss);
        _seen_acknowledged = _seen_lost = 0;
    }
}

// Receiving

bool ReliableLink::receive(double now, std::string_view datagram, std::vector<Delivered>& delivered)
{
    if (datagram.size() < HEADER)
        return false;
    std::uint64_t number = expand(read<std::uint16_t>(datagram, 0), _received_highest);
    if (!_note_number(number, now))
        return true;
    if (!_read_acknowledgements(now, datagram))
        return false;

    if (datagram.size() > HEADER)
        ++_unanswered;
    for (std::size_t at = HEADER; at < datagram.size();) {
        auto byte = static_cast<std::uint8_t>(datagram[at]);
        std::uint8_t kind = byte & ~LAST_FRAGMENT;
        if (kind == PING) {
            ++at;
            continue;
        }
        bool is_fragment = kind <= BULK_FRAGMENT;
        std::size_t header = is_fragment ? FRAGMENT_HEADER : MESSAGE_HEADER;
        if (kind > GOODBYE || at + header > datagram.size())
            return false;
        std::size_t size = read<std::uint16_t>(datagram, at + header - 2);
        if (at + header + size > datagram.size())
            return false;
        std::string_view data = datagram.substr(at + header, size);
        if (kind == MESSAGE) {
            delivered.push_back({Lane::UNRELIABLE, number, std::string(data)});
        } else if (kind == GOODBYE) {
            _has_goodbye = _must_answer = true;
            _goodbye_text = data.substr(0, LONGEST_REASON);
        } else if (!_take_fragment(
                       kind, read<std::uint16_t>(datagram, at + 1), byte & LAST_FRAGMENT, data, number, delivered)) {
            return false;
        }
        at += header + size;
    }
    return true;
}

// False for one that was here before, or is too old to tell.
bool ReliableLink::_note_number(std::uint64_t number, double now)
{
    if (number == 0 || number > (1ull << 60))
        return false;
    if (number > _received_highest) {
        std::uint64_t step = number - _received_highest;
        _received_bits = step >= 64 ? 0 : _received_bits << step;
        if (step <= 64 && _received_highest)
            _received_bits |= 1ull << (step - 1);
        _received_highest = number;
        _received_time = now;
        return true;
    }
    std::uint64_t back = _received_highest - number;
    if (back == 0 || back > 64 || (_received_bits >> (back - 1) & 1))
        return false;
    _received_bits |= 1ull << (back - 1);
    return true;
}

bool ReliableLink::_read_acknowledgements(double now, std::string_view datagram)
{
    auto waited = read<std::uint8_t>(datagram, 12);
    if (waited == 255)
        return true;
    std::uint64_t newest = expand(read<std::uint16_t>(datagram, 2), _next_number - 1);
    auto bits = read<std::uint64_t>(datagram, 4);
    if (newest == 0 || newest >= _next_number)
        return false; // what was never sent can't have arrived
    for (std::uint64_t back = 0; back <= 64 && back < newest; ++back) {
        if (back > 0 && !(bits >> (back - 1) & 1))
            continue;
        Sent& sent = _sent[(newest - back) % REMEMBERED];
        if (sent.number != newest - back || !sent.is_open)
            continue;
        if (back == 0)
            _measure(std::max(0.0005, now - sent.time - waited * 0.001));
        _highest_acknowledged = std::max(_highest_acknowledged, newest - back);
        _backoff = 1;
        _acknowledged(sent);
    }
    return true;
}

void ReliableLink::_measure(double round_trip)
{
    if (!_has_measured) {
        _has_measured = true;
        _round_trip = round_trip;
        _deviation = round_trip / 2;
    } else {
        _deviation += 0.25 * (std::abs(round_trip - _round_trip) - _deviation);
        _round_trip += 0.125 * (round_trip - _round_trip);
    }
    _shortest_of_round = std::min(_shortest_of_round, round_trip);
    _shortest_trip = std::min(_shortest_trip, round_trip);
}

bool ReliableLink::_take_fragment(int lane, std::uint16_t low_number, bool is_last, std::string_view data,
    std::uint64_t order, std::vector<Delivered>& delivered)
{
    Stream& stream = _streams[lane];
    std::uint64_t number = expand(low_number, stream.expected);
    _must_answer = true;
    auto ahead = static_cast<std::int64_t>(number - stream.expected);
    if (ahead < 0)
        return true;
    if (ahead >= static_cast<std::int64_t>(WINDOW))
        return false; // an honest sender keeps its window
    if (ahead > 0) {
        stream.early[number % WINDOW] = {true, is_last, std::string(data)};
        return true;
    }
    if (!_take(lane, is_last, data, order, delivered))
        return false;
    for (Early* early = &stream.early[stream.expected % WINDOW]; early->is_here;
         early = &stream.early[stream.expected % WINDOW]) {
        Early next = std::exchange(*early, {});
        if (!_take(lane, next.is_last, next.data, order, delivered))
            return false;
    }
    return true;
}

bool ReliableLink::_take(
    int lane, bool is_last, std::string_view data, std::uint64_t order, std::vector<Delivered>& delivered)
{
    Stream& stream = _streams[lane];
    ++stream.expected;
    if (stream.partial.size() + data.size() > _longest_message)
        return false;
    stream.partial += data;
    if (is_last)
        delivered.push_back({static_cast<Lane>(lane), order, std::exchange(stream.partial, {})});
    return true;
}
