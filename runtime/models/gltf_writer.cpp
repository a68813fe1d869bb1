#include "models/gltf_writer.h"

#include "files/content.h"
#include "files/file.h"
#include "models/texture.h"

#include <cmath>
#include <cstring>
#include <filesystem>
#include <unordered_map>

#include <nlohmann/json.hpp>

using json = nlohmann::json;

namespace {

enum { BYTES = 5121, SHORTS = 5123, WHOLE = 5125, REALS = 5126 }; // glTF's numbers for what an accessor holds

float to_linear(float c) { return c <= 0.04045f ? c / 12.92f : std::pow((c + 0.055f) / 1.055f, 2.4f); }
json linear(Color c, bool with_alpha)
{
    json out = {to_linear(c.r), to_linear(c.g), to_linear(c.b)};
    if (with_alpha)
        out.push_back(c.a);
    return out;
}

class Writer {
public:
    explicit Writer(const std::string& path) : _folder(std::filesystem::path(path).parent_path()) {}
    std::string write(const Model& model);

private:
    template<class T>
    int _accessor(const std::vector<T>& values, const char* kind, int numbers, bool is_share = false);
    int _material(const Shared<Material>& material);
    int _mesh(const Shared<Mesh>& mesh);
    void _nodes(const Model& model);
    void _skins(const Model& model);
    json _picture(const Shared<Texture>& texture);

    std::filesystem::path _folder;
    json _file = {{"asset", {{"version", "2.0"}}}, {"scene", 0}};
    std::string _data;
    std::unordered_map<const void*, int> _known; // materials, meshes, pictures
};

template<class T>
int Writer::_accessor(const std::vector<T>& values, const char* kind, int numbers, bool is_share)
{
    _data.resize((_data.size() + 3) / 4 * 4);
    const std::size_t start = _data.size(), size = values.size() * sizeof(T);
    _data.append(reinterpret_cast<const char*>(values.data()), size);
    _file["bufferViews"].push_back({{"buffer", 0}, {"byteOffset", start}, {"byteLength", size}});
    json accessor = {{"bufferView", _file["bufferViews"].size() - 1}, {"componentType", numbers},
        {"count", values.size()}, {"type", kind}};
    if (is_share)
        accessor["normalized"] = true;
    _file["accessors"].push_back(std::move(accessor));
    return static_cast<int>(_file["accessors"].size()) - 1;
}

json Writer::_picture(const Shared<Texture>& texture)
{
    auto [place, is_new] = _known.try_emplace(texture.get(), 0);
    if (is_new) {
        const std::string& path = texture->path();
        const std::filesystem::path file = path.starts_with('/') ? path : content_path(path);
        const std::string uri = file.lexically_normal().lexically_relative(_folder).generic_string();
        _file["images"].push_back({{"uri", uri}});
        _file["textures"].push_back({{"source", _file["images"].size() - 1}});
        place->second = static_cast<int>(_file["textures"].size()) - 1;
    }
    return {{"index", place->second}};
}

int Writer::_material(const Shared<Material>& material)
{
    auto [place, is_new] = _known.try_emplace(material.get(), 0);
    if (!is_new)
        return place->second;
    const Material& m = *material;
    json surface = {
        {"baseColorFactor", linear(m.albedo, true)}, {"roughnessFactor", m.roughness}, {"metallicFactor", m.metallic}};
    json out = {{"name", m.name}, {"doubleSided", m.sides == Material::BOTH}};
    auto is_file = [](const Shared<Texture>& texture) { return texture && !texture->path().empty(); };
    if (is_file(m.picture))
        surface["baseColorTexture"] = _picture(m.picture);
    if (is_file(m.normal_map))
        out["normalTexture"] = _picture(m.normal_map);
    if (is_file(m.emission_picture))
        out["emissiveTexture"] = _picture(m.emission_picture);
    if (m.blend != Material::SOLID)
        out["alphaMode"] = m.blend == Material::CUT_OUT ? "MASK" : "BLEND";
    if (m.blend == Material::CUT_OUT)
        out["alphaCutoff"] = m.cut_below;
    if (!(m.emission == BLACK)) {
        out["emissiveFactor"] = linear(m.emission, false);
        out["extensions"]["KHR_materials_emissive_strength"]["emissiveStrength"] = m.emission_energy;
        _file["extensionsUsed"] = {"KHR_materials_emissive_strength"};
    }
    out["pbrMetallicRoughness"] = std::move(surface);
    _file["materials"].push_back(std::move(out));
    return place->second = static_cast<int>(_file["materials"].size()) - 1;
}

int Writer::_mesh(const Shared<Mesh>& mesh)
{
    auto [place, is_new] = _known.try_emplace(mesh.get(), 0);
    if (!is_new)
        return place->second;
    json surfaces = json::array();
    for (const Surface& s : mesh->surfaces) {
        json attributes = {{"POSITION", _accessor(s.places, "VEC3", REALS)}};
        const Box3 box = s.bounds();
        json& places = _file["accessors"].back(); // the only one whose bounds must be told
        places["min"] = {box.low.x, box.low.y, box.low.z};
        places["max"] = {box.high.x, box.high.y, box.high.z};
        if (!s.normals.empty())
            attributes["NORMAL"] = _accessor(s.normals, "VEC3", REALS);
        if (!s.texture_places.empty())
            attributes["TEXCOORD_0"] = _accessor(s.texture_places, "VEC2", REALS);
        if (!s.colors.empty()) { // linear there, and eight bits are too coarse for that
            std::vector<std::uint16_t> colors;
            for (const Color c : s.colors)
                for (float share : {to_linear(c.r), to_linear(c.g), to_linear(c.b), c.a})
                    colors.push_back(static_cast<std::uint16_t>(share * 65535 + 0.5f));
            attributes["COLOR_0"] = _accessor(colors, "VEC4", SHORTS, true);
            _file["accessors"].back()["count"] = s.colors.size();
        }
        for (int set = 0; set < s.influences / 4; ++set) {
            std::vector<std::uint16_t> joints;
            std::vector<FourFloats> weights;
            for (std::size_t i = static_cast<std::size_t>(set) * 4; i < s.joints.size();
                 i += static_cast<std::size_t>(s.influences)) {
                joints.insert(joints.end(), &s.joints[i], &s.joints[i] + 4);
                weights.push_back({s.weights[i], s.weights[i + 1], s.weights[i + 2], s.weights[i + 3]});
            }
            const std::string number = std::to_string(set);
            attributes["JOINTS_" + number] = _accessor(joints, "VEC4", SHORTS);
            _file["accessors"].back()["count"] = weights.size();
            attributes["WEIGHTS_" + number] = _accessor(weights, "VEC4", REALS);
        }
        std::vector<std::uint32_t> indices = s.indices;
        for (std::size_t i = 0; i + 2 < indices.size(); i += 3)
            std::swap(indices[i + 1], indices[i + 2]); // glTF winds the other way
        json surface = {{"attributes", std::move(attributes)}, {"indices", _accessor(indices, "SCALAR", WHOLE)}};
        if (s.material)
            surface["material"] = _material(s.material);
        surfaces.push_back(std::move(surface));
    }
    _file["meshes"].push_back({{"name", mesh->name}, {"primitives", std::move(surfaces)}});
    const int number = place->second = static_cast<int>(_file["meshes"].size()) - 1;
    for (const Mesh::Far& far : mesh->far_versions)
        _mesh(far.mesh);
    return number;
}

void Writer::_nodes(const Model& model)
{
    json roots = json::array();
    for (const Model::Part& part : model.parts) {
        json node = {{"name", part.name}};
        if (!(part.local == Transform())) {
            json matrix;
            for (int column = 0; column < 4; ++column)
                for (int row = 0; row < 4; ++row)
                    matrix.push_back(row < 3 ? part.local.rows[row][column] : static_cast<float>(column == 3));
            node["matrix"] = std::move(matrix);
        }
        if (part.mesh)
            node["mesh"] = _mesh(part.mesh);
        for (std::size_t i = 0; part.skin && i < model.skins.size(); ++i)
            if (model.skins[i] == part.skin)
                node["skin"] = i;
        const std::size_t number = _file["nodes"].size();
        _file["nodes"].push_back(std::move(node));
        if (part.parent < 0)
            roots.push_back(number);
        else
            _file["nodes"][static_cast<std::size_t>(part.parent)]["children"].push_back(number);
    }
    _file["scenes"] = {{{"nodes", std::move(roots)}}};
}

void Writer::_skins(const Model& model)
{
    for (const Shared<const Skin>& skin : model.skins) {
        json joints = json::array();
        std::vector<float> matrices;
        for (const Skin::Bind& bind : skin->binds) {
            for (std::size_t i = 0; i < model.parts.size(); ++i)
                if (model.parts[i].bone >= 0 && model.parts[i].name == bind.bone)
                    joints.push_back(i);
            for (int column = 0; column < 4; ++column)
                for (int row = 0; row < 4; ++row)
                    matrices.push_back(row < 3 ? bind.to_bone.rows[row][column] : static_cast<float>(column == 3));
        }
        const int accessor = _accessor(matrices, "MAT4", REALS);
        _file["accessors"].back()["count"] = skin->binds.size();
        _file["skins"].push_back({{"joints", std::move(joints)}, {"inverseBindMatrices", accessor}});
    }
}

std::string Writer::write(const Model& model)
{
    _nodes(model);
    _skins(model);
    _data.resize((_data.size() + 3) / 4 * 4);
    _file["buffers"] = {{{"byteLength", _data.size()}}};
    std::string text = _file.dump();
    text.resize((text.size() + 3) / 4 * 4, ' ');
    std::string out = "glTF";
    auto add = [&](std::uint32_t number) { out.append(reinterpret_cast<const char*>(&number), 4); };
    add(2);
    add(static_cast<std::uint32_t>(12 + 8 + text.size() + 8 + _data.size()));
    add(static_cast<std::uint32_t>(text.size()));
    out += "JSON" + text;
    add(static_cast<std::uint32_t>(_data.size()));
    return out + std::string("BIN\0", 4) + _data;
}

} // namespace

bool write_model(const std::string& path, const Model& model) { return write_file(path, Writer(path).write(model)); }
