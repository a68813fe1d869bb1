#include "game/play/session/sync_lists.h"

#include "game/play/player/player_records.h"
#include "net/synchronizer.h"
#include "system/crypto.h"

std::string sync_signature()
{
    std::string text;
    for (const FieldTable* table : {static_cast<const FieldTable*>(&PlayerMotionRecord::NEAR),
             static_cast<const FieldTable*>(&PlayerMotionRecord::FAR),
             static_cast<const FieldTable*>(&PlayerStateRecord::ALL), static_cast<const FieldTable*>(&PlayerDress::ALL)}) {
        for (const Field& field : table->fields())
            text += field.name + std::string(",");
        text += "\n";
    }
    return sha256(text).substr(0, 16);
}
