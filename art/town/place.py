"""Hand-placed things of the plan: houses, rows, parking, garages, areas, tree lines, special sites."""
from lots import *
import plan
from fixed import green_plot


def frame(o):
    """Front normal and tangent (to the right when looking out) of a thing with a bearing or an axis."""
    if o.get("axis"):
        t = np.array(unit(o["axis"]))
        return np.array((t[1], -t[0])), t
    n = np.array(bearing(o["b"]))
    return n, np.array((-n[1], n[0]))


def oriented(x, z, n, t, u0, u1, v0, v1):
    """u along the front, v out of the front (negative: behind)."""
    f = lambda u, v: (x + t[0] * u + n[0] * v, z + t[1] * u + n[1] * v)
    return Polygon([f(u0, v0), f(u1, v0), f(u1, v1), f(u0, v1)])


def hand(T):
    """Builds the hand-made houses; returns what automatic lots must leave alone."""
    plots = []
    for o in plan.HOUSES:
        n, t = frame(o)
        w, d = o["w"] / 2, o["d"] / 2
        p = oriented(o["x"], o["z"], n, t, -w, w, -d, d)
        more = {}
        if "door" in o:  # metres along its front, from the middle; else it is where the next street is
            more["door"] = (
                *(float(v) for v in np.array((o["x"], o["z"])) + t * o["door"] + n * d),
                float(n[0]),
                float(n[1]),
            )
        T.building(p, o["h"], o["use"], o["name"], bearing=o.get("b"), **more)
        pl = o.get("plot")
        if pl == "green":
            g = green_plot()
            plots.append(g)
            T.put("garten", g.difference(T.row))
        elif pl:
            f, b, l, r = pl
            g = oriented(o["x"], o["z"], n, t, -w - l, w + r, -d - b, d + f).difference(T.row)
            plots.append(g)
            T.put("garten", g)
            u = o.get("path", w - 1.8)
            T.put("weg", oriented(o["x"], o["z"], n, t, u - 0.7, u + 0.7, d, d + f).difference(T.row))
        else:
            plots.append(p.buffer(3))
    for o in plan.ROWS:
        n, t = frame(o)
        W = o["n"] * o["w"]
        r = rng("row", o["name"])
        for i in range(o["n"]):
            u = (i - (o["n"] - 1) / 2) * o["w"]
            w, d = o["w"] / 2, o["d"] / 2
            T.building(
                oriented(o["x"], o["z"], n, t, u - w, u + w, -d, d),
                o["h"],
                "reihenhaus" if o["n"] > 2 else "doppelhaus",
                "%s_%d" % (o["name"], i + 1),
            )
            e0, e1 = (0.0 if i else 3.2), (0.0 if i < o["n"] - 1 else 3.2)
            g = oriented(o["x"], o["z"], n, t, u - w - e0, u + w + e1, -d - o["back"], d + o["front"]).difference(T.row)
            g = polys(g)[0]
            plots.append(g)
            T.put("garten", g)
            T.put(
                "weg", oriented(o["x"], o["z"], n, t, u + w - 2.2, u + w - 1.0, d, d + o["front"] + 1).difference(T.row)
            )
            T.put("terrasse", oriented(o["x"], o["z"], n, t, u - w + 0.5, u + w - 0.5, -d - 3.2, -d))
            f = lambda a, v: (o["x"] + t[0] * (u + a) + n[0] * v, o["z"] + t[1] * (u + a) + n[1] * v)
            v = d + o["front"] - 0.45
            if r.random() < 0.8:
                T.lines.append(("hedge", [f(-w + 0.2, v), f(w - 2.4, v)]))
            if i and r.random() < 0.6:
                T.lines.append(("hedge", [f(-w, d + 0.6), f(-w, v)]))
            back = oriented(o["x"], o["z"], n, t, u - w, u + w, -d - o["back"], -d).difference(T.row)
            if i < o["n"] - 1:
                f = lambda v: (o["x"] + t[0] * (u + w) + n[0] * v, o["z"] + t[1] * (u + w) + n[1] * v)
                for l in lines(LineString([f(-d), f(-d - o["back"])]).difference(T.row))[:1]:
                    T.lines.append(("zaun", list(l.coords)))
            for _ in range(int(r.integers(0, 3))):
                q = (
                    o["x"] + t[0] * (u + r.uniform(-1.5, 1.5)) - n[0] * (d + r.uniform(5, o["back"] - 1)),
                    o["z"] + t[1] * u - n[1] * (d + r.uniform(5, o["back"] - 1)),
                )
                if back.buffer(-1.2).contains(Point(q)):
                    T.garden_trees.append(
                        (q[0], q[1], r.uniform(1.1, 2.3), r.choice(["obst", "laub", "nadel", "birke"]))
                    )
    s = plan.SHOP
    p = box(s["x0"], s["z0"], s["x1"], s["z1"])
    T.building(p, s["h"], "laden", s["mesh"])
    plots.append(p.buffer(4).union(box(s["x0"] - 4, s["z1"], s["x1"] + 10, s["z1"] + 26)))
    for x, z, b, m in plan.GARAGES:
        n, t = frame(dict(b=b))
        for i in range(m):
            u = (i - (m - 1) / 2) * 3.0
            p = (x + t[0] * u + n[0] * 3, z + t[1] * u + n[1] * 3)
            T.building(
                oriented(x, z, n, t, u - 1.5, u + 1.5, -3, 3), 2.6, "garage", door=(*map(float, p), *map(float, n))
            )
        plots.append(oriented(x, z, n, t, -m * 1.5, m * 1.5, -3.5, 3.5))
    return unary_union(plots).buffer(0.05)


def track(T, x, z, rot):
    """A 400 m running track with its pitch."""
    a = bearing(90 + rot)
    n = (-a[1], a[0])
    s = LineString([(x - a[0] * 42.2, z - a[1] * 42.2), (x + a[0] * 42.2, z + a[1] * 42.2)])
    inner = s.buffer(36.5, resolution=24)
    T.put("laufbahn", s.buffer(36.5 + 7.4, resolution=24).difference(inner))
    T.put("rasen", inner)
    T.put("sport", rect((x, z), a, 50, 31))
    for i in range(1, 6):
        T.marks.append((0.08, list(s.buffer(36.5 + 1.22 * i, resolution=24).exterior.coords)))
    f = lambda u, v: (x + a[0] * u + n[0] * v, z + a[1] * u + n[1] * v)
    q = lambda u0, u1, v0, v1: [f(u0, v0), f(u1, v0), f(u1, v1), f(u0, v1), f(u0, v0)]
    T.marks += [
        (0.12, q(-48, 48, -29, 29)),
        (0.12, [f(0, -29), f(0, 29)]),
        (0.12, list(Point(f(0, 0)).buffer(9.15).exterior.coords)),
    ]
    for e in (-1, 1):
        T.marks += [(0.12, q(e * 48, e * 31.5, -20.2, 20.2)), (0.12, q(e * 48, e * 42.5, -9.2, 9.2))]
    for k in range(8):
        T.props.append(("mast", *f((k % 4 - 1.5) * 30, (-46 if k < 4 else 46)), 0, {}))


def elements(T):
    for file, x, z, b, w, d, h, rise, colour in plan.LANDMARKS:
        p = rect((x, z), bearing(b), w / 2, d / 2)
        T.landmarks.append((p, (x, z), bearing(b), w / 2, d / 2, h, rise, colour))
        T.props.append(("model", x, z, b - 90, dict(model=file, kollision="box")))
    for kind, pts, curve, buf in plan.AREAS:
        if kind == "bahn400":
            track(T, *pts[0], curve)
            continue
        if buf:
            g = LineString(smooth(pts, 2) if curve else pts).buffer(buf, cap_style=2)
        else:
            g = Polygon(pts).buffer(-1).buffer(1)
        T.put(kind, g.difference(T.row))
    for x, z, b, m, both, fill in plan.PARKING:
        n, t = frame(dict(b=b))
        r = rng("park", x, z)
        meet = [(p, q, far) for _, p, q, far in plan.PLACES] + [(p, q, far) for _, _, p, q, far in plan.CTF]
        for s in (1, -1) if both else (1,):
            v = 2.5 * s if both else 0
            T.put("asphalt", oriented(x, z, n, t, -m * 1.25, m * 1.25, v - 2.5, v + 2.5))
            for i in range(m + 1):
                u = (i - m / 2) * 2.5
                T.marks.append(
                    (
                        0.1,
                        [
                            (x + t[0] * u + n[0] * (v - 2.4), z + t[1] * u + n[1] * (v - 2.4)),
                            (x + t[0] * u + n[0] * (v + 2.4), z + t[1] * u + n[1] * (v + 2.4)),
                        ],
                    )
                )
                u += 1.25
                at = (x + t[0] * u + n[0] * v, z + t[1] * u + n[1] * v)
                if i % 6 == 3 and i < m - 1 and all(math.dist(at, q[:2]) > q[2] for q in meet):  # a lime between the cars
                    T.props.append(("tree_bed", *map(float, at), yaw(n), {}))
                    T.trees.append((*map(float, at), r.uniform(2.4, 3.0), "allee"))
                elif i < m and r.random() < fill:
                    T.props.append(("car", *at, yaw(n * s), {}))
    hit = unary_union(
        [p.buffer(3) for p, *_ in T.landmarks]
        + [T.row]
        + [b["poly"].buffer(2) for b in T.buildings if b["id"] in {o["name"] for o in plan.HOUSES}]
    )
    for art, rad, sp, pts in plan.TREES:
        l = LineString(smooth(pts, 2))
        r = rng("trees", pts)
        for s in np.arange(sp / 2, l.length, sp):
            p = l.interpolate(s + r.uniform(-0.15, 0.15) * sp)
            q = Point(p.x + r.normal(0, 0.5), p.y + r.normal(0, 0.5))
            if not hit.intersects(q.buffer(0.6)):
                T.trees.append((q.x, q.y, rad * r.uniform(0.82, 1.18), art))


def scatter(T, g, n, key, sizes=(2.5, 5), arts=("laub", "laub", "birke", "nadel"), clear=None, gap=4, to=None):
    r = rng("scatter", key)
    x0, z0, x1, z1 = g.bounds
    pg, put = prep(g), []
    for _ in range(n * 6):
        if len(put) >= n:
            break
        p = (r.uniform(x0, x1), r.uniform(z0, z1))
        if (
            pg.contains(Point(p))
            and (clear is None or not clear.intersects(Point(p)))
            and all((p[0] - q[0]) ** 2 + (p[1] - q[1]) ** 2 > gap * gap for q in put[-400:])
        ):
            put.append(p)
            (T.trees if to is None else to).append((*p, r.uniform(*sizes), r.choice(arts)))


def allotments(T, g):
    """Narrow paths, plots of about 300 square metres, a hut on each."""
    (c, ax, hl, hw) = min_rect(g)
    n = (ax[1], -ax[0])
    T.put("wiese", g)
    inner = g.buffer(-3)
    f = lambda u, v: (c[0] + ax[0] * u + n[0] * v, c[1] + ax[1] * u + n[1] * v)
    r = rng("klein", round(c[0]))
    v, k = -hw + 4, 0
    while v < hw - 18:
        T.put("weg", LineString([f(-hl, v), f(hl, v)]).buffer(1.1).intersection(g.buffer(-1)))
        for s in (-1, 1):
            u = -hl + 2
            while u < hl - 10:
                w = r.uniform(12.5, 15)
                a, b = sorted((v + s * 1.2, v + s * 17.5))
                p = Polygon([f(u, a), f(u + w - 0.4, a), f(u + w - 0.4, b), f(u, b)]).intersection(inner)
                if p.area > 120 and p.geom_type == "Polygon":
                    T.put("klein", p)
                    m = r.choice(["laube", "laube", "laube", "leer"])
                    h = rect(
                        f(u + w / 2 + r.uniform(-2, 2), v + s * r.uniform(11, 14)),
                        ax,
                        r.uniform(1.9, 2.6),
                        r.uniform(1.6, 2.2),
                    )
                    if m == "laube" and p.buffer(-0.5).contains(h):
                        T.hut(h, (-s * n[0], -s * n[1]), r)
                    for _ in range(int(r.integers(2, 6))):
                        q = rect(
                            f(u + r.uniform(2, w - 3), v + s * r.uniform(3, 10)),
                            ax,
                            r.uniform(0.8, 2.4),
                            r.uniform(0.5, 1.2),
                        )
                        T.put(r.choice(["beet", "beet", "gemuese"]), q.intersection(p.buffer(-0.4)))
                    q = f(u + r.uniform(2, w - 3), v + s * r.uniform(4, 15))
                    if p.contains(Point(q)) and h.distance(Point(q)) > 1.5:
                        T.garden_trees.append((*q, r.uniform(1.1, 2.1), "obst"))
                u += w
        v += 37
    T.put("weg", LineString([f(0, -hw), f(0, hw)]).buffer(1.4).intersection(g.buffer(-1)))


def cemetery(T, g):
    (c, ax, hl, hw) = min_rect(g)
    n = (ax[1], -ax[0])
    f = lambda u, v: (c[0] + ax[0] * u + n[0] * v, c[1] + ax[1] * u + n[1] * v)
    T.put("rasen", g)
    r = rng("fried", round(c[0]))
    gi = g.buffer(-4)
    for v in np.arange(-hw + 6, hw, 14):
        T.put("kies", LineString([f(-hl, v), f(hl, v)]).buffer(1.0).intersection(gi))
        for s in (-1, 1):
            for u in np.arange(-hl + 4, hl, 2.6):
                q = rect(f(u, v + s * 3.0), ax, 0.8, 1.1)
                if r.random() < 0.8 and gi.contains(q):
                    T.put(r.choice(["grab", "grab", "beet"]), q)
    T.put("kies", LineString([f(0, -hw), f(0, hw)]).buffer(1.8).intersection(gi))
    small, at = 0.5, f(-hl * 0.2, -hw * 0.1)  # the chapel: the old church in little
    chapel = rect(at, ax, 17 * small, 7 * small)
    T.landmarks.append((chapel, at, ax, 17 * small, 7 * small, 9.5 * small, 7 * small, (0.46, 0.24, 0.18)))
    turn = math.degrees(math.atan2(ax[0], -ax[1])) - 90
    T.props.append(("model", *at, turn, dict(model="Stadt/kirche_alt.glb", kollision="box", size=small)))
    scatter(T, gi, int(g.area / 260), "fried", (2.5, 5.5), ("laub", "nadel", "birke"), chapel.buffer(6))


def pond(x, z, a, b, key):
    r = rng("pond", key)
    k = r.uniform(0.8, 1.2, 9)
    return loop(
        [(x + a * k[i] * math.cos(i * math.tau / 9), z + b * k[i] * math.sin(i * math.tau / 9)) for i in range(9)], 1.5
    )


def sites(T):
    for kind, g in T.sites:
        if kind == "gruen":
            T.put("rasen", g)
        elif kind == "klein":
            allotments(T, g)
        elif kind == "friedhof":
            cemetery(T, g)
        elif kind == "park":
            T.put("rasen", g)
            w = pond(-70, -252, 34, 15, "park")
            T.put("wasser", w)
            for l in (
                [(-160, -215), (-120, -232), (-70, -231), (-20, -238), (45, -250)],
                [(-165, -270), (-110, -272), (-60, -276), (0, -272), (40, -285)],
                [(-20, -238), (-10, -255), (0, -272)],
                [(-100, -205), (-95, -232)],
            ):
                T.put("weg", LineString(smooth(l, 2)).buffer(1.3).intersection(g))
            T.put("sand", Point(12, -256).buffer(8))
            scatter(
                T,
                g.buffer(-3),
                95,
                "park",
                (3, 6),
                ("laub", "laub", "birke", "nadel", "laub", "birke", "laub", "laub", "laub", "nadel", "blut"),
                unary_union([w.buffer(3), Point(12, -256).buffer(11)]),
                7,
            )
        elif kind == "markt":
            T.put("pflaster", g)
            T.building(rect((-244, -704), unit((0.67, -0.742)), 12, 7), 9.0, "altstadt", "Rathaus")
        elif kind == "bahnhof":
            T.put("rasen", g)
            court = rect((-742, -1003), unit((1, 0.06)), 60, 10).intersection(g)
            T.put("pflaster", court)
            front = court.buffer(9).union(rect((-742, -1024), unit((1, 0.03)), 92, 16))
            T.put("kies", rect((-742, -1018), unit((1, 0.03)), 22, 14).intersection(g))
            scatter(
                T,
                g.buffer(-4).difference(front),
                46,
                "bahnhof",
                (2.6, 4.8),
                ("laub", "birke", "laub", "nadel"),
                T.row,
                7,
            )
            T.building(rect((-735, -1008), unit((1, 0.06)), 21, 6), 7.4, "altstadt", "Bahnhof")
            T.put("platten", rect((-745, -1025.5), unit((1, 0.03)), 75, 3.2))
        elif kind == "platz":
            T.put("rasen", g)
            for l in ([(-745, -966), (-705, -926), (-665, -886)], [(-665, -966), (-705, -926), (-745, -886)]):
                T.put("weg", LineString(l).buffer(1.5).intersection(g))
            T.put("pflaster", Point(-705, -926).buffer(13))
            T.put("wasser", Point(-705, -926).buffer(4))
            scatter(
                T,
                g.buffer(-4),
                26,
                "platz",
                (3.5, 5),
                ("laub",),
                unary_union(
                    [
                        Point(-705, -926).buffer(17),
                        LineString([(-745, -966), (-665, -886)]).buffer(3),
                        LineString([(-665, -966), (-745, -886)]).buffer(3),
                    ]
                ),
                8,
            )


def trade(T, b, fronts, key, blocked):
    """Halls with yards."""
    T.put("wiese", b.buffer(-1.5))
    lots = subdivide(b, fronts, lambda r: r.uniform(58, 84), depth=62, key=key, blocked=blocked)
    wild = b.difference(unary_union([l["poly"] for l in lots] + [blocked]).buffer(3)).buffer(-3)
    for g in polys(wild, 200):  # what nobody has built on yet
        scatter(T, g, int(g.area / 170), ("wild", key), (2, 4.6), ("birke", "birke", "laub", "nadel"), None, 5)
    for l in lots:
        r = rng("trade", round(l["mid"][0]))
        T.put("rasen", l["poly"])
        T.put("hof", l["poly"].buffer(-2.5))
        T.yards.append(l)
        for w, d in sorted(
            [(r.uniform(34, 60), r.uniform(30, 46)) for _ in range(14)]
            + [(46, 34), (40, 39), (54, 29)]
            + [(r.uniform(20, 32), r.uniform(13, 19)) for _ in range(5)],
            key=lambda v: -v[0] * v[1],
        ):
            big = w * d > 1520  # only above 1500 m2 does a hall get a hall's facade
            if not big and w * d > 620:
                continue
            v = r.uniform(8, 14)
            h = quad(l, -w / 2 - 3, w / 2 - 3, v, v + d)
            if l["poly"].buffer(-3).contains(h):
                T.building(h, r.choice([6.2, 7.5, 8.8]) if big else 3.9, "halle")
                m = int(min(w, l["w"] - 10) / 2.6)
                for i in range(m):
                    if r.random() < 0.45:
                        c = l["mid"] + l["t"] * ((i - m / 2) * 2.6) + l["n"] * 3.6
                        T.props.append(("car", c[0], c[1], yaw(l["n"]), {}))
                break


def slabs(T, b, key):
    """Apartment slabs in parallel on a common lawn, with a drive and parking bays."""
    T.put("rasen", b)
    (c, ax, hl, hw) = min_rect(b)
    r = rng("zeile", *key)
    a = r.uniform(-0.25, 0.25)
    ax = (ax[0] * math.cos(a) - ax[1] * math.sin(a), ax[0] * math.sin(a) + ax[1] * math.cos(a))
    n = (ax[1], -ax[0])
    f = lambda u, v: (c[0] + ax[0] * u + n[0] * v, c[1] + ax[1] * u + n[1] * v)
    inner = prep(b.buffer(-7))
    h = r.choice([8.8, 11.6, 14.4])
    put = []
    for u in np.arange(-hl + 14, hl - 8, 33):
        for half in (26, 21, 17, 13):
            ok = False
            for v in np.arange(-hw + half, hw - half + 1, 3):
                p = rect(f(u, v), n, half, 5.9)
                if inner.contains(p) and all(p.distance(q) > 13 for q in put):
                    put.append(p)
                    T.building(p, h, "mehrfamilien")
                    T.put("weg", LineString([f(u - 9, v - half), f(u - 9, v + half)]).buffer(0.9))
                    ok = True
            if ok:
                break
    scatter(
        T,
        b.buffer(-3),
        int(b.area / 420),
        ("z", key),
        (2.8, 5),
        ("laub", "birke", "laub"),
        unary_union(put).buffer(5) if put else None,
        7,
    )
