#pragma once

#include "base/value.h"
#include "scene/signal.h"
#include "scene/task.h"

struct Caller;
class LegalTexts;
struct RealmPlayer;
class RealmSession;
class RemoteCalls;

// What players accept before they play, both ends.
class RealmTerms : public Node {
public:
    explicit RealmTerms(RealmSession& realm);

    // --- Client --------------------------------------------------------------------------------

    void accept(const Array& texts, bool is_16); // as they came with `required`

    Signal<Array> required; // records with "key", "titel", "knopf", "stand", "version", "text"
    Signal<> accepted;

    // --- Server --------------------------------------------------------------------------------

    void server_start(const std::string& data_folder, bool fetches_texts);
    bool ask(const RealmPlayer& player); // true: texts are missing, and were sent

private:
    void request_accept_legal(Caller caller, const Record& versions, bool is_16);
    Task<> _accept(int peer, Record versions, bool is_16);

    void _legal_required(const Array& texts);
    void _legal_ok();

    static const RemoteCalls CALLS;
    RealmSession& _realm;
    LegalTexts* _texts = nullptr; // servers only
};
