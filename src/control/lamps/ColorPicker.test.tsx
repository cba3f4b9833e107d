import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { ColorPicker } from './ColorPicker';
import { mouseOn } from './testing/gestures';

const wheel = page.getByRole('slider', { name: 'Color' });
const mouse = mouseOn(wheel);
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

// The wheel is 200 pixels wide and high. White is in its centre, at (100, 100), and red on the right.
describe('the mouse', () => {
  beforeEach(() => show('#00ff00'));

  it('chooses a colour with a click', () => {
    mouse.press(150, 100);
    mouse.release(150, 100);
    expect(onChange.mock.calls).toEqual([['#ff8080']]);
    expect(onRelease.mock.calls).toEqual([['#ff8080']]);
  });

  it('reports each colour of a drag, and chooses the last one', () => {
    mouse.press(100, 100);
    mouse.move(100, 150);
    mouse.move(50, 100);
    mouse.release(50, 100);
    expect(onChange.mock.calls).toEqual([['#ffffff'], ['#bfff80'], ['#80ffff']]);
    expect(onRelease.mock.calls).toEqual([['#80ffff']]);
  });

  it('chooses the last colour on the wheel if a drag ends outside', () => {
    mouse.press(150, 100);
    mouse.move(200, 100);
    mouse.move(300, 0);
    mouse.release(300, 0);
    expect(onChange.mock.calls).toEqual([['#ff8080']]);
    expect(onRelease.mock.calls).toEqual([['#ff8080']]);
  });

  it('chooses nothing with a click in the corner next to the wheel', () => {
    mouse.press(5, 5);
    mouse.release(5, 5);
    expect(onChange).not.toHaveBeenCalled();
    expect(onRelease).not.toHaveBeenCalled();
  });

  it('can start a drag in the corner', () => {
    mouse.press(5, 5);
    mouse.move(50, 100);
    mouse.release(50, 100);
    expect(onChange.mock.calls).toEqual([['#80ffff']]);
    expect(onRelease.mock.calls).toEqual([['#80ffff']]);
  });
});

describe('the keyboard', () => {
  beforeEach(async () => {
    await show('#ffffff');
    await userEvent.tab();
  });

  it('changes the colour and its description while a key is held, and chooses it on release', async () => {
    await expect.element(wheel).toHaveAttribute('aria-valuetext', 'white, 0°, 0 %');

    await userEvent.keyboard('{PageUp>}');
    await expect.element(wheel).toHaveAttribute('aria-valuetext', 'orange, 30°, 100 %');
    expect(onChange.mock.calls).toEqual([['#ff8000']]);
    expect(onRelease).not.toHaveBeenCalled();

    await userEvent.keyboard('{/PageUp}');
    expect(onRelease.mock.calls).toEqual([['#ff8000']]);
  });

  it('turns the colour with the horizontal arrows, and makes it paler with the vertical ones', async () => {
    await userEvent.keyboard('{PageUp}{ArrowLeft}{ArrowDown}');
    await expect.element(wheel).toHaveAttribute('aria-valuetext', 'orange, 25°, 95 %');
    expect(onRelease.mock.calls).toEqual([['#ff8000'], ['#ff6a00'], ['#ff720d']]);
  });
});
