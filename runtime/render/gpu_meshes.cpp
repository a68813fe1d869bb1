#include "render/gpu_meshes.h"

#include <cmath>
#include <epoxy/gl.h>
#include <unordered_map>

namespace {

struct Corner {
    Vector3 place;
    std::uint32_t normal; // ten bits an axis
    TexturePlace texture;
    ByteColor color;
};

std::uint32_t packed(Vector3 n)
{
    auto part = [](float x) {
        return static_cast<std::uint32_t>(static_cast<int>(std::lround(std::fmin(std::fmax(x, -1.f), 1.f) * 511)))
            & 1023u;
    };
    return part(n.x) | part(n.y) << 10 | part(n.z) << 20;
}

struct Joints {
    std::uint8_t joint[4];
    std::uint16_t weight[4];
};

// Rounded so that they still sum up to 1, else the mesh grows and shrinks by millimetres.
void pack_weights(const Surface& surface, std::size_t corner, Joints* out, std::size_t sets)
{
    const std::size_t count = static_cast<std::size_t>(surface.influences);
    float sum = 0;
    for (std::size_t k = 0; k < count; ++k)
        sum += surface.weights[corner * count + k];
    int left = 65535, heaviest = 0;
    std::uint16_t* weights[8];
    for (std::size_t k = 0; k < sets * 4; ++k) {
        weights[k] = &out[k / 4].weight[k % 4];
        float share = k < count && sum > 0 ? surface.weights[corner * count + k] / sum : 0;
        *weights[k] = static_cast<std::uint16_t>(share * 65535 + 0.5f);
        out[k / 4].joint[k % 4] = static_cast<std::uint8_t>(k < count ? surface.joints[corner * count + k] : 0);
        left -= *weights[k];
        if (*weights[k] > *weights[heaviest])
            heaviest = static_cast<int>(k);
    }
    *weights[heaviest] = static_cast<std::uint16_t>(*weights[heaviest] + left);
}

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

void GpuMeshes::_free(Entry& entry)
{
    for (GpuSurface& surface : entry.surfaces) {
        glDeleteVertexArrays(1, &surface.vertex_array);
        for (unsigned* buffer : {&surface.corners, &surface.joints, &surface.extra, &surface.indices})
            if (*buffer)
                glDeleteBuffers(1, buffer);
    }
    entry.surfaces.clear();
}

void GpuMeshes::forget_unused()
{
    for (auto i = _store->meshes.begin(); i != _store->meshes.end();)
        if (i->second.mesh.holders() > 1) {
            ++i;
        } else {
            _free(i->second);
            i = _store->meshes.erase(i);
        }
}

const std::vector<GpuSurface>& GpuMeshes::surfaces(const Shared<Mesh>& mesh)
{
    Entry& entry = _store->meshes[mesh.get()];
    if (entry.version != mesh->version()) {
        _free(entry);
        entry.mesh = mesh;
        entry.version = mesh->version();
        for (const Surface& surface : mesh->surfaces)
            entry.surfaces.push_back(_send(surface));
        if (!mesh->keeps_arrays)
            mesh->drop_arrays();
    }
    return entry.surfaces;
}

GpuSurface GpuMeshes::_send(const Surface& surface) const
{
    GpuSurface out;
    std::size_t count = surface.places.size();
    std::vector<Corner> corners(count);
    Surface smooth;
    const std::vector<Vector3>* normals = &surface.normals;
    if (normals->size() != count) {
        smooth.places = surface.places;
        smooth.indices = surface.indices;
        smooth.make_normals();
        normals = &smooth.normals;
    }
    for (std::size_t i = 0; i < count; ++i)
        corners[i] = {surface.places[i], packed((*normals)[i]),
            i < surface.texture_places.size() ? surface.texture_places[i] : TexturePlace{},
            i < surface.colors.size() ? surface.colors[i] : ByteColor{}};

    glGenVertexArrays(1, &out.vertex_array);
    glBindVertexArray(out.vertex_array);
    out.corners = buffer_of(GL_ARRAY_BUFFER, corners);
    attribute(0, 3, GL_FLOAT, false, sizeof(Corner), offsetof(Corner, place));
    attribute(1, 4, GL_INT_2_10_10_10_REV, true, sizeof(Corner), offsetof(Corner, normal));
    attribute(2, 2, GL_FLOAT, false, sizeof(Corner), offsetof(Corner, texture));
    attribute(3, 4, GL_UNSIGNED_BYTE, true, sizeof(Corner), offsetof(Corner, color));

    if (surface.influences > 0 && surface.weights.size() == count * std::size_t(surface.influences)) {
        out.influences = surface.influences;
        std::size_t sets = surface.influences > 4 ? 2 : 1;
        std::vector<Joints> joints(count * sets);
        for (std::size_t i = 0; i < count; ++i)
            pack_weights(surface, i, &joints[i * sets], sets);
        out.joints = buffer_of(GL_ARRAY_BUFFER, joints);
        for (std::size_t set = 0; set < sets; ++set) {
            unsigned place = static_cast<unsigned>(4 + set * 2);
            glVertexAttribIPointer(place, 4, GL_UNSIGNED_BYTE, static_cast<int>(sizeof(Joints) * sets),
                offset(set * sizeof(Joints) + offsetof(Joints, joint)));
            glEnableVertexAttribArray(place);
            attribute(place + 1, 4, GL_UNSIGNED_SHORT, true, sizeof(Joints) * sets,
                set * sizeof(Joints) + offsetof(Joints, weight));
        }
    }
    if (surface.extra[0].size() == count && count) {
        out.has_extra = true;
        std::vector<FourFloats> extra = surface.extra[0];
        extra.insert(extra.end(), surface.extra[1].begin(), surface.extra[1].end());
        extra.resize(count * 2);
        out.extra = buffer_of(GL_ARRAY_BUFFER, extra);
        attribute(14, 4, GL_FLOAT, false, sizeof(FourFloats), 0);
        attribute(15, 4, GL_FLOAT, false, sizeof(FourFloats), count * sizeof(FourFloats));
    }
    out.indices = buffer_of(GL_ELEMENT_ARRAY_BUFFER, surface.indices);
    out.index_count = static_cast<int>(surface.indices.size());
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
