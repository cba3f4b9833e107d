import axe from 'axe-core';
import { ScrollView } from 'react-native';
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { examples } from './allExamples';
import { Paper } from './Paper';
import { renderInKit } from './renderInKit';

const CONTROLS =
  'button, a, input, [role=button], [role=link], [role=checkbox], [role=switch], [role=slider]';

const controls = () =>
  [...document.querySelectorAll<HTMLElement>(CONTROLS)].filter(
    (control) => !control.closest('[inert], [aria-hidden=true], [aria-disabled=true]'),
  );

/** Returns whether nothing covers a row's focus ring. Rings around a control always count as visible. */
function isWhole(ring: Element): boolean {
  if (!ring.matches('[data-focus-ring]')) return true;
  const { left, right, top, bottom } = ring.getBoundingClientRect();
  const [x, y] = [(left + right) / 2, (top + bottom) / 2];
  const sides = [
    [x, top + 1],
    [x, bottom - 1],
    [left + 1, y],
    [right - 1, y],
  ] as const;
  return sides.every((side) => document.elementFromPoint(...side) === ring);
}

async function show(name: string, themeId: string) {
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
  await vi.waitFor(() => expect(document.querySelector('.phone-screen [dir=auto]')).not.toBeNull());
  await document.fonts.ready;
}

// The long list only has rows that other examples have, too.
describe.each(Object.keys(examples).filter((name) => name !== 'LongList'))('%s', (name) => {
  test.each(['1', '2'])('has no serious accessibility faults (theme %s)', async (themeId) => {
    await show(name, themeId);
    // The focus rings cover their rows, and would hide the texts from the check.
    for (const ring of document.querySelectorAll('[data-focus-ring]')) ring.remove();
    const { violations } = await axe.run(document, { resultTypes: ['violations'] });
    const faults = violations
      .filter(({ impact }) => impact === 'serious' || impact === 'critical')
      .flatMap(({ id, nodes }) => nodes.map(({ any, html }) => [id, any[0]?.message, html]));
    expect(faults).toEqual([]);
  });

  test('can be used with the keyboard, with a visible ring on each control', async () => {
    await show(name, '1');
    const style = document.head.appendChild(document.createElement('style'));
    // Without this, `elementFromPoint` would ignore elements that take no touches.
    style.textContent = ':not(#id#id) { pointer-events: auto !important }';
    onTestFinished(() => style.remove());
    const missing = new Set(controls());
    for (let presses = missing.size + 5; presses > 0 && missing.size > 0; presses--) {
      await userEvent.keyboard('{Tab}');
      const { activeElement } = document;
      if (!missing.delete(activeElement as HTMLElement)) continue;
      const around = activeElement?.parentElement;
      const rings = [activeElement, around, ...(activeElement?.children ?? []), ...(around?.children ?? [])];
      const ring = rings.find((element) => element && getComputedStyle(element).outlineStyle === 'solid');
      const message = activeElement?.outerHTML.slice(0, 200);
      await expect.poll(() => ring && isWhole(ring), { message }).toBe(true);
    }
    expect([...missing].map((control) => control.outerHTML.slice(0, 200))).toEqual([]);
  });

  test('has touch areas of at least 44 points', async () => {
    await show(name, '1');
    const small = controls().filter((control) => {
      control.scrollIntoView({ block: 'center' });
      const { left, right, top, bottom } = control.getBoundingClientRect();
      const [x, y] = [(left + right) / 2, (top + bottom) / 2];
      // A link inside a text is only as high as its line.
      if (control.matches('[role=link]')) return false;
      // Buttons behind a row can't be touched until the row slides aside.
      if (!control.contains(document.elementFromPoint(x, y))) return false;
      return [
        [x - 21, y],
        [x + 21, y],
        [x, y - 21],
        [x, y + 21],
      ].some(([atX, atY]) => !control.contains(document.elementFromPoint(atX!, atY!)));
    });
    expect(small.map((control) => control.outerHTML.slice(0, 200))).toEqual([]);
  });
});
