"""Checks that each key of the game's text files can be found: a token stands for every key that it
begins, so no key of a table may begin another one. The texts are those of the sample title."""
import pathlib
import re
import sys

ROOT = pathlib.Path(__file__).resolve().parent.parent.parent


def main():
    texts, tables, bases, problems = {}, {}, {}, []
    for line in (ROOT / 'tests/title/title-data.tsv').read_text().splitlines()[1:]:
        address, kind, value = line.split('\t')[:3]
        if kind == 'str':
            texts[int(address, 16)] = value
    for file in sorted((ROOT / 'game').rglob('*')):
        if file.suffix not in ('.h', '.cpp'):
            continue
        source = re.sub(r'//.*', '', file.read_text())
        for name, rows in re.findall(r'KeyField<(\w+)> \w+\[\] = \{(.*?)\};\n', source, re.S):
            keys = re.findall(r'\{(0x[0-9A-F]{8}),', rows)
            tables.setdefault(name, []).extend(int(key, 16) for key in keys)
        for name, base in re.findall(r'struct (\w+)(?: final)? : (?:Extends<\w+, )?(\w+)', source):
            bases[name] = base
    for name in tables:
        keys, base = [], name
        while base:  # a class also reads the keys of those that it derives from
            keys += tables.get(base, [])
            base = bases.get(base)
        missing = [f'0x{key:08X}' for key in keys if not texts.get(key)]
        problems += [f'{name}: the sample title has no text at {key}' for key in missing]
        found = [texts.get(key, '') for key in keys]
        problems += [f'{name}: "{a}" begins "{b}"' for i, a in enumerate(found)
                     for j, b in enumerate(found) if i != j and a and b.startswith(a)]
    print('\n'.join(problems) or f'the keys of {len(tables)} records are in order')
    return bool(problems) or not tables


if __name__ == '__main__':
    sys.exit(main())
