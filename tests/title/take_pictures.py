"""Takes a picture of each screen of the sample title, and makes a page of them all:

    python3 tests/title/take_pictures.py build [--language=de] [screen...]

Look at build/pictures/index.html. It takes some minutes without a graphics card."""
import concurrent.futures
import os
import pathlib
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
quit
settings
levels
leaderboards
history
shop
preview
sounds
help
credits
join
online
host_rules
find_rules Down
online Down 20 Z 60 Z 40
online Down 20 Z 60 Z 300
online Down Down 20 Z 60 Z 120
lesson
play 60 Backspace 120 Z 150
play 60 Backspace 120 Z 150 Return 60
play 60 Backspace 120 Z 900
timed 60 Z 150
endless 60 Z 150
levels Z 60 Z 150
purchase
saveask
device
reset_options
erase_recording
sign_in
leave_match
start
signed_out
'''.strip().split('\n')
SPLASH = 360  # frames until the first screen is there


def picture_name(page):
    return re.sub(r'\W+', '_', page) + '.png'


def make_steps(page, picture):
    frame, steps = SPLASH, [f'~{SPLASH}']
    for step in page.split()[1:]:
        frame += int(step) if step.isdigit() else 6
        steps.append(f'~{frame}' if step.isdigit() else step)
    return ' '.join(steps + [f'~{frame + 30}', str(picture)]), frame + 40


def take(build, page, options):
    """The screen is the first one, in a copy of the title that only has other settings."""
    picture = build / 'pictures' / picture_name(page)
    picture.unlink(missing_ok=True)
    with tempfile.TemporaryDirectory(dir=build) as folder:
        title = pathlib.Path(folder) / 'title'
        shutil.copytree(build / 'title', title, copy_function=os.link)
        settings = title / 'data/all_settings.cfg'
        text = settings.read_text()
        settings.unlink()
        name = f'first_screen = "data\\\\screens\\\\{page.split()[0]}.scr"'
        settings.write_text(re.sub('(?m)^first_screen = .*', name, text))
        steps, last = make_steps(page, picture)
        subprocess.run(
            [build / 'tavrin', f'--game_data_root={title}', f'--user_data_root={folder}/user',
             f'--press_keys={steps}', f'--screenshot_frame={last}',
             f'--screenshot={folder}/end.png', *options],
            env=os.environ | {'SDL_VIDEODRIVER': 'offscreen', 'LP_NUM_THREADS': '2'},
            stdout=subprocess.DEVNULL, stderr=subprocess.DEVNULL, check=False)
    print(page if picture.exists() else f'{page}: no picture', flush=True)


def main():
    options = [argument for argument in sys.argv[1:] if argument.startswith('--')]
    build, *wanted = [argument for argument in sys.argv[1:] if not argument.startswith('--')]
    build = pathlib.Path(build).resolve()
    pages = [page for page in PAGES if not wanted or page.split()[0] in wanted]
    (build / 'pictures').mkdir(exist_ok=True)
    with concurrent.futures.ThreadPoolExecutor(max(1, os.cpu_count() // 2)) as pool:
        list(pool.map(lambda page: take(build, page, options), pages))
    images = ''.join(f'<figure><img src="{picture_name(page)}"><figcaption>{page}</figcaption>'
                     '</figure>' for page in PAGES)
    (build / 'pictures/index.html').write_text(
        '<!doctype html><meta charset="utf-8"><title>Screens</title><style>body { background: #333; '
        'color: #fff; font: 14px sans-serif; display: grid; gap: 8px; '
        'grid-template-columns: repeat(auto-fill, minmax(400px, 1fr)) } figure { margin: 0 } '
        f'img {{ width: 100% }}</style>{images}\n')


if __name__ == '__main__':
    main()
