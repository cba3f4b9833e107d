import type { TextTree } from './textTree';

/** Texts that only screen readers use: the names of pictures that can be pressed, and what a press does. */
export const spokenTexts = {
  spoken: {
    icon: ['icon', 'Symbol'],
    slider: ['slider', 'Schieberegler'],
    text_input: ['text input', 'Textfeld'],
    password: ['password', 'Passwort'],
    shows_password: ['shows or hides password', 'zeigt oder verbirgt das Passwort'],

    loading: ['loading', 'Wird geladen'],
    saving: ['saving', 'Wird gespeichert'],
    saved: ['Changes saved', 'Änderungen gespeichert'],
    removed: ['Removed', 'Entfernt'],
    news: ['{{name}}, {{number}} new', '{{name}}, {{number}} neu'],

    name: ['Name', 'Name'],
    away: ['not reachable', 'nicht erreichbar'],
    connecting: ['connecting', 'wird verbunden'],
    partly_away: ['some devices not reachable', 'manche Geräte nicht erreichbar'],

    back: ['back', 'Zurück'],
    close: ['close', 'Schließen'],
    delete: ['delete', 'Löschen'],
    settings: ['settings', 'Einstellungen'],
    copy: ['copy', 'Kopieren'],
    undo: ['undo', 'Rückgängig'],
    backspace: ['backspace', 'Letzte Ziffer löschen'],
    play: ['play', 'Abspielen'],
    pause: ['pause', 'Pause'],
    switch_view: ['switch view', 'Ansicht wechseln'],

    rgb: ['red, green, blue', 'Rot, Grün, Blau'],
    color_wheel: ['color wheel', 'Farbkreis'],
    color: ['{{name}}, {{hue}}°, {{saturation}} %', '{{name}}, {{hue}}°, {{saturation}} %'],
    colors: {
      white: ['white', 'Weiß'],
      red: ['red', 'Rot'],
      orange: ['orange', 'Orange'],
      yellow: ['yellow', 'Gelb'],
      green: ['green', 'Grün'],
      turquoise: ['turquoise', 'Türkis'],
      blue: ['blue', 'Blau'],
      violet: ['violet', 'Violett'],
      pink: ['pink', 'Pink'],
    },

    play_it: ['play {{name}}', '{{name}} abspielen'],
    pause_it: ['pause {{name}}', '{{name}} anhalten'],
    stop_it: ['stop {{name}}', '{{name}} beenden'],
    edit_it: ['edit {{name}}', '{{name}} bearbeiten'],
    delete_it: ['delete {{name}}', '{{name}} löschen'],
    menu_of: ['menu {{name}}', 'Menü von {{name}}'],

    activates: ['activates {{name}}', 'aktiviert {{name}}'],
    selects: ['selects {{name}}', 'wählt {{name}} aus'],
    ticks: ['selects or deselects {{name}}', 'wählt {{name}} aus oder ab'],
    leads_to: ['navigates to {{name}}', 'führt zu {{name}}'],
    room_icons: ['navigates to room icons!', 'führt zu den Symbolen für Räume'],
    swipeout_button: ['swipeout button', 'Taste neben der Zeile'],
  },
} as const satisfies TextTree;
