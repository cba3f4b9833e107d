import axe from 'axe-core';
import { ScrollView } from 'react-native';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ThemeVariants } from '#/core/themes/themeVariants';
import { examples } from './allExamples';
import { Paper } from './Paper';
import { renderInKit } from './renderInKit';

// The app's components are shown to developers in examples, such as "Buttons" and "Forms". Each example keeps these rules.
// The long list is left out, because its rows are already checked in other examples.
const { LongList: _, ...checkedExamples } = examples;
const { TOVRA_LIGHT, TOVRA_DARK } = ThemeVariants;

describe.each(Object.keys(checkedExamples))('%s', (name) => {
  it.each([
    ['light', TOVRA_LIGHT],
    ['dark', TOVRA_DARK],
  ])('has no serious accessibility faults in the %s theme', async (_, theme) => {
    await showExample(name, theme);
    // Focus rings are in front of their rows, and would hide the texts from the check.
    for (const ring of document.querySelectorAll(RING_OF_ROW)) ring.remove();

    const { violations } = await axe.run(document, { resultTypes: ['violations'] });

    const serious = violations.filter(({ impact }) => impact === 'serious' || impact === 'critical');
    const faults = serious.flatMap(({ nodes }) => nodes);
    expect(faults.map(({ html, failureSummary }) => ({ html, failureSummary }))).toEqual([]);
  });

  it('shows a ring around each control that the user reaches with the Tab key', async () => {
    await showExample(name, TOVRA_LIGHT);

    for (const control of findControls()) {
      await pressTabUntilFocused(control);
      expect(document.activeElement).toBe(control);
      await expect.poll(() => hasVisibleRing(control), { message: summarize(control) }).toBe(true);
    }
  });

  it('has controls with a touch area of at least 44 × 44 points', async () => {
    await showExample(name, TOVRA_LIGHT);

    const LINK_IN_TEXT = '[role=link]'; // only as high as its line
    const BUTTON_BEHIND_ROW = '[aria-description="swipeout button"]'; // visible when the user swipes the row aside
    const controls = findControls().filter((one) => !one.matches(`${LINK_IN_TEXT}, ${BUTTON_BEHIND_ROW}`));
    expect(controls.filter((control) => !hasTouchArea(control, 44)).map(summarize)).toEqual([]);
  });
});

const summarize = (control: Element) => control.outerHTML.slice(0, 200);

/** Shows an example on the page. Fails if no controls appear, except in "Containers", which has only frames. */
async function showExample(name: string, themeId: string): Promise<void> {
  const Example = examples[name]!;
  if (name === 'CrashScreen') {
    const logError = vi.spyOn(console, 'error').mockImplementation(() => {}); // it throws on purpose
    onTestFinished(() => logError.mockRestore());
  }
  renderInKit(
    <ScrollView>
      <Paper style={{ padding: 20 }}>
        <Example />
      </Paper>
    </ScrollView>,
    themeId,
  );
  await expect
    .poll(() => document.querySelector('.phone-screen [dir=auto]'), { message: 'texts' })
    .not.toBeNull();
  if (name !== 'Containers') await expect.poll(findControls, { message: 'controls' }).not.toEqual([]);
  await document.fonts.ready;
}

/** Returns the controls that the user can currently press. */
function findControls(): HTMLElement[] {
  const controls = document.querySelectorAll<HTMLElement>(
    'button, a, input, [role=button], [role=link], [role=checkbox], [role=switch], [role=slider]',
  );
  return [...controls].filter(
    (control) => !control.closest('[inert], [aria-hidden=true], [aria-disabled=true]'),
  );
}

/** Presses the Tab key until the control has the focus, or until the focus must have been everywhere. */
async function pressTabUntilFocused(control: Element): Promise<void> {
  const enoughPresses = findControls().length + 5; // a few other elements can have the focus, too
  for (let presses = 0; presses < enoughPresses && document.activeElement !== control; presses++) {
    await userEvent.keyboard('{Tab}');
  }
}

/** Returns whether the control is hit by presses at the left, right, top and bottom end of an area around its centre. */
function hasTouchArea(control: Element, size: number): boolean {
  control.scrollIntoView({ block: 'center' });
  const { x, y, width, height } = control.getBoundingClientRect();
  const area = new DOMRect(x + (width - size) / 2, y + (height - size) / 2, size, size);
  return findElementsAtEdges(area).every((element) => control.contains(element));
}

/** Most components draw the focus ring as an outline. Rows have an element of its own for it. */
const RING_OF_ROW = '[data-focus-ring]';

/** Returns whether a control, or an element close to it, has a ring that no other part of its row covers. */
function hasVisibleRing(control: Element): boolean {
  const { parentElement: parent, children } = control;
  const ring = [control, parent, ...children, ...(parent?.children ?? [])].find(
    (element) => element && getComputedStyle(element).outlineStyle === 'solid',
  );
  if (!ring?.matches(RING_OF_ROW)) return Boolean(ring);

  // Rings let touches through, so `elementFromPoint` would skip them. This style makes all elements touchable. Its two ids
  // give it priority over all others.
  const style = document.head.appendChild(document.createElement('style'));
  style.textContent = ':not(#id#id) { pointer-events: auto !important }';
  const isVisible = findElementsAtEdges(ring.getBoundingClientRect()).every((element) => element === ring);
  style.remove();
  return isVisible;
}

/** Returns the elements in front at the middle of each side of an area, one pixel inside. */
function findElementsAtEdges({ left, right, top, bottom }: DOMRect) {
  const [centerX, centerY] = [(left + right) / 2, (top + bottom) / 2];
  return [
    document.elementFromPoint(centerX, top + 1),
    document.elementFromPoint(centerX, bottom - 1),
    document.elementFromPoint(left + 1, centerY),
    document.elementFromPoint(right - 1, centerY),
  ];
}
