#!/usr/bin/env python3
"""Takes the start pictures and the README's in the game's own scenes: take.py build/wendelmoor [start easter ...]

Who stands in a picture is told by its file in stages/, which game/app/previews/stage.h explains."""
import os
import pathlib
import subprocess
import sys
import tempfile

HERE = pathlib.Path(__file__).parent
TEXTURES = HERE.parents[1] / "content/textures"
MARKET = "town --deserted --eye=-322.96,1.6,-666.85 --at=-285.96,%s,-710.85"

# Scene and switches; the first three are start pictures.
PICTURES = {
    "start": MARKET % 4.2 + " --view=58 --hour=16.5 --date=2027-06-12",
    "christmas": MARKET % 5.2 + " --view=62 --hour=20.45 --date=2026-12-12 --weather=klar --weather-cover=1",
    "easter": "town --eye=183.5,1.6,-58.5 --at=170,2.5,-60.5 --view=60 --hour=17.6 --date=2027-04-14",
    "dungeon": "map --map=Dungeon --arc=300",
    "village": "map --map=Zeitreise --at=-14,1.7,3 --look=8,2.9,4 --people --hour=17.6",
    "rain": "town --eye=-124,1.65,60 --at=-131,2.4,-4 --view=60 --hour=13 --date=2027-10-03 --weather=regnet",
}
START = {"start": "splash.png", "christmas": "splash_weihnacht.webp", "easter": "splash_ostern.webp"}


def take(program, name, path):
    scene, *switches = PICTURES[name].split()
    stage = HERE / "stages" / f"{name}.json"
    if stage.exists():
        switches.append(f"--stage={stage}")
    look = ["--quality=high", "--size=1920x1080", "--wait=30", f"--shot={path}"]
    own = os.environ | {"WENDELMOOR_HOME": str(path.parent)}  # nobody's own settings
    subprocess.run([program, "--scene", scene, "--", *switches, *look], check=True, capture_output=True, env=own)


def main(program, names):
    with tempfile.TemporaryDirectory() as folder:
        for name in names or PICTURES:
            path = pathlib.Path(folder) / f"{name}.png"
            take(program, name, path)
            if name in START:
                subprocess.run(["convert", path, "-quality", "84", TEXTURES / START[name]], check=True)
        if not names:  # the README shows them all, two in a row
            tiles = [pathlib.Path(folder) / f"{name}.png" for name in PICTURES]
            tile = ["-tile", "2x", "-geometry", "640x360+2+2", "-quality", "86"]
            subprocess.run(["montage", *tiles, *tile, HERE / "wendelmoor.jpg"], check=True)


main(str(pathlib.Path(sys.argv[1]).resolve()), sys.argv[2:])
