import type { CSSProperties } from 'react';

/** Colours of the phone's own dialogs and notices. */
export interface PhoneColors {
  surface: string;
  text: string;
  accent: string;
  danger: string;
  line: string;
}

export interface PhoneTexts {
  lost: string;
  takenOver: string;
  takeBack: string;
  askForLocation: string;
  askForCamera: string;
  allow: string;
  refuse: string;
}

const LIGHT: PhoneColors = {
  surface: '#ffffff',
  text: '#1c1c1e',
  accent: '#0a5fc2',
  danger: '#c0271d',
  line: '#d8d8dc',
};
const DARK: PhoneColors = {
  surface: '#2c2c2e',
  text: '#f2f2f7',
  accent: '#7db8ff',
  danger: '#ff8a80',
  line: '#48484a',
};

const ENGLISH: PhoneTexts = {
  lost: 'The phone is not connected. Trying again …',
  takenOver: 'This phone is open in another window.',
  takeBack: 'Use it here',
  askForLocation: 'May this app use the location of your phone?',
  askForCamera: 'May this app use the camera of your phone?',
  allow: 'Allow',
  refuse: "Don't allow",
};
const GERMAN: PhoneTexts = {
  lost: 'Das Telefon ist nicht verbunden. Neuer Versuch …',
  takenOver: 'Dieses Telefon ist in einem anderen Fenster geöffnet.',
  takeBack: 'Hier verwenden',
  askForLocation: 'Darf diese App den Standort deines Telefons verwenden?',
  askForCamera: 'Darf diese App die Kamera deines Telefons verwenden?',
  allow: 'Erlauben',
  refuse: 'Nicht erlauben',
};

export const defaultColors = (isDark: boolean): PhoneColors => (isDark ? DARK : LIGHT);
export const defaultTexts = (locale = ''): PhoneTexts => (/^de\b/i.test(locale) ? GERMAN : ENGLISH);

export const colorVariables = (colors: PhoneColors): CSSProperties =>
  Object.fromEntries(Object.entries(colors).map(([name, color]) => [`--phone-${name}`, color]));
