"""Styles and roofs exactly as the game will make them, so that pictures and game agree. Its walls: colours.py."""
import math
from geo import min_rect
import plan
from fixed import STYLE_ZONES

STYLES = {  # wall colours, roof colours, roof kind
    "grau": ([(0.55, 0.57, 0.6)], [(0.36, 0.22, 0.17)], 1),
    "weiss": ([(0.9, 0.91, 0.92)], [(0.7, 0.36, 0.24)], 1),
    "putz": (
        [(0.95, 0.94, 0.9), (0.96, 0.9, 0.76), (0.93, 0.9, 0.84), (0.9, 0.88, 0.86)],
        [(0.38, 0.24, 0.18), (0.62, 0.3, 0.22), (0.27, 0.27, 0.29)],
        1,
    ),
    "rosa": (
        [(0.93, 0.76, 0.7), (0.95, 0.9, 0.78), (0.9, 0.9, 0.88), (0.86, 0.88, 0.8)],
        [(0.6, 0.32, 0.25), (0.45, 0.26, 0.2)],
        1,
    ),
    "reihe": ([(0.55, 0.57, 0.6), (0.9, 0.91, 0.92), (0.62, 0.6, 0.56)], [(0.36, 0.22, 0.17), (0.7, 0.36, 0.24)], 1),
    "hochhaus": ([(0.9, 0.89, 0.85), (0.94, 0.9, 0.8), (0.88, 0.82, 0.8)], [(0.45, 0.45, 0.45)], 0),
    "gewerbe": ([(0.78, 0.79, 0.8)], [(0.5, 0.5, 0.5)], 0),
    "garage": ([(0.82, 0.81, 0.78)], [(0.4, 0.4, 0.4)], 0),
}


def style(b):
    x0, z0, x1, z1 = b["poly"].bounds
    x, z = (x0 + x1) / 2, (z0 + z1) / 2
    c, ax, hl, hw = min_rect(b["poly"])
    l, w, h = 2 * hl, 2 * hw, b["h"]
    s = next((s for (a, e, f, g), s in STYLE_ZONES if a <= x < f and e <= z < g), None)
    if s is None:
        s = (
            "hochhaus"
            if h >= 14
            else "garage"
            if h <= 4 or l * w < 40
            else "gewerbe"
            if l * w > 1500
            else "reihe"
            if l >= 18 and l / max(w, 0.1) >= 2.2
            else "rosa"
            if l * w >= 300
            else "putz"
        )
    seed = abs((math.trunc(x * 73) * 19349663) ^ (math.trunc(z * 91) * 83492791))
    walls, roofs, gable = STYLES[s]
    return s, walls[seed % len(walls)], roofs[seed // 7 % len(roofs)], gable


def look(poly, h):
    """What a building alone would look like."""
    return style(dict(poly=poly, h=h))[:3]


def build(T):
    """Sets style, wall and colour on every building; returns gable roofs (centre, ridge axis, half ridge, half span, base, height, colour)."""
    over = {mesh: r["shape"] for mesh, r in plan.ROOFS.items() if "shape" in r}
    cand = []
    for b in T.buildings:
        b["style"], b["wall"], b["roof"], g = style(b)
        b["gable"] = bool(g) and over.get(b["id"], "gable") in ("gable", "hip")
        if b["gable"]:
            b["rect"] = min_rect(b["poly"])
            cand.append(b)
    up = list(range(len(cand)))

    def find(i):
        while up[i] != i:
            up[i] = up[up[i]]
            i = up[i]
        return i

    cells = {}
    for i, b in enumerate(cand):
        x0, z0, x1, z1 = b["poly"].bounds
        for u in range(math.floor(x0 / 40), math.floor(x1 / 40) + 1):
            for v in range(math.floor(z0 / 40), math.floor(z1 / 40) + 1):
                cells.setdefault((u, v), []).append(i)

    def neighbours(a, b):
        (p, ax, al, aw), (q, bx, bl, bw) = a["rect"], b["rect"]
        t = math.degrees(math.atan2(bx[1], bx[0]) - math.atan2(ax[1], ax[0])) % 90
        if min(t, 90 - t) > 8:
            return False
        if abs(ax[0] * bx[0] + ax[1] * bx[1]) < 0.7:
            bl, bw = bw, bl
        o = (q[0] - p[0], q[1] - p[1])
        al_, ac = o[0] * ax[0] + o[1] * ax[1], o[0] * ax[1] - o[1] * ax[0]
        wa, da, wb, db, sh = (al, aw, bl, bw, ac) if abs(al_) >= abs(ac) else (aw, al, bw, bl, al_)
        if wa > 1.05 * da or wb > 1.05 * db:
            return False
        return abs(da - db) * 2 <= 0.15 * max(da, db) * 2 and abs(sh) <= 1.0

    for c in cells.values():
        for n, i in enumerate(c):
            for j in c[n + 1 :]:
                a, b = cand[i], cand[j]
                A, B = a["poly"].bounds, b["poly"].bounds
                if (
                    a["style"] == b["style"]
                    and abs(a["h"] - b["h"]) <= 0.3
                    and A[0] - 0.3 < B[2] + 0.3
                    and B[0] - 0.3 < A[2] + 0.3
                    and A[1] - 0.3 < B[3] + 0.3
                    and B[1] - 0.3 < A[3] + 0.3
                    and neighbours(a, b)
                ):
                    up[max(find(i), find(j))] = min(find(i), find(j))
    rows = {}
    for i in range(len(cand)):
        rows.setdefault(find(i), []).append(cand[i])
    from shapely.geometry import MultiPoint

    out = []

    def roof(rect, top, col, members):
        c, ax, hl, hw = rect
        for b in members:
            b["under"] = c
        out.append((c, ax, hl + 0.4, hw + 0.4, top, min(max((2 * hw + 0.8) * 0.42, 1.5), 4.5), col))

    for r in rows.values():
        rect = min_rect(MultiPoint([p for b in r for p in b["poly"].exterior.coords]).convex_hull)
        area = sum(4 * b["rect"][2] * b["rect"][3] for b in r)
        if len(r) == 1 or abs(4 * rect[2] * rect[3] / area - 1) <= 0.15:
            roof(rect, max(b["h"] for b in r), r[0]["roof"], r)
        else:
            for b in r:
                roof(b["rect"], b["h"], b["roof"], [b])
    return out + [l[1:] for l in T.landmarks]
