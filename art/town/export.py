"""Town -> files of the packaged content."""
import json
import os
import struct
import networkx as nx
from shapely.geometry.polygon import orient
import records
from veg import *
from net import graph, along
from fixed import *


def prism(poly, h, y=0.03):
    """Closed walls and a flat top; one surface; counter-clockwise from outside, as glTF wants it. y up, z south."""
    q = list(orient(poly, 1.0).exterior.coords)[:-1]  # shoelace > 0 in (x, z): clockwise seen from above
    P, N, U, I = [], [], [], []
    s = 0
    for a, b in zip(q, q[1:] + q[:1]):
        t = unit((b[0] - a[0], b[1] - a[1]))
        l = math.dist(a, b)
        k = len(P)
        P += [(a[0], y, a[1]), (b[0], y, b[1]), (b[0], y + h, b[1]), (a[0], y + h, a[1])]
        N += [(t[1], 0, -t[0])] * 4
        U += [(s, 0), (s + l, 0), (s + l, -h), (s, -h)]
        I += [k, k + 2, k + 1, k, k + 3, k + 2]
        s += l
    k = len(P)
    P += [(a[0], y + h, a[1]) for a in q]
    N += [(0, 1, 0)] * len(q)
    U += [tuple(a) for a in q]
    for a, b, c in ears(q):
        I += [k + a, k + c, k + b]
    return P, N, U, I


def sheet(xs, zs, uv, y=0.03, skip=None):
    """Flat grid over the lines xs, zs."""
    P, N, U, I = [], [], [], []
    num = {}

    def v(x, z):
        if (x, z) not in num:
            num[x, z] = len(P)
            P.append((x, y, z))
            N.append((0, 1, 0))
            U.append(((x - uv[0]) / (uv[2] - uv[0]), (z - uv[1]) / (uv[3] - uv[1])))
        return num[x, z]

    for a, b in zip(xs, xs[1:]):
        for c, d in zip(zs, zs[1:]):
            if skip and skip[0] - 1e-6 <= a and b <= skip[2] + 1e-6 and skip[1] - 1e-6 <= c and d <= skip[3] + 1e-6:
                continue
            i, j, k, l = v(a, c), v(b, c), v(b, d), v(a, d)
            I += [i, l, k, i, k, j]
    return P, N, U, I


def glb(path, meshes, root):
    buf, views, acc, ms, nodes = bytearray(), [], [], [], [{"name": root, "children": list(range(1, len(meshes) + 1))}]
    # one view per attribute kind: the file stays small although every building is a mesh of its own
    cols = [[], [], [], []]
    off = [0, 0, 0, 0]
    for name, (P, N, U, I) in meshes:
        idx = np.array(I, np.uint16 if len(P) < 65536 else np.uint32)
        arr = [np.array(P, np.float32), np.array(N, np.float32), np.array(U, np.float32), idx]
        a = []
        for k, v in enumerate(arr):
            b = v.tobytes()
            b += b"\0" * (-len(b) % 4)
            d = {
                "bufferView": k,
                "byteOffset": off[k],
                "componentType": 5126 if k < 3 else (5123 if idx.dtype == np.uint16 else 5125),
                "count": len(v) if k < 3 else len(idx),
                "type": ("VEC3", "VEC3", "VEC2", "SCALAR")[k],
            }
            if k == 0:
                d["min"], d["max"] = [float(x) for x in v.min(0)], [float(x) for x in v.max(0)]
            a.append(len(acc))
            acc.append(d)
            cols[k].append(b)
            off[k] += len(b)
        ms.append(
            {
                "name": name,
                "primitives": [{"attributes": {"POSITION": a[0], "NORMAL": a[1], "TEXCOORD_0": a[2]}, "indices": a[3]}],
            }
        )
        nodes.append({"name": name, "mesh": len(ms) - 1})
    for k in range(4):
        b = b"".join(cols[k])
        views.append(
            {
                "buffer": 0,
                "byteOffset": len(buf),
                "byteLength": len(b),
                **({"byteStride": (12, 12, 8)[k], "target": 34962} if k < 3 else {"target": 34963}),
            }
        )
        buf += b
    j = json.dumps(
        {
            "asset": {"version": "2.0", "generator": "town"},
            "scene": 0,
            "scenes": [{"nodes": [0]}],
            "nodes": nodes,
            "meshes": ms,
            "accessors": acc,
            "bufferViews": views,
            "buffers": [{"byteLength": len(buf)}],
        },
        separators=(",", ":"),
    ).encode()
    j += b" " * (-len(j) % 4)
    with open(path, "wb") as f:
        f.write(
            struct.pack("<4sII", b"glTF", 2, 12 + 8 + len(j) + 8 + len(buf))
            + struct.pack("<I4s", len(j), b"JSON")
            + j
            + struct.pack("<I4s", len(buf), b"BIN\0")
            + buf
        )


def model(T):
    m = [(b["id"], prism(b["poly"], b["h"])) for b in T.buildings]
    for i in (0, 1):  # entrance buildings: the game hides them when it builds the garage
        m.append(("TG_Zufahrt_%d" % (i + 1), prism(ramp_open(i).buffer(-0.02), 3.0)))
    w, p = plan.WORLD, PLAYFIELD
    xs = sorted(
        set(np.linspace(w[0], w[2], 25).tolist())
        - {x for x in np.linspace(w[0], w[2], 25) if min(abs(x - p[0]), abs(x - p[2])) < 20}
        | {p[0], p[2]}
    )
    zs = sorted(
        set(np.linspace(w[1], w[3], 25).tolist())
        - {z for z in np.linspace(w[1], w[3], 25) if min(abs(z - p[1]), abs(z - p[3])) < 20}
        | {p[1], p[3]}
    )
    m.append(("EXPORT_GOOGLE_SAT_WM", sheet(xs, zs, w, skip=p)))
    m.append(
        (
            "EXPORT_GOOGLE_SAT_WM_002",
            sheet([x for x in xs if p[0] <= x <= p[2]], [z for z in zs if p[1] <= z <= p[3]], p),
        )
    )
    far = [w[0] - 3000, *xs, w[2] + 3000], [w[1] - 3000, *zs, w[3] + 3000]
    m.append(("Umland", sheet(*far, (0, 0, 100, 100), skip=w)))
    return m


def grass(T):
    """Where grass grows: one metre cells; four by four samples decide whether a cell is wholly grass."""
    x0, z0, x1, z1 = -239, -129, 239, 130
    w, h, s = x1 - x0, z1 - z0, 4
    im = cairo.ImageSurface(cairo.FORMAT_A8, w * s, h * s)
    c = cairo.Context(im)
    c.set_antialias(cairo.ANTIALIAS_NONE)
    c.set_operator(cairo.OPERATOR_SOURCE)
    c.set_fill_rule(cairo.FILL_RULE_EVEN_ODD)
    c.scale(s, s)
    c.translate(-x0, -z0)

    def fill(g, code):
        c.set_source_rgba(0, 0, 0, code / 255)
        for p in polys(g):
            for r in [p.exterior] + list(p.interiors):
                c.move_to(*r.coords[0])
                for q in r.coords[1:]:
                    c.line_to(*q)
                c.close_path()
            c.fill()

    fill(box(x0, z0, x1, z1), 2)
    code = {"garten": 2, "innen": 1, "rasen": 2, "wiese": 1, "sport": 3, "klein": 2, "trampolin": 2}
    for k, p in T.ground:
        fill(p, code.get(k, 0))
    for g in (
        [T.row]
        + [b["poly"].buffer(0.15) for b in T.buildings]
        + [ramp_open(i) for i in range(3)]
        + [stair_box(i) for i in range(4)]
    ):
        fill(g, 0)
    im.flush()
    a = (
        np.ndarray((h * s, im.get_stride()), np.uint8, im.get_data())[:, : w * s]
        .reshape(h, s, w, s)
        .transpose(0, 2, 1, 3)
        .reshape(h, w, s * s)
    )
    n = (a > 0).sum(2)
    m = np.where(n >= 9, np.median(a, axis=2), 0).astype(int)
    full = ((n == s * s) & (a.min(2) == a.max(2))).astype(int)

    def rle(v):
        v = v.ravel()
        e = np.flatnonzero(np.diff(v)) + 1
        st = np.concatenate([[0], e])
        ln = np.diff(np.concatenate([st, [v.size]]))
        return [int(q) for p in zip(v[st], ln) for q in p]

    return {"x0": x0, "z0": z0, "w": w, "h": h, "rle": rle(m), "rle_ground": rle(m), "rle_full": rle(full)}


def chains(T):
    by = {}
    for x, z, h, name, i, side, cls in T.lamps:
        by.setdefault((name, i), {})[side] = (x, z, cls)
    out = []
    for n, ((name, i), d) in enumerate(sorted(by.items())):
        if len(d) == 2 and 8 <= math.dist(d[1][:2], d[-1][:2]) <= 25:
            out.append(
                [*d[1][:2], *d[-1][:2], i % 4, 0 if d[1][2] == "haupt" or name in ("Torfstraße", "Lindenallee") else 1]
            )
    return {"chains": out}


def route(T):
    """Closed loop on the carriageway; equal chords, then scaled so that each is exactly a metre."""
    g = graph(T.streets)
    near = lambda p: min(g, key=lambda n: math.dist(n, p))
    pts = []
    for a, b in zip(plan.ROUTE, plan.ROUTE[1:] + plan.ROUTE[:1]):
        p = nx.shortest_path(g, near(a), near(b), "length")
        for u, v in zip(p, p[1:]):
            l = list(g[u][v]["line"].coords)
            if math.dist(l[0], u) > math.dist(l[-1], u):
                l = l[::-1]
            pts += l[:-1]
    ring = Polygon(pts).buffer(0)
    ring = polys(ring.buffer(-6).buffer(12).buffer(-6))[0].exterior  # corners driven as a sleigh would
    n = round(ring.length)
    s = np.linspace(0, ring.length, n, endpoint=False)
    for _ in range(60):
        p = np.array([ring.interpolate(v).coords[0] for v in s])
        d = np.hypot(*(np.roll(p, -1, 0) - p).T)
        s = np.interp(
            np.arange(n) * d.sum() / n, np.concatenate([[0], np.cumsum(d)]), np.concatenate([s, [ring.length]])
        )
    c = p.mean(0)
    p = c + (p - c) / (d.sum() / n)
    return {"punkte": [round(float(v), 3) for q in p for v in q]}


def places(T):
    r = rng("silvester")
    body = Index([b["poly"] for b in T.buildings])
    out = []
    for l, k in T.lots:
        if r.random() < 0.28 and l["poly"].area > 90:
            q = l["mid"] + l["n"] * (l["dep"] * r.uniform(0.72, 0.9))
            p = Point(q)
            if l["poly"].buffer(-1.5).contains(p) and not any(b.distance(p) < 3 for b in body.near(p.buffer(3))):
                out.append([round(float(q[0]), 1), round(float(q[1]), 1)])
    return {"orte": out}


def write(T, out):
    """Everything but the pictures."""
    for d in ("data", "models", "textures"):
        os.makedirs(os.path.join(out, d), exist_ok=True)
    glb(os.path.join(out, "models/wendelmoor.glb"), model(T), "Wendelmoor Mesh V1")
    for name, v in (
        ("map_objects", {"objects": records.build(T)}),
        ("house_doors", T.doors),
        ("grass_mask", grass(T)),
        ("osm_vegetation", T.zones),
        ("light_chains", chains(T)),
        ("schlitten_route", route(T)),
        ("silvester_orte", places(T)),
        ("xmas_trees", {"trees": [list(x) for x in plan.XMAS]}),
    ):
        with open(os.path.join(out, "data", name + ".json"), "w", encoding="utf-8") as f:
            json.dump(v, f, separators=(",", ":"), ensure_ascii=False)
