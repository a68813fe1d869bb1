#pragma once

#include "base/owned.h"
#include "models/mesh.h"

// An instance as the shaders take it.
struct GpuInstance {
    Transform place;
    ByteColor tint; // alpha: how much of it is there
    FourFloats numbers;
};

// A surface on the graphics chip.
struct GpuSurface {
    unsigned vertex_array = 0, corners = 0, joints = 0, extra = 0, indices = 0, index_kind = 0;
    int index_count = 0, influences = 0;
    bool has_extra = false;
};

// Sends meshes when they are drawn or have changed, and frees what wasn't seen for a while.
class GpuMeshes {
public:
    explicit GpuMeshes(unsigned instance_buffer);
    ~GpuMeshes();
    void begin_picture(double seconds) { _now = seconds; }
    const std::vector<GpuSurface>& surfaces(const Shared<Mesh>& mesh);
    void forget_unused();

private:
    struct Entry;
    struct Store;
    GpuSurface _send(const PackedSurface& surface) const;
    static void _free(const Entry& entry);
    Owned<Store> _store;
    unsigned _instance_buffer;
    double _now = 0;
};

// Lets the vertex array that is bound read its instances from there on.
void point_at_instances(unsigned instance_buffer, long long first);
