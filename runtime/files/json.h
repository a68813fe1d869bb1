#pragma once

#include "base/value.h"

// JSON to and from values. Whole numbers stay whole, the order of keys is kept.

Value parse_json(std::string_view text);   // nothing when it isn't JSON throughout
Record read_json(const std::string& path); // empty when missing, unreadable or anything but an object

enum class JsonStyle { COMPACT, INDENTED }; // indented with tabs
std::string to_json(const Value& value, JsonStyle style = JsonStyle::COMPACT);
