#!/usr/bin/env python3
"""Makes src/Engine/Files/pinyin.txt from the Unihan tables of Debian's package unicode-data.

Install the package, or unpack it anywhere and give the folder: make-pinyin.py [FOLDER]
"""
import bz2
import collections
import pathlib
import sys
import unicodedata

root = pathlib.Path(sys.argv[1] if len(sys.argv) > 1 else "/")
target = pathlib.Path(__file__).parent.parent / "src/Engine/Files/pinyin.txt"
TONES = {"\u0304": "1", "\u0301": "2", "\u030c": "3", "\u0300": "4"}


def table(name, wanted):
    """The wanted fields of a table, by field and character. The program looks up single UTF-16 units."""
    fields = {field: {} for field in wanted}
    with bz2.open(root / f"usr/share/unicode/{name}.txt.bz2", "rt", encoding="utf-8") as lines:
        for line in lines:
            parts = line.rstrip("\n").split("\t")
            if len(parts) == 3 and parts[1] in fields and len(parts[0]) == 6:
                fields[parts[1]][chr(int(parts[0][2:], 16))] = parts[2]
    return fields


def typed(reading):
    """lǜ as LV4; no tone is the fifth."""
    letters, tone = "", "5"
    for letter in unicodedata.normalize("NFD", reading):
        if letter in TONES:
            tone = TONES[letter]
        elif letter == "\u0308":
            letters = letters[:-1] + "V"
        elif letter.isalpha():
            letters += letter.upper()
    return letters + tone


def readings(character):
    """The usual one first, then the others in the dictionary's order."""
    found = [usual[character].split()[0]]
    listed = general.get(character) or older.get(character, "")
    found += [reading for entry in listed.split() for reading in entry.split(":")[1].split(",")]
    return " ".join(dict.fromkeys(typed(reading) for reading in found))


def lines_of(characters, key):
    groups = collections.defaultdict(str)
    for character in sorted(characters):
        groups[key(character)] += character
    return [f"{name} {groups[name]}" for name in sorted(groups)]


usual, general, older = table("Unihan_Readings", ["kMandarin", "kTGHZ2013", "kXHC1983"]).values()
strokes = table("Unihan_IRGSources", ["kTotalStrokes"])["kTotalStrokes"]
notice = (root / "usr/share/doc/unicode-data/copyright").read_text(encoding="utf-8")
notice = notice[notice.index("Copyrigh"):notice.index("Unicode and the Unicode logo")].strip()

target.write_text("\n".join([
    "# How Chinese characters are read and with how many strokes they are written. Made by scripts/make-pinyin.py from",
    "# the Unicode character database, changed in form only, under these terms:",
    "#",
    *[f"# {line}".rstrip() for line in notice.split("\n")],
    *lines_of(usual, readings),
    *lines_of(usual, lambda character: f"{int(strokes[character].split()[0]):02}"),
]) + "\n", encoding="utf-8")
