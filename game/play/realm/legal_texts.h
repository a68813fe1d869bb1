#pragma once

#include "scene/task.h"

#include "base/value.h"

// The end-user agreement and the privacy notice that a realm asks its players to accept. The server fetches them from
// the download server and keeps a copy for the realm's other servers.
class LegalTexts : public Node {
public:
    LegalTexts() : Node("LegalTexts") {}
    void setup(const std::string& data_folder, bool fetches);

    void catch_up(); // with what the realm's other servers have fetched meanwhile
    bool is_active() const { return _texts.has("eula"); }
    Array missing_for(const Record& account) const; // texts with their "key"
    // Marks all that is missing as accepted, or answers why not.
    std::string accept(Record account, const Record& versions, bool is_16) const;

private:
    void frame(double seconds) override;
    Task<> _fetch();
    void _read_copy();
    bool _apply(const std::string& json, const std::string& source, bool keeps_copy);

    Record _texts; // by key
    std::string _copy;
    std::vector<std::string> _servers; // none: another server of the realm fetches them, or nobody
    bool _is_fixed = false, _is_fetching = false;
    double _until_next = 0;
};
