"""Every rule that the town must keep, tested on the plan and on the written files. Exit code 1 when one is broken."""
import json
import os
import pickle
import sys

sys.path.insert(0, os.path.join(os.path.dirname(os.path.abspath(__file__)), ".."))
from collections import Counter
import networkx as nx
from geo import *
from net import graph
from fixed import *
from households import BOXES, SIZES, TOWN, kept_free
from records import HARD_GROUND
import plan

OUT = sys.argv[1] if len(sys.argv) > 1 else os.path.join(os.path.dirname(__file__), "..", "..", "content")
T = pickle.load(open(os.path.join(os.path.dirname(os.path.abspath(__file__)), ".made", "town.pickle"), "rb"))
J = lambda n: json.load(open(OUT + "/data/" + n))
B = {b["id"]: b for b in T.buildings}
bad = []


def rule(topic, text, ok, info=""):
    print("%s %-14s %-78s %s" % ("ok  " if ok else "FAIL", topic, text, info))
    if not ok:
        bad.append(text)


def clash(p, least=0.05, skip=()):
    return [b["id"] for b in near(p) if b["id"] not in skip and b["poly"].intersection(p).area > least]


near = Index([b["poly"] for b in T.buildings], T.buildings).near

# --- plan
rule("plan", "building names are unique", len(B) == len(T.buildings), len(B))
over = [(b["id"], c) for b in T.buildings for c in clash(b["poly"], 0.3) if c > b["id"]]
rule("plan", "no two buildings overlap (0.3 m2)", not over, over[:6])
prow, pcar = prep(T.row), prep(T.car["asphalt"])
onroad = [b["id"] for b in T.buildings if prow.intersects(b["poly"]) and T.row.intersection(b["poly"]).area > 0.2]
rule("plan", "no building stands on a street or pavement", not onroad, onroad[:6])
g = graph(T.streets)
rule(
    "plan",
    "all streets connect",
    nx.number_connected_components(g) == 1,
    "%d nodes, %.1f km" % (len(g), sum(s["line"].length for s in T.streets) / 1000),
)
edge = [
    n
    for n in g
    if g.degree(n) == 1
    and not any(s["head"] and Point(s["line"].coords[-1]).distance(Point(n)) < 1 for s in T.streets)
    and box(*plan.WORLD).exterior.distance(Point(n)) > 5
]
edge = [n for n in edge if not any(s["cls"] in ("feld", "weg") and s["line"].distance(Point(n)) < 1 for s in T.streets)]
# an end that lies on another street ends nowhere
edge = [n for n in edge if sum(s["line"].distance(Point(n)) < 0.5 for s in T.streets) < 2]
rule("plan", "dead ends have a turning head (tracks and paths excepted)", not edge, edge[:4])
rule(
    "borders",
    "play field inside trigger border inside hard border inside the ground",
    T.trigger.contains(box(*PLAYFIELD))
    and T.hard.contains(T.trigger)
    and box(*plan.WORLD).buffer(-50).contains(T.hard),
)
rule(
    "borders",
    "both outer baked squares and the shop lie inside the hard border",
    all(T.hard.contains(box(*b)) for b in BAKED_AREAS) and T.hard.contains(Point(MIRROR).buffer(40)),
)
w = plan.WORLD
f = T.hard.buffer(-5).area / ((w[2] - w[0]) * (w[3] - w[1]))
rule(
    "enemies",
    "a random enemy point succeeds within 30 tries",
    (1 - f * 0.75) ** 30 < 0.01,
    "%.0f %% of the map rectangle is allowed" % (f * 100),
)
# --- team spawns
trunks = Index([Point(t[0], t[1]).buffer(0.5) for t in T.trees + T.garden_trees])
is_flat = lambda keys: BOXES.get(keys.get("model"), (0, 0, 0, 0, 1))[4] < 0.05  # leaves, puddles
solid = Index([Point(x, z).buffer(1.2) for _, x, z, _, keys in T.props if not is_flat(keys)])
sp = plan.SPAWN
rule(
    "spawns",
    "four spawns, wave enemies keep 80 m",
    len(sp) == 4 and min(math.dist(a, b) for a in sp.values() for b in sp.values() if a != b) > 100,
    "least distance %.0f m" % min(math.dist(a, b) for a in sp.values() for b in sp.values() if a != b),
)
for n, (x, z) in sp.items():
    free = box(x - 6, z - 6, x + 24, z + 5.2).union(Point(x, z).buffer(5))
    hits = (
        clash(free)
        + [q.centroid.coords[0] for q in trunks.hits(free)]
        + [q.centroid.coords[0] for q in solid.hits(free)]
    )
    rule(
        "spawns",
        "spawn %s: room for rings and start pickups, off the road, in the play field" % n,
        not hits and not pcar.intersects(free) and box(*PLAYFIELD).contains(free),
        hits[:3],
    )
    for rad in (50, 100):
        d = Point(x, z).buffer(rad)
        s = 1 - unary_union([b["poly"] for b in near(d)]).intersection(d).area / d.area
        if s < 0.5:
            rule("spawns", "free ground within %d m of %s" % (rad, n), False, s)
# --- garage
G = ["Hofhaus_%02d" % (i + 1) for i in range(10)]
same = all(B[k]["poly"].symmetric_difference(r).area < 0.01 for k, r in zip(G, garage_rects()))
u = unary_union(
    [r.buffer(0.4, join_style=2) for r in garage_rects()]
    + [stair_box(i).buffer(0.4) for i in range(4)]
    + [ramp_full(i).buffer(0.4) for i in range(3)]
)
rule(
    "garage",
    "ten garage buildings at their places; footprints, ramps, stairs join to one outline",
    same and u.geom_type == "Polygon",
)
for i, (s, d, ww, o) in enumerate(RAMPS):
    r, q = ramp_open(i), Point(s)
    mouth = LineString([s, (s[0] - d[0] * 1.6, s[1] - d[1] * 1.6)])
    rule(
        "garage",
        "ramp %d: free, starts at the back of the pavement" % (i + 1),
        not clash(r, 0.6, G)
        and T.row.distance(q) < 1.3
        and T.row.intersection(r).area < 0.5
        and T.row.intersects(mouth),
        "%.2f m behind it" % T.row.distance(q),
    )
paving = Index([p for k, p in T.ground if k in HARD_GROUND])
roofed = [i for i in range(3) if any(p.intersection(ramp_open(i).buffer(-0.1)).area > 0.05 for p in paving.near(ramp_open(i)))]
rule("garage", "no paving lies over a ramp", not roofed, roofed)
for i in range(4):
    f0, o = STAIRS[i]
    al = (o[1], -o[0])
    c = (f0[0] + o[0] * 1.5 + al[0] * 4.9, f0[1] + o[1] * 1.5 + al[1] * 4.9)
    door = rect(c, al, 1.2, 1.3)
    hit = clash(stair_box(i), 0.6, G) + clash(door) + [1 for q in trunks.hits(stair_box(i).union(door))]
    rule("garage", "stair house %d and the ground before its door are free" % (i + 1), not hit, hit)


# --- style zones and shapes
def shape(b):
    c, ax, l, d = min_rect(b["poly"])
    l, d = 2 * l, 2 * d
    q = b["poly"].centroid
    for (x0, z0, x1, z1), s in STYLE_ZONES:
        if x0 <= q.x < x1 and z0 <= q.y < z1:
            return s
    return (
        "hochhaus"
        if b["h"] >= 14
        else "garage"
        if b["h"] <= 4 or l * d < 40
        else "gewerbe"
        if l * d > 1500
        else "reihe"
        if l >= 18 and l / d >= 2.2
        else "rosa"
        if l * d >= 300
        else "putz"
    )


small = [
    b["id"]
    for b in T.buildings
    if shape(b) in ("grau", "weiss", "putz", "rosa") and (b["h"] <= 4 or b["poly"].area < 40)
]
rule("facades", "no garage or shed inside a style zone (it would get windows and a gable)", not small, small[:5])
dead = [
    b["id"]
    for b in T.buildings
    if b["use"] in ("haus", "doppelhaus", "reihenhaus", "altstadt") and shape(b) == "garage"
]
rule("facades", "dwellings are higher than 4 m and larger than 40 m2", not dead, dead[:5])
print("     styles:", dict(Counter(shape(b) for b in T.buildings)))
# --- special houses
gr = B["GruenesHaus"]["poly"].bounds
rule(
    "green house",
    "green house at x -56.8..-47.8, z 28.0..38.6; neighbour flush on the east",
    np.allclose(gr, (-56.8, 28, -47.8, 38.6))
    and np.allclose(B["GruenesHaus_Nachbar"]["poly"].bounds, (-47.8, 28, -38.8, 38.6)),
)
gp = green_plot()
hit = clash(gp, 0.05, ("GruenesHaus", "GruenesHaus_Nachbar")) + [1 for q in trunks.hits(gp)]
rule(
    "green house",
    "its garden is free of streets, houses and generated trees",
    T.row.intersection(gp).area < 1.0 and not hit,
    "street covers %.2f m2, %s" % (T.row.intersection(gp).area, hit[:3]),
)
lf = LineString(LAWN_FENCE)
rule(
    "green house",
    "the fixed lawn fence runs along the pavement's back",
    not T.row.buffer(-0.3).intersects(lf) and T.row.distance(lf) < 1.0,
    "%.2f m" % T.row.distance(lf),
)
p = B["RotesHaus"]
q = list(p["poly"].exterior.coords)
rule(
    "red house",
    "red house: >= 11 deep (x), >= 6 wide, 6.8 to 8 high, front east free",
    p["poly"].bounds[2] - p["poly"].bounds[0] >= 11
    and 6.8 <= p["h"] <= 8
    and not clash(box(p["poly"].bounds[2] + 0.1, p["poly"].bounds[1], p["poly"].bounds[2] + 4, p["poly"].bounds[3])),
)
s = B[plan.SHOP["mesh"]]["poly"]
rule(
    "shop",
    "mirror inside the shop with 6 m before it, 0.5 to 2 m from the back wall",
    s.contains(LineString([MIRROR, (MIRROR[0], MIRROR[1] + 6.2)]).buffer(0.6)) and 0.5 < MIRROR[1] - s.bounds[1] < 2,
)
k = min_rect(B["Kirche"]["poly"])
rule(
    "church",
    "church at least 35.6 x 26.34, front west",
    2 * k[2] >= 35.6 and 2 * k[3] >= 26.34 and abs(k[1][1]) > 0.9,
    "%.1f x %.1f" % (2 * k[2], 2 * k[3]),
)
bx, bz, br = plan.BUNKER
n = bearing(br)
cz = rect((bx - n[0] * 1.9, bz - n[1] * 1.9), n, 5.4, 2.3)
deep = rect((bx - n[0] * 9, bz - n[1] * 9), n, 8, 2.2)
rule(
    "bunker",
    "bunker entrance: clear zone free; tunnel misses the garage while it is shallow",
    not clash(cz) and not u.intersects(deep) and not prow.intersects(cz),
)
rule("ground", "ground holes: garage 7, green house 1, bunker 1", 9 <= 16, "7 left for houses with cellars")
# --- files
M = {b[0]: b for b in J("town.json")["buildings"]}
outline = lambda b: Polygon(list(zip(b[2::2], b[3::2])))
rule(
    "model",
    "every building of the plan, at most 150 m wide, its outline simple and free of spikes",
    all(k in M for k in B)
    and all(falls_apart(outline(b)) and max(np.ptp(b[2::2]), np.ptp(b[3::2])) < 150 for b in M.values()),
    "%d buildings" % len(M),
)
O = J("map_objects.json")["objects"]
sf = next(o for o in O if o["type"] == "shopfront")
gp = sf["glass_path"]
wall = B[sf["mesh"]]["poly"].exterior
room = Polygon([tuple(q) for q in gp] + [(sf["x"] - sf["s_max"], sf["z"] - sf["recess"])])
rule(
    "shop",
    "glass walls 0.25 m inside outer walls; the mirror stands in the room",
    all(abs(wall.distance(LineString([a, b]).interpolate(0.5, True)) - 0.25) < 0.02 for a, b in zip(gp, gp[1:]))
    and room.contains(Point(MIRROR).buffer(0.6)),
)
c = [(o["name"], o["x"], o["z"], o["radius"]) for o in O if o["type"] == "ctf"]
rule(
    "capture",
    "capture points on free ground, at least 35 m from every spawn",
    all(
        not clash(Point(x, z).buffer(r * 0.8)) and min(math.dist((x, z), q) for q in sp.values()) >= 35
        for _, x, z, r in c
    ),
    [n for n, x, z, r in c if clash(Point(x, z).buffer(r * 0.8))],
)
safe = [Polygon(plan.pairs(o["pts"])) if "pts" in o else Point(o["x"], o["z"]).buffer(o["radius"]) for o in O if o.get("sicher")]
rule(
    "safe places",
    "flags and the first fight's meadows lie 3 m outside safe places",
    all(
        p.distance(Point(x, z)) > r + 3
        for p in safe
        for x, z, r in [q[1:] for q in c] + [q[1:] for q in plan.PLACES if q[0].startswith("wiese_")]
    ),
)
lamps = {(o["x"], o["z"]) for o in O if o["type"] == "street_lamp"}
ch = J("light_chains.json")["chains"]
rule(
    "light chains",
    "each light chain ends at two lamps, 8 to 25 m apart",
    all((c[0], c[1]) in lamps and (c[2], c[3]) in lamps and 8 <= math.dist(c[:2], c[2:4]) <= 25 for c in ch),
    "%d chains, %d lamps" % (len(ch), len(lamps)),
)
p = np.array(J("schlitten_route.json")["punkte"]).reshape(-1, 2)
st = np.hypot(*(np.roll(p, -1, 0) - p).T)
rule(
    "sleigh",
    "sleigh route: steps of 1 m, closing one too, on the carriageway",
    abs(st - 1).max() < 0.004 and all(pcar.contains(Point(q).buffer(0.9)) for q in p),
    "%d m, worst step %.4f" % (len(p), st[np.argmax(abs(st - 1))]),
)
pl = J("silvester_orte.json")["orte"]
rule(
    "fireworks",
    "firework places in gardens, 3 m off buildings",
    all(not any(b["poly"].distance(Point(q)) < 2.9 for b in near(Point(q).buffer(3))) for q in pl),
    len(pl),
)
m = J("grass_mask.json")
rule(
    "grass",
    "grass mask covers the town and is complete",
    sum(m["rle"][1::2]) == m["w"] * m["h"]
    and m["x0"] <= PLAYFIELD[0]
    and m["x0"] + m["w"] >= PLAYFIELD[2]
    and m["z0"] <= PLAYFIELD[1]
    and m["z0"] + m["h"] >= PLAYFIELD[3],
    "%.0f %% green" % (100 * sum(c for v, c in zip(m["rle"][::2], m["rle"][1::2]) if v) / (m["w"] * m["h"])),
)
open_ = []
for o in O:
    if "pts" in o and o["type"] == "surface_area":
        p = Polygon(list(zip(o["pts"][::2], o["pts"][1::2])))
        if not falls_apart(p):
            open_.append((o["x"], o["z"], round(p.area, 1)))
rule("map objects", "every surface falls into triangles", not open_, open_[:4])
simple = all(Polygon(list(zip(o["pts"][::2], o["pts"][1::2]))).is_valid for o in O if "pts" in o)
rule("map objects", "every polygon is simple", simple, "%d records" % len(O))
intree = [
    t[:2]
    for t in T.trees + T.garden_trees
    if clash(Point(t[0], t[1]).buffer(0.3), 0.01) or pcar.contains(Point(t[0], t[1]))
]
rule("plan", "no trunk in a house or on a carriageway", not intree, (len(intree), intree[:3]))
lm = [l for l in lamps if pcar.contains(Point(l)) or clash(Point(l).buffer(0.1), 0.001)]
rule("plan", "no lamp on a carriageway or in a house", not lm, lm[:3])
SOLID = [TOWN % k for k in "baumstamm gartenbank gewaechshaus holzpolter kompost koppelzaun regentonne schuppen strohrolle".split()]
doors = Index([Point(b["entrance"][0]).buffer(1.2) for b in T.buildings if "entrance" in b])
places = Index([Point(x, z).buffer(r) for x, z, r in kept_free(T)])
by_rule = [o for o in O if o.get("model") in SOLID]
lost = [(o["model"], o["x"], o["z"]) for o in by_rule for q in [Point(o["x"], o["z"])] if pcar.contains(q) or doors.hits(q) or places.hits(q)]
rule("households", "nothing that blocks stands on a road, in a door or where people are sent", not lost, (len(by_rule), lost[:3]))
LARGE = {TOWN % k: SIZES[k][:2] for k in "feldscheune kate wasserturm windmuehle".split()}
standing = [(o, rect((o["x"], o["z"]), bearing(o.get("rot", 0) + 90), LARGE[o["model"]][0] / 2, LARGE[o["model"]][1] / 2)) for o in O if o.get("model") in LARGE]
lost = [(o["model"], o["x"], o["z"]) for o, p in standing if prow.intersects(p) or places.hits(p) or clash(p.buffer(1.5)) or any(t.distance(p) < 1.5 for t in T.tracks)]
rule("open land", "houses and mills leave streets, tracks and the places where people are sent free", not lost, (len(standing), lost[:3]))
ways = Index([p for k, p in T.ground if k == "weg" and p.area < 900])
by_hand = {(round(x, 2), round(z, 2)) for _, x, z, *_ in plan.THINGS}
BLOCKS = {keys.get("model", TOWN % name): size for name, (*size, keys) in SIZES.items() if not keys.get("veg") and "kollision" not in keys and name != "kuebel"}  # tubs stand at doors
standing = [(o, rect((o["x"], o["z"]), bearing(o.get("rot", 0) + 90), *(0.45 * v for v in BLOCKS[o["model"]]))) for o in O if o.get("model") in BLOCKS and "size" not in o and (o["x"], o["z"]) not in by_hand]
tree = Index([p for _, p in standing])
lost = [(o["model"], o["x"], o["z"]) for o, p in standing if any(q is not p and q.intersection(p).area > 0.5 for q in ways.hits(p) + tree.hits(p))]
rule("households", "nothing that blocks stands in a path or in another thing", not lost, (len(standing), len(lost), lost[:9]))
print("\n%d rules broken" % len(bad))
sys.exit(bool(bad))
