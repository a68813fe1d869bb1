"""What things are made of. Every model takes its colours from here, so that 150 models look like one game."""

import os

CONTENT = os.environ.get("CONTENT", os.path.join(os.path.dirname(os.path.abspath(__file__)), "..", "..", "content"))

SHEET = 1024  # pixels; the sheet is 2 m long, so 512 pixels a metre
SHEET_METRES = 2.0
MEAN = 0.84  # brightness of every strip (sRGB); the kit divides by it, so that colours come out as written here

# Strips of the shared sheet, from the top: name, height in pixels. They are grey-white: the colour is the vertex colour.
# "edged" strips have worn borders and fit one board each; the others flow on.
STRIPS = [
    ("plank0", 64),
    ("plank1", 64),
    ("plank2", 64),
    ("plank3", 64),  # rough sawn
    ("board0", 64),
    ("board1", 64),  # planed
    ("end", 64),
    ("metal", 96),
    ("paint", 96),
    ("cloth", 64),
    ("leather", 64),
    ("straw", 64),
    ("stone", 64),
    ("fur", 64),
    ("rope", 32),
    ("plain", 32),
]
EDGED = {"plank", "board"}
CHOICE = {"plank": 4, "board": 2}

# name: strip, sRGB colour, roughness
STUFF = {
    "oak": ("plank", (0.56, 0.43, 0.29), 0.85),
    "oak_dark": ("plank", (0.36, 0.26, 0.17), 0.85),
    "spruce": ("plank", (0.70, 0.56, 0.38), 0.85),
    "grey_wood": ("plank", (0.52, 0.48, 0.42), 0.9),
    "beech": ("board", (0.74, 0.56, 0.37), 0.55),
    "walnut": ("board", (0.40, 0.27, 0.18), 0.5),
    "iron": ("metal", (0.24, 0.24, 0.25), 0.5),
    "steel": ("metal", (0.60, 0.61, 0.62), 0.38),
    "black_steel": ("metal", (0.15, 0.155, 0.165), 0.42),
    "brass": ("metal", (0.72, 0.56, 0.28), 0.35),
    "polymer": ("paint", (0.115, 0.118, 0.125), 0.62),
    "tan": ("paint", (0.60, 0.50, 0.36), 0.65),
    "olive": ("paint", (0.33, 0.35, 0.22), 0.65),
    "rubber": ("plain", (0.10, 0.10, 0.105), 0.85),
    "white_paint": ("paint", (0.88, 0.88, 0.86), 0.35),
    "car_white": ("plain", (0.86, 0.86, 0.85), 0.28),
    "red_paint": ("paint", (0.62, 0.14, 0.11), 0.4),
    "blue_paint": ("paint", (0.16, 0.28, 0.47), 0.4),
    "green_paint": ("paint", (0.17, 0.33, 0.23), 0.45),
    "linen": ("cloth", (0.84, 0.79, 0.68), 0.95),
    "red_cloth": ("cloth", (0.60, 0.18, 0.14), 0.95),
    "green_cloth": ("cloth", (0.25, 0.37, 0.24), 0.95),
    "leather": ("leather", (0.40, 0.25, 0.15), 0.6),
    "straw": ("straw", (0.70, 0.60, 0.40), 0.95),
    "rope": ("rope", (0.66, 0.55, 0.38), 0.95),
    "stone": ("stone", (0.58, 0.56, 0.52), 0.92),
    "glass_dark": ("plain", (0.07, 0.085, 0.10), 0.08),
    "brick": ("stone", (0.56, 0.33, 0.25), 0.92),
    "clay": ("paint", (0.62, 0.40, 0.27), 0.55),
    "glass_lamp": ("plain", (0.42, 0.46, 0.49), 0.10),
    "cloth_white": ("cloth", (0.90, 0.88, 0.82), 0.95),
    "blue_cloth": ("cloth", (0.22, 0.34, 0.50), 0.95),
    "canvas": ("plain", (0.90, 0.88, 0.82), 0.95),  # large cloth, on which a weave would be drawn out to waves
    "paint_plain": ("paint", (1, 1, 1), 0.45),
    "car_paint": ("plain", (1, 1, 1), 0.35),
    "metal_plain": ("metal", (1, 1, 1), 0.5),
    "fur": ("fur", (1, 1, 1), 0.85),
    "skin": ("plain", (1, 1, 1), 0.7),
    "plain": ("plain", (1, 1, 1), 0.7),
}

# Materials. "Dinge" (the sheet) covers nearly everything and makes one draw of a whole prop.
# Surfaces larger than a board or a sheet of metal take a tiling picture: name, metres a repeat.
TILING = {
    "Putz": ("putz", 3.0),
    "Beton": ("beton", 3.0),
    "Bretter": ("bretter", 2.0),
    "Dachziegel": ("dachziegel", 2.0),
    "Backstein": ("backstein", 2.0),
    "Waldboden": ("waldboden", 3.0),
    "Stahlplatte": ("stahlplatte", 3.0),
}
STUFF |= {
    "plaster": ("Putz", (0.93, 0.90, 0.83), 0.92),
    "concrete": ("Beton", (1, 1, 1), 0.9),
    "floor": ("Bretter", (0.62, 0.48, 0.33), 0.8),
    "glass": ("Glas", (1, 1, 1), 0.08),
    "leaf": ("Laub", (1, 1, 1), 0.9),
    "bloom": ("Beet", (1, 1, 1), 0.9),
    "bark": ("Rinde", (1, 1, 1), 0.95),
    "brick_wall": ("Backstein", (1, 1, 1), 0.92),
    "roof": ("Dachziegel", (1, 1, 1), 0.85),
    "forest": ("Waldboden", (1, 1, 1), 0.95),
    "plate": ("Stahlplatte", (1, 1, 1), 0.5),
}
