import { getBuildSetting } from '#/platform/buildSettings';
import type { TextPair, TextTree } from './textTree';

const website = getBuildSetting('WEBSITE_URL') ?? '';
const helpPage = (en: string, de: string): TextPair => [`${website}${en}`, `${website}${de}`];

export const vacuumTexts = {
  cleaning_mode: {
    header: ['PUVRA MODE', 'PUVRA-MODUS'],
    smart: {
      title: ['Smart Puvr', 'Smart Puvr'],
      description: ['Finds its own way through all rooms.', 'Findet selbst den Weg durch alle Räume.'],
    },
    surface: {
      title: ['Surface', 'Fläche'],
      description: ['Cleans the floor in even lanes.', 'Reinigt den Boden in gleichmäßigen Bahnen.'],
    },
    surface_eco: {
      title: ['Surface Eco', 'Fläche Eco'],
      description: [
        'Cleans in even lanes and saves battery.',
        'Reinigt in gleichmäßigen Bahnen und spart Akku.',
      ],
    },
    spot: {
      title: ['Spot', 'Punkt'],
      description: ['Cleans one spot thoroughly.', 'Reinigt eine Stelle gründlich.'],
    },
    edge: {
      title: ['Corners & Edges', 'Ecken & Kanten'],
      description: ['Cleans along walls and furniture.', 'Reinigt entlang von Wänden und Möbeln.'],
    },
  },
  suction_power: {
    header: ['SUCTION POWER', 'SAUGLEISTUNG'],
    maxx: {
      title: ['Storm', 'Sturm'],
      description: [
        'Full power for carpets and stubborn dirt.',
        'Volle Kraft für Teppiche und groben Schmutz.',
      ],
    },
    max: {
      title: ['Gust', 'Böe'],
      description: ['Extra power for short carpets.', 'Mehr Kraft für kurze Teppiche.'],
    },
    default: {
      title: ['Breeze', 'Brise'],
      description: ['The right power for every day.', 'Die richtige Kraft für jeden Tag.'],
    },
    eco: {
      title: ['Eco', 'Eco'],
      description: ['Quiet and easy on the battery.', 'Leise und sparsam.'],
    },
  },
  vacuum: {
    commands: {
      find: {
        default: ['Find', 'Suchen'],
        with_device: ['Find {{deviceName}}', '{{deviceName}} suchen'],
      },
      dock: ['Dock', 'Andocken'],
      remote: ['Remote', 'Steuern'],
      forward: ['Drive forward', 'Vorwärts fahren'],
      back: ['Drive back', 'Rückwärts fahren'],
      right: ['Turn right', 'Nach rechts drehen'],
      left: ['Turn left', 'Nach links drehen'],
      cleaning_restart: ['Restart Cleaning', 'Reinigung neu starten'],
      reset_counter: ['Reset runtime', 'Laufzeit zurücksetzen'],
      reset_history: ['Delete List', 'Liste löschen'],
    },
    error: {
      cliff: {
        summary: ['Sensor dirty', 'Sensor verschmutzt'],
        detail: ['Please clean all sensors and restart.', 'Bitte reinige alle Sensoren und starte erneut.'],
        webpage: helpPage('/puvra/error/sensor', '/puvra/fehler/sensor'),
      },
      bumper: {
        summary: ['Bumper fixed', 'Stoßfänger klemmt'],
        detail: [
          'Please check if the bumper is flexible and start again.',
          'Bitte prüfe, ob der Stoßfänger beweglich ist, und starte erneut.',
        ],
        webpage: helpPage('/puvra/error/bumper', '/puvra/fehler/bumper'),
      },
      wheel: {
        summary: ['Wheels blocked', 'Räder blockiert'],
        detail: [
          'Please check if the wheels are blocked. Clean them and start again.',
          'Bitte prüfe, ob die Räder blockiert sind. Reinige sie und starte erneut.',
        ],
        webpage: helpPage('/puvra/error/wheels', '/puvra/fehler/räder'),
      },
      brush: {
        summary: ['Brush error', 'Bürstenfehler'],
        detail: [
          'Please check and clean the side brush and start again.',
          'Bitte prüfe und reinige die Seitenbürste und starte erneut.',
        ],
        webpage: helpPage('/puvra/error/side-brush', '/puvra/fehler/seitenbürste'),
      },
      fan: {
        summary: ['Airflow disturbed', 'Luftstrom gestört'],
        detail: [
          'Please empty the dust container and clean the filter.',
          'Bitte leere den Staubbehälter und reinige den Filter.',
        ],
        webpage: helpPage('/puvra/error/fan', '/puvra/fehler/luftfluss'),
      },
      roller_brush: {
        summary: ['Brush error', 'Bürstenfehler'],
        detail: [
          'Please check and clean the main brush and start again.',
          'Bitte prüfe und reinige die Hauptbürste und starte erneut.',
        ],
        webpage: helpPage('/puvra/error/main-brush', '/puvra/fehler/hauptbürste'),
      },
      low_power: {
        summary: ['Low battery', 'Akku schwach'],
        detail: [
          'Please send your PUVRA back to the charging station.',
          'Bitte schicke deinen PUVRA zurück zur Ladestation.',
        ],
        webpage: helpPage('/puvra/error/battery', '/puvra/fehler/akku'),
      },
      gyro_error: {
        summary: ['Fall protection activated', 'Fallschutz aktiviert'],
        detail: [
          'Please put your PUVRA on the ground and start again.',
          'Bitte stelle deinen PUVRA auf den Boden und starte erneut.',
        ],
        webpage: helpPage('/puvra/error/fall-protection', '/puvra/fehler/fallschutz'),
      },
      no_dust_bin: {
        summary: ['Dust container missing', 'Staubbehälter fehlt'],
        detail: [
          'Please insert the dust container and start again.',
          'Bitte setze den Staubbehälter ein und starte erneut.',
        ],
        webpage: helpPage('/faq', '/faq'),
      },
      give_up: {
        summary: ['Cleaning given up', 'Reinigung abgebrochen'],
        detail: [
          'Your PUVRA could not get any further. Please put it in a free spot and start again.',
          'Dein PUVRA kam nicht weiter. Bitte stelle ihn an eine freie Stelle und starte erneut.',
        ],
        webpage: helpPage('/faq', '/faq'),
      },
      unknown: {
        summary: ['Unknown Error', 'Unbekannter Fehler'],
        detail: ['', ''],
        webpage: helpPage('/faq', '/faq'),
      },
    },
    warning: {
      dust_tank: {
        summary: ['Empty Tank', 'Behälter leeren'],
        detail: [
          'The dust container is full. Please empty it.',
          'Der Staubbehälter ist voll. Bitte leere ihn.',
        ],
      },
    },
    status_info: {
      docking: ['Back to Dock', 'Zurück zur Station'],
      charging: ['Charging', 'Lädt'],
      charging_completed: ['Charging completed', 'Vollständig geladen'],
      error: ['Error occured', 'Fehler aufgetreten'],
      cleaning: ['Cleaning', 'Reinigt'],
      standby: ['Standby', 'Standby'],
    },
  },
  vacuum_settings: {
    history: {
      title: ['History', 'Verlauf'],
      clock: ["o'clock", 'Uhr'],
      min: ['min', 'Min.'],
    },
    notifications: {
      title: ['Push Notification', 'Push-Mitteilungen'],
      info: [
        'We will send you a push notification for the activated topics if a problem occurs, so you will always be up to date.',
        'Wir schicken dir zu den aktivierten Themen eine Mitteilung, wenn ein Problem auftritt. So bist du immer auf dem Laufenden.',
      ],
      activities: ['Activities', 'Aktivitäten'],
      errors: ['Cleaning errors', 'Fehler bei der Reinigung'],
      warnings: ['Warnings', 'Warnungen'],
    },
    care_maintenance: {
      title: ['Care & Maintenance', 'Pflege & Wartung'],
      hours_used: ['Total runtime', 'Gesamtlaufzeit'],
      hours_remaining: ['Remaining hours', 'Verbleibende Stunden'],
      quality: ['Condition', 'Zustand'],
      rollingbrush: {
        title: ['Main Brush', 'Hauptbürste'],
        shopText: ['Order main brush', 'Hauptbürste bestellen'],
        description: [
          'Take out the main brush and remove hair and threads. Clean the bristles and the bearings with the cleaning tool.\nReplace the main brush after 300 hours.',
          'Nimm die Hauptbürste heraus und entferne Haare und Fäden. Reinige die Borsten und die Lager mit dem Reinigungswerkzeug.\nTausche die Hauptbürste nach 300 Stunden aus.',
        ],
      },
      sidebrush: {
        title: ['Side Brushes', 'Seitenbürsten'],
        shopText: ['Order side brushes', 'Seitenbürsten bestellen'],
        description: [
          'Pull off the side brushes, remove hair and wipe them with a damp cloth.\nReplace the side brushes after 200 hours.',
          'Ziehe die Seitenbürsten ab, entferne Haare und wische sie mit einem feuchten Tuch ab.\nTausche die Seitenbürsten nach 200 Stunden aus.',
        ],
      },
      filter: {
        title: ['Filter', 'Filter'],
        shopText: ['Order filter', 'Filter bestellen'],
        description: [
          'Take the filter out of the dust container and tap it clean.\nReplace the filter after 150 hours.',
          'Nimm den Filter aus dem Staubbehälter und klopfe ihn aus.\nTausche den Filter nach 150 Stunden aus.',
        ],
      },
      sensor: {
        title: ['Sensors', 'Sensoren'],
        shopText: ['Order cleaning cloth', 'Reinigungstuch bestellen'],
        description: [
          'Wipe the sensors with a soft, dry cloth.',
          'Wische die Sensoren mit einem weichen, trockenen Tuch ab.',
        ],
      },
      battery: {
        title: ['Battery', 'Akku'],
        shopText: ['Order battery', 'Akku bestellen'],
        description: [
          'Leave your Puvra on its charging station when it is not in use.',
          'Lass deinen Puvra auf der Ladestation stehen, wenn du ihn nicht brauchst.',
        ],
      },
      care_kit: {
        title: ['Replacement set', 'Ersatzteil-Set'],
        shopText: ['View replacement set', 'Ersatzteil-Set ansehen'],
        description: [
          'Brushes and filters that fit your Puvra, in one set.',
          'Bürsten und Filter passend zu deinem Puvra, in einem Set.',
        ],
      },
    },
    wipe_mode_notes: [
      'Only fill the tank with clear water and take it off after wiping.',
      'Fülle nur klares Wasser in den Tank und nimm ihn nach dem Wischen ab.',
    ],
    technical_informations: ['Technical informations', 'Technische Informationen'],
    // Shorter care hints, which only exist in German.
    care_maintenance_description: {
      mainBrush: ['', ''],
      sideBrush: ['', 'Seitenbürsten abziehen und feucht abwischen.'],
      filter: ['', 'Filter herausnehmen und ausklopfen.'],
      sensor: ['', 'Sensoren mit einem trockenen Tuch abwischen.'],
      battery: ['', 'Puvra auf der Ladestation stehen lassen.'],
    },
  },
} as const satisfies TextTree;
