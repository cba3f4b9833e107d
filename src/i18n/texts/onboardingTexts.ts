import { getBuildSetting } from '#/platform/buildSettings';
import type { TextPair, TextTree } from './textTree';

const accessPointPassword = getBuildSetting('ACCESS_POINT_PWD') ?? '';

const switchOffAndOn: TextPair = [
  'Please switch your device off and on again and try once more.',
  'Bitte schalte dein Gerät aus und wieder ein und versuche es noch einmal.',
];
const checkInternet: TextPair = [
  'Please make sure that your phone is connected to the internet and try again.',
  'Bitte stelle sicher, dass dein Handy mit dem Internet verbunden ist, und versuche es noch einmal.',
];

export const onboardingTexts = {
  onboarding: {
    connect_device: ['Connect device', 'Gerät verbinden'],
    error_connecting_access_point: [
      'We could not connect to your device (OE-APC). You have these options:',
      'Wir konnten uns nicht mit deinem Gerät verbinden (OE-APC). Du hast diese Möglichkeiten:',
    ],
    error_while_configuring_wifi: [
      'Your phone could not join the Wi-Fi of your device (OE-WFC). You have these options:',
      'Dein Handy konnte sich nicht mit dem WLAN deines Geräts verbinden (OE-WFC). Du hast diese Möglichkeiten:',
    ],
    error_while_geting_wifi_ssid: [
      'We could not find out which Wi-Fi you use. Please connect your phone to your home Wi-Fi and try again.',
      'Wir konnten dein WLAN nicht erkennen. Bitte verbinde dein Handy mit deinem WLAN zuhause und versuche es noch einmal.',
    ],
    error_connecting_access_point_instructions: [
      `Put your device into *connection mode* and try again.#Open the Wi-Fi settings of your phone and join the network that begins with *TOVRA* (password: *${accessPointPassword}*). Then start the setup again.`,
      `Versetze dein Gerät in den *Verbindungsmodus* und versuche es noch einmal.#Öffne die WLAN-Einstellungen deines Handys und verbinde dich mit dem Netzwerk, das mit *TOVRA* beginnt (Passwort: *${accessPointPassword}*). Starte danach die Einrichtung neu.`,
    ],
    error_connect_tcp: switchOffAndOn,
    error_create_keys: switchOffAndOn,
    error_default: [
      'Your device could not be set up. Please try again.',
      'Dein Gerät konnte nicht eingerichtet werden. Bitte versuche es noch einmal.',
    ],
    error_device_in_use: [
      'The device we found claims to be one of yours, which still works. We changed nothing. To set yours up again, please reset it first.',
      'Das gefundene Gerät gibt sich als eines von deinen aus, das noch funktioniert. Wir haben nichts geändert. Möchtest du deines neu einrichten, setze es bitte zuerst zurück.',
    ],
    error_fetching_mqtt: checkInternet,
    error_force_wifi: switchOffAndOn,
    error_get_device_info: switchOffAndOn,
    error_location_permission: [
      'Please allow the app to use your location in the settings of your phone. Otherwise it cannot find your device.',
      'Bitte erlaube der App in den Einstellungen deines Handys, deinen Standort zu nutzen. Sonst kann sie dein Gerät nicht finden.',
    ],
    error_location_service: [
      'Please turn on the location service of your phone and try again.',
      'Bitte schalte die Standortdienste deines Handys ein und versuche es noch einmal.',
    ],
    error_no_socket: checkInternet,
    error_device_timeout: checkInternet,
    error_message_type: checkInternet,
    error_request_wifi_scan: switchOffAndOn,
    error_send_data: switchOffAndOn,
    error_stop_force_wifi: switchOffAndOn,
    error_wifi_crendentials: [
      'Your device could not join your Wi-Fi. Please check the Wi-Fi name and password and try again.',
      'Dein Gerät konnte sich nicht mit deinem WLAN verbinden. Bitte prüfe WLAN-Name und Passwort und versuche es noch einmal.',
    ],
    error_firmware_update: [
      'The update of your device failed. Please leave it switched on and try again.',
      'Das Update deines Geräts ist fehlgeschlagen. Bitte lass es eingeschaltet und versuche es noch einmal.',
    ],
    finish_setup: ['Finish setup', 'Einrichtung abschließen'],
    process_break_warning: [
      'If you stop now, you may have to reset your new device to its factory settings before you can set it up again.',
      'Wenn du jetzt abbrichst, musst du dein neues Gerät vielleicht auf die Werkseinstellungen zurücksetzen, bevor du es wieder einrichten kannst.',
    ],
    reconnect_wifi_timeout_info: [
      'Your phone is still connected to your device.#Open the Wi-Fi settings of your phone and *connect to your home Wi-Fi*.#Then come back and tap "Next".',
      'Dein Handy ist noch mit deinem Gerät verbunden.#Öffne die WLAN-Einstellungen deines Handys und *verbinde dich mit deinem WLAN zuhause*.#Kehre danach zurück und tippe auf „Weiter“.',
    ],
    reset_device: ['Connection mode', 'Verbindungsmodus'],
    reset_device_paragraph: [
      'Reset your device so that it can be found.',
      'Setze dein Gerät zurück, damit es gefunden werden kann.',
    ],
    retry_search: ['Search again', 'Erneut suchen'],
    start_search: ['Start search', 'Suche starten'],
    updates: ['Updates', 'Updates'],
    updating: ['Updating your device', 'Dein Gerät wird aktualisiert'],
    timeout_subtitle: ['Back to your Wi-Fi', 'Zurück in dein WLAN'],
    title: ['Device setup', 'Geräteeinrichtung'],
    try_again: ['Try again', 'Erneut versuchen'],
    select_wifi: ['Select Wi-Fi', 'WLAN auswählen'],
    select_wifi_paragraph: [
      'Choose the Wi-Fi that your device should use.',
      'Wähle das WLAN aus, das dein Gerät nutzen soll.',
    ],
    connecting_subtitle: ['Connecting to your device', 'Verbindung zum Gerät wird hergestellt'],
    reconnect_subtitle: ['Going back to your Wi-Fi', 'Zurück in dein WLAN'],
    device_connect_subtitle: ['Checking the connection', 'Verbindung wird geprüft'],
    skip: ['Skip', 'Überspringen'],
    update_info: [
      'We are installing the latest version. This can take a few minutes. Please leave your device switched on.',
      'Wir installieren die neueste Version. Das kann ein paar Minuten dauern. Bitte lass dein Gerät eingeschaltet.',
    ],
    bluetooth_connected: ['Connected to device', 'Bluetooth-Verbindung steht'],
    bluetooth_connect_error: ['Connect to device error', 'Verbindung zum Gerät fehlgeschlagen'],
    bluetooth_pop_error: ['Get pop error', 'Das Gerät konnte nicht geprüft werden'],
    help: ['Do you need help?', 'Brauchst du Hilfe?'],
    header: ['Device setup', 'Geräteeinrichtung'],
    factory_reset_info: [
      'New devices are in connection mode when you unpack them. If yours is not, we show you *here* how to turn it on.\nPlease turn on Wi-Fi and Bluetooth on your phone.',
      'Neue Geräte sind ab Werk im Verbindungsmodus. Wie du ihn von Hand einschaltest, zeigen wir dir *hier*.\nBitte schalte WLAN und Bluetooth an deinem Handy ein.',
    ],
    notice: ["Don't show this notice again", 'Hinweis nicht mehr anzeigen'],
    reset_device_step_1: ['', ''],
    reset_device_step_2_A: ['', ''],
    reset_device_step_2_B: ['', ''],
    reset_device_step_3: ['', ''],
  },
  pairing: {
    add_device_to_room: ['Add device to a room', 'Gerät einem Raum hinzufügen'],
    connect_text: ['Your device is being connected', 'Dein Gerät wird verbunden'],
    credentials_instruction: [
      'Enter the Wi-Fi that your device should use.',
      'Gib das WLAN ein, das dein Gerät nutzen soll.',
    ],
    credentials_ssid: {
      title: ['Wi-Fi name', 'WLAN-Name'],
      required: ['Please enter the name of your Wi-Fi', 'Bitte gib den Namen deines WLANs ein'],
    },
    credentials_manual_ssid: {
      title: [
        'Your Wi-Fi is not in the list? Enter its name.',
        'Dein WLAN ist nicht dabei? Gib den Namen ein.',
      ],
      required: ['Please enter the name of your Wi-Fi', 'Bitte gib den Namen deines WLANs ein'],
      placeholder: ['Wi-Fi name', 'WLAN-Name'],
      select: ['Use this Wi-Fi', 'Dieses WLAN nutzen'],
    },
    credentials_password: {
      title: ['Wi-Fi password', 'WLAN-Passwort'],
      required: ['Please enter the password of your Wi-Fi', 'Bitte gib das Passwort deines WLANs ein'],
      min: ['min {{min}} characters', 'min. {{min}} Zeichen'],
      max: ['max {{max}} characters', 'max. {{max}} Zeichen'],
    },
    credentials_save: ['Remember Wi-Fi', 'WLAN merken'],
    error_cta: ['Try again', 'Erneut versuchen'],
    error_text: ['We could not connect to your device.', 'Wir konnten uns nicht mit deinem Gerät verbinden.'],
    subtitle: ['Connect device', 'Gerät verbinden'],
    success_subtitle: ['All done!', 'Geschafft!'],
    success_text: ['Your device is ready. Have fun!', 'Dein Gerät ist bereit. Viel Spaß damit!'],
  },
} as const satisfies TextTree;
