import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { ColorPicker } from './ColorPicker';

const wheel = page.getByRole('slider', { name: 'Color' });

/** Drags the mouse along these points, on a wheel of 200 by 200. */
function drag(...way: [x: number, y: number][]) {
  const element = wheel.element();
  const { left, top } = element.getBoundingClientRect();
  const dispatchMouse = (type: string, [x, y] = way[0]!) =>
    element.dispatchEvent(
      new MouseEvent(type, {
        bubbles: true,
        cancelable: true,
        clientX: left + x,
        clientY: top + y,
        buttons: type === 'mouseup' ? 0 : 1,
      }),
    );
  dispatchMouse('mousedown');
  for (const point of way.slice(1)) dispatchMouse('mousemove', point);
  dispatchMouse('mouseup', way.at(-1));
}

test.each<[string, way: [number, number][], moves: string[], choice?: string]>([
  ['a tap', [[150, 100]], ['#ff8080'], '#ff8080'],
  [
    'a drag',
    [
      [100, 100],
      [100, 150],
      [50, 100],
    ],
    ['#ffffff', '#bfff80', '#80ffff'],
    '#80ffff',
  ],
  [
    'a drag across the rim',
    [
      [150, 100],
      [200, 100],
      [300, 0],
    ],
    ['#ff8080'],
    '#ff8080',
  ],
  ['a tap in the corner next to the wheel', [[5, 5]], []],
  [
    'a drag from the corner onto the wheel',
    [
      [5, 5],
      [50, 100],
    ],
    ['#80ffff'],
    '#80ffff',
  ],
])('reports the colours of %s', async (_what, way, moves, choice) => {
  const [onChange, onRelease] = [vi.fn(), vi.fn()];
  renderInKit(<ColorPicker initialColor="#00ff00" onChange={onChange} onRelease={onRelease} />);
  await expect.element(wheel).toBeVisible();
  drag(...way);
  expect(onChange.mock.calls.flat()).toEqual(moves);
  expect(onRelease.mock.calls.flat()).toEqual(choice ? [choice] : []);
});

test('keys change the colour and its description, and the lamp gets the colour when the key is released', async () => {
  const [onChange, onRelease] = [vi.fn(), vi.fn()];
  renderInKit(<ColorPicker initialColor="#ffffff" onChange={onChange} onRelease={onRelease} />);
  await expect.element(wheel).toHaveAttribute('aria-valuetext', 'white, 0°, 0 %');
  await userEvent.tab();
  await expect.element(wheel).toHaveFocus();
  await userEvent.keyboard('{PageUp>}');
  await expect.element(wheel).toHaveAttribute('aria-valuetext', 'orange, 30°, 100 %');
  expect([onChange.mock.calls, onRelease.mock.calls]).toEqual([[['#ff8000']], []]);
  await userEvent.keyboard('{/PageUp}{ArrowLeft}{ArrowDown}');
  await expect.element(wheel).toHaveAttribute('aria-valuetext', 'orange, 25°, 95 %');
  expect(onRelease.mock.calls.flat()).toEqual(['#ff8000', '#ff6a00', '#ff720d']);
});
