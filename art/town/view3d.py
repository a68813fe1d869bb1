"""Rough perspective picture (painter's order) with the game's roofs and facade styles, to judge the menu view."""
import pickle
import sys
from draw import *
import plan

OUT = sys.argv[1]
T = pickle.load(open(OUT + "/town.pickle", "rb"))
W, H, FOV = 1280, 720, 75


def look(eye, at):
    e, a = np.array(eye, float), np.array(at, float)
    f = (a - e) / np.linalg.norm(a - e)
    r = np.cross(f, (0, 1, 0))
    r /= np.linalg.norm(r)
    u = np.cross(r, f)
    k = H / 2 / math.tan(math.radians(FOV / 2))

    def pr(p):
        d = np.asarray(p, float) - e
        z = d @ f
        return None if z < 0.3 else (W / 2 + d @ r / z * k, H / 2 - d @ u / z * k, z)

    return pr, e, k


def run(eye, at, out, far=900):
    pr, e, k = look(eye, at)
    im = cairo.ImageSurface(cairo.FORMAT_RGB24, W, H)
    c = cairo.Context(im)
    g = cairo.LinearGradient(0, 0, 0, H * 0.45)
    g.add_color_stop_rgb(0, 0.46, 0.62, 0.80)
    g.add_color_stop_rgb(1, 0.80, 0.86, 0.90)
    c.set_source(g)
    c.paint()
    fog = lambda col, z: tuple(v + (f - v) * min(max(z - 150, 0) / 1500, 0.75) for v, f in zip(col, (0.78, 0.83, 0.86)))
    # ground: the aerial picture without buildings, sampled per pixel
    G = np.asarray(Image.open(OUT + "/view_ground.png").convert("RGB"), np.float32) / 255
    v, s = GV
    f = np.array(at, float) - e
    f /= np.linalg.norm(f)
    r = np.cross(f, (0, 1, 0))
    r /= np.linalg.norm(r)
    u = np.cross(r, f)
    X, Y = np.meshgrid((np.arange(W) + 0.5 - W / 2) / k, -(np.arange(H) + 0.5 - H / 2) / k)
    D = f + X[..., None] * r + Y[..., None] * u
    t = np.where(D[..., 1] < -1e-3, -e[1] / np.minimum(D[..., 1], -1e-3), np.inf)
    px, pz = e[0] + D[..., 0] * t, e[2] + D[..., 2] * t
    m = np.isfinite(t) & (px > v[0]) & (px < v[2] - 1) & (pz > v[1]) & (pz < v[3] - 1)
    A = np.ndarray((H, im.get_stride() // 4, 4), np.uint8, im.get_data())
    i, j = ((pz[m] - v[1]) * s).astype(int), ((px[m] - v[0]) * s).astype(int)
    col = G[i, j]
    w = np.clip((t[m] - 150) / 1500, 0, 0.75)[:, None]
    col = col + (np.array((0.78, 0.83, 0.86)) - col) * w
    A[m, :3] = (col[:, ::-1] * 255).astype(np.uint8)
    im.mark_dirty()
    items = [(math.dist(r[0], (e[0], e[2])), "r", r) for r in T.gables]
    wall = {
        "mehrfamilien": (0.93, 0.78, 0.72),
        "hochhaus": (0.9, 0.89, 0.85),
        "halle": (0.78, 0.79, 0.8),
        "altstadt": (0.86, 0.80, 0.70),
    }
    for b in T.buildings:
        q = b["poly"].centroid
        d = math.dist(b.get("under", (q.x, q.y)), (e[0], e[2]))
        if d < far:
            items.append((d + 0.001 * math.dist((q.x, q.y), (e[0], e[2])) + 0.01, "b", b))
    near = box(*BAKED)
    for x, z, rr, a in T.trees + [t for t in T.garden_trees if near.contains(Point(t[:2]))]:
        d = math.dist((x, z), (e[0], e[2]))
        if d < far:
            items.append((d, "t", (x, z, rr, a)))
    for x, z, sz, kk in T.grown:
        d = math.dist((x, z), (e[0], e[2]))
        if d < far:
            items.append((d, "t", (x, z, (1.0 if "busch" in kk else 3.2) * sz, "laub")))
    for kk, l in T.lines:
        hgt, wd, colr = {
            "hecke": (1.3, 0.4, (0.24, 0.34, 0.15)),
            "thuja": (2.2, 0.4, (0.18, 0.29, 0.14)),
            "hedge": (1, 0.3, (0.27, 0.38, 0.16)),
            "wall": (0.55, 0.13, (0.7, 0.68, 0.64)),
            "picket": (0.9, 0.02, (0.5, 0.4, 0.3)),
            "latten": (1.1, 0.02, (0.45, 0.35, 0.25)),
            "zaun": (1, 0.02, (0.35, 0.38, 0.38)),
        }[kk]
        for a, b in zip(l, l[1:]):
            n = max(int(math.dist(a, b) / 3), 1)
            for i in range(n):
                p = [(a[0] + (b[0] - a[0]) * t, a[1] + (b[1] - a[1]) * t) for t in (i / n, (i + 1) / n)]
                d = math.dist(p[0], (e[0], e[2]))
                if d < 140:
                    items.append((d, "h", (p, hgt, wd, colr, kk)))
    for kk, x, z, rot, o in T.props:
        d = math.dist((x, z), (e[0], e[2]))
        if kk == "car" and d < 200:
            items.append((d, "c", (x, z, rot)))
    for x, z, hh, *_ in T.lamps:
        d = math.dist((x, z), (e[0], e[2]))
        if d < 160:
            items.append((d, "l", (x, z, hh)))

    def cube(x, z, ax, hl, hw, y0, y1, col):
        n = (ax[1], -ax[0])
        g = lambda u, v, y: (x + ax[0] * u + n[0] * v, y, z + ax[1] * u + n[1] * v)
        for q, nn, L in (
            ([(-hl, -hw), (hl, -hw)], (-n[0], -n[1]), 0.8),
            ([(-hl, hw), (hl, hw)], n, 1),
            ([(-hl, -hw), (-hl, hw)], (-ax[0], -ax[1]), 0.7),
            ([(hl, -hw), (hl, hw)], ax, 0.9),
        ):
            m = g((q[0][0] + q[1][0]) / 2, (q[0][1] + q[1][1]) / 2, 0)
            if nn[0] * (e[0] - m[0]) + nn[1] * (e[2] - m[2]) > 0:
                poly([g(*q[0], y0), g(*q[1], y0), g(*q[1], y1), g(*q[0], y1)], shade(col, L))
        if e[1] > y1:
            poly([g(-hl, -hw, y1), g(hl, -hw, y1), g(hl, hw, y1), g(-hl, hw, y1)], shade(col, 1.12))

    def poly(p, col):
        q = [pr(v) for v in p]
        if any(v is None for v in q):
            return
        c.move_to(*q[0][:2])
        [c.line_to(*v[:2]) for v in q[1:]]
        c.close_path()
        c.set_source_rgb(*fog(col, q[0][2]))
        c.fill_preserve()
        c.set_line_width(0.4)
        c.stroke()

    sun = np.array((-0.55, 0.6, 0.58))
    for d, kind, b in sorted(items, key=lambda v: -v[0]):
        if kind == "t":
            x, z, rr, a = b
            h = rr * 2.3 if rr > 1.7 else rr * 0.8
            q, o = pr((x, h, z)), pr((x, 0, z))
            if q is None or o is None:
                continue
            R = rr * k / q[2]
            col = shade(TREE[a], rng("t", round(x, 1), round(z, 1)).uniform(0.85, 1.15))
            c.set_line_width(max(R * 0.12, 0.3))
            c.set_source_rgb(0.25, 0.2, 0.16)
            c.move_to(*o[:2])
            c.line_to(*q[:2])
            c.stroke()
            for n, (du, dv, f2) in enumerate(((0, 0, 1), (-0.35, -0.25, 0.62), (0.3, -0.4, 0.5), (-0.1, -0.55, 0.42))):
                c.set_source_rgb(*fog(shade(col, 0.8 + 0.17 * n), q[2]))
                c.arc(q[0] + du * R, q[1] + dv * R, R * f2, 0, 7)
                c.fill()
            continue
        if kind == "h":
            (a, q), hgt, wd, colr, kk = b
            m = ((a[0] + q[0]) / 2, (a[1] + q[1]) / 2)
            if kk == "zaun":
                for t in (a, q):
                    cube(t[0], t[1], (1, 0), 0.03, 0.03, 0, 1.05, colr)
                cube(*m, unit((q[0] - a[0], q[1] - a[1])), math.dist(a, q) / 2, 0.01, 0.95, 1.0, colr)
            else:
                cube(*m, unit((q[0] - a[0], q[1] - a[1])), math.dist(a, q) / 2, wd, 0, hgt, colr)
            continue
        if kind == "c":
            x, z, rot = b
            ax = bearing(rot)
            col = CARS[int(rng("car", round(x, 1), round(z, 1)).integers(0, len(CARS)))]
            cube(x, z, ax, 2.15, 0.9, 0.3, 0.95, col)
            cube(x - ax[0] * 0.25, z - ax[1] * 0.25, ax, 1.15, 0.8, 0.95, 1.5, (0.15, 0.18, 0.22))
            continue
        if kind == "l":
            x, z, hh = b
            cube(x, z, (1, 0), 0.06, 0.06, 0, hh, (0.2, 0.3, 0.25))
            cube(x, z, (1, 0), 0.25, 0.12, hh, hh + 0.15, (0.2, 0.3, 0.25))
            continue
        if kind == "r":
            cc, ax, hl, hw, h, rh, col = b
            n = (ax[1], -ax[0])
            f3 = lambda u, v, y: (cc[0] + ax[0] * u + n[0] * v, y, cc[1] + ax[1] * u + n[1] * v)
            for s0 in (1, -1):
                if np.array((ax[0] * s0, 0, ax[1] * s0)) @ (e - np.array(f3(s0 * hl, 0, h))) > 0:
                    poly(
                        [
                            f3(s0 * (hl - 0.4), -hw + 0.4, h),
                            f3(s0 * (hl - 0.4), hw - 0.4, h),
                            f3(s0 * (hl - 0.4), 0, h + rh),
                        ],
                        (0.8, 0.77, 0.72),
                    )
            for sgn in sorted((1, -1), key=lambda s: -np.linalg.norm(np.array(f3(0, s * hw, h)) - e)):
                nn = np.array((n[0] * sgn * rh, hw, n[1] * sgn * rh))
                nn = nn / np.linalg.norm(nn)
                if nn @ (e - np.array(f3(0, sgn * hw / 2, h + rh / 2))) > 0:
                    poly(
                        [
                            f3(-hl, sgn * hw, h - 0.05),
                            f3(hl, sgn * hw, h - 0.05),
                            f3(hl, 0, h + rh),
                            f3(-hl, 0, h + rh),
                        ],
                        shade(col, 0.75 + 0.55 * max(nn @ sun, 0)),
                    )
            continue
        (cc, ax, hl, hw) = min_rect(b["poly"])
        n = (ax[1], -ax[0])
        h, wc, rc = b["h"], b["wall"], b["roof"]
        f3 = lambda u, v, y: (cc[0] + ax[0] * u + n[0] * v, y, cc[1] + ax[1] * u + n[1] * v)
        P = [(-hl, -hw), (hl, -hw), (hl, hw), (-hl, hw)]
        faces = []
        flat = not b["gable"]
        for i in range(4):
            a0, a1 = P[i], P[(i + 1) % 4]
            nn = np.array(
                (
                    ax[0] * (0, 1, 0, -1)[i] + n[0] * (-1, 0, 1, 0)[i],
                    0,
                    ax[1] * (0, 1, 0, -1)[i] + n[1] * (-1, 0, 1, 0)[i],
                )
            )
            L = 0.72 + 0.3 * max(nn @ sun, -0.4)
            mid = np.array(f3((a0[0] + a1[0]) / 2, (a0[1] + a1[1]) / 2, h / 2))
            if nn @ (e - mid) > 0:
                pts = [f3(*a0, 0), f3(*a1, 0), f3(*a1, h), f3(*a0, h)]
                faces.append((pts, shade(wc, L), (a0, a1)))
        for pts, col, seg in faces:
            poly(pts, col)
            ln = math.dist(*seg)
            sp = 3.0
            if d < 330 and h > 4:
                for fl in range(int(h / 2.8)):
                    for s0 in np.arange(sp / 2, ln - 0.8, sp):
                        t0, t1 = (s0 - 0.6) / ln, (s0 + 0.6) / ln
                        g2 = lambda t, y: f3(
                            seg[0][0] + (seg[1][0] - seg[0][0]) * t, seg[0][1] + (seg[1][1] - seg[0][1]) * t, y
                        )
                        poly(
                            [
                                g2(t0, fl * 2.8 + 0.9),
                                g2(t1, fl * 2.8 + 0.9),
                                g2(t1, fl * 2.8 + 2.2),
                                g2(t0, fl * 2.8 + 2.2),
                            ],
                            (0.17, 0.19, 0.23),
                        )
        if flat:
            poly([f3(*p, h) for p in P], shade(rc, 1.1))
    im.write_to_png(out)


GV = ((-700, -900, 500, 200), 4)
if __name__ == "__main__":
    ground(T, GV[0], GV[1], OUT + "/view_ground.png")
    x, z = plan.SPAWN["Blau"]
    run((x, 60, z + 60), (x, 0, z), OUT + "/view_menu.png")  # the main menu's camera
    run((14, 1.7, 20.5), (-40, 1.2, 17), OUT + "/view_street.png", 400)
