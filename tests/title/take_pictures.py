"""Takes a picture of each screen of the sample title, and makes a page of them all:

    python3 tests/title/take_pictures.py build [--language=de] [screen...]

Look at build/pictures/index.html."""
import concurrent.futures
import os
import pathlib
import random
import re
import shutil
import subprocess
import sys
import tempfile

# A screen and what is done there: keys to press, and frames to wait.
PAGES = '''
main
main W 20 Down
two_players
options
records
shop_menu
settings
settings Down 6 Down 6 Down
levels
leaderboards Z
history
history A
shop
shop Down
preview
preview A A A A A 20 Up 20 Up
sounds
help
credits
versus_rules
join
online
host_rules
find_rules Down
online Down 20 Z 60 Z 40
online Down 20 Z 60 Z 300
online Down Down 20 Z 60 Z 120
endless_rules
lesson
play
play 300 Z 300
play 300 Z 2400
play 300 Z 300 Return 60
play 300 Z 12000
timed 300 Z 300
levels Z 300 Z 300
start
signed_out
'''.strip().split('\n')
# They are asked over another screen.
QUESTIONS = '''quit purchase reset_options erase_recording device saveask saving sign_in bad_replay
pause_level level_back level_skip leave_game leave_match last_player session_start match_gone
connection_lost offline online_error privilege_needed'''.split()
PAGES += [f'main W 20 Up {question}.scr' for question in QUESTIONS]
SPLASH = 360  # frames until the first screen is there


def picture_name(page):
    return re.sub(r'\W+', '_', page) + '.png'


def make_steps(page, picture):
    frame, steps = SPLASH, [f'~{SPLASH}']
    for step in page.split()[1:]:
        frame += int(step) if step.isdigit() else 6
        steps.append(f'~{frame}' if step.isdigit() else step)
    return ' '.join(steps + [f'~{frame + 30}', str(picture)]), frame + 40


def run(build, title, user, steps, last, options=()):
    subprocess.run(
        [build / 'tavrin', f'--game_data_root={title}', f'--user_data_root={user}',
         f'--press_keys={steps}', f'--screenshot_frame={last}', f'--screenshot={user}/end.png',
         *options],
        env=os.environ | {'SDL_VIDEODRIVER': 'offscreen', 'LP_NUM_THREADS': '2'},
        stdout=subprocess.DEVNULL, stderr=subprocess.DEVNULL, check=False)


def play_before(build, user):
    """Leaves the lesson, and plays a game without a plan, so that pages have something to show."""
    keys = random.Random(5).choices(['Left', 'Right', 'Up', 'Down', 'A', 'X'], k=900)
    run(build, build / 'title', user,
        ' '.join(['~420 Z ~800 Backspace ~1000 Z ~1400 Z ~1600', *keys]), 10000)


def take(build, player, page, options):
    """The screen is the first one, in a copy of the title that only has other settings."""
    picture = build / 'pictures' / picture_name(page)
    picture.unlink(missing_ok=True)
    first, last = page.split()[0], page.split()[-1]
    with tempfile.TemporaryDirectory(dir=build) as folder:
        title, user = pathlib.Path(folder) / 'title', pathlib.Path(folder) / 'user'
        shutil.copytree(build / 'title', title, copy_function=os.link)
        shutil.copytree(player, user)

        def change(file, old, new):
            text = (title / file).read_text()
            (title / file).unlink()  # which is only a link
            (title / file).write_text(re.sub(old, lambda _: new, text))

        change('data/all_settings.cfg', '(?m)^first_screen = .*',
               f'first_screen = "data\\screens\\{first}.scr"')
        if last.endswith('.scr'):
            change('data/menus/more.mnu', 'quit.scr', last)
            page = page.removesuffix(last) + 'Z'
        run(build, title, user, *make_steps(page, picture), options)
    print(picture.stem if picture.exists() else f'{picture.stem}: no picture', flush=True)


def main():
    options = [argument for argument in sys.argv[1:] if argument.startswith('--')]
    build, *wanted = [argument for argument in sys.argv[1:] if not argument.startswith('--')]
    build = pathlib.Path(build).resolve()
    pages = [page for page in PAGES if not wanted or set(wanted) & set(re.findall(r'\w+', page))]
    (build / 'pictures').mkdir(exist_ok=True)
    with tempfile.TemporaryDirectory(dir=build) as player, \
            concurrent.futures.ThreadPoolExecutor(max(1, os.cpu_count() // 2)) as pool:
        play_before(build, player)
        list(pool.map(lambda page: take(build, player, page, options), pages))
    images = ''.join(f'<figure><img src="{picture_name(page)}"><figcaption>{page}</figcaption>'
                     '</figure>' for page in PAGES)
    (build / 'pictures/index.html').write_text(
        '<!doctype html><meta charset="utf-8"><title>Screens</title><style>body { background: #333; '
        'color: #fff; font: 14px sans-serif; display: grid; gap: 8px; '
        'grid-template-columns: repeat(auto-fill, minmax(400px, 1fr)) } figure { margin: 0 } '
        f'img {{ width: 100% }}</style>{images}\n')


if __name__ == '__main__':
    main()
