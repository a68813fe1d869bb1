"""Writes and reads the models. Pictures stay outside the files and are shared by all."""
import base64
import json
import os
import struct

import numpy as np

from stuff import CONTENT, TILING
from surface import linear

# tex, nor: pictures; color: sRGB and opacity; rough; the rest goes into the glTF material as it stands
MATERIALS = {
    "Dinge": dict(tex="dinge.jpg", nor="dinge_n.jpg", rough=0.75),
    "Katzenauge": dict(color=(0.55, 0.85, 0.2), rough=0.15, emissiveFactor=[0.20, 0.72, 0.012]),
    "Rückstrahler": dict(rough=0.2, emissiveFactor=[0.10, 0.004, 0.002]),
    "Scheinwerfer": dict(rough=0.1, emissiveFactor=[0.16, 0.16, 0.14]),
    "Flugfeuer": dict(color=(0.5, 0.04, 0.03), rough=0.5, emissiveFactor=[1, 0.05, 0.03]),
    # Enemies are seen by night.
    "Pfifferling": dict(tex="dinge.jpg", nor="dinge_n.jpg", rough=0.7, emissiveFactor=[0.20, 0.12, 0.015]),
    "Klingelmann": dict(tex="dinge.jpg", nor="dinge_n.jpg", rough=0.4, emissiveFactor=[0.14, 0.09, 0.02]),
    "Fahrgast": dict(tex="dinge.jpg", nor="dinge_n.jpg", rough=0.8, emissiveFactor=[0.05, 0.06, 0.10]),
    "Fussball": dict(tex="dinge.jpg", nor="dinge_n.jpg", rough=0.5, emissiveFactor=[0.08, 0.08, 0.09]),
    "Tuete": dict(tex="dinge.jpg", nor="dinge_n.jpg", rough=0.8, emissiveFactor=[0.10, 0.07, 0.03]),
    "Laub": dict(tex="laub.png", rough=0.9, alphaMode="MASK", doubleSided=True),
    "Beet": dict(tex="feld.png", rough=0.9, alphaMode="MASK", doubleSided=True),
    "Rinde": dict(tex="rinde.jpg", nor="rinde_n.jpg", rough=0.95),
} | {name: dict(tex=file + ".jpg", nor=file + "_n.jpg", rough=0.85) for name, (file, _) in TILING.items()}


def quaternion(m):
    """x, y, z, w of a rotation matrix."""
    k = np.array(
        [
            [m[0, 0] - m[1, 1] - m[2, 2], 0, 0, 0],
            [m[0, 1] + m[1, 0], m[1, 1] - m[0, 0] - m[2, 2], 0, 0],
            [m[0, 2] + m[2, 0], m[1, 2] + m[2, 1], m[2, 2] - m[0, 0] - m[1, 1], 0],
            [m[2, 1] - m[1, 2], m[0, 2] - m[2, 0], m[1, 0] - m[0, 1], np.trace(m)],
        ]
    )
    q = np.linalg.eigh(k)[1][:, -1]
    return [round(float(x), 6) for x in (q if q[3] >= 0 else -q)]


class Writer:
    def __init__(self, path):
        self.full = os.path.join(CONTENT, path)
        self.pictures = os.path.relpath(os.path.join(CONTENT, "textures"), os.path.dirname(self.full))
        self.data, self.names, self.files = bytearray(), {}, {}
        self.g = dict(
            asset=dict(version="2.0"),
            scene=0,
            scenes=[dict(nodes=[0])],
            nodes=[],
            meshes=[],
            materials=[],
            textures=[],
            images=[],
            samplers=[dict(wrapS=10497, wrapT=10497)],
            accessors=[],
            bufferViews=[],
        )

    def accessor(self, a, kind, code, target, **more):
        self.data.extend(b"\0" * (-len(self.data) % 4))
        self.g["bufferViews"].append(dict(buffer=0, byteOffset=len(self.data), byteLength=a.nbytes, target=target))
        self.g["accessors"].append(
            dict(bufferView=len(self.g["bufferViews"]) - 1, componentType=code, count=len(a), type=kind, **more)
        )
        self.data.extend(a.tobytes())
        return len(self.g["accessors"]) - 1

    def picture(self, name):
        if name not in self.files:
            self.files[name] = len(self.files)
            self.g["images"].append(dict(uri=os.path.join(self.pictures, name)))
            self.g["textures"].append(dict(source=self.files[name], sampler=0))
        return dict(index=self.files[name])

    def material(self, name):
        if name not in self.names:
            spec = dict(MATERIALS.get(name, MATERIALS["Dinge"]))
            base = dict(metallicFactor=0.0, roughnessFactor=spec.pop("rough"))
            m = dict(name=name, pbrMetallicRoughness=base)
            if "tex" in spec:
                base["baseColorTexture"] = self.picture(spec.pop("tex"))
            if "nor" in spec:
                m["normalTexture"] = self.picture(spec.pop("nor"))
            if "color" in spec:
                c = spec.pop("color")
                base["baseColorFactor"] = [round(float(x), 5) for x in linear(c[:3])] + [*c[3:], 1.0][:1]
            self.names[name] = len(self.names)
            self.g["materials"].append(m | spec)
        return self.names[name]

    def mesh(self, name, arrays, pulls=None):
        """arrays: material -> (rows of place 3, normal 3, uv 2, linear colour 3, roughness 1; triangle indices).
        pulls: tells of places which bones move them, and how much."""
        prims = []
        for material, (rows, index) in arrays.items():
            part = lambda a, b: np.ascontiguousarray(rows[:, a:b], np.float32)
            p, wide = part(0, 3), len(rows) > 65535
            prims.append(
                dict(
                    material=self.material(material),
                    attributes=dict(
                        POSITION=self.accessor(p, "VEC3", 5126, 34962, min=p.min(0).tolist(), max=p.max(0).tolist()),
                        NORMAL=self.accessor(part(3, 6), "VEC3", 5126, 34962),
                        TEXCOORD_0=self.accessor(part(6, 8), "VEC2", 5126, 34962),
                        # 16 bits: in linear light eight are too coarse for dark colours
                        COLOR_0=self.accessor(
                            np.round(np.clip(rows[:, 8:12], 0, 1) * 65535).astype(np.uint16),
                            "VEC4",
                            5123,
                            34962,
                            normalized=True,
                        ),
                    ),
                    indices=self.accessor(
                        index.astype(np.uint32 if wide else np.uint16), "SCALAR", 5125 if wide else 5123, 34963
                    ),
                )
            )
            if pulls:
                joints, weights = pulls(p)
                prims[-1]["attributes"] |= dict(
                    JOINTS_0=self.accessor(joints.astype(np.uint8), "VEC4", 5121, 34962),
                    WEIGHTS_0=self.accessor(weights.astype(np.float32), "VEC4", 5126, 34962),
                )
        self.g["meshes"].append(dict(name=name, primitives=prims))
        return len(self.g["meshes"]) - 1

    def skin(self, bones):
        """Bones beside the first node, whose mesh they move. They aren't turned at rest."""
        first, at = len(self.g["nodes"]), {bone.name: bone.at for bone in bones}
        number = {bone.name: first + i for i, bone in enumerate(bones)}
        for bone in bones:
            place = bone.at - at.get(bone.parent, np.zeros(3))
            self.g["nodes"].append(dict(name=bone.name, translation=[round(float(x), 6) for x in place]))
            above = (
                self.g["nodes"][number[bone.parent]].setdefault("children", [])
                if bone.parent
                else self.g["scenes"][0]["nodes"]
            )
            above.append(number[bone.name])
        back = np.tile(np.eye(4, dtype=np.float32), (len(bones), 1, 1))
        back[:, 3, :3] = [-bone.at for bone in bones]  # column by column
        matrices = self.accessor(back.reshape(-1, 16), "MAT4", 5126, 34962)
        del self.g["bufferViews"][-1]["target"]  # only corners and triangles have one
        self.g["nodes"][0]["skin"] = 0
        self.g["skins"] = [dict(joints=list(number.values()), inverseBindMatrices=matrices)]

    def save(self):
        os.makedirs(os.path.dirname(self.full), exist_ok=True)
        g = {k: v for k, v in self.g.items() if v and (k != "samplers" or self.files)}
        if self.full.endswith(".gltf"):
            g["buffers"] = [
                dict(
                    byteLength=len(self.data),
                    uri="data:application/octet-stream;base64," + base64.b64encode(self.data).decode(),
                )
            ]
            with open(self.full, "w") as f:
                json.dump(g, f, separators=(",", ":"))
            return
        g["buffers"] = [dict(byteLength=len(self.data))]
        text = json.dumps(g, separators=(",", ":")).encode()
        text += b" " * (-len(text) % 4)
        self.data.extend(b"\0" * (-len(self.data) % 4))
        with open(self.full, "wb") as f:
            f.write(struct.pack("<4sIIII", b"glTF", 2, 28 + len(text) + len(self.data), len(text), 0x4E4F534A) + text)
            f.write(struct.pack("<II", len(self.data), 0x004E4942) + self.data)


def parts(path):
    """Every node of a written model: name, material (or None), corner points of its triangles in the model's frame, its matrix."""
    raw = open(os.path.join(CONTENT, path), "rb").read()
    if raw[:4] == b"glTF":
        n = struct.unpack("<I", raw[12:16])[0]
        g, data = json.loads(raw[20 : 20 + n]), raw[28 + n :]
    else:
        g = json.loads(raw)
        data = base64.b64decode(g["buffers"][0]["uri"].split(",", 1)[1])
    out = []

    def rows(i):
        a = g["accessors"][i]
        wide, kind = {"SCALAR": 1, "VEC3": 3}[a["type"]], {5126: np.float32, 5123: np.uint16, 5125: np.uint32}[
            a["componentType"]
        ]
        return np.frombuffer(data, kind, a["count"] * wide, g["bufferViews"][a["bufferView"]]["byteOffset"]).reshape(
            -1, wide
        )

    def walk(i, m):
        n = g["nodes"][i]
        x, y, z, w = n.get("rotation", (0, 0, 0, 1))
        own = np.eye(4)
        own[:3, :3] = [
            [1 - 2 * (y * y + z * z), 2 * (x * y - z * w), 2 * (x * z + y * w)],
            [2 * (x * y + z * w), 1 - 2 * (x * x + z * z), 2 * (y * z - x * w)],
            [2 * (x * z - y * w), 2 * (y * z + x * w), 1 - 2 * (x * x + y * y)],
        ]
        own[:3, 3] = n.get("translation", (0, 0, 0))
        m = m @ own
        for p in g["meshes"][n["mesh"]]["primitives"] if "mesh" in n else [None]:
            v = np.zeros((0, 3)) if p is None else rows(p["attributes"]["POSITION"])[rows(p["indices"])[:, 0]]
            out.append((n["name"], g["materials"][p["material"]] if p else None, v @ m[:3, :3].T + m[:3, 3], m))
        for c in n.get("children", ()):
            walk(c, m)

    walk(0, np.eye(4))
    return out


def box(path):
    v = np.concatenate([p[2] for p in parts(path) if not p[1] or p[1]["name"] not in ("Lichtschein", "Schneeschein")])  # nobody runs into light
    low = v.min(0).astype(float)
    if "/Strauch/" in path or "/Blumen/" in path:
        low[1] = max(low[1], 0)  # their foot, though leaves go on below it
    return [*np.round(low, 3), *np.round(v.max(0).astype(float), 3)]
