"""Something worth looking at near everybody who stands on a lawn, in a garden or in a park: first of all things there it
takes its place, and what is laid out later leaves it some air."""
import plan
from geo import *
from grounds import as_houses_stand

# What one remembers a garden by stands far from its like, and with its back to something, since it is high; free on the lawn
# lies what everybody has, so low that one looks over it.
TALL = dict(
    garden="spielhaus kaffeetafel taubenschlag huehnerhof kaninchen hollywoodschaukel lampions gartenleuchtturm bunte_waesche tipi gartenmuehle strandkorb schaukel liegestuhl".split(),
    park="buecherzelle lampions gartenmuehle kaffeetafel spielhaus taubenschlag strandkorb schaukel liegestuhl".split(),
    apart=19, from_its_like=75,
)  # fmt: skip
LOW = dict(
    garden="liegen gartentisch decke sandkiste liegen gemuesebeet trampolin spielzeug rondell gartenbahn zwerge decke toepfe blumenboot".split(),
    park="liegen decke tischtennis rondell liegen tor gartenbahn spielzeug sandkiste blumenboot".split(),
    apart=9.5, from_its_like=28,
)  # fmt: skip
CELL = 80


def sights(T, ground):
    lawns = Index([p.buffer(-1.2) for k, p in T.ground if k in ("garten", "rasen", "wiese", "innen") for p in polys(p)])
    plots = Index([p for k, p in T.ground if k == "garten"])
    quiet = Index([Polygon(p).buffer(3) for kind, p in plan.SITES if kind == "friedhof"])
    near = Index([b["poly"].buffer(45) for b in T.buildings])
    x0, z0, x1, z1 = T.hard.bounds
    step, stand = 2.5, {}
    spots = [(i * step, j * step) for i in range(math.floor(x0 / step), math.ceil(x1 / step)) for j in range(math.floor(z0 / step), math.ceil(z1 / step))]
    spots = [at for at in spots if lawns.hits(Point(at)) and near.hits(Point(at)) and not quiet.hits(Point(at)) and not ground.yards.hits(Point(at))]

    def around(x, z, far):
        i, j = int(x // CELL), int(z // CELL)
        return [q for a in (-1, 0, 1) for b in (-1, 0, 1) for q in stand.get((i + a, j + b), ()) if math.dist((x, z), q[:2]) < far]

    backs = Index([b["poly"].exterior for b in T.buildings] + [LineString(l) for _, l in T.lines])

    def before_a_back(name, at):
        """Where it leans at what stands nearest, and where it looks."""
        here = Point(at)
        wall = min(backs.near(here.buffer(4)), key=here.distance, default=None)
        if not wall or not 0.1 < here.distance(wall) < 4:
            return None
        foot = wall.interpolate(wall.project(here))
        out = unit((at[0] - foot.x, at[1] - foot.y))
        off = ground.size(name)[1] / 2 + 0.45
        return (round(foot.x + out[0] * off, 2), round(foot.y + out[1] * off, 2)), out

    for kinds in (TALL, LOW):
        for n in np.random.default_rng(7).permutation(len(spots)):
            at = spots[n]
            if around(*at, kinds["apart"]):
                continue
            g = rng("sight", *at)
            turn = as_houses_stand(ground, *at) + math.pi / 2 * int(g.integers(4))
            known = {name for *_, name in around(*at, kinds["from_its_like"])}
            for name in dict.fromkeys(str(k) for k in g.permutation(kinds["garden" if plots.hits(Point(at)) else "park"])):
                place = before_a_back(name, at) if kinds is TALL else (at, (math.sin(turn), -math.cos(turn)))
                if not place:
                    break
                if name not in known and ground.put(name, *place):
                    stand.setdefault((int(at[0] // CELL), int(at[1] // CELL)), []).append((*at, name))
                    break


def on_fences(T, ground):
    """Here and there something climbs over the pickets, and nobody sees how much fence there is."""
    for kind, l in T.lines:
        for a, b in zip(l, l[1:]) if kind in ("zaun", "latten", "picket") else ():
            along, long = unit((b[0] - a[0], b[1] - a[1])), math.dist(a, b)
            g = rng("on the fence", round(a[0], 1), round(a[1], 1))
            s = g.uniform(1.2, 3)
            while s < long - 1.2:
                at = Point(a[0] + along[0] * s, a[1] + along[1] * s)
                file = "Blumen/Stockrosen.glb" if ground.room.body.hits(at.buffer(2.5)) else "Blumen/Zaunrosen.glb"  # high ones before a wall
                T.props.append(("model", at.x, at.y, yaw((-along[1], along[0])), dict(model=file, size=round(float(g.uniform(0.85, 1.1)), 1), veg=True)))
                s += g.choice([2.0, 2.1, 3.5, 7])
