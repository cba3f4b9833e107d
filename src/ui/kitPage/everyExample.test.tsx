import axe from 'axe-core';
import { ScrollView } from 'react-native';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ThemeVariants } from '#/core/themes/themeVariants';
import { elementAt } from '../testing/elementAt';
import { examples } from './allExamples';
import { Paper } from './Paper';
import { renderInKit } from './renderInKit';

const { TOVRA_LIGHT, TOVRA_DARK } = ThemeVariants;

// The long list only has rows that other examples have, too.
const names = Object.keys(examples).filter((name) => name !== 'LongList');

describe.each(names)('%s', (name) => {
  it.each([
    ['light', TOVRA_LIGHT],
    ['dark', TOVRA_DARK],
  ])('has no serious accessibility faults in the %s theme', async (_, themeId) => {
    await showExample(name, themeId);
    // The focus rings cover their rows, and would hide the texts from the check.
    for (const ring of document.querySelectorAll('[data-focus-ring]')) ring.remove();

    const { violations } = await axe.run(document, { resultTypes: ['violations'] });

    const serious = violations
      .filter(({ impact }) => impact === 'serious' || impact === 'critical')
      .flatMap(({ id, nodes }) => nodes.map(({ any, html }) => ({ id, message: any[0]?.message, html })));
    expect(serious).toEqual([]);
  });

  it('can be used with the keyboard, with a visible ring on each control', async () => {
    await showExample(name, TOVRA_LIGHT);
    includeUntouchableElements();
    const notReached = new Set(findControls());
    const enoughPresses = notReached.size + 5;

    for (let presses = 0; presses < enoughPresses && notReached.size > 0; presses++) {
      await userEvent.keyboard('{Tab}');
      const focused = document.activeElement as HTMLElement;
      if (!notReached.delete(focused)) continue;
      const ring = findFocusRing(focused);
      await expect.poll(() => ring && isUncovered(ring), { message: describeElement(focused) }).toBe(true);
    }

    expect([...notReached].map(describeElement)).toEqual([]);
  });

  it('has touch areas of at least 44 points', async () => {
    await showExample(name, TOVRA_LIGHT);

    const tooSmall = findControls().filter((control) => {
      control.scrollIntoView({ block: 'center' });
      const isLinkInText = control.matches('[role=link]'); // only as high as its line
      const isBehindRow = !control.contains(elementAt(control)); // can't be touched until the row slides aside
      return !isLinkInText && !isBehindRow && !hasTouchArea(control, 44);
    });

    expect(tooSmall.map(describeElement)).toEqual([]);
  });
});

async function showExample(name: string, themeId: string) {
  const Example = examples[name]!;
  vi.spyOn(console, 'error').mockImplementation(() => {}); // one example throws on purpose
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

const describeElement = (element: Element) => element.outerHTML.slice(0, 200);

function findControls(): HTMLElement[] {
  const controls = document.querySelectorAll<HTMLElement>(
    'button, a, input, [role=button], [role=link], [role=checkbox], [role=switch], [role=slider]',
  );
  return [...controls].filter(
    (control) => !control.closest('[inert], [aria-hidden=true], [aria-disabled=true]'),
  );
}

/** Makes `elementFromPoint` find elements that take no touches, such as focus rings. */
function includeUntouchableElements() {
  const style = document.head.appendChild(document.createElement('style'));
  style.textContent = ':not(#id#id) { pointer-events: auto !important }';
  onTestFinished(() => style.remove());
}

/** Returns the element that shows the focus: the control, an element next to it, its parent or a child. */
function findFocusRing(control: Element): Element | undefined {
  const parent = control.parentElement;
  const candidates = [control, parent, ...control.children, ...(parent?.children ?? [])];
  return (
    candidates.find((element) => element && getComputedStyle(element).outlineStyle === 'solid') ?? undefined
  );
}

/** Returns whether nothing covers the ring of a row. Rings around a control always count as uncovered. */
function isUncovered(ring: Element): boolean {
  if (!ring.matches('[data-focus-ring]')) return true;
  const { left, right, top, bottom } = ring.getBoundingClientRect();
  const [centerX, centerY] = [(left + right) / 2, (top + bottom) / 2];
  return (
    document.elementFromPoint(centerX, top + 1) === ring &&
    document.elementFromPoint(centerX, bottom - 1) === ring &&
    document.elementFromPoint(left + 1, centerY) === ring &&
    document.elementFromPoint(right - 1, centerY) === ring
  );
}

/** Returns whether a press anywhere in a square around the centre of a control hits the control. */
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
