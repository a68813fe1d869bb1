#pragma once

#include "base/owned.h"
#include "models/texture.h"

#include <span>

// Sends textures when they are first shown or have changed, and frees what nobody else holds any more.
class GpuTextures {
public:
    GpuTextures();
    ~GpuTextures();
    // Files that weren't read yet are read side by side, before the first picture that shows them.
    void prepare(const std::vector<const Shared<Texture>*>& textures);
    // Reads a file beside the main loop; prepare() or id() then find it ready.
    void read_ahead(const Shared<Texture>& texture);
    unsigned id(const Shared<Texture>& texture);              // white for nothing
    void set_id(const Shared<Texture>& texture, unsigned id); // drawn elsewhere: the picture of an off-screen view
    unsigned noise() const { return _noise; }
    void forget_unused();
    bool is_software = false; // no anisotropic filter there: five milliseconds a layer

private:
    struct Entry;
    struct Job;
    struct Store;
    void _make(std::span<Job> jobs); // side by side
    void _send(Job& job, unsigned id) const;
    Owned<Store> _store;
    const bool _is_es;
    unsigned _white = 0, _noise = 0;
};
