"""Checks that each file and each text that the sample title's text files name is there, and that
each sound begins softly and is played to its end:

    check_files.py TITLE_FOLDER"""
import collections
import pathlib
import re
import sys
import wave

ROOT = pathlib.Path(__file__).resolve().parent
TEXT_FILES = {'.cfg', '.cue', '.def', '.lay', '.les', '.lst', '.mnu', '.pnl', '.scr'}
ABSENT = {'data/gfx/old_logo.dds'}  # a name that stands for another one


def read_texts(language):
    text = (ROOT / f'data/strings/{language}.txt').read_text()
    return collections.Counter(re.findall(r'(?m)^(\w+) \{', text))


def seconds(file):
    with wave.open(str(file)) as sound:
        return sound.getnframes() / sound.getframerate()


def clicks(file):
    with wave.open(str(file)) as sound:
        return max(map(abs, memoryview(sound.readframes(1)).cast('h'))) > 100


def main():
    title = pathlib.Path(sys.argv[1])
    english, german = read_texts('en'), read_texts('de')
    problems = [f'{key}: there are two texts' for key, count in (english + german).items()
                if max(english[key], german[key]) > 1]
    problems += [f'{key}: has a text in one language only' for key in english.keys() ^ german.keys()]
    files = [file for file in sorted(title.rglob('*')) if file.suffix in TEXT_FILES]
    for file in files:
        text = re.sub(r'//.*', '', file.read_text())
        names = {name.replace('\\', '/') for name in re.findall(r'"(data[\\/][^"]+)"', text)}
        problems += [f'{file}: there is no {name}' for name in sorted(names - ABSENT)
                     if not (title / name).exists()]
        lifetime = re.search(r'lifetime = (\S+)', text)
        if file.parent.name == 'emitters' and float(lifetime[1]) >= 0:
            problems += [f'{file}: cuts off {name}' for name in sorted(names)
                         if seconds(title / name) > float(lifetime[1])]
        keys = re.findall(r'(?:caption|popup_text|\w+_key)\s*=\s*"(\w{3,})"', text)
        problems += [f'{file}: there is no text {key}' for key in keys if key not in english]
    problems += [f'{file}: begins with a click' for file in title.rglob('*.wav') if clicks(file)]
    print('\n'.join(problems) or f'{len(files)} files name what is there')
    return bool(problems) or not files


if __name__ == '__main__':
    sys.exit(main())
