import axe from 'axe-core';
import { i18n } from '#/i18n/i18n';

/*
 * Finds out what a screen reader would announce, and what would be wrong with that for a blind user whose app is in German.
 */

const CONTROLS =
  'button, a, input, textarea, [tabindex="0"], [role=button], [role=link], [role=checkbox], [role=switch], [role=slider], [role=tab]';
/** Controls and progress bars. Screen readers announce the names of both. */
const ANNOUNCED = `${CONTROLS}, [role=progressbar]`;

/** What is the same in every language: units, names of colour channels, addresses, and the ids of icons. */
const INTERNATIONAL = /\b(min|ms|CW|WW|HEX|AQI|FAQ)\b|\S+@\S+|\b(room|scene)_\w+/gi;

/** Switches the app to German, and puts marks around each of its own texts: «Speichern». All other texts are foreign. */
export async function markGermanTexts(): Promise<void> {
  i18n.use({ type: 'postProcessor', name: 'mark', process: (text: string) => text && `«${text}»` });
  i18n.options.postProcess = ['mark'];
  await i18n.changeLanguage('de');
}

/** Returns the beginning of a control's HTML. */
const startOf = (control: Element) => control.outerHTML.slice(0, 200);

const withoutMarks = (text: string) => text.replace(/[«»]/g, '');

/** Removes all marked texts. They may be nested, such as the name of a mode in a sentence. */
function withoutMarked(text: string): string {
  const rest = text.replace(/«[^«»]*»/g, ' ');
  return rest === text ? text : withoutMarked(rest);
}

/** Collects names that users have chosen, and texts from the cloud. Neither is translated by the app. */
function collectNames(value: unknown, key = ''): string[] {
  if (typeof value === 'string') {
    // Splits texts at their tags, because the label of a link is also announced alone.
    return key === 'en' ? [] : value.split(/<[^>]*>/).filter((text) => /^\p{Lu}/u.test(text));
  }
  if (typeof value !== 'object' || value === null) return [];
  return Object.entries(value).flatMap(([name, node]) => collectNames(node, name));
}

/** Returns the words of a text that are neither German nor one of the names. */
function findForeignWords(text: string, names: readonly string[]): string {
  const longestFirst = [...names].sort((one, other) => other.length - one.length);
  const rest = longestFirst.reduce((part, name) => part.replaceAll(name, ' '), withoutMarked(text));
  const foreignWords = rest.replace(INTERNATIONAL, ' ').match(/\p{L}{2,}/gu) ?? [];
  return foreignWords.join(' ');
}

/**
 * Returns what is wrong with the announcements of the current controls, such as `English (Save): "Save"`, each with the control's
 * HTML. Names that are part of the given data may be in any language.
 */
export function findFaultyControls({ exceptNamesIn }: { exceptNamesIn: unknown }): string[] {
  const names = [...new Set(collectNames(exceptNamesIn))];
  axe.setup(document.documentElement);
  const faults = [...document.querySelectorAll<HTMLElement>(ANNOUNCED)]
    .filter(isShown)
    .flatMap((control) => findFaults(control, names).map((fault) => `${fault} in ${startOf(control)}`));
  axe.teardown();
  return [...faults, ...findNestedControls()];
}

function findFaults(control: HTMLElement, names: readonly string[]): string[] {
  const read = (attribute: string) => control.getAttribute(attribute) ?? '';
  // Screen readers announce these three texts. Missing ones are empty.
  const name: string = axe.commons.text.accessibleText(control);
  const description =
    document.getElementById(read('aria-describedby'))?.textContent || read('aria-description');
  const value = read('aria-valuetext') || read('placeholder');
  const announced = [name, description, value].filter(Boolean).join(', ');

  // A link in the middle of a German sentence counts as German, because the marks are around the whole sentence.
  const sentence = control.role === 'link' ? control.parentElement?.textContent : undefined;
  const isGerman = sentence?.includes('«') && !findForeignWords(sentence, names);
  const englishWords = isGerman ? '' : findForeignWords(announced, names);
  const isDisabledSwitch = control.role === 'switch' && control.ariaDisabled === 'true';
  const faults = [
    !name.trim() && 'nameless',
    /^«?\p{L}»?$/u.test(name) && 'only a letter',
    /^«z\. B\./.test(name) && 'only an example',
    /^«[^«»]*» [1-9]\d*$/.test(name) && 'only numbered',
    englishWords && `English (${englishWords})`,
    hasUnannouncedText(control, announced) && 'visible but not announced',
    isDisabledSwitch && !description && 'disabled without a reason',
  ];
  return faults.filter(Boolean).map((fault) => `${fault}: "${announced}"`);
}

/** Whether a label hides visible texts from screen readers. An abbreviation is fine if the announced word begins with it. */
function hasUnannouncedText(control: HTMLElement, announced: string): boolean {
  // Without a label, screen readers announce the visible texts. A slider may show texts for its other positions.
  if (!control.ariaLabel || control.role === 'slider') return false;
  return [...control.querySelectorAll('*')]
    .filter((part) => part.childElementCount === 0 && part.checkVisibility())
    .some(({ textContent }) => !withoutMarks(announced).includes(withoutMarks(textContent ?? '')));
}

/** Returns controls inside another one, which receives their presses, too. Includes those in collapsed sections. */
const findNestedControls = (): string[] =>
  [...document.querySelectorAll(CONTROLS)]
    .filter((control) => control.parentElement?.closest(CONTROLS))
    .map((control) => `inside another control: ${startOf(control)}`);

/** Returns controls that nobody can reach, because they are outside the screen and it doesn't scroll. */
export const findControlsOutOfReach = (): string[] =>
  [...document.querySelectorAll<HTMLElement>(CONTROLS)]
    .filter((control) => isShown(control) && !canBeScrolledIntoView(control))
    .map((control) => `out of reach: "${control.ariaLabel ?? control.textContent}" in ${startOf(control)}`);

/** Whether a screen reader can currently reach a control. */
const isShown = (control: HTMLElement): boolean =>
  control.checkVisibility({ visibilityProperty: true }) &&
  !control.closest('[aria-hidden=true], [inert], [role=presentation]');

/** Whether a control is inside the screen, or can be scrolled into view. */
function canBeScrolledIntoView(control: HTMLElement): boolean {
  const EDGE = 8; // How many pixels of a control may be outside the screen. Shadows often are.
  let { top, bottom } = control.getBoundingClientRect();
  for (let box = control.parentElement; box; box = box.parentElement) {
    const { overflowY } = getComputedStyle(box);
    if (overflowY === 'visible') continue;
    const area = box.getBoundingClientRect();
    if (overflowY === 'auto') ({ top, bottom } = area);
    else if (top < area.top - EDGE || bottom > area.bottom + EDGE) return false;
  }
  return true;
}
