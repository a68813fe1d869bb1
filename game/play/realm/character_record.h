#pragma once

#include "base/value.h"

class Andenken;

// A character as it is stored in its account. The record itself stays the truth: bag, quests and looks of the running
// game are these very lists. What isn't named in character_record.cpp is dropped when the account is read.
namespace CharacterRecord {
inline constexpr int BAG_SIZE = 64, BAR_SIZE = 10;

Record normalize(const Record& stored, const Andenken& badges); // a new record, complete and within bounds
Record summary(const Record& character);                        // for the character list
Array summaries(const Record& account);

Record find(const Record& account, std::string_view id);                // an empty one when missing
Record find_by_name(const Record& account, std::string_view reference); // id, or name in any case
int index_of(const Record& account, std::string_view id);               // -1 when missing
} // namespace CharacterRecord
