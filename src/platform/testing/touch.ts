import { onTestFinished } from 'vitest';
import { cdp } from 'vitest/browser';

type Send = (name: string, input: object) => Promise<unknown>;

/** When fingers touch, in seconds. Else it is now. */
let timestamp: number | undefined;

/** Until the end of the test no time passes between two touches, however busy the machine is. */
export function hurryFingers(): void {
  timestamp = Date.now() / 1000;
  onTestFinished(() => {
    timestamp = undefined;
  });
}

/** A real finger on a place of the test's page, or lifted without one. The browser makes its own clicks of it. */
export function touch(type: 'touchStart' | 'touchMove' | 'touchEnd', ...[x, y]: [] | [x: number, y: number]) {
  const frame = window.frameElement!.getBoundingClientRect();
  const touchPoints = x === undefined || y === undefined ? [] : [{ x: frame.x + x, y: frame.y + y }];
  const input = { type, touchPoints, timestamp };
  return (cdp() as unknown as { send: Send }).send('Input.dispatchTouchEvent', input);
}

/**
 * Slips by some pixels, as fingers do. Ends when the browser has told the page of the click, also if nobody else hears
 * of it.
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
