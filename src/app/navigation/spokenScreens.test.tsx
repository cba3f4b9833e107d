import axe from 'axe-core';
import { beforeAll, describe, expect, it, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { navigate, type RouteName } from '#/core/navigation/navigation';
import { AdminRoute, AuthRoute, IntroRoute, ModalRoute, RoomRoute, Route } from '#/core/navigation/routes';
import { i18n } from '#/i18n/i18n';
import { serverTable } from '../../../scripts/serverTexts';
import { everyScreen, openingOf, openScreen } from '../testing/openScreen';
import { lamp, purifier, strip } from '../testing/sampleHome';

// Blind users hear the name of each control from a screen reader. Here, their app is in German. `findFaults` returns names
// that they wouldn't understand, such as 'English: "Save"'.

/** Screens for administrators, which are always in English. */
const adminTools: readonly RouteName[] = Object.values(AdminRoute);

/** Screens with which the app starts. All others move the focus to their heading when they open. */
const startScreens: readonly RouteName[] = [
  Route.TAB,
  Route.DEVICES_GROUPS_ROOMS,
  Route.DEVICE_GROUP_ROOM,
  RoomRoute.DEVICES,
  AuthRoute.AUTH,
  AuthRoute.VERIFY,
  IntroRoute.INTRO,
  IntroRoute.HOME,
];

beforeAll(async () => {
  await page.viewport(640, 360); // In landscape format, a phone has the least room for controls.
  await markGermanTexts();
});

test.each(everyScreen.filter((name) => !adminTools.includes(name)))(
  'blind users can reach and understand all controls on %s',
  async (name) => {
    const { findFaults } = await openGermanScreen(name);

    await expect.poll(findControlsOutOfReach).toEqual([]); // not even by scrolling
    expect(findFaults()).toEqual([]);

    const collapsedSections = page.getByRole('button', { expanded: false });
    while (collapsedSections.elements().length > 0) await userEvent.click(collapsedSections.first());
    expect(findFaults()).toEqual([]);
  },
);

describe('all controls are announced in German', () => {
  it.each([
    ['a lamp', lamp],
    ['an LED strip', strip],
    ['an air purifier', purifier],
  ])('on each tab of %s', async (_, { localDeviceId }) => {
    const { findFaults } = await openGermanScreen(RoomRoute.DEVICES);
    navigate(RoomRoute.DEVICE_DETAILS, { entityId: localDeviceId });
    await untilHeadingFocused();

    const tabs = page.getByRole('tab');
    await expect.poll(() => tabs.elements().length).toBeGreaterThan(1);
    for (let index = 0; index < tabs.elements().length; index++) {
      await userEvent.click(tabs.nth(index));
      await expect.element(tabs.nth(index)).toHaveAttribute('aria-selected', 'true');
      expect(findFaults()).toEqual([]);
    }
  });

  it('while a lamp is disconnected', async () => {
    const { setConnection, findFaults } = await openGermanScreen(RoomRoute.DEVICES);

    setConnection(lamp.localDeviceId, { status: 'offline' }); // replaces the connection that the lamp had

    const lampSwitch = page.getByRole('switch', { name: lamp.name });
    await expect.element(lampSwitch).toHaveAttribute('aria-disabled', 'true');
    expect(findFaults()).toEqual([]);
  });

  it('in the time picker', async () => {
    const { findFaults } = await openGermanScreen(ModalRoute.ADD_ROUTINE);

    await page.getByRole('button', { name: 'Uhrzeit' }).click();

    await expect.element(page.getByRole('slider', { name: 'Minuten' })).toBeVisible();
    expect(findFaults()).toEqual([]);
  });

  it('in each of the three ways to choose a colour for a step of an effect', async () => {
    const { findFaults } = await openGermanScreen(ModalRoute.EDIT_EFFECT);
    const firstStep = page.getByRole('button', { expanded: false }).first(); // steps are collapsed at first
    await firstStep.click();

    for (const way of ['Farbkreis', 'Weiß', 'Rot, Grün, Blau']) {
      await page.getByRole('button', { name: way }).click();
      expect(findFaults()).toEqual([]);
    }
  });
});

/** Opens a screen, and waits until its heading has the focus. */
async function openGermanScreen(name: RouteName) {
  const home = await openScreen(name);
  if (!startScreens.includes(name)) await untilHeadingFocused();
  const { params } = openingOf(name); // what the previous screen has passed to this one, such as English rows of a list
  return {
    ...home,
    findFaults: () => findFaultyControls({ exceptNamesIn: [home.store.getState(), params] }),
  };
}

/** Waits until the heading of the front screen has the focus. The heading of the previous screen may still have it. */
const untilHeadingFocused = () =>
  expect
    .poll(() => document.activeElement?.matches('h1:not([aria-hidden=true] *, [inert] *)'), {
      message: 'The heading has the focus',
    })
    .toBe(true);

/** Returns the labels of controls that nobody can reach, because they are outside the screen and it doesn't scroll. */
const findControlsOutOfReach = (): (string | null)[] => {
  const CONTROLS = 'button, a, input, [role=button], [role=switch], [role=slider], [role=checkbox]';
  return [...document.querySelectorAll<HTMLElement>(CONTROLS)]
    .filter((control) => control.checkVisibility() && !control.closest('[aria-hidden=true], [inert]'))
    .filter((control) => !isReachable(control))
    .map((control) => control.ariaLabel ?? control.textContent);
};

/** Whether a control is inside the screen, or can be scrolled into view. */
function isReachable(control: HTMLElement): boolean {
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

/** Switches the app to German, and puts marks around each of its own texts. */
async function markGermanTexts(): Promise<void> {
  i18n.use({ type: 'postProcessor', name: 'mark', process: (text: string) => text && `«${text}»` });
  i18n.options.postProcess = ['mark'];
  await i18n.changeLanguage('de');
  i18n.addResourceBundle('de', 'common', serverTable('de'), true, true);
}

/**
 * Returns what is wrong with the announcements of the current controls, such as `English: "Save"`, each with the control's
 * HTML. Names that users have chosen, and texts from the cloud, may be in any language. They are found in the given data.
 */
function findFaultyControls({ exceptNamesIn }: { exceptNamesIn: unknown }): string[] {
  const controls = getAnnouncedControls(collectNames(exceptNamesIn));
  const faultyControls = Object.entries(faults).flatMap(([fault, isFaulty]) =>
    controls.filter(isFaulty).map(({ texts, html }) => `${fault}: "${texts.join(', ')}" in ${html}`),
  );
  return [...faultyControls, ...findNestedControls().map((html) => `inside another control: ${html}`)];
}

const CONTROLS =
  'button, a, input, textarea, [tabindex="0"], [role=button], [role=link], [role=checkbox], [role=switch], [role=slider], [role=tab]';
/** Controls and progress bars. Screen readers announce the names of both. */
const ANNOUNCED = `${CONTROLS}, [role=progressbar]`;

/** What is the same in every language: units, names of colour channels, addresses, and the ids of icons. */
const INTERNATIONAL = /\b(min|ms|CW|WW|HEX|AQI|FAQ)\b|\S+@\S+|\b(room|scene)_\w+/gi;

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
