"""Makes the songs of Concert Keys. Needs oggenc (vorbis-tools).

Each song has one tempo, and 36 beats because its pages in the book show 36 pairs of notes. The script turns its line of
notes into a recording, an entry in the book, and tones in a sound bank. Programs can play these tones one by one: those
of song 3, counted from 0, begin at 7000 + 3 * 100.
"""

import json

from sounds import ASSETS, RATE, at, fade, mix, tone, together, write

BEATS = 36
FIRST_TONE, TONES_A_SONG = 7000, 100
RECORDINGS = ASSETS.parent / 'VelmaroListenSongs'
TONES = ASSETS / 'SoundLibrary/7000-ConcertKeys'

# Each song: file, title, composer, beats per minute, key, and notes, with | between the bars. A number after a note is
# its length in beats, / means half a beat, and nothing means one beat. ' and , raise and lower a note by an octave.
SONGS = [
    ('OdeToJoy', 'An die Freude', 'Ludwig van Beethoven', 126, 'c',
     'e e f g | g f e d | c c d e | e1.5 d/ d2 | e e f g | g f e d | c c d e | d1.5 c/ c2 | c e c2'),
    ('FrereJacques', 'Frère Jacques', 'Jean-Philippe Rameau', 120, 'c',
     "c d e c | c d e c | e f g2 | e f g2 | g/ a/ g/ f/ e c | g/ a/ g/ f/ e c | c g, c2 | c g, c2 | c g, c2"),
    ('Kuckuck', 'Kuckuck, Kuckuck', 'Volkslied', 138, 'c',
     'g e2 | g e2 | d c d | c3 | d d e | f d2 | e e f | g e2 | g e2 | g e2 | f e d | c3'),
    ('Augustin', 'O du lieber Augustin', 'Volkslied', 150, 'c',
     'g1.5 a/ g/ f/ | e c c | d g, g, | c3 | d g, g, | e c c | d g, g, | e c c | g1.5 a/ g/ f/ | e c c | d g, g, | c3'),
    ('JingleBells', 'Jingle Bells', 'James Lord Pierpont', 168, 'c',
     "e e e2 | e e e2 | e g c1.5 d/ | e4 | f f f1.5 f/ | f e e e/ e/ | g g f d | c4 | g g c'2"),
    ('Maman', 'Ah! vous dirai-je, maman', 'Chanson populaire', 120, 'c',
     "c c g g | a a g2 | f f e e | d d c2 | g g f f | e e d2 | f f e e | d d c2 | c g c'2"),
    ('LittleLamb', 'Mary Had a Little Lamb', 'Lowell Mason', 132, 'c',
     'e d c d | e e e2 | d d d2 | e g g2 | e d c d | e e e e | d d e d | c4 | g e c2'),
    ('Menuett', 'Menuett', 'Christian Petzold', 126, 'g',
     "d' g/ a/ b/ c'/ | d' g g | e' c'/ d'/ e'/ f#'/ | g' g g | c' d'/ c'/ b/ a/ | b c'/ b/ a/ g/ | f# g/ a/ b/ g/ | a3"
     " | c' d'/ c'/ b/ a/ | b c'/ b/ a/ g/ | a b/ a/ g/ f#/ | g3"),
]

STEPS = {'c': 0, 'd': 2, 'e': 4, 'f': 5, 'g': 7, 'a': 9, 'b': 11}
CHORDS = [(0, 4, 7), (7, 11, 14), (5, 9, 12)]  # in half tones above the first tone of the key
PIANO = [1, 0.45, 0.25, 0.12, 0.06]


def read(note):
    """Returns the note's half tones above middle C, and its length in beats."""
    step = STEPS[note[0]] + note.count('#') + 12 * (note.count("'") - note.count(','))
    length = note[1:].strip("#',")
    return step, 0.5 if length == '/' else float(length or 1)


def bars(notes):
    return [[read(note) for note in bar.split()] for bar in notes.split('|')]


def pitch(step):
    return 261.63 * 2 ** (step / 12)


def struck(step, seconds, partials=PIANO):
    return tone(seconds, at(pitch(step)), fade(0.28 if partials is PIANO else 0.2), partials)


def chord_for(bar, key):
    """Returns the chord that fits the notes of the bar for the most beats. The first note counts twice."""
    def fits(chord):
        inside = [beats * ((step - key - tone) % 12 == 0) for step, beats in bar for tone in chord]
        return sum(inside) + sum(inside[:len(chord)])

    return max(CHORDS, key=fits)


def recording(song, seconds, key):
    parts, begin = [], 0
    for bar in song:
        root, *others = ((key + step) % 12 - 12 for step in chord_for(bar, key))
        parts.append((begin * seconds, [s * 0.5 for s in struck(root - 12, 1.2)]))
        for beat in range(1, int(sum(length for _, length in bar))):
            chord = together(*(struck(step, 0.5, [1, 0.2]) for step in others))
            parts.append(((begin + beat) * seconds, [s * 0.16 for s in chord]))
        for step, length in bar:
            parts.append((begin * seconds, struck(step, length * seconds + 0.4)))
            begin += length
    return mix(*parts)


def name(step):
    octave, half_tone = divmod(step, 12)
    return f'{["C", "Cis", "D", "Dis", "E", "F", "Fis", "G", "Gis", "A", "Ais", "B"][half_tone]}{octave + 4}'


if __name__ == '__main__':
    RECORDINGS.mkdir(exist_ok=True)
    TONES.mkdir(exist_ok=True)
    sheets, bank, steps = [], {}, set()
    for i, (file, title, composer, tempo, key, notes) in enumerate(SONGS):
        song = bars(notes)
        tones = [step for bar in song for step, _ in bar]
        assert sum(length for bar in song for _, length in bar) == BEATS, title
        samples = recording(song, 60 / tempo, STEPS[key])
        write(RECORDINGS / f'{file}.ogg', samples)
        sheets.append({'title': title, 'composer': composer, 'numberOfAudioClips': len(tones),
                       'beatsPerMinute': [tempo], 'deltaTime': [0], 'autoPlaySong': file,
                       'seconds': round(len(samples) / RATE, 3)})
        bank.update({str(i * TONES_A_SONG + j): name(step) for j, step in enumerate(tones)})
        steps.update(tones)
    for step in sorted(steps):
        write(TONES / f'{name(step)}.ogg', struck(step, 1.1))
    (RECORDINGS / 'songs.json').write_text(json.dumps(sheets, indent=2, ensure_ascii=False) + '\n')
    (TONES / 'soundbank.json').write_text(json.dumps({'StartIndex': FIRST_TONE, 'Sounds': bank}, indent=2) + '\n')
