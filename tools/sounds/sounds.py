#!/usr/bin/env python3
"""Makes most of the packaged sounds. Needs oggenc (vorbis-tools).

A sound is a list of samples. `tone` and `noise` make the simplest ones; their pitch, brightness and loudness are
functions of the time in seconds. All other sounds are mixed from these. Sounds of driving and flying can be
looped without a gap.
"""

import array
import json
import math
import pathlib
import random
import subprocess
import wave

RATE = 24000
ASSETS = pathlib.Path(__file__).parents[2] / 'assets/QBE'
LOUDNESS = 0.17  # of most sounds, as measured by `loudness_of`

REED = [1, 0.7, 0.5, 0.35, 0.2, 0.12]
WOOD = [1, 0.1, 0.25]
BELL = [1, 0, 0.4, 0, 0.25, 0.2]
BRIGHT = [1, 0.8, 0.7, 0.6, 0.5, 0.4, 0.3, 0.2]


def tone(seconds, pitch, loudness, partials=(1,)):
    phase, samples = 0, []
    for i in range(int(seconds * RATE)):
        t = i / RATE
        samples.append(loudness(t) * sum(part * math.sin(phase * (n + 1)) for n, part in enumerate(partials)))
        phase += 2 * math.pi * pitch(t) / RATE
    return samples


def noise(seconds, brightness, loudness, seed=1):
    """The brightness (0 to 1) is the share of high frequencies that is left."""
    source, level, samples = random.Random(seed), 0, []
    for i in range(int(seconds * RATE)):
        t = i / RATE
        level += (source.uniform(-1, 1) - level) * brightness(t)
        samples.append(level * loudness(t) / math.sqrt(max(brightness(t), 0.001)))
    return samples


def at(value):
    return lambda t: value


def glide(first, last, seconds):
    return lambda t: first * (last / first) ** min(t / seconds, 1)


def fade(decay, attack=0.005):
    return lambda t: min(t / attack, 1) * math.exp(-t / decay)


def swell(seconds, edge=0.04):
    return lambda t: max(0, min(t / edge, (seconds - t) / edge, 1))


def times(*functions):
    return lambda t: math.prod(function(t) for function in functions)


def beat(frequency, depth=1):
    return lambda t: 1 - depth * (0.5 + 0.5 * math.cos(2 * math.pi * frequency * t))


def mix(*parts):
    """Mixes parts. Each is a start time in seconds and a sound."""
    samples = [0.0] * max(int(start * RATE) + len(sound) for start, sound in parts)
    for start, sound in parts:
        for i, sample in enumerate(sound):
            samples[int(start * RATE) + i] += sample
    return samples


def together(*sounds):
    return mix(*((0, sound) for sound in sounds))


def loop(samples, overlap=0.2):
    """Crossfades the end into the beginning, so that the sound can be looped."""
    count = int(overlap * RATE)
    tail = samples[-count:]
    body = samples[:-count]
    for i in range(count):
        way = math.pi / 2 * i / count
        body[i] = body[i] * math.sin(way) + tail[i] * math.cos(way)
    return body


def horn(seconds, *pitches, partials=BRIGHT):
    return together(*(tone(seconds, at(pitch), swell(seconds), partials) for pitch in pitches))


def knock(pitch, decay=0.05):
    return together(tone(0.3, glide(pitch * 1.5, pitch, 0.03), fade(decay, 0.002), WOOD),
                    noise(0.05, at(0.3), lambda t: 0.3 * fade(0.01, 0.001)(t)))


def ring(pitch, decay=0.5):
    return tone(min(5 * decay, 1.8), at(pitch), fade(decay, 0.003), BELL)


def chuff(brightness, length=0.16):
    return noise(length * 2, at(brightness), fade(length / 2, 0.02))


TRAINS = [(0.12, 0.30), (0.3, 0.22), (0.06, 0.34), (0.5, 0.16)]  # brightness, seconds from beat to beat


def train_leaves(brightness, step):
    start, parts = 0, []
    for i in range(9):
        parts.append((start, chuff(brightness)))
        start += step * (2.2 - 1.2 * i / 8)
    return mix(*parts)


def train_rides(brightness, step):
    turns = 6
    parts = [(i * step, [s * (1 if i % 2 else 0.7) for s in chuff(brightness, 0.12)]) for i in range(turns + 2)]
    whole = mix(*parts)
    length, lead = int(turns * step * RATE), int(2 * step * RATE)
    return whole[lead:lead + length] if len(whole) >= lead + length else whole[:length]


def train_arrives(brightness, step):
    start, parts = 0, []
    for i in range(7):
        parts.append((start, chuff(brightness)))
        start += step * (1 + 1.4 * i / 6)
    return mix(*parts, (start, noise(0.9, at(0.8), lambda t: 0.6 * swell(0.9, 0.25)(t))))


def engine(pitch, roughness, growl):
    seconds = 2.2
    hum = tone(seconds, at(pitch), times(at(0.8), beat(pitch / 4, growl)), REED)
    return loop(together(hum, noise(seconds, at(roughness), times(at(0.5), beat(pitch / 2, 0.5)))))


def bark(pitch, length=0.16):
    rise = lambda t: pitch * (1 + 0.8 * math.sin(math.pi * t / length))
    return together(tone(length, rise, swell(length, 0.03), REED),
                    noise(length, at(0.3), times(at(0.5), swell(length, 0.03))))


def meow(seconds, pitch):
    return tone(seconds, lambda t: pitch * (1 + 0.35 * math.sin(math.pi * (t / seconds) ** 0.7)),
                times(swell(seconds, seconds / 4), lambda t: 1 + 0.15 * math.sin(40 * t)), [0.5, 1, 0.7, 0.3, 0.1])


def fart(seconds, pitch, flutter):
    return tone(seconds, lambda t: pitch * (1 + 0.2 * math.sin(flutter * t) - 0.3 * t / seconds),
                times(swell(seconds, 0.03), beat(pitch / 3, 0.6)), BRIGHT)


def melody(step, length, pitches, partials=REED):
    return mix(*((i * step, tone(length, at(pitch), swell(length, 0.015), partials))
                 for i, pitch in enumerate(pitches) if pitch))


def crowd(seconds, claps, seed):
    source = random.Random(seed)
    return mix((0, [0.0] * int(seconds * RATE)),
               *((source.uniform(0, seconds - 0.1),
                  [s * source.uniform(0.4, 1) for s in noise(0.08, at(0.45), fade(0.012, 0.002), i)])
                 for i in range(claps)))


def wah(pitch, seconds):
    return tone(seconds, lambda t: pitch * (1 + 0.02 * math.sin(30 * t)),
                times(swell(seconds, 0.05), beat(2 / seconds, 0.4)), REED)


# Each bank: folder, number of the first sound, sounds. The four trains are in the same order in all three train banks.
BANKS = [
    ('0100-InTheHouse', 100, {
        'Doorbell': lambda: mix((0, ring(659)), (0.45, ring(523))),
        'Knocking': lambda: mix(*((i * 0.17, knock(180)) for i in range(3))),
        'Telephone': lambda: mix(*((i * 0.05, ring(1250 if i % 2 else 1000, 0.08)) for i in range(18))),
        'Clock': lambda: mix(*((i * 0.4, knock(900 if i % 2 else 1150, 0.012)) for i in range(4)))}),
    ('1100-TrainHorns', 1100, {
        'Express': lambda: horn(1.1, 311, 370, 466),
        'Local': lambda: mix((0, horn(0.5, 440)), (0.6, horn(0.8, 349))),
        'Steam': lambda: together(tone(1.2, lambda t: 880 + 30 * swell(1.2, 0.2)(t), swell(1.2, 0.1), [1, 0.3]),
                                  noise(1.2, at(0.5), times(at(0.3), swell(1.2, 0.1)))),
        'Crossing': lambda: mix(*((i * 0.3, ring(784, 0.2)) for i in range(5)))}),
    # One block plays all three train banks. This one has the name of the block, by which its picker finds the bank.
    ('1140-1150-1160-TrainDriving', 1140, {f'Leaves{i + 1}': lambda train=train: train_leaves(*train)
                                           for i, train in enumerate(TRAINS)}),
    ('1150-TrainRides', 1150, {f'Rides{i + 1}': lambda train=train: train_rides(*train)
                               for i, train in enumerate(TRAINS)}),
    ('1160-TrainArrives', 1160, {f'Arrives{i + 1}': lambda train=train: train_arrives(*train)
                                 for i, train in enumerate(TRAINS)}),
    ('1200-CarDriving', 1200, {
        'Family': lambda: engine(70, 0.08, 0.4), 'Racer': lambda: engine(150, 0.15, 0.3),
        'Truck': lambda: engine(45, 0.05, 0.6), 'Buggy': lambda: engine(100, 0.2, 0.8)}),
    ('1500-AirplanFlying', 1500, {
        'Propeller': lambda: engine(90, 0.3, 0.7), 'Jet': lambda: engine(420, 0.5, 0.05),
        'Glider': lambda: loop(noise(2.2, at(0.06), at(1))), 'Helicopter': lambda: engine(48, 0.25, 1)}),
    ('2100-Dog', 2100, {
        'Small': lambda: mix((0, bark(520, 0.1)), (0.2, bark(560, 0.1))), 'Big': lambda: bark(180, 0.24),
        'Puppy': lambda: mix(*((i * 0.16, bark(700 + 40 * i, 0.08)) for i in range(4))),
        'Howl': lambda: tone(1.7, lambda t: 380 + 190 * swell(1.7, 0.6)(t), swell(1.7, 0.3), [1, 0.4, 0.15])}),
    ('2200-Cat', 2200, {
        'Meow': lambda: meow(0.8, 420), 'Kitten': lambda: meow(0.4, 720),
        'Purr': lambda: noise(1.6, at(0.05), times(swell(1.6, 0.2), beat(25, 0.9))),
        'Hiss': lambda: noise(0.7, at(0.9), swell(0.7, 0.15))}),
    ('3100-Fart', 3100, {
        'Short': lambda: fart(0.3, 110, 30), 'Long': lambda: fart(1.2, 75, 18),
        'Squeaky': lambda: fart(0.7, 260, 25),
        'Three': lambda: mix((0, fart(0.18, 90, 20)), (0.25, fart(0.18, 100, 20)), (0.5, fart(0.6, 70, 25)))}),
    ('3300-ComicHorns', 3300, {
        'Honk': lambda: mix((0, horn(0.18, 233, partials=REED)), (0.24, horn(0.25, 175, partials=REED))),
        'Sad': lambda: mix(*((i * 0.36, wah(pitch, 0.34 if i < 3 else 0.9))
                             for i, pitch in enumerate([294, 277, 262, 247]))),
        'SlideUp': lambda: tone(0.8, glide(260, 1300, 0.75), swell(0.8), [1, 0.2]),
        'SlideDown': lambda: tone(0.9, glide(1300, 200, 0.85), swell(0.9), [1, 0.2])}),
    ('3600-Chering', 3600, {
        'Applause': lambda: [s * swell(1.9, 0.3)(i / RATE) for i, s in enumerate(crowd(1.9, 260, 3))],
        'Fanfare': lambda: melody(0.14, 0.13, [392, 392, 392]) + horn(0.9, 523, 659, 784, partials=REED),
        'Hooray': lambda: together(*(tone(1.2, lambda t, p=pitch: p * (1 + 0.25 * min(t, 0.4)), swell(1.2, 0.2),
                                          [0.6, 1, 0.6, 0.2]) for pitch in (262, 277, 330, 349, 392, 415))),
        'Whistle': lambda: mix((0, tone(0.3, glide(1400, 2200, 0.25), swell(0.3))),
                               (0.35, tone(0.5, glide(2300, 1300, 0.45), swell(0.5))))}),
    ('4000-RobotSFX', 4000, {
        'Hello': lambda: melody(0.09, 0.08, [880, 1175, 988, 1568, 1319], [1, 0, 0.33, 0, 0.2]),
        'Thinking': lambda: melody(0.07, 0.06, [random.Random(i).choice([660, 740, 880, 990, 1320]) for i in range(16)],
                                   [1, 0, 0.33]),
        'PowerUp': lambda: tone(1.1, glide(110, 880, 1), times(swell(1.1, 0.08), beat(18, 0.5)), REED),
        'PowerDown': lambda: tone(1.2, glide(660, 55, 1.1), times(swell(1.2, 0.08), beat(14, 0.5)), REED)}),
    ('5200-Shooting', 5200, {
        'Laser': lambda: tone(0.35, glide(2400, 220, 0.3), fade(0.15), [1, 0.4]),
        'Double': lambda: mix(*((i * 0.14, tone(0.2, glide(1800, 300, 0.16), fade(0.07), [1, 0.4])) for i in range(2))),
        'Bubble': lambda: tone(0.25, glide(250, 1100, 0.2), fade(0.08)),
        'Cannon': lambda: together(tone(0.9, glide(130, 38, 0.3), fade(0.22), [1, 0.3]),
                                   noise(0.9, glide(0.5, 0.02, 0.4), times(at(0.6), fade(0.15))))}),
]

# The sounds of the canvas, for example when a block is dropped: short and soft.
INTERACTION = {
    'Expand': lambda: mix((0, knock(420, 0.02)), (0.05, knock(630, 0.025))),
    'Collapse': lambda: mix((0, knock(630, 0.02)), (0.05, knock(420, 0.025))),
    'Interrupt': lambda: tone(0.16, glide(520, 260, 0.14), fade(0.05), WOOD),
    'TriggerOn': lambda: mix((0, ring(784, 0.05)), (0.07, ring(1175, 0.08))),
    'ui_block_drag_from_toolbox': lambda: tone(0.12, glide(330, 520, 0.08), fade(0.035), WOOD),
    'ui_block_delete': lambda: tone(0.22, glide(480, 120, 0.2), fade(0.07), WOOD),
    'ui_block_connect_rev1': lambda: mix((0, knock(620, 0.02)), (0.035, knock(930, 0.03))),
    'ui_block_drop_on_canvas': lambda: knock(300, 0.03),
    'ui_duplicate': lambda: mix((0, knock(520, 0.025)), (0.08, knock(700, 0.025))),
    'ui_undo': lambda: tone(0.14, glide(620, 390, 0.1), fade(0.045), WOOD),
    'ui_redo': lambda: tone(0.14, glide(390, 620, 0.1), fade(0.045), WOOD),
}


def flames():
    seconds = 2.4
    return loop(together(noise(seconds, at(0.05), times(at(1), beat(7, 0.25))),
                         noise(seconds, at(0.3), times(at(0.35), beat(11, 0.6)), 2),
                         tone(seconds, at(50), times(at(0.25), beat(5, 0.4)), REED)))


def loudness_of(samples):
    """Returns the loudness of the loudest twentieth of a second, so that short and long sounds can be compared.

    Low frequencies count less, because small speakers hardly play them and ears hardly hear them.
    """
    window, last, level, powers = RATE // 20, 0, 0, []
    for begin in range(0, len(samples), window):
        power = 0
        for sample in samples[begin:begin + window]:
            level = 0.92 * (level + sample - last)
            last = sample
            power += level * level
        powers.append(power / window)
    return math.sqrt(max(powers))


def write(path, samples, is_loop=False, loudness=LOUDNESS):
    highest = max(abs(s) for s in samples)
    low, high = 0.01, 1.7
    # Samples that are too high for the file are compressed, not cut off. This also adds overtones, which make deep
    # sounds audible.
    for _ in range(8):
        gain = math.sqrt(low * high)
        bent = [0.85 * math.tanh(s / highest * gain / 0.85) for s in samples]
        low, high = (low, gain) if loudness_of(bent) > loudness else (gain, high)
    edge = 0 if is_loop else RATE // 200
    last = len(samples) - 1
    scaled = [s * (min(i / edge, (last - i) / edge, 1) if edge else 1) for i, s in enumerate(bent)]
    plain = path.with_suffix('.wav')
    with wave.open(str(plain), 'wb') as file:
        file.setnchannels(1)
        file.setsampwidth(2)
        file.setframerate(RATE)
        file.writeframes(array.array('h', [round(s * 32767) for s in scaled]).tobytes())
    # The serial number is fixed, so that the file only changes if the sound has changed.
    subprocess.run(['oggenc', '--quiet', '--serial', '1', '-q', '3', '-o', path, plain], check=True)
    plain.unlink()


def main():
    for folder, first, sounds in BANKS:
        target = ASSETS / 'SoundLibrary' / folder
        target.mkdir(parents=True, exist_ok=True)
        config = {'StartIndex': first, 'Sounds': {str(i): name for i, name in enumerate(sounds)}}
        (target / 'soundbank.json').write_text(json.dumps(config, indent=2) + '\n')
        for name, make in sounds.items():
            write(target / f'{name}.ogg', make(), is_loop=first in (1150, 1200, 1500))
    catalogue = ASSETS.parent / 'catalogue.txt'
    lines = catalogue.read_text().splitlines()
    labels = [line.startswith('label=Soundbank ') for line in lines]
    place = labels.index(True) if any(labels) else len(lines)
    lines = [line for line, is_label in zip(lines, labels) if not is_label]
    lines[place:place] = [f'label=Soundbank QBE/SoundLibrary/{folder}/soundbank.json' for folder, *_ in BANKS]
    catalogue.write_text('\n'.join(lines) + '\n')
    target = ASSETS / 'InteractionSounds'
    target.mkdir(parents=True, exist_ok=True)
    for name, make in INTERACTION.items():
        write(target / f'{name}.ogg', make(), loudness=LOUDNESS / 2)
    # A sound of a widget on control pads.
    write(ASSETS.parent / 'pad/scenes/charge/Roar.ogg', flames(), is_loop=True)


if __name__ == '__main__':
    main()
