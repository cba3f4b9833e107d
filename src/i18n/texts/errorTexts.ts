import type { TextPair, TextTree } from './textTree';

const tryAgain: TextPair = [
  'Error occurred please try again!',
  'Es ist ein Fehler aufgetreten, bitte versuche es noch einmal!',
];
const teamKnows: TextPair = [
  'Error occurred please try again! The team has received a notification.',
  'Es ist ein Fehler aufgetreten, bitte versuche es noch einmal! Unser Team wurde benachrichtigt.',
];

/**
 * The texts of alerts, by the HTTP status of the cloud's response or by another reason.
 *
 * - 400 to 422: the cloud has refused a request. If the user is logged in, "passwordChanged" is shown instead of 401.
 * - 429: only shown for new automations.
 * - 500 and above: never shown. The app checks whether the cloud is up, and shows "userFriendly" instead.
 * - "default": a screen has crashed, or the reason is unknown.
 */
export const errorTexts = {
  error: {
    400: { title: ['Bad Request', 'Ungültige Anfrage'], message: tryAgain },
    401: {
      title: ['Unauthorized', 'Anmeldung fehlgeschlagen'],
      message: [
        'You have entered an incorrect e-mail or password',
        'Deine E-Mail-Adresse oder dein Passwort ist nicht richtig',
      ],
    },
    403: { title: ['Forbidden', 'Kein Zugriff'], message: tryAgain },
    404: { title: ['Not Found', 'Nicht gefunden'], message: tryAgain },
    405: { title: ['Method Not Allowed', 'Methode nicht erlaubt'], message: tryAgain },
    406: { title: ['Not Acceptable', 'Nicht akzeptiert'], message: tryAgain },
    408: { title: ['Request Timeout', 'Zeitüberschreitung der Anfrage'], message: tryAgain },
    409: { title: ['Conflict', 'Konflikt'], message: tryAgain },
    410: { title: ['Gone', 'Nicht mehr vorhanden'], message: tryAgain },
    412: { title: ['Precondition Failed', 'Voraussetzung nicht erfüllt'], message: tryAgain },
    413: { title: ['Payload Too Large', 'Anfrage zu groß'], message: tryAgain },
    418: { title: ["I'm a teapot", 'Ich bin eine Teekanne'], message: tryAgain },
    422: { title: ['Unprocessable Entity', 'Anfrage nicht verarbeitbar'], message: tryAgain },
    429: {
      title: ['Too Many Requests', 'Zu viele Anfragen'],
      message: [
        'Error occurred please try again! Many requests have been sent.',
        'Es ist ein Fehler aufgetreten, bitte versuche es noch einmal! Es wurden viele Anfragen gesendet.',
      ],
    },
    500: { title: ['Internal Server Error', 'Interner Serverfehler'], message: teamKnows },
    501: { title: ['Not Implemented', 'Nicht unterstützt'], message: teamKnows },
    502: { title: ['Bad Gateway', 'Fehlerhafte Serverantwort'], message: teamKnows },
    503: { title: ['Service Unavailable', 'Dienst nicht verfügbar'], message: teamKnows },
    504: { title: ['Gateway Timeout', 'Server antwortet nicht'], message: teamKnows },
    505: {
      title: ['HTTP Version Not Supported', 'HTTP-Version nicht unterstützt'],
      message: teamKnows,
    },
    507: { title: ['Insufficient Storage', 'Kein Speicherplatz mehr'], message: teamKnows },
    511: {
      title: ['Network Authentication Required', 'Anmeldung im Netzwerk erforderlich'],
      message: teamKnows,
    },
    default: {
      title: ['An unknow Error occurred', 'Ein unbekannter Fehler ist aufgetreten'],
      message: teamKnows,
      retry: ['Reload App', 'App neu laden'],
    },
    full: {
      title: ['No more fit', 'Mehr passen nicht'],
      message: [
        'There is no place for another one. Remove one that you no longer need, and try again.',
        'Es ist kein Platz mehr frei. Entferne etwas, das du nicht mehr brauchst, und versuche es noch einmal.',
      ],
    },
    userFriendly: {
      title: ['Houston, we got a problem', 'Houston, wir haben ein Problem'],
      message: [
        'We are having troubles talking with our services. Please try again later or if this occurs regularly, do not hesitate to contact our support.',
        'Wir haben gerade Schwierigkeiten mit unseren Diensten zu sprechen. Bitte versuch es später erneut. Falls das Problem bestehen bleibt, zögere nicht unseren Support zu kontaktieren.',
      ],
    },
    offline: {
      title: ['No internet connection', 'Keine Internetverbindung'],
      message: [
        'Check the Wi-Fi or mobile data of your phone and try again.',
        'Prüfe WLAN oder mobile Daten deines Handys und versuche es noch einmal.',
      ],
    },
    storage: {
      title: ['Your phone stores nothing', 'Dein Handy speichert nichts'],
      message: [
        'It may be full. Free some space, or what you change now can be gone when the app starts again.',
        'Vielleicht ist es voll. Schaffe Platz, sonst kann beim nächsten Start fehlen, was du jetzt änderst.',
      ],
    },
    passwordChanged: {
      title: ['Unauthorized', 'Bitte neu anmelden'],
      message: [
        'The password for this account may have been changed or reset. Please login again.',
        'Das Passwort für dieses Konto wurde möglicherweise geändert oder zurückgesetzt. Bitte logge dich erneut ein.',
      ],
    },
  },
} as const satisfies TextTree;
