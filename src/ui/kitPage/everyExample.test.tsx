import axe from 'axe-core';
import { ScrollView } from 'react-native';
import { describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ThemeVariants } from '#/core/themes/themeVariants';
import { examples } from './allExamples';
import { Paper } from './Paper';
import { renderInKit } from './renderInKit';
import { expectVisibleFocusRing, removeFocusRings } from './testing/focusRings';

const { TOVRA_LIGHT, TOVRA_DARK } = ThemeVariants;

// The component page shows developers each component of the app in an example. All examples have to keep the same rules.
// The long list is left out, because its rows are already checked in other examples.
const names = Object.keys(examples).filter((name) => name !== 'LongList');

const LINK_IN_TEXT = '[role=link]'; // only as high as its line
const BUTTON_BEHIND_ROW = '[aria-description="swipeout button"]'; // visible when the user swipes the row aside

describe.each(names)('%s', (name) => {
  it.each([
    ['light', TOVRA_LIGHT],
    ['dark', TOVRA_DARK],
  ])('has no serious accessibility faults in the %s theme', async (_, themeId) => {
    await showExample(name, themeId);
    removeFocusRings(); // they are in front of their rows, and would hide the texts from the check

    const { violations } = await axe.run(document, { resultTypes: ['violations'] });

    const serious = violations
      .filter(({ impact }) => impact === 'serious' || impact === 'critical')
      .flatMap(({ id, nodes }) => nodes.map(({ any, html }) => ({ id, message: any[0]?.message, html })));
    expect(serious).toEqual([]);
  });

  it('shows a ring around each control that the user reaches with the Tab key', async () => {
    await showExample(name, TOVRA_LIGHT);

    for (const control of findControls()) {
      await pressTabUntilFocused(control);
      await expectVisibleFocusRing(control);
    }
  });

  it('has controls with a touch area of at least 44 × 44 points', async () => {
    await showExample(name, TOVRA_LIGHT);

    for (const control of findControls()) {
      if (control.matches(LINK_IN_TEXT) || control.matches(BUTTON_BEHIND_ROW)) continue;
      control.scrollIntoView({ block: 'center' });
      expect.soft(hasTouchArea(control, 44), control.outerHTML.slice(0, 200)).toBe(true);
    }
  });
});

async function showExample(name: string, themeId: string) {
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
  await expect.poll(() => document.querySelector('.phone-screen [dir=auto]')).not.toBeNull();
  await document.fonts.ready;
}

/** Fails if the Tab key doesn't reach the control. */
async function pressTabUntilFocused(control: Element) {
  const enoughPresses = findControls().length + 5; // a few other elements can have the focus, too
  for (let presses = 0; presses < enoughPresses && document.activeElement !== control; presses++) {
    await userEvent.keyboard('{Tab}');
  }
  expect(document.activeElement).toBe(control);
}

function findControls(): HTMLElement[] {
  const controls = document.querySelectorAll<HTMLElement>(
    'button, a, input, [role=button], [role=link], [role=checkbox], [role=switch], [role=slider]',
  );
  return [...controls].filter(
    (control) => !control.closest('[inert], [aria-hidden=true], [aria-disabled=true]'),
  );
}

/** Returns whether the control is hit by presses at the left, right, top and bottom end of an area around its centre. */
function hasTouchArea(control: Element, size: number): boolean {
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
