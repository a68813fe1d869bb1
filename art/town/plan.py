"""The plan of Wendelmoor: only data. Everything else follows from it.
x east, z south, metres. Bearings are compass degrees (0 north, 90 east): the side the thing's front looks to."""
# fmt: off
import math
from fixed import GARAGE, GREEN
WORLD = (-1200.0, -1600.0, 848.0, 448.0)
# class: carriageway, pavement, surface, lamp spacing, lamp height (0 = none)
CLASS = {"haupt": (7.5, 2.6, "asphalt", 32, 6.5), "sammel": (6.5, 2.2, "asphalt", 30, 5.5), "wohn": (5.5, 1.7, "asphalt", 30, 4.6),
         "spiel": (4.6, 0.0, "pflaster", 28, 4.6), "gasse": (4.2, 0.0, "pflaster", 24, 4.6), "weg": (2.4, 0.0, "gehweg", 42, 4),
         "feld": (3.0, 0.0, "kies", 55, 4)}
BAY = 2.15                        # width of a parking strip
STREETS, SITES, KINDS, HOUSES, ROWS, AREAS, PARKING, GARAGES, TREES = [], [], [], [], [], [], [], [], []


def pairs(v): return list(zip(v[::2], v[1::2]))
def S(name, cls, *xz, head=False, parking=0):        # parking: strip for cars on the left (1) or right (-1) of its direction
    STREETS.append(dict(name=name, cls=cls, pts=pairs(xz), head=head, parking=parking))
def site(kind, *xz): SITES.append((kind, pairs(xz)))                    # no automatic streets and lots inside
def kind(k, *xz): KINDS.extend((x, z, k) for x, z in pairs(xz))                 # use of the blocks that hold these points
def house(name, use, x, z, bearing, w, d, h, **o): HOUSES.append(dict(name=name, use=use, x=x, z=z, b=bearing, w=w, d=d, h=h, **o))
def row(name, x, z, bearing, n, w, d, h, front=5, back=14):      # n equal houses side by side, middle of the row at x, z; garden depths
    ROWS.append(dict(name=name, x=x, z=z, b=bearing, n=n, w=w, d=d, h=h, front=front, back=back))
def area(kind, *xz, curve=False, buf=0): AREAS.append((kind, pairs(xz), curve, buf))   # ground, later ones on top
def path(kind, width, *xz): AREAS.append((kind, pairs(xz), True, width / 2))
def band(width, *xz): AREAS.append(("band", pairs(xz), False, width / 2))             # a line of red setts in the paving
def park(x, z, bearing, n, both=False, fill=0.6): PARKING.append((x, z, bearing, n, both, fill))   # n bays 2.5 m wide side by side; front = aisle side
def garages(x, z, bearing, n): GARAGES.append((x, z, bearing, n))
def trees(art, r, spacing, *xz): TREES.append((art, r, spacing, pairs(xz)))    # along a line


# ------------------------------------------------------------------ through roads and collectors
S("Hannoversche Straße", "haupt", 848, 262, 700, 205, 540, 130, 420, 40, 350, -70, 318, -170, 270, -290, 190, -390, 70, -470, -70, -535, -190, -585, -290, -625)
S("Hauptstraße", "haupt", -290, -625, -380, -680, -470, -760, -560, -860, -625, -960, -655, -1040, -672, -1120, -690, -1220, -735, -1330, -820, -1450, -900, -1600)
S("Bremer Straße", "haupt", -1200, -560, -1000, -590, -800, -640, -620, -690, -440, -735)
S("Celler Straße", "haupt", -290, -625, -220, -700, -130, -790, 10, -870, 200, -940, 430, -1010, 640, -1060, 848, -1090)
S("Torfstraße", "sammel", 318, -170, 245, -127, 190, -119, 130, -110, 75, -94, 30, -80.5, -5.8, -69.9, -38, -62.0, -71.5, -56.5, -104, -52.7,
  -136.4, -49.5, -180, -45, -239, -40, -340, -30, -470, -45, -620, -90, -760, -170, -900, -290, -985, -420, -1010, -590)
S("Schulstraße", "sammel", -148.6, -163, -158, -230, -175, -310, -200, -400, -235, -500, -290, -625)
S("Heidkamp", "wohn", -148.6, -163, -143, -110, -136.4, -49.5, -132, -20, -131, -4, -128, 40, -124, 85, -118, 125, -110, 175, -104, 222)
S("Lindenallee", "sammel", 100, 233, 88, 180, 82, 128, 76, 100, 70, 60, 66, 16, 66, -20, 68, -60, 69, -92, 62, -140, 52, -185, 40, -250, 34, -330, 60, -466)
S("Am Südfeld", "sammel", -620, -90, -580, 40, -470, 140, -330, 190, -210, 215, -104, 222, 100, 233, 260, 232, 420, 205, 540, 130)
# ------------------------------------------------------------------ play field
S("Moorstraße", "wohn", -148.4, -158.6, -120, -161.4, -93.2, -164.4, -40, -173, 10, -181.5, 53, -188, parking=1)
S("Ginsterweg", "wohn", -131, -4, -110, -1.5, -90, 3, -75, 8.4, -58.6, 14.5, -49, 17.3, -38, 17.8, 0, 17.7, 40, 17.3, 66, 16)
S("Schulweg", "wohn", 66, 16, 110, 12, 160, 5, 215, 4, 270, 12, 330, 8, 396, 14)
S("Sonnentauweg", "spiel", -134, -36, -104, -37.5, -58, -33.5, -12, -28, 30, -26, 66, -26)
S("Wollgrasweg", "spiel", -63.5, 13, -64.2, 40, -64.5, 60, -58, 72, -45, 76, -22, 76.5, head=True)
S("Erlenring", "wohn", -118, 122, -80, 117, -40, 114, 0, 112.5, 40, 112, 79, 113, parking=-1)
S("Kiebitzweg", "wohn", -217, -42, -214, 0, -205, 45, -182, 72, -150, 81, -125, 83, parking=-1)
S("Wiesengrund", "wohn", 158, 5, 154, 45, 166, 82, 198, 102, 245, 106, 300, 100, 360, 82, 418, 42, parking=-1)
S("Bachweg", "weg", -448, -372, -330, -322, -250, -306, -173, -296, -90, -300, -20, -304, 36, -312, 110, -322, 205, -344)
S("Gartenvereinsweg", "weg", -305, -314, -296, -262, -284, -228)
S("Pastorenstieg", "weg", 78, 108, 110, 104, 150, 96, 172, 88)
# ------------------------------------------------------------------ the rest of the town
S("Mühlenstraße", "sammel", -335, -652, -400, -560, -440, -470, -450, -385, -425, -250, -375, -120, -342, -30)
S("Am Bruch", "sammel", -700, -668, -692, -560, -655, -430, -640, -300, -622, -180, -620, -90)
S("Bahnhofstraße", "sammel", -612, -938, -656, -974, -705, -986, -762, -978, -826, -930, -850, -840, -838, -740, -800, -640)
S("Ziegeleistraße", "sammel", -666, -1098, -730, -1108, -800, -1112, -868, -1140, -900, -1210, -868, -1280, -800, -1306, -722, -1300)
S("Waldstraße", "wohn", -440, -735, -405, -830, -335, -925, -262, -1005, -222, -1085, parking=1)
S("Moorweg", "feld", -222, -1085, -196, -1190, -168, -1290, -152, -1372, -150, -1440, -95, -1468, -20, -1476, 70, -1500, 200, -1470)
S("Gartenstraße", "wohn", -62, -836, -88, -920, -170, -975, -268, -997, parking=1)
S("Ostring", "sammel", 190, -937, 236, -820, 240, -700, 196, -580, 120, -505, 70, -470)
S("Amselstieg", "wohn", -180, -740, -90, -690, 20, -660, 130, -672, 240, -690, parking=-1)
S("Am Markt", "gasse", -352, -663, -342, -706, -298, -741, -246, -742, -206, -715)
S("Ostfeldstraße", "wohn", 352, -62, 440, -110, 545, -98, 606, -20, 604, 80, 560, 138, parking=1)
S("Feldstraße", "wohn", -470, -45, -455, 50, -410, 165)
S("Finkenweg", "wohn", -320, 190, -300, 100, -262, 30, -239, -40, parking=1)
S("Brückenstraße", "wohn", -440, -470, -540, -500, -692, -520, parking=1)
S("Wiesenstraße", "wohn", -692, -560, -800, -540, -900, -500, -990, -470)
S("Neue Straße", "wohn", -235, -500, -120, -455, -20, -440, 47, -400)
BROOK = [(848, -640), (640, -560), (440, -440), (300, -385), (214, -362), (100, -338), (-40, -322), (-175, -318), (-330, -345), (-500, -402), (-680, -432),
         (-860, -400), (-1050, -340), (-1200, -330)]
RAIL = [(-1200, -1075), (-950, -1062), (-750, -1040), (-655, -1036), (-450, -1052), (-200, -1105), (100, -1200), (400, -1290), (848, -1400)]
CORE = (-285, -672)                                       # old houses stand round it
# edge of the built-up area; outside lie fields and wood
ORT = [(-930, -1330), (-690, -1335), (-640, -1180), (-560, -1062), (-430, -1040), (-210, -1085), (-30, -1000), (210, -995), (330, -860), (330, -640), (250, -440),
       (420, -330), (470, -190), (660, -170), (690, 60), (610, 200), (430, 262), (100, 290), (-120, 285), (-350, 245), (-520, 165), (-660, 20), (-780, -120), (-900, -230),
       (-1050, -430), (-1060, -650), (-900, -760), (-900, -980), (-955, -1100), (-975, -1250)]

# ------------------------------------------------------------------ garage block, courtyard, tower
site("gruen", -160, -168, 60, -205, 80, -95, -5, -66, -145, -44)
for i, (c, a, l, d, _, _) in enumerate(GARAGE):
    house("Hofhaus_%02d" % (i + 1), "mehrfamilien", *c, None, 2 * l, 2 * d, 11.6, axis=a)
house("Punkthaus", "hochhaus", 22, -147, 80, 21, 19, 25.4)
house("Moorzeile", "mehrfamilien", -27.5, -153.3, 350.3, 34, 11.8, 11.6)
house("Lindenzeile", "mehrfamilien", 45, -115, 98, 32, 11.6, 8.8)
park(-13, -168.5, 350.3, 11); park(35, -172.5, 352, 9)
area("weg", -104, -121, -80, -117, -40, -121, 0, -122, 22, -131, curve=True, buf=1.1)
area("platten", 4.5, -131.5, 10, -134.5, 13, -129.3, 7.4, -126.2); path("weg", 2, 9.5, -128.5, 10.2, -126.6)  # before the bunker
path("weg", 1.8, -60, -131, -58, -118, -60, -95); path("weg", 1.8, 0, -122, 12, -114, 30, -108, 54, -104)
path("weg", 1.8, -20, -122, -24, -140)
area("sand", -52, -115, -38, -113, -36, -104, -50, -106); area("beet", -84, -112, -76, -110, -77, -106, -85, -108)
trees("laub", 4.2, 15, -104, -126, -60, -125, -30, -127); trees("laub", 3.6, 14, -90, -99, -60, -98, -20, -108, 5, -112)
trees("birke", 2.8, 9, -45, -139, -12, -143); trees("nadel", 2.6, 8, 30, -130, 42, -137)
# ------------------------------------------------------------------ grey terraces between Torfstraße and Ginsterweg
site("gruen", -134, -47, -60, -57, 66, -93, 66, -28, -10, -28, -134, -38)
row("Sonnentau_W", -103, -25.6, 358, 6, 6.2, 10.4, 5.8, 4.2, 15); row("Sonnentau_M", -57, -21.6, 355.5, 7, 6.2, 10.4, 5.8, 4.2, 24)
row("Sonnentau_O", -12, -16.2, 355.5, 6, 6.2, 10.4, 5.8, 4.2, 24)
row("Sonnentau_D", 30, -15.0, 0, 2, 7.6, 10.6, 5.9, 4.5, 22); row("Sonnentau_E", 50, -15.0, 0, 2, 7.6, 10.6, 5.9, 4.5, 22)
garages(8, -50.5, 166, 8); garages(12.2, -37.5, 346, 8); garages(38, -58, 166, 7); garages(42, -44.5, 346, 7)
area("asphalt", -5, -53, 50, -66.5, 56, -42, 1, -31.5)
park(-84, -43.6, 173, 9); park(-116, -41.6, 176, 6)
area("sand", -44, -48, -30, -50, -29, -42, -43, -40); trees("allee", 3.9, 9.5, -325, -659, -300, -642); trees("allee", 3.7, 9.5, -279, -649, -252, -679); trees("allee", 3.8, 10, -333, -682, -326, -700)
trees("laub", 3.8, 13, -68, -46, -25, -54)
# ------------------------------------------------------------------ Wollgrasweg: grey column, white row with the green house
row("Wollgras_N", -76.8, 26.9, 90, 4, 6.1, 10.5, 5.8, 4.6, 16); row("Wollgras_S", -76.8, 53.6, 90, 4, 6.1, 10.5, 5.8, 4.6, 16)
house("GruenesHaus", "doppelhaus", (GREEN[0] + GREEN[2]) / 2, (GREEN[1] + GREEN[3]) / 2, 0, 9.0, 10.6, 6.2, plot="green")
house("GruenesHaus_Nachbar", "doppelhaus", GREEN[2] + 4.5, (GREEN[1] + GREEN[3]) / 2, 0, 9.0, 10.6, 6.2, plot=(5.8, 8.2, 0.2, 3.0))
for i, x in enumerate((-22.5, 3.0, 28.2)):
    row("Ginster_%d" % (i + 1), x, 33.3, 0, 2, 8.6, 10.4, 6.0, 5.5, 11)
house("Wollgras_Eck", "haus", -49.5, 60.5, 184, 11, 9.2, 5.9, plot=(7, 7, 3, 3))
house("RotesHaus", "haus", -147.5, 27, 92, 9.6, 11.6, 7.3, plot=(6, 9, 4, 4), path=-3.5)
# ------------------------------------------------------------------ Blue: green with meeting house
site("gruen", -13, 52, 74, 50, 82, 110, -13, 110)
house("Buergerhaus", "flach", 52, 84, 270, 24, 14, 4.6, door=-5)
area("pflaster", 4, 78, 43, 77, 43, 95, 4, 95)
for x in (4.4, 14, 23.5, 33, 42.6): band(0.5, x, 78.3, x, 94.7)
for z in (78.4, 86.4, 94.6): band(0.5, 4, z, 43, z)
path("weg", 2.4, -14, 76, 6, 82, 24, 70, 40, 56, 64, 54); path("weg", 2.4, 16, 94, 14, 109); path("weg", 2, 43, 84, 45, 84)
area("sand", -8.5, 60, 3.5, 58.4, 5, 67.8, -7.5, 69.4); trees("laub", 4.6, 13, -8, 55, 30, 52, 62, 58); trees("laub", 4.4, 12, -6, 104, 60, 104); trees("laub", 4.4, 12, -9, 86, -8, 98)
park(66, 100, 0, 6)
# ------------------------------------------------------------------ Green: common with playground, shops at the corner
site("gruen", -211, -9, -170, -9, -167, 60, -185, 64, -202, 40)
area("wiese", -208, -4, -173, -4, -170, 54, -186, 58, -201, 36); area("sand", -190.5, 36, -180.8, 35.5, -180.4, 45, -190, 46.5); path("weg", 2, -210, 4, -192, 26, -178, 36, -178, 58)
trees("laub", 4.5, 12, -206, -5, -175, -5); trees("laub", 4.2, 13, -172, 2, -170, 50); trees("obst", 2.4, 9, -199, 34, -191, 56)
site("gruen", -213, -40, -142, -46, -136, -17, -211, -11)
house("Ladenzeile", "laden", -172, -21.5, 356, 46, 12.5, 4.4); house("Hausarzt", "haus", -203, -22, 356, 11, 11, 6.2)
area("pflaster", -198, -38, -146, -41.5, -145, -27, -197, -27); park(-184, -36.2, 176, 8, fill=.7); park(-160, -37.8, 176, 7)
# ------------------------------------------------------------------ Red: sports ground; allotments behind it
site("gruen", -400, -25, -140, -45, -146, -172, -400, -172)
site("klein", -420, -172, -140, -172, -160, -276, -420, -300)
AREAS.append(("bahn400", [(-246, -112)], 4, 0))
house("Vereinsheim", "flach", -184, -56.5, 356, 26, 10, 4.3); park(-222, -52.8, 176, 14); area("platten", -200, -51, -170, -53, -170, -47, -200, -46)
area("asphalt", -242, -52, -200, -55, -200, -46, -242, -43)
area("tennis", -366, -140, -349, -140, -349, -105, -366, -105);
trees("nadel", 2.8, 7, -160, -160, -330, -160); trees("laub", 4.5, 14, -340, -45, -250, -50); trees("birke", 3, 11, -154, -70, -158, -152)
# ------------------------------------------------------------------ Yellow: school; market beside it
site("gruen", 152, -160, 345, -160, 372, 12, 150, 12)
house("Schule_Haupt", "schule", 262, -62, 262, 62, 14, 8.4); house("Schule_Fluegel", "schule", 229, -84.5, 352, 44, 13, 8.0); house("Sporthalle", "halle", 306, -38, 262, 46, 34, 7.6)
house("Kindergarten", "flach", 182, -16, 180, 32, 14, 4.4); house("Mensa", "flach", 236, -34, 262, 18, 14, 4.3)
area("hof", 214, -77, 252, -76, 250, -28, 228, -24, 214, -36); area("sport", 164, -101, 205, -104, 208, -42, 168, -40); area("sand", 168, -32, 180, -31, 180, -25, 168, -25)
area("laufbahn", 209, -75, 212.6, -75, 211.6, -24, 208, -24)
path("weg", 2.6, 226, 0, 232, -24); path("weg", 2.6, 190, 1, 184, -3, 182.3, -8.8); park(270, -4.5, 180, 12); trees("laub", 4.6, 12, 160, -106, 158, -40); trees("laub", 4.2, 12, 216, -20, 212, -40)
trees("laub", 4.6, 13, 276, -100, 300, -50); trees("laub", 4.4, 14, 332, -70, 345, -10)
site("gruen", 60, -112, 152, -132, 152, 12, 60, 12)
house("Frischmarkt", "markt", 123.5, -64, 262, 50, 31, 6.0); house("Sparkasse", "laden", 90, -9, 184, 26, 13, 6.4); house("Apotheke", "laden", 126, -14, 184, 20, 12, 6.4)
area("asphalt", 76, -84, 106, -91, 108, -28, 76, -26); area("asphalt", 106, -36, 148, -36, 148, -27, 106, -27)
park(80, -55, 88, 16, fill=.5); park(92.5, -55, 88, 15, both=True, fill=.5); path("weg", 2.4, 90, -2, 90, 12); path("weg", 2.4, 126, -8, 126, 9)
trees("laub", 3.6, 11, 145, -98, 146, -44); trees("laub", 3.8, 12, 76, -20, 76, 4)
# ------------------------------------------------------------------ church, parish house
site("gruen", 60, 14, 156, 4, 152, 96, 110, 102, 78, 107)
house("Kirche", "kirche", 114, 46, 270, 37, 31.5, 5.0); house("Gemeindehaus", "flach", 132, 80, 350, 22, 12, 4.3, door=-7); house("Pfarrhaus", "haus", 100, 86, 350, 12, 10, 5.9)
area("pflaster", 78, 32, 90.65, 31.4, 90.65, 38.1, 98.3, 38.1, 98.3, 62, 80, 62); area("platten", 85, 60.5, 90.5, 60.5, 90.5, 66, 85, 66); path("weg", 2.4, 72, 46, 80, 46); path("weg", 2, 98, 68, 110, 70.5, 118, 73.4, 124.2, 74.2)
trees("laub", 5.2, 12, 80, 26, 120, 22, 148, 18); trees("laub", 4.8, 12, 148, 30, 146, 66); park(88, 73, 80, 0)
# ------------------------------------------------------------------ town park at the brook, old core, station, cemetery, trade, lake
site("park", -170, -290, 42, -298, 50, -214, -160, -196)
site("markt", -353, -663, -346, -710, -300, -746, -244, -747, -204, -716, -290, -622)
site("bahnhof", -860, -1040, -640, -1040, -640, -970, -705, -988, -765, -982, -845, -930)
site("platz", -745, -966, -665, -966, -665, -886, -745, -886)
site("friedhof", 246, -860, 332, -860, 332, -640, 246, -700)
kind("gewerbe", -800, -1200, -740, -1200, -930, -1150, -700, -1080, -650, -1090, -900, -1300, -780, -1080, -620, -1100, -580, -1010, -500, -1010, -870, -1080, -930, -1050)
kind("zeile", -560, -150, -700, -250, -540, 20, 560, -30)
S("Am Mühlenkamp", "wohn", 44, -234, 120, -222, 178, -232, 205, -190, 190, -121)
kind("efh", 130, -160, 240, -180, 100, -270)
kind("efh", 20, 160); kind("efh", -36, 62, -36, 95, -100, 90)
# ------------------------------------------------------------------ open land: woods (tree kind shares follow the name), lake
WOODS = [[(-1200, -1600), (-905, -1600), (-850, -1500), (-905, -1440), (-960, -1405), (-985, -1350), (-1075, -1345), (-1090, -1255), (-1200, -1240)],
         [(-760, -1600), (-560, -1600), (180, -1600), (330, -1600), (352, -1490), (240, -1462), (226, -1390), (60, -1352), (45, -1300), (-130, -1268), (-140, -1230), (-330, -1195), (-350, -1240),
          (-500, -1225), (-530, -1330), (-640, -1360), (-655, -1470), (-745, -1500)],
         [(560, -1600), (848, -1600), (848, -1470), (720, -1440), (690, -1500), (585, -1515)], [(730, -760), (848, -790), (848, -665), (770, -632)],
         [(-1200, 60), (-1010, 20), (-985, 90), (-900, 100), (-880, 190), (-930, 280), (-1060, 300), (-1200, 290)],
         [(-250, 372), (-120, 350), (-110, 330), (10, 340), (40, 448), (-270, 448)], [(655, 318), (740, 330), (770, 448), (640, 448)], [(-1060, -830), (-1000, -840), (-990, -790), (-1050, -780)],
         [(470, -700), (540, -720), (560, -650), (500, -640)]]
LAKE = (-30, -1405, 92, 48)
FARMS = [(-1010, -880, 30), (560, -820, 100), (520, 330, 200), (-760, 180, 320), (-380, -1120, 10)]
AVENUES = {"Lindenallee", "Celler Straße"}
CROSSINGS = [("Torfstraße", (-150, -48)), ("Torfstraße", (56, -88)), ("Schulweg", (192, 4)), ("Schulweg", (90, 13)), ("Lindenallee", (66, 34)), ("Erlenring", (15, 112)), ("Hauptstraße", (-350, -662)), ("Schulstraße", (-152, -200))]
BUS = [("Torfstraße", (-124, -50), 1), ("Torfstraße", (-160, -47), -1), ("Torfstraße", (150, -113), -1), ("Hauptstraße", (-420, -712), 1), ("Hannoversche Straße", (330, -120), 1)]

SPAWN = {"Blau": (12, 86), "Rot": (-212, -112), "Gelb": (172, -72), "Gruen": (-201, 16)}      # the menu looks at Blau from the south
kind("locker", -400, -620, -170, -780, -380, -560, -200, -560, -440, -640, -100, -580)
FENCES = dict(enabled=False, radius=50, distance=1.5)                                          # round every house near players; metres
CRYSTALS = [(-136, -1393, .55), (-131.5, -1396.5, .3), (-128, -1390, .4)]                     # by the lake: x, z, size
BUNKER = (8, -133, 150)                                                                       # door, outward bearing
HILLS = [([(129, 56), (137, 52), (149, 54), (154, 61), (150, 69), (138, 71), (129, 65)], [(141, 61, 1.9)])]
# ways through long houses: building, middle, bearing
PASSAGES = [("Moorzeile", -18.8, -154.76, 170.3)]
path("weg", 3, -20.4, -164.1, -17.05, -144.6)
# the airsoft shop: its floor must hold the mirror at (-751, -1162.25) looking south
SHOP = dict(mesh="Airsoft_Kugelhain", x0=-777, z0=-1163.4, x1=-726, z1=-1132.4, h=5.2)
area("platten", -758, -1134.1, -726, -1134.1, -726, -1129, -758, -1129); path("weg", 3, -740.55, -1129.3, -740.55, -1112.5)
ROOFS = {                                   # of single buildings; keys as the game reads them
    "GruenesHaus": dict(shape="none"), "Kirche": dict(shape="none"), "Rathaus": dict(shape="hip", color="#7a4034"), "Bahnhof": dict(shape="hip")}
# landmarks with a model of their own: file, middle, bearing of the ridge, length, width, eaves, rise of the roof, its colour from above
LANDMARKS = [("Stadt/kirche_alt.glb", -280, -722, 87, 34, 14, 9.5, 7, (.46, .24, .18)), ("Stadt/kirchturm_alt.glb", -301.3, -721, 87, 8.6, 8.6, 21, 4, (.36, .47, .42)),
             ("Stadt/glockenturm.glb", 90, 66.5, 0, 4.2, 4.2, 14, 2, (.40, .42, .45))]
SHOPS = """Bäckerei Quast|Buchhandlung Lindgrün|Eiscafé Polar|Fahrrad Hinnerk|Blumen Wibke|Schuh-Dierks|Café Torfkahn|Optik Helle|Uhren Brand|Fleischerei Ohm|Spielwaren Kiebitz|Wollstube
Weinhandel Rebe|Haarschnitt Nr. 7|Gasthof Zum Moor|Reisebüro Fernweh|Schlüsseldienst|Antikes & Altes|Tee-Kontor|Foto Blende|Musikhaus Alt|Reformhaus Korn|Nähstube Anke|Zoo-Wendel
Käse-Knut|Messer Scharf|Stoffe Fadenschein|Knopf & Knopf|Schirme Guss|Puppenklinik|Seifenoper|Samen Keim|Landkarten Irrweg|Kerzen Docht|Rahmen Krumm|Bonbon-Berta
Hut-Hinnerk|Angel-Otto|Lampen Funzel|Konditorei Windbeutel|Besen Borstel|Goldschmied Klein|Briefmarken Zack|Porzellan Vorsicht|Farben Klecks|Senf & Tochter|Globus Rund|Noten Schlüssel""".replace("\n", "|").split("|")
TRADE = """Torfwerk Kröger|Landhandel Meyn|Fliesen Oltmann|Getränke Rasch|Autohaus Harms|Metallbau Thies|Reifen Bock|Dachdecker Sievers|Möbel Wiechers|Tischlerei Ahlf
Fenster Behnke|Elektro Suhr|Kartoffel Lühr|Moorbagger Heins|Zimmerei Stelling|Garten Pape|Spedition Wulf|Lager 17|Kältetechnik Frost|Farben Bunte|Schrott & Söhne|Matratzen Siesta|Werkzeug Hammer|Getreide Korte""".replace("\n", "|").split("|")
PUBLIC = {"Frischmarkt": "Frischmarkt", "Sparkasse": "Sparkasse", "Apotheke": "Apotheke", "Hausarzt": "Hausarzt", "Kindergarten": "Kindergarten", "Vereinsheim": "Vereinsheim",
          "Gemeindehaus": "Gemeindehaus", "Buergerhaus": "Bürgerhaus", "Sporthalle": "Sporthalle", "Mensa": "Mensa", "Bahnhof": "Bahnhof", "Schule_Haupt": "Grundschule", "Rathaus": "Rathaus"}
THINGS = []
def thing(file, x, z, bearing, r=1.0, **keys): THINGS.append((file, x, z, bearing, r, keys))          # a model; its front, -z, looks along the bearing


def market():
    """Stalls in two rows along the Hauptstraße, a fountain with benches, tables before the town hall."""
    d, n = (-.834, -.551), (.551, -.834)                            # along the street to the north-west, and into the square
    at = lambda s, t: (round(-290 + d[0] * s + n[0] * t, 1), round(-622 + d[1] * s + n[1] * t, 1))
    for k in range(-3, 4):                                          # a net of setts whose middle is the fountain
        band(0.5, *at(40.2 + 10 * k, 2), *at(40.2 + 10 * k, 86)); band(0.5, *at(2, 57.3 + 10 * k), *at(78, 57.3 + 10 * k))
    band(1.6, *[c for k in range(33) for c in (-292 + 7.6 * math.sin(k * math.pi / 16), -692 - 7.6 * math.cos(k * math.pi / 16))])
    for i, (a, b) in enumerate((("obst", "blumen"), ("brot", "kaese"), ("blumen", "obst"), ("fisch", "brot"))):
        thing("marktstand_" + a, *at(30 + 7.5 * i, 15), 33.5, 2.2)
        thing("marktstand_" + b, *at(33 + 7.5 * i, 25), 213.5, 2.2)
        if i % 2:
            thing("zeitreise/gebaeude/Crate_Wooden.gltf", *at(33 + 7.5 * i - 2.6, 24), 20, .6); thing("zeitreise/gebaeude/Barrel.gltf", *at(27 + 7.5 * i, 14.5), 0, .6)
    thing("marktbrunnen", -292, -692, 0, 3.4); thing("brunnenreiher", -292, -692, 0, 0, kollision="stamm")
    for k in range(6):
        x, z = -292 + 5.6 * math.sin(k * math.pi / 3), -692 - 5.6 * math.cos(k * math.pi / 3)
        thing("parkbank", round(x, 1), round(z, 1), k * 60 + 180, 1.0)
    for i in range(3):
        for k in range(2):
            thing("cafetisch", round(-262 - 4.4 * k + 3.2 * i, 1), round(-689 - 2.0 * k - 3.6 * i, 1), 25 * i + 40 * k, 1.3)
    for s in (8, 66):                                               # limes with benches below on both sides
        for t in (38, 48, 58, 68):
            x, z = at(s, t); thing("Baum/Tree-01-3.glb", x, z, 40 * t, 1.6, veg=True); thing("baumscheibe", x, z, 33.5, 0)
            if t in (48, 68): thing("parkbank", *at(s + (3 if s < 20 else -3), t - 5), 123.5 if s < 20 else 303.5, 1)
    for i, (s, t, color) in enumerate(((25, 41, "#e8d9b0"), (32, 45, "#b9cfe0"), (49, 42, "#e8d9b0"), (56, 46, "#d9b3a6"))):  # where one eats what the stalls sell
        thing("pavillon", *at(s, t), 33.5, 2.9, color=color, kollision="dach")
        for e in (-.9, .9): thing("gartentisch", *at(s + e, t + .4 * e), 33.5 + 8 * e, .9)
    for s in range(3, 78, 4): thing("poller", *at(s, 7.6), 0, .3)       # no car gets among the stalls
    thing("Baum/Tree-01-3.glb", *at(71, 23), 80, 1.6, veg=True); thing("baumscheibe", *at(71, 23), 33.5, 0)
    for s, t, b in ((71, 19.6, 33.5), (74.2, 23, 303.5), (71, 26.4, 213.5)): thing("parkbank", *at(s, t), b, 1)
    for s, t in ((67, 19), (75, 19), (75, 27), (67, 27)): thing("kuebel", *at(s, t), 0, .6)
    thing("troedelkarren", *at(20, 33), 60, 1.6); thing("troedelkarren", *at(61, 34), 350, 1.6)
    thing("zeitreise/gebaeude/Prop_Wagon.gltf", *at(15, 58), 80, 2.2); thing("Blumen/Ringelblumen.glb", *at(17.6, 58), 0, .8, veg=True)
    for k in range(4):
        thing("Blumen/%s.glb" % ("Rosen", "Tulpen")[k % 2], round(-292 + 3.9 * math.sin(k * math.pi / 2 + .8), 1), round(-692 - 3.9 * math.cos(k * math.pi / 2 + .8), 1), math.degrees(k * math.pi / 2 + .8), .8, veg=True)
    for k, (r, a, bearing) in enumerate(((4.5, 15, 200), (4.8, 24, 90), (4.3, 31, 310), (4.9, 75, 30), (4.6, 140, 260), (4.4, 151, 10), (4.9, 158, 120), (4.7, 262, 80), (4.4, 272, 330))):
        thing("taube_pickt" if k % 3 else "taube", round(-292 + r * math.sin(math.radians(a)), 2), round(-692 - r * math.cos(math.radians(a)), 2), bearing, 0, kollision="keine")
    thing("Fahrzeuge/eiswagen.glb", -246, -722, 33.5, 3, color="#f2b8c6")
    for x, z, b in ((-238.5, -719, 20), (-251.5, -729.5, 40)): thing("flohmarkt", x, z, b, 1.8, kollision="stamm")
    thing("litfasssaeule", -331, -668, 0, .8); thing("briefkasten", -340, -667, 213, .4); thing("fahrradstaender", -327, -702, 60, 1.2); thing("fahrradstaender", -323.5, -706, 60, 1.2)


# What people read who stop before a board: quests send them there.
CAMP_BOARDS = {
    "Blau": {"titel": "Lagerordnung Blau", "text": "1. Schuhe abklopfen.\n2. Gewehr sichern.\n3. Wer den letzten Kaffee nimmt, kocht neuen.\n4. Regel 3 gilt auch für den Hauptmann.\n\nDarunter, mit Kugelschreiber: Gilt nicht. Der Hauptmann."},
    "Rot": {"titel": "Spielplan Rot", "text": "Samstag: Rot gegen Blau. Sonntag: Rot gegen Gelb. Montag: Rot gegen Muskelkater.\n\nLetztes Ergebnis: 0 zu 0. Der Platz war nass, der Gegner auch."},
    "Gelb": {"titel": "Fundsachen Gelb", "text": "Gefunden: ein linker Handschuh. Drei rechte Handschuhe. Ein Zahn, vermutlich Zahnrad.\n\nVermisst: Geduld. Wer welche findet, bitte bei Pia abgeben. Schnell!"},
    "Gruen": {"titel": "Gartenplan Grün", "text": "Montag: gießen. Dienstag: gießen. Mittwoch: Regen, trotzdem gießen. Donnerstag: in Deckung gießen.\n\nDie Enemies haben die Radieschen zertreten. Das ist jetzt etwas Persönliches."},
}
BOARDS = [                                                          # id, x, z, bearing, heading, text
    ("schule", 226, -20, 180, "Schule am Moor", "Gegründet 1862, in dem Jahr, in dem hier angeblich nichts geschah.\n\nUnterricht: zurzeit keiner. Hausaufgaben: trotzdem."),
    ("kirchplatz", 82, 34, 180, "Die Kirche am Kirchplatz", "Erbaut als Turnhalle. Geweiht, als es durch das alte Kirchendach regnete.\n\nUnter dem Altar liegt noch die Freiwurflinie. Die Gemeinde bittet, drinnen nicht zu prellen."),
    ("bunker", 17, -126, 200, "Bunker Wendelmoor", "Gebaut, falls oben etwas passiert. Verschlossen, weil unten etwas passiert ist.\n\nBitte nicht klopfen. Es wird sonst zurückgeklopft."),
    ("garagenhof", -3, -31, 180, "Garagenordnung", "Paragraf 1: Nach 22 Uhr wird nicht gehämmert.\nParagraf 2: Vor 22 Uhr auch nicht.\nParagraf 3: Fußball ist verboten.\n\nDarunter, mit grünem Stift: Paragraf 4: Paragraf 3 wurde überstimmt. Elf zu null."),
    ("innenhof", -22, -112, 250, "Hausordnung", "Die Rutsche ist für Kinder bis zwölf.\n\nDarunter, mit grünem Stift: Zwölf Uhr. Nachts."),
    ("frischmarkt", 103, -26, 200, "Schwarzes Brett", "Tausche Drohne gegen Ruhe.\n\nSuche Nachhilfe in Ducken, gern im Liegen.\n\nVerschenke Enemies. Nur an Selbstabholer."),
    ("alte_kirche", -283.5, -709, 180, "Die alte Kirche", "Geschlossen. Es regnet durchs Dach, und der Dachdecker wartet auf besseres Wetter.\n\nOffen ist die Moorkirche am Kirchplatz, im Südosten der Stadt. Dort ist es trocken, und der Boden federt."),
    ("brunnen", -277, -687, 270, "Der Marktbrunnen", "Gestiftet 1862 von einem Uhrmacher, der am selben Abend spurlos verschwand.\n\nSeither schickt er jeden Sommer eine Ansichtskarte. Die erste kam, bevor es Ansichtskarten gab."),
]
# The school's lawn and yard: what children left standing there.
for kind, x, z in (("01-1", 205.5, -20.5), ("01-4", 204, -7), ("02-4", 216.5, -22), ("01-3", 236.5, -6), ("01-3", 239, -17)) + tuple(("01-1", x, -112.5 + .05 * (x - 200)) for x in range(206, 246, 13)):
    thing("Baum/Tree-%s.glb" % kind, x, z, 37 * x, 1.6, veg=True)
thing("klettergeruest", 212, -9.5, 20, 2.4); thing("wippe", 217.5, -10, 110, 1.6); thing("schaukel", 209.5, -15.5, 285, 2.4)
for x, z, bearing in ((219.5, -15, 285), (217.2, -66, 90), (217.2, -70, 90), (221.5, -37.5, 40)): thing("parkbank", x, z, bearing, 1)
for z in (-45, -48.6): thing("fahrradstaender", 217.4, z, 90, 1.2)
thing("papierkorb", 217, -62.6, 90, .4)
# Before the red house's walls without doors, so that they are a background; its window and its door look east.
for kind, x, z, size in (("Tree-02-2", -157, 24.3, .9), ("Pappel", -156.6, 28.2, .6), ("Pappel", -153.4, 20.2, .55), ("Pappel", -144.6, 34.2, .55)):
    thing("Baum/%s.glb" % kind, x, z, 37 * x, .9, veg=True, size=size)
for x, z, bearing in ((-153.5, 26.8, 272), (-147.3, 21.9, 2), (-147.7, 32.1, 182)): thing("Gras/Spalier.glb", x, z, bearing, .9)
thing("gartenbank", -154.6, 26.8, 272, .8, color="#ffffff")
for z in (25.7, 27.9): thing("kuebel", -154.5, z, 0, .4)
for k, s in enumerate((7, 14, 20.3, 25.2, 34.5, 44.5)):                        # and birches before the gymnasium, beyond the path along it
    thing("Baum/Tree-02-%d.glb" % (1 + k % 2), round(280.6 + .139 * s, 1), round(-57.7 + .99 * s, 1), 71 * k, 1, veg=True, size=.9)
for board, x, z, bearing, titel, text in BOARDS: thing("infotafel", x, z, bearing, 1.2, tafel=board, titel=titel, text=text)


def camps():
    """Round each faction's spawn, out of the way of those who arrive: a roof, tents, a fire and walls to kneel behind."""
    colors = {"Blau": "#4f7fe0", "Rot": "#d8453a", "Gelb": "#ecc53a", "Gruen": "#4fae52"}
    for name, (x0, z0) in SPAWN.items():
        def put(file, x, z, bearing, r, **keys): thing(file, x0 + x, z0 + z, bearing, r, **keys)
        put("pavillon", 0, -11, 0, 2.9, color=colors[name], kollision="dach")
        for x, z, b in ((-1.5, -12.2, 10), (1.5, -12.3, 40), (1.6, -11.1, 70)): put("zeitreise/gebaeude/Crate_Wooden.gltf", x, z, b, .5)
        put("zeitreise/gebaeude/Barrel.gltf", -1.6, -10.9, 0, .5)  # who runs ahead at once finds the middle free
        for x in (-4.6, 17.5):
            put("fahnenmast", x, -8.4, 0, .4, kollision="stamm"); put("fahne", x + .91, -8.4, 0, .1, y=4.47, color=colors[name], kollision="keine")
        put("infotafel", -8.4, -9, 188, 1.2, tafel="lager_" + name.lower(), **CAMP_BOARDS[name])  # far from the quartermaster: E reads before it talks
        for x, z, b in ((9, -10.6, 185), (12.6, -11, 172), (16, -12.4, 200)): put("zelt", x, z, b, 1.7)
        put("zeitreise/dinge/Lagerfeuer.gltf", 4, 9.6, 0, .8, feuer=True)
        for x, z, b in ((1.8, 9.2, 80), (4.4, 12, 5), (6.3, 9.4, 95)): put("zeitreise/dinge/Heuballen_eckig.gltf", x, z, b, .7)
        for x, z, b in ((-10, -4, 275), (-9.6, 4.6, 262), (-3.5, 11, 205), (12, 10.5, 170), (27.5, -3, 85)):
            if name != "Gruen" or x > -5: put("sandsaecke", x, z, b, 1.5)              # west of that camp is a street

        LAMPS.extend([(x0 - 6.4, z0 - 9.5, 4.5), (x0 + 18.5, z0 - 9.5, 4.5), (x0 + 9, z0 + 9.5, 4.5)])
        LAMPS.extend([(x0 + 2.5, z0 - 8.6, 3.2), (x0 + 25.6, z0 + 2.6, 3.2)])  # faces of those who have the first quests


LAMPS = [(-292 + 9 * math.sin(k * math.pi / 2 + .4), -692 - 9 * math.cos(k * math.pi / 2 + .4), 5) for k in range(4)]   # x, z, height: on squares; streets get theirs by themselves
LAMPS += [(-290 - .834 * s + .551 * t, -622 - .551 * s - .834 * t, 5) for s, t in ((26, 20), (41, 20), (56, 20), (70, 36), (20, 40))]
market()
for z in (79.8, 84.2): thing("parkbank", 42, z, 270, 1)                    # before the meeting house, from where one sees who arrives
for z in (78.2, 82, 93.6): thing("kuebel", 42.2, z, 0, .6)
camps()
CTF = [("ctf_garagen", "Garagenhof", 24, -48.5, 4), ("ctf_bus", "Bushaltestelle", -158, -69, 5), ("ctf_markt", "Frischmarkt", 100, -31, 5), ("ctf_hof", "Innenhof", -97, -113, 7),
       ("ctf_schule", "Schulhof", 232, -56, 7), ("ctf_kirche", "Kirchplatz", 88, 48, 6), ("ctf_alter_markt", "Alter Markt", -336, -694, 5)]                # capture points: id, name, x, z, radius
LAMPS += [(round(x + (r + 1.5) * math.sin(a), 1), round(z - (r + 1.5) * math.cos(a), 1), 5) for _, _, x, z, r in CTF for a in (.9, .9 + math.pi)]        # who fights there wants to see whom he hits
PLACES = [("garagenhof", 24, -48.5, 13), ("innenhof", -38, -134, 10.5), ("schulhof", 232, -56, 13), ("kirchplatz", 88, 46, 10), ("parkplatz", 86, -62, 9), ("bunker", 3.6, -131, 6.3),
          ("bunkertuer", 8, -133, 4), ("brunnen", -292, -692, 8)]        # where quests send people: id, x, z, radius
GLITTER = [("kirchplatz", 88, 46, 5), ("parkplatz", 86, -62, 5), ("schulhof", 232, -56, 5), ("bunkertuer", 8, -132, 2.5), ("brunnen", -292, -692, 5)]       # sparkles for their steps
PLACES += [("alter_markt", -292, -680, 38), ("laden", -172, -21, 12), ("regal", -172, -21, 6), ("parkwiese", -8, -275, 12), ("teichufer", -34, -256, 9), ("glockenturm", 90, 66.5, 8), ("waldweg", -163, -1300, 12), ("seeufer", -140, -1385, 14), ("friedhof", 285, -750, 16), ("bahnhof", -741.5, -993, 9.5), ("kugelhain", -748, -1140, 16), ("behrens_tuer", -18.8, 104.5, 5)]
GLITTER += [("glockenturm", 90, 63, 3), ("teichufer", -34, -256, 4), ("seeufer", -140, -1385, 6), ("parkwiese", -8, -275, 6), ("friedhof", 285, -750, 6), ("bahnhof", -741.5, -994, 6)]
ZORIZE = (42, 8.4, 8)                                               # who comes home from elsewhere stands before her: nobody may be shot there
# Where people stay to look, to read or to talk: nobody is shot there. Flags stand elsewhere, and so do the enemies whom quests call. The camps are safe, too.    name, x, z, radius
SAFE = [("Zorizes Platz", *ZORIZE), ("Knorrs Platz", 15.6, -129, 5.5), ("Jules Platz", -60, 46, 8), ("Theos Platz", -134.5, 31.5, 8), ("Rikes Platz", 118, -36, 8), ("Brunos Platz", 171, -32.5, 8), ("Sveas Runde", 152, -50, 12), ("Behrens’ Stube", -24.9, 98, 3.5), ("Cords Posten", -728.5, -998, 4), ("Spielplatz", 0, 57, 14), ("Garagenordnung", -4, -34, 10), ("Innenhof", -36, -108, 15), ("Schulwiese", 222, -13, 17),
        ("Stadtteich", -50, -283, 20), ("Alter Markt", -292, -680, 38), ("Moorkirche", 95, 32, 8), ("Seeufer", -140, -1385, 16)]
SAFE_HOUSES = [("Moorkirche", "Kirche", 0), ("Ladenzeile", "Ladenzeile", 10)]    # name, building, metres round it
SHUNNED = 5                                                         # metres round these that enemies fear: else dozens would wait at the edge for who comes out
FOUGHT_AT = ("Knorrs Platz", "Theos Platz", "Behrens’ Stube", "Cords Posten")      # but not where quests want a fight next door
thing("pavillon", 42, 4.9, 180, 2.9, color="#f0d9a8", kollision="dach"); thing("zeitreise/gebaeude/Crate_Wooden.gltf", 40.4, 4.4, 20, .5); LAMPS.append((38, 10.6, 4.5))
thing("infotafel", 46.2, 8, 180, 1.2, tafel="fahrplan", titel="Zorizes Fahrplan", text="Gestern: täglich.\nMorgen: auf Anfrage.\nUntergrund: ab Stufe 15. Bei Knorr schon eher, aber der zählt nicht mit.\n\nWer nicht weiß, wohin, fragt Zorize. Wer es weiß, auch.")
PLACES += [("wiese_blau", 33, 54, 7), ("wiese_rot", -226, -79, 8), ("wiese_gelb", 207, -52, 8), ("wiese_gruen", -230, -6, 8)]
LAMPS += [(x, z, 4) for x, z in ((-62.4, 47.2), (120.5, -36), (16.5, -129.5), (173.5, -32.5), (223.6, -8.5), (234.4, -13), (154.5, -50), (94.6, 36.2))]       # where people wait who have something to say
SECRETS = [("× HIER GRABEN", -133.5, -1394, 250), ("NICHT AUFMACHEN", 6.5, -128.5, 20), ("DIE TAUBEN WISSEN ES", -288, -687.5, 120), ("SIE ZÄHLEN EURE SCHRITTE", 32, 92, 90), ("NACHSITZEN BEI NACHT", 226, -50, 200)]        # only enemy goggles show them: text, x, z, where the footprints come from
ROUTE = [(-136.4, -49.5), (69, -92), (66, 16), (79, 113), (-118, 122), (-131, -4)]        # sleigh: junctions of the loop
XMAS = [(-318, -683, 4, 0), (30, 80, 3, 40), (84, 38, 3, 10), (-195, -32, 2, 0), (-705, -915, 3, 0), (-60, -118, 2, 90), (96, -20, 2, 0), (250, -30, 2, 0)]
NAMES = """Amselweg Drosselweg Meisenweg Starenweg Lerchenweg Schwalbenweg Zeisigweg Buchenweg Eichenweg Ahornweg Eschenweg Ulmenweg Tannenweg
Fichtenweg Kiefernweg Haselweg Holunderweg Weidenweg Pappelweg Kastanienweg Rosenweg Tulpenweg Nelkenweg Asternweg Dahlienweg Fliederweg Jasminweg
Veilchenweg Mohnweg Heideweg Farnweg Moosweg Binsenweg Schilfweg Seggenweg Torfstecherweg Spatenweg Karrenweg Loreweg Schafbrücke Bienenweg
Imkerweg Müllerweg Schmiedeweg Töpferweg Webergasse Böttcherweg Sattlerweg Schäferweg Hirtenweg Kornweg Roggenweg Gerstenweg Haferweg Weizenweg
Rübenkamp Kleekamp Hopfenkamp Flachskamp Steinkamp Sandkamp Lehmkamp Mergelweg Tonweg Ziegelweg Kalkweg Quellenweg Brunnenweg Teichweg Grabenweg
Deichweg Wehrweg Furtweg Stegweg Uferweg Hasenweg Igelweg Dachsweg Fuchsweg Rehweg Hirschweg Marderweg Otterweg Biberweg Storchenweg Reiherweg
Kranichweg Birkhahnweg Schnepfenweg Sperberweg Falkenweg Bussardweg Milanweg Eulenweg Uhuweg Sonnentauweg Gagelweg Enzianweg Arnikaweg Kamillenweg"""        # of automatic streets, in order
