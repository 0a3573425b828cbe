"""Makes the fonts of the web build in web/, with fontTools and brotli:  python3 cut.py FONT...

Each font loses the letters that src/platform/look/fonts.web.ts calls seldom.
"""
import re
import sys
from pathlib import Path

from fontTools.subset import Options, Subsetter
from fontTools.ttLib import TTFont

HERE = Path(__file__).parent

source = (HERE / "../../src/platform/look/fonts.web.ts").read_text("utf-8")
blocks = re.findall(r"U\+(\w+)-(\w+)", re.search(r"SELDOM = '(.+)'", source)[1])
seldom = {letter for first, last in blocks for letter in range(int(first, 16), int(last, 16) + 1)}
(HERE / "web").mkdir(exist_ok=True)
for path in map(Path, sys.argv[1:]):
    font = TTFont(path)
    options = Options(notdef_outline=True)
    options.layout_features.append("tnum")
    subsetter = Subsetter(options)
    subsetter.populate(unicodes=font.getBestCmap().keys() - seldom)
    subsetter.subset(font)
    font.flavor = "woff2"
    font.save(HERE / "web" / f"{path.stem}.woff2")
