"""Something worth looking at near everybody who stands on a lawn, in a garden or in a park: first of all things there it
takes its place, and what is laid out later leaves it some air."""
from geo import *
import plan
from grounds import as_houses_stand

GARDEN = "strandkorb spielhaus kaffeetafel taubenschlag huehnerhof blumenboot hollywoodschaukel lampions gartenleuchtturm kaninchen bunte_waesche tipi gartenmuehle gartenbahn".split()
PARK = "buecherzelle blumenboot tischtennis lampions gartenmuehle kaffeetafel strandkorb spielhaus taubenschlag gartenleuchtturm".split()
KINDS = 6  # at most in one quarter: each is a draw of its own
QUARTER = 50  # metres, as the game groups models


def kinds_at(names, x, z):
    """Neighbouring quarters have others."""
    start = 3 * math.floor(x / QUARTER) + 5 * math.floor(z / QUARTER)
    return [names[(start + 2 * k) % len(names)] for k in range(KINDS)]


def sights(T, ground):
    lawns = Index([p.buffer(-1.2) for k, p in T.ground if k in ("garten", "rasen", "wiese", "innen") for p in polys(p)])
    plots = Index([p for k, p in T.ground if k == "garten"])
    quiet = Index([Polygon(p).buffer(3) for kind, p in plan.SITES if kind == "friedhof"])
    near = Index([b["poly"].buffer(45) for b in T.buildings])
    x0, z0, x1, z1 = T.hard.bounds
    step, apart, stand = 2.5, 10.5, {}
    spots = [(i, j) for i in range(math.floor(x0 / step), math.ceil(x1 / step)) for j in range(math.floor(z0 / step), math.ceil(z1 / step))]
    order = np.random.default_rng(7).permutation(len(spots))
    around = lambda x, z, far: (q for a in (-1, 0, 1) for b in (-1, 0, 1) for q in stand.get((int(x // 20) + a, int(z // 20) + b), ()) if math.dist((x, z), q[:2]) < far)
    for n in order:
        x, z = (v * step for v in spots[n])
        here = Point(x, z)
        if any(around(x, z, apart)) or not lawns.hits(here) or not near.hits(here) or quiet.hits(here) or ground.yards.hits(here):
            continue
        g = rng("sight", x, z)
        turn = as_houses_stand(ground, x, z) + math.pi / 2 * int(g.integers(4))
        known = {name for *_, name in around(x, z, 20)}
        for name in g.permutation([k for k in kinds_at(GARDEN if plots.hits(here) else PARK, x, z) if k not in known]):
            if ground.put(str(name), (x, z), (math.sin(turn), -math.cos(turn))):
                stand.setdefault((int(x // 20), int(z // 20)), []).append((x, z, str(name)))
                break


def on_fences(T, ground):
    """Here and there something climbs over the pickets, and nobody sees how much fence there is."""
    for kind, l in T.lines:
        for a, b in zip(l, l[1:]) if kind in ("zaun", "latten", "picket") else ():
            along, long = unit((b[0] - a[0], b[1] - a[1])), math.dist(a, b)
            g = rng("on the fence", round(a[0], 1), round(a[1], 1))
            s = g.uniform(1.2, 3)
            while s < long - 1.2:
                file = "Blumen/Stockrosen.glb" if g.random() < 0.45 else "Blumen/Zaunwicken.glb"
                T.props.append(("model", a[0] + along[0] * s, a[1] + along[1] * s, yaw((-along[1], along[0])), dict(model=file, size=round(float(g.uniform(0.85, 1.1)), 1), veg=True)))
                s += g.choice([2.0, 2.1, 3.5, 6])
