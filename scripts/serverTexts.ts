import { builtInTexts, type Locale, type TranslationTable, tableOf } from '../src/i18n/tables.ts';
import type { TextTree } from '../src/i18n/texts/textTree.ts';
import { getBuildSetting } from '../src/platform/buildSettings.ts';

const website = (path: string) => `${getBuildSetting('WEBSITE_URL') ?? ''}${path}`;

/** Texts that are not built into the app, but come only from the translation server. */
const serverTexts = {
  Loop: ['Loop', 'Wiederholen'],
  common: {
    note: ['Please note{{exclamation}}', 'Bitte beachten{{exclamation}}'],
    understood: ['Got it', 'Verstanden'],
    view_details: ['View details', 'Details ansehen'],
    redeem_unlocked: ['Your reward is ready', 'Deine Prämie ist bereit'],
    redeem_available_in: ['Waiting time', 'Wartezeit'],
    redeem_now: ['Redeem now', 'Jetzt einlösen'],
    locked: ['Locked', 'Gesperrt'],
  },
  scene: { title: ['Scene', 'Szene'] },
  music_sync: {
    music_sync_enabled: [
      'Music Sync is turned off for your account.',
      'Die Musik-Synchronisierung ist für dein Konto ausgeschaltet.',
    ],
  },
  air_puvra: {
    note_text: [
      'Take the filter out of its *plastic wrapping* before you switch on your Air Puvra. Leave at least *30\u00A0cm* of space around it and never cover the air outlet.',
      'Nimm den Filter aus der *Plastikfolie*, bevor du deinen Air Puvra einschaltest. Lass rundherum mindestens *30\u00A0cm* Platz und decke den Luftauslass nie ab.',
    ],
    registered_filters: ['Registered filters', 'Registrierte Filter'],
    valid_until: ['Valid until {{date}}', 'Gültig bis {{date}}'],
    filter_replacement: {
      overline: ['Filter change', 'Filterwechsel'],
      '6_year_loyalty_program': ['6-year loyalty program', '6-Jahre-Treueprogramm'],
      air_filter_detected: ['Air filter recognized', 'Luftfilter erkannt'],
      filter_detected_paragraph: [
        'Insert the new filter into your Air Puvra and close the cover.',
        'Setze den neuen Filter in deinen Air Puvra ein und schließe den Deckel.',
      ],
      loyalty_program_paragraph: [
        'Register 8 original filters and get a new Air Puvra for free after 6 years.',
        'Registriere 8 Originalfilter und erhalte nach 6 Jahren einen neuen Air Puvra geschenkt.',
      ],
      view_details_link: [website('/pages/loyalty-program'), website('/pages/treueprogramm')],
      filter_registration_completed: ['Filter registered', 'Filter registriert'],
      filter_registration_completed_paragraph: [
        'Filters to go until your reward: {{remaining_filters}}\nDays to go: {{remaining_days}}',
        'Filter bis zu deiner Prämie: {{remaining_filters}}\nNoch verbleibende Tage: {{remaining_days}}',
      ],
    },
  },
  onboarding: {
    unsupported_device_headline_tovra_pet: [
      'This device has its own app',
      'Dieses Gerät hat eine eigene App',
    ],
    unsupported_device_paragraph_tovra_pet: [
      'We found a device that you set up and control with the Tovra-Pet app.',
      'Wir haben ein Gerät gefunden, das du mit der Tovra-Pet-App einrichtest und steuerst.',
    ],
    unsupported_device_instruction_tovra_pet: [
      'Download the Tovra-Pet app to go on.',
      'Lade die Tovra-Pet-App herunter, um fortzufahren.',
    ],
    download_tovra_pet: ['Download Tovra-Pet', 'Tovra-Pet herunterladen'],
    search_again: ['Search again', 'Erneut suchen'],
  },
  vacuum: {
    warning: {
      unknown: {
        summary: ['Your Puvra needs attention', 'Dein Puvra braucht dich'],
        detail: ['Please check your Puvra.', 'Bitte sieh nach deinem Puvra.'],
      },
    },
  },
} as const satisfies TextTree;

function merge(table: TranslationTable, more: TranslationTable): TranslationTable {
  const merged = { ...table };
  for (const [name, node] of Object.entries(more)) {
    const present = merged[name];
    merged[name] = typeof node === 'object' && typeof present === 'object' ? merge(present, node) : node;
  }
  return merged;
}

/** Returns the complete texts of a language, as the translation server sends them. */
export const serverTable = (locale: Locale): TranslationTable =>
  merge(tableOf(builtInTexts, locale), tableOf(serverTexts, locale));
