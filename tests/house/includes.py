"""The order of the house: a folder includes the folders below it and its own. A new folder gets its place in ORDER."""
import pathlib
import re
import sys

ORDER = ["launcher", "remote", "web", "ui", "storage", "calibration", "applications", "settings", "analysis",
         *("hardware/" + name for name in
           ["plots", "acquisition", "generator", "serial", "trigger", "meters", "frontend", "records", "panel", "screen",
            "setup", "chips"]),
         "controls", "runtime", "registers"]
BOARD_MAY = ("board/", "registers/")


def room(path):
    return max((name for name in ORDER if path.startswith(name + "/")), key=len, default=None)


def allowed(source, target):
    if source.startswith("board/"):
        return target.startswith(BOARD_MAY)
    if target.startswith("board/"):
        return target == "board/bus.h"
    own, other = room(source), room(target)
    return own is None or other is None or ORDER.index(own) <= ORDER.index(other)


def main(root):
    faults = []
    for name in {entry.split("/")[0] for entry in ORDER} | {"board"}:
        for path in (root / name).rglob("*"):
            if path.suffix not in (".h", ".cpp"):
                continue
            source = path.relative_to(root).as_posix()
            if name != "board" and room(source) is None:
                faults.append(f"{source} has no place in ORDER ({pathlib.Path(__file__).name})")
            text = path.read_text(encoding="utf-8")
            for scaled in re.findall(r"(\b\w+(?:\[\w+\])?)\.Set\((?:-\1(?!\w)|\1 [*/])", text):
                if name == "settings":
                    faults.append(f"{source}: {scaled} loses what a limit has cut off. Rescale or Convert it")
            for target in re.findall(r'^#include "([^"]+)"', text, re.M):
                if not (root / target).exists():
                    faults.append(f'{source}: "{target}" is not a path from the root')
                elif not allowed(source, target):
                    faults.append(f"{source} may not include {target}")
    print("\n".join(sorted(faults)) or "Every include goes down the house.")
    return 1 if faults else 0


sys.exit(main(pathlib.Path(sys.argv[1])))
