import type { TextTree } from './textTree';

export const placeTexts = {
  room: {
    add_room: ['Add new room', 'Neuen Raum hinzufügen'],
    confirm_text: ['Do you really want to delete this room?', 'Willst du diesen Raum wirklich löschen?'],
    edit: {
      headline: ['Edit room', 'Raum bearbeiten'],
      name_input_label: ['Room name', 'Raumname'],
      remove_room: ['Remove room', 'Raum entfernen'],
      room: ['Edit room', 'Raum bearbeiten'],
      room_input_placeholder: ['e. g. Living room', 'z. B. Wohnzimmer'],
      save: ['Save room', 'Raum speichern'],
      select_devices: ['Select devices for room', 'Geräte für den Raum auswählen'],
      in_other_rooms: [
        'Other devices have a room already. You can change it in their settings.',
        'Andere Geräte haben schon einen Raum. Du änderst ihn in ihren Einstellungen.',
      ],
      paragraph: [
        'Add a few devices to {{roomName}} now.',
        'Füge „{{roomName}}“ jetzt ein paar Geräte hinzu.',
      ],
    },
    headlines: ['Rooms', 'Räume'],
    new: {
      headline: ['New room', 'Neuer Raum'],
      name_input_label: ['Room name', 'Raumname'],
      overline: ['Room', 'Raum'],
      room_input_placeholder: ['e. g. Living room', 'z. B. Wohnzimmer'],
      save: ['Save room', 'Raum speichern'],
    },
    overline: ['Room', 'Raum'],
    paragraph: [
      'Select a room you would like you smart home device to be added too.',
      'Wähle den Raum aus, zu dem dein Gerät gehören soll.',
    ],
    select_room: ['Select room', 'Raum auswählen'],
    deviceWithCount: ['{{count}} device', '{{count}} Gerät'],
    deviceWithCount_plural: ['{{count}} devices', '{{count}} Geräte'],
    settings: {
      fade_in: ['Switch On Room Transition', 'Übergang beim Einschalten'],
      fade_out: ['Switch Off Room Transition', 'Übergang beim Ausschalten'],
    },
    none: ['None', 'Keiner'],
  },
  rooms: {
    name_label: ['Room name', 'Raumname'],
    title: ['Rooms', 'Räume'],
  },
  location: {
    btn: ['Allow access', 'Zugriff erlauben'],
    description: [
      'Your location is used to search for devices, to read the name of your Wi-Fi, for the weather, and for automations at sunrise and sunset.',
      'Dein Standort wird genutzt, um Geräte zu suchen und den Namen deines WLANs zu lesen, für das Wetter und für Automationen bei Sonnenaufgang und Sonnenuntergang.',
    ],
    headline: ['Allow location access', 'Standortzugriff erlauben'],
    overline: ['Location', 'Standort'],
    paragraph: [
      'Your phone only lets the app find new devices nearby if it may use your location.',
      'Dein Handy lässt die App nur dann neue Geräte in der Nähe finden, wenn sie deinen Standort nutzen darf.',
    ],
    title: ['Locations', 'Standorte'],
    add_location: ['Add location', 'Standort hinzufügen'],
    name_input_label: ['Name', 'Name'],
    name_input_placeholder: ['e. g. Home', 'z. B. Zuhause'],
    name_input_error_missing: ['Please enter a name', 'Bitte gib einen Namen ein'],
    name_not_unique: [
      'You already have a location with this name',
      'Du hast schon einen Standort mit diesem Namen',
    ],
    add_new_location: ['Add new location', 'Neuen Standort hinzufügen'],
    edit_location: ['Edit location', 'Standort bearbeiten'],
    edit_location_overview: [
      'Change the name and the icon of your location here.',
      'Hier kannst du den Namen und das Symbol deines Standorts ändern.',
    ],
    error_name_char: ['Please enter at least 2 characters', 'Bitte gib mindestens 2 Zeichen ein'],
    error_name: ['Please enter a name', 'Bitte gib einen Namen ein'],
    error_icon: ['Please select an icon', 'Bitte wähle ein Symbol aus'],
    select_location: ['Select location', 'Standort auswählen'],
    select_location_icon: ['Select icon', 'Symbol auswählen'],
    confirm_delete: [
      'Do you really want to delete this location?',
      'Willst du diesen Standort wirklich löschen?',
    ],
    profile_Location_default: ['My home', 'Mein Zuhause'],
    profile_location_home: ['Home', 'Zuhause'],
    profile_location_office: ['Office', 'Büro'],
    profile_location_beach_house: ['Beach house', 'Strandhaus'],
  },
  outside: {
    description: ['With this feature you can:', 'Damit kannst du:'],
    feature1: [
      'Control your devices when you are not at home',
      'Deine Geräte steuern, wenn du nicht zuhause bist',
    ],
    feature2: ['Use voice assistants', 'Sprachassistenten nutzen'],
    feature3: ['Run automations', 'Automationen ausführen'],
    headline: ['Control from anywhere', 'Steuerung von unterwegs'],
    paragraph: [
      'Reach your devices through the Tovra cloud, wherever you are.',
      'Erreiche deine Geräte über die Tovra-Cloud, egal wo du bist.',
    ],
    skip: ['Not now', 'Nicht jetzt'],
    turn_off: ['Turn off', 'Ausschalten'],
    turn_on: ['Turn on', 'Einschalten'],
    warning: [
      'If you turn this off, you can only control your devices at home.',
      'Wenn du das ausschaltest, kannst du deine Geräte nur noch zuhause steuern.',
    ],
    warning_wlan: [
      'Your phone has to be in the same Wi-Fi as your devices.',
      'Dein Handy muss im selben WLAN sein wie deine Geräte.',
    ],
  },
  wifi: {
    description: [
      'Your devices and your phone have to be in the same Wi-Fi for the setup.',
      'Für die Einrichtung müssen deine Geräte und dein Handy im selben WLAN sein.',
    ],
    headline: ['Turn on Wi-Fi', 'WLAN einschalten'],
    overline: ['Wi-Fi', 'WLAN'],
    paragraph: [
      'Please connect your phone to your home Wi-Fi.',
      'Bitte verbinde dein Handy mit deinem WLAN zuhause.',
    ],
  },
} as const satisfies TextTree;
