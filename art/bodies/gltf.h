// Writes skinned meshes and clips as glTF: text with a .bin beside it, or one .glb.
#pragma once
#include "rig.h"
#include <cstdint>
#include <fstream>
#include <nlohmann/json.hpp>

// The triangles of a mesh that share a material. Empty lists are left out of the file.
struct Piece {
    // The lists run parallel: mesh() reads every one by the index of the place, so normals must be
    // as long as places, and each of the others is either empty or just as long.
    std::vector<Vector> places, normals, colors; // place, normal, colour as it looks on the screen
    std::vector<std::array<double, 2>> uv;
    std::vector<std::array<double, 4>> extra; // 0 to 1, free for the game: _EXTRA0
    // Pairs of bone number and share. Only the first four of a corner are written, and the
    // rounding rest goes to the first, so the heaviest belongs in front.
    std::vector<Weights> weights;
    std::vector<std::array<int, 3>> triangles; // counter-clockwise
    int material = 0;
};

// Builds the document as a JSON tree and its numbers as one run of bytes; methods append to both
// and answer an index for the caller to pass on. Materials are numbered for the pieces, mesh()
// answers the number node() wants, and bones() the first node clip() wants. Call bones() before
// node(), which links a skin only if one exists, and save() last.
class Gltf {
public:
    using json = nlohmann::json;
    // Nodes at the top of the scene. node() enters its own, but bones() does not, so the caller
    // has to add the skeleton's first node.
    std::vector<int> roots;

    // From screen value to linear light, which glTF expects in colour factors and corner colours:
    // .5 becomes about .214.
    static double linear(double c) { return c <= .04045 ? c / 12.92 : std::pow((c + .055) / 1.055, 2.4); }

    // The paths are written as they come and the pictures are not packed in, even for .glb, so
    // they must hold relative to the saved file. An empty path means no texture.
    int material(const std::string& name, Vector color, const std::string& picture, double rough,
        const std::string& normals = "")
    {
        json surface{{"baseColorFactor", {linear(color.x), linear(color.y), linear(color.z), 1}}, {"metallicFactor", 0},
            {"roughnessFactor", rough}};
        // One texture and one image are added together, and the source is the image count before
        // the push, so both get the same number.
        auto texture = [&](const std::string& path) {
            file["textures"].push_back({{"source", file["images"].size()}});
            file["images"].push_back({{"uri", path}});
            return json{{"index", file["textures"].size() - 1}};
        };
        if (!picture.empty())
            surface["baseColorTexture"] = texture(picture);
        json material{{"name", name}, {"pbrMetallicRoughness", surface}};
        if (!normals.empty())
            material["normalTexture"] = texture(normals);
        return add("materials", material);
    }

    int bones(const Rig& r) // a node for each, then the skin; answers the first node
    {
        // Children are entered as first + j before their nodes exist. This holds only because the
        // loop adds one node for each bone, in rig order, with no other node in between.
        int first = file["nodes"].size();
        json joints, binds;
        std::vector<float> m;
        for (size_t i = 0; i < r.bones.size(); i++) {
            const Bone& b = r.bones[i];
            // The rig holds turns and places in the space of the whole model, while a node is
            // relative to its parent, so the parent's turn is undone. With an unturned parent at
            // height 1 and a bone at 1.5, the translation is .5.
            Matrix to = b.parent < 0 ? Matrix{} : inv(r.bones[b.parent].turn), back = inv(b.turn);
            Vector t = to * (b.parent < 0 ? b.place : b.place - r.bones[b.parent].place);
            Quat q = quat(to * b.turn);
            json node{{"name", b.name}, {"translation", {t.x, t.y, t.z}}, {"rotation", {q.x, q.y, q.z, q.w}}};
            for (size_t j = 0; j < r.bones.size(); j++)
                if (r.bones[j].parent == (int)i)
                    node["children"].push_back(first + j);
            add("nodes", node);
            joints.push_back(first + i);
            // The bind matrix takes a point p to back * (p - place), which is back * p + o. It is
            // stored column by column, with o as the last column.
            Vector o = back * b.place * -1;
            for (Vector c : {back.x, back.y, back.z})
                m.insert(m.end(), {(float)c.x, (float)c.y, (float)c.z, 0});
            m.insert(m.end(), {(float)o.x, (float)o.y, (float)o.z, 1});
        }
        // Joints keep the order of the rig, so the bone numbers in Weights serve as joint numbers
        // unchanged.
        add("skins",
            {{"name", "Skelett"}, {"inverseBindMatrices", put(m, "MAT4", 16)}, {"skeleton", first},
                {"joints", joints}});
        return first;
    }

    int mesh(const std::string& name, const std::vector<Piece>& pieces)
    {
        json surfaces;
        for (const Piece& x : pieces) {
            size_t n = x.places.size();
            std::vector<float> P, N, U;
            std::vector<uint8_t> J, E;
            std::vector<uint16_t> W, C;
            for (size_t i = 0; i < n; i++) {
                for (double v : {x.places[i].x, x.places[i].y, x.places[i].z})
                    P.push_back(v);
                for (double v : {x.normals[i].x, x.normals[i].y, x.normals[i].z})
                    N.push_back(v);
                // glTF counts v from the top of the picture, so .25 becomes .75.
                if (!x.uv.empty())
                    U.insert(U.end(), {(float)x.uv[i][0], float(1 - x.uv[i][1])});
                if (!x.extra.empty())
                    for (double v : x.extra[i])
                        E.push_back(std::lround(clamp(v, 0, 1) * 255));
                if (!x.colors.empty())
                    for (double v : {x.colors[i].x, x.colors[i].y, x.colors[i].z, 0.})
                        C.push_back(std::lround(linear(clamp(v, 0, 1)) * 65535));
                if (x.weights.empty())
                    continue;
                // Shares of .5, .25 and .25 become 32768, 16384 and 16383: the last is capped by
                // what is left. Rounding can therefore never push the sum above 65535.
                int left = 65535; // the shares must add up to one exactly
                for (size_t k = 0; k < 4; k++) {
                    bool used = k < x.weights[i].size();
                    int share = used ? std::min<int>(std::lround(x.weights[i][k].second * 65535), left) : 0;
                    left -= share;
                    // A slot without a share names joint 0, as glTF asks for unused slots.
                    J.push_back(share ? x.weights[i][k].first : 0);
                    W.push_back(share);
                }
                // The rest covers rounding and dropped bones: five shares of .2 write four times
                // 13107, and the missing 13107 goes to the first. A corner with an empty list ends
                // up wholly on joint 0.
                W[i * 4] += left;
            }
            json a{{"POSITION", put(P, "VEC3", 3, true)}, {"NORMAL", put(N, "VEC3", 3)}};
            if (!W.empty()) {
                a["JOINTS_0"] = put(J, "VEC4", 4);
                a["WEIGHTS_0"] = share(put(W, "VEC4", 4));
            }
            if (!U.empty())
                a["TEXCOORD_0"] = put(U, "VEC2", 2);
            if (!E.empty())
                a["_EXTRA0"] = share(put(E, "VEC4", 4));
            if (!C.empty()) { // three channels, each corner padded to a multiple of four bytes
                a["COLOR_0"] = share(put(C, "VEC3", 4));
                file["accessors"].back()["count"] = n;
                // Without the stride a reader would step six bytes, the size of three channels,
                // and drift out of line from the second corner on.
                file["bufferViews"].back()["byteStride"] = 8;
            }
            std::vector<uint16_t> I;
            for (auto& t : x.triangles)
                I.insert(I.end(), {(uint16_t)t[0], (uint16_t)t[1], (uint16_t)t[2]});
            // Indices have 16 bits, and glTF keeps 65535 itself free, so the highest usable index
            // is 65534.
            if (n > 65535)
                throw std::runtime_error(name + ": too many corners");
            surfaces.push_back({{"attributes", a}, {"indices", put(I, "SCALAR", 1)}, {"material", x.material}});
        }
        return add("meshes", {{"name", name}, {"primitives", surfaces}});
    }

    void node(const std::string& name, int mesh) // beside the bones, if there are any
    {
        json node{{"name", name}, {"mesh", mesh}};
        // The skin is always number 0, so the file is meant for a single rig.
        if (file.contains("skins"))
            node["skin"] = 0;
        roots.push_back(add("nodes", node));
    }

    // Expects the rig that was given to bones(), since bone b is addressed as node first + b.
    // Turns go out as they are and replace those of the nodes, so they must be relative to the
    // parent.
    void clip(const std::string& name, const Rig& r, const std::vector<Pose>& frames, double fps, int first)
    {
        std::vector<float> times;
        for (size_t i = 0; i < frames.size(); i++)
            times.push_back(i / fps);
        // All tracks share this one list of times, in seconds: at 30 frames a second, frame 15
        // lies at .5.
        int input = put(times, "SCALAR", 1, true);
        json channels, samplers;
        auto track = [&](int bone, const char* path, int output) {
            channels.push_back({{"sampler", samplers.size()}, {"target", {{"node", first + bone}, {"path", path}}}});
            samplers.push_back({{"input", input}, {"output", output}});
        };
        for (size_t b = 0; b < r.bones.size(); b++) {
            const std::string& bone = r.bones[b].name;
            // Fingers are posed by the game.
            bool finger = false;
            // Finding the word at position 0 tests how the name begins, so index_01 counts as a
            // finger.
            for (const char* f : {"thumb", "index", "middle", "ring", "pinky"})
                finger |= bone.rfind(f, 0) == 0;
            if (bone == "root" || finger)
                continue;
            std::vector<float> turns;
            Quat last{0, 0, 0, 1};
            for (const Pose& p : frames) {
                Quat q = quat(p.turns[b]);
                // q and -q are the same turn, but blending between keys of opposite sign can take
                // the long way round. Each key is flipped to the side of the one before.
                if (q.x * last.x + q.y * last.y + q.z * last.z + q.w * last.w < 0)
                    q = {-q.x, -q.y, -q.z, -q.w};
                last = q;
                turns.insert(turns.end(), {(float)q.x, (float)q.y, (float)q.z, (float)q.w});
            }
            track(b, "rotation", put(turns, "VEC4", 4));
        }
        int pelvis = r.at("pelvis");
        std::vector<float> places;
        for (const Pose& p : frames)
            places.insert(
                places.end(), {(float)p.offsets[pelvis].x, (float)p.offsets[pelvis].y, (float)p.offsets[pelvis].z});
        // Only the pelvis moves; other bones keep the translation of their node. The offset
        // replaces that translation instead of adding to it, so it must be the full place relative
        // to the parent.
        track(pelvis, "translation", put(places, "VEC3", 3));
        add("animations", {{"name", name}, {"channels", channels}, {"samplers", samplers}});
    }

    void save(const std::string& path)
    {
        file["scenes"] = {{{"nodes", roots}}};
        // The length is taken before the padding below; glTF lets the binary part of a .glb be up
        // to three bytes longer.
        json buffer{{"byteLength", data.size()}};
        std::ofstream out(path, std::ios::binary);
        auto word = [&](uint32_t v) { out.write((char*)&v, 4); };
        if (path.ends_with(".glb")) {
            file["buffers"] = {buffer};
            std::string text = file.dump();
            // Both parts must end on a multiple of four: 1001 characters grow to 1004. Spaces keep
            // the JSON valid, and the data is filled with zeros.
            text.resize((text.size() + 3) / 4 * 4, ' ');
            data.resize((data.size() + 3) / 4 * 4);
            // The 28 covers the seven words round the two parts, five before the text and two
            // before the data. The sizes are right only after both resizes.
            for (uint32_t v :
                {0x46546C67u, 2u, uint32_t(28 + text.size() + data.size()), uint32_t(text.size()), 0x4E4F534Au})
                word(v);
            out << text;
            word(data.size());
            word(0x004E4942);
            out << data;
        } else {
            std::string beside = path.substr(0, path.rfind('.')) + ".bin";
            // The folder is cut off because the name is looked up beside the .gltf: out/man.gltf
            // refers to man.bin.
            buffer["uri"] = beside.substr(beside.rfind('/') + 1);
            file["buffers"] = {buffer};
            out << file.dump();
            std::ofstream(beside, std::ios::binary) << data;
        }
    }

private:
    // The list comes into being with its first entry, since pushing onto a JSON null makes it an
    // array.
    int add(const char* list, const json& entry)
    {
        file[list].push_back(entry);
        return file[list].size() - 1;
    }

    // Appends the values with a view and an accessor of their own. wide is the number of values
    // stored for each element, padding included: 12 floats at wide 3 count as 4.
    template<class T>
    int put(const std::vector<T>& values, const char* type, int wide, bool bounds = false)
    {
        // Starts each block on a multiple of four, as floats need: after 10 bytes the next block
        // begins at 12.
        data.resize((data.size() + 3) / 4 * 4);
        json view{{"buffer", 0}, {"byteOffset", data.size()}, {"byteLength", values.size() * sizeof(T)}};
        data.append((const char*)values.data(), values.size() * sizeof(T));
        // The kind is told by size alone, so T has to be uint8_t, uint16_t or float.
        int code = sizeof(T) == 1 ? 5121 : sizeof(T) == 2 ? 5123 : 5126;
        json accessor{{"bufferView", add("bufferViews", view)}, {"componentType", code},
            {"count", values.size() / wide}, {"type", type}};
        // glTF demands bounds for positions and key times. The first element seeds them, so the
        // list must not be empty.
        for (int k = 0; bounds && k < wide; k++) {
            T low = values[k], high = values[k];
            for (size_t i = k; i < values.size(); i += wide) {
                low = std::min(low, values[i]);
                high = std::max(high, values[i]);
            }
            accessor["min"].push_back(low);
            accessor["max"].push_back(high);
        }
        return add("accessors", accessor);
    }

    int share(int accessor) // whole numbers that mean 0 to 1
    {
        file["accessors"][accessor]["normalized"] = true;
        return accessor;
    }

    json file{{"asset", {{"version", "2.0"}}}, {"scene", 0}};
    // Views hold byte offsets into this, so it may only grow at the end.
    std::string data;
};
