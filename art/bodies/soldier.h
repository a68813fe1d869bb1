// The soldier that is shown without a look: seventeen bones, arms hanging, uniform and gear as loose solids over the
// man's body. Its rest points are the ones that the animation counts on, so the numbers at the end fix size and arms.
#pragma once
#include "gltf.h"
#include "wear.h"

class Soldier {
public:
    // The game paints the first five by name; the rest keeps the colours of its corners.
    static constexpr const char* MATERIALS[]
        = {"Uniform", "Uniform_dunkel", "Spielerfarbe", "Spielerfarbe_dunkel", "Teamfarbe", "Haut_und_Leder"};
    struct Part {
        std::string name;
        int material;
        std::function<double(Vector)> solid;
        double edge;           // length of its triangles' sides
        Vector low, high;      // where it is
        bool is_rigid = false; // follows one bone only
        std::string bone;
        std::function<Vector(Vector)> paint; // its colour; without one only the hollows' shade
    };
    static constexpr double ARM = 1.272, SIZE = 1.64 / (1.699 + Wear::SOLE);
    Shape shape{true};
    const Wear* wear = nullptr;
    Rig body_rig;
    Rig rig;
    std::vector<Piece> pieces; // a material each; Piece::material counts in MATERIALS

    Soldier() : body_rig(prepare()), rig(shape)
    {
        bones();
        std::vector<Part> parts = list();
        std::vector<Piece> made(parts.size());
        parallel(parts.size(), [&](size_t i) { made[i] = make(parts, i); });
        pieces.resize(std::size(MATERIALS));
        for (const Piece& x : made) {
            Piece& all = pieces[x.material];
            int first = all.places.size();
            all.material = x.material;
            all.places.insert(all.places.end(), x.places.begin(), x.places.end());
            all.normals.insert(all.normals.end(), x.normals.begin(), x.normals.end());
            all.colors.insert(all.colors.end(), x.colors.begin(), x.colors.end());
            all.weights.insert(all.weights.end(), x.weights.begin(), x.weights.end());
            for (auto t : x.triangles)
                all.triangles.push_back({t[0] + first, t[1] + first, t[2] + first});
        }
    }

    // On one knee, a hand up: who is out of the game for a while.
    std::vector<Piece> kneeling() const
    {
        Pose pose(rig);
        int hips = rig.at("Hips");
        pose.offsets[hips] = pose.offsets[hips] + Vector{0, -.405, .02};
        pose.solve();
        pose.add("Hips", turn({1, 0, 0}, -.10));
        pose.add("Chest", turn({1, 0, 0}, -.14));
        pose.add("Head", turn({1, 0, 0}, .16));
        auto at = [&](const char* bone) { return rig.bones[rig.at(bone)].place; };
        Vector ahead = at("LeftFoot") + Vector{-.02, 0, -.30}, behind = at("RightFoot") + Vector{.02, .035, .36};
        pose.chain("LeftUpperLeg", "LeftLowerLeg", "LeftFoot", ahead, {-.15, 0, -1});
        pose.chain("RightUpperLeg", "RightLowerLeg", "RightFoot", behind, {.1, 0, -1});
        pose.set(rig.at("LeftFoot"), Matrix{});
        pose.set(rig.at("RightFoot"), turn({1, 0, 0}, -1.25));
        pose.chain("LeftUpperArm", "LeftLowerArm", "LeftHand", pose.places[rig.at("Head")] + Vector{-.20, .40, -.06},
            {-1, -.5, .2});
        pose.set(rig.at("LeftHand"), turn({1, 0, 0}, M_PI));
        pose.chain(
            "RightUpperArm", "RightLowerArm", "RightHand", pose.places[hips] + Vector{.17, .10, -.36}, {1, -.2, .3});
        std::vector<Piece> out = pieces;
        double low = 9;
        for (Piece& x : out) {
            for (size_t i = 0; i < x.places.size(); i++) {
                x.places[i] = pose.skin(x.places[i], x.weights[i], &x.normals[i]);
                low = std::min(low, x.places[i].y);
            }
            x.weights.clear();
        }
        for (Piece& x : out)
            for (Vector& p : x.places)
                p.y -= low;
        return out;
    }

    // From the modelling frame (face to +z) into the figure's own: face to -z, in its size, soles at 0.
    static Vector place(Vector p) { return Vector{-p.x, p.y + Wear::SOLE, -p.z} * SIZE; }
    static Vector turned(Vector n) { return {-n.x, n.y, -n.z}; }

private:
    const Shape& prepare()
    {
        shape.arm_down = ARM;
        wear = new Wear(shape);
        return shape;
    }

    void bones()
    {
        rig.bones.clear();
        rig.numbers.clear();
        auto arm = [&](double along) { return shape.shoulder + Vector{along * cos(ARM), -along * sin(ARM), 0}; };
        rig.add("Hips", "", place({0, .968, -.016}));
        rig.add("Spine", "Hips", place({0, 1.09, -.018}));
        rig.add("Chest", "Spine", place({0, 1.25, -.026}));
        rig.add("Neck", "Chest", place({0, 1.49, -.036}));
        rig.add("Head", "Neck", place({0, shape.eye_y - .092, -.012}));
        for (int side = 0; side < 2; side++) {
            std::string name = side ? "Right" : "Left";
            auto at = [&](Vector p) { return place({side ? -p.x : p.x, p.y, p.z}); };
            rig.add(name + "UpperLeg", "Hips", at(body_rig.leg(body_rig.thigh_y)));
            rig.add(name + "LowerLeg", name + "UpperLeg", at(body_rig.leg(body_rig.knee_y) + Vector{0, 0, .004}));
            rig.add(name + "Foot", name + "LowerLeg", at(body_rig.leg(body_rig.ankle_y)));
            rig.add(name + "UpperArm", "Chest", at(shape.shoulder));
            rig.add(name + "LowerArm", name + "UpperArm", at(arm(shape.elbow_at)));
            rig.add(name + "Hand", name + "LowerArm", at(arm(shape.wrist_at)));
        }
    }

    Weights weights(Vector p) const
    {
        static const std::map<std::string, std::string> NAMES = {{"root", "Hips"}, {"pelvis", "Hips"},
            {"spine_01", "Spine"}, {"spine_02", "Spine"}, {"spine_03", "Chest"}, {"neck_01", "Neck"}, {"Head", "Head"},
            {"clavicle", "Chest"}, {"upperarm", "UpperArm"}, {"lowerarm", "LowerArm"}, {"thigh", "UpperLeg"},
            {"calf", "LowerLeg"}, {"foot", "Foot"}, {"ball", "Foot"}};
        Vector q{std::fabs(p.x), p.y, p.z};
        double arm = p.y > 1.05 || body_rig.to_arm(q).x < .35 ? body_rig.arm_share(q) : 1;
        if (p.y < 1.3 && wear->armless.body(q) < wear->arm(q))
            arm = 0;
        std::map<int, double> sum;
        for (auto& x : body_rig.weights(q, arm)) {
            std::string name = body_rig.bones[x.first].name;
            bool paired = name.size() > 2 && name[name.size() - 2] == '_' && name.back() == 'l';
            if (paired)
                name.resize(name.size() - 2);
            auto known = NAMES.find(name);
            std::string bone = known == NAMES.end() ? "Hand" : known->second;
            if (!paired || name == "clavicle")
                sum[rig.at(bone)] += x.second;
            else { // the legs' middle belongs to both
                double left = bone.find("Leg") != bone.npos ? smooth_step(-.02, .02, p.x) : p.x > 0;
                sum[rig.at("Left" + bone)] += x.second * left;
                sum[rig.at("Right" + bone)] += x.second * (1 - left);
            }
        }
        Weights out;
        for (auto& x : sum)
            if (x.second > .001)
                out.push_back(x);
        std::sort(out.begin(), out.end(), [](auto& a, auto& b) { return a.second > b.second; });
        if (out.size() > 4)
            out.resize(4);
        double all = 0;
        for (auto& x : out)
            all += x.second;
        for (auto& x : out)
            x.second /= all;
        return out;
    }

    std::vector<Part> list() const
    {
        auto part = [&](const char* name, int material, double (Wear::*solid)(Vector) const, double edge, double low,
                        double high, const char* bone = "", Vector color = {-1, 0, 0}) {
            Part x{name, material, [this, solid](Vector p) { return (wear->*solid)(p); }, edge, {-.50, low, -.26},
                {.50, high, .30}, *bone != 0, bone, {}};
            if (color.x >= 0)
                x.paint = [color](Vector) { return color; };
            return x;
        };
        std::vector<Part> parts = {
            part("Hose", 0, &Wear::trousers, .022, .2, 1.1),
            part("Jacke", 0, &Wear::jacket, .026, .7, 1.62),
            part("Weste", 2, &Wear::vest, .026, 1.0, 1.62),
            part("Taschen", 3, &Wear::pouches, .016, .9, 1.55),
            part("Stiefel", 5, &Wear::boots, .017, -.06, .32, "", {.085, .080, .075}),
            part("Handschuhe", 1, &Wear::fists, .011, .62, .98),
            part("Helm", 1, &Wear::helmet, .015, 1.55, 1.92, "Head"),
            part("Helmband", 4, &Wear::helmet_band, .011, 1.65, 1.85, "Head"),
            part("Armbinden", 4, &Wear::armbands, .018, 1.15, 1.45),
            part("Brille", 5, &Wear::goggles, .010, 1.62, 1.78, "Head", {.055, .060, .070}),
            part("Riemen", 5, &Wear::straps, .010, 1.50, 1.80, "Head", {.07, .07, .065}),
            part("Schal", 1, &Wear::scarf, .015, 1.33, 1.59),
        };
        Part head{"Kopf", 5, [this](Vector p) { return shape.skin(p); }, .0085, {-.13, 1.47, -.16}, {.13, 1.90, .16},
            false, "", {}};
        head.solid = [this](Vector p) { return soft_max(shape.skin(p), 1.485 - p.y, .004); };
        head.paint = [this](Vector p) { return shape.paint(p); };
        parts.push_back(head);
        return parts;
    }

    Piece make(const std::vector<Part>& parts, size_t number) const
    {
        const Part& part = parts[number];
        Field f = part.solid;
        Mesh m = nets(f, part.low, part.high, part.edge < .012 ? .0030 : .0042);
        Field L = [&](Vector p) { // the face keeps its features
            Vector h = shape.in_head(p);
            return part.name == "Kopf" && h.z > .03
                ? lerp(.0042, part.edge, smooth_step(.05, .09, length(h - Vector{0, -.045, .08})))
                : part.edge;
        };
        auto pin = [](uint32_t, Vector p) { return p; };
        for (int i = 0; i < 7; i++)
            m.round(f, L, pin);
        // What lies inside other solids is never seen.
        std::vector<char> hidden(m.places.size());
        for (size_t i = 0; i < hidden.size(); i++)
            for (size_t other = 0; other < parts.size() && !hidden[i]; other++) {
                Vector p = m.places[i];
                const Part& o = parts[other];
                if (other != number && p.y > o.low.y && p.y < o.high.y)
                    hidden[i] = o.solid(p) < -.006;
            }
        Piece out;
        out.material = part.material;
        std::vector<int> id(m.places.size(), -1);
        for (auto& t : m.triangles) {
            if (t[0] < 0 || (hidden[t[0]] && hidden[t[1]] && hidden[t[2]]))
                continue;
            std::array<int, 3> q;
            for (int k = 0; k < 3; k++) {
                int v = t[k];
                if (id[v] < 0) {
                    id[v] = out.places.size();
                    Vector p = m.places[v], g = normalized(gradient(f, p, part.edge * .25));
                    double shade = 1, w = 1; // hollows between this and all other parts
                    for (int i = 1; i <= 4; i++) {
                        double reach = .006 * i * i, free = reach;
                        Vector at = p + g * reach;
                        for (auto& o : parts)
                            if (at.y > o.low.y && at.y < o.high.y)
                                free = std::min(free, o.solid(at));
                        shade -= .24 * w * clamp((reach - free) / reach, 0, 1);
                        w *= .62;
                    }
                    shade = clamp(shade, .35, 1);
                    out.places.push_back(place(p));
                    out.normals.push_back(turned(g));
                    out.colors.push_back(part.paint ? part.paint(p) * lerp(shade, 1, .4) : Vector{shade, shade, shade});
                    out.weights.push_back(part.is_rigid ? Weights{{rig.at(part.bone), 1}} : weights(p));
                }
                q[k] = id[v];
            }
            out.triangles.push_back(q);
        }
        return out;
    }
};
