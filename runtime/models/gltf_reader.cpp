#include "models/model.h"

#include "base/text.h"
#include "files/content.h"
#include "files/file.h"
#include "math/scalar.h"
#include "models/texture.h"

#include <cmath>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <mutex>
#include <stdexcept>
#include <unordered_map>

#include <nlohmann/json.hpp>

using json = nlohmann::json;

namespace {

// Packaged by name, or a file by its whole path.
std::string read(const std::string& path)
{
    std::string data;
    if (!read_file(path.starts_with('/') ? path : content_path(path), data))
        throw std::runtime_error("fehlt");
    return data;
}

std::string from_base64(std::string_view text)
{
    std::string out;
    unsigned bits = 0;
    int count = 0;
    for (char c : text) {
        int value = c >= 'A' && c <= 'Z' ? c - 'A'
            : c >= 'a' && c <= 'z'       ? c - 'a' + 26
            : c >= '0' && c <= '9'       ? c - '0' + 52
            : c == '+'                   ? 62
            : c == '/'                   ? 63
                                         : -1;
        if (value < 0)
            continue;
        bits = bits << 6 | static_cast<unsigned>(value);
        count += 6;
        if (count >= 8)
            out += static_cast<char>(bits >> (count -= 8));
    }
    return out;
}

std::uint8_t to_srgb(float linear)
{
    float c = linear <= 0.0031308f ? 12.92f * linear : 1.055f * std::pow(linear, 1 / 2.4f) - 0.055f;
    return static_cast<std::uint8_t>(clamp(c, 0.f, 1.f) * 255 + 0.5f);
}

Color to_color(const std::vector<float>& linear)
{
    auto channel = [&](std::size_t i) { return to_srgb(linear.at(i)) / 255.0; };
    return {channel(0), channel(1), channel(2), linear.size() > 3 ? linear[3] : 1};
}

class Reader {
public:
    explicit Reader(const std::string& path);
    void read_into(Model& model);

private:
    // The numbers of an accessor, `wide` for each element; what the file lacks becomes 1.
    std::vector<float> _numbers(int accessor, int wide) const;
    std::vector<std::uint32_t> _indices(int accessor) const;
    template<class Take>
    void _walk(int accessor, Take take) const; // take(element, component, value)
    Shared<Texture> _texture(const json& reference) const;
    Shared<Material> _material(const json& source) const;
    Shared<Mesh> _mesh(const json& source, Model& model) const;
    Surface _surface(const json& source, Model& model) const;
    static Transform _local(const json& node);
    int _add_bone(const Model::Part& part, Model& model);
    void _part(int number, int parent, Model& model);
    void _far_versions(Model& model) const;
    void _skins(Model& model);
    void _clips(Model& model) const;
    std::string _beside(const std::string& uri) const { return (_folder / uri).lexically_normal().string(); }
    std::string _node_name(std::size_t number) const { return _file["nodes"].at(number).value("name", ""); }

    std::filesystem::path _folder;
    json _file;
    std::vector<std::string> _buffers;
    std::vector<bool> _is_bone; // by node
    Shared<Rig> _rig;
};

Reader::Reader(const std::string& path) : _folder(std::filesystem::path(path).parent_path())
{
    std::string bytes = read(path);
    if (bytes.starts_with("glTF")) {
        std::uint32_t length = 0;
        if (bytes.size() >= 20)
            std::memcpy(&length, &bytes[12], 4);
        if (std::size_t(length) + 20 > bytes.size())
            throw std::runtime_error("abgeschnitten");
        _file = json::parse(bytes.begin() + 20, bytes.begin() + 20 + length);
        if (bytes.size() > std::size_t(length) + 28)
            _buffers.push_back(bytes.substr(std::size_t(length) + 28));
    } else {
        _file = json::parse(bytes);
    }
    for (const json& buffer : _file.value("buffers", json::array())) {
        if (!buffer.contains("uri"))
            continue; // the one inside the binary file
        std::string uri = buffer["uri"];
        _buffers.push_back(uri.starts_with("data:") ? from_base64(std::string_view(uri).substr(uri.find(',') + 1))
                                                    : read(_beside(uri)));
    }
}

template<class Take>
void Reader::_walk(int number, Take take) const
{
    const json& accessor = _file["accessors"].at(number);
    if (!accessor.contains("bufferView"))
        return;
    const json& view = _file["bufferViews"].at(accessor["bufferView"].get<std::size_t>());
    const std::string& data = _buffers.at(view.value("buffer", std::size_t(0)));
    const std::string kind = accessor["type"];
    const int code = accessor["componentType"];
    const std::size_t components = kind == "SCALAR" ? 1
        : kind == "VEC2"                            ? 2
        : kind == "VEC3"                            ? 3
        : kind == "VEC4"                            ? 4
                                                    : 16;
    const std::size_t size = code == 5126 || code == 5125 ? 4 : code == 5123 || code == 5122 ? 2 : 1;
    const std::size_t stride = view.value("byteStride", components * size), count = accessor["count"];
    const std::size_t start = view.value("byteOffset", std::size_t(0)) + accessor.value("byteOffset", std::size_t(0));
    if (count > data.size() || start + (count ? (count - 1) * stride + components * size : 0) > data.size())
        throw std::runtime_error("Daten zu kurz");
    const bool is_share = accessor.value("normalized", false);
    auto value = [&](const char* at) -> double {
        auto as = [&](auto type, double whole) {
            std::memcpy(&type, at, sizeof type);
            return is_share ? std::max(static_cast<double>(type) / whole, -1.0) : static_cast<double>(type);
        };
        switch (code) {
        case 5120: return as(std::int8_t(), 127);
        case 5121: return as(std::uint8_t(), 255);
        case 5122: return as(std::int16_t(), 32767);
        case 5123: return as(std::uint16_t(), 65535);
        case 5125: return as(std::uint32_t(), 4294967295.0);
        default: {
            float real;
            std::memcpy(&real, at, sizeof real);
            return std::isfinite(real) ? real : 0;
        }
        }
    };
    for (std::size_t i = 0; i < count; ++i)
        for (std::size_t c = 0; c < components; ++c)
            take(i, c, value(&data[start + i * stride + c * size]));
}

std::vector<float> Reader::_numbers(int accessor, int wide) const
{
    std::vector<float> out(_file["accessors"].at(accessor)["count"].get<std::size_t>() * std::size_t(wide), 1.f);
    _walk(accessor, [&](std::size_t i, std::size_t c, double value) {
        if (c < std::size_t(wide))
            out[i * std::size_t(wide) + c] = static_cast<float>(value);
    });
    return out;
}

std::vector<std::uint32_t> Reader::_indices(int accessor) const
{
    std::vector<std::uint32_t> out(_file["accessors"].at(accessor)["count"].get<std::size_t>());
    _walk(accessor, [&](std::size_t i, std::size_t, double value) { out[i] = static_cast<std::uint32_t>(value); });
    return out;
}

Shared<Texture> Reader::_texture(const json& reference) const
{
    const json& texture = _file["textures"].at(reference["index"].get<std::size_t>());
    const json& image = _file["images"].at(texture["source"].get<std::size_t>());
    if (image.contains("uri") && !image["uri"].get<std::string>().starts_with("data:")) {
        const Shared<Texture> picture = Texture::load(_beside(image["uri"]));
        if (picture)
            picture->is_rich = true;
        return picture;
    }
    std::string bytes;
    if (image.contains("uri")) {
        std::string uri = image["uri"];
        bytes = from_base64(std::string_view(uri).substr(uri.find(',') + 1));
    } else {
        const json& view = _file["bufferViews"].at(image["bufferView"].get<std::size_t>());
        bytes = _buffers.at(view.value("buffer", std::size_t(0)))
                    .substr(view.value("byteOffset", std::size_t(0)), view["byteLength"].get<std::size_t>());
    }
    return share<Texture>(decode_picture(bytes, image.value("name", "im Modell")));
}

Shared<Material> Reader::_material(const json& source) const
{
    auto material = share<Material>();
    material->name = source.value("name", "");
    const json surface = source.value("pbrMetallicRoughness", json::object());
    material->albedo = to_color(surface.value("baseColorFactor", std::vector<float>{1, 1, 1, 1}));
    material->roughness = surface.value("roughnessFactor", 1.f);
    material->metallic = surface.value("metallicFactor", 1.f);
    std::string mode = source.value("alphaMode", "OPAQUE");
    material->blend = mode == "MASK" ? Material::CUT_OUT : mode == "BLEND" ? Material::ALPHA : Material::SOLID;
    material->cut_below = source.value("alphaCutoff", 0.5f);
    material->sides = source.value("doubleSided", false) ? Material::BOTH : Material::FRONT;
    if (surface.contains("baseColorTexture")) {
        material->picture = _texture(surface["baseColorTexture"]);
        if (material->picture && material->blend == Material::CUT_OUT) {
            material->picture->is_cut_out = true;
            material->is_leaf = material->sides == Material::BOTH;
        }
    }
    if (source.contains("normalTexture"))
        material->normal_map = _texture(source["normalTexture"]);
    if (source.contains("emissiveTexture"))
        material->emission_picture = _texture(source["emissiveTexture"]);
    if (source.contains("emissiveFactor")) {
        material->emission = to_color(source["emissiveFactor"]);
        const json more = source.value("extensions", json::object());
        if (more.contains("KHR_materials_emissive_strength"))
            material->emission_energy = more["KHR_materials_emissive_strength"].value("emissiveStrength", 1.f);
    }
    return material;
}

Surface Reader::_surface(const json& source, Model& model) const
{
    Surface out;
    const json& attributes = source["attributes"];
    auto has = [&](const char* name) { return attributes.contains(name); };
    auto numbers = [&](const char* name, int wide) { return _numbers(attributes[name], wide); };
    auto vectors = [&](const char* name) {
        std::vector<float> flat = numbers(name, 3);
        std::vector<Vector3> list(flat.size() / 3);
        for (std::size_t i = 0; i < list.size(); ++i)
            list[i] = {flat[i * 3], flat[i * 3 + 1], flat[i * 3 + 2]};
        return list;
    };
    out.places = vectors("POSITION");
    const std::size_t count = out.places.size();
    if (source.contains("material"))
        out.material = model.materials.at(source["material"]);
    if (has("NORMAL"))
        out.normals = vectors("NORMAL");
    if (has("TEXCOORD_0")) {
        std::vector<float> flat = numbers("TEXCOORD_0", 2);
        out.texture_places.resize(count);
        for (std::size_t i = 0; i < count && i * 2 + 1 < flat.size(); ++i)
            out.texture_places[i] = {flat[i * 2], flat[i * 2 + 1]};
    }
    if (has("COLOR_0")) {
        std::vector<float> flat = numbers("COLOR_0", 4);
        out.colors.resize(count);
        for (std::size_t i = 0; i < count && i * 4 + 3 < flat.size(); ++i) {
            out.colors[i].r = to_srgb(flat[i * 4]);
            out.colors[i].g = to_srgb(flat[i * 4 + 1]);
            out.colors[i].b = to_srgb(flat[i * 4 + 2]);
            out.colors[i].a = static_cast<std::uint8_t>(clamp(flat[i * 4 + 3], 0.f, 1.f) * 255 + 0.5f);
        }
        // Our own models keep the roughness there; others have three channels.
        if (out.material && out.material->blend == Material::SOLID
            && _file["accessors"].at(attributes["COLOR_0"].get<std::size_t>())["type"] == "VEC4")
            out.material->roughness_in_alpha = true;
    }
    if (has("_EXTRA0")) {
        std::vector<float> flat = numbers("_EXTRA0", 4);
        out.extra[0].resize(count);
        for (std::size_t i = 0; i < count && i * 4 + 3 < flat.size(); ++i)
            out.extra[0][i] = {flat[i * 4], flat[i * 4 + 1], flat[i * 4 + 2], flat[i * 4 + 3]};
    }
    if (has("JOINTS_0") && has("WEIGHTS_0")) {
        const bool is_wide = has("JOINTS_1") && has("WEIGHTS_1");
        out.influences = is_wide ? 8 : 4;
        out.joints.resize(count * std::size_t(out.influences));
        out.weights.resize(out.joints.size());
        for (int set = 0; set < (is_wide ? 2 : 1); ++set) {
            std::vector<float> joints = numbers(set ? "JOINTS_1" : "JOINTS_0", 4);
            std::vector<float> weights = numbers(set ? "WEIGHTS_1" : "WEIGHTS_0", 4);
            for (std::size_t i = 0; i < count && i * 4 + 3 < std::min(joints.size(), weights.size()); ++i)
                for (std::size_t k = 0; k < 4; ++k) {
                    std::size_t to = i * std::size_t(out.influences) + std::size_t(set) * 4 + k;
                    out.joints[to] = static_cast<std::uint16_t>(joints[i * 4 + k]);
                    out.weights[to] = weights[i * 4 + k];
                }
        }
    }
    if (source.contains("indices")) {
        out.indices = _indices(source["indices"]);
    } else {
        out.indices.resize(count);
        for (std::size_t i = 0; i < count; ++i)
            out.indices[i] = static_cast<std::uint32_t>(i);
    }
    out.indices.resize(out.indices.size() / 3 * 3);
    for (std::size_t i = 0; i < out.indices.size(); i += 3)
        std::swap(out.indices[i + 1], out.indices[i + 2]); // glTF winds the other way
    for (std::uint32_t index : out.indices)
        if (index >= count)
            throw std::runtime_error("Ecke außerhalb");
    return out;
}

Shared<Mesh> Reader::_mesh(const json& source, Model& model) const
{
    auto mesh = share<Mesh>();
    mesh->name = source.value("name", "");
    for (const json& primitive : source["primitives"])
        if (primitive.value("mode", 4) == 4)
            mesh->surfaces.push_back(_surface(primitive, model));
    return mesh;
}

Transform Reader::_local(const json& node)
{
    if (node.contains("matrix")) {
        Transform out;
        for (int row = 0; row < 3; ++row)
            for (int column = 0; column < 4; ++column)
                out.rows[row][column] = node["matrix"].at(std::size_t(column * 4 + row));
        return out;
    }
    auto list = [&](const char* name, std::vector<float> otherwise) { return node.value(name, otherwise); };
    std::vector<float> t = list("translation", {0, 0, 0}), r = list("rotation", {0, 0, 0, 1}),
                       s = list("scale", {1, 1, 1});
    Quaternion turn{r.at(0), r.at(1), r.at(2), r.at(3)};
    return Transform::from_axes(turn * Vector3{s.at(0), 0, 0}, turn * Vector3{0, s.at(1), 0},
        turn * Vector3{0, 0, s.at(2)}, {t.at(0), t.at(1), t.at(2)});
}

int Reader::_add_bone(const Model::Part& part, Model& model)
{
    int parent = -1;
    for (int above = part.parent; above >= 0 && parent < 0; above = model.parts[std::size_t(above)].parent)
        parent = model.parts[std::size_t(above)].bone;
    return _rig->add(part.name, parent, {part.local.place(), Quaternion::of(part.local), part.local.scale().x});
}

void Reader::_part(int number, int parent, Model& model)
{
    if (model.parts.size() > _file["nodes"].size())
        throw std::runtime_error("Knoten im Kreis");
    const json& node = _file["nodes"].at(number);
    Model::Part part;
    part.name = node.value("name", "");
    part.parent = parent;
    part.local = _local(node);
    if (node.contains("mesh"))
        part.mesh = model.meshes.at(node["mesh"]);
    if (node.contains("skin"))
        part.skin = model.skins.at(node["skin"]);
    int place = static_cast<int>(model.parts.size());
    if (_is_bone[std::size_t(number)])
        part.bone = _add_bone(part, model);
    model.parts.push_back(std::move(part));
    for (int child : node.value("children", std::vector<int>()))
        _part(child, place, model);
}

// Meshes that no node shows, named after the one they stand in for: "Lampe_LOD1", "Lampe_LOD2".
void Reader::_far_versions(Model& model) const
{
    for (const Shared<Mesh>& mesh : model.meshes) {
        Vector3 size = mesh->bounds().size();
        float largest = std::max(size.x, std::max(size.y, size.z));
        bool is_plant = false;
        for (const Surface& surface : mesh->surfaces)
            is_plant |= surface.material && surface.material->is_leaf;
        for (int step = 1; step <= 2; ++step)
            for (const Shared<Mesh>& other : model.meshes)
                if (!mesh->name.empty() && other->name == mesh->name + "_LOD" + std::to_string(step)) {
                    float factor = is_plant ? (step == 1 ? 2.3f : 6.5f) : (step == 1 ? 5.f : 14.f);
                    const float least = is_plant ? (step == 1 ? 14.f : 20.f) : 0; // beds would fill a few steps ahead
                    mesh->far_versions.push_back({std::max(largest * factor, least), other});
                }
    }
}

void Reader::_skins(Model& model)
{
    _is_bone.resize(_file.value("nodes", json::array()).size());
    for (const json& source : _file.value("skins", json::array())) {
        auto skin = share<Skin>();
        std::vector<float> matrices;
        if (source.contains("inverseBindMatrices"))
            matrices = _numbers(source["inverseBindMatrices"], 16);
        for (std::size_t joint : source["joints"]) {
            _is_bone.at(joint) = true;
            Skin::Bind bind{_node_name(joint), {}};
            std::size_t start = skin->binds.size() * 16;
            if (start + 16 <= matrices.size())
                for (int row = 0; row < 3; ++row)
                    for (int column = 0; column < 4; ++column)
                        bind.to_bone.rows[row][column] = matrices[start + std::size_t(column * 4 + row)];
            skin->binds.push_back(std::move(bind));
        }
        model.skins.push_back(skin);
    }
    if (!model.skins.empty())
        model.rig = _rig = share<Rig>();
}

void Reader::_clips(Model& model) const
{
    for (const json& source : _file.value("animations", json::array())) {
        auto clip = share<Clip>();
        clip->name = source.value("name", "");
        for (const json& channel : source["channels"]) {
            const std::string path = channel["target"].value("path", "");
            if (!channel["target"].contains("node") || (path != "translation" && path != "rotation"))
                continue;
            const json& sampler = source["samplers"].at(channel["sampler"].get<std::size_t>());
            Clip::Track track;
            track.bone = _node_name(channel["target"]["node"]);
            track.is_smooth = sampler.value("interpolation", "LINEAR") == "CUBICSPLINE";
            track.times = _numbers(sampler["input"], 1);
            const std::vector<float> values = _numbers(sampler["output"], 4);
            const std::size_t wide = track.is_smooth ? 12 : 4; // cubic: a slope before and after each value
            if (values.size() < track.times.size() * wide)
                throw std::runtime_error("Bewegung zu kurz");
            for (std::size_t i = 0; i < track.times.size(); ++i) {
                const float* v = &values[i * wide + (track.is_smooth ? 4 : 0)];
                if (path == "rotation")
                    track.turns.push_back({v[0], v[1], v[2], v[3]});
                else
                    track.places.push_back({v[0], v[1], v[2]});
                clip->length = std::max(clip->length, track.times[i]);
            }
            clip->tracks.push_back(std::move(track));
        }
        model.clips.push_back(clip);
    }
}

void Reader::read_into(Model& model)
{
    for (const json& material : _file.value("materials", json::array()))
        model.materials.push_back(_material(material));
    for (const json& mesh : _file.value("meshes", json::array()))
        model.meshes.push_back(_mesh(mesh, model));
    _far_versions(model);
    _skins(model);
    if (_file.contains("scenes"))
        for (int node : _file["scenes"].at(_file.value("scene", std::size_t(0))).value("nodes", std::vector<int>()))
            _part(node, -1, model);
    _clips(model);
}

} // namespace

Shared<const Model> Model::load(const std::string& path)
{
    static std::mutex lock;
    static std::unordered_map<std::string, Shared<const Model>> models; // packaged models are the same for every tree
    {
        std::lock_guard guard(lock);
        auto known = models.find(path);
        if (known != models.end())
            return known->second;
    }
    Shared<Model> model = share<Model>(); // read outside the lock: workers read side by side
    try {
        Reader(path).read_into(*model);
        model->_measure();
    } catch (const std::exception& problem) {
        warn("Modell %s: %s", path, std::string(problem.what()));
        model = nullptr;
    }
    std::lock_guard guard(lock);
    return models.try_emplace(path, model).first->second;
}
