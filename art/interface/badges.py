#!/usr/bin/env python3
"""Draws the icons of the souvenir badges from what content/data/andenken.cfg says about their shape and colours."""
import json, math, pathlib, re, subprocess

ROOT = pathlib.Path(__file__).parents[2]
OUT = ROOT / "content/textures/andenken"
INK = "#12161b"


def read_badges():
    badges, section = {}, None
    for line in (ROOT / "content/data/andenken.cfg").read_text(encoding="utf-8").splitlines():
        if header := re.match(r"\[(.+)\]", line):
            section = badges[header[1]] = {}
        elif (value := re.match(r"(\w+) = (.+)", line)) and section is not None:
            section[value[1]] = json.loads(value[2])
    return badges


def mixed(color, other, share):
    a, b = (tuple(int(c[i:i + 2], 16) for i in (1, 3, 5)) for c in (color, other))
    return "#%02x%02x%02x" % tuple(round(x + (y - x) * share) for x, y in zip(a, b))


def outline(form, w, h):
    if form == "eckig":
        return [(-w, -h), (w, -h), (w, h), (-w, h)]
    if form == "raute":
        return [(0, -h), (w, 0), (0, h), (-w, 0)]
    if form == "schild":
        return [(-w, h), (w, h), (w, 0)] + [(math.cos(math.pi * k / 12) * w, -math.sin(math.pi * k / 12) * h) for k in range(1, 12)] + [(-w, 0)]
    return [(math.cos(math.tau * k / 48) * w, math.sin(math.tau * k / 48) * h) for k in range(48)]


def symbol(name):
    if name == "stern":
        return [[(math.cos(math.pi / 2 + math.pi * k / 5) * (.13 if k % 2 else .3), math.sin(math.pi / 2 + math.pi * k / 5) * (.13 if k % 2 else .3)) for k in range(10)]]
    if name == "winkel":
        one = [(-.28, -.12), (0, .1), (.28, -.12), (.28, -.02), (0, .2), (-.28, -.02)]
        return [one, [(x, y - .16) for x, y in one]]
    if name == "kristall":
        parts = []
        for angle, length, half in ((-.5, .36, .07), (.5, .34, .07), (0, .42, .085)):
            dx, dy = math.sin(-angle), math.cos(angle)
            sx, sy = dy, -dx
            parts.append([(-sx * half, -.2 - sy * half), (sx * half, -.2 + sy * half), (dx * length + sx * half * .6, -.2 + dy * length + sy * half * .6), (dx * (length + .07), -.2 + dy * (length + .07)), (dx * length - sx * half * .6, -.2 + dy * length - sy * half * .6)])
        return parts
    if name == "stein":
        return [[(math.cos(math.tau * k / 9 + .2) * .27 * (.8 + .4 * abs(math.sin(2.3 * k))), math.sin(math.tau * k / 9 + .2) * .27 * (.8 + .4 * abs(math.sin(2.3 * k))) * .85) for k in range(9)]]
    if name == "schnur":
        return [[(math.cos(math.tau * k / 24) * .26, .06 + math.sin(math.tau * k / 24) * .26) for k in range(24)], [(-.05, -.14), (.05, -.14), (.08, -.36), (-.08, -.36)]]
    if name == "wappen":
        return [[(-.22, .22), (.22, .22), (.22, -.02)] + [(.22 * math.cos(math.pi * k / 8), -.02 - .26 * math.sin(math.pi * k / 8)) for k in range(1, 8)] + [(-.22, -.02)]]
    return []


def path(points, scale=104):
    return "M" + " L".join(f"{64 + x * scale:.1f} {64 - y * scale:.1f}" for x, y in points) + "z"


def draw(badge):
    cloth, rim, metal = badge.get("stoff", "#475f38"), badge.get("rand", "#e6d9a6"), badge.get("symbol_farbe", "#f2dc6e")
    form, w, h = badge.get("form", "rund"), badge.get("breite", 1) * .5, badge.get("hoehe", 1) * .5
    size = min(1, 1.0 / (2 * h))
    threads = "".join(f'<path d="M0 {y}L128 {y - 40}" stroke="#fff" stroke-opacity=".06" stroke-width="2"/>' for y in range(0, 180, 6))
    body = f'<path d="{path(outline(form, w, h))}" fill="url(#rim)" stroke="{INK}" stroke-width="4" stroke-linejoin="round"/>'
    inner = path(outline(form, w - .065, h - .065 * (1.3 if form == "raute" else 1)))
    body += f'<clipPath id="in"><path d="{inner}"/></clipPath><path d="{inner}" fill="url(#cloth)" stroke="{INK}" stroke-opacity=".5" stroke-width="2.5" stroke-linejoin="round"/><g clip-path="url(#in)">{threads}</g>'
    for part in symbol(badge.get("symbol", "")):
        shape = path(part)
        hole = badge["symbol"] == "schnur" and len(part) > 10
        paint = 'fill="none" stroke="url(#metal)" stroke-width="9"' if hole else f'fill="url(#metal)" stroke="{INK}" stroke-width="2.5"'
        if hole:
            body += f'<path d="{shape}" fill="none" stroke="{INK}" stroke-width="14"/>'
        body += f'<path d="{shape}" {paint} stroke-linejoin="round"/>'
    body += '<path d="M30 44q10-16 28-20" fill="none" stroke="#fff" stroke-opacity=".3" stroke-width="4" stroke-linecap="round" clip-path="url(#in)"/>'
    tones = "".join(f'<linearGradient id="{name}" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="{mixed(color, "#ffffff", .25)}"/><stop offset="1" stop-color="{mixed(color, "#000000", .3)}"/></linearGradient>' for name, color in (("cloth", cloth), ("rim", rim), ("metal", metal)))
    return f'<svg xmlns="http://www.w3.org/2000/svg" width="128" height="128" viewBox="0 0 128 128"><defs>{tones}</defs><g transform="translate({64 - 64 * size} {64 - 64 * size}) scale({size})">{body}</g></svg>'


OUT.mkdir(parents=True, exist_ok=True)
badges = read_badges()
for name, badge in badges.items():
    subprocess.run(["rsvg-convert", "-w", "128", "-h", "128", "-o", str(OUT / f"{name}.png")], input=draw(badge).encode(), check=True)
print(len(badges), "badges")
