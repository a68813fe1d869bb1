"""What things are made of. Every model takes its colours from here, so that 150 models look like one game."""

import os

CONTENT = os.environ.get("CONTENT", os.path.join(os.path.dirname(os.path.abspath(__file__)), "..", "..", "content"))

SHEET = 1024          # pixels; the sheet is 2 m long, so 512 pixels a metre
SHEET_METRES = 2.0
MEAN = .84            # brightness of every strip (sRGB); the kit divides by it, so that colours come out as written here

# Strips of the shared sheet, from the top: name, height in pixels. They are grey-white: the colour is the vertex colour.
# "edged" strips have worn borders and fit one board each; the others flow on.
STRIPS = [
    ("plank0", 64), ("plank1", 64), ("plank2", 64), ("plank3", 64),   # rough sawn
    ("board0", 64), ("board1", 64),                                   # planed
    ("end", 64), ("metal", 96), ("paint", 96), ("cloth", 64), ("leather", 64),
    ("straw", 64), ("stone", 64), ("fur", 64), ("rope", 32), ("plain", 32),
]
EDGED = {"plank", "board"}
CHOICE = {"plank": 4, "board": 2}

# name: strip, sRGB colour, roughness
STUFF = {
    "oak": ("plank", (.56, .43, .29), .85), "oak_dark": ("plank", (.36, .26, .17), .85),
    "spruce": ("plank", (.70, .56, .38), .85), "grey_wood": ("plank", (.52, .48, .42), .9),
    "beech": ("board", (.74, .56, .37), .55), "walnut": ("board", (.40, .27, .18), .5),
    "iron": ("metal", (.24, .24, .25), .5), "steel": ("metal", (.60, .61, .62), .38),
    "black_steel": ("metal", (.15, .155, .165), .42), "brass": ("metal", (.72, .56, .28), .35),
    "polymer": ("paint", (.115, .118, .125), .62), "tan": ("paint", (.60, .50, .36), .65), "olive": ("paint", (.33, .35, .22), .65),
    "rubber": ("plain", (.10, .10, .105), .85), "white_paint": ("paint", (.88, .88, .86), .35), "car_white": ("plain", (.86, .86, .85), .28),
    "red_paint": ("paint", (.62, .14, .11), .4), "blue_paint": ("paint", (.16, .28, .47), .4), "green_paint": ("paint", (.17, .33, .23), .45),
    "linen": ("cloth", (.84, .79, .68), .95), "red_cloth": ("cloth", (.60, .18, .14), .95), "green_cloth": ("cloth", (.25, .37, .24), .95),
    "leather": ("leather", (.40, .25, .15), .6), "straw": ("straw", (.70, .60, .40), .95), "rope": ("rope", (.66, .55, .38), .95),
    "stone": ("stone", (.58, .56, .52), .92), "glass_dark": ("plain", (.07, .085, .10), .08),
    "brick": ("stone", (.56, .33, .25), .92), "clay": ("paint", (.62, .40, .27), .55),
    "glass_lamp": ("plain", (.42, .46, .49), .10),
    "cloth_white": ("cloth", (.90, .88, .82), .95),
    "fur": ("fur", (1, 1, 1), .85), "skin": ("plain", (1, 1, 1), .7), "plain": ("plain", (1, 1, 1), .7),
}

# Materials. "Dinge" (the sheet) covers nearly everything and makes one draw of a whole prop.
# Surfaces larger than a board or a sheet of metal take a tiling picture: name, metres a repeat.
TILING = {
    "Putz": ("putz", 3.0), "Beton": ("beton", 3.0), "Bretter": ("bretter", 2.0), "Dachziegel": ("dachziegel", 2.0),
    "Waldboden": ("waldboden", 3.0), "Stahlplatte": ("stahlplatte", 3.0),
}
STUFF |= {
    "plaster": ("Putz", (.93, .90, .83), .92), "concrete": ("Beton", (1, 1, 1), .9), "floor": ("Bretter", (.62, .48, .33), .8),
    "glass": ("Glas", (1, 1, 1), .08), "leaf": ("Laub", (1, 1, 1), .9), "bark": ("Rinde", (1, 1, 1), .95),
    "roof": ("Dachziegel", (1, 1, 1), .85), "forest": ("Waldboden", (1, 1, 1), .95), "plate": ("Stahlplatte", (1, 1, 1), .5),
}
