#include "game/play/session/download_server.h"

#include "base/letters.h"
#include "system/command_line.h"

std::vector<std::string> download_servers(const CommandLine& line)
{
    std::vector<std::string> bases = split_list(line.text("update-url", WENDELMOOR_UPDATE_URLS));
    for (std::string& base : bases)
        if (!base.ends_with('/'))
            base += '/';
    return bases;
}
