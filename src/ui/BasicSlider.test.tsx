import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { BasicSlider } from './BasicSlider';
import { renderInKit } from './kitPage/renderInKit';
import { dragMouse } from './testing/mouse';
import { pressKey } from './testing/pressKey';

describe('a slider from 0 to 250 in steps of 5', () => {
  const onValueChange = vi.fn();
  const onSlidingComplete = vi.fn();
  const slider = page.getByRole('slider', { name: 'Red' });

  beforeEach(async () => {
    renderInKit(
      <BasicSlider
        accessibilityLabel="Red"
        value={0}
        maximumValue={250}
        step={5}
        allowTouchTrack
        onValueChange={onValueChange}
        onSlidingComplete={onSlidingComplete}
        style={{ width: 228 }}
      />,
    );
    await untilReady();
    vi.clearAllMocks(); // `untilReady` has moved the slider
  });

  it('moves by a step when an arrow key is pressed', async () => {
    await pressKey(slider, '{ArrowRight}');

    expect(onSlidingComplete).toHaveBeenLastCalledWith(5);
  });

  it('jumps to where it is tapped', async () => {
    await userEvent.click(slider); // in the middle

    const half = 125;
    expect(onValueChange).toHaveBeenLastCalledWith(half);
    expect(onSlidingComplete).toHaveBeenLastCalledWith(half);
  });

  it('reports every step while it is dragged, and the last one when it is released', async () => {
    await dragMouse(slider.element(), { x: 200 }); // from the middle, beyond the end

    const values = onValueChange.mock.calls.map(([value]) => value);
    expect(values.length).toBeGreaterThan(2);
    for (const value of values) expect(value % 5).toBe(0);
    expect(onSlidingComplete).toHaveBeenLastCalledWith(250);
  });

  it('follows a finger that moves sideways', () => {
    touchSlider('touchstart', { x: 100, y: 20 });
    touchSlider('touchmove', { x: 150, y: 25 });
    touchSlider('touchend', { x: 150, y: 25 });

    // The values begin 14 points from the edge. From there, each point is worth 1.25.
    expect(onSlidingComplete).toHaveBeenCalledExactlyOnceWith((150 - 14) * 1.25);
  });

  it('ignores a finger that scrolls the page', () => {
    touchSlider('touchstart', { x: 100, y: 20 });
    touchSlider('touchmove', { x: 106, y: 40 });
    // The finger moves more down than sideways, so the browser takes over the touch, and scrolls.
    slider.element().dispatchEvent(new PointerEvent('pointercancel', { bubbles: true }));
    touchSlider('touchmove', { x: 150, y: 90 });
    touchSlider('touchend', { x: 150, y: 90 });

    expect(onValueChange).not.toHaveBeenCalled();
    expect(onSlidingComplete).not.toHaveBeenCalled();
  });

  /** Waits until the slider has measured its own width. Until then, it ignores the mouse. */
  async function untilReady(): Promise<void> {
    await expect.element(slider).toBeVisible();
    await vi.waitFor(async () => {
      await dragMouse(slider.element(), { x: -200 });
      expect(onSlidingComplete).toHaveBeenCalledWith(0);
    });
  }

  /** Touches a position relative to the slider's top left corner. */
  function touchSlider(type: 'touchstart' | 'touchmove' | 'touchend', { x, y }: { x: number; y: number }) {
    const target = slider.element();
    const { left, top } = target.getBoundingClientRect();
    const touch = new Touch({ identifier: 0, target, clientX: left + x, clientY: top + y });
    target.dispatchEvent(
      new TouchEvent(type, {
        bubbles: true,
        cancelable: true,
        touches: type === 'touchend' ? [] : [touch],
        changedTouches: [touch],
      }),
    );
  }
});
