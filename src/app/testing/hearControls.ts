import axe from 'axe-core';
import { i18n } from '#/i18n/i18n';
import { serverTable } from '../../../scripts/serverTexts';

const CONTROLS =
  'button, a, input, textarea, [tabindex="0"], [role=button], [role=link], [role=checkbox], [role=switch], [role=slider], [role=tab]';
/** Some take no presses. */
const HEARD = `${CONTROLS}, [role=progressbar]`;

/** The same in every language: units, names of colour channels, addresses, and the ids of icons. */
const INTERNATIONAL = /\b(min|ms|CW|WW|HEX|AQI|FAQ)\b|\S+@\S+|\b(room|scene)_\w+/gi;

/** From here on the app speaks German, and each of its own texts stands between marks. */
export async function markGermanTexts(): Promise<void> {
  i18n.use({ type: 'postProcessor', name: 'mark', process: (text: string) => text && `«${text}»` });
  i18n.options.postProcess = ['mark'];
  await i18n.changeLanguage('de');
  i18n.addResourceBundle('de', 'common', serverTable('de'), true, true);
}

/** Texts may lie within one another, the name of a mode in a sentence for instance. */
function withoutMarked(text: string): string {
  const rest = text.replace(/«[^«»]*»/g, ' ');
  return rest === text ? text : withoutMarked(rest);
}

/** What people have called their things, and what the cloud writes; in the store it has no other language. */
export function collectNames(value: unknown, key = ''): string[] {
  if (typeof value === 'string') {
    // The label of a link stands between its marks.
    return key === 'en' ? [] : value.split(/<[^>]*>/).filter((text) => /^\p{Lu}/u.test(text));
  }
  if (typeof value !== 'object' || value === null) return [];
  return Object.entries(value).flatMap(([name, node]) => collectNames(node, name));
}

export interface HeardControl {
  /** A switch that takes no presses. */
  isLocked: boolean;
  /** Its name, description and value, as a screen reader says them. */
  texts: string[];
  /** What is neither German nor the name of something. */
  foreign: string;
  /** What can be read on it and is not said. */
  unsaid: string[];
}

/** Every control that the keyboard or a screen reader can reach now. */
export function hearControls(names: readonly string[]): HeardControl[] {
  const longestFirst = [...new Set(names)].sort((one, other) => other.length - one.length);
  const judge = (text: string) =>
    longestFirst
      .reduce((rest, name) => rest.replaceAll(name, ' '), withoutMarked(text))
      .replace(INTERNATIONAL, ' ')
      .match(/\p{L}{2,}/gu)
      ?.join(' ') ?? '';

  axe.setup(document.documentElement);
  const heard = [...document.querySelectorAll<HTMLElement>(HEARD)]
    .filter(
      (control) =>
        control.checkVisibility({ visibilityProperty: true }) &&
        !control.closest('[aria-hidden=true], [inert], [role=presentation]'),
    )
    .map((control) => {
      const name = axe.commons.text.accessibleText(control) as string;
      const more = ['aria-description', 'aria-valuetext', 'placeholder'].map((a) => control.getAttribute(a));
      const description = document.getElementById(control.getAttribute('aria-describedby') ?? '');
      const texts = [name, ...more, description?.textContent].filter((text) => typeof text === 'string');
      // A link in the middle of a German sentence is German, and its marks lie around the sentence.
      const sentence = control.role === 'link' ? control.parentElement?.textContent : undefined;
      const isGerman = sentence?.includes('«') && !judge(sentence);
      return {
        isLocked: control.role === 'switch' && control.ariaDisabled === 'true',
        texts,
        foreign: isGerman ? '' : texts.map(judge).join(' ').trim(),
        // A slider may show where else it could stand.
        unsaid: control.ariaLabel && control.role !== 'slider' ? findUnsaid(control, texts) : [],
      };
    });
  axe.teardown();
  return heard;
}

/** A short form may stand for the word that it begins. */
function findUnsaid(control: HTMLElement, said: readonly string[]): string[] {
  const heard = withoutMarks(said.join(' '));
  return [...control.querySelectorAll('*')]
    .filter((part) => part.childElementCount === 0 && part.checkVisibility())
    .map(({ textContent }) => withoutMarks(textContent ?? ''))
    .filter((text) => !heard.includes(text));
}
const withoutMarks = (text: string) => text.replace(/[«»]/g, '');

/** Controls inside another one, which takes their presses too; those in what is folded away as well. */
export const findNestedControls = (): string[] =>
  [...document.querySelectorAll(CONTROLS)]
    .filter((control) => control.parentElement?.closest(CONTROLS))
    .map((control) => control.outerHTML.slice(0, 200));
