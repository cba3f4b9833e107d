import type { Locator, Page } from 'playwright-core';

type Name = string | RegExp;

export interface Point {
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

/** What a user sees and touches on a phone. Names are those that a screen reader announces. */
export interface Controls {
  button(name: Name): Locator;
  tab(name: Name): Locator;
  /** The switch of a device, room, group or setting. */
  switch(name: Name): Locator;
  checkbox(name: Name): Locator;
  slider(name: Name): Locator;
  textbox(): Locator;
  alert(name?: Name): Locator;
  text(text: Name): Locator;

  /** Presses the button with this name, which may also be the tile of a device, room or group. */
  press(name: Name): Promise<void>;
  /** Taps several controls one after the other, a frame apart, however busy the machine is. */
  tapInTurn(...controls: Locator[]): Promise<void>;
  /** Moves a finger across the screen. The mouse can't replace it, because browsers scroll by touch differently. */
  swipe(from: Point, to: Point): Promise<void>;
  openTab(name: Name): Promise<void>;
  /** Opens the controls for all lights of a room. */
  openRoomControls(room: string): Promise<void>;
  goBack(): Promise<void>;
  /** Waits until the switch has this state. Switches of devices that can't be reached are disabled. */
  expectSwitch(name: Name, state: keyof typeof SWITCH_STATES): Promise<void>;
  /** Waits until the text is shown. */
  expectText(text: Name): Promise<void>;
  /** Waits until the text is no longer shown. */
  expectNoText(text: Name): Promise<void>;
}

/** Screens below the open one stay in the document, so a control is the last one with its name. */
export function createControls(page: Page): Controls {
  const button = (name: Name) => page.getByRole('button', { name, exact: true }).last();
  // Not exact, because the name of a tab may end with a number, such as that of the available updates.
  const tab = (name: Name) => page.getByRole('tab', { name }).last();
  const text = (text: Name) => page.getByText(text, { exact: true }).last();
  return {
    button,
    tab,
    switch: (name) => page.getByRole('switch', { name, exact: true }).last(),
    checkbox: (name) => page.getByRole('checkbox', { name, exact: true }).last(),
    // Not exact either, because the name of a slider also says what it sets.
    slider: (name) => page.getByRole('slider', { name }).last(),
    textbox: () => page.getByRole('textbox').last(),
    alert: (name) => page.getByRole('alertdialog', { name }),
    text,

    press: (name) => button(name).click(),
    async tapInTurn(...controls) {
      const elements = await Promise.all(controls.map((control) => control.elementHandle()));
      await page.evaluate(async (all) => {
        for (const element of all) {
          (element as HTMLElement).click();
          await new Promise(requestAnimationFrame);
        }
      }, elements);
    },
    async swipe(from, to) {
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
    openTab: (name) => tab(name).click(),
    async openRoomControls(room) {
      await tab('Rooms').click();
      await button(room).click();
      await text('All lights').waitFor();
      await button(room).click(); // The name of the open room leads to the controls.
    },
    goBack: () => button('back').click(),
    expectSwitch: (name, state) =>
      page
        .getByRole('switch', { name, exact: true, ...SWITCH_STATES[state] })
        .last()
        .waitFor(),
    expectText: (expected) => text(expected).waitFor(),
    expectNoText: (unexpected) => text(unexpected).waitFor({ state: 'hidden' }),
  };
}
