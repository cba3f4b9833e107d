import type { Locator, Page } from 'playwright-core';

type Name = string | RegExp;

interface Point {
  x: number;
  y: number;
}

const SWITCH_STATES = {
  on: { checked: true, disabled: false },
  off: { checked: false, disabled: false },
  enabled: { disabled: false },
  disabled: { disabled: true },
};

/** How many positions of the finger the page sees during a swipe. */
const SWIPE_STEPS = 10;

export type Controls = ReturnType<typeof createControls>;

/**
 * Returns what a user sees and touches on a phone. Names are those that a screen reader announces. Screens below the open
 * one stay in the document, so a control is the last one with its name.
 */
export function createControls(page: Page) {
  const button = (name: Name) => page.getByRole('button', { name, exact: true }).last();
  // Not exact, because the name of a tab may end with a number, such as that of the available updates.
  const tab = (name: Name) => page.getByRole('tab', { name }).last();
  const text = (text: Name) => page.getByText(text, { exact: true }).last();
  return {
    button,
    tab,
    /** The switch of a device, room, group or setting. */
    switch: (name: Name) => page.getByRole('switch', { name, exact: true }).last(),
    checkbox: (name: Name) => page.getByRole('checkbox', { name, exact: true }).last(),
    // Not exact either, because the name of a slider also says what it sets.
    slider: (name: Name) => page.getByRole('slider', { name }).last(),
    textbox: () => page.getByRole('textbox').last(),
    alert: (name?: Name) => page.getByRole('alertdialog', { name }),
    text,

    /** Presses the button with this name, which may also be the tile of a device, room or group. */
    press: (name: Name) => button(name).click(),
    /** Taps several controls one after the other, a frame apart, however busy the machine is. */
    async tapInTurn(...controls: Locator[]) {
      const elements = await Promise.all(controls.map((control) => control.elementHandle()));
      await page.evaluate(async (all) => {
        for (const element of all) {
          (element as HTMLElement).click();
          await new Promise(requestAnimationFrame);
        }
      }, elements);
    },
    /** Moves a finger across the screen. The mouse can't replace it, because browsers scroll by touch differently. */
    async swipe(from: Point, to: Point) {
      const devTools = await page.context().newCDPSession(page);
      const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: Point[]) =>
        devTools.send('Input.dispatchTouchEvent', { type, touchPoints });
      await touch('touchStart', from);
      for (let step = 1; step <= SWIPE_STEPS; step++) {
        await touch('touchMove', {
          x: from.x + ((to.x - from.x) * step) / SWIPE_STEPS,
          y: from.y + ((to.y - from.y) * step) / SWIPE_STEPS,
        });
        // The page sees each position. Several in one frame would be one large jump, which isn't always a swipe.
        await page.evaluate(() => new Promise(requestAnimationFrame));
      }
      await touch('touchEnd');
    },
    /** Waits until the switch has this state. Switches of devices that can't be reached are disabled. */
    expectSwitch: (name: Name, state: keyof typeof SWITCH_STATES) =>
      page
        .getByRole('switch', { name, exact: true, ...SWITCH_STATES[state] })
        .last()
        .waitFor(),
    /** Waits until the text is shown. */
    expectText: (expected: Name) => text(expected).waitFor(),
  };
}
