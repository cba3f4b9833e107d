import axe from 'axe-core';
import { i18n } from '#/i18n/i18n';
import { serverTable } from '../../../scripts/serverTexts';

const CONTROLS =
  'button, a, input, textarea, [tabindex="0"], [role=button], [role=link], [role=checkbox], [role=switch], [role=slider], [role=tab]';
/** Controls and progress bars. Screen readers announce the names of both. */
const ANNOUNCED = `${CONTROLS}, [role=progressbar]`;

/** What is the same in every language: units, names of colour channels, addresses, and the ids of icons. */
const INTERNATIONAL = /\b(min|ms|CW|WW|HEX|AQI|FAQ)\b|\S+@\S+|\b(room|scene)_\w+/gi;

/** Switches the app to German, and puts marks around each of its own texts. */
export async function markGermanTexts(): Promise<void> {
  i18n.use({ type: 'postProcessor', name: 'mark', process: (text: string) => text && `«${text}»` });
  i18n.options.postProcess = ['mark'];
  await i18n.changeLanguage('de');
  i18n.addResourceBundle('de', 'common', serverTable('de'), true, true);
}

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

interface AnnouncedControl {
  /** The beginning of the control's HTML. */
  html: string;
  /** Whether the control is a disabled switch. */
  isDisabledSwitch: boolean;
  /** The control's name, description and value, as a screen reader announces them. */
  texts: string[];
  /** The words that are neither German nor a name. */
  foreignWords: string;
  /** What is visible on the control, but not announced. */
  unannounced: string[];
}

/** Returns every control that the keyboard or a screen reader can currently reach. */
function getAnnouncedControls(names: readonly string[]): AnnouncedControl[] {
  const longestFirst = [...new Set(names)].sort((one, other) => other.length - one.length);
  const findForeignWords = (text: string) =>
    longestFirst
      .reduce((rest, name) => rest.replaceAll(name, ' '), withoutMarked(text))
      .replace(INTERNATIONAL, ' ')
      .match(/\p{L}{2,}/gu)
      ?.join(' ') ?? '';

  axe.setup(document.documentElement);
  const result = [...document.querySelectorAll<HTMLElement>(ANNOUNCED)]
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
      // A link in the middle of a German sentence counts as German, because the marks are around the whole sentence.
      const sentence = control.role === 'link' ? control.parentElement?.textContent : undefined;
      const isGerman = sentence?.includes('«') && !findForeignWords(sentence);
      return {
        html: control.outerHTML.slice(0, 200),
        isDisabledSwitch: control.role === 'switch' && control.ariaDisabled === 'true',
        texts,
        foreignWords: isGerman ? '' : texts.map(findForeignWords).join(' ').trim(),
        // A slider may show texts for its other positions.
        unannounced: control.ariaLabel && control.role !== 'slider' ? findUnannounced(control, texts) : [],
      };
    });
  axe.teardown();
  return result;
}

/** Returns the visible texts that aren't announced. An abbreviation is fine if the announced word begins with it. */
function findUnannounced(control: HTMLElement, announced: readonly string[]): string[] {
  const result = withoutMarks(announced.join(' '));
  return [...control.querySelectorAll('*')]
    .filter((part) => part.childElementCount === 0 && part.checkVisibility())
    .map(({ textContent }) => withoutMarks(textContent ?? ''))
    .filter((text) => !result.includes(text));
}
const withoutMarks = (text: string) => text.replace(/[«»]/g, '');

/** Returns controls inside another one, which receives their presses, too. Includes those in collapsed sections. */
const findNestedControls = (): string[] =>
  [...document.querySelectorAll(CONTROLS)]
    .filter((control) => control.parentElement?.closest(CONTROLS))
    .map((control) => control.outerHTML.slice(0, 200));

/** What may be wrong with a control for users of screen readers, with a check for each. */
const faults: Record<string, (control: AnnouncedControl) => boolean> = {
  nameless: ({ texts }) => !texts[0]?.trim(),
  'only a letter': ({ texts }) => /^«?\p{L}»?$/u.test(texts[0] ?? ''),
  'only an example': ({ texts }) => /^«z\. B\./.test(texts[0] ?? ''),
  'only numbered': ({ texts }) => /^«[^«»]*» [1-9]\d*$/.test(texts[0] ?? ''),
  English: ({ foreignWords }) => foreignWords !== '',
  'visible but not announced': ({ unannounced }) => unannounced.length > 0,
  'disabled without a reason': ({ isDisabledSwitch, texts }) => isDisabledSwitch && !texts[1],
};

/**
 * Returns what is wrong with the announcements of the current controls, such as `English: "Save"`, each with the control's
 * HTML. Names that users have chosen, and texts from the cloud, may be in any language. They are found in the given data.
 */
export function findFaultyControls({ exceptNamesIn }: { exceptNamesIn: unknown }): string[] {
  const controls = getAnnouncedControls(collectNames(exceptNamesIn));
  const faultyControls = Object.entries(faults).flatMap(([fault, isFaulty]) =>
    controls.filter(isFaulty).map(({ texts, html }) => `${fault}: "${texts.join(', ')}" in ${html}`),
  );
  return [...faultyControls, ...findNestedControls().map((html) => `inside another control: ${html}`)];
}
