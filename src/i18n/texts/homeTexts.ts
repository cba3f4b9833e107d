import type { TextTree } from './textTree';

export const homeTexts = {
  home: {
    add_device: ['Add device', 'Gerät hinzufügen'],
    greeting_evening: ['Good evening', 'Guten Abend'],
    greeting_morning: ['Good morning', 'Guten Morgen'],
    greeting_afternoon: ['Good afternoon', 'Guten Tag'],
    instructions: [
      'Add your first device and bring your smart home to life.',
      'Füge dein erstes Gerät hinzu und erwecke dein Smart Home zum Leben.',
    ],
    loading: ['Your home is loading.', 'Dein Zuhause wird geladen.'],
    title: ['Home', 'Zuhause'],
    unreachable: [
      'Your home cannot be reached at the moment. The app keeps trying.',
      'Dein Zuhause ist gerade nicht erreichbar. Die App versucht es weiter.',
    ],
    your_devices: ['Your devices', 'Deine Geräte'],
  },
  explore: {
    overline: ['Spotlight', 'Spotlight'],
  },
  menu: {
    add_device: ['Add device', 'Gerät hinzufügen'],
    add_group: ['Create device group', 'Gerätegruppe erstellen'],
    add_room: ['Create room', 'Raum erstellen'],
    add_routine: ['Create routine', 'Routine erstellen'],
    add_automation: ['Create automation', 'Automation erstellen'],
    add_timer: ['Create timer', 'Timer erstellen'],
    add_location: ['Add location', 'Standort hinzufügen'],
  },
  search: {
    found_device_text: [
      'We found your device. Connect it now to use it in the app.',
      'Wir haben dein Gerät gefunden. Verbinde es jetzt, um es in der App zu nutzen.',
    ],
    found_subtitle: ['Device found', 'Gerät gefunden'],
    notfound_instruction: [
      'Make sure your new smart home device is plugged in and switched on.',
      'Stelle sicher, dass dein neues Smart-Home-Gerät angeschlossen und eingeschaltet ist.',
    ],
    notfound_room: [
      'You can manage several devices together in one room. Create a new room now.',
      'In einem Raum kannst du mehrere Geräte zusammen verwalten. Erstelle jetzt einen neuen Raum.',
    ],
    notfound_group: [
      'With a group you control several devices at once. Create your groups here.',
      'Mit einer Gruppe steuerst du mehrere Geräte gleichzeitig. Hier kannst du deine Gruppen erstellen.',
    ],
    notfound_timer: [
      'Pizza in the oven? A timer can change your light as soon as it is ready.',
      'Pizza im Ofen? Ein Timer kann dein Licht ändern, sobald sie fertig ist.',
    ],
    notfound_routine: [
      'Routines help you plan your day. Let your lamps wake you up in the morning, for example.',
      'Routinen helfen dir, deinen Tag zu planen. Lass dich zum Beispiel morgens von deinen Lampen wecken.',
    ],
    notfound_automation: [
      'Automations do the work for you. Let your lamps light up at sunset, for example.',
      'Automationen nehmen dir Arbeit ab. Lass deine Lampen zum Beispiel bei Sonnenuntergang angehen.',
    ],
    notfound_subtitle: ['No device found', 'Kein Gerät gefunden'],
    searching_instruction: [
      'This can take a moment. Please keep your phone close to the device.',
      'Das kann einen Moment dauern. Bleib mit deinem Handy bitte in der Nähe des Geräts.',
    ],
    searching_popup: ['Searching for new devices', 'Neue Geräte werden gesucht'],
    searching_subtitle: ['Searching for your device', 'Dein Gerät wird gesucht'],
    search_manually: ['Connect manually', 'Manuell verbinden'],
    search_manually_instructions: [
      'Open the Wi-Fi settings of your phone and join the network of your device. Then come back to the app.',
      'Öffne die WLAN-Einstellungen deines Handys und verbinde dich mit dem Netzwerk deines Geräts. Kehre danach in die App zurück.',
    ],
  },
  widget: {
    color: ['Color', 'Farbe'],
    effects: ['Effects', 'Effekte'],
    temperature: ['Whites', 'Weißtöne'],
    overview: ['Overview', 'Übersicht'],
    scenes: ['Scenes', 'Szenen'],
    light: ['Light', 'Licht'],
    statistic: ['Statistics', 'Statistik'],
    light_effects: ['Light effects', 'Lichteffekte'],
  },
} as const satisfies TextTree;
