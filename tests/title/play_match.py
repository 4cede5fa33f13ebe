"""Plays matches in the network, each between three real programs with a script for a player:

    python3 tests/title/play_match.py build [match...]

Nothing is drawn, and boards fill quickly, so that all are over within a minute. See MATCHES below.
Those with a radio need root, for networks of their own. The one between Linux and Windows is played by
windows/test, which has all that it takes."""
import collections
import concurrent.futures
import fcntl
import os
import pathlib
import random
import re
import select
import shutil
import socket
import struct
import subprocess
import sys
import tempfile
import threading
import time

NAMES = 'Anna', 'Bob', 'Cleo'  # Anna opens the match
PATIENCE = 300  # seconds, as the machine may be busy with other things
PAGE = r'page .*\b{}\b'
KEYS = 'Left Right Up Down A Z'  # pressed at random
WINS = 460 + 4 * 10  # where the losses follow them, in SaveData

Match = collections.namedtuple('Match', 'leaves how radio on_windows',
                               defaults=(None, None, False, ()))
MATCHES = {
    'plain': Match(),
    'radio': Match(radio=True),
    'host_killed': Match('Anna', 'killed'),
    'guest_killed': Match('Bob', 'killed'),
    'host_out_of_reach': Match('Anna', 'out of reach', radio=True),
    'guest_out_of_reach': Match('Cleo', 'out of reach', radio=True),
    'two_systems': Match('Anna', 'killed', on_windows=('Anna', 'Cleo')),
}


class Radio(threading.Thread):
    """A network for each player, and a bad link between them."""
    DELAY, LOST = 0.1, 0.05  # seconds, and a part of all that is sent

    def __init__(self):
        super().__init__()
        self.taps, self.closed = {}, False
        for number, name in enumerate(NAMES):
            space = self.space(name)
            self.taps[name] = os.open('/dev/net/tun', os.O_RDWR)
            new_tap, no_header = 0x400454CA, 0x1002
            fcntl.ioctl(self.taps[name], new_tap, struct.pack('16sH22x', space.encode(), no_header))
            for command in (f'netns add {space}', f'link set {space} netns {space}',
                            f'-n {space} link set lo up', f'-n {space} link set {space} up',
                            f'-n {space} address add 10.77.0.{number + 1}/24 brd + dev {space}'):
                subprocess.run(['ip', *command.split()], check=True)
        self.start()

    def space(self, name):
        return f'{name}{id(self) % 99999}'

    def run(self):
        late = collections.deque()
        while not self.closed:
            taps = list(self.taps.values())
            for tap in select.select(taps, [], [], 0.001)[0]:
                frame = os.read(tap, 2000)
                if random.random() >= self.LOST:
                    late.append((time.monotonic() + self.DELAY, tap, frame))
            while late and late[0][0] <= time.monotonic():
                _, sender, frame = late.popleft()
                for tap in taps if sender in taps else []:
                    if tap != sender:
                        os.write(tap, frame)

    def close(self):
        self.closed = True
        self.join()
        for name in NAMES:
            subprocess.run(['ip', 'netns', 'delete', self.space(name)], check=True)


class Player:
    def __init__(self, name, build, folder, port, radio, on_windows):
        self.name, self.read = name, 0
        self.log, self.keys = folder / f'{name}.log', folder / f'{name}.keys'
        self.progress = folder / name / 'profile/63E83FFF'
        self.keys.touch()
        program = ['wine', build / 'windows/tavrin.exe'] if on_windows else [build / 'tavrin']
        self.program = subprocess.Popen(
            [*(['ip', 'netns', 'exec', radio.space(name)] if radio else []), *program,
             f'--game_data_root={folder}/title', f'--user_data_root={folder}/{name}',
             f'--user_name={name}', f'--press_keys=@{self.keys}', f'--network_port={port}',
             f'--screenshot={folder}/end.png', '--screenshot_frame=999999', '--real_time=true',
             *([] if radio else ['--network_broadcast=127.255.255.255'])],
            env=os.environ | {'SDL_VIDEODRIVER': 'windows' if on_windows else 'offscreen',
                              'SDL_AUDIODRIVER': 'dummy', 'LP_NUM_THREADS': '1'},
            stdout=self.log.open('w'), stderr=subprocess.STDOUT)

    def press(self, keys):
        with self.keys.open('a') as file:
            file.write(keys + '\n')

    def has(self, pattern):
        """Whether the log has such a line behind the one that was found last."""
        if self.program.poll() is not None:
            raise RuntimeError(f'{self.name} has ended with {self.program.returncode}')
        found = re.compile(pattern).search(self.log.read_text(), self.read)
        self.read = found.end() if found else self.read
        return found

    def sees(self, pattern, seconds):
        end = time.monotonic() + seconds
        while not self.has(pattern):
            if time.monotonic() > end:
                return False
            time.sleep(0.05)
        return True

    def wait(self, pattern):
        if not self.sees(pattern, PATIENCE):
            raise RuntimeError(f'{self.name} waits for "{pattern}"')

    def go(self, *ways):
        for keys, page in ways:
            self.press(keys)
            self.wait(PAGE.format(page))

    def results(self):
        return re.findall('match is over: (.*)', self.log.read_text())

    def check_progress(self):
        """Whether the player's progress has counted what was won and lost."""
        own = [line for line in self.results() if line.startswith(f'{self.name} ')]
        won = sum('in place 1 ' in line for line in own)
        end, saved = time.monotonic() + PATIENCE, None
        while saved != (won, len(own) - won):  # it is written in the background
            if time.monotonic() > end:
                raise RuntimeError(f'{self.name} has (won, lost) {saved} after {own}')
            time.sleep(0.1)
            saved = struct.unpack_from('>2I', self.progress.read_bytes(), WINS)


def make_title(build, folder):
    """The title, but its first page is that of matches, and its matches are short."""
    shutil.copytree(build / 'title', folder / 'title', copy_function=os.link)
    settings = folder / 'title/data/all_settings.cfg'
    text = settings.read_text()
    settings.unlink()  # which is only a link
    for key, value in ('first_screen', r'"data\screens\online.scr"'), ('base_rise_speed', '0.5'):
        text = re.sub(f'(?m)^({key} *=).*', lambda line: f'{line[1]} {value}', text)
    settings.write_text(text)


def meet(players):
    for player in players:
        player.wait(PAGE.format('online'))
    host, *guests = players
    host.go(('Down Down Z', 'host_rules'), ('Z', 'host'))
    for guest in guests:
        guest.press('Z')
        while not guest.sees(PAGE.format('lobby'), 5):
            guest.press('A')  # looks again
    for player in players:
        player.wait('Cleo has come')


def begin(players):
    for player in players:
        player.press('Z')
    for player in players:
        player.wait(PAGE.format('matchplayscreen'))


def fill_up_together(players):
    """A match in which nobody does anything, so that all boards fill up in the same moment."""
    begin(players)
    for player in players:
        player.wait(PAGE.format('lobby'))


def play(players, match, radio):
    """Waits until all are back in the lobby. Returns how long they waited for a player who left."""
    start, away, seconds = time.monotonic(), set(players), 0
    while away := {player for player in away if not player.has(PAGE.format('lobby'))}:
        for player in away:
            player.press(' '.join(random.choices(KEYS.split(), k=5)))
        time.sleep(1)
        if match.leaves and not seconds and time.monotonic() > start + 5:
            gone = next(player for player in players if player.name == match.leaves)
            players.remove(gone)
            away.remove(gone)
            radio.taps.pop(gone.name) if radio else gone.program.kill()
            left = time.monotonic()
            for player in players:
                player.wait(f'{gone.name} has left')
            seconds = time.monotonic() - left
        if time.monotonic() > start + PATIENCE:
            raise RuntimeError('the match has no end')
    return seconds


def try_match(build, name, port):
    match = MATCHES[name]
    with tempfile.TemporaryDirectory(dir=build) as name_of_folder:
        folder = pathlib.Path(name_of_folder)
        make_title(build, folder)
        radio = Radio() if match.radio else None
        everybody = [Player(each, build, folder, port, radio, each in match.on_windows)
                     for each in NAMES]
        try:
            players = list(everybody)
            meet(players)
            if name == 'plain':
                fill_up_together(players)
            begin(players)
            seconds = play(players, match, radio)
            results = [player.results() for player in players]
            story = f'{match.leaves} was out after {seconds:.1f} s; ' if match.leaves else ''
            if not results[0] or any(each != results[0] for each in results):
                raise RuntimeError(f'{story}they say {results}')
            for player in players:
                player.check_progress()
            return f'{name}: {story}all say {", ".join(results[0])}'
        except RuntimeError as error:
            logs = '\n'.join(player.log.read_text()[-2000:] for player in everybody)
            return f'{name}: FAILED: {error}\n{logs}'
        finally:
            for player in everybody:
                player.program.kill()
                player.program.wait()
            if radio:
                radio.close()


def reserve_ports():
    """Ports that no other run of this script uses, for as long as the socket is there."""
    for port in range(10000, 30000, 40):
        taken = socket.socket()
        try:
            taken.bind(('127.0.0.1', port))
            return taken, port
        except OSError:
            taken.close()
    sys.exit('no ports are free')


def main():
    build, *wanted = sys.argv[1:]
    names = wanted or [name for name, match in MATCHES.items() if not match.on_windows]
    taken, first_port = reserve_ports()
    with taken, concurrent.futures.ThreadPoolExecutor(len(names)) as pool:
        tries = [pool.submit(try_match, pathlib.Path(build).resolve(), name, first_port + 5 * number)
                 for number, name in enumerate(names)]
        stories = []
        for each in concurrent.futures.as_completed(tries):
            stories.append(each.result())
            print(stories[-1], flush=True)
    sys.exit(any('FAILED' in story for story in stories))


if __name__ == '__main__':
    main()
