"""Turns the offsets that comments in headers name into checks of the compiler:
    Matrix local;  // +48: its place
A comment stands behind the field, of which it names the first where a line declares several."""
import pathlib
import re
import sys

ROOT = pathlib.Path(__file__).resolve().parent.parent
FIELD = re.compile(r'^\s+(?!using |static |return |friend )[\w:]+[\w:<>,()*&\s]*?[\s>*&](\w+)'
                   r'(?:\[[^;]*?\])*(?:\s*(?:=|\{|,).*)?;\s*// \+(\d+)')
SCOPE = re.compile(r'^\s*(?:struct|class|namespace)\s+([\w:]+)[^;]*\{')


def checks(path):
    """Yields (class, field, offset)."""
    scopes = []  # names of what is open, None for other braces
    statement, template = '', False
    for line in path.read_text().splitlines():
        code = line.split('//')[0]
        # A declaration may run over several lines; its comment stands on one of them.
        statement = statement + line if statement else line
        if match := FIELD.match(re.sub(r'\s+', ' ', '  ' + statement.strip())):
            if scopes and None not in scopes and not match[1].endswith('_'):
                yield '::'.join(scopes), match[1], match[2]
        if '{' in code and (match := SCOPE.match(re.sub(r'\s+', ' ', statement.split('//')[0]))):
            opened = [None if template else match[1]]
        else:
            opened = []
        if code.strip():
            template = code.startswith('template')
        for brace in re.findall(r'[{}]', code):
            if brace == '{':
                scopes.append(opened.pop() if opened else None)
            elif scopes:
                scopes.pop()
        if not code.strip() or code.rstrip()[-1] in ';{}:':
            statement = ''


def main(output):
    lines, count = [], 0
    headers = sorted(h for room in ('console', 'game') for h in (ROOT / room).rglob('*.h'))
    includes = []
    for header in headers:
        found = list(checks(header))
        if not found:
            continue
        includes.append(f'#include "{header.relative_to(ROOT).as_posix()}"\n')
        for owner, field, offset in found:
            lines.append(f'GUEST_OFFSET({owner}, {field}, {offset});\n')
            count += 1
    text = ''.join(includes) + '\n' + ''.join(lines)
    path = pathlib.Path(output)
    if not path.exists() or path.read_text() != text:
        path.write_text(text)
    print(f'{count} offsets')


main(sys.argv[1])
