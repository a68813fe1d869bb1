#!/usr/bin/env python3
"""Takes the start pictures in the town and adds the season: start_pictures.py build/wendelmoor"""
import math
import pathlib
import random
import subprocess
import sys
import tempfile

OUT = pathlib.Path(__file__).parents[2] / "content/textures"
WIDTH, HEIGHT = 1920, 1080


def photo(program, path, hour):
    """The market square at that hour of the day."""
    switches = ["--people", "--place=market", f"--hour={hour}", f"--shot={path}", "--wait=4", f"--size={WIDTH}x{HEIGHT}"]
    subprocess.run([program, "--scene", "town", "--", *switches], check=True, capture_output=True)


def svg(body, defs=""):
    return f'<svg xmlns="http://www.w3.org/2000/svg" width="{WIDTH}" height="{HEIGHT}"><defs>{defs}</defs>{body}</svg>'


def snow():
    draw = random.Random(24)
    flakes = ""
    for _ in range(900):
        near = draw.random() ** 4
        flakes += (
            f'<circle cx="{draw.uniform(0, WIDTH):.0f}" cy="{draw.uniform(0, HEIGHT):.0f}" r="{1.2 + 6 * near:.1f}" '
            f'fill="#fff" opacity="{0.85 - 0.5 * near:.2f}"/>'
        )
    ground = f'<rect y="{HEIGHT * 0.56}" width="{WIDTH}" height="{HEIGHT * 0.44}" fill="url(#ground)"/>'
    defs = (
        '<linearGradient id="ground" x2="0" y2="1"><stop offset="0" stop-color="#dfe9ff" stop-opacity=".05"/>'
        '<stop offset="1" stop-color="#dfe9ff" stop-opacity=".45"/></linearGradient>'
    )
    return svg(ground + flakes, defs)


def egg(x, y, size, color, turn, stripes):
    shape = f"M0 {-size * 1.3} C{size * 0.8} {-size * 1.3} {size} {-size * 0.2} {size} {size * 0.2} A{size} {size} 0 0 1 {-size} {size * 0.2} C{-size} {-size * 0.2} {-size * 0.8} {-size * 1.3} 0 {-size * 1.3}Z"
    name = f"e{x}_{y}".replace(".", "_").replace("-", "m")
    bands = "".join(
        f'<path d="M{-size} {band * size} q{size / 2} {size * 0.25} {size} 0 t{size} 0" fill="none" stroke="#fff" '
        f'stroke-width="{size * 0.13}" opacity=".85"/>'
        for band in stripes
    )
    return (
        f'<ellipse cx="{x}" cy="{y + size * 1.15}" rx="{size * 1.2}" ry="{size * 0.25}" fill="#000" opacity=".35"/>'
        f'<clipPath id="{name}"><path d="{shape}"/></clipPath>'
        f'<g transform="translate({x} {y}) rotate({turn})"><path d="{shape}" fill="{color}"/>'
        f'<g clip-path="url(#{name})">{bands}</g><path d="{shape}" fill="url(#round)"/></g>'
    )


def eggs():
    draw = random.Random(7)
    colors = ["#e8574a", "#f0b429", "#4fa3d9", "#6fbf5a", "#b06fd0", "#f08fb0"]
    body = ""
    for i in range(13):
        x = 60 + i * 150 + draw.uniform(-40, 40)
        size = draw.uniform(24, 36)
        y = HEIGHT - 48 - 16 * math.sin(i * 1.7)
        body += egg(round(x), round(y), round(size), colors[i % 6], round(draw.uniform(-25, 25)), [-0.5, 0, 0.5])
    defs = (
        '<radialGradient id="round" cx=".35" cy=".3" r=".8"><stop offset="0" stop-color="#fff" stop-opacity=".45"/>'
        '<stop offset=".45" stop-color="#fff" stop-opacity="0"/><stop offset="1" stop-opacity=".45"/></radialGradient>'
    )
    return svg(body, defs)


def main(program):
    with tempfile.TemporaryDirectory() as folder:
        folder = pathlib.Path(folder)

        def make(name, hour, grade, overlay=None):
            picture = folder / "photo.png"
            photo(program, picture, hour)
            layers = []
            if overlay:
                subprocess.run(["rsvg-convert", "-o", folder / "overlay.png"], input=overlay.encode(), check=True)
                layers = [folder / "overlay.png", "-composite"]
            subprocess.run(["convert", picture, *grade, *layers, "-quality", "88", OUT / name], check=True)

        make("splash.webp", 19.4, ["-gamma", "1.15"])
        make("splash_weihnacht.webp", 17.8, ["-modulate", "105,55", "-fill", "#27406e", "-colorize", "18"], snow())
        make("splash_ostern.webp", 9.5, ["-modulate", "104,115"], eggs())


main(str(pathlib.Path(sys.argv[1]).resolve()))
