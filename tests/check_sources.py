"""Checks what the compiler doesn't: that a room uses only rooms above it, that no class of the game,
table or function address is claimed twice, that includes name files that exist, and that the game
calls the console's library where the host's gives other results."""
import pathlib
import re
import sys

ROOT = pathlib.Path(__file__).resolve().parent.parent

# A room may use itself and those in the lines above. Rooms of one line don't know each other.
ROOMS = [
    ['guest'], ['runtime'], ['console'], ['game/core'], ['game/engine'], ['game/data'],
    ['game/input', 'game/sound'], ['game/render'], ['game/scene'], ['game/ui'], ['game/display'],
    ['game/profile'], ['game/frontend'], ['game/online'], ['game/board'], ['game/match'],
    ['game/screens'], ['game/app'], ['src'], ['tests'], ['bench'],
]
LEVEL = {room: level for level, rooms in enumerate(ROOMS) for room in rooms}

# Cards, replays and texts depend on what these return on the console, and so does its one heap.
HOST_CALLS = re.compile(
    r'(?<![\w.>:])(?:std::|::)?'
    r'(?:v?s?n?printf|fprintf|sscanf|s?rand|malloc|calloc|realloc|free|strdup|qsort|time|u?sleep|'
    r'strn?casecmp|ato[fil]|strto\w+|tolower|toupper)(?=\s*\()'
    r'|std::(?:this_thread|thread|chrono|mt19937|random_device)\b')


def room_of(path):
    parts = path.split('/')
    return '/'.join(parts[:2]) if parts[0] == 'game' else parts[0]


def may_use(user, used):
    if user.startswith('game/') and used == 'runtime':
        return False
    return user == used or LEVEL[used] < LEVEL[user]


def main():
    problems, claims = [], {}

    def claim(kind, name, place):
        other = claims.setdefault((kind, name), place)
        if other != place:
            problems.append(f'{place}: {kind} {name} is also in {other}')

    files = [f for room in LEVEL for f in sorted((ROOT / room).rglob('*')) if f.suffix in ('.h', '.cpp')]
    for file in files:
        path = file.relative_to(ROOT).as_posix()
        room, text = room_of(path), file.read_text()
        code = re.sub(r'//.*', '', text)
        for line, included in enumerate(re.findall(r'(?m)^#include "(.*)"|^.*$', text), 1):
            if not included:
                continue
            if not (ROOT / included).exists():
                problems.append(f'{path}:{line}: {included} does not exist')
            elif not may_use(room, room_of(included)):
                problems.append(f'{path}:{line}: {room} may not use {included}')
        if room in ('tests', 'bench'):
            continue
        if room.startswith('game/'):
            for call in HOST_CALLS.finditer(re.sub(r'"(?:\\.|[^"\\\n])*"', '""', code)):
                problems.append(f'{path}: {call[0]} is the host\'s; console/ has the console\'s')
        for number, match in enumerate(re.finditer(
                r'GUEST_(FUNCTION|ALIAS|TABLE)\(\s*(?:\w+,\s*)?(0x[0-9A-Fa-f\']+)', code)):
            kind = 'table' if match[1] == 'TABLE' else 'function'
            address = int(match[2].replace("'", ''), 16)
            if address:
                claim(kind, f'0x{address:08X}', f'{path} ({kind} {number})')
        if room.startswith('game/') and re.search(r'GUEST_TABLE\([^;]*?\{\d', code):
            problems.append(f'{path}: a slot has only its number; its class declares it')
        if path.endswith('.h') and 'namespace tavrin {' in code:
            for match in re.finditer(r'(?m)^(?:struct|class) (\w+)(?: final)?(?:\s*:[^:]|\s*\{)', code):
                claim('class', match[1], path)
    print('\n'.join(problems) or f'{len(files)} files are in order')
    return bool(problems)


if __name__ == '__main__':
    sys.exit(main())
