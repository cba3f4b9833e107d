import type { Locator } from 'vitest/browser';

/**
 * Returns functions that press, move and release the mouse on a control. They take a position in shares of the control's
 * width and height, by default its centre. Sliders ignore the mouse and fingers until they know their size, so wait for
 * `untilMeasured` first.
 */
export function mouseOn(control: Locator) {
  const dispatch = (type: string, buttons: number) => (x?: number, y?: number) => {
    const place = { ...toPagePoint(control, x, y), buttons };
    control.element().dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, ...place }));
  };
  return { press: dispatch('mousedown', 1), move: dispatch('mousemove', 1), release: dispatch('mouseup', 0) };
}

/** Returns the same functions as `mouseOn`, but for a finger. Each finger has its own identifier. */
export function fingerOn(control: Locator, identifier = 0) {
  const dispatch = (type: 'touchstart' | 'touchmove' | 'touchend') => (x?: number, y?: number) => {
    const target = control.element();
    const { clientX, clientY } = toPagePoint(control, x, y);
    const touch = new Touch({ identifier, target, clientX, clientY, pageX: clientX, pageY: clientY });
    const touches = type === 'touchend' ? [] : [touch];
    const lists = { touches, targetTouches: touches, changedTouches: [touch] };
    target.dispatchEvent(new TouchEvent(type, { bubbles: true, cancelable: true, ...lists }));
  };
  return { press: dispatch('touchstart'), move: dispatch('touchmove'), release: dispatch('touchend') };
}

function toPagePoint(control: Locator, x = 0.5, y = 0.5) {
  const { left, top, width, height } = control.element().getBoundingClientRect();
  return { clientX: left + x * width, clientY: top + y * height };
}

/** Finds the knob of a slider, which is the only part with a position of its own. The knob moves within its parent. */
export function findKnob(slider: Locator): HTMLElement {
  const knob = slider.element().querySelector<HTMLElement>('[style*="left:"]');
  if (!knob) throw new Error('No part of the slider has a style "left", by which tests find the knob');
  return knob;
}

/** Returns where to touch a slider. The share is 0 for its lowest value, and 1 for the highest. */
export function placeOnSlider(slider: Locator, share: number): number {
  const bar = findKnob(slider).parentElement!.getBoundingClientRect();
  const { left, width } = slider.element().getBoundingClientRect();
  return (bar.left + share * bar.width - left) / width;
}
