"""Writes tables of game data in their stored form, so that a person can read them. The scripts beside this one make the rows.

tests/data runs them all into a folder of its own (stages.py FOLDER) and compares: what is edited in a table by hand fails there.
"""
import json
import pathlib
import sys

if sys.argv[1:] == ["--help"]:
    print(sys.modules["__main__"].__doc__)
    sys.exit()

FOLDER = pathlib.Path(__file__).resolve().parents[2] / "content" / "DB"
TARGET = pathlib.Path(sys.argv[1]) if len(sys.argv) > 1 else FOLDER
WIDTH = 140


def text(value, indent=0):
    """One line while it fits, then a line for each member."""
    line = json.dumps(value, ensure_ascii=False)
    if not isinstance(value, (dict, list)) or not value or indent + len(line) <= WIDTH:
        return line
    inner = " " * (indent + 2)
    if isinstance(value, list):
        return "[\n" + ",\n".join(inner + text(item, indent + 2) for item in value) + "\n" + " " * indent + "]"
    lines, current = [], ""
    for key, member in value.items():
        piece = json.dumps(key) + ": " + text(member, indent + 2)
        if current and ("\n" in piece or "\n" in current or indent + len(current) + len(piece) > WIDTH):
            lines.append(current)
            current = piece
        else:
            current = current + ", " + piece if current else piece
    return "{\n" + ",\n".join(inner + line for line in lines + [current]) + "\n" + " " * indent + "}"


def read(table):
    return json.loads((FOLDER / f"{table}.json").read_text(encoding="utf-8"))["m_database"]


def write(table, rows):
    last = max((row.get("m_id", 0) for row in rows), default=0)
    script = pathlib.Path(sys.argv[0]).name
    note = f"// Written by tools/tables/{script}: change its lists and run it. What is changed here by hand is lost.\n"
    (TARGET / f"{table}.json").write_text(note + text({"nextItemId": last + 1, "m_database": rows}) + "\n", encoding="utf-8")
    print(f"{table}: {len(rows)}")


def reward(coins=0, gold=0, experience=0, items=()):
    """A DropReward with only what it holds; items are pairs of string id and count."""
    drop = {}
    if gold:
        drop["dropGold"] = {"amount": gold}
    if coins:
        drop["dropCoins"] = {"amount": coins}
    if experience:
        drop["dropExperience"] = {"amount": experience}
    if items:
        drop["dropItems"] = {"items": [{"stringId": name, "count": count} for name, count in items]}
    return drop
