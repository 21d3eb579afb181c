#!/usr/bin/env python3
"""Writes the eleven kinds of car parts in five levels each: run it after changing the lists below."""
from tables import write

LEVELS = 5
RATING = [1, 1, 2, 2, 3]                   # gained by each level
COST = [300, 700, 1600, 4000, 9000]        # coins
SECONDS = [10, 45, 120, 300, 480]         # until it is fitted
REACHED = [15, 33, 53, 75, 100]            # per cent of a kind's share; only the highest level of a kind is applied to the car

# kind: table, price factor, and its share in what it does to the car. The shares of all kinds in one value add up to 100.
KINDS = {
    "Turbo": ("Engine", 1.2, {"torquePercent": 15, "turboPercent": 80}),
    "Ecu": ("Engine", 1.0, {"torquePercent": 25, "revLimitPercent": 50}),
    "PistonBlock": ("Engine", 1.2, {"torquePercent": 25, "revLimitPercent": 20}),
    "Exhaust": ("Engine", 0.8, {"torquePercent": 15, "turboPercent": 20}),
    "Crankshaft": ("Engine", 1.1, {"torquePercent": 20, "revLimitPercent": 30}),
    "Clutch": ("Transmission", 0.8, {"clutchMaxTorquePercent": 100, "gearShiftDelayPercent": 20, "transmissionLossPercent": 50}),
    "Differential": ("Transmission", 0.9, {"diffLockPercent": 100, "diffLossPercent": 100}),
    "Gearbox": ("Transmission", 1.2, {"gearShiftDelayPercent": 80, "transmissionLossPercent": 50}),
    "Dampers": ("Suspension", 0.9, {"dampers": 100, "frontDownforce": 50, "rearDownforce": 50}),
    "AntiRoll": ("Suspension", 0.8, {"antiroll": 100, "frontDownforce": 50, "rearDownforce": 50}),
    "Wheels": ("Wheels", 1.1, {"tyreWidthPercent": 100, "tyreProfilePercent": 100, "diskDiameterPercent": 100,
                               "pressurePercent": 100, "spacersPercent": 100, "frictionPercent": 100}),
}


def main():
    levels, physics, lists = [], {}, {}
    for position, (kind, (table, price, shares)) in enumerate(KINDS.items()):
        word = kind.lower()
        ids = [position * 10 + level for level in range(1, LEVELS + 1)]
        for level, number in enumerate(ids):
            levels.append({"m_id": number, "name": f"{kind} {level + 1}", "locName": f"#upgrade_{word}_{level + 1}_name",
                           "locDesc": f"#upgrade_{word}_{level + 1}_description", "icon": f"{word}_{level + 1}", "upgradeLevel": level + 1,
                           "creditsCost": round(COST[level] * price / 50) * 50, "upgradeName": kind, "rating": RATING[level],
                           "setupTime": SECONDS[level]})
            effect = {value: round(share * REACHED[level] / 100) for value, share in shares.items()}
            physics.setdefault(table, []).append({"m_id": number, "name": f"{kind} {level + 1}", "baseRef": number, **effect})
        lists[kind[0].lower() + kind[1:]] = [{"recordId": number} for number in ids]

    write("UpgradeMetaVask", levels)
    for table, rows in physics.items():
        write(f"{table}UpgradeMetaVask", rows)
    write("UpgradeDataVask", [{"m_id": 1, **lists}])


if __name__ == "__main__":
    main()
