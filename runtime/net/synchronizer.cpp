#include "net/synchronizer.h"

#include "base/text.h"
#include "net/network_inside.h"
#include "scene/tree.h"

#include <algorithm>
#include <bit>
#include <set>

static std::set<std::string>& compared_tables()
{
    static std::set<std::string> tables; // in an order of its own, not in that of the program's start
    return tables;
}

std::string FieldTable::compared_names()
{
    std::string all;
    for (const std::string& names : compared_tables())
        all += names + "\n";
    return all;
}

FieldTable::FieldTable(std::vector<Field> fields, bool is_compared) : _fields(std::move(fields))
{
    std::string names;
    for (const Field& field : _fields) {
        names += field.name + std::string("\n");
        _has_running |= field.type->running != nullptr;
    }
    _id = short_hash(names);
    if (is_compared)
        compared_tables().insert(names);
}

void Network::synchronize(Node& node, Owned<Synchronizer> synchronizer)
{
    if (synchronizer->rule.from == OWNER && synchronizer->rule.mode == ON_CHANGE)
        warn("%s: was der Besitzer bestimmt, geht nur mit ALWAYS.", node.name());
    node._net_part().synchronizers.push_back(std::move(synchronizer));
    if (node.is_in_world()) {
        node.network().node_left(node);
        node.network().node_entered(node);
    }
}

bool Network::Inside::decides(const Synchronizer& synchronizer) const
{
    if (synchronizer.rule.from == SERVER)
        return network.is_server();
    return !network.is_server() && synchronizer.node.owner() == network.own_id();
}

bool Network::Inside::wants(const Synchronizer& synchronizer, const Link& link) const
{
    if (!decides(synchronizer) || (network.is_server() && !link.is_admitted))
        return false;
    if (synchronizer.rule.from == SERVER && synchronizer.rule.mode == ALWAYS && synchronizer.node.owner() == link.peer)
        for (const Owned<Synchronizer>& other : synchronizer.node._net->synchronizers)
            if (other->rule.from == OWNER && other->record == synchronizer.record)
                return false; // never back to where it comes from
    return !synchronizer.rule.to || synchronizer.rule.to(link.peer);
}

void Network::Inside::sort(Synchronizer& synchronizer)
{
    std::uint64_t before = synchronizer.receivers;
    synchronizer.receivers = 0;
    for (Owned<Link>& link : links)
        if (wants(synchronizer, *link)) {
            synchronizer.receivers |= link->bit;
            if (!(before & link->bit) && synchronizer.rule.mode == ON_CHANGE && synchronizer.is_touched)
                send_all_values(*link, synchronizer);
        }
}

void Network::Inside::send_all_values(Link& link, Synchronizer& synchronizer)
{
    introduce(link, synchronizer.node, Lane::ORDERED);
    Packer message = begin_message(Wire::ALL_VALUES);
    message.number(synchronizer.node._net->number);
    message.bits(synchronizer.table.id(), 16);
    for (const Field& field : synchronizer.table.fields())
        field.type->pack(message, synchronizer.record + field.offset);
    append_message(link.ordered, message.take());
}

void Network::Inside::look_for_changes(Synchronizer& synchronizer, double seconds)
{
    const std::vector<Field>& fields = synchronizer.table.fields();
    const char* before = synchronizer.before();
    if (!decides(synchronizer)) {
        if (synchronizer.table.has_running())
            for (const Field& field : fields)
                if (field.type->running)
                    field.type->running(synchronizer.record + field.offset)->run(seconds);
        return;
    }
    auto index_bits = static_cast<int>(std::bit_width(fields.size() - 1));
    Packer message;
    for (std::size_t i = 0; i < fields.size(); ++i) {
        const Field& field = fields[i];
        char* place = synchronizer.record + field.offset;
        bool is_new = field.type->running ? field.type->running(place)->surprises(seconds)
                                          : !field.type->is_same(place, before + field.offset);
        if (!is_new)
            continue;
        if (message.is_empty()) {
            message = begin_message(Wire::CHANGES);
            message.number(number_of(synchronizer.node));
            message.bits(synchronizer.table.id(), 16);
        }
        message.bits(1, 1);
        message.bits(i, index_bits);
        field.type->pack(message, place);
    }
    if (message.is_empty())
        return;
    message.bits(0, 1);
    std::string packed = message.take();
    synchronizer.is_touched = true;
    for (Owned<Link>& link : links)
        if (synchronizer.receivers & link->bit) {
            introduce(*link, synchronizer.node, Lane::ORDERED);
            append_message(link->ordered, packed);
        }
    synchronizer.notice();
}

void Network::Inside::send_motion(MotionGroup& group, double now)
{
    for (Synchronizer* synchronizer : group.members) {
        if (synchronizer->receivers == 0 || now < synchronizer->due)
            continue;
        // A little early rather than a frame late, and without drifting.
        double next = synchronizer->due + synchronizer->rule.every;
        synchronizer->due = next > now ? next - 0.002 : now + synchronizer->rule.every - 0.002;
        Packer packed;
        packed.bits(1, 1);
        packed.number(number_of(synchronizer->node));
        for (const Field& field : group.table->fields())
            field.type->pack(packed, synchronizer->record + field.offset);
        // Who rests is mentioned twice a second only, but first often enough that nobody misses where. Setting off
        // again is told at once.
        synchronizer->repeated = packed == synchronizer->last_sent ? synchronizer->repeated + 1 : 0;
        if (synchronizer->repeated > 4 && now < synchronizer->sent_at + 0.5)
            continue;
        synchronizer->last_sent = packed;
        synchronizer->sent_at = now;
        for (Owned<Link>& link : links) {
            if (!(synchronizer->receivers & link->bit))
                continue;
            introduce(*link, synchronizer->node, Lane::ORDERED);
            if (link->unreliable.size() + link->motion.byte_count() + packed.byte_count() + 4
                > Transport::LONGEST_UNRELIABLE)
                flush(*link, true);
            if (link->motion.is_empty()) {
                link->motion = begin_message(Wire::MOTION);
                link->motion.bits(group.table->id(), 16);
            }
            link->motion.append(packed);
        }
    }
    for (Owned<Link>& link : links)
        if (!link->motion.is_empty()) {
            link->motion.bits(0, 1);
            append_message(link->unreliable, link->motion.take());
        }
}

void Network::Inside::receive_values(Link& link, Unpacker& from, bool all)
{
    Node* node = node_at(link, from.number());
    auto table = static_cast<std::uint16_t>(from.bits(16));
    if (!node || !node->_net)
        return;
    for (Owned<Synchronizer>& synchronizer : node->_net->synchronizers) {
        if (synchronizer->table.id() != table || synchronizer->rule.from != SERVER)
            continue;
        const std::vector<Field>& fields = synchronizer->table.fields();
        auto index_bits = static_cast<int>(std::bit_width(fields.size() - 1));
        for (std::size_t i = 0; all ? i < fields.size() : from.bits(1) == 1; ++i) {
            std::size_t index = all ? i : from.bits(index_bits);
            if (index >= fields.size() || from.has_failed())
                break;
            fields[index].type->unpack(from, synchronizer->record + fields[index].offset);
        }
        network._is_catching_up = all;
        synchronizer->notice();
        network._is_catching_up = false;
        return;
    }
}

void Network::Inside::receive_motion(Link& link, Unpacker& from, std::uint64_t order)
{
    auto table = static_cast<std::uint16_t>(from.bits(16));
    auto group = std::find_if(always.begin(), always.end(), [&](auto& g) { return g.table->id() == table; });
    if (group == always.end())
        return; // the first of its kind is still on its way
    while (from.bits(1) == 1 && !from.has_failed()) {
        Node* node = node_at(link, from.number());
        Synchronizer* meant = nullptr;
        if (node && node->_net)
            for (Owned<Synchronizer>& synchronizer : node->_net->synchronizers) {
                bool is_allowed = network.is_server() ? synchronizer->rule.from == OWNER && node->owner() == link.peer
                                                      : synchronizer->rule.from == SERVER;
                if (&synchronizer->table == group->table && is_allowed && order >= synchronizer->newest)
                    meant = synchronizer.get();
            }
        for (const Field& field : group->table->fields())
            if (meant)
                field.type->unpack(from, meant->record + field.offset);
            else
                field.type->skip(from);
        if (meant) {
            meant->newest = order;
            meant->notice();
        }
    }
    if (from.has_failed())
        refuse(link, "Bewegung");
}
