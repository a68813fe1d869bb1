#!/usr/bin/python3
"""Puts the shop's rifle into the soldier's right hand: rifle.py SOLDIER.glb RIFLE.glb

Its rear sight and fore grip lie where the soldier's animation counts on them.
"""
import json
import struct
import sys

import numpy as np

SIZE = 1.08
SIGHT = np.array([-.067, .095, 0]) * SIZE  # the rear sight in the rifle's own frame: muzzle at +x
PLACE = np.array([.355, .972, -.035])      # and in the soldier's hand: muzzle at -z

STOCK = .04, .335, .165                    # begins there, ends there, and should end there


def pull_in_stock(places):
    """As the sight stands before the eye, a whole stock would go through the neck. It drops to the shoulder instead."""
    begin, end, wanted = STOCK
    share = np.clip((places[:, 2] - begin) / (end - begin), 0, 1)
    behind = places[:, 2] > begin
    places[behind, 2] = begin + share[behind] * (wanted - begin)
    places[:, 0] += .02 * share
    places[:, 1] -= .015 * share
    return places


def read(path):
    data = open(path, "rb").read()
    length = struct.unpack("<I", data[12:16])[0]
    return json.loads(data[20:20 + length]), bytearray(data[28 + length:])


def write(path, file, data):
    file["buffers"] = [dict(byteLength=len(data))]
    text = json.dumps(file, separators=(",", ":")).encode()
    text += b" " * (-len(text) % 4)
    data += b"\0" * (-len(data) % 4)
    head = struct.pack("<5I", 0x46546C67, 2, 28 + len(text) + len(data), len(text), 0x4E4F534A)
    open(path, "wb").write(head + text + struct.pack("<2I", len(data), 0x004E4942) + data)


def array(file, data, number):
    accessor = file["accessors"][number]
    view = file["bufferViews"][accessor["bufferView"]]
    wide = dict(SCALAR=1, VEC2=2, VEC3=3, VEC4=4)[accessor["type"]]
    kind = {5121: "u1", 5123: "<u2", 5125: "<u4", 5126: "<f4"}[accessor["componentType"]]
    start = view.get("byteOffset", 0) + accessor.get("byteOffset", 0)
    return np.frombuffer(data, kind, accessor["count"] * wide, start).reshape(-1, wide), accessor


def main(soldier_path, rifle_path):
    soldier, data = read(soldier_path)
    rifle, rifle_data = read(rifle_path)
    hand = [node["name"] for node in soldier["nodes"]].index("RightHand")
    joint = soldier["skins"][0]["joints"].index(hand)

    def put(values, like, **more):
        data.extend(b"\0" * (-len(data) % 4))
        soldier["bufferViews"].append(dict(buffer=0, byteOffset=len(data), byteLength=values.nbytes))
        data.extend(values.tobytes())
        kept = {key: like[key] for key in ("componentType", "type", "normalized") if key in like}
        soldier["accessors"].append(kept | dict(bufferView=len(soldier["bufferViews"]) - 1, count=len(values)) | more)
        return len(soldier["accessors"]) - 1

    first = {kind: len(soldier.get(kind, [])) for kind in ("materials", "textures", "images", "samplers")}
    for kind in first:
        soldier.setdefault(kind, []).extend(rifle.get(kind, []))
    for texture in soldier["textures"][first["textures"]:]:
        texture["source"] += first["images"]
        texture["sampler"] += first["samplers"]
    for material in soldier["materials"][first["materials"]:]:
        for owner in (material, material["pbrMetallicRoughness"]):
            for key, value in owner.items():
                if key.endswith("Texture"):
                    value["index"] += first["textures"]

    turn = np.array([[0, 0, 1], [0, 1, 0], [-1, 0, 0]])  # muzzle from +x to -z
    moved = {node["mesh"]: np.array(node.get("translation", [0, 0, 0])) for node in rifle["nodes"] if "mesh" in node}
    for name, step in (("Gewehr", ""), ("Gewehr_LOD1", "_LOD1")):
        surfaces = []
        for number, mesh in enumerate(rifle["meshes"]):
            if mesh["name"].endswith("_LOD1") != bool(step):
                continue
            shown = [m["name"] for m in rifle["meshes"]].index(mesh["name"].removesuffix("_LOD1"))
            for source in mesh["primitives"]:
                attributes = {}
                for key, index in source["attributes"].items():
                    values, like = array(rifle, rifle_data, index)
                    more = {}
                    if key == "POSITION":
                        values = pull_in_stock(((values + moved[shown]) * SIZE - SIGHT) @ turn.T + PLACE).astype("<f4")
                        more = dict(min=values.min(0).tolist(), max=values.max(0).tolist())
                    elif key == "NORMAL":
                        values = (values.astype("f8") @ turn.T).astype("<f4")
                        like = dict(componentType=5126, type="VEC3")
                    attributes[key] = put(values, like, **more)
                count = len(values)
                joints = np.zeros((count, 4), "u1")
                weights = np.zeros((count, 4), "u1")
                joints[:, 0], weights[:, 0] = joint, 255
                attributes["JOINTS_0"] = put(joints, dict(componentType=5121, type="VEC4"))
                attributes["WEIGHTS_0"] = put(weights, dict(componentType=5121, type="VEC4", normalized=True))
                indices, like = array(rifle, rifle_data, source["indices"])
                surfaces.append(dict(attributes=attributes, indices=put(indices, like),
                                     material=source["material"] + first["materials"]))
        soldier["meshes"].append(dict(name=name, primitives=surfaces))
        if not step:
            soldier["nodes"].append(dict(name=name, mesh=len(soldier["meshes"]) - 1, skin=0))
            soldier["scenes"][0]["nodes"].append(len(soldier["nodes"]) - 1)
    write(soldier_path, soldier, data)


main(*sys.argv[1:])
