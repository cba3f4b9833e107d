/*
 * Holds the texts of the "drinu" section as a tree whose leaves are pairs, English first and
 * German second. `tables.ts` spreads this object into the built-in texts, where `tableOf` takes
 * one side of each pair by its position. A screen then reaches a text by its path, so
 * "drinu:operations:night_mode:title" gives "Night mode" or "Nachtmodus". These texts fill in for
 * whatever a download lacks, so a change here stays invisible while a downloaded table has a text
 * at the same path.
 */
import type { TextTree } from './textTree';

/**
 * Keep the order in each pair, as swapped texts are still two strings but appear in the wrong
 * language. Names in double braces are filled in by i18next and must be the same on both sides:
 * `remaining_days` with `days` 5 gives "5 days remaining" or "Noch 5 Tage". Key names can't
 * contain ":" or ".", which separate sections and namespaces in a path. Number keys work as
 * strings, so "drinu:light_effects:2" finds "Rainbow Chase". Some texts, such as "New water
 * filter", stand under both `wizard` and `filter`, and changing one leaves the other as it is.
 */
export const drinuTexts = {
  drinu: {
    filter_lifetime: ['Filter life time', 'Lebensdauer des Filters'],
    remaining_days: ['{{days}} days remaining', 'Noch {{days}} Tage'],
    power_supply_operation: ['Mains operation', 'Netzbetrieb'],
    battery_operation: ['Battery operation', 'Akkubetrieb'],
    pets: ['Pets', 'Haustiere'],
    add_pet: ['Add pet', 'Haustier hinzufügen'],
    add_pets: ['Add pets', 'Haustiere hinzufügen'],
    proximity_sensor: ['Proximity sensor', 'Näherungssensor'],
    sensitivity: ['Sensitivity', 'Empfindlichkeit'],
    recording_intervals: ['Recording intervals', 'Aufzeichnungsintervalle'],
    recording_intervals_info: [
      'How often your Drinu records how much your pet drinks.',
      'So oft zeichnet dein Drinu auf, wie viel dein Haustier trinkt.',
    ],
    light_effect: ['Light effect', 'Lichteffekt'],
    select_light_effect: ['Select light effect', 'Lichteffekt auswählen'],
    water_temperature: ['Water temperature', 'Wassertemperatur'],
    water_temperature_info: [
      'Your Drinu warms the water up to this temperature.',
      'Dein Drinu wärmt das Wasser bis zu dieser Temperatur.',
    ],
    drinking_goal: ['Drinking goal', 'Trinkziel'],
    daily_drinking_goal: ['Daily drinking goal', 'Tägliches Trinkziel'],
    daily_drinking_goal_paragraph: [
      'How much should your pet drink each day?',
      'Wie viel soll dein Haustier jeden Tag trinken?',
    ],
    daily_water_intake_progress: [
      '{{current_consumption}} ml from {{drinking_goal}} ml',
      '{{current_consumption}} ml von {{drinking_goal}} ml',
    ],
    water_consumption: ['Water consumption', 'Wasserverbrauch'],
    tank_capacity_display: [
      '{{current_level_in_liters}} of {{max_level_in_liters}} liters',
      '{{current_level_in_liters}} von {{max_level_in_liters}} Litern',
    ],
    fresh_water_tank: ['Fresh water tank', 'Frischwassertank'],
    sewage_tank: ['Waste water tank', 'Abwassertank'],
    light_control_deactivated: ['Light control is off', 'Lichtsteuerung ist aus'],
    light_control_deactivated_info: [
      'You can control the light again when the night mode has ended.',
      'Du kannst das Licht wieder steuern, sobald der Nachtmodus beendet ist.',
    ],
    mode_control_deactivated: ['Mode control is off', 'Modussteuerung ist aus'],
    mode_control_deactivated_info: [
      'You can change the mode again when the night mode has ended.',
      'Du kannst den Modus wieder ändern, sobald der Nachtmodus beendet ist.',
    ],
    heat_control_deactivated: ['Heating is off', 'Heizung ist aus'],
    heat_control_deactivated_info: [
      'The water can only be heated while your Drinu is plugged in.',
      'Das Wasser kann nur erwärmt werden, wenn dein Drinu am Strom angeschlossen ist.',
    ],
    heat_up_water: ['Heat up water', 'Wasser erwärmen'],
    add_slot: ['Add time', 'Zeit hinzufügen'],
    wizard: {
      title: ['Set up Drinu', 'Drinu einrichten'],
      additional_functions: ['More from your Drinu', 'Mehr aus deinem Drinu'],
      additional_functions_paragraph: [
        'Your Drinu is connected. Set it up for your pet in a few steps.',
        'Dein Drinu ist verbunden. Richte ihn in wenigen Schritten für dein Haustier ein.',
      ],
      device_calibration: ['Device calibration', 'Gerätekalibrierung'],
      calibration: ['Calibration', 'Kalibrierung'],
      calibration_paragraph: [
        'Place your Drinu on an even surface and leave both tanks empty.',
        'Stelle deinen Drinu auf eine ebene Fläche und lass beide Tanks leer.',
      ],
      start_calibration: ['Start calibration', 'Kalibrierung starten'],
      device_is_being_calibrated: ['Calibrating', 'Kalibrierung läuft'],
      device_is_being_calibrated_paragraph: [
        'Please do not move your Drinu now.',
        'Bitte bewege deinen Drinu jetzt nicht.',
      ],
      calibration_completed: ['Calibration completed', 'Kalibrierung abgeschlossen'],
      calibration_completed_paragraph: [
        'Your Drinu now measures the water exactly.',
        'Dein Drinu misst das Wasser jetzt genau.',
      ],
      calibration_failed: ['Calibration failed', 'Kalibrierung fehlgeschlagen'],
      calibration_failed_paragraph: [
        'Please check that your Drinu stands even and that both tanks are empty. Then try again.',
        'Bitte prüfe, ob dein Drinu eben steht und beide Tanks leer sind. Versuche es dann noch einmal.',
      ],
      calibration_finished: ['All set', 'Alles bereit'],
      calibration_finished_paragraph: [
        'You can fill the fresh water tank now.',
        'Du kannst den Frischwassertank jetzt füllen.',
      ],
      complete_calibration: ['Finish calibration', 'Kalibrierung abschließen'],
      add_water_filter: ['Add water filter', 'Wasserfilter hinzufügen'],
      new_water_filter: ['New water filter', 'Neuer Wasserfilter'],
      new_water_filter_paragraph: [
        'Scan the QR code on your new water filter.',
        'Scanne den QR-Code auf deinem neuen Wasserfilter.',
      ],
      scan_qr_code: ['Scan QR code', 'QR-Code scannen'],
      enter_qr_code_manually: ['Enter code manually', 'Code von Hand eingeben'],
      need_help_bei_filter_change: [
        'Do you need help changing the filter?',
        'Brauchst du Hilfe beim Filterwechsel?',
      ],
      enter_code_manually: ['Enter code', 'Code eingeben'],
      enter_code_manually_paragraph: [
        'You will find the code next to the QR code on your filter.',
        'Den Code findest du neben dem QR-Code auf deinem Filter.',
      ],
      code_invalid: ['This code is not valid.', 'Dieser Code ist nicht gültig.'],
      code_should_be_32_chars_long: [
        'The code must be exactly 32 characters long. Please check and enter the correct code.',
        'Der Code muss genau 32 Zeichen lang sein. Bitte prüfe ihn und gib den richtigen Code ein.',
      ],
      code_should_be_chars_long: [
        'The code must be exactly {{length}} characters long. Please check and enter the correct code.',
        'Der Code muss genau {{length}} Zeichen lang sein. Bitte prüfe ihn und gib den richtigen Code ein.',
      ],
      confirm_code: ['Confirm code', 'Code bestätigen'],
      water_filter_recognized: ['Water filter recognized', 'Wasserfilter erkannt'],
      water_filter_recognized_paragraph: [
        'Your new water filter is registered.',
        'Dein neuer Wasserfilter ist registriert.',
      ],
      water_filter_recommendation: [
        'For clean water, please change the filter regularly.',
        'Für sauberes Wasser wechsle bitte regelmäßig den Filter.',
      ],
      water_filter_not_recognized: ['Water filter not recognized', 'Wasserfilter nicht erkannt'],
      water_filter_not_recognized_paragraph: [
        'Please scan the QR code again or enter the code manually.',
        'Bitte scanne den QR-Code noch einmal oder gib den Code von Hand ein.',
      ],
      insert_water_filter: ['Insert water filter', 'Wasserfilter einsetzen'],
      insert_water_filter_paragraph: [
        'Rinse the filter with clear water and insert it into the fresh water tank.',
        'Spüle den Filter mit klarem Wasser ab und setze ihn in den Frischwassertank ein.',
      ],
      auto_water_change: ['Automatic water change', 'Automatischer Wasserwechsel'],
      daily_water_change: ['Daily water change', 'Täglicher Wasserwechsel'],
      daily_water_change_paragraph: [
        'Your Drinu can change the water by itself once a day.',
        'Dein Drinu kann das Wasser einmal am Tag selbst wechseln.',
      ],
      water_change_confirm_text: [
        'Do you really want to change the water now?',
        'Willst du das Wasser wirklich jetzt wechseln?',
      ],
      change_time: ['Change time', 'Uhrzeit ändern'],
    },
    operations: {
      change_water: {
        title: ['Change water', 'Wasser wechseln'],
        description: ['Replaces the water in the bowl.', 'Tauscht das Wasser in der Schale aus.'],
      },
      drain_water: {
        title: ['Drain water', 'Wasser ablassen'],
        description: ['Empties the bowl.', 'Leert die Schale.'],
      },
      heat_up_water: {
        title: ['Heat up water', 'Wasser erwärmen'],
        description: ['Warms the water in the bowl.', 'Wärmt das Wasser in der Schale.'],
      },
      night_mode: {
        title: ['Night mode', 'Nachtmodus'],
        description: ['Keeps your Drinu quiet and dark.', 'Hält deinen Drinu leise und dunkel.'],
      },
      cleaning_mode: {
        title: ['Cleaning mode', 'Reinigungsmodus'],
        description: ['Cleans your Drinu from the inside.', 'Reinigt deinen Drinu von innen.'],
      },
      battery_mode_warning: {
        title: ['Battery operation', 'Akkubetrieb'],
        description: [
          'Some features are only available while your Drinu is plugged in.',
          'Manche Funktionen gibt es nur, wenn dein Drinu am Strom angeschlossen ist.',
        ],
      },
      modes: {
        fountain: {
          title: ['Spring', 'Quelle'],
          description: ['The water flows all the time.', 'Das Wasser fließt die ganze Zeit.'],
        },
        sensor: {
          title: ['Sensor', 'Sensor'],
          description: [
            'The water flows when your pet comes close.',
            'Das Wasser fließt, sobald dein Haustier näher kommt.',
          ],
        },
        manual_change_water: {
          title: ['Manual Change', 'Manueller Wechsel'],
          description: ['Changes the water once.', 'Wechselt das Wasser einmal.'],
        },
        drain_water: {
          title: ['Drain', 'Ablassen'],
          description: ['Empties the bowl.', 'Leert die Schale.'],
        },
      },
    },
    filter: {
      water_filter: ['Water filter', 'Wasserfilter'],
      new_water_filter: ['New water filter', 'Neuer Wasserfilter'],
      scan_new_filter_paragraph: [
        'Scan the QR code on your new filter before you insert it.',
        'Scanne den QR-Code auf deinem neuen Filter, bevor du ihn einsetzt.',
      ],
      fresh_water_filter: ['Fresh water filter', 'Frischwasserfilter'],
      days_remaining: ['{{days}} days remaining', 'Noch {{days}} Tage'],
      fresh_wasser_filter_exchange_info: [
        'It is recommended to replace the filter in the fresh water tank\nafter *{{days}} days*.',
        'Wir empfehlen dir, den Filter im Frischwassertank\nnach *{{days}} Tagen* zu wechseln.',
      ],
      order_new_filter: ['Order a new filter', 'Neuen Filter bestellen'],
      replace_filter: ['Replace filter', 'Filter wechseln'],
      scan_qr_code: ['Scan QR code', 'QR-Code scannen'],
      filter_replace_success: ['Filter replaced', 'Filter gewechselt'],
      filter_replace_success_paragraph: [
        'Your pet can enjoy clean water again.',
        'Dein Haustier kann wieder sauberes Wasser genießen.',
      ],
      complete_change: ['Finish', 'Wechsel abschließen'],
      water_filter_recognized_paragraph: [
        'Your new water filter is registered.',
        'Dein neuer Wasserfilter ist registriert.',
      ],
      insert_water_filter_paragraph: [
        'Rinse the filter with clear water and insert it into the fresh water tank.',
        'Spüle den Filter mit klarem Wasser ab und setze ihn in den Frischwassertank ein.',
      ],
      remainings_days_filter_change: ['{{days}} days - Replace filter!', '{{days}} Tage - Filter wechseln!'],
    },
    night_mode: {
      title: ['Night mode', 'Nachtmodus'],
      enable_night_mode: ['Enable night mode', 'Nachtmodus aktivieren'],
      water_circulation: ['Water circulation', 'Wasserumlauf'],
      start_time_info: [
        'From this time on your Drinu is quiet and dark.',
        'Ab dieser Uhrzeit ist dein Drinu leise und dunkel.',
      ],
      end_time_info: [
        'At this time your Drinu returns to its normal mode.',
        'Um diese Uhrzeit kehrt dein Drinu in den normalen Modus zurück.',
      ],
      refill_water: ['Refill water', 'Wasser nachfüllen'],
      deactivated: ['Night mode is off', 'Nachtmodus ist aus'],
      deactivated_paragraph: [
        'The night mode is not available in battery operation.',
        'Im Akkubetrieb gibt es keinen Nachtmodus.',
      ],
      light_control_not_available: [
        'The light stays off during the night mode.',
        'Im Nachtmodus bleibt das Licht aus.',
      ],
    },
    mode: {
      sensor_mode: ['Sensor mode', 'Sensormodus'],
      sensor_mode_paragraph: [
        'The water flows when your pet comes close.',
        'Das Wasser fließt, sobald dein Haustier näher kommt.',
      ],
      fountain_mode: ['Fountain mode', 'Brunnenmodus'],
      fountain_mode_paragraph: ['The water flows all the time.', 'Das Wasser fließt die ganze Zeit.'],
    },
    cleaning: {
      cleaning_mode: ['Cleaning mode', 'Reinigungsmodus'],
      cleaning_mode_paragraph: [
        'Your Drinu cleans itself from the inside. We will guide you through the preparation.',
        'Dein Drinu reinigt sich von innen. Wir führen dich durch die Vorbereitung.',
      ],
      fill_with_fresh_water: ['Fill in fresh water', 'Frisches Wasser einfüllen'],
      fill_with_fresh_water_paragraph: [
        'Fill the fresh water tank up to the mark.',
        'Fülle den Frischwassertank bis zur Markierung.',
      ],
      insufficient_water: ['Not enough water', 'Zu wenig Wasser'],
      insufficient_water_paragraph: [
        'Please fill up the fresh water tank to start the cleaning.',
        'Bitte fülle den Frischwassertank auf, um die Reinigung zu starten.',
      ],
      empty_sewage_tank: ['Empty waste water tank', 'Abwassertank leeren'],
      empty_sewage_tank_paragraph: [
        'Empty the waste water tank and put it back.',
        'Leere den Abwassertank und setze ihn wieder ein.',
      ],
      remove_filter_or_sponge: ['Remove filter and sponge', 'Filter und Schwamm entfernen'],
      remove_filter_or_sponge_paragraph: [
        'Take out the filter and the sponge so that they stay clean.',
        'Nimm Filter und Schwamm heraus, damit sie sauber bleiben.',
      ],
      insert_cleaning_tablet: ['Insert cleaning tablet', 'Reinigungstablette einlegen'],
      insert_cleaning_tablet_paragraph: [
        'Put one cleaning tablet into the fresh water tank.',
        'Lege eine Reinigungstablette in den Frischwassertank.',
      ],
      check_clean_and_waste_water_tanks: ['Check both tanks', 'Beide Tanks prüfen'],
      check_clean_and_waste_water_tanks_paragraph: [
        'Please make sure that both tanks are in place.',
        'Bitte stelle sicher, dass beide Tanks richtig sitzen.',
      ],
      cleaning_mode_start_info: [
        'The cleaning takes a few minutes. Please keep your pet away from the water.',
        'Die Reinigung dauert ein paar Minuten. Bitte halte dein Haustier so lange vom Wasser fern.',
      ],
      device_being_cleaned: ['Cleaning', 'Reinigung läuft'],
      device_being_cleaned_paragraph: [
        'Please leave your Drinu plugged in.',
        'Bitte lass deinen Drinu am Strom angeschlossen.',
      ],
      cleaning_completed: ['Cleaning completed', 'Reinigung abgeschlossen'],
      cleaning_completed_paragraph: [
        'Rinse both tanks with clear water and put the filter back in.',
        'Spüle beide Tanks mit klarem Wasser aus und setze den Filter wieder ein.',
      ],
      device_cleaned_now_ready: [
        'Your Drinu is clean and ready again.',
        'Dein Drinu ist sauber und wieder bereit.',
      ],
    },
    pet: {
      pets: ['Pets', 'Haustiere'],
      edit_pet: ['Edit pet', 'Haustier bearbeiten'],
      add_pet: ['Add pet', 'Haustier hinzufügen'],
      add_pets: ['Add pets', 'Haustiere hinzufügen'],
      invite_friends: ['Invite friends', 'Freunde einladen'],
      delete_pet_profile: ['Delete pet profile', 'Haustierprofil löschen'],
      delete_pet_profile_paragraph: [
        'Do you really want to delete this pet profile?',
        'Willst du dieses Haustierprofil wirklich löschen?',
      ],
    },
    automation: {
      trigger_label_drinu: ['Drinu as Trigger', 'Drinu als Auslöser'],
      action_label_drinu: ['Drinu as Action', 'Drinu als Aktion'],
      fresh_water_tank_empty: ['Fresh water tank empty', 'Frischwassertank leer'],
      dirty_water_tank_full: ['Waste water tank full', 'Abwassertank voll'],
      sensor_active: ['Sensor active', 'Sensor aktiv'],
      reached_drinking_goal: ['Drinking goal reached', 'Trinkziel erreicht'],
      reached_water_temperature_limit: ['Water temperature reached', 'Wassertemperatur erreicht'],
    },
    light_effects: {
      1: ['Peekaboo', 'Kuckuck'],
      2: ['Rainbow Chase', 'Regenbogenjagd'],
      3: ['Fireworks', 'Feuerwerk'],
      4: ['Party', 'Party'],
      5: ['Ice Flow', 'Eisfluss'],
      6: ['Laser Pulse', 'Laserpuls'],
      7: ['Wave Motion', 'Wellengang'],
      8: ['Ripple', 'Kräuselwellen'],
      9: ['Rhythm', 'Rhythmus'],
    },
  },
} as const satisfies TextTree;
