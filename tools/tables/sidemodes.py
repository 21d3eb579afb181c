#!/usr/bin/env python3
"""Writes what special races and duels on the open road pay in each chapter of the story: run it after changing its coins or the lists below.

The latest chapter that is open decides, so these races are worth driving for as long as there is something to buy.
"""
from stages import STORY
from tables import reward, write

# Of what a race of the chapter pays; the first chapter, where everything is dear, pays more. And the gold, which grows with the
# chapters, and the experience.
SPECIAL_RACES = {
    "RandomEasy": (0.3, 1500, 0, 60), "RandomNormal": (0.5, 3000, 1, 90), "RandomHard": (0.75, 5500, 2, 130),
    "Mono": (0.6, 4000, 1, 100), "X": (0.75, 6000, 3, 150),
}
WON_BEFORE = 0.3                                        # of that, for a stage that has been won

# Of duels: the stake as a share of what a race pays, the least stake, how often it comes back, and whom he meets.
DUELS = {
    "Easy": (0.15, 500, 3, {"MarkerColor": [0.286, 0.502, 0.102, 1], "RatingDeltaMax": 25, "RatingDeltaMin": 10}, 20),
    "Normal": (0.25, 1500, 3, {"MarkerColor": [0.949, 0.647, 0.086, 1], "RatingDeltaMax": 25, "RatingDeltaMin": 10}, 21),
    "Hard": (0.4, 3000, 4, {"MarkerColor": [0.788, 0.161, 0.11, 1], "RatingDeltaMax": -5, "RatingDeltaMin": -20}, 21),
}


def coins(chapter, share, least):
    return max(round(sum(chapter["coins"]) / 2 * share / 500) * 500, least)


def special_race(chapter, kind):
    share, least, gold, experience = SPECIAL_RACES[kind]
    hard, own, lent = chapter["found"]
    item = {"RandomHard": hard, "Mono": own, "X": lent}.get(kind, "booster_#")
    pay = coins(chapter, share, least)
    gold *= 1 + STORY.index(chapter) // 3
    return {"name": f"{kind} {chapter['place']}", "subType": kind, "chapterId": chapter["chain"],
            "reward": reward(pay, gold, experience, [(item, 1)]), "rewardSecond": reward(round(pay * WON_BEFORE / 100) * 100)}


def duel(chapter, difficulty):
    share, least, multiplier, rival, driver = DUELS[difficulty]
    return {"Difficulty": difficulty, "chapterId": chapter["chain"], "BetMultiplier": multiplier, "BetAmount": coins(chapter, share, least),
            **rival, "RivalsData": [{"modelMeta": {"recordId": driver}}]}


def numbered(rows):
    return [{"m_id": number, **row} for number, row in enumerate(rows, 1)]


if __name__ == "__main__":
    write("SpecialRaceDropMetaVask", numbered(special_race(chapter, kind) for chapter in STORY for kind in SPECIAL_RACES))
    write("FreeRideRivalsDifficultyMeta", numbered(duel(chapter, difficulty) for chapter in STORY for difficulty in DUELS))
