#!/usr/bin/env python3
"""Writes platform/ui/layout/text_widths.inc: how wide the letters of the interface font are, so that forms are laid out alike with and
without a display. Needs the package fonts-inter. Run it when the font changes:

    scripts/text_widths.py > platform/ui/layout/text_widths.inc
"""
import struct
import subprocess

PIXELS = 13
LETTERS = [*range(0x20, 0x7F), *range(0xA0, 0x180), 0x2013, 0x2014, 0x2018, 0x2019, 0x201C, 0x201D, 0x2022, 0x2026, 0x20AC, 0x20BA]


def tables(data):
    for i in range(struct.unpack(">H", data[4:6])[0]):
        tag, _, offset, length = struct.unpack(">4sIII", data[12 + 16 * i:28 + 16 * i])
        yield tag.decode(), data[offset:offset + length]


def glyphs(cmap):
    """Letter -> glyph, from the table's segments of 32-bit letters (format 12)."""
    for i in range(struct.unpack(">H", cmap[2:4])[0]):
        offset = struct.unpack(">I", cmap[8 + 8 * i:12 + 8 * i])[0]
        if struct.unpack(">H", cmap[offset:offset + 2])[0] == 12:
            count = struct.unpack(">I", cmap[offset + 12:offset + 16])[0]
            return {first + k: glyph + k
                    for first, last, glyph in struct.iter_unpack(">III", cmap[offset + 16:offset + 16 + 12 * count])
                    for k in range(last - first + 1)}
    raise SystemExit("the font has no letters of the expected kind")


def widths(style):
    path = subprocess.check_output(["fc-match", "-f", "%{file}", f"Inter:style={style}"], text=True)
    with open(path, "rb") as file:
        font = dict(tables(file.read()))
    units = struct.unpack(">H", font["head"][18:20])[0]
    wide = struct.unpack(">H", font["hhea"][34:36])[0]                  # later glyphs are as wide as the last of these
    glyph = glyphs(font["cmap"])
    advance = [struct.unpack(">H", font["hmtx"][4 * g:4 * g + 2])[0] for g in range(wide)]
    return [round(advance[min(glyph[c], wide - 1)] * PIXELS * 64 / units) if c in glyph else 0 for c in LETTERS]


rows = list(zip(LETTERS, widths("Regular"), widths("Bold")))
print(f"// Written by scripts/text_widths.py: letter, its width in Inter at {PIXELS} pixels, regular and bold, in 1/64 pixel.")
for i in range(0, len(rows), 8):
    print(" ".join("{0x%X, %d, %d}," % row for row in rows[i:i + 8]))
