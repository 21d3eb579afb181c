#!/usr/bin/env python3
"""Writes the timed events: EVENTS in stages.py, and what all of them share, below. Run both scripts after changing either."""
import sys

from stages import CARS, EVENT_GAINS, EVENTS
from tables import write

HOUR, DAY = 3600, 86400
# Who has the car gets instead, by the days that he has completed: coins, gold, and drawings of the first of these that is another.
FOR_OWNERS = [(1, 15000, 5, 3), (2, 50000, 15, 7), (3, 150000, 40, 15)]
CARS_FOR_OWNERS = [8, 10]

# Hours after the start at which a day opens, a little sooner each day than he played the one before; gold to open it at once;
# and what it brings. The last day brings the event's own reward.
DAYS = [
    (0, 0, {"soft": 1000, "hard": 10, "dropItems": [{"stringId": "container_11", "count": 1}]}),
    (20, 15, {"soft": 2000, "hard": 15, "dropItems": [{"stringId": "container_12", "count": 1}]}),
    (44, 25, {}),
]
STAGES_A_DAY = 4

# What the stages pay for their first wins is just enough for the ratings that they ask.
KINDS = ["Turbo", "Ecu", "PistonBlock", "Exhaust", "Gearbox", "Dampers", "AntiRoll", "Wheels"]
LEVELS = [(300, 1), (600, 1), (1200, 2), (2500, 2), (5000, 3)]         # coins, and rating as in upgrades.py


def stage(chain, index):
    number = index % STAGES_A_DAY + 1
    rating = CARS[EVENTS[chain]["car"]]["baseRating"] + EVENT_GAINS[index]
    return {"id": index + 1, "number": number, "dayNumber": index // STAGES_A_DAY + 1, "stageId": chain * 100 + index + 1,
            "stageRequiredRating": rating, "carRatingMin": rating, "skipCostInHard": 20 + 2 * index,
            "secondRacesCount": 1,
            "reward": {"soft": 700 + 150 * index, "hard": 2 if number == STAGES_A_DAY else 0}, "rewardSecond": {"soft": 400 + 50 * index}}


def event(chain, row):
    """It waits two days for the player and then runs for five, so events take turns by the week."""
    number = chain - 7000
    stages = [stage(chain, i) for i in range(len(row["stages"]))]
    days = [{"id": i, "number": i + 1, "nameTag": f"#te_event_{number}_day_{i + 1}", "blockedTimeSeconds": hours * HOUR,
             "blockedTimeSkipCostInHard": gold, "reward": reward, "stages": stages[i * STAGES_A_DAY:(i + 1) * STAGES_A_DAY]}
            for i, (hours, gold, reward) in enumerate(DAYS)]
    whole = CARS[row["car"]].get("drawingsCount", 0)         # that the car is built from
    if not whole:
        sys.exit(f"{row['name']}: car {row['car']} is for money. An event needs one with a drawingsCount in PlayerCarMetaVask.json")
    drawings = [{"day": day, "reward": {"carDrawings": [{"carStringId": f"car_drawing_{row['car']}", "count": count}]}}
                for day, count in [(1, whole // 4), (2, whole // 2), (3, whole)]]
    other = next(car for car in CARS_FOR_OWNERS if car != row["car"])
    for_owners = [{"day": day, "reward": {"soft": soft, "hard": hard, "dropItems": [{"stringId": f"car_drawing_{other}", "count": count}]}}
                  for day, soft, hard, count in FOR_OWNERS]
    parts = [{"level": i + 1, "cost": cost, "rating": rating} for i, (cost, rating) in enumerate(LEVELS)]
    return {"m_id": number, "name": row["name"], "eventData": {
        "id": number, "nameTag": f"#te_event_{number}", "campaignId": chain, "contentId": number,
        "enterTimeInSeconds": 2 * DAY, "durationInSeconds": 5 * DAY, "firstEntryMonologueId": 100 + number,
        "secondRacesAttemptsRecoveryInSeconds": 6 * HOUR, "endedOfferMinDay": 2,
        "money": {"startingSoft": 600, "startingHard": 10, "exchangeRateHardToSoft": 200},
        "tickets": {"maxCount": 5, "maxPrivilegesCount": 7, "fullRecoveryCostInHard": 10, "oneRecoveryDurationInSeconds": HOUR // 2},
        "raceBonuses": {"multiplierOvertakes": 5, "multiplierNitro": 0.2, "multiplierDrift": 5, "multiplierCleanRide": 150},
        "trackCustomData": row["roads"] | {"scaleTraffic": 1},
        "reward": drawings, "secondReward": for_owners, "days": days,
        "car": {"id": row["car"], "upgrades": [{"type": kind, "levels": parts} for kind in KINDS]}}}


if __name__ == "__main__":
    write("TimedEventMetaVask", [event(chain, row) for chain, row in EVENTS.items()])
