#!/usr/bin/env python3
"""Writes hardware/screen/font_tables.cpp: the five built-in fonts as one-bit pictures.

Run it from anywhere after a change of symbols.txt or of the lists below; the result is committed, so building and
running need none of this. Needs Debian's python3-pil, fonts-dejavu-core and xfonts-base. Licences: licences.txt.
"""
import gzip
import pathlib
import struct

from PIL import Image, ImageDraw, ImageFont

HERE = pathlib.Path(__file__).resolve().parent
RESULT = HERE.parent.parent / "hardware/screen/font_tables.cpp"
TRUETYPE = "/usr/share/fonts/truetype/dejavu/"
BITMAP = "/usr/share/fonts/X11/misc/"


class Glyph:
    """Rows of booleans; left = columns from the pen to the picture, up = rows of the picture's bottom above the baseline."""

    def __init__(self, rows, left, up, advance):
        while rows and not any(rows[0]):
            rows = rows[1:]
        while rows and not any(rows[-1]):
            rows, up = rows[:-1], up + 1
        self.rows, self.left, self.up, self.advance = rows, left if rows else 0, up if rows else 0, advance

    @property
    def width(self):
        return len(self.rows[0]) if self.rows else 0

    def trimmed(self):
        """Without empty columns."""
        if not self.rows:
            return self
        used = [x for x in range(self.width) if any(row[x] for row in self.rows)]
        rows = [row[used[0]:used[-1] + 1] for row in self.rows]
        return Glyph(rows, self.left + used[0], self.up, self.advance)


def joined(glyphs):
    """Several glyphs, each a (glyph, rows lower), as one."""
    top = max(len(g.rows) + g.up - low for g, low in glyphs if g.rows)
    bottom = min(g.up - low for g, low in glyphs if g.rows)
    width = sum(g.advance for g, _ in glyphs)
    rows, x = [[False] * width for _ in range(top - bottom)], 0
    for glyph, low in glyphs:
        for i, row in enumerate(glyph.rows):
            for j, bit in enumerate(row):
                if bit:
                    rows[top - (len(glyph.rows) + glyph.up - low) + i][x + glyph.left + j] = True
        x += glyph.advance
    return Glyph(rows, 0, bottom, width).trimmed()


class TrueType:
    def __init__(self, name, size):
        self.font = ImageFont.truetype(TRUETYPE + name + ".ttf", size, layout_engine=ImageFont.Layout.BASIC)

    def glyph(self, char):
        image = Image.new("1", (48, 48), 0)
        draw = ImageDraw.Draw(image)
        draw.fontmode = "1"  # one bit a pixel, with the font's own hints for it
        draw.text((16, 32), char, font=self.font, fill=1, anchor="ls")
        rows = [[bool(image.getpixel((x, y))) for x in range(48)] for y in range(48)]
        glyph = Glyph(rows, -16, 32 - 48, round(self.font.getlength(char, mode="1"))).trimmed()
        if char in "vyýÿ":
            glyph.left = 0  # the hints let them lean on the word before
        return glyph


class Pcf:
    """A compiled X11 bitmap font."""

    def __init__(self, name):
        self.data = gzip.open(BITMAP + name + ".pcf.gz").read()
        tables = {kind: (form, offset) for kind, form, _, offset in
                  struct.iter_unpack("<4I", self.data[8:8 + 16 * struct.unpack_from("<I", self.data, 4)[0]])}
        self.read_metrics(*tables[4])
        self.read_bitmaps(*tables[8])
        self.read_encodings(*tables[32])

    def read_metrics(self, form, at):
        order = ">" if form & 4 else "<"
        if form & 0x100:  # compressed: bytes biased by 128
            count = struct.unpack_from(order + "H", self.data, at + 4)[0]
            raw = self.data[at + 6:at + 6 + 5 * count]
            self.metrics = [[b - 128 for b in raw[i:i + 5]] for i in range(0, len(raw), 5)]
        else:
            count = struct.unpack_from(order + "I", self.data, at + 4)[0]
            self.metrics = [struct.unpack_from(order + "5h", self.data, at + 8 + 12 * i) for i in range(count)]

    def read_bitmaps(self, form, at):
        order = ">" if form & 4 else "<"
        count = struct.unpack_from(order + "I", self.data, at + 4)[0]
        self.offsets = struct.unpack_from(f"{order}{count}I", self.data, at + 8)
        self.bits = at + 8 + 4 * count + 16
        self.pad, self.unit = 1 << (form & 3), 1 << (form >> 4 & 3)
        self.low_first, self.swapped = not form & 8, bool(form & 4) != bool(form & 8)

    def read_encodings(self, form, at):
        order = ">" if form & 4 else "<"
        low, high, first, last, _ = struct.unpack_from(order + "5H", self.data, at + 4)
        columns = high - low + 1
        indexes = struct.unpack_from(f"{order}{columns * (last - first + 1)}H", self.data, at + 14)
        self.codes = {(first + i // columns << 8) + low + i % columns: index
                      for i, index in enumerate(indexes) if index != 0xFFFF}

    def glyph(self, char):
        index = self.codes[ord(char)]
        left, right, advance, ascent, descent = self.metrics[index]
        stride = -(-(right - left) // (8 * self.pad)) * self.pad
        rows = []
        for y in range(ascent + descent):
            start = self.bits + self.offsets[index] + y * stride
            line = self.data[start:start + stride]
            if self.swapped:
                line = b"".join(line[i:i + self.unit][::-1] for i in range(0, stride, self.unit))
            rows.append([bool(line[x >> 3] >> (x & 7 if self.low_first else 7 - (x & 7)) & 1)
                         for x in range(right - left)])
        return Glyph(rows, left, -descent, advance).trimmed()


def symbols(small):
    """The signs of symbols.txt."""
    glyphs, code = {}, None
    for line in (HERE / "symbols.txt").read_text(encoding="utf-8").splitlines():
        if line.startswith("= "):
            name, *words = line[2:].split()
            code = int(name) if len(name) > 1 else ord(name)
            down = next((int(w[5:]) for w in words if w.startswith("down=")), 0)
            assert code not in glyphs, line
            glyphs[code] = ([], down)
        elif line.startswith("text: "):
            word = joined([(small.glyph(c), 0) for c in line[6:]])
            word.advance = word.width + 2
            glyphs[code] = word
        elif line and not line.startswith("# "):
            glyphs[code][0].append([c == "#" for c in line])
    result = {}
    for code, drawn in glyphs.items():
        if isinstance(drawn, tuple):
            rows, down = drawn
            assert len({len(row) for row in rows}) == 1, f"sign {code}: rows of unequal length"
            drawn = Glyph(rows, 0, -down, len(rows[0]) + 2)
        drawn.left = 1
        result[code] = drawn
    return result


# Letters beyond Latin-1 that names of languages need; they take the codes 128 to 158 of font 0.
# The box (144) stands for signs that can't be shown.
EASTERN = "ąćęłńśźżčďěňřšťů□ğışőű" + "РускийязыЯ"[:9]
# The word "language" and the languages' names in the Far East: codes from 33 of font 4.
FAR_EAST = "言語日本中文"


def latin(font, codes):
    return {code: font.glyph(chr(code)) for code in codes if not 127 <= code < 160 and code != 173}


def plain_font():
    font = TrueType("DejaVuSans", 12)
    glyphs = latin(font, range(32, 256))
    glyphs.update({128 + i: font.glyph(char) for i, char in enumerate(EASTERN)})
    glyphs[159] = font.glyph("…")
    return glyphs


def fixed_font():
    font = Pcf("9x15")
    glyphs = latin(font, range(32, 256))
    glyphs.update({code: font.glyph(char) for code, char in
                   {18: "↕", 24: "↑", 25: "↓", 26: "→", 144: "□", 159: "…"}.items()})
    return glyphs


def bold_font(small):
    font = TrueType("DejaVuSans-Bold", 12)

    def indexed(letter, number):
        return joined([(font.glyph(letter), 0)] + [(small.glyph(digit), 2) for digit in str(number)])

    glyphs = latin(font, range(32, 127))
    glyphs.update({code: font.glyph(char) for code, char in
                   {0x9D: "⁄", 0x9F: "…", 0xB0: "°", 0xB1: "±", 0xB2: "²", 0xB3: "³", 0xB5: "µ", 0xB8: "Ω",
                    0xB9: "¹"}.items()})
    glyphs.update({0xA1 + i: font.glyph(str(i + 1)) for i in range(4)})      # analog channels
    glyphs.update({0xBB + i: indexed("D", i) for i in range(16)})            # digital channels
    glyphs.update({0xCC + i: indexed("B", i + 1) for i in range(2)})         # their two groups
    glyphs.update({0xCE + i: indexed("S", i + 1) for i in range(4)})         # serial buses
    glyphs.update(latin(font, range(0xD2, 256)))  # the letters whose codes are free
    return glyphs


def far_east_font():
    font = Pcf("12x13ja")
    return {33 + i: font.glyph(char) for i, char in enumerate(FAR_EAST)}


def words(glyph):
    bits = "".join("1" if bit else "0" for row in glyph.rows for bit in row)
    bits += "0" * (-len(bits) % 32)
    return [int(bits[i:i + 32], 2) for i in range(0, len(bits), 32)]


def table(number, glyphs, first, count):
    bits, lines = [], []
    for code in range(first, first + count):
        glyph = glyphs.get(code)
        if not glyph:
            lines.append("{}")
            continue
        lines.append("{%d, %d, %d, %d, %d, %d}" % (
            len(bits), glyph.width, len(glyph.rows), glyph.left, glyph.up, glyph.advance))
        bits += words(glyph)
    assert not [code for code in glyphs if not first <= code < first + count]
    return (f"constexpr tGlyph kGlyphs{number}[] = {{" + ", ".join(lines) + "};\n"
            f"constexpr std::uint32_t kBits{number}[] = {{" + ", ".join(f"0x{w:x}" for w in bits) + "};\n")


def main():
    small = Pcf("5x7")
    fonts = [  # glyphs, first code, number of codes, height, rows from the line's bottom to the baseline
        (plain_font(), 32, 224, 15, 3),
        (fixed_font(), 13, 243, 15, 3),
        (bold_font(small), 32, 224, 15, 3),
        (symbols(small), 32, 140, 15, 3),
        (far_east_font(), 32, 46, 16, 3),
    ]
    text = ["// Made by tools/fonts/make_fonts.py from free fonts and from tools/fonts/symbols.txt. Change those.\n"
            "// Licences: tools/fonts/licences.txt.\n\n#include \"hardware/screen/fonts.h\"\n\n"
            "// clang-format off\nnamespace orvista {\nnamespace {\n\n"]
    records = []
    for number, (glyphs, first, count, height, below) in enumerate(fonts):
        text.append(table(number, glyphs, first, count) + "\n")
        for code, glyph in glyphs.items():
            top = len(glyph.rows) + glyph.up + below
            assert top <= height and glyph.up >= -below, f"font {number}: sign {code} is higher than a line"
        widest = max(glyph.advance for glyph in glyphs.values())
        records.append(f"    {{{count}, {first}, {widest}, {height}, 0, {-below}, kGlyphs{number}, kBits{number}}},\n")
    text.append("}  // namespace\n\nconst tFont kBuiltInFonts[5] = {\n" + "".join(records)
                + "};\n\n}  // namespace orvista\n")
    import textwrap
    lines = [part for line in "".join(text).split("\n")
             for part in (textwrap.wrap(line, 118, subsequent_indent="    ") if len(line) > 118 else [line])]
    RESULT.write_text("\n".join(lines), encoding="utf-8")


main()
