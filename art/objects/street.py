"""Street furniture. What blocks people is written in the game, so outer sizes here must stay as they are."""
import math

import numpy as np

from kit import MATERIALS, model

TOWN = "objects/Stadt/"
MATERIALS["Laternenlicht"] = dict(color=(1.0, 0.85, 0.6), rough=0.3)  # the game lights it by night
MATERIALS["Fensterlicht"] = dict(rough=0.15)
MATERIALS["Schrift"] = dict(tex="schrift.png", rough=0.8, alphaMode="MASK")
MATERIALS["Scheibe"] = dict(color=(0.75, 0.85, 0.90, 0.18), rough=0.05, alphaMode="BLEND", doubleSided=True)

CONCRETE, METAL = dict(color=(0.72, 0.72, 0.70)), dict(color=(0.66, 0.68, 0.70))
GRANITE, CAST_IRON, WHITE = dict(color=(0.62, 0.62, 0.60)), dict(color=(0.17, 0.165, 0.16)), dict(color=(0.95, 0.95, 0.95))
LAMP_GREEN, BOLLARD_RED, SIGN_BLUE = dict(color=(0.20, 0.30, 0.25)), dict(color=(0.80, 0.10, 0.08)), dict(color=(0.05, 0.25, 0.70))
BUS_GREEN, BUS_YELLOW = dict(color=(0.05, 0.50, 0.25)), dict(color=(0.95, 0.80, 0.10))


def glass(m, size, at, **more):
    """Burns by night."""
    with m.named("Laternenlicht"):
        m.box(size, at, "plain", color=(1, 1, 1), shade=False, **more)


def pane(m, size, at, color=(0.16, 0.19, 0.22), **more):
    """Of a window, behind which somebody lights a lamp by night: the redder the glass, the brighter."""
    with m.named("Fensterlicht"):
        m.box(size, at, "plain", color=color, shade=False, **more)


def lights_ground(m, radius, at=(0, 0, 0), high=0.06, name="Lichtschein"):
    """What a small lamp shows of the ground round it; "Schneeschein": only while snow lies."""
    x, _, z = at
    corners = [(x + a * radius, high, z + b * radius) for a, b in ((-1, 1), (1, 1), (1, -1), (-1, -1))]
    with m.named(name):
        m.add(corners, [[0, 1, 2, 3]], "plain", uv=[[(0, 1), (1, 1), (1, 0), (0, 0)]], shade=False)


@model(TOWN + "laterne.glb", tris=(210, 70), seed=1)
def lamp(m):
    """4.6 m; taller ones are stretched."""
    m.lathe([(0.09, 0), (0.09, 0.7), (0.06, 0.78), (0.045, 4.6)], "green_paint", sides=8, **LAMP_GREEN)
    m.box((0.5, 0.10, 0.25), (0, 4.70, 0), "green_paint", taper=(0.8, 0.7), bevel=0.015, **LAMP_GREEN)
    glass(m, (0.42, 0.05, 0.2), (0, 4.63, 0), skip="+y")


@model(TOWN + "bank.glb", tris=(220, 80), seed=2)
def bench(m):
    for x in (-0.75, 0.75):
        m.box((0.14, 0.42, 0.42), (x, 0.21, 0), "stone", bevel=0.012, skip="-y", taper=(1, 0.86), **CONCRETE)
        m.box((0.3, 0.05, 0.5), (x, 0.025, 0), "stone", skip="-y", **CONCRETE)
    for k in range(3):
        m.box((1.9, 0.05, 0.105), (0, 0.465, -0.125 + 0.125 * k), "oak", bevel=0.006, color=(0.64, 0.57, 0.48))


@model(TOWN + "parkbank.glb", tris=(440, 180), seed=3)
def park_bench(m):
    """Iron sides, slats, a back; it looks towards -z."""
    for x in (-0.72, 0.72):
        m.tube([(x, 0, -0.24), (x, 0.42, -0.26), (x, 0.44, 0.16), (x, 0.86, 0.28)], 0.022, "iron", sides=5)
        m.tube([(x, 0, 0.22), (x, 0.42, 0.16)], 0.022, "iron", sides=5)
    for k in range(4):
        m.box((1.7, 0.035, 0.085), (0, 0.46, -0.24 + 0.105 * k), "oak", bevel=0.005)
    for k in range(3):
        m.box((1.7, 0.085, 0.03), (0, 0.58 + 0.115 * k, 0.185 + 0.034 * k), "oak", turn=(16, 0, 0), bevel=0.005)


@model(TOWN + "papierkorb.glb", tris=(130, 70), seed=4)
def waste_bin(m):
    m.rod((0, 0, 0), (0, 0.25, 0), 0.04, "iron", sides=6)
    m.lathe([(0.20, 0.18), (0.22, 0.93), (0.20, 0.93), (0.185, 0.5), (0, 0.5)], "iron", sides=12, worn=(1,))


@model(TOWN + "poller.glb", tris=(120, 70), seed=5)
def bollard(m):
    for k in range(4):
        m.lathe(
            [(0.05, k * 0.25), (0.05, k * 0.25 + 0.25)],
            "white_paint",
            sides=10,
            caps=False,
            **(BOLLARD_RED if k % 2 else {}),
        )
    m.lathe([(0.05, 1.0), (0.03, 1.02), (0, 1.025)], "red_paint", sides=10, caps=False, **BOLLARD_RED)


@model(TOWN + "betonpfosten.glb", tris=(50, 14), seed=6)
def concrete_post(m):
    m.box((0.18, 1.8, 0.18), (0, 0.9, 0), "stone", bevel=0.02, skip="-y", **CONCRETE)


@model(TOWN + "schirmstaender.glb", tris=(100, 60), seed=7)
def parasol_stand(m):
    m.lathe([(0.22, 0), (0.20, 0.08), (0.05, 0.10)], "stone", sides=12, **CONCRETE)
    m.rod((0, 0.08, 0), (0, 0.35, 0), 0.025, "white_paint", sides=6)


@model(TOWN + "verteiler.glb", tris=(240, 170), seed=8)
def utility_box(m):
    """Two doors with slits for air, a yellow warning, and a lid like a little roof."""
    m.box((0.9, 0.98, 0.4), (0, 0.53, 0), "white_paint", skip="-y+y", tint=0.88)
    m.box((0.92, 0.06, 0.42), (0, 0.03, 0), "stone", skip="-y")
    m.box((0.96, 0.035, 0.46), (0, 1.03, 0), "white_paint", tint=0.7)
    m.box((0.96, 0.05, 0.46), (0, 1.07, 0), "white_paint", taper=(0.86, 0.12), skip="-y", tint=0.88)
    m.box((0.84, 0.02, 0.07), (0, 1.10, 0), "steel", skip="-y")
    for x in (-0.40, -0.2, 0, 0.2, 0.40):
        for z in (-1, 1):
            m.beam((x, 1.048, 0.225 * z), (x * 0.86, 1.098, 0.03 * z), 0.018, 0.02, "white_paint", skip="-z+z", tint=0.95)
    m.box((0.012, 0.86, 0.006), (0, 0.53, -0.202), "black_steel", skip="+z")
    m.box((0.05, 0.12, 0.02), (0.08, 0.58, -0.208), "steel", skip="+z")
    m.box((0.17, 0.12, 0.006), (-0.22, 0.66, -0.202), "plain", color=(0.93, 0.72, 0.08), skip="+z")
    for k in range(0 if m.detail else 3):
        for x in (-0.23, 0.23):
            m.box((0.28, 0.014, 0.006), (x, 0.86 + 0.035 * k, -0.202), "black_steel", skip="+z")


@model(TOWN + "tonne.glb", tris=(210, 80), seed=9)
def household_bin(m):
    """White: the game gives it its colour."""
    white = dict(color=(1, 1, 1))
    m.box((0.50, 0.92, 0.56), (0, 0.54, 0.02), "paint_plain", taper=(1.14, 1.2), bevel=0.03, skip="-y", **white)
    m.box((0.60, 0.05, 0.72), (0, 1.025, 0), "paint_plain", bevel=0.02, turn=(-3, 0, 0), tint=1.0, **white)
    m.box((0.46, 0.04, 0.05), (0, 0.97, 0.37), "paint_plain", bevel=0.01, **white)
    for x in (-0.24, 0.24):
        m.lathe([(0.10, -0.025), (0.10, 0.025)], "rubber", (x, 0.10, 0.28), turn=(0, 0, 90), sides=10)


@model(TOWN + "baumscheibe.glb", tris=(140, 60), seed=10)
def tree_bed(m):
    m.box((1.6, 0.04, 1.6), (0, 0.02, 0), "stone", color=(0.22, 0.17, 0.12), skip="-y")
    for k in range(4):
        with m.move(turn=(0, 90 * k, 0)):
            m.box((1.75, 0.12, 0.12), (0, 0.06, 0.8), "stone", bevel=0.01, skip="-y", **GRANITE)


@model(TOWN + "kanaldeckel.glb", tris=(140, 60), seed=11, ground=False)
def manhole(m):
    m.lathe([(0.38, 0), (0.38, 0.010), (0.325, 0.012)], "stone", sides=18, caps=False, **GRANITE)
    m.lathe([(0.322, 0.010), (0, 0.010)], "iron", sides=18, caps=False, **CAST_IRON)
    for k in range(0 if m.detail else 4):
        m.box((0.44, 0.003, 0.03), (0, 0.0115, -0.15 + 0.1 * k), "iron", skip="-y", tint=1.3, **CAST_IRON)


def pole(m, high, radius=0.035):
    m.rod((0, 0, 0), (0, high, 0), radius, "steel", sides=7, **METAL)


@model(TOWN + "schild.glb", tris=(390, 210), seed=12)
def sign(m):
    """Blue disc for cyclists and walkers."""
    pole(m, 2.6)
    m.lathe(
        [(0.32, -0.008), (0.32, 0.006), (0, 0.006)],
        "white_paint",
        (0, 2.35, -0.045),
        turn=(-90, 0, 0),
        sides=20,
        caps=False,
    )
    m.lathe([(0.30, 0), (0, 0)], "blue_paint", (0, 2.35, -0.054), turn=(-90, 0, 0), sides=20, caps=False, **SIGN_BLUE)
    m.lathe([(0.32, 0), (0, 0)], "steel", (0, 2.35, -0.036), turn=(90, 0, 0), sides=20, caps=False)
    with m.move((0, 2.35, -0.057)):
        white = dict(kind="white_paint", skip="+z")
        line = lambda a, b, wide: m.beam((*a, 0), (*b, 0), 0.004, wide, up=(a[1] - b[1], b[0] - a[0], 0), kind="white_paint")
        m.box((0.58, 0.014, 0.004), (0, 0, 0), **white)
        m.lathe([(0.034, 0), (0, 0.001)], "white_paint", (0, 0.232, 0), turn=(-90, 0, 0), sides=10, caps=False)
        line((0, 0.19), (0, 0.08), 0.062)  # somebody who walks
        line((0.012, 0.11), (0.055, 0.022), 0.026)
        line((-0.012, 0.11), (-0.050, 0.022), 0.026)
        line((0.02, 0.18), (0.075, 0.115), 0.020)
        for s in (-1, 1):  # above somebody's bicycle
            m.lathe([(0.074, 0), (0.058, 0.001)], "white_paint", (s * 0.105, -0.135, 0), turn=(-90, 0, 0), sides=14, caps=False)
        frame = [(-0.105, -0.135), (-0.05, -0.055), (0.07, -0.055), (0.0, -0.135), (-0.105, -0.135)]
        for a, b in () if m.detail else [*zip(frame, frame[1:]), ((0.105, -0.135), (0.062, -0.03)), ((0.062, -0.03), (0.095, -0.03)), ((0, -0.135), (-0.055, -0.035))]:
            line(a, b, 0.013)
    m.box((0.45, 0.18, 0.015), (0, 1.95, -0.045), "white_paint", bevel=0.003)


@model(TOWN + "strassenschild.glb", tris=(90, 40), seed=13)
def street_name(m):
    """The game writes the name on both faces, so the board stands on its post."""
    pole(m, 2.3)
    m.box((1.1, 0.22, 0.03), (0, 2.4, 0), "white_paint", bevel=0.006)


@model(TOWN + "haltestelle.glb", tris=(260, 130), seed=14)
def bus_stop(m):
    pole(m, 2.8, 0.04)
    for s in (-1, 1):
        m.lathe(
            [(0.22, 0), (0.22, 0.015), (0, 0.015)],
            "white_paint",
            (0, 2.65, 0),
            turn=(90 * s, 0, 0),
            sides=18,
            caps=False,
            **BUS_YELLOW,
        )
        m.box((0.17, 0.17, 0.004), (0, 2.65, s * 0.019), "green_paint", skip="-z" if s > 0 else "+z", **BUS_GREEN)
    m.box((0.30, 0.40, 0.03), (0, 2.1, -0.05), "green_paint", bevel=0.005, **BUS_GREEN)
    m.box((0.28, 0.35, 0.04), (0, 1.5, -0.05), "white_paint", bevel=0.005)


@model(TOWN + "wartehaus.glb", tris=(420, 200), seed=15)
def shelter(m):
    """4 m long, open towards -z; the game stretches it."""
    for x in (-1.97, 1.97):
        for z in (-0.72, 0.72):
            m.box((0.06, 2.4, 0.06), (x, 1.2, z), "steel", skip="-y", **METAL)
    m.box((4.3, 0.08, 1.8), (0, 2.44, 0), "steel", bevel=0.02, **METAL)
    m.box((4.1, 0.05, 0.05), (0, 2.37, -0.72), "steel", **METAL)
    with m.named("Scheibe"):
        m.card((-1.94, 0.15, 0.74), (1.94, 0.15, 0.74), (1.94, 2.35, 0.74), (-1.94, 2.35, 0.74), "plain", shade=False)
        for x in (-1.97, 1.97):
            m.card((x, 0.15, -0.69), (x, 0.15, 0.69), (x, 2.35, 0.69), (x, 2.35, -0.69), "plain", shade=False)
    for k in range(3):
        m.box((2.8, 0.06, 0.12), (0, 0.45, 0.31 + 0.14 * k), "white_paint", bevel=0.005, **WHITE)
    for x in (-1.2, 1.2):
        m.box((0.05, 0.42, 0.34), (x, 0.21, 0.45), "steel", skip="-y+y", **METAL)
    m.box((0.62, 0.9, 0.04), (1.45, 1.45, 0.70), "white_paint", bevel=0.006)


@model(TOWN + "busschrift.glb", tris=(4,), seed=16, ground=False)
def bus_letters(m):
    """Flat on the road, tops towards -z; narrow, to fit a lane; an em (104 of 128 pixels) is 1.536 m."""
    with m.named("Schrift"):
        m.card(
            (-1.6, 0.004, 0.945),
            (1.6, 0.004, 0.945),
            (1.6, 0.004, -0.945),
            (-1.6, 0.004, -0.945),
            "plain",
            uv=[(0, 1), (1, 1), (1, 0), (0, 0)],
            color=(0.92, 0.92, 0.9),
        )


@model(TOWN + "briefkasten.glb", tris=(80, 50), seed=17)
def letter_box(m):
    yellow = dict(color=(0.88, 0.70, 0.12))
    m.box((0.10, 0.75, 0.10), (0, 0.375, 0.05), "steel", skip="-y")
    m.box((0.55, 0.62, 0.38), (0, 1.05, 0), "paint_plain", bevel=0.04, taper=(1, 0.86), **yellow)
    m.box((0.40, 0.035, 0.02), (0, 1.23, -0.172), "rubber", skip="+z")
    m.box((0.30, 0.16, 0.01), (0, 1.02, -0.186), "white_paint", skip="+z")


@model(TOWN + "litfasssaeule.glb", tris=(290, 170), seed=18)
def poster_column(m):
    m.lathe([(0.68, 0), (0.68, 0.28), (0.62, 0.32)], "stone", sides=16, caps=False)
    m.lathe([(0.62, 0.32), (0.62, 2.6)], "plain", sides=16, caps=False, color=(0.78, 0.76, 0.70))
    m.lathe(
        [(0.62, 2.6), (0.74, 2.66), (0.74, 2.74), (0.35, 3.0), (0.05, 3.25), (0, 3.27)],
        "green_paint",
        sides=16,
        caps=False,
        worn=(1,),
    )
    tones = [
        (0.62, 0.22, 0.16),
        (0.85, 0.80, 0.62),
        (0.20, 0.34, 0.46),
        (0.72, 0.55, 0.20),
        (0.30, 0.42, 0.28),
        (0.86, 0.86, 0.84),
        (0.42, 0.24, 0.36),
    ]
    for k in range(7 if not m.detail else 4):  # posters follow the curve
        a0, wide, y, tall = k * 0.9, 0.62, 0.75 + 0.25 * (k % 3), 1.15 - 0.2 * (k % 2)
        at = [(math.cos(a0 + wide * i / 2) * 0.628, math.sin(a0 + wide * i / 2) * 0.628) for i in range(3)]
        pts = [(x, y + h, z) for h in (0, tall) for x, z in at]
        m.add(pts, [[1, 0, 3, 4], [2, 1, 4, 5]], "plain", color=tones[k], crease=60)


@model(TOWN + "fahrrad.glb", tris=(420, 210), seed=19)
def bicycle(m):
    """Leans nowhere, front towards -z."""
    paint = dict(color=[(0.30, 0.42, 0.52), (0.5, 0.2, 0.16)][0])
    for z in (-0.53, 0.53):
        m.lathe(
            [(0.325, -0.016), (0.345, 0), (0.325, 0.016)],
            "rubber",
            (0, 0.345, z),
            turn=(0, 0, 90),
            sides=16,
            caps=False,
        )
        m.lathe([(0.322, 0.012), (0.322, -0.012)], "steel", (0, 0.345, z), turn=(0, 0, 90), sides=16, caps=False)
        for k in range(0 if m.detail else 4):
            a = k * math.pi / 4
            d = np.array([0, math.cos(a), math.sin(a)]) * 0.32
            m.beam((0, 0.345, z) + d, (0, 0.345, z) - d, 0.004, 0.004, "steel", skip="-z+z")
    frame = [
        ((0, 0.33, 0.08), (0, 0.80, 0.20)),
        ((0, 0.33, 0.08), (0, 0.74, -0.34)),
        ((0, 0.72, 0.18), (0, 0.78, -0.34)),
        ((0, 0.33, 0.08), (0, 0.345, 0.53)),
        ((0, 0.74, 0.19), (0, 0.345, 0.53)),
        ((0, 0.92, -0.30), (0, 0.345, -0.53)),
    ]
    for a, b in frame:
        m.rod(a, b, 0.016, "paint_plain", sides=5, caps=False, **paint)
    m.box((0.15, 0.05, 0.26), (0, 0.86, 0.22), "leather", bevel=0.015, taper=(0.9, 0.9))
    m.tube(
        [(-0.28, 0.98, -0.16), (-0.22, 1.0, -0.30), (0.22, 1.0, -0.30), (0.28, 0.98, -0.16)], 0.013, "steel", sides=5
    )


@model(TOWN + "fahrradstaender.glb", tris=(1000, 550), seed=20)
def bicycle_stand(m):
    for x in (-0.9, 0.0, 0.9):
        m.tube(
            [(x, 0, -0.35), (x, 0.72, -0.35), (x, 0.80, -0.25), (x, 0.80, 0.25), (x, 0.72, 0.35), (x, 0, 0.35)],
            0.022,
            "steel",
            sides=5,
            caps=False,
        )
    for x, c in ((-0.68, 0.30), (0.22, 0.55)):
        with m.move((x, 0, 0), turn=(0, 0, 3)):
            bicycle(m)
