#include "net/remote_calls.h"

#include "base/text.h"
#include "net/network_inside.h"
#include "scene/tree.h"

#include <algorithm>

RemoteCalls::RemoteCalls(std::initializer_list<RemoteCall> calls) : _calls(calls)
{
    for (std::size_t i = 0; i < _calls.size(); ++i)
        for (std::size_t k = 0; k < i; ++k)
            if (short_hash(_calls[i].name) == short_hash(_calls[k].name))
                warn("Fernaufrufe %s und %s haben dieselbe Nummer, einer braucht einen anderen Namen.", _calls[i].name,
                    _calls[k].name);
}

const RemoteCall* RemoteCalls::find(const RemoteCallMethod& method) const
{
    for (const RemoteCall& call : _calls)
        if (call.is(method))
            return &call;
    return nullptr;
}

const RemoteCall* RemoteCalls::find(std::uint16_t name_hash) const
{
    for (const RemoteCall& call : _calls)
        if (short_hash(call.name) == name_hash)
            return &call;
    return nullptr;
}

namespace {

struct FoundCall {
    const RemoteCall* call = nullptr;
    const Function<bool(int)>* may_run = nullptr;
};

template<class Key>
FoundCall find_call(const NetPart* part, const Key& key)
{
    if (part)
        for (const NetPart::Answers& answers : part->answers)
            if (const RemoteCall* call = answers.calls->find(key))
                return {call, &answers.may_run};
    return {};
}

bool may_run_now(const FoundCall& found) { return !*found.may_run || (*found.may_run)(found.call->rule.needs); }

} // namespace

void Network::call(Node& node, const RemoteCallMethod& method, Receivers to, Packer& arguments)
{
    auto [call, may_run] = find_call(node._net.get(), method);
    if (!call || !node.is_in_world()) {
        warn("%s: dieser Fernaufruf steht nicht in der Liste des Knotens.", node.name());
        return;
    }
    Network& network = node.network();
    if ((call->sender == SERVER) != network.is_server()
        && !(network.is_server() && to.kind == Receivers::ONE_PEER && to.peer == 1)) {
        warn("%s.%s: falsche Richtung.", node.name(), call->name);
        return;
    }

    std::string packed = arguments.take();
    for (Owned<Network::Link>& link : network._inside->links) {
        bool is_meant = to.kind == Receivers::ONE_PEER ? to.peer == link->peer : link->is_admitted;
        if (!is_meant)
            continue;
        Lane lane = call->rule.delivery == RELIABLE ? Lane::ORDERED
            : call->rule.delivery == BULK           ? Lane::BULK
                                                    : Lane::UNRELIABLE;
        network._inside->introduce(*link, node, lane);
        Packer message = begin_message(Wire::CALL);
        message.number(node._net->number);
        message.bits(short_hash(call->name), 16);
        std::string whole = message.take() + packed;
        append_message(lane == Lane::ORDERED ? link->ordered
                : lane == Lane::BULK         ? link->bulk
                                             : link->unreliable,
            whole);
        if (lane == Lane::UNRELIABLE)
            network._inside->flush(*link, false);
    }
    bool here = to.kind == Receivers::ALL || (to.kind == Receivers::ONE_PEER && to.peer == network.own_id());
    if (here && (call->sender != OWNER || node.is_mine()) && may_run_now({call, may_run})) {
        Unpacker from(packed, call->sender == SERVER); // the same road as from outside, so one process tests it too
        if (!call->run(node, {network.own_id()}, from))
            warn("%s.%s: Werte ausserhalb ihrer Grenzen.", node.name(), call->name);
    }
}

// The one gate for everything that a client wants.
void Network::Inside::receive_call(Link& link, Unpacker& from)
{
    Node* node = node_at(link, from.number());
    auto name = static_cast<std::uint16_t>(from.bits(16));
    if (!node || !node->_net)
        return; // gone meanwhile: no fault of anybody's
    FoundCall found = find_call(node->_net.get(), name);
    const RemoteCall* call = found.call;
    if (!call)
        return refuse(link, "unbekannt");
    if (network.is_server() ? call->sender == SERVER || (call->sender == OWNER && node->owner() != link.peer)
                            : call->sender != SERVER)
        return refuse(link, call->name);
    if (call->rule.most_per_second > 0 && network.is_server()) {
        const double now = network._tree.seconds(), rate = call->rule.most_per_second, most = std::max(rate, 1.0);
        Link::Allowance& left = link.allowances.try_emplace(call, most, now).first->second;
        left = {std::min(most, left.calls + (now - left.since) * rate), now};
        if (left.calls < 1 - 1e-9)
            return;
        --left.calls;
    }
    if (!may_run_now(found))
        return;
    from.align();
    if (!call->run(*node, {link.peer}, from))
        refuse(link, call->name);
}
