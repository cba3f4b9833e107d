import axe from 'axe-core';
import { ScrollView } from 'react-native';
import { expect, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { examples } from '../allExamples';
import { Paper } from '../Paper';
import { renderInKit } from '../renderInKit';
import { removeFocusRings } from './focusRings';

/** The names of all examples. The long list is left out, because its rows are already checked in other examples. */
export const exampleNames = Object.keys(examples).filter((name) => name !== 'LongList');

/** Shows an example on the page. Fails if no controls appear, except in "Containers", which has only frames. */
export async function showExample(name: string, themeId: string): Promise<void> {
  const Example = examples[name]!;
  if (name === 'CrashScreen') vi.spyOn(console, 'error').mockImplementation(() => {}); // it throws on purpose
  renderInKit(
    <ScrollView>
      <Paper style={{ padding: 20 }}>
        <Example />
      </Paper>
    </ScrollView>,
    themeId,
  );
  await expect.poll(findFirstText, { message: `texts in ${name}` }).not.toBeNull();
  if (name !== 'Containers')
    await expect.poll(findControls, { message: `controls in ${name}` }).not.toEqual([]);
  await document.fonts.ready;
}

const findFirstText = () => document.querySelector('.phone-screen [dir=auto]');

/** Returns the controls that the user can currently press. */
export function findControls(): HTMLElement[] {
  const controls = document.querySelectorAll<HTMLElement>(
    'button, a, input, [role=button], [role=link], [role=checkbox], [role=switch], [role=slider]',
  );
  return [...controls].filter(
    (control) => !control.closest('[inert], [aria-hidden=true], [aria-disabled=true]'),
  );
}

/** Returns the serious accessibility faults on the page, each with the HTML of the element. */
export async function findSeriousFaults(): Promise<object[]> {
  removeFocusRings(); // they are in front of their rows, and would hide the texts from the check
  const { violations } = await axe.run(document, { resultTypes: ['violations'] });
  const serious = violations.filter(({ impact }) => impact === 'serious' || impact === 'critical');
  return serious.flatMap(({ nodes }) => nodes).map(({ html, failureSummary }) => ({ html, failureSummary }));
}

/** Presses the Tab key until the control has the focus. Fails if the key doesn't reach it. */
export async function pressTabUntilFocused(control: Element): Promise<void> {
  const enoughPresses = findControls().length + 5; // a few other elements can have the focus, too
  for (let presses = 0; presses < enoughPresses && document.activeElement !== control; presses++) {
    await userEvent.keyboard('{Tab}');
  }
  expect(document.activeElement).toBe(control);
}

const LINK_IN_TEXT = '[role=link]'; // only as high as its line
const BUTTON_BEHIND_ROW = '[aria-description="swipeout button"]'; // visible when the user swipes the row aside

/** Returns the HTML of controls whose touch area is smaller than a square of this size. */
export function findControlsSmallerThan(size: number): string[] {
  return findControls()
    .filter((control) => !control.matches(LINK_IN_TEXT) && !control.matches(BUTTON_BEHIND_ROW))
    .filter((control) => !hasTouchArea(control, size))
    .map((control) => control.outerHTML.slice(0, 200));
}

/** Returns whether the control is hit by presses at the left, right, top and bottom end of an area around its centre. */
function hasTouchArea(control: Element, size: number): boolean {
  control.scrollIntoView({ block: 'center' });
  const { left, right, top, bottom } = control.getBoundingClientRect();
  const [centerX, centerY] = [(left + right) / 2, (top + bottom) / 2];
  const reach = size / 2 - 1;
  const isHit = (x: number, y: number) => control.contains(document.elementFromPoint(x, y));
  return (
    isHit(centerX - reach, centerY) &&
    isHit(centerX + reach, centerY) &&
    isHit(centerX, centerY - reach) &&
    isHit(centerX, centerY + reach)
  );
}
