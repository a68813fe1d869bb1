#pragma once

#include <string>
#include <string_view>

// Legal texts come as plain text whose headings stand between lines of "=" or "-". This makes rich text of them.
std::string legal_bbcode(std::string_view text);
