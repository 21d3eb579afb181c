#!/usr/bin/env python3
"""Writes the stages of all race chains and their rewards from the lists below: run it after changing them."""
import json

from tables import FOLDER, read, reward, write

# Places: track scenes, and the roads that stages lie on.
def roads_of(name, plain, hills, canyon, **more):
    roads = {"plain": plain, "hills": hills, "canyon": canyon, **more}
    return {"lights": [name, name + "Dusk"], "roads": {kind: f"Levels/{name}{road}" for kind, road in roads.items()}}


PLACES = {
    "Texas": roads_of("Texas", "Plain", "Hills", "Canyon", ranch="RanchRoad"),
    "Canada": roads_of("Canada", "Lakes", "Forest", "Pass"),
    "Paris": roads_of("Paris", "Avenues", "Vineyards", "River"),
    "NewYork": roads_of("NewYork", "Parkway", "Palisades", "Bridges", avenues="Avenues"),
    "Russia": roads_of("Russia", "Birches", "Villages", "Blocks"),
    "Australia": roads_of("Australia", "Outback", "Ranges", "Coast") | {"canyonLights": ["AustraliaCoast", "AustraliaCoastDusk"]},
    "Texas2": roads_of("Texas", "Oilfields", "Breaks", "Badlands", last="LastMile") | {"lights": ["Texas2", "Texas2Dusk"]},
}

# km/h of a good driver in a sports car on each road, as bench_roads measures them.
PACE = {"TexasPlain": 179, "TexasHills": 160, "TexasCanyon": 120, "TexasRanchRoad": 207, "TexasOilfields": 194, "TexasBreaks": 127,
        "TexasBadlands": 114, "TexasLastMile": 225, "CanadaLakes": 152, "CanadaForest": 141, "CanadaPass": 120, "ParisAvenues": 127,
        "ParisVineyards": 133, "ParisRiver": 149, "NewYorkParkway": 168, "NewYorkPalisades": 116, "NewYorkBridges": 226,
        "NewYorkAvenues": 153, "RussiaBirches": 198, "RussiaVillages": 150, "RussiaBlocks": 126, "AustraliaOutback": 229,
        "AustraliaRanges": 115, "AustraliaCoast": 119}
USUAL_PACE = 160                                        # of the roads that the lengths and times below are meant for

# Drift points a metre that one makes there who slides all the way, whatever is in it, in what a player has by then. The good
# driver of bench_stages keeps clear of traffic and makes half of it or more.
SLALOM = {"TexasPlain": 0.77, "CanadaPass": 0.48, "ParisRiver": 0.33, "NewYorkBridges": 0.48, "RussiaBlocks": 0.63, "AustraliaCoast": 0.165,
          "TexasBadlands": 0.43}

# Seconds less slack for solo races where bends hold up the fastest as well, or who never drives fast would win.
SLOW_FOR_ALL = {"RussiaBlocks": 8, "AustraliaCoast": 16}

# Seconds more for special races that nobody won: a hard one takes up to 18 off the clock, and on these roads traffic does the rest.
CROWDED = {301008: 10, 302004: 8, 302008: 22, 302028: 14, 302040: 18}

ROADS = json.loads((FOLDER.parent / "Roads.json").read_text(encoding="utf-8"))["roads"]

WALT = 10                                               # the boss of the last race: he stays with a good driver to the last bend
RUSH_HOUR = 10                                          # traffic: about sixty cars round the player, most of them oncoming

# Where there is one lane each way (TexasRanchRoad, CanadaForest, ParisVineyards, RussiaBirches) rivals get in each other's way:
# these are roads for driving alone, for duels and for races of few.

# Story chapters. A row is a stage: type, road, metres, rating, traffic (0 to 10), rivals, boss, car that must be driven.
# New kinds of race come one at a time, each easier than what came before it; a chapter ends with its boss.
# Players' wins are kept by place, so a chapter keeps its number of rows: replace one, or add a chapter at the end.
# "coins" is what its first and its last race pay, "reward" comes for the whole chapter. "special" says how many races of each kind are
# drawn beside it, and "found" what these bring: the hard ones, those in one car, and those in a lent one (sidemodes.py). Drawings come
# in containers, which give coins for those that he needs no longer: from a race they would be sold before his eyes each time.
STORY = [
    {"chain": 5000, "place": "Texas", "coins": (1200, 4200), "maxCarClass": "Class4", "special": {"RandomEasy": 2, "RandomNormal": 1, "Mono": 1},
     "found": ("container_11", "booster_#", "container_10"),
     "reward": reward(12000, 15, 300, [("container_12", 1), ("car_drawing_4", 8)]), "stages": [
        ("Race", "plain", 2000, 20, 2, 3),
        ("SoloRace", "hills", 2000, 22, 2, 0),
        ("Race", "ranch", 2400, 25, 1, 2),
        ("CleanRide", "hills", 2200, 28, 2, 0),
        ("Knockout", "plain", 2800, 32, 2, 3),
        ("Duel", "canyon", 2400, 36, 3, 3, 1),
        ("Drift", "plain", 2400, 40, 1, 0),
        ("Points", "hills", 2600, 44, 2, 0),
        ("Police", "plain", 4500, 49, 3, 3),
        ("Elimination", "hills", 4500, 54, 3, 3),
        ("Race", "canyon", 3600, 60, RUSH_HOUR, 5, 2),
    ]},
    {"chain": 5001, "place": "Canada", "coins": (5500, 11000), "maxCarClass": "Class4", "special": {"RandomEasy": 1, "RandomNormal": 2, "RandomHard": 1, "Mono": 1},
     "found": ("container_11", "booster_#", "container_10"),
     "reward": reward(30000, 25, 500, [("container_12", 2)]), "stages": [
        ("Race", "plain", 2600, 66, 3, 4),
        ("Drift", "canyon", 2600, 72, 1, 0),
        ("Knockout", "plain", 3000, 77, 4, 5),
        ("SoloRace", "hills", 2800, 82, 3, 0),
        ("Points", "plain", 2800, 87, 2, 0),
        ("Duel", "canyon", 3000, 92, 3, 3, 2),
        ("CleanRide", "hills", 2600, 97, 1, 0),
        ("Race", "canyon", 3200, 103, 3, 4),
        ("Elimination", "plain", 6000, 109, 3, 3),
        ("Duel", "canyon", 3400, 116, 2.5, 3, 3),
    ]},
    {"chain": 5002, "place": "Paris", "coins": (13000, 24000), "special": {"RandomNormal": 2, "RandomHard": 2, "Mono": 1, "X": 1},
     "found": ("container_11", "container_10", "container_11"),
     "reward": reward(60000, 50, 900, [("container_13", 1)]), "stages": [
        ("Race", "plain", 3400, 121, 3, 4),
        ("SoloRace", "hills", 3200, 127, 3, 0),
        ("Police", "hills", 6500, 134, 2, 3),
        ("Knockout", "plain", 4000, 142, 2, 4),
        ("Duel", "hills", 3900, 147, 3, 3, 1),
        ("CleanRide", "plain", 2800, 152, 1, 0),
        ("Drift", "canyon", 3000, 157, 2, 0),
        ("Race", "hills", 4100, 162, 2, 3),
        ("Points", "canyon", 3400, 167, 1, 0),
        ("Race", "canyon", 4600, 172, 2, 4, 4),
    ]},
    {"chain": 5003, "place": "NewYork", "coins": (24000, 31000), "special": {"RandomNormal": 2, "RandomHard": 2, "Mono": 1, "X": 1},
     "found": ("container_11", "container_10", "container_11"),
     "reward": reward(100000, 60, 1100, [("container_13", 1), ("car_drawing_10", 16)]), "stages": [
        ("Race", "hills", 4400, 178, 2, 4),
        ("SoloRace", "canyon", 3600, 182, 1, 0),
        ("Knockout", "plain", 4600, 186, 2, 4),
        ("Police", "hills", 7000, 190, 2, 3),
        ("Drift", "canyon", 3400, 194, 2, 0),
        ("Duel", "plain", 4600, 198, 2.5, 3, 5),
        ("CleanRide", "canyon", 3000, 203, 2, 0),
        ("Elimination", "plain", 7500, 207, 2, 3),
        ("Race", "hills", 5100, 211, 3.5, 4),
        ("Points", "canyon", 3800, 215, 2, 0),
        ("Race", "plain", 5300, 220, RUSH_HOUR, 5, 7),
    ]},
    {"chain": 5004, "place": "Russia", "coins": (32000, 39000), "special": {"RandomNormal": 1, "RandomHard": 3, "Mono": 1, "X": 1},
     "found": ("container_12", "container_11", "container_12"),
     "reward": reward(130000, 70, 1300, [("container_13", 2), ("car_drawing_8", 10)]), "stages": [
        ("Race", "plain", 4800, 226, 1.5, 3),
        ("Points", "hills", 3800, 230, 1, 0),
        ("SoloRace", "canyon", 4000, 234, 3, 0),
        ("Elimination", "plain", 8000, 238, 3, 3),
        ("Drift", "canyon", 3600, 242, 2, 0),
        ("Duel", "plain", 5100, 246, 2.5, 3, 3),
        ("Knockout", "hills", 5100, 250, 1, 4),
        ("CleanRide", "plain", 3200, 253, 1, 0),
        ("Police", "canyon", 8000, 257, 2, 3),
        ("Race", "hills", 5800, 261, 3, 4),
        ("Duel", "canyon", 5800, 265, 2.5, 3, 8),
    ]},
    {"chain": 5005, "place": "Australia", "coins": (40000, 47000), "special": {"RandomNormal": 1, "RandomHard": 3, "Mono": 1, "X": 1},
     "found": ("container_12", "container_11", "container_12"),
     "reward": reward(160000, 80, 1500, [("container_13", 2)]), "stages": [
        ("Race", "plain", 5800, 270, 1.5, 3),
        ("CleanRide", "canyon", 3200, 273, 2, 0),
        ("Knockout", "hills", 5500, 277, 2, 4),
        ("SoloRace", "plain", 5000, 280, 3, 0),
        ("Drift", "canyon", 4000, 283, 2, 0),
        ("Duel", "plain", 5800, 287, 2.5, 3, 4),
        ("Points", "hills", 4400, 290, 1, 0),
        ("Police", "plain", 9000, 294, 2, 3),
        ("Race", "canyon", 6200, 297, 3, 4),
        ("Elimination", "hills", 8500, 300, 3, 4),
        ("SoloRace", "canyon", 5000, 302, 3, 0),
        ("Race", "plain", 6900, 305, 3, 3, 9),
    ]},
    {"chain": 5006, "place": "Texas2", "coins": (48000, 60000), "special": {"RandomHard": 4, "Mono": 1, "X": 1},
     "found": ("container_12", "container_11", "container_12"),
     "reward": reward(250000, 150, 2000, [("container_13", 3)]), "stages": [
        ("Race", "plain", 5800, 310, 1.5, 3),
        ("SoloRace", "hills", 4800, 314, 3, 0),
        ("Drift", "canyon", 4200, 318, 2, 0),
        ("Knockout", "hills", 6000, 322, 1.5, 4),
        ("CleanRide", "plain", 3600, 326, 1, 0),
        ("Points", "canyon", 4600, 329, 1, 0),
        ("Duel", "hills", 5800, 333, 1.5, 3, 6),
        ("Police", "plain", 9500, 337, 2, 3),
        ("Elimination", "canyon", 9000, 340, 3, 4),
        ("Race", "hills", 6400, 341, 2, 5),
        ("SoloRace", "plain", 5200, 343, 2, 0),
        ("Duel", "last", 6400, 345, 0.7, 3, WALT),
    ]},
]

# Car drawings that stages bring, beside those of whole chapters (ChapterRewardMeta): stage: car, count.
DRAWINGS = {500104: (4, 4), 500106: (4, 6), 500306: (10, 6), 500308: (10, 4), 500310: (10, 4)}

# The first three races of a new player, each in a car that is lent.
TUTORIAL = [("Race", "plain", 2000, 0, 1, 3, -1, 52), ("Race", "hills", 2000, 0, 2, 3, -1, 51), ("Race", "canyon", 2000, 0, 2, 4, -1, 52)]

# Races beside the story, drawn from these chains, which have their ratings: by difficulty, or in one car only.
# Each chain has two stages in every place, since a chapter only offers roads that the player has been to.
SIDE_STAGES = [("Race", "plain"), ("CleanRide", "hills"), ("Knockout", "canyon"), ("SoloRace", "plain"), ("Duel", "hills"), ("Race", "canyon"),
               ("Knockout", "plain"), ("SoloRace", "canyon"), ("Race", "hills"), ("Duel", "plain"), ("CleanRide", "canyon"), ("Race", "plain"),
               ("Duel", "canyon"), ("Knockout", "hills")]
RANDOM_CHAINS = {3000: (20, 120), 3010: (20, 150), 3020: (40, 190)}
CARS = {row["m_id"]: row for row in read("PlayerCarMetaVask")}
OWN_CAR_CHAINS = {1000 + car: (row["baseRating"], row["baseRating"] + 80) for car, row in CARS.items() if row["isVisible"]}
LENT_CAR_CHAINS = {4000 + car: (0, 0) for car, row in CARS.items() if row.get("isHardCodedCar")}

# The random chains have these as well, so that two draws seldom look alike. No kind comes before the story has shown it.
MORE_RANDOM_STAGES = {"Texas": [("SoloRace", "hills"), ("Race", "canyon"), ("Race", "hills"), ("SoloRace", "canyon")],
                      "Canada": [("Race", "hills"), ("Duel", "plain"), ("Points", "canyon"), ("Elimination", "hills")],
                      "Paris": [("Knockout", "plain"), ("Drift", "canyon"), ("Elimination", "hills"), ("CleanRide", "plain")],
                      "NewYork": [("Race", "hills"), ("Points", "plain"), ("Duel", "canyon"), ("Elimination", "plain")],
                      "Russia": [("Knockout", "canyon"), ("SoloRace", "hills"), ("Drift", "canyon"), ("Race", "plain")],
                      "Australia": [("Race", "canyon"), ("Elimination", "plain"), ("Points", "hills"), ("SoloRace", "plain")],
                      "Texas2": [("Race", "canyon"), ("CleanRide", "plain"), ("Drift", "canyon"), ("Race", "hills")]}

# Timed events (events.py): three days of four stages, each a type, road, metres, traffic and rivals; a day has a place of its own.
# The event's car begins at its rating, and must have gained this much to start each of them.
EVENT_GAINS = [0, 1, 2, 4, 8, 10, 13, 16, 20, 24, 28, 32]
EVENTS = {
    7001: {"name": "Red Canyon Week", "car": 6, "places": ["Texas", "Texas2", "Texas2"],
           "roads": {"scaleSlope": 1, "scaleTurn": 0.9, "scaleBanking": 1}, "stages": [
        ("Race", "plain", 2200, 2, 3), ("SoloRace", "hills", 2400, 2, 0), ("Knockout", "ranch", 2600, 2, 3), ("Duel", "canyon", 2400, 2, 3),
        ("Drift", "canyon", 2400, 1, 0), ("Race", "hills", 2800, 3, 4), ("Police", "plain", 5000, 2, 3), ("Race", "canyon", 2800, 3, 4),
        ("Points", "plain", 2800, 2, 0), ("Knockout", "hills", 3000, 3, 4), ("SoloRace", "plain", 3000, 2, 0), ("Race", "canyon", 3600, 3, 5),
    ]},
    7002: {"name": "Northern Lights Run", "car": 7, "places": ["Canada"] * 3,
           "roads": {"scaleSlope": 1, "scaleTurn": 1, "scaleBanking": 0.8}, "stages": [
        ("SoloRace", "plain", 2200, 2, 0), ("Race", "hills", 2400, 2, 3), ("Points", "plain", 2400, 1, 0), ("Knockout", "hills", 3000, 2, 4),
        ("CleanRide", "plain", 2400, 2, 0), ("Race", "canyon", 2800, 2, 4), ("Drift", "canyon", 2600, 1, 0), ("Duel", "hills", 2800, 3, 3),
        ("Elimination", "plain", 6000, 2, 3), ("SoloRace", "canyon", 3000, 3, 0), ("Knockout", "plain", 3200, 3, 4), ("Race", "hills", 3600, 3, 5),
    ]},
}

# Long runs with a checkpoint each kilometre: place, road, kilometres, price, coins at the first checkpoint, gold at the last,
# and the containers on the way and at the end. A new one comes last: players own them by their place here.
FREE_RACES = [("Texas", "plain", 8, ("Free", 0), 200, 5, "container_10", "container_11"),
              ("Canada", "hills", 10, ("Soft", 15000), 400, 10, "container_11", "container_12"),
              ("Paris", "canyon", 12, ("Gold", 60), 700, 15, "container_11", "container_13"),
              ("NewYork", "plain", 12, ("Soft", 60000), 1000, 15, "container_11", "container_13"),
              ("Russia", "hills", 14, ("Soft", 100000), 1400, 20, "container_12", "container_13"),
              ("Australia", "canyon", 16, ("Gold", 100), 1800, 25, "container_12", "container_13"),
              ("Texas2", "plain", 16, ("Soft", 200000), 2200, 30, "container_12", "container_13")]
CHECKPOINT_SECONDS = [36, 35, 34, 33, 32, 31, 30, 29, 29, 28, 27, 27, 26, 26, 25, 25]

# Roads without an end, and their price. A new one comes last here too.
FREE_RIDES = [("Texas", "hills", ("Free", 0)), ("Canada", "plain", ("Soft", 20000)), ("Paris", "hills", ("Gold", 80)),
              ("NewYork", "avenues", ("Soft", 60000)), ("Russia", "plain", ("Soft", 100000)), ("Australia", "plain", ("Gold", 120)),
              ("Texas2", "canyon", ("Soft", 200000))]

# The league's tracks, one on each road. The middle of the field takes 70 seconds on each (docs/multiplayer.md). There is
# little traffic, since no ghost has met the same cars. Leagues.json has their order.
LEAGUE_TRACKS = [("Texas", "hills", 3500), ("Canada", "plain", 3000), ("Paris", "plain", 2700), ("NewYork", "canyon", 4500),
                 ("Russia", "hills", 3100), ("Australia", "canyon", 2500), ("Texas2", "plain", 4200),
                 ("Texas", "canyon", 2500), ("Canada", "canyon", 2700), ("Paris", "hills", 2800), ("NewYork", "plain", 3300),
                 ("Russia", "plain", 4000), ("Australia", "plain", 4600), ("Texas2", "hills", 2700),
                 ("Texas", "plain", 3700), ("Canada", "hills", 2900), ("Paris", "canyon", 3100), ("NewYork", "hills", 2500),
                 ("Russia", "canyon", 2700), ("Australia", "hills", 2500), ("Texas2", "canyon", 2300),
                 ("Texas", "ranch", 3800), ("NewYork", "avenues", 3600), ("Texas2", "last", 4500)]

PURSUITS = {"Police", "Elimination"}
HAS_RIVALS = {"Race", "Knockout", "Duel"} | PURSUITS
LEADER, PACK, CHASER, BOSS, NOVICE, FUGITIVE, LAST_BOSS = 1, 2, 3, 4, 9, 10, 15    # RivalsBehaviourModelMeta
FAST_CARS = 100

# Each boss has a colour and a car of his own (RivalCarMetaVask), and from a later rating on a better one.
BOSSES = {
    1: ([0.12, 0.37, 0.75, 1], {0: "Kestrel Finn", 100: "Vanta Finn"}),
    2: ([0.82, 0.16, 0.1, 1], {0: "Bandit Rosa"}),
    3: ([0.12, 0.48, 0.32, 1], {0: "Vanta Marcel", 200: "Halcyon Marcel"}),
    4: ([0.42, 0.17, 0.57, 1], {0: "Halcyon Elise", 250: "Nightjar Elise"}),
    5: ([0.76, 0.4, 0.16, 1], {0: "Bandit Gus"}),
    6: ([0.95, 0.65, 0.09, 1], {0: "Firecrest Nora"}),
    7: ([0.95, 0.78, 0.1, 1], {0: "Nightjar Dez"}),
    8: ([0.85, 0.2, 0.16, 1], {0: "Bulwark Galya"}),
    9: ([0.92, 0.42, 0.08, 1], {0: "Monolith Wombat"}),
    WALT: ([0.95, 0.94, 0.92, 1], {0: "Lodestar Walt"}),
}
RIVAL_CARS = {row["name"]: row["m_id"] for row in read("RivalCarMetaVask")}


def measured(name, path):
    table, guess, bench = {"PACE": (PACE, 150, "bench_roads"), "SLALOM": (SLALOM, 0.5, "bench_stages")}[name]
    road = path.removeprefix("Levels/")
    if road not in table:
        raise SystemExit(f"stages.py: {name} lacks {road}. Say about {guess}, and what {bench} tells once a stage lies there")
    return table[road]


def slowness(path):
    """Below 1 on roads whose bends hold cars up. Most cars lose half as much there as the sports car that measured them."""
    return min((1 + measured("PACE", path) / USUAL_PACE) / 2, 1)


def seconds_for(metres, rating, path):
    """A fair time: on usual roads cars of the first races average 110 km/h, the fastest 190."""
    return round(metres / ((110 + rating * 0.4) * slowness(path) / 3.6)) + 4


def race_points(path, metres):
    """On the lines between lanes and at the edge, so that a car in a lane never blocks one; none where oncoming cars could."""
    road = ROADS[path.removeprefix("Levels/")]
    edge = ((road["lanes"] + road["lanesBack"]) * road["laneWidth"] + road["middle"]) / 2      # metres from the road's middle
    lines = [edge - 0.5] + [edge - lane * road["laneWidth"] for lane in range(1, road["lanes"])]
    if road["lanesBack"]:
        has_strip = road["middle"] > 2                  # of grass or stone, on which nobody should have to drive
        lines.append(edge - road["lanes"] * road["laneWidth"] + (0.5 if has_strip else -road["middle"] / 2))
    there_and_back = lines[::-1] + lines[1:-1]
    return [{"distance": at, "horzDistance": round(there_and_back[i % len(there_and_back)] / edge, 2)}
            for i, at in enumerate(range(400, metres - 100, 400 if is_tight(path) else 300))]


def traffic(busy, metres, ends_quietly):
    """Races that are won by place end on a quiet road: there one queue would decide more than all that was driven before."""
    def sector(length, forward, opposite, heavy=False, heavy_opposite=False):
        return {"sectorLength": length, "forwardSide": {"trafficDensity": round(forward, 3), "heavyTrucks": heavy},
                "oppositeSide": {"trafficDensity": round(opposite, 3), "heavyTrucks": heavy_opposite}}
    density = busy * 0.012
    if busy == RUSH_HOUR:
        sectors = [sector(1600, 0.02, 0.15)]
    else:
        sectors = [sector(800, density * 0.5, density * 0.5), sector(1600, density, density * 1.3, busy > 3, busy > 2)]
    if ends_quietly:
        quiet = 1100                                    # cars that are met in its first half came from before it
        sectors[-1]["sectorLength"] = max(metres - quiet - sum(other["sectorLength"] for other in sectors[:-1]), 100)
        sectors.append(sector(quiet, sectors[-1]["forwardSide"]["trafficDensity"] * 0.2, sectors[-1]["oppositeSide"]["trafficDensity"] * 0.5))
    return sectors


def drivers(chain, order, kind, busy, count, boss):
    """The behaviour of each rival, from the front of the grid."""
    if kind in PURSUITS:
        return [FUGITIVE] * count
    if busy == RUSH_HOUR or chain in EVENTS or is_first_race(chain, order):
        return [NOVICE] * count
    if boss == WALT:
        return [LAST_BOSS] * count
    return [LEADER if boss == -1 else BOSS, CHASER, PACK, CHASER, PACK][:count]


def power(chain, order, kind, rating, busy, boss):
    """The rivals' share of the player's. They make up for it with their grip."""
    if kind in PURSUITS:                                # beginners must catch up after each slip
        return 0.48 if chain in EVENTS else 0.28
    if boss == WALT:
        return 0.85
    if busy == RUSH_HOUR:                               # with more they get through all queues before him
        return 0.34
    if chain in EVENTS or is_first_race(chain, order):       # where a loss costs a ticket, or a beginner's courage
        return 0.5
    if kind == "Knockout":                              # each of its rivals must fall back in time
        return 0.42
    if chain == 5006:                                   # where everybody is fast, power decides more
        return 0.58
    return 0.54 if rating < FAST_CARS else 0.61         # early races are short, so that a slip costs more of them


def is_first_race(chain, order):
    """The races of the first chapter can be won with a crash."""
    return chain == 5000


def is_tight(path):
    """Where traffic is hard to pass."""
    road = ROADS[path.removeprefix("Levels/")]
    return road["lanes"] * road["laneWidth"] < 7       # metres


def race_time(kind, metres, rating, busy, path):
    """None where the clock doesn't count. Solo races and clean rides work out their gold time from the car; the slack is about what
    one crash costs. That time is for an empty road, so thick traffic earns a solo race more. Sliding is slow in any car, and nobody
    collects points faster than at 140 km/h."""
    less = SLOW_FOR_ALL.get(path.removeprefix("Levels/"), 0)
    slack = {"SoloRace": 9 + 5 * is_tight(path) + 4 * max(busy - 2, 0) + max(rating - 100, 0) // 11 - less, "CleanRide": 18 + rating // 14,
             "Drift": 30, "Points": 12 + rating // 8 + max(rating - 200, 0) // 6}.get(kind)
    return slack and {"goldTime": seconds_for(metres, 0 if kind == "Drift" else rating, path), "deltaTime": slack}


def drift_scores(chain, metres, rating, path):
    """Of what a slalom from start to finish makes, the first race asks a half, the last one two thirds: who starts late can still
    win, who runs into things again and again cannot, since he makes no points for some seconds after each hit."""
    gold = metres * measured("SLALOM", path) * (0.48 + rating / 1500)
    if chain in EVENTS:                           # easier, as their rivals are
        gold *= 0.5
    return {medal: round(gold * share / 10) * 10 for medal, share in [("goldScore", 1), ("silverScore", 0.7), ("bronzeScore", 0.4)]}


def stage(chain, place, order, kind, road, metres, rating, busy, rivals, boss=-1, car=-1):
    path = PLACES[place]["roads"][road]
    if kind not in ("Free", "Multiplayer"):             # their lengths are promised
        metres = round(metres * slowness(path) / 100) * 100
    told = chain == 999 or 5000 <= chain < 6000         # stages of the story have names of their own, the others that of their road
    name = f"#stage_name_{chain * 100 + order}" if told else "#road_" + path.removeprefix("Levels/").lower()
    row = {"name": name, "order": order, "raceChainId": chain, "requiredRating": rating, "bossId": boss,
           "stageType": kind, "lightPresets": PLACES[place].get(road + "Lights", PLACES[place]["lights"])}
    if car != -1:
        row["carClassAcceptance"] = "HardcodedCar"
    is_for_novices = chain in EVENTS or is_first_race(chain, order)
    ends_quietly = kind in HAS_RIVALS - PURSUITS and (busy == RUSH_HOUR or not is_for_novices)
    row |= {"hardcodedCarId": car, "finishDistance": metres, "trafficSectors": traffic(busy, metres, ends_quietly)}
    if kind in HAS_RIVALS:
        if ROADS[path.removeprefix("Levels/")]["lanes"] == 1 and not is_for_novices:          # more would only hold each other up
            rivals = min(rivals, 3)
        row["rivalsData"] = [{"modelMeta": {"recordId": model}} for model in drivers(chain, order, kind, busy, rivals, boss)]
        row["aiCopyRatio"] = power(chain, order, kind, rating, busy, boss)
    if boss in BOSSES:
        color, cars = BOSSES[boss]
        own = cars[max(least for least in cars if least <= rating)]
        row["rivalsData"][0] |= {"carIds": [RIVAL_CARS[own]], "carColors": [color]}
    if kind in PURSUITS:
        # One hard hit or a few nudges stop a rival (policeModeParams in GlobalParams.xml).
        health = 100 if rating < FAST_CARS else 55
        row["policeMode"] = {"rivalData": [{"startingDistance": 30 + 30 * i, "health": health} for i in range(rivals)]}
    if busy >= 4 and kind in ("Race", "SoloRace"):
        # One, and early: more of them, or later ones, decide more than all that was driven before.
        row["policeSpawnPoints"] = [{"distance": metres * 0.4, "policeCars": 1, "behaviourType": "Normal" if busy == 4 else "Agressive"}]
    if kind == "Points":
        row["racePoints"] = race_points(path, metres)
    row |= {"turn1Radius": 1000, "turn2Radius": 500, "turn3Radius": 250, "verticalRadius": 2000, "verticalRadius2": 1200,
            "levelResourcePath": path, "levelSeed": chain * 100 + order, "startingNitro": 50}
    if time := race_time(kind, metres, rating, busy, path):
        row["raceTimeSetup"] = time | {"deltaTime": time["deltaTime"] + CROWDED.get(chain * 100 + order, 0)}
    if kind == "Drift":
        row["driftScoreSetup"] = drift_scores(chain, metres, rating, path)
    return row


def between(ends, position, count, step=1):
    return round((ends[0] + (ends[1] - ends[0]) * position / max(count - 1, 1)) / step) * step


def drop(chain, order, coins, gold=0, experience=0, items=()):
    return {"name": f"Stage {chain * 100 + order}", "order": order, "raceChainId": chain, "reward": reward(coins, gold, experience, items)}


def name_among(rows, order):
    """Of a free race or ride: its place, and for a later one there its road too."""
    place, road = rows[order - 1][:2]
    is_first_there = place not in [row[0] for row in rows[:order - 1]]
    return place.lower() if is_first_there else f"{place.lower()}_{road}"


def free_race(order, place, road, kilometres, cost, coins, gold, container, last_container):
    checkpoints = []
    pace = min(measured("PACE", PLACES[place]["roads"][road]) / USUAL_PACE, 1)
    for number in range(1, kilometres + 1):
        is_last = number == kilometres
        item = last_container if is_last else container if number % 4 == 0 else "booster_#" if number % 2 == 0 else None
        checkpoints.append({"distanceRatio": round(number / kilometres, 3), "timeLimit": round(CHECKPOINT_SECONDS[number - 1] / pace),
                            "reward": reward(coins * number, gold if is_last else 0, 5 + 5 * number, [(item, 1)] if item else []),
                            "number": number})
    return {"m_id": order, "stringId": name_among(FREE_RACES, order), "order": order, "costType": cost[0], "costValue": cost[1],
            "checkPoints": checkpoints}


def free_ride(order, cost):
    return {"m_id": order, "stringId": name_among(FREE_RIDES, order), "costType": cost[0], "costValue": cost[1], "stageId": 1000000 + order}


def busiest(kind):
    """Races beside the story have more and more traffic, but against the clock or in a slide nobody gets through the thickest."""
    return 2 if kind in ("SoloRace", "CleanRide", "Drift") else 5


def race_chains():
    """What the stages of each chain have in common."""
    yield {"m_id": 999, "name": "#chain_name_999", "campaignId": 999}
    before = {}
    for chapter in STORY:
        chain, place = chapter["chain"], chapter["place"]
        rating, boss = chapter["stages"][0][3], chapter["stages"][-1][-1]
        special = [{"subType": kind, "count": count} for kind, count in chapter["special"].items()]
        yield {"m_id": chain, "name": f"#chain_name_{chain}", "requiredRating": rating, "mapFoneName": place.lower(), "bossId": boss, **before,
               "campaignId": 5000, "mapCountryPoint": place, "maxCarClass": chapter.get("maxCarClass", "None"), "specialRaces": special}
        before = {"unlock": {"chainId": chain}}
    for chain, difficulty in zip(RANDOM_CHAINS, ("easy", "normal", "hard")):
        yield {"m_id": chain, "name": f"#random_race_{difficulty}", "campaignId": 3000}
    before = {}
    for chain in OWN_CAR_CHAINS | LENT_CAR_CHAINS:
        yield {"m_id": chain, "name": CARS[chain % 1000]["name"], **before, "campaignId": chain, "onlyCarIds": [chain % 1000]}
        before = {"unlock": {"chainId": chain}} if chain in LENT_CAR_CHAINS else {}            # these come one after the other
    for chain in EVENTS:
        yield {"m_id": chain, "name": f"#te_event_{chain - 7000}", "campaignId": chain}
    for chain, name in [(8000, "#multiplayer"), (9000, "#free_race"), (10000, "#free_ride")]:
        yield {"m_id": chain, "name": name, "campaignId": chain}


def main():
    stages, drops = [], []
    won = 0
    for chapter in STORY:
        count = len(chapter["stages"])
        for i, row in enumerate(chapter["stages"]):
            chain, order = chapter["chain"], i + 1
            won += 1
            stages.append(stage(chain, chapter["place"], order, *row))
            items = [] if order % 2 else [("container_10" if won < 12 else "container_11", 1)] if order % 4 == 0 else [("booster_#", 1)]
            if chain * 100 + order in DRAWINGS:
                car, drawings = DRAWINGS[chain * 100 + order]
                items = [(f"car_drawing_{car}", drawings)]
            gold = 2 if stages[-1]["bossId"] != -1 else 0
            drops.append(drop(chain, order, between(chapter["coins"], i, count, 50), gold, 50 + 10 * min(won, 31), items))

    for i, row in enumerate(TUTORIAL):
        stages.append(stage(999, ["Texas", "Canada", "Paris"][i], i + 1, *row))
        drops.append(drop(999, i + 1, 500, 0, 20))

    for chain, (low, high) in (RANDOM_CHAINS | OWN_CAR_CHAINS | LENT_CAR_CHAINS).items():
        count = len(SIDE_STAGES)
        for i, (kind, road) in enumerate(SIDE_STAGES):
            rating = between((low, high), i, count)
            busy = min(2 + i // 2, busiest(kind))
            stages.append(stage(chain, list(PLACES)[i // 2], i + 1, kind, road, 2400 + 200 * i, rating, busy, min(3 + i // 3, 5)))
            found = "car_drawing_10" if rating >= 160 else "car_drawing_4" if rating >= 70 else "booster_#"
            drops.append(drop(chain, i + 1, 1500 + 25 * rating + 300 * i, 0, 60 + 15 * i, [(found, 1)]))

    for chain in RANDOM_CHAINS:                         # their rating and their reward come with the draw
        more = [(level, place, *row) for level, (place, rows) in enumerate(MORE_RANDOM_STAGES.items()) for row in rows]
        for order, (level, place, kind, road) in enumerate(more, len(SIDE_STAGES) + 1):
            metres = (4500 if kind == "Elimination" else 2400) + 400 * level
            busy = min(2 + level, busiest(kind))
            stages.append(stage(chain, place, order, kind, road, metres, 40 + 50 * level, busy, min(3 + level // 2, 5)))
            drops.append(drop(chain, order, 2500 + 1000 * level, 0, 75))

    for chain, event in EVENTS.items():                 # their rewards are the event's
        for i, (kind, road, metres, busy, rivals) in enumerate(event["stages"]):
            rating = CARS[event["car"]]["baseRating"] + EVENT_GAINS[i]
            stages.append(stage(chain, event["places"][i // 4], i + 1, kind, road, metres, rating, busy, rivals))

    for i, (place, road, kilometres, *_) in enumerate(FREE_RACES):
        stages.append(stage(9000, place, i + 1, "Free", road, 1000 * kilometres, 0, 3, 0))
        drops.append(drop(9000, i + 1, 3000 + 1000 * i, 0, 100))
    for i, (place, road, _) in enumerate(FREE_RIDES):
        first_rival = {"rivalsData": [{"modelMeta": {"recordId": 20}}], "aiCopyRatio": 0.85}    # the later ones are drawn by their bet
        stages.append(stage(10000, place, i + 1, "FreeRide", road, 0, 0, 3, 0) | first_rival)
    for i, (place, road, metres) in enumerate(LEAGUE_TRACKS):          # the server pays for them
        stages.append(stage(8000, place, i + 1, "Multiplayer", road, metres, 0, 1, 0)
                      | {"name": f"#ui_mp_track_name_{800001 + i}", "raceTimeSetup": {"goldTime": 300}})
        drops.append(drop(8000, i + 1, 0))

    write("RaceChainMetaVask", list(race_chains()))
    write("CountryPointStagesMetaVask", [{"m_id": i + 1, "name": place, "countryType": place, "stagesNames": list(PLACES[place]["roads"].values())}
                                         for i, place in enumerate(PLACES)])
    write("ChapterRewardMeta", [{"m_id": chapter["chain"], "name": chapter["place"], "chapterId": chapter["chain"], "dropReward": chapter["reward"]}
                                for chapter in STORY])
    write("StageMetaVask", stages)
    write("StageDropMetaVask", drops)
    write("FreeRaceMetaVask", [free_race(i + 1, *row) for i, row in enumerate(FREE_RACES)])
    write("FreeRideMetaVask", [free_ride(i + 1, cost) for i, (*_, cost) in enumerate(FREE_RIDES)])


if __name__ == "__main__":
    main()
