"""Makes Signs.ttf, with fontTools:  python3 signs.py FONT...

Each sign of src/platform/look/signs.ts comes from the first of the given fonts that has it.
"""
import re
import sys
from math import pi, sin
from pathlib import Path

from fontTools.merge import Merger
from fontTools.pens.ttGlyphPen import TTGlyphPen
from fontTools.subset import Options, Subsetter
from fontTools.ttLib import TTFont
from fontTools.ttLib.scaleUpem import scale_upem

HERE = Path(__file__).parent
EM = 1000
PLUS = "\uff0b"
LAYOUT = "GSUB GPOS GDEF kern STAT DSIG FFTM MATH vhea vmtx BASE meta".split()

source = (HERE / "../../src/platform/look/signs.ts").read_text("utf-8")
# Two of BOKO's mouths, which else only the large fonts of East Asia have: how thick, and the line from left to right.
MOUTHS = {
    "\u11ba": (130, [(90, 130), (300, 490), (510, 130)]),
    "\ufe4f": (66, [(20 + 14 * step, 70 + 38 * sin(step * pi / 5)) for step in range(41)]),
}
left = set(re.search(r"SIGNS = '(.+)'", source)[1]) - {PLUS, *MOUTHS}
parts = []
for path in sys.argv[1:]:
    font = TTFont(path)
    taken = {sign for sign in left if ord(sign) in font.getBestCmap()}
    left -= taken
    if not parts:
        taken.add("+")  # redrawn below
    if not taken:
        continue
    options = Options(layout_features=[], hinting=False, name_IDs=[], notdef_outline=True)
    options.drop_tables += LAYOUT
    subsetter = Subsetter(options)
    subsetter.populate(text="".join(taken))
    subsetter.subset(font)
    scale_upem(font, EM)
    parts.append(f"/tmp/signs-{len(parts)}.ttf")
    font.save(parts[-1])
if left:
    sys.exit(f"No font has {''.join(sorted(left))}")

font = Merger().merge(parts)

# The full-width plus is the button that people press most: drawn here, with arms as thick as Manrope's.
x, y, arm, half = 500, 360, 335, 42
corners = [(-half, -arm), (-half, -half), (-arm, -half), (-arm, half), (-half, half), (-half, arm)]
pen = TTGlyphPen(None)
pen.moveTo((x - half, y - arm))
for right, up in corners[1:] + [(-right, -up) for right, up in corners]:
    pen.lineTo((x + right, y + up))
pen.closePath()
name = font.getBestCmap()[ord("+")]
font["glyf"][name] = pen.glyph()
font["hmtx"][name] = (EM, x - arm)
for table in font["cmap"].tables:
    if ord("+") in table.cmap:
        table.cmap[ord(PLUS)] = table.cmap.pop(ord("+"))

for sign, (thick, line) in MOUTHS.items():
    above = [(round(x), round(y + thick / 2)) for x, y in line]
    below = [(round(x), round(y - thick / 2)) for x, y in line]
    pen = TTGlyphPen(None)
    pen.moveTo(above[0])
    for point in above[1:] + below[::-1]:
        pen.lineTo(point)
    pen.closePath()
    name = f"uni{ord(sign):04X}"
    font.setGlyphOrder([*font.getGlyphOrder(), name])
    font["glyf"][name] = pen.glyph()
    font["hmtx"][name] = (600, line[0][0])
    for table in font["cmap"].tables:
        table.cmap[ord(sign)] = name

font["name"].names = []
for number, text in {1: "Corvane Signs", 2: "Regular", 4: "Corvane Signs", 6: "CorvaneSigns-Regular"}.items():
    font["name"].setName(text, number, 3, 1, 0x409)
font.save(HERE / "Signs.ttf")
