#include "render/gpu_meshes.h"

#include <epoxy/gl.h>
#include <unordered_map>

namespace {

template<class T>
unsigned buffer_of(unsigned kind, const std::vector<T>& data)
{
    unsigned buffer = 0;
    glGenBuffers(1, &buffer);
    glBindBuffer(kind, buffer);
    glBufferData(kind, static_cast<GLsizeiptr>(data.size() * sizeof(T)), data.data(), GL_STATIC_DRAW);
    return buffer;
}

const void* offset(std::size_t bytes) { return reinterpret_cast<const void*>(bytes); }

void attribute(unsigned place, int size, unsigned type, bool is_share, std::size_t stride, std::size_t at)
{
    glVertexAttribPointer(place, size, type, is_share, static_cast<int>(stride), offset(at));
    glEnableVertexAttribArray(place);
}

} // namespace

struct GpuMeshes::Entry {
    Shared<Mesh> mesh;
    int version = -1;
    double used = 0; // when last, in seconds
    std::vector<GpuSurface> surfaces;
};

struct GpuMeshes::Store {
    std::unordered_map<const Mesh*, Entry> meshes;
};

GpuMeshes::GpuMeshes(unsigned instance_buffer) : _store(make<Store>()), _instance_buffer(instance_buffer) {}

GpuMeshes::~GpuMeshes()
{
    for (auto& [mesh, entry] : _store->meshes)
        _free(entry);
}

void GpuMeshes::_free(const Entry& entry)
{
    for (const GpuSurface& surface : entry.surfaces) {
        glDeleteVertexArrays(1, &surface.vertex_array);
        for (unsigned buffer : {surface.corners, surface.joints, surface.extra, surface.indices})
            if (buffer)
                glDeleteBuffers(1, &buffer);
    }
}

void GpuMeshes::forget_unused()
{
    constexpr double KEPT = 15; // seconds
    int left = 10;              // the others later, else the picture stands still
    std::erase_if(_store->meshes, [&](const auto& entry) {
        const bool is_old = left > 0 && (entry.second.mesh.holders() == 1 || entry.second.used < _now - KEPT);
        if (is_old) {
            --left;
            _free(entry.second);
        }
        return is_old;
    });
}

const std::vector<GpuSurface>& GpuMeshes::surfaces(const Shared<Mesh>& mesh)
{
    Entry& entry = _store->meshes[mesh.get()];
    entry.used = _now;
    if (entry.version != mesh->version()) {
        _free(entry);
        entry.surfaces.clear();
        entry.mesh = mesh;
        entry.version = mesh->version();
        for (const SqueezedSurface& surface : mesh->packed)
            entry.surfaces.push_back(_send(surface.opened()));
        if (mesh->make_surface)
            entry.surfaces.push_back(_send(PackedSurface((*mesh->make_surface)())));
        for (std::size_t i = entry.surfaces.size(); i < mesh->surfaces.size(); ++i)
            entry.surfaces.push_back(_send(PackedSurface(mesh->surfaces[i])));
    }
    return entry.surfaces;
}

GpuSurface GpuMeshes::_send(const PackedSurface& surface) const
{
    using Corner = PackedSurface::Corner;
    using Joints = PackedSurface::Joints;
    GpuSurface out;
    const std::size_t size = surface.corner_size();
    glGenVertexArrays(1, &out.vertex_array);
    glBindVertexArray(out.vertex_array);
    out.corners = buffer_of(GL_ARRAY_BUFFER, surface.corners);
    attribute(0, 3, GL_FLOAT, false, size, offsetof(Corner, place));
    attribute(1, 4, GL_INT_2_10_10_10_REV, true, size, offsetof(Corner, normal));
    if (surface.has_texture_places) // else they are 0
        attribute(2, 2, GL_FLOAT, false, size, offsetof(PackedSurface::TexturedCorner, texture));
    attribute(3, 4, GL_UNSIGNED_BYTE, true, size, offsetof(Corner, color));

    if (surface.influences > 0) {
        out.influences = surface.influences;
        out.joints = buffer_of(GL_ARRAY_BUFFER, surface.joints);
        const std::size_t sets = surface.influences > 4 ? 2 : 1;
        for (std::size_t set = 0; set < sets; ++set) {
            unsigned place = static_cast<unsigned>(4 + set * 2);
            glVertexAttribIPointer(place, 4, GL_UNSIGNED_BYTE, static_cast<int>(sizeof(Joints) * sets),
                offset(set * sizeof(Joints) + offsetof(Joints, joint)));
            glEnableVertexAttribArray(place);
            attribute(place + 1, 4, GL_UNSIGNED_SHORT, true, sizeof(Joints) * sets,
                set * sizeof(Joints) + offsetof(Joints, weight));
        }
    }
    if (!surface.extra.empty()) {
        out.has_extra = true;
        out.extra = buffer_of(GL_ARRAY_BUFFER, surface.extra);
        attribute(14, 4, GL_FLOAT, false, sizeof(FourFloats), 0);
        attribute(15, 4, GL_FLOAT, false, sizeof(FourFloats), surface.extra.size() / 2 * sizeof(FourFloats));
    }
    out.indices = buffer_of(GL_ELEMENT_ARRAY_BUFFER, surface.indices);
    out.index_count = surface.index_count;
    out.index_kind = surface.has_short_indices ? GL_UNSIGNED_SHORT : GL_UNSIGNED_INT;
    for (unsigned i = 8; i < 13; ++i) {
        glEnableVertexAttribArray(i);
        glVertexAttribDivisor(i, 1);
    }
    point_at_instances(_instance_buffer, 0);
    glBindVertexArray(0);
    return out;
}

void point_at_instances(unsigned instance_buffer, long long first)
{
    const std::size_t start = static_cast<std::size_t>(first) * sizeof(GpuInstance);
    const int stride = sizeof(GpuInstance);
    glBindBuffer(GL_ARRAY_BUFFER, instance_buffer);
    for (unsigned row = 0; row < 3; ++row)
        glVertexAttribPointer(8 + row, 4, GL_FLOAT, false, stride, offset(start + row * 16));
    glVertexAttribPointer(11, 4, GL_UNSIGNED_BYTE, true, stride, offset(start + offsetof(GpuInstance, tint)));
    glVertexAttribPointer(12, 4, GL_FLOAT, false, stride, offset(start + offsetof(GpuInstance, numbers)));
}
