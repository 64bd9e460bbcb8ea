"""Collects the outlines of the characters that stand on pieces and boards.

    python3 outlines.py fonts.tsv glyphs.json

A line of fonts.tsv holds a font's name, its use (train, tune or measure), its licence and a path, which is a
pattern where a web font is split into many files. An em has 500 units, and y runs downwards.
"""

import csv
import glob
import json
import sys

from fontTools.pens.basePen import BasePen
from fontTools.ttLib import TTCollection, TTFont

CHARACTERS = "帥帅將将仕士相象俥車车傌馬马炮砲包兵卒楚河漢汉界"
EM = 500


class PathPen(BasePen):
    """An SVG path whose coordinates are relative, which keeps the file short."""

    def __init__(self, glyphs, em):
        super().__init__(glyphs)
        self.scale = EM / em
        self.parts = []
        self.at = (0, 0)

    def add(self, command, points):
        numbers = []
        for x, y in points:
            point = (round(x * self.scale), round(-y * self.scale))
            numbers += [point[0] - self.at[0], point[1] - self.at[1]]
        self.at = point
        self.parts.append(command + " ".join(map(str, numbers)).replace(" -", "-"))

    def _moveTo(self, point):
        self.add("m", [point])
        self.start = self.at

    def _lineTo(self, point):
        self.add("l", [point])

    def _qCurveToOne(self, control, point):
        self.add("q", [control, point])

    def _curveToOne(self, first, second, point):
        self.add("c", [first, second, point])

    def _closePath(self):
        self.parts.append("z")
        self.at = self.start


def fonts_of(pattern):
    for path in sorted(glob.glob(pattern)):
        if path.endswith(".ttc"):
            yield TTCollection(path).fonts[0]
        else:
            yield TTFont(path)


def outlines_of(pattern):
    outlines = {}
    for font in fonts_of(pattern):
        names = font.getBestCmap()
        found = [c for c in CHARACTERS if c not in outlines and ord(c) in names]
        if not found:
            continue
        glyphs = font.getGlyphSet()
        for character in found:
            pen = PathPen(glyphs, font["head"].unitsPerEm)
            glyphs[names[ord(character)]].draw(pen)
            if pen.parts:
                outlines[character] = "".join(pen.parts)
    return {c: outlines[c] for c in CHARACTERS if c in outlines}


def main(table, output):
    fonts = []
    with open(table, encoding="utf-8") as lines:
        for name, use, licence, pattern in csv.reader(lines, delimiter="\t"):
            outlines = outlines_of(pattern)
            print(name, len(outlines), "".join(c for c in CHARACTERS if c not in outlines), len("".join(outlines.values())))
            fonts.append({"name": name, "use": use, "licence": licence, "outlines": outlines})
    with open(output, "w", encoding="utf-8") as file:
        file.write("[\n" + ",\n".join(json.dumps(f, ensure_ascii=False) for f in fonts) + "\n]\n")


main(*sys.argv[1:])
