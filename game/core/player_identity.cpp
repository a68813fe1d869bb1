#include "game/core/player_identity.h"

#include "base/letters.h"
#include "base/text.h"
#include "files/content.h"
#include "files/file.h"
#include "files/ini.h"
#include "scene/node.h"
#include "scene/tree.h"
#include "system/crypto.h"

// Never to change: all stored fingerprints of devices depend on it.
constexpr std::string_view DEVICE_SALT = "wendelmoor-geraet-7f3a91c2-1:";
static_assert(DEVICE_SALT.size() == 29);

std::string PlayerIdentity::key(const Node& node)
{
    std::string& key = node.tree().keep<PlayerIdentity>()._key;
    if (!key.empty())
        return key;
    std::string path = user_path("identity.cfg");
    Record settings = read_ini(path).sections;
    key = settings.record("identity").text("key");
    if (!is_hex(key, 32)) {
        key = random_hex(16);
        settings.make_record("identity").set("key", key);
        write_ini(path, settings);
    }
    return key;
}

std::string PlayerIdentity::device_hash()
{
    std::string id(trimmed(read_file("/etc/machine-id")));
    return id.empty() ? "" : sha256(std::string(DEVICE_SALT) + id);
}

std::string PlayerIdentity::fingerprint(std::string_view key)
{
    return is_hex(key, 32) ? sha256("fp:" + std::string(key)).substr(0, 12) : "";
}

std::string PlayerIdentity::device_fingerprint(std::string_view device_hash)
{
    return is_hex(device_hash, 64) ? std::string(device_hash.substr(0, 12)) : "";
}

std::string PlayerIdentity::progress_key(const Record& info)
{
    std::string key = fingerprint(info.text("key")), device = device_fingerprint(info.text("device"));
    return key.empty() && device.empty() ? "" : format("fp-dev:%s-%s", key, device);
}
