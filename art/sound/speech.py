"""Spoken German: announcements, NPC lines, shouts.

espeak-ng knows how German is pronounced and how long each sound lasts, but speaks like a machine. Festival's two
Finnish voices are recorded people, but know no German. So espeak-ng writes the score and they sing it, with a melody of
our own. Where Finnish lacks a sound, the nearest is taken: a slight accent remains.
"""
import ast
import os
import subprocess
import sys
import tempfile
from functools import lru_cache

import numpy as np
from scipy import signal

import lines
from catalogue import sound
from kit import SR, band, drive, ends, loudspeaker, mix, noise, peak, room, times, unit

# ---------------------------------------------------------------- who speaks

SPEAKERS = {  # Festival's name of the voice, and where its recordings lie
    "mv": ("voice_hy_fi_mv_diphone", "hy_fi_mv_diphone"),
    "lj": ("voice_suo_fi_lj_diphone", "suo_fi_lj_diphone"),
}


class Voice:
    """A person made from one of the two speakers. `tract` above 1 makes the body bigger and darker, `pace` above 1 is
    quicker, `melody` livelier; `shake` trembles, `air` adds breath, `rough` a hoarse edge. `colour` is what makes a
    throat one's own: (Hz, dB) bumps and hollows."""

    def __init__(self, speaker, pitch, tract=1.0, pace=1.0, melody=1.0, shake=0.0, air=0.0, rough=0.0, colour=()):
        self.speaker, self.pitch, self.tract, self.pace, self.melody = (speaker, pitch, tract, pace, melody)
        self.shake, self.air, self.rough, self.colour = shake, air, rough, colour


VOICES = {
    "mann": Voice("mv", 116, 0.97, 1.02, 1.1, colour=((1500, 3),)),
    "mann2": Voice("mv", 90, 1.1, 1.1, 0.75, rough=0.25, colour=((500, 4), (1700, -4))),
    "frau": Voice("lj", 212, 0.97, 1.05, 1.15, colour=((2800, 3),)),
    "frau2": Voice("lj", 172, 1.08, 0.95, 0.9, air=0.012, colour=((700, 3), (2300, -4))),
    "alter": Voice("mv", 134, 1.02, 0.8, 0.9, 0.05, 0.03, 0.35, ((1100, 5), (400, -3))),
    "alte": Voice("lj", 192, 1.0, 0.78, 1.2, 0.065, 0.03, 0.2, ((1300, 5), (500, -3))),
    "kind": Voice("lj", 310, 0.8, 1.05, 1.4),
    "koenig": Voice("mv", 80, 1.17, 0.8, 0.85, colour=((300, 3), (2600, 3))),
}

# ---------------------------------------------------------------- the score, from espeak-ng


def score(text):
    """[(IPA, seconds, stressed)] of a German text."""
    # A process for each text: espeak-ng carries a millisecond over from one to the next, and builds would differ.
    script = os.path.join(os.path.dirname(os.path.abspath(__file__)), "espeak.py")
    listened = subprocess.run([sys.executable, script, text], capture_output=True, text=True, check=True)
    found = ast.literal_eval(listened.stdout)
    written = subprocess.run(
        ["espeak-ng", "-v", "de", "-q", "--ipa", "--sep=_", text], capture_output=True, text=True, check=True
    )
    stress = {}
    for mark in written.stdout.replace("\n", "_").replace(" ", "_").split("_"):
        if mark.strip("ˈˌ"):
            stress.setdefault(mark.strip("ˈˌ"), []).append("ˈ" in mark)
    out = []
    for (start, ipa), (end, _) in zip(found, found[1:] + [(found[-1][0] + 0.05, "")]):
        marked = stress.get(ipa)
        out.append((ipa, max(end - start, 0.01), bool(marked and marked.pop(0))))
    return out


# ---------------------------------------------------------------- German sounds in the speakers' language

FINNISH = {
    "a": "a",
    "ɑ": "a",
    "ɐ": "a",
    "ɜ": "a",
    "ɛ": "e",
    "e": "e",
    "ə": "e",
    "ɪ": "i",
    "i": "i",
    "ɔ": "o",
    "o": "o",
    "ʊ": "u",
    "u": "u",
    "y": "y",
    "ʏ": "y",
    "œ": "7",
    "ø": "7",
    "aː": "a:",
    "ɑː": "a:",
    "eː": "e:",
    "ɛː": "@:",
    "iː": "i:",
    "oː": "o:",
    "uː": "u:",
    "yː": "y:",
    "øː": "7:",
    "aɪ": "a i",
    "aʊ": "a u",
    "ɔø": "o i",
    "ɔɪ": "o i",
    "ɔʏ": "o i",
    "p": "p",
    "b": "b",
    "t": "t",
    "d": "d",
    "k": "k",
    "ɡ": "g",
    "g": "g",
    "f": "f",
    "v": "v",
    "w": "v",
    "m": "m",
    "n": "n",
    "ŋ": "N",
    "l": "l",
    "j": "j",
    "h": "h",
    "r": "r",
    "ɾ": "r",
    "ʁ": "r",
    "R": "r",
    "s": "s",
    "z": "s",
    "ʃ": "S",
    "ʒ": "S",
    "ç": "h",
    "x": "h",
    "ts": "t s",
    "tʃ": "t S",
    "pf": "p f",
    "n̩": "n",
    "m̩": "m",
    "l̩": "l",
}
NEAREST = {
    "i": "j",
    "S": "s",
    "N": "n",
    "7": "e",
    "y": "i",
    "y:": "i:",
    "7:": "e:",
    "@:": "e:",
    "g": "k",
    "b": "p",
    "d": "t",
    "f": "v",
}


VOWELS = "aeiouy7@"


@lru_cache(None)
def joints(speaker):
    """The pairs of sounds that were recorded of this speaker."""
    folder = f"/usr/share/festival/voices/finnish/{SPEAKERS[speaker][1]}/group"
    with open(os.path.join(folder, os.listdir(folder)[0]), "rb") as file:
        index = file.read(120000).split(b"EST_Header_End", 1)[1]
    found = set()
    for row in index.split(b"\n")[1:]:
        cells = row.split()
        if len(cells) != 4 or b"-" not in cells[0]:
            break
        found.add(cells[0].decode("latin1"))
    return found


def fit(speaker, names):
    """Replaces sounds whose joint with a neighbour was never recorded."""
    have = joints(speaker)
    for _ in range(4):
        for i in range(1, len(names)):
            a, b = names[i - 1], names[i]
            if f"{a}-{b}" in have:
                continue
            short_a, short_b, near_a, near_b = (a.rstrip(":"), b.rstrip(":"), NEAREST.get(a, a), NEAREST.get(b, b))
            for x, y in (
                (a, short_b),
                (short_a, b),
                (short_a, short_b),
                (a, b + ":"),
                (a + ":", b),
                (a, near_b),
                (near_a, b),
                (near_a, near_b),
                (short_a, near_b),
            ):
                if f"{x}-{y}" in have:
                    names[i - 1], names[i] = x, y
                    break
    return names


# ---------------------------------------------------------------- speaking


def syllables(text, voice, r, sounds):
    """What is sung: names of sounds, their seconds, and which carry an accent."""
    names, lengths, accents = ["#"], [0.08], [False]

    def add(name, length, accent):
        names.append(name)
        lengths.append(length)
        accents.append(accent)

    for ipa, length, stressed in sounds or score(text):
        if not ipa:
            if names[-1] != "#":
                add("#", min(max(length, 0.06), 0.35), False)
            continue
        own = (FINNISH.get(ipa) or FINNISH.get(ipa.strip("ː"), "e")).split()
        for i, part in enumerate(own):
            add(part, length / len(own), stressed and i == 0)
    if names[-1] != "#":
        add("#", 0.12, False)
    # Who says but a word takes time for it, and every phrase slows down towards its end.
    calm = 1 + 0.35 * np.exp(-max(sum(lengths) - 0.45, 0) / 0.35)
    for i, (name, length, accent) in enumerate(zip(names, lengths, accents)):
        ends_phrase = name[0] in VOWELS and "#" in names[i + 1 : i + 3]
        slower = 1.08 * calm * (1.12 if accent else 1) * (1.25 if ends_phrase else 1)
        lengths[i] = max(length * slower / voice.pace * (1 + 0.05 * r.normal()), 0.03)
    return fit(voice.speaker, names), lengths, accents


def melody(text, voice, r, lengths, accents, excited):
    """For each sound a list of (seconds into it, Hz): falls over each phrase, peaks on accents, rises for a question."""
    span = voice.melody * (1 + excited)
    total, now, out = sum(lengths), 0.0, []
    last_accent = max((i for i, a in enumerate(accents) if a), default=0)
    for i, (length, accent) in enumerate(zip(lengths, accents)):
        at = now / total
        hz = voice.pitch * (1 + 0.35 * excited) * (1 + span * (0.10 - 0.20 * at))
        if text.endswith("?") and at > 0.6:
            hz *= 1 + 0.45 * span * (at - 0.6) / 0.4
        targets = [(0.0, hz)]
        if accent:
            top = hz * (1 + span * (0.22 if i != last_accent else 0.15) * (1 + 0.2 * r.normal()))
            targets = [(0.0, hz * 1.03), (length * 0.45, top), (length * 0.98, hz * 0.97)]
        if voice.shake:
            steady = tuple(zip(*targets))
            targets = [
                (t, np.interp(t, *steady) * (1 + voice.shake * np.sin(2 * np.pi * 5.5 * (now + t) + r.random())))
                for t in np.arange(0, length, 0.045)
            ]
        out.append(targets)
        now += length
    return out


def sing(speaker, names, lengths, targets, faster):
    """Festival's rendering. What is sung lower and slower and then played faster comes from a shorter throat."""
    import soundfile

    rows = [
        f"({name} {length / faster:.4f} " + " ".join(f"({t / faster:.4f} {hz * faster:.1f})" for t, hz in points) + ")"
        for name, length, points in zip(names, lengths, targets)
    ]
    with tempfile.TemporaryDirectory() as folder:
        with open(f"{folder}/a.scm", "w", encoding="latin1") as file:
            file.write(
                f"({SPEAKERS[speaker][0]})\n(set! u (Utterance Segments ({' '.join(rows)})))\n(utt.synth u)\n"
                f'(utt.save.wave u "{folder}/a.wav" \'riff)\n'
            )
        subprocess.run(["festival", "-b", f"{folder}/a.scm"], check=True, capture_output=True)
        x, rate = soundfile.read(f"{folder}/a.wav")
    return signal.resample(x, int(len(x) * faster * SR / rate))


def say(text, voice, r, excited=0.0, sounds=None):
    """Speech at 44,100 Hz. `sounds` replaces the score, for what isn't a word: [(IPA, seconds, stressed)]."""
    names, lengths, accents = syllables(text, voice, r, sounds)
    x = sing(voice.speaker, names, lengths, melody(text, voice, r, lengths, accents, excited), voice.tract)
    x = band(x, 0.75 * voice.pitch, order=4)  # the joints thump
    x = peak(peak(x, 3200, 0.9, 6), 350, 0.8, -2)
    for hz, db in voice.colour:
        x = peak(x, hz, 1.6, db)
    hull = np.sqrt(np.convolve(x**2, np.ones(900) / 900, "same"))
    if voice.rough:  # every second beat of the folds fails a little
        t = np.arange(len(x)) / SR
        x = x * (1 - voice.rough * (0.5 + 0.5 * np.sin(np.pi * voice.pitch * t + 2 * np.sin(2 * np.pi * 3.1 * t))))
    if voice.air:
        x = x + voice.air * 6 * band(r.normal(size=len(x)), 1800, 7000) * hull
    x = drive(unit(x), 1.8)
    loud = np.nonzero(np.abs(x) > 0.02)[0]
    return ends(x[max(loud[0] - 400, 0) : loud[-1] + 1500], 0.004, 0.03)


# ---------------------------------------------------------------- announcements: one voice, over the dungeon's loudspeakers

SPEAKER_OF_THE_BUNKER = Voice("mv", 118, 0.97, 1.02, 0.7)


def gong(*notes):
    t = times(1.1)
    return mix(
        1.1 + 0.28 * len(notes),
        *[(0.28 * i, 0, np.sin(2 * np.pi * f * t) * 10 ** (-2.5 * t)) for i, f in enumerate(notes)],
    )


def announce(r, text, longest, notes=(), excited=0.15, where="corridor"):
    """Over a horn loudspeaker into a long corridor. `longest`: seconds until the game's next sound. A text that is
    too long is a mistake to correct here, not to cut."""
    words = say(text, SPEAKER_OF_THE_BUNKER, r, excited)
    start = 0.28 * len(notes) + (0.25 if notes else 0)
    assert start + len(words) / SR <= longest, f"{text}: {start + len(words) / SR:.2f} s, {longest} allowed"
    dry = mix(start + len(words) / SR, (0, -9, gong(*notes) if notes else np.zeros(9)), (start, 0, unit(words)))
    return room(loudspeaker(dry), where, -18)  # at -13 the echo fills the gaps between short words


@sound("announcement", played_at=8)
def tor_ansage_auf(r):
    return announce(r, "Achtung! Schutztür öffnet. Bitte Abstand halten.", 5.0, (784, 988))


@sound("announcement", played_at=8)
def tor_ansage_zu(r):
    return announce(r, "Achtung! Schutztür schließt.", 3.8, (988, 784))


@sound("announcement")
def ansage_kampf(r):
    return announce(r, "Achtung! Das Tor ist offen. Der Endkampf beginnt.", 7, (587, 784, 988))


@sound("announcement")
def ansage_detonation(r):  # the blast follows 1.8 s after the call
    return announce(r, "Detonation!", 1.5, (), 0.5)


@sound("announcement")
def ansage_halb(r):
    return announce(r, "Ziel halb besiegt.", 4, (784,))


@sound("announcement")
def ansage_kritisch(r):
    return announce(r, "Ziel kritisch! Nicht nachlassen!", 5, (988, 988), 0.3)


@sound("announcement")
def ansage_reset(r):
    return announce(r, "Endkampf abgebrochen. Das Tor ist zu.", 6, (784, 587))


@sound("machine")
def radio_message(r):
    words = say("Zentrale an alle: Bitte melden.", VOICES["mann"], r, 0.1)
    x = loudspeaker(words, 450, 3200, 4, -30)
    crack = band(noise(r, 0.12), 600, 3300) * 0.7
    return mix(len(x) / SR + 0.3, (0, -6, crack), (0.1, 0, x), (0.1 + len(x) / SR, -6, crack))


# ---------------------------------------------------------------- people of the catalogue

ZORIZE = Voice("lj", 226, 0.92, 0.98, 1.2, colour=((3400, 3),))
GUARD = Voice("mv", 122, 1.08, 1.1, 1.0, rough=0.2, colour=((1200, 4),))


@sound("cry", heard=-3)
def zorize_hi(r):
    return say("Ich bin da!", ZORIZE, r, 0.2)


@sound("cry", heard=-3, variants=2)
def zorize_bye(r, i):
    return say(("Ich muss los. Pass auf dich auf!", "Ich muss los. Bis bald!")[i - 1], ZORIZE, r, 0.1)


@sound("cry", heard=1)
def gegner_mann_hit(r):  # gives up
    return room(say("Hit! Ich bin raus!", Voice("mv", 132, 0.98, 0.95, 1.0), r, 0.3), "corridor", -24)


@sound("cry", heard=1)
def gegner_frau_hit(r):
    return room(say("Hit! Ich bin raus!", Voice("lj", 222, 1.0, 1.1, 1.3), r, 0.5), "corridor", -24)


@sound("cry", heard=-2)
def security_near(r):
    return say("Stehen bleiben!", GUARD, r, 0.15)


@sound("cry")
def security_attack(r):
    return say("Halt!", GUARD, r, 0.5)


# ---------------------------------------------------------------- lines for NPCs and players; the game plays them at -10 dB

HMS = ([("m", 0.5, True)], [("h", 0.06, False), ("m", 0.22, True), ("m", 0.3, True)])


def text_of(epoch, voice, kind, number):
    """None for a thoughtful "hm", which isn't a text."""
    greetings, farewells = (lines.MODERN if epoch == "modern" else lines.HISTORISCH)[voice]
    return {"gruss": greetings, "abschied": farewells, "hit": lines.HIT, "hm": [None] * len(HMS)}[kind][number - 1]


def line(epoch, voice, kind, number):
    who, text = VOICES[voice], text_of(epoch, voice, kind, number)

    def make(r):
        if text is None:
            x = say("Hm.", who, r, 0.1 * number, HMS[number - 1])
        else:
            x = say(text, who, r, 0.9 if kind == "hit" else 0.15)
        return room(x, "hall", -26) if voice == "koenig" else x

    return make


def all_lines():
    """(epoch, voice, kind, number) of every recording."""
    for epoch, people in (("modern", lines.MODERN), ("historisch", lines.HISTORISCH)):
        for voice, (greetings, farewells) in people.items():
            for kind, count in (
                ("gruss", len(greetings)),
                ("abschied", len(farewells)),
                ("hm", len(HMS)),
                ("hit", len(lines.HIT)),
            ):
                for number in range(1, count + 1):
                    yield epoch, voice, kind, number


for _line in all_lines():
    sound("cry", "stimmen/{}/{}/{}_{}".format(*_line), played_at=-10, heard=-7)(line(*_line))
