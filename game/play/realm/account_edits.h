#pragma once

#include "game/core/quest_families.h"
#include "game/play/items/item_catalog.h"
#include "game/play/realm/account_store.h"

// What administrators do to accounts whose players are away. Everything it needs is its own, so it runs on a worker.
struct AccountEdits {
    AccountStore& store;
    ItemCatalog items;
    QuestFamilies families;

    // A command and its fields as administration tools write them: name, account, further ones. Empty when it is done,
    // else why not.
    std::string run(const std::vector<std::string>& fields);

    std::string rename_account(const std::string& account, const std::string& name);
    std::string remove_account(const std::string& account);
    std::string set_password(const std::string& account, const std::string& password, bool once);
    std::string set_gm(const std::string& account, const std::string& level);
    std::string rename_char(const std::string& account, const std::string& character, const std::string& name);

private:
    struct Arguments;
    struct Command;
    static const std::vector<Command> COMMANDS;

    AccountStore::Found _find(const std::string& account);
    std::string _change(const std::string& account, const Function<std::string(Record)>& edit);
    std::string _change_char(const std::string& account, const std::string& character,
        const Function<std::string(Record account, Record character)>& edit);
    std::string _give_item(Record character, const std::string& item, int amount) const;
    std::string _remove_item(Record character, int slot, int amount) const;
    std::string _set_bar(Record character, int slot, const std::string& item) const;
};
