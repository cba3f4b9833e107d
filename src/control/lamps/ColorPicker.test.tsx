import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { pressKey } from '#/ui/testing/pressKey';
import { mouseOn } from '../testing/gestures';
import { ColorPicker } from './ColorPicker';

const wheel = page.getByRole('slider', { name: 'Color' });
const onChange = vi.fn<(color: string) => void>();
const onRelease = vi.fn<(color: string) => void>();
beforeEach(() => {
  onChange.mockReset();
  onRelease.mockReset();
});

async function show(initialColor: string): Promise<void> {
  renderInKit(<ColorPicker initialColor={initialColor} onChange={onChange} onRelease={onRelease} />);
  await expect.element(wheel).toBeVisible();
}

describe('the mouse', () => {
  interface Point {
    x: number;
    y: number;
    /** The colour at this point. Missing outside the wheel. */
    color?: string;
  }
  // Points are shares of the wheel's width and height. White is in the centre. The other colours are half-way to the rim.
  const WHITE = { x: 0.5, y: 0.5, color: '#ffffff' };
  const PINK = { x: 0.75, y: 0.5, color: '#ff8080' };
  const PALE_GREEN = { x: 0.5, y: 0.75, color: '#bfff80' };
  const PALE_BLUE = { x: 0.25, y: 0.5, color: '#80ffff' };
  const CORNER = { x: 0.025, y: 0.025 };
  const JUST_OUTSIDE = { x: 1, y: 0.5 };
  const FAR_OUTSIDE = { x: 1.5, y: 0 };

  /** Presses the button at the first point, and releases it at the last one. */
  function drag(...points: Point[]): void {
    const mouse = mouseOn(wheel);
    const [start, end] = [points[0]!, points.at(-1)!];
    mouse.press(start.x, start.y);
    for (const { x, y } of points.slice(1)) mouse.move(x, y);
    mouse.release(end.x, end.y);
  }

  beforeEach(() => show('#00ff00'));

  it('chooses a colour with a click', () => {
    drag(PINK);
    expect(onChange.mock.calls).toEqual([[PINK.color]]);
    expect(onRelease.mock.calls).toEqual([[PINK.color]]);
  });

  it('reports each colour of a drag, and chooses the last one', () => {
    drag(WHITE, PALE_GREEN, PALE_BLUE);
    expect(onChange.mock.calls).toEqual([[WHITE.color], [PALE_GREEN.color], [PALE_BLUE.color]]);
    expect(onRelease.mock.calls).toEqual([[PALE_BLUE.color]]);
  });

  it('chooses the last colour on the wheel if a drag ends outside', () => {
    drag(PINK, JUST_OUTSIDE, FAR_OUTSIDE);
    expect(onChange.mock.calls).toEqual([[PINK.color]]);
    expect(onRelease.mock.calls).toEqual([[PINK.color]]);
  });

  it('chooses nothing with a click in the corner next to the wheel', () => {
    drag(CORNER);
    expect(onChange).not.toHaveBeenCalled();
    expect(onRelease).not.toHaveBeenCalled();
  });

  it('can start a drag in the corner', () => {
    drag(CORNER, PALE_BLUE);
    expect(onChange.mock.calls).toEqual([[PALE_BLUE.color]]);
    expect(onRelease.mock.calls).toEqual([[PALE_BLUE.color]]);
  });
});

// Page keys turn the colour by 30 degrees, and arrows by 5.
describe('the keyboard', () => {
  it('changes the colour and its description while a key is held, and chooses it on release', async () => {
    await show('#ff0000');
    await expect.element(wheel).toHaveAttribute('aria-valuetext', 'red, 0°, 100 %');

    await userEvent.tab(); // to the wheel, the only control on the page
    await userEvent.keyboard('{PageUp>}');
    await expect.element(wheel).toHaveAttribute('aria-valuetext', 'orange, 30°, 100 %');
    expect(onChange.mock.calls).toEqual([['#ff8000']]);
    expect(onRelease).not.toHaveBeenCalled();

    await userEvent.keyboard('{/PageUp}');
    expect(onRelease.mock.calls).toEqual([['#ff8000']]);
  });

  it('turns the colour with the horizontal arrows, and makes it paler with the vertical ones', async () => {
    await show('#ff0000');
    await pressKey(wheel, '{PageUp}');
    await expect.element(wheel).toHaveAttribute('aria-valuetext', 'orange, 30°, 100 %');

    await pressKey(wheel, '{ArrowLeft}');
    await expect.element(wheel).toHaveAttribute('aria-valuetext', 'orange, 25°, 100 %');

    await pressKey(wheel, '{ArrowDown}');
    await expect.element(wheel).toHaveAttribute('aria-valuetext', 'orange, 25°, 95 %');
    const SLIGHTLY_PALE_ORANGE = '#ff720d';
    expect(onRelease).toHaveBeenLastCalledWith(SLIGHTLY_PALE_ORANGE);
  });

  it('moves from white in the centre to a full colour at the rim, because white looks the same at all angles', async () => {
    await show('#ffffff');
    await expect.element(wheel).toHaveAttribute('aria-valuetext', 'white, 0°, 0 %');

    await pressKey(wheel, '{PageUp}');

    await expect.element(wheel).toHaveAttribute('aria-valuetext', 'orange, 30°, 100 %');
    expect(onChange.mock.calls).toEqual([['#ff8000']]);
    expect(onRelease.mock.calls).toEqual([['#ff8000']]);
  });
});
