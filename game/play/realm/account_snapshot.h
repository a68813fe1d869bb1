#pragma once

#include "base/value.h"

class ItemCatalog;

// Accounts and items as the web panel shows them.
Record account_snapshot(const Record& account);
Array item_list(const ItemCatalog& items);
