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
        style={{ width: 128 }} // leaves 100 pixels for the track, so each pixel is 1%
      />,
    );
    await dragToStartOnceReady();
    vi.clearAllMocks(); // the tests only count later calls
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
    await dragMouse(slider.element(), { x: 60 }); // from the middle to beyond the end

    const values = onValueChange.mock.calls.map(([value]) => value);
    expect(values.length).toBeGreaterThan(2);
    for (const value of values) expect(value % 5).toBe(0);
    expect(onSlidingComplete).toHaveBeenLastCalledWith(250);
  });

  it('follows a finger that moves sideways', () => {
    touchTrack('touchstart', { x: 50, y: 20 });
    touchTrack('touchmove', { x: 80, y: 25 });
    touchTrack('touchend', { x: 80, y: 25 });

    const eightyPercent = 200; // of 250
    expect(onSlidingComplete).toHaveBeenCalledExactlyOnceWith(eightyPercent);
  });

  it('ignores a finger that scrolls the page', () => {
    touchTrack('touchstart', { x: 50, y: 20 });
    touchTrack('touchmove', { x: 56, y: 40 });
    // The finger moves more down than sideways, so the browser takes over the touch, and scrolls.
    slider.element().dispatchEvent(new PointerEvent('pointercancel', { bubbles: true }));
    touchTrack('touchmove', { x: 80, y: 90 });
    touchTrack('touchend', { x: 80, y: 90 });

    expect(onValueChange).not.toHaveBeenCalled();
    expect(onSlidingComplete).not.toHaveBeenCalled();
  });

  /** Drags the slider to 0 until it reacts. It ignores the mouse until it has measured its own width. */
  async function dragToStartOnceReady(): Promise<void> {
    await expect.element(slider).toBeVisible();
    await vi.waitFor(async () => {
      await dragMouse(slider.element(), { x: -200 });
      expect(onSlidingComplete).toHaveBeenCalledWith(0);
    });
  }

  /** Touches a position relative to the track's start and the slider's top. */
  function touchTrack(type: 'touchstart' | 'touchmove' | 'touchend', { x, y }: { x: number; y: number }) {
    const target = slider.element();
    const { left, top } = target.getBoundingClientRect();
    const trackStart = left + 14; // at the minimum, half of the thumb is to the left of the track
    const touch = new Touch({ identifier: 0, target, clientX: trackStart + x, clientY: top + y });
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
