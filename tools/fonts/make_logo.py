#!/usr/bin/env python3
"""Writes hardware/screen/logo.cpp: the picture of the start-up screen, a letter for each pixel's colour."""
import math
import pathlib

from PIL import Image, ImageDraw, ImageFont

RESULT = pathlib.Path(__file__).resolve().parents[2] / "hardware/screen/logo.cpp"
WIDTH, HEIGHT, FINE = 264, 64, 8  # drawn so many times larger, then averaged
WHITE, YELLOW, GREY = ".abcdef", ".yY", ".g"  # from dark to light, as logo.cpp names them


def layer(draw_on):
    image = Image.new("L", (WIDTH * FINE, HEIGHT * FINE), 0)
    draw_on(ImageDraw.Draw(image))
    return image.resize((WIDTH, HEIGHT), Image.Resampling.BOX)


def name(draw):
    font = ImageFont.truetype("/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf", 44 * FINE)
    draw.text((78 * FINE, 48 * FINE), "Orvista", font=font, fill=255, anchor="ls")


def trace(draw):
    points = [(x * FINE / 4, (32 - 20 * math.sin(math.pi * 2 * (x / 4 - 4) / 56)) * FINE) for x in range(16, 241)]
    draw.line(points, fill=255, width=3 * FINE, joint="curve")


def grid(draw):
    for i in range(5):
        place = (4 + 14 * i) * FINE
        draw.rectangle((place, 4 * FINE, place + FINE - 1, 61 * FINE - 1), fill=255)
        draw.rectangle((4 * FINE, place, 61 * FINE - 1, place + FINE - 1), fill=255)


def main():
    rows = [["."] * WIDTH for _ in range(HEIGHT)]
    for picture, letters in ((layer(grid), GREY), (layer(name), WHITE), (layer(trace), YELLOW)):
        for y in range(HEIGHT):
            for x in range(WIDTH):
                shade = round(picture.getpixel((x, y)) / 255 * (len(letters) - 1))
                if shade:
                    rows[y][x] = letters[shade]
    lines = "".join(f'    "{"".join(row[:110])}"\n    "{"".join(row[110:220])}"\n    "{"".join(row[220:])}"\n' for row in rows)
    RESULT.write_text("// Made by tools/fonts/make_logo.py.\n\n#include \"hardware/screen/logo.h\"\n\n"
                      "// clang-format off\nnamespace orvista {\n\nconst char kLogo[] =\n" + lines.rstrip("\n")
                      + ";\n\n}  // namespace orvista\n", encoding="utf-8")


main()
