#include "net/spawn_root.h"

#include "net/network_inside.h"
#include "scene/tree.h"

SpawnRoot::SpawnRoot(std::string name, Builder build) : Node3D(std::move(name)), _build(std::move(build))
{
    join(SPAWN_ROOTS);
}

Node& SpawnRoot::spawn(const Record& record)
{
    Owned<Node> built = _build(record);
    if (!built)
        built = make<Node>("unbekannt"); // the builder has warned
    Node& node = *built;
    NetPart& part = node._net_part();
    part.is_spawned = true;
    pack(part.record, record);
    // What the node says while it gets ready must come after the node itself.
    std::vector<Owned<Network::Link>>& links = network()._inside->links;
    std::vector<std::string> before;
    for (Owned<Network::Link>& link : links)
        before.push_back(std::exchange(link->ordered, {}));
    adopt(std::move(built));
    for (std::size_t i = 0; i < links.size(); ++i) {
        std::string after = std::exchange(links[i]->ordered, std::move(before[i]));
        if (links[i]->is_admitted)
            network()._inside->send_spawn(*links[i], node);
        links[i]->ordered += after;
    }
    return node;
}

void Network::Inside::send_spawn(Link& link, Node& node)
{
    introduce(link, *node.parent(), Lane::ORDERED);
    Packer message = begin_message(Wire::SPAWN);
    message.number(node.parent()->_net->number);
    message.number(number_of(node));
    message.append(node._net->record);
    for (Owned<Synchronizer>& synchronizer : node._net->synchronizers) {
        for (const Field& field : synchronizer->table.fields())
            field.type->pack(message, synchronizer->record + field.offset);
        if (wants(*synchronizer, link))
            synchronizer->receivers |= link.bit;
    }
    append_message(link.ordered, message.take());
    node._net->known_ordered |= link.bit;
}

void Network::Inside::receive_spawn(Link& link, Unpacker& from)
{
    auto* root = dynamic_cast<SpawnRoot*>(node_at(link, from.number()));
    auto number = static_cast<std::uint16_t>(from.number());
    Record record;
    unpack(from, record);
    if (!root || from.has_failed())
        return;
    Owned<Node> node = root->_build(record);
    if (!node)
        return;
    Node& built = *node;
    Function<void()> take_values = [&] {
        for (Owned<Synchronizer>& synchronizer : built._net_part().synchronizers) {
            for (const Field& field : synchronizer->table.fields())
                field.type->unpack(from, synchronizer->record + field.offset);
            synchronizer->start_from_here();
        }
    };
    root->_adopt(std::move(node), &take_values);
    link.addresses[number] = {{}, built};
}
