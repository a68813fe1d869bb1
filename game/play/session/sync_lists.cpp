#include "game/play/session/sync_lists.h"

#include "net/synchronizer.h"
#include "system/crypto.h"

std::string sync_signature() { return sha256(FieldTable::compared_names()).substr(0, 16); }
