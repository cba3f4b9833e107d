import { onTestFinished } from 'vitest';
import { cdp } from 'vitest/browser';

type Send = (name: string, input: object) => Promise<unknown>;

/** The time of all touches, in seconds. If it isn't set, the current time is used. */
let timestamp: number | undefined;

/** Gives all touches of this test the same time, however busy the machine is. */
export function freezeTouchTime(): void {
  timestamp = Date.now() / 1000;
  onTestFinished(() => {
    timestamp = undefined;
  });
}

/**
 * Sends a real touch at a position on the test's page, or lifts the finger if there is no position. The browser creates
 * the clicks.
 */
export function touch(type: 'touchStart' | 'touchMove' | 'touchEnd', ...[x, y]: [] | [x: number, y: number]) {
  const frame = window.frameElement!.getBoundingClientRect();
  const touchPoints = x === undefined || y === undefined ? [] : [{ x: frame.x + x, y: frame.y + y }];
  const input = { type, touchPoints, timestamp };
  return (cdp() as unknown as { send: Send }).send('Input.dispatchTouchEvent', input);
}

/**
 * Taps with a slip of some pixels, as fingers do. Resolves when the browser has fired the click, even if the app
 * suppresses it.
 */
export async function tap(x: number, y: number): Promise<void> {
  const clicked = new Promise((resolve) =>
    window.addEventListener('click', resolve, { capture: true, once: true }),
  );
  await touch('touchStart', x, y);
  await touch('touchMove', x + 7, y);
  await touch('touchEnd');
  await clicked;
}
