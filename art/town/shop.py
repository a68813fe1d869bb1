"""What stands in the airsoft shop: points of the town; heights come from the game."""

FITTINGS = dict(
    slatwalls=[
        {"from": [-758.25, -1162.8], "to": [-758.25, -1136.0], "front": [1, 0], "accessory_zone": [10, 15]},
        {"from": [-749.8, -1162.9], "to": [-728.0, -1162.9], "front": [0, 1], "accessory_zone": [8.5, 13.5]},
        {"from": [-753.5, -1150.5], "to": [-745.5, -1150.5], "front": [0, 1], "free": True, "accessory_zone": [3, 5]},
        {"from": [-731.5, -1150.5], "to": [-731.5, -1142.5], "front": [-1, 0], "free": True},
    ],
    counter={
        "from": [-743.4, -1157.6],
        "to": [-734.2, -1157.6],
        "front": [0, 1],
        "segments": ["theke_glas", "theke_glas", "theke_kasse", "theke_glas", "theke_glas"],
        "return_length": 2.2,
    },
    racks=[{"at": [x, z], "along": [1, 0]} for x in (-753, -748, -743.5) for z in (-1139.5, -1144.5)],
    props=[
        {"at": at, "face": face, "model": "puppe_militaer", "box": [0.6, 0.5, 1.8]}
        for at, face in (
            ([-742.5, -1135.2], [0, 1]),
            ([-734.4, -1135.2], [0.2, 1]),
            ([-727.4, -1136.6], [1, 0.6]),
            ([-752.4, -1162.3], [0.2, 1]),
        )
    ]
    + [{"at": [-727.0, -1157.5], "face": [-1, 0], "model": "zielscheiben_wand", "box": [1.6, 0.3, 1.6]}],
    signs=[
        {"text": "Kasse", "at": [-738.8, -1156.6], "face": [0, 1], "width": 2},
        {"text": "Gewehre", "at": [-749.5, -1147.5], "face": [0, 1], "width": 2.4},
        {"text": "Pistolen", "at": [-734.0, -1146.5], "face": [-1, 0], "width": 2.4},
        {"text": "Zubeh\u00f6r", "at": [-756.6, -1150.0], "face": [1, 0], "width": 2.4},
    ],
)
