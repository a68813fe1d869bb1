#include "net/reliable_link.h"

#include <cstring>
#include <map>
#include <random>

#include <gtest/gtest.h>

namespace {

struct Line {
    const char* what;
    double loss, doubling, delay, jitter;
};

std::ostream& operator<<(std::ostream& out, const Line& line) { return out << line.what; }

std::string message(std::uint32_t number, std::size_t size)
{
    std::string text(size, '\0');
    for (std::size_t i = 4; i < size; ++i)
        text[i] = static_cast<char>(i * 31 + number);
    std::memcpy(text.data(), &number, 4);
    return text;
}

} // namespace

class ReliableLinkOn : public testing::TestWithParam<Line> {};

// Two programs talk for ten seconds. Everything reliable arrives once, whole and in order, whatever the line does.
TEST_P(ReliableLinkOn, DeliversAllInOrder)
{
    const Line& line = GetParam();
    std::mt19937 random(7);
    auto chance = [&] { return static_cast<double>(random()) / 4294967296.0; };
    ReliableLink ends[2] = {ReliableLink(1 << 20), ReliableLink(1 << 20)};
    std::multimap<double, std::string> coming[2];
    std::uint32_t sent[2][2] = {}, got[2][2] = {};
    double now = 0;
    auto put = [&](int to, const std::vector<std::string>& datagrams) {
        for (const std::string& datagram : datagrams)
            for (int copies = chance() < line.loss ? 0 : chance() < line.doubling ? 2 : 1; copies > 0; --copies)
                coming[to].emplace(now + line.delay + chance() * line.jitter, datagram);
    };
    for (int tick = 0; tick < 60 * 120; ++tick) {
        now = tick / 60.0;
        for (int end : {0, 1}) {
            std::vector<ReliableLink::Delivered> delivered;
            while (!coming[end].empty() && coming[end].begin()->first <= now) {
                ASSERT_TRUE(ends[end].receive(now, coming[end].begin()->second, delivered));
                coming[end].erase(coming[end].begin());
                put(1 - end, ends[end].collect_answers(now));
            }
            for (const ReliableLink::Delivered& arrived : delivered)
                if (arrived.lane != Lane::UNRELIABLE) {
                    std::uint32_t& number = got[end][static_cast<int>(arrived.lane)];
                    ASSERT_EQ(arrived.data, message(number, arrived.data.size())) << now;
                    ++number;
                }
            for (int lane = 0; lane < 2 && now < 10; ++lane)
                if (chance() < (lane ? 0.01 : 0.3)) {
                    auto size = static_cast<std::size_t>(4 + chance() * (lane ? 100000 : 300));
                    ends[end].send(static_cast<Lane>(lane), message(sent[end][lane]++, size));
                }
            if (now < 10)
                ends[end].send(Lane::UNRELIABLE, std::string(300, 'x'));
            put(1 - end, ends[end].collect(now));
        }
        if (now > 10 && ends[0].queued_bytes() + ends[1].queued_bytes() == 0)
            break;
    }
    for (int end : {0, 1})
        for (int lane : {0, 1})
            EXPECT_EQ(got[1 - end][lane], sent[end][lane]);
    EXPECT_GT(sent[0][0], 100u);
}

INSTANTIATE_TEST_SUITE_P(, ReliableLinkOn,
    testing::Values(Line{"Perfect", 0, 0, 0.0001, 0}, Line{"Wireless", 0.05, 0.01, 0.05, 0.03},
        Line{"FarAway", 0.05, 0, 0.15, 0.05}, Line{"Terrible", 0.4, 0.1, 0.05, 0.1}),
    testing::PrintToStringParamName());

// Damaged, cut and invented datagrams neither crash it nor make it keep more than one message's worth.
TEST(ReliableLink, OutlivesDamagedDatagrams)
{
    std::mt19937 random(9);
    int refused = 0;
    for (int round = 0; round < 60; ++round) {
        ReliableLink honest(1 << 16), victim(1 << 16);
        std::size_t largest = 0;
        for (int tick = 1; tick < 200; ++tick) {
            double now = tick / 60.0;
            honest.send(static_cast<Lane>(random() % 3), std::string(random() % 1100, 'a'));
            std::vector<ReliableLink::Delivered> delivered;
            for (std::string datagram : honest.collect(now)) {
                switch (random() % 8) {
                case 0: datagram[random() % datagram.size()] ^= static_cast<char>(1 << random() % 8); break;
                case 1: datagram.resize(random() % datagram.size()); break;
                case 2:
                    for (std::size_t i = 4; i < datagram.size(); ++i)
                        datagram[i] = static_cast<char>(random());
                    break;
                default: break;
                }
                refused += !victim.receive(now, datagram, delivered);
            }
            for (const ReliableLink::Delivered& arrived : delivered)
                largest = std::max(largest, arrived.data.size());
            delivered.clear();
            for (const std::string& datagram : victim.collect(now))
                honest.receive(now, datagram, delivered);
        }
        EXPECT_LE(largest, 1u << 16);
    }
    EXPECT_GT(refused, 0);
}

// Also for whoever only listens: answers that wait too long would count as losses.
TEST(ReliableLink, CountsNoLossOnAPerfectLine)
{
    ReliableLink speaker(1 << 16), listener(1 << 16);
    for (int tick = 1; tick < 60 * 60; ++tick) {
        double now = tick / 60.0;
        std::vector<ReliableLink::Delivered> delivered;
        speaker.send(Lane::UNRELIABLE, "hier bin ich");
        for (const std::string& datagram : speaker.collect(now))
            listener.receive(now, datagram, delivered);
        for (const std::string& datagram : listener.collect(now))
            speaker.receive(now, datagram, delivered);
    }
    EXPECT_EQ(speaker.loss(), 0);
}
