"""What leads the eye through the open land, seen from afar and by its windows at night. Fronts towards -z."""
import math

from kit import model
from land_things import flowers, lantern
from street import TOWN, lights_ground, pane

THATCH = dict(kind="plaster", color=(0.47, 0.39, 0.29))
TILES = dict(kind="roof")


def window(m, at, turn, wide=1.15, high=1.2):
    """White, with a cross in it. Somebody is at home."""
    with m.move(at, turn=(0, turn, 0)):
        m.box((wide + 0.16, high + 0.16, 0.05), (0, 0, -0.01), "white_paint", skip="+z")
        pane(m, (wide, high, 0.02), (0, 0, -0.045), skip="+z")
        if not m.detail:
            m.box((0.05, high, 0.02), (0, 0, -0.06), "white_paint", skip="+z")
            m.box((wide, 0.05, 0.02), (0, high * 0.14, -0.06), "white_paint", skip="+z")


def house(m, long, deep, eaves, ridge, walls, roof, hip=0.0, over=0.45, **look):
    """Along x. `hip`: how far its gables lean in at the top, in metres."""
    x, z = long / 2, deep / 2
    m.box((long, eaves, deep), (0, eaves / 2, 0), walls, skip="-y+y", **look)
    top = ridge if not hip else ridge - hip * 0.9
    half = 0 if not hip else z * (ridge - top) / (ridge - eaves)
    for s in (-1, 1):
        gable = [(s * x, eaves, -z), (s * x, eaves, z), (s * x, top, half), (s * x, top, -half)][: 4 if hip else 3]
        m.add(gable, [list(range(len(gable)))[:: -s]], walls, **look)
    slope = (ridge - eaves) / z
    low, out, end = eaves - over * slope, z + over, x + over
    for s in (-1, 1):
        corners = [(-end, low, s * out), (end, low, s * out), (end - hip, ridge, 0), (-end + hip, ridge, 0)]
        if hip:  # the slope's upper corners are cut by the hips
            y, w = top, half + 0.12
            corners = [corners[0], corners[1], (end, y, s * w), (end - hip, ridge, 0), (-end + hip, ridge, 0), (-end, y, s * w)]
        for lift, kind, tone in ((0.16, roof["kind"], roof.get("color")), (0.0, "oak_dark", None)):
            face = list(range(len(corners)))[:: s if lift else -s]
            m.add([(a, b + lift, c) for a, b, c in corners], [face], kind, grain=(1, 0, 0) if kind == "roof" else (0, ridge - low, -s * out), color=tone)
        m.beam((-end, low + 0.08, s * out), (end, low + 0.08, s * out), 0.06, 0.18, "oak_dark")
        if hip:
            m.add([(s * end, top + 0.16, -half - 0.12), (s * end, top + 0.16, half + 0.12), (s * (end - hip), ridge + 0.16, 0)], [[0, 1, 2][:: -s]], roof["kind"], color=roof.get("color"), grain=(-s * hip, ridge - top, 0))
    m.beam((-end + hip, ridge + 0.16, 0), (end - hip, ridge + 0.16, 0), 0.34, 0.14, "clay" if roof is TILES else "oak_dark")


def chimney(m, x, ridge, z=0.4):
    m.box((0.62, 1.7, 0.62), (x, ridge + 0.1, z), "brick_wall", skip="-y")
    m.box((0.76, 0.12, 0.76), (x, ridge + 1.0, z), "stone")


def door(m, x, z, kind="green_paint"):
    m.box((1.25, 2.2, 0.06), (x, 1.12, z - 0.02), "white_paint", skip="+z")
    m.box((1.0, 2.02, 0.05), (x, 1.03, z - 0.06), kind, skip="+z")
    pane(m, (0.56, 0.30, 0.02), (x, 1.72, z - 0.095), skip="+z")
    m.box((1.5, 0.16, 0.7), (x, 0.08, z - 0.35), "stone", skip="-y")


@model(TOWN + "kate.glb", tris=(1130, 400), seed=201, reach=1.2)
def cottage(m):
    """Thatched, of brick, with white windows: 10 m long. Hollyhocks stand beside its door."""
    house(m, 10, 6.4, 2.5, 6.3, "brick_wall", THATCH, hip=1.5, over=0.55)
    chimney(m, 1.2, 6.3, 0)
    door(m, -0.6, -3.2)
    for x in (-3.6, -2.2, 1.3, 3.4):
        window(m, (x, 1.45, -3.2), 0)
    for x in (-3.0, 0.2, 3.2):
        window(m, (x, 1.45, 3.2), 180)
    for s in (-1, 1):
        for z in (-1.5, 1.5):
            window(m, (s * 5, 1.45, z), -90 * s)
        window(m, (s * 5, 3.5, 0), -90 * s, 0.8, 0.9)
    if not m.detail:
        flowers(m, [(-4.4 + 0.5 * k, -3.55) for k in range(6)] + [(0.6 + 0.5 * k, -3.55) for k in range(8)], 0.55, [(0.80, 0.24, 0.34), (0.90, 0.80, 0.82), (0.86, 0.68, 0.22)])
    lights_ground(m, 5.6, (0, 0, -5.2))


@model(TOWN + "feldscheune.glb", tris=(800, 380), seed=202, reach=1.2)
def field_barn(m):
    """Boards on a brick foot below red tiles, 12 m long; behind its open gate burns a lamp."""
    house(m, 12, 7.6, 3.3, 6.6, "floor", TILES, color=(0.47, 0.34, 0.25), grain=(0, 1, 0))
    m.box((12.1, 0.7, 7.7), (0, 0.35, 0), "brick_wall", skip="-y")
    for s in (-1, 1):
        pane(m, (3.2, 2.9, 0.03), (0, 1.5, s * 3.85), skip="+z" if s < 0 else "-z", color=(0.09, 0.06, 0.05))
        for k in range(1 if m.detail else 6):  # hay, up to where the light comes from
            wide, high = (3.2, 1.5) if m.detail else (1.05, 0.73)
            m.box((wide, high, 0.1), (0 if m.detail else (k % 3 - 1) * 1.07, high * (0.5 + k // 3) + 0.05, s * 3.88), "straw", bevel=0.03, skip="+z-y" if s < 0 else "-z-y")
        for x in (-5.9, -1.7, 1.7, 5.9):
            m.box((0.24, 3.2, 0.16), (x, 1.6, s * 3.84), "white_paint", skip="-y")
        m.box((3.7, 0.22, 0.18), (0, 3.05, s * 3.85), "white_paint")
        for x in (-1, 1):  # its leaves, pushed aside
            m.box((1.75, 2.9, 0.08), (x * 2.72, 1.55, s * 3.97), "green_paint")
            if not m.detail:
                m.beam((x * 1.95, 0.3, s * 4.03), (x * 3.5, 2.8, s * 4.03), 0.14, 0.04, "white_paint", up=(0, 0, 1))
        for x in (-4.6, 4.6):
            window(m, (x, 2.0, s * 3.8), 0 if s < 0 else 180, 0.8, 0.7)
        window(m, (s * 6, 4.3, 0), -90 * s, 1.0, 1.0)
    if not m.detail:
        for k, x in enumerate((-1.0, 0.2, 1.1)):
            m.box((1.0, 0.62, 0.6), (x, 0.95, -3.9 - 0.1 * k), "straw", turn=(0, 8 * k, 0), skip="-y")
    lights_ground(m, 6.2, (0, 0, -6.2))


@model(TOWN + "waldhuette.glb", tris=(320, 240), seed=203, reach=1.0)
def forest_hut(m):
    """Of dark boards, for who minds the wood: 5 m long, with a bench and a stack of logs at its wall."""
    house(m, 5.2, 4.0, 2.3, 4.0, "floor", TILES, color=(0.36, 0.25, 0.17), grain=(1, 0, 0))
    chimney(m, 1.3, 3.9, 0.5)
    door(m, -1.4, -2.0, "green_paint")
    window(m, (0.9, 1.4, -2.0), 0, 1.1, 0.9)
    window(m, (0, 1.4, 2.0), 180, 1.1, 0.9)
    for s in (-1, 1):
        window(m, (s * 2.6, 1.4, 0), -90 * s, 0.9, 0.9)
    m.box((1.6, 0.07, 0.4), (0.95, 0.46, -2.35), "oak")
    for x in (0.3, 1.6):
        m.box((0.1, 0.44, 0.34), (x, 0.22, -2.35), "oak", skip="-y")
    lights_ground(m, 4.0, (0, 0, -3.8))


@model(TOWN + "windmuehle.glb", tris=(720, 340), seed=204, reach=1.6)
def windmill(m):
    """Dark boards on a white foot, 14 m high. Its sails are a model of their own, since one may walk below them."""
    eight = dict(sides=8, start=math.pi / 8, caps=False, crease=20)
    m.lathe([(3.5, 0), (3.25, 3.4)], "plaster", **eight)
    m.lathe([(3.42, 3.4), (3.36, 3.6), (2.15, 11.6)], "floor", color=(0.42, 0.30, 0.22), **eight)
    m.lathe([(2.5, 11.5), (2.45, 12.2), (1.9, 13.4), (0.9, 14.2), (0, 14.4)], "floor", sides=10, caps=False, color=(0.50, 0.20, 0.15))
    m.lathe([(0, 11.6), (2.5, 11.5)], "oak_dark", sides=10, caps=False)
    door(m, 0, -3.26, "blue_paint")
    flat = math.cos(math.pi / 8)
    for y, r, turns in ((2.0, 3.34, (90, 180, 270)), (4.9, 3.16, (0, 90, 180, 270)), (8.6, 2.61, (45, 135, 225, 315))):
        for turn in turns:
            a = math.radians(turn)
            window(m, (-r * flat * math.sin(a), y, -r * flat * math.cos(a)), turn, 0.7, 0.95)
    lights_ground(m, 3.6, (0, 0, -4.9))


@model(TOWN + "muehlenfluegel.glb", tris=(460, 220), seed=208, ground=False)
def sails(m):
    """The game turns them, 12.8 m up before the mill."""
    m.beam((0, 12.8, -2.6), (0, 12.8, -4.3), 0.42, 0.42, "oak_dark", up=(1, 0, 0))
    for k in range(4):
        with m.move((0, 12.8, -4.15), turn=(0, 0, 45 + 90 * k)):
            m.beam((0, 0, 0), (0, 8.4, 0), 0.22, 0.18, "white_paint", up=(0, 0, 1))
            for y in (2.0, 8.3):
                m.box((1.7, 0.08, 0.06), (0.85, y, 0), "white_paint")
            m.box((0.07, 6.3, 0.06), (1.68, 5.15, 0), "white_paint")
            m.add([(0.1, 2.1, 0.0), (1.62, 2.1, 0.05), (1.62, 8.2, 0.05), (0.1, 8.2, 0.0)], [[0, 1, 2, 3], [3, 2, 1, 0]], "canvas", color=(0.80, 0.74, 0.62))
            for i in range(0 if m.detail else 5):
                m.box((1.6, 0.05, 0.10), (0.85, 3.0 + 1.05 * i, 0.02), "grey_wood")


@model(TOWN + "wasserturm.glb", tris=(500, 400), seed=205, reach=2)
def water_tower(m):
    """Of brick, 27 m high; the light in its lantern never goes out."""
    m.lathe([(3.6, 0), (3.5, 1.2), (3.0, 1.4), (2.5, 15.0), (4.0, 17.4)], "brick_wall", sides=12, caps=False, crease=25)
    m.lathe([(4.15, 17.3), (4.2, 17.9), (4.05, 17.9), (4.05, 22.6), (4.5, 22.8)], "plaster", sides=12, caps=False, crease=25, color=(0.80, 0.74, 0.64))
    m.lathe([(4.6, 22.7), (1.2, 25.2)], "roof", sides=12, caps=False)
    m.lathe([(1.05, 25.1), (1.05, 26.2)], "white_paint", sides=8, caps=False)
    m.lathe([(1.4, 26.2), (0.1, 27.4), (0, 28.2)], "green_paint", sides=8, caps=False)
    for k in range(8):
        a = math.tau * k / 8 + 0.39
        with m.move((-math.sin(a) * 1.0, 25.65, -math.cos(a) * 1.0), turn=(0, math.degrees(a), 0)):
            pane(m, (0.5, 0.7, 0.04), (0, 0, 0), skip="+z")
    for k in range(6):
        a = math.tau * k / 6
        with m.move((-math.sin(a) * 3.98, 20.3, -math.cos(a) * 3.98), turn=(0, math.degrees(a), 0)):
            pane(m, (0.8, 1.5, 0.06), (0, 0, 0), skip="+z")
    for k, y in enumerate((5.0, 9.0, 13.0)):
        for a in (0.0, math.pi):
            r = 3.0 - 0.5 * (y - 1.4) / 13.6
            with m.move((-math.sin(a) * r, y, -math.cos(a) * r), turn=(0, math.degrees(a), 0)):
                pane(m, (0.6, 1.2, 0.16), (0, 0, 0), skip="+z")
    door(m, 0, -3.5)
    lights_ground(m, 3.4, (0, 0, -4.8))


VILLAGE = [(-44, 6, 12, 8, 20), (-30, -9, 10, 7, 95), (-17, 8, 14, 8, 5), (-14, -12, 9, 7, 60), (13, -11, 13, 8, 100), (17, 10, 11, 8, 10), (31, -3, 15, 9, 30), (45, 8, 10, 7, 80), (56, -8, 12, 8, 15)]


@model(TOWN + "dorf.glb", tris=(1400, 1250), seed=206, dirt=0, reach=1)
def village(m):
    """For the horizon only: red roofs round a church, lit windows, crowns between them. 120 m long."""
    walls, roofs = [(0.86, 0.82, 0.74), (0.55, 0.33, 0.26), (0.80, 0.74, 0.62)], [(0.52, 0.25, 0.19), (0.44, 0.22, 0.17), (0.30, 0.27, 0.27)]
    flat = dict(shade=False)
    for k, (x, z, long, deep, turn) in enumerate(VILLAGE):
        with m.move((x, 0, z), turn=(0, turn, 0)):
            a, b, y, top = long / 2, deep / 2, 3.6 + k % 2, 8.2 + k % 3
            m.box((long, y, deep), (0, y / 2, 0), "plain", skip="-y+y", color=walls[k % 3], **flat)
            for s in (-1, 1):
                m.add([(s * a, y, -b), (s * a, y, b), (s * a, top, 0)], [[0, 1, 2][::-s]], "plain", color=walls[k % 3], **flat)
                m.add([(-a - 0.5, y - 0.4, s * (b + 0.5)), (a + 0.5, y - 0.4, s * (b + 0.5)), (a + 0.5, top, 0), (-a - 0.5, top, 0)], [[0, 1, 2, 3][::s]], "plain", color=roofs[k % 3], **flat)
                for u in (-0.55, 0.1, 0.6)[k % 2 :]:
                    pane(m, (1.3, 1.4, 0.1), (u * a, 1.9, s * b), skip="+z" if s < 0 else "-z")
                pane(m, (0.1, 1.4, 1.3), (s * a, 2.2, 0), skip="+x" if s < 0 else "-x")
    with m.move((0, 0, 0), turn=(0, 12, 0)):  # the church
        m.box((18, 8, 9), (4, 4, 0), "plain", skip="-y+y", color=walls[0], **flat)
        for s in (-1, 1):
            m.add([(-5, 7.6, s * 5), (13.4, 7.6, s * 5), (13.4, 13.5, 0), (-5, 13.5, 0)], [[0, 1, 2, 3][::s]], "plain", color=roofs[0], **flat)
            for u in range(4):
                pane(m, (1.2, 3.6, 0.1), (-2 + 4 * u, 4.2, s * 4.5), skip="+z" if s < 0 else "-z")
        m.add([(13, 8, -4.5), (13, 8, 4.5), (13, 13.2, 0)], [[2, 1, 0]], "plain", color=walls[0], **flat)
        m.box((6.4, 20, 6.4), (-7, 10, 0), "plain", skip="-y+y", color=walls[0], **flat)
        m.lathe([(5.0, 20), (2.2, 25), (0, 38)], "plain", (-7, 0, 0), sides=4, start=math.pi / 4, caps=False, color=(0.30, 0.42, 0.38), **flat)
        for a in range(4):
            with m.move((-7, 16.5, 0), turn=(0, 90 * a, 0)):
                pane(m, (1.5, 2.6, 0.1), (0, 0, -3.22), skip="+z")
    for k in range(16):
        x, z, r = -58 + 7.7 * k + 2 * math.sin(5 * k), (-17, 16, 2)[k % 3] + 3 * math.sin(3 * k), 2.8 + 1.3 * math.sin(2 * k) ** 2
        tone = 0.8 + 0.2 * math.sin(7 * k)
        m.lathe([(r * 0.4, 0), (r, 3.2 + r * 0.6), (r * 0.8, 4 + r * 1.5), (0, 4.6 + r * 2)], "plain", (x, 0, z), sides=6, caps=False, color=(0.27 * tone, 0.36 * tone, 0.19 * tone), **flat)


@model(TOWN + "schneemann.glb", tris=(420, 310), seed=207)
def snowman(m):
    """In somebody's scarf and hat. The game lets him stand only while snow lies."""
    white = dict(color=(0.93, 0.95, 0.98))
    for y, r in ((0.0, 0.56), (0.74, 0.40), (1.29, 0.27)):
        m.lathe([(r * 0.72, y), (r, y + r * 0.75), (r * 0.72, y + r * 1.45), (0, y + r * 1.78)], "plain", sides=10, caps=False, **white)
    m.lathe([(0.055, 0), (0, 0.26)], "plain", (0, 1.50, -0.24), turn=(-90, 0, 0), sides=5, caps=False, color=(0.86, 0.42, 0.12))
    for x in (-0.09, 0.09):
        m.box((0.045, 0.045, 0.03), (x, 1.60, -0.235), "rubber")
    for y in (0.55, 0.92, 1.12):
        m.box((0.05, 0.05, 0.05), (0, y, -0.55 if y < 0.6 else -0.375), "rubber")
    m.lathe([(0.33, 1.27), (0.34, 1.36), (0.26, 1.40)], "red_cloth", sides=10, caps=False)
    m.box((0.13, 0.44, 0.05), (0.18, 1.10, -0.36), "red_cloth", turn=(8, 0, 6))
    m.lathe([(0.36, 1.72), (0.35, 1.75), (0.23, 1.76), (0.21, 2.02), (0, 2.03)], "black_steel", sides=10, caps=False)
    for s in (-1, 1):
        m.rod((s * 0.33, 1.08, 0), (s * 0.86, 1.28, -0.1), (0.022, 0.012), "oak_dark", sides=4)
    with m.named("Kerzenschein"):  # the lantern that he holds
        m.box((0.17, 0.25, 0.17), (-0.74, 1.02, -0.1), "plain", color=(1, 1, 1), shade=False)
    m.box((0.23, 0.03, 0.23), (-0.74, 0.88, -0.1), "iron")
    m.lathe([(0.17, 1.14), (0.03, 1.26), (0, 1.27)], "iron", (-0.74, 0, -0.1), sides=6, caps=False)
    lights_ground(m, 3.8, (-0.3, 0, -0.6), name="Schneeschein")


@model(TOWN + "steg.glb", tris=(530, 350), seed=209)
def jetty(m):
    """Leads 8 m out over the water, along -z, to a lantern. A boat is tied to it."""
    for k in range(5 if m.detail else 16):
        step = 8.0 / (5 if m.detail else 16)
        m.box((1.5, 0.05, step * 0.93), (0, 0.32, 0.6 - step * (k + 0.5)), "grey_wood", tint=m.rng.uniform(0.85, 1.1))
    for x in (-0.68, 0.68):
        m.box((0.1, 0.12, 8.0), (x, 0.24, -3.4), "oak_dark")
        for z in (-1.2, -4.2, -7.2):
            m.lathe([(0.09, -0.5), (0.085, 0.75), (0, 0.79)], "oak_dark", (x, 0, z), sides=6, caps=False)
    m.beam((-0.68, 0.6, -7.2), (-0.68, 2.5, -7.2), 0.1, 0.1, "oak_dark", up=(0, 0, 1))
    m.beam((-0.75, 2.42, -7.2), (-0.1, 2.42, -7.2), 0.06, 0.06, "oak_dark")
    lantern(m, (-0.15, 2.40, -7.2), 1.5)
    with m.move((1.65, 0, -4.6), turn=(0, 5, 0)):  # the boat
        rings = [[(-w, 0.42 + rise, z), (-w * 0.7, 0.0 + rise * 0.6, z), (w * 0.7, 0.0 + rise * 0.6, z), (w, 0.42 + rise, z)] for z, w, rise in ((-1.9, 0.06, 0.18), (-1.2, 0.50, 0.06), (0, 0.68, 0), (1.2, 0.60, 0.02), (1.7, 0.42, 0.06))]
        m.loft(rings, "green_paint", caps=False, closed=False)
        m.loft([[(x * 0.95, y + 0.02, z) for x, y, z in ring][::-1] for ring in rings], "spruce", caps=False, closed=False)
        m.add(rings[-1], [[0, 1, 2, 3], [3, 2, 1, 0]], "white_paint")
        for z in (-0.7, 0.5, 1.3):
            m.box((1.1 if z < 1 else 0.95, 0.04, 0.24), (0, 0.30, z), "oak")
        m.rod((0.35, 0.36, -0.9), (0.25, 0.40, 1.5), 0.022, "beech", sides=4)
    lights_ground(m, 1.5, (0, 0, -6.6), high=0.36)
