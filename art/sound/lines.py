"""What NPCs and players say, by epoch and voice: greetings, then farewells. One line each, so that adding one is easy.

Short lines with open vowels are understood best. The speakers have no soft "ch" of their own, so it's rare.
"""
MODERN = {
    "mann": (
        [
            "Guten Tag!",
            "Hallo! Was gibt es?",
            "Na, alles klar?",
            "Ah, da bist du ja.",
            "Moment, ja bitte?",
            "Schönes Wetter heute.",
        ],
        ["Bis dann!", "Mach es gut!", "Alles Gute!", "Wir sehen uns."],
    ),
    "mann2": (
        ["Moin!", "Tag. Was kann ich tun?", "Ah, Besuch!", "Na, was ist los?", "Komm ruhig näher.", "Du schon wieder!"],
        ["Also dann.", "Pass auf dich auf.", "Tschüss!", "Hau rein!"],
    ),
    "frau": (
        [
            "Hallo!",
            "Guten Tag, kann ich helfen?",
            "Ach, das ist ja nett!",
            "Gut, dass du da bist.",
            "Oh, hallo du!",
            "Was darf es sein?",
        ],
        ["Bis bald!", "Alles Gute!", "Mach es gut!", "Lass von dir hören!"],
    ),
    "frau2": (
        [
            "Grüß dich!",
            "Hallo, komm doch näher.",
            "Na, du?",
            "Suchst du jemanden?",
            "Schön, dass du kommst.",
            "Hast du kurz Zeit?",
        ],
        ["Tschüss!", "Schönen Tag noch!", "Bis später!", "Und vergiss mir nichts!"],
    ),
    "alter": (
        [
            "Ja, ja, guten Tag.",
            "Wer ist da?",
            "Ach, die Jugend.",
            "Setz dich doch.",
            "Früher war hier mehr los.",
            "Lauter, bitte!",
        ],
        ["Ade, ade.", "Komm gut heim.", "Na, dann mal los.", "Grüß mir die anderen."],
    ),
    "alte": (
        [
            "Guten Tag, mein Kind.",
            "Ach, wie schön!",
            "Na, hast du Hunger?",
            "Du bist ja ganz kalt.",
            "Kennen wir uns?",
            "Komm, setz dich her.",
        ],
        ["Komm bald wieder!", "Pass schön auf dich auf.", "Ade, mein Kind.", "Zieh dir was Warmes an!"],
    ),
    "kind": (
        ["Hallo!", "Hey, spielst du mit?", "Guck mal!", "Bist du neu hier?", "Was hast du da?", "Fang mal!"],
        ["Bis bald!", "Oh, schade.", "Bis morgen!", "Und du bist dran!"],
    ),
    "koenig": (
        [
            "Willkommen in Wendelmoor!",
            "Ihr habt lange gebraucht.",
            "Sprecht!",
            "Wer stört mein Mahl?",
            "Tretet vor den Thron.",
            "Euer Ruf eilt Euch voraus.",
        ],
        ["Macht mir Ehre.", "Viel Glück.", "Lebt wohl.", "Enttäuscht mich nicht."],
    ),
}
HISTORISCH = {
    "mann": (
        [
            "Gott zum Gruße!",
            "Willkommen, Fremder.",
            "Was ist Euer Begehr?",
            "Ihr kommt von weit her.",
            "Nur herein!",
            "Seid mein Gast.",
        ],
        ["Gehabt Euch wohl!", "Gute Reise!", "Habt Dank!", "Auf bald, Fremder."],
    ),
    "mann2": (
        [
            "Halt! Wer da?",
            "Seid gegrüßt.",
            "Ein Fremder, so, so.",
            "Nennt Euren Namen.",
            "Was führt Ihr mit?",
            "Ruhig, mein Freund.",
        ],
        ["Lebt wohl.", "Hütet Euch vor dem Moor.", "Habt acht.", "Bleibt auf dem Weg."],
    ),
    "frau": (
        [
            "Seid willkommen!",
            "Gott zum Gruße, Wanderer.",
            "Kommt ans Feuer!",
            "Brot und Bier gefällig?",
            "Ihr seht müde aus.",
            "Was gibt es Neues?",
        ],
        ["Lebt wohl!", "Gott mit Euch.", "Kommt bald wieder!", "Gebt gut auf Euch acht."],
    ),
    "frau2": (
        [
            "Grüß Euch Gott!",
            "Was führt Euch her?",
            "Tretet näher.",
            "Sucht Ihr ein Lager?",
            "Heute ist Markttag.",
            "Hört Ihr die Glocken?",
        ],
        ["Gehabt Euch wohl.", "Viel Glück!", "Behüt Euch Gott.", "Meidet den Wald!"],
    ),
    "alter": (
        [
            "Ein neues Gesicht.",
            "Setzt Euch ans Feuer.",
            "So alt und noch Besuch.",
            "Das Moor ruft wieder.",
            "Habt Ihr Tabak?",
            "Ich kannte Euren Vater.",
        ],
        ["Zieht hin in Frieden.", "Gebt acht bei Nacht.", "Lebt wohl.", "Denkt an meine Worte."],
    ),
    "alte": (
        [
            "Kommt nur, kommt.",
            "Ich habe Euch erwartet.",
            "Ach, die müden Füße.",
            "Die Suppe ist noch warm.",
            "Gebt mir Eure Hand.",
            "Der Winter wird hart.",
        ],
        ["Gott behüte Euch.", "Nehmt Brot mit.", "Lebt wohl, mein Kind.", "Hütet Euch vor Irrlichtern."],
    ),
    "kind": (
        [
            "Bist du ein Ritter?",
            "Hallo, Fremder!",
            "Guck, ein Fremder!",
            "Wo ist dein Pferd?",
            "Mutter, da ist wer!",
            "Darf ich mitkommen?",
        ],
        ["Komm bald wieder!", "Leb wohl!", "Bring mir was mit!", "Ich warte am Tor!"],
    ),
    "koenig": (
        [
            "Kniet nieder!",
            "Kommt näher!",
            "Der König hört Euch.",
            "Was bringt Ihr mir?",
            "Erhebt Euch!",
            "Redet, und redet wahr.",
        ],
        ["Geht nun.", "Das Reich zählt auf Euch.", "So sei es.", "Kehrt siegreich heim."],
    ),
}
HIT = ["Au!", "Aua!", "He!", "Oh!"]
