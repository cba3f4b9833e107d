export interface Article {
  /** Paths below "/website/", without the slash at the end. */
  paths: string[];
  en: [title: string, ...paragraphs: string[]];
  de: [title: string, ...paragraphs: string[]];
}

export const articles: readonly Article[] = [
  {
    paths: [''],
    en: ['Tovra Home', 'Lamps, clean air and clean floors, all in one app.'],
    de: ['Tovra Home', 'Licht, frische Luft und saubere Böden, alles in einer App.'],
  },
  {
    paths: ['app', 'app/vanteriblack'],
    en: [
      'The app',
      'Your devices, rooms and schedules on all your phones. Skins are in the settings, light effects with your lamps.',
    ],
    de: [
      'Die App',
      'Deine Geräte, Räume und Zeitpläne auf all deinen Telefonen. Skins findest du in den Einstellungen, Lichteffekte bei deinen Lampen.',
    ],
  },
  {
    paths: ['support'],
    en: [
      'Help and contact',
      'Write to support@tovra.example. Tell us which device it is about and what you have tried.',
    ],
    de: [
      'Hilfe und Kontakt',
      'Schreib an support@tovra.example. Sag uns, um welches Gerät es geht und was du schon versucht hast.',
    ],
  },
  {
    paths: ['faq'],
    en: [
      'Questions and answers',
      'A device does not answer? Check that it has power and that your phone is in the same Wi-Fi.',
      'Still nothing? Switch the device off for ten seconds and on again.',
      'A new router? Give it the name and the password of your old Wi-Fi, and your devices come back by themselves. Otherwise you have to set each one up again, along with its room and routines.',
      'A new filter for your Air Puvra? Scan its code with the app. Then turn the cover at the bottom to open it, take out the old filter, insert the new one without its wrapping and close the cover.',
    ],
    de: [
      'Fragen und Antworten',
      'Ein Gerät antwortet nicht? Schau nach, ob es Strom hat und ob dein Telefon im selben WLAN ist.',
      'Immer noch nichts? Schalte das Gerät zehn Sekunden aus und dann wieder ein.',
      'Ein neuer Router? Gib ihm den Namen und das Passwort deines alten WLANs, und deine Geräte kommen von selbst zurück. Sonst musst du jedes neu einrichten, samt Raum und Routinen.',
      'Ein neuer Filter für deinen Air Puvra? Scanne seinen Code mit der App. Drehe dann den Deckel an der Unterseite auf, nimm den alten Filter heraus, setze den neuen ohne Folie ein und schließe den Deckel.',
    ],
  },
  {
    paths: ['faq/lamps'],
    en: [
      'Setting up lamps',
      'Screw the lamp in and switch it on. Tap the plus in the app and choose your lamp.',
      'If it is not found, switch it on for five seconds and off again, five times, until it lights up by itself.',
    ],
    de: [
      'Lampen einrichten',
      'Schraube die Lampe ein und schalte sie an. Tippe in der App auf das Plus und wähle deine Lampe.',
      'Wird sie nicht gefunden, schalte sie fünfmal für fünf Sekunden ein und wieder aus, bis sie von selbst leuchtet.',
    ],
  },
  {
    paths: ['faq/vacuum-cleaner'],
    en: [
      'Setting up the vacuum cleaner',
      'Place the dock against a wall with half a metre of free space on both sides, and let the vacuum charge fully.',
      'Hold "Spot" and "Dock" for three seconds until you hear two beeps. Then tap the plus in the app.',
    ],
    de: [
      'Den Saugroboter einrichten',
      'Stelle die Ladestation an eine Wand, mit einem halben Meter Platz auf beiden Seiten, und lass den Sauger ganz laden.',
      'Halte "Spot" und "Dock" drei Sekunden, bis es zweimal piept. Tippe dann in der App auf das Plus.',
    ],
  },
  {
    paths: ['faq/voice-assistants', 'pages/lamp-setup-help'],
    en: [
      'Voice assistants',
      'Alexa: tap "Link to Alexa" in the app and allow it. Then say "Alexa, discover my devices".',
      'Google Assistant: choose "Smart-Home Control" in the settings of its app, add "Tovra" and log in with your Tovra account.',
      'From then on your voice will do: "Turn on the living room lights".',
    ],
    de: [
      'Sprachassistenten',
      'Alexa: Tippe in der App auf "Mit Alexa verbinden" und erlaube es. Sage dann "Alexa, suche meine Geräte".',
      'Google Assistant: Wähle in den Einstellungen seiner App "Smart-Home Steuerung", füge "Tovra" hinzu und logge dich mit deinem Tovra-Konto ein.',
      'Von da an genügt deine Stimme: "Schalte das Licht im Wohnzimmer ein".',
    ],
  },
  {
    paths: ['download'],
    en: ['Tovra-Pet', 'The app for your Tovra pet devices. Get it from the app store of your phone.'],
    de: [
      'Tovra-Pet',
      'Die App für deine Tovra-Geräte rund ums Haustier. Du bekommst sie im App-Store deines Telefons.',
    ],
  },
  {
    paths: ['pages/loyalty-program', 'pages/treueprogramm'],
    en: [
      'Six years of fresh air',
      'Register eight filters, and after six years a new Air Puvra is yours.',
      'Scan the code on each new filter with the app. It counts by itself.',
    ],
    de: [
      'Sechs Jahre frische Luft',
      'Registriere acht Filter, und nach sechs Jahren gehört dir ein neuer Air Puvra.',
      'Scanne den Code auf jedem neuen Filter mit der App. Sie zählt von selbst mit.',
    ],
  },
  {
    paths: ['puvra/error/sensor', 'puvra/fehler/sensor'],
    en: ['Clean the sensors', 'Wipe all the small windows with a dry cloth, also those underneath.'],
    de: ['Sensoren reinigen', 'Wische alle kleinen Fenster mit einem trockenen Tuch ab, auch unten.'],
  },
  {
    paths: ['puvra/error/bumper', 'puvra/fehler/bumper'],
    en: [
      'Free the bumper',
      'Tap the front from both sides. It must spring back; often a crumb is stuck behind it.',
    ],
    de: [
      'Stoßfänger lösen',
      'Klopfe von beiden Seiten auf die Vorderseite. Sie muss zurückfedern; oft steckt ein Krümel dahinter.',
    ],
  },
  {
    paths: ['puvra/error/wheels', 'puvra/fehler/räder'],
    en: [
      'Free the wheels',
      'Turn the vacuum over, pull out hair and threads, and turn each wheel once by hand.',
    ],
    de: [
      'Räder befreien',
      'Drehe den Sauger um, zieh Haare und Fäden heraus und drehe jedes Rad einmal mit der Hand.',
    ],
  },
  {
    paths: ['puvra/error/side-brush', 'puvra/fehler/seitenbürste'],
    en: [
      'Clean the side brush',
      'Pull the brush off, remove what has wound itself round the axle, and press it on again.',
    ],
    de: [
      'Seitenbürste reinigen',
      'Zieh die Bürste ab, entferne, was sich um die Achse gewickelt hat, und drücke sie wieder auf.',
    ],
  },
  {
    paths: ['puvra/error/fan', 'puvra/fehler/luftfluss'],
    en: [
      'Let it breathe',
      'Empty the dust box and beat out the filter. A filter older than three months needs a new one.',
    ],
    de: [
      'Für Luft sorgen',
      'Leere den Staubbehälter und klopfe den Filter aus. Nach drei Monaten braucht er einen Nachfolger.',
    ],
  },
  {
    paths: ['puvra/error/main-brush', 'puvra/fehler/hauptbürste'],
    en: [
      'Clean the main brush',
      'Open the cover underneath, lift the brush out and cut through wound-up hair.',
    ],
    de: [
      'Hauptbürste reinigen',
      'Öffne die Klappe an der Unterseite, hebe die Bürste heraus und schneide Haare durch.',
    ],
  },
  {
    paths: ['puvra/error/battery', 'puvra/fehler/akku'],
    en: ['Look after the battery', 'Place the vacuum on its dock by hand and leave it there for five hours.'],
    de: [
      'Nach dem Akku sehen',
      'Stelle den Sauger von Hand auf die Ladestation und lass ihn fünf Stunden dort.',
    ],
  },
  {
    paths: ['puvra/error/fall-protection', 'puvra/fehler/fallschutz'],
    en: [
      'Clean the fall protection',
      'Wipe the sensors underneath. On very dark carpets they may see a stair where there is none.',
    ],
    de: [
      'Fallschutz reinigen',
      'Wische die Sensoren an der Unterseite ab. Auf sehr dunklen Teppichen sehen sie manchmal eine Stufe, wo keine ist.',
    ],
  },
];
