import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { BasicSlider } from './BasicSlider';
import { renderInKit } from './kitPage/renderInKit';
import { dragMouse } from './testing/mouse';
import { pressKey } from './testing/pressKey';
import { untilMeasured } from './testing/untilMeasured';

describe('a slider from 0 to 250 in steps of 5', () => {
  const onValueChange = vi.fn();
  const onSlidingComplete = vi.fn();
  const slider = page.getByRole('slider', { name: 'Red' });

  beforeEach(async () => {
    vi.clearAllMocks();
    renderInKit(
      <BasicSlider
        accessibilityLabel="Red"
        value={0}
        maximumValue={250}
        step={5}
        allowTouchTrack
        onValueChange={onValueChange}
        onSlidingComplete={onSlidingComplete}
        style={{ width: 128 }} // 100 pixels for the track, and 14 on both sides for the thumb
      />,
    );
    await untilMeasured(slider.element()); // until then, the slider ignores the mouse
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
    await dragFromMiddle({ pixels: 60 }); // to the right end

    const values = onValueChange.mock.calls.map(([value]) => value);
    expect(values.length).toBeGreaterThan(2);
    expect(values.filter((value) => value % 5 !== 0)).toEqual([]);
    expect(onSlidingComplete).toHaveBeenLastCalledWith(250);
  });

  it('stops at 0 when it is dragged beyond its left end', async () => {
    await dragFromMiddle({ pixels: -200 });

    expect(onSlidingComplete).toHaveBeenLastCalledWith(0);
  });

  it('follows a finger that moves sideways', () => {
    touchTrack('touchstart', { x: 0, y: 20 });
    touchTrack('touchmove', { x: 30, y: 25 });
    touchTrack('touchend', { x: 30, y: 25 });

    const eightyPercent = 200; // 30 of 100 pixels to the right of the middle
    expect(onSlidingComplete).toHaveBeenCalledExactlyOnceWith(eightyPercent);
  });

  it('ignores a finger that scrolls the page', () => {
    touchTrack('touchstart', { x: 0, y: 20 });
    touchTrack('touchmove', { x: 6, y: 40 });
    // The finger moves more down than sideways, so the browser takes over the touch, and scrolls.
    slider.element().dispatchEvent(new PointerEvent('pointercancel', { bubbles: true }));
    touchTrack('touchmove', { x: 30, y: 90 });
    touchTrack('touchend', { x: 30, y: 90 });

    expect(onValueChange).not.toHaveBeenCalled();
    expect(onSlidingComplete).not.toHaveBeenCalled();
  });

  /** Presses the mouse on the middle of the slider, moves it to the right, and releases it. */
  const dragFromMiddle = ({ pixels }: { pixels: number }) => dragMouse(slider.element(), { x: pixels });

  /** Touches the slider `x` pixels to the right of its middle, and `y` pixels below its top. */
  function touchTrack(type: 'touchstart' | 'touchmove' | 'touchend', { x, y }: { x: number; y: number }) {
    const target = slider.element();
    const { left, top, width } = target.getBoundingClientRect();
    const clientX = left + width / 2 + x;
    const touch = new Touch({ identifier: 0, target, clientX, clientY: top + y });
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
