#!/usr/bin/env python3
"""Writes the player's levels and what each of them brings: run it after changing the rules below."""
from tables import reward, write

LEVELS = 40                                # each with a picture in content/Art/Levels; the story ends a little before the last one


def experience(level):
    """In all: each level asks for 36 more than the one before. Ask for more, and players keep the levels that they have; ask for
    less, and those that they pass by the update alone bring them nothing."""
    steps = level - 1
    return 116 * steps + 18 * steps * (steps - 1)


def items(level):
    if level % 10 == 0:
        return [("container_12" if level <= 20 else "container_13", 1)]
    if level % 5 == 0:
        return [("container_11" if level <= 20 else "container_12", 1)]
    return [("booster_#", 1)] if level % 2 == 0 else []


def main():
    levels = range(1, LEVELS + 1)
    write("PlayerLevelMetaVask", [{"m_id": level, "name": str(level), "requiredExp": experience(level)} for level in levels])
    write("PlayerLevelUpDropMetaVask", [
        {"m_id": level, "name": str(level),
         "dropReward": reward(500 * level + 1000 * max(level - 20, 0), 1 + level // 5, 0, items(level))} for level in levels[1:]])


if __name__ == "__main__":
    main()
