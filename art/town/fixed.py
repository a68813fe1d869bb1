"""Coordinates that the game's code counts on. Never edit."""
from geo import rect, unit
from shapely.geometry import box, Polygon, LineString

PLAYFIELD = (-239.0, -128.3, 238.7, 129.7)  # the detailed ground texture spans it, on hills too
BAKED = (-299.0, -188.3, 298.7, 189.7)  # the vegetation streamer leaves it empty
BAKED_AREAS = [(-145, -1459, -65, -1379), (-745, -966, -665, -886)]  # these too
AREA = (-115, 5, -15, 105)  # no garden fences
AREA_STREET = (-135, -70, 25, 5)  # none here either
STYLE_ZONES = [
    ((-130, -34, 1, -2), "grau"),
    ((-92, 10, -70, 66), "grau"),
    ((-58, 22, 37, 48), "weiss"),
    ((-78, 82, -52, 106), "putz"),
    ((-140, -115, 35, -63), "rosa"),
]  # facade styles, first match wins
MIRROR = (-751.0, -1162.25)  # glass faces +z
# Ten buildings above the garage (centre, axis, half length, half depth), aisle direction, corner flag
GARAGE = [
    ((-67.79, -145.36), (0.986, -0.168), 12.48, 8.9, (1, 0), 0),
    ((-96.19, -140.52), (0.986, -0.168), 15.93, 8.9, (1, 0), 0),
    ((-122.15, -143.12), (-0.107, -0.994), 11.35, 8.9, (0, 1), 1),
    ((-118.65, -110.66), (-0.107, -0.994), 21.0, 8.9, (0, 1), 0),
    ((-115.11, -77.70), (-0.107, -0.994), 11.85, 8.9, (1, 0), 1),
    ((-98.05, -79.05), (0.992, -0.129), 7.56, 8.9, (1, 0), 0),
    ((-72.70, -82.34), (0.992, -0.129), 17.6, 8.9, (1, 0), 0),
    ((-41.18, -81.98), (0.985, -0.171), 13.09, 8.9, (1, 0), 0),
    ((-15.80, -94.19), (0.977, -0.214), 13.82, 8.9, (1, 0), 0),
    ((8.08, -96.45), (0.968, -0.249), 9.4, 8.9, (1, 0), 0),
]
RAMPS = [
    ((-72.25, -62.13), (-0.129, -0.992), 6.4, 9.8),
    ((-7.01, -75.44), (-0.214, -0.977), 6.4, 9.9),
    ((-92.53, -159.47), (0.172, 0.985), 6.4, 9.275),
]
STAIRS = [
    ((-43.73, -90.57), (-0.171, -0.985)),
    ((17.93, -95.89), (0.968, -0.249)),
    ((-75.42, -135.03), (0.168, 0.986)),
    ((-108.52, -99.68), (0.994, -0.107)),
]
GREEN = (-56.8, 28.0, -47.8, 38.6)  # green house, front north
LAWN_FENCE = ((-50.1, 22.3), (-60.15, 18.6))  # of its garden


def garage_rects():
    return [rect(c, unit(a), l, d) for c, a, l, d, _, _ in GARAGE]


def ramp_open(i):
    """Open part of a ramp with its side walls (the ground hole)."""
    s, d, w, o = RAMPS[i]
    d = unit(d)
    return rect((s[0] + d[0] * o / 2, s[1] + d[1] * o / 2), d, o / 2 + 0.05, w / 2 + 0.3)


def ramp_full(i):
    s, d, w, o = RAMPS[i]
    d, l = unit(d), o / 0.85
    return rect((s[0] + d[0] * l / 2, s[1] + d[1] * l / 2), d, l / 2, w / 2 + 0.3)


def stair_box(i):
    f, u = STAIRS[i]
    u = unit(u)
    c = (f[0] + u[0] * 1.5, f[1] + u[1] * 1.5)
    return rect(c, (u[1], -u[0]), 3.6, 1.5)


def green_plan(e, n):
    """Plan point of the green house (e west from the inner east wall, n south from the inner front wall) to the world."""
    return (GREEN[2] - 0.3 - e, GREEN[1] + 0.3 + n)


def green_plot():
    """What the green house's hand-made garden covers, neighbour's entrance included."""
    a = green_plan(11.2, -6.3)
    b = green_plan(-5.7, GREEN[3] - GREEN[1] - 0.3 + 8.2)
    return box(a[0], a[1], b[0], b[1])


def green_bare():
    """Rectangles of that garden where no grass grows: e from and to, n from and to."""
    s = GREEN[3] - GREEN[1] - 0.3  # outer face of the back wall
    for e0, e1, n0, n1 in (
        (-5, 5.9, -1.7, -0.3), (-3.1, 2.6, -6.1, -1.6), (2.5, 5.9, -5.5, -0.3), (5.95, 8.15, -7.3, -5.1),
        (9, 10.6, 0, 3.6), (9.1, 10.4, 6, 9.8),
        (3.5, 8.7, s, s + 3.8), (-0.1, 3.9, s, s + 3.3), (0.3, 3.9, s + 3.3, s + 7.9), (7.95, 10.65, s + 5.15, s + 7.85),
    ):  # fmt: skip
        yield box(*green_plan(e1, n0), *green_plan(e0, n1))


CHURCH_YARD = box(90.75, 27, 97.75, 38)  # paved by the church itself
