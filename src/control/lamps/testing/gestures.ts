import type { Locator } from 'vitest/browser';

/** The vertical middle of a slider, in pixels. */
const MIDDLE = 15;

/**
 * Returns the parts of a drag with the mouse on a control. Points are relative to the control's upper left corner. By
 * default, they are in the middle of a slider. Sliders ignore the mouse and fingers until they know their size, so wait
 * with `untilMeasured` before.
 */
export function mouseOn(control: Locator) {
  const dispatch =
    (type: string, buttons: number) =>
    (x: number, y = MIDDLE) => {
      const { left, top } = control.element().getBoundingClientRect();
      const place = { clientX: left + x, clientY: top + y, buttons };
      control.element().dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, ...place }));
    };
  return { press: dispatch('mousedown', 1), move: dispatch('mousemove', 1), release: dispatch('mouseup', 0) };
}

/** Returns the parts of a drag with a finger, like `mouseOn`. Each finger has its own identifier. */
export function fingerOn(control: Locator, identifier = 0) {
  const dispatch =
    (type: 'touchstart' | 'touchmove' | 'touchend') =>
    (x: number, y = MIDDLE) => {
      const target = control.element();
      const { left, top } = target.getBoundingClientRect();
      const [clientX, clientY] = [left + x, top + y];
      const touch = new Touch({ identifier, target, clientX, clientY, pageX: clientX, pageY: clientY });
      const touches = type === 'touchend' ? [] : [touch];
      const lists = { touches, targetTouches: touches, changedTouches: [touch] };
      target.dispatchEvent(new TouchEvent(type, { bubbles: true, cancelable: true, ...lists }));
    };
  return { press: dispatch('touchstart'), move: dispatch('touchmove'), release: dispatch('touchend') };
}
