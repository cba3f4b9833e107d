/** German texts for content that the app has only in English. Content that is missing here stays in English. */

/** The keys are the ids of news cards. */
export const germanNews: Readonly<Record<number, readonly [title: string, description: string]>> = {
  17: [
    'Air Puvra: frische Luft',
    'Der Luftreiniger misst, filtert und zeigt dir auf einen Blick, wie gut die Luft ist.',
  ],
  16: [
    'Bandix: Licht am laufenden Band',
    'Der LED-Streifen mit 90 LEDs pro Meter. Gleichmäßige Farben ohne dunkle Punkte, hinter dem Sofa oder am Regal.',
  ],
  15: [
    'Weiße Tischleuchte mit Vintage-Lampe',
    'Eine ruhige Form in Weiß und der warme Glühfaden der G95. Auspacken, einschalten, wohlfühlen.',
  ],
  14: [
    'Es wird gruselig',
    'Kürbisse, Fledermäuse und Vollmond: Der Halloween-Skin ist da. Du findest ihn in den Einstellungen unter Skins.',
  ],
  13: [
    'Sunny: Sommer in deiner App',
    'Blauer Himmel und warmer Sand für deinen Startbildschirm. Wähle „Sunny“ in den Einstellungen unter Skins.',
  ],
  12: [
    'Der Frühling ist in der App',
    'Frisches Grün für die ersten warmen Tage. Der neue Frühlings-Skin wartet in den Einstellungen auf dich.',
  ],
  11: [
    'Deine eigenen Lichteffekte',
    'Stelle im Effekt-Editor Farben und Übergänge zusammen und lass dazu ein Naturgeräusch spielen.',
  ],
  10: [
    'Lass es schneien',
    'Schneeflocken in einer klaren blauen Nacht: Gib deiner App den Winter-Skin für die kalten Monate.',
  ],
  9: [
    'Puvra Starter-Set',
    'Der Saugroboter kümmert sich um den Boden, drei farbige E27-Lampen um die Stimmung. Ein Set, eine App.',
  ],
  8: [
    'Schwarze Tischleuchte',
    'Schlank, matt und auf jedem Sideboard zu Hause. Einzeln oder als Vintage-Set mit der G95.',
  ],
  7: [
    'E27 Color',
    '16 Millionen Farben und jedes Weiß von Kerze bis Tageslicht, für die Fassung, die es in jedem Zuhause gibt.',
  ],
  6: ['E27 White', 'Abends warm, am Schreibtisch kühl: die weiße Lampe, die deinem Tag folgt.'],
  5: ['E14 Color', 'Die Kerzenform für Kronleuchter und Nachttisch, jetzt in jeder Farbe, die dir gefällt.'],
  4: ['E14 White', 'Kleine Fassung, sanftes Licht. Die weiße Kerze lässt sich bis auf ein Glimmen dimmen.'],
  3: ['G95 Vintage', 'Eine große Glaskugel mit goldenem Glühfaden. Zu schön für einen Lampenschirm.'],
  2: ['GU10 Color', 'Farbakzente von der Decke: der Strahler für Küche, Flur und Bilder an der Wand.'],
  1: ['GU10 White', 'Klares Licht genau dort, wo du es brauchst, von gemütlich bis konzentriert.'],
};

export const germanHelpCenter = {
  overline: 'Hilfe',
  headline: 'Gerät nicht gefunden?',
  paragraph:
    'Bitte setze dein Gerät auf die Werkseinstellungen zurück, um die Verbindung wiederherzustellen. Wähle das Gerät, das du verbinden möchtest.',
};

export const germanResetOverline = 'Auf Werkseinstellungen zurücksetzen';
export const germanAttention =
  '*Achtung*\nGehört das Gerät zu einer Gruppe, entferne es nach dem Zurücksetzen aus der Gruppe und füge es neu hinzu.';

interface GermanReset {
  title: string;
  headline: string;
  intro: string;
  /** The translated steps. "{link}" is replaced by the link's address from the same step in English. */
  steps: string[];
}

export const germanResets: Readonly<Record<string, GermanReset>> = {
  lighting: {
    title: 'Lampen',
    headline: 'Lampe zurücksetzen',
    intro:
      'Du setzt eine Lampe zurück, indem du ihren Strom mehrmals aus- und einschaltest, am Wandschalter oder am Stecker.',
    steps: [
      'Schalte den Strom der Lampe aus.',
      'Schalte ihn für *5 Sekunden* ein und dann wieder aus.',
      'Wiederhole das *mindestens 4 weitere Male*, bis die Lampe von selbst aufleuchtet.',
      'Lass die Lampe eingeschaltet und fahre mit der Einrichtung fort. Siehe auch: *<link:{link}/>Lampen einrichten<link>*',
    ],
  },
  zr2: {
    title: 'Puvra Saugroboter',
    headline: 'Saugroboter zurücksetzen',
    intro:
      'Du setzt den Saugroboter mit den beiden Tasten an seiner Vorderseite zurück. Er muss eingeschaltet sein.',
    steps: [
      'Halte die Tasten *„Spot“* und *„Dock“* gemeinsam *3 Sekunden* lang gedrückt.',
      'Lass los, wenn du *zwei kurze Töne* hörst. Das WLAN-Licht blinkt nun schnell.',
      'Fahre mit der Einrichtung fort. Siehe auch: *<link:{link}/>Saugroboter einrichten<link>*',
    ],
  },
  'tr-vqmx5': {
    title: 'Bandix',
    headline: 'Bandix-B zurücksetzen',
    intro:
      'Du setzt den LED-Streifen mit der gelben Taste an seinem Steuergerät zurück. Der Streifen muss am Strom sein.',
    steps: [
      'Halte die *gelbe Taste* am Steuergerät *7 Sekunden* lang gedrückt.',
      'Der Streifen leuchtet hell auf und *blinkt dann blau*.',
      'Fahre mit der Einrichtung fort. Siehe auch: *<link:{link}/>Fragen und Antworten<link>*',
    ],
  },
  ledshield: {
    title: 'LED Shield',
    headline: 'LED Shield zurücksetzen',
    intro: 'Du setzt das LED Shield mit der Taste an dem kleinen Kästchen im Stromkabel zurück.',
    steps: [
      'Schließe das LED Shield an den Strom an.',
      'Halte die Taste am Kästchen etwa *7 Sekunden* lang gedrückt, bis die Farben zwischen *Rot, Blau und Grün* wechseln.',
      'Das LED Shield kann nun verbunden werden.',
    ],
  },
  airpurifier: {
    title: 'Air Puvra',
    headline: 'Air Puvra zurücksetzen',
    intro:
      'Du setzt den Luftreiniger gleich nach dem Einstecken mit der Play-Taste an seinem Bedienfeld zurück.',
    steps: [
      'Ziehe den Stecker des Luftreinigers und stecke ihn wieder ein.',
      'Drücke sofort die *Play-Taste* und halte sie *7 Sekunden* lang, bis das Bedienfeld dunkel wird.',
      'Drücke die Play-Taste noch einmal, bis das *WLAN-Symbol* und der *LED-Ring* blau pulsieren.',
      'Der Luftreiniger kann nun verbunden werden.',
    ],
  },
  drinu: {
    title: 'Trinkbrunnen',
    headline: 'Trinkbrunnen zurücksetzen',
    intro:
      'Du setzt den Trinkbrunnen mit seiner Ein-/Aus-Taste zurück. Dabei werden die gespeicherten WLAN-Daten gelöscht.',
    steps: [
      'Halte die Ein-/Aus-Taste *10 Sekunden* lang gedrückt, bis die LED *zweimal blau blinkt*.',
      'Die LED wechselt nun zwischen *Rot und Blau*: Der Trinkbrunnen kann verbunden werden.',
    ],
  },
};
