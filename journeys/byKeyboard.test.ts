import { describe, expect } from 'vitest';
import { HOME_PASSWORD } from '../simulated-home/wireless/wifiNetworks.ts';
import { it } from './fixtures.ts';
import type { OpenPhone } from './testedApp.ts';

/*
 * `press` finds an element with the Tab key, by what a screen reader announces, and presses Enter. After that, the app must
 * move the focus to the element in `leadsTo`, so that users notice what has opened.
 */
describe('with keyboard and screen reader', () => {
  it('a lamp can be set up', async ({ unpackDevice, phone }) => {
    const { press, moveFocusTo } = await openScreenReader(phone);
    await unpackDevice('@tovra.lighting.rgb-cw-ww.e27');

    await press('button Add', { leadsTo: 'button Add device' });
    await press('button Add device', { leadsTo: 'heading Connection mode' });
    await press('button Next', { leadsTo: 'heading Device found' });
    await press('button Connect device', { leadsTo: 'heading Connect device' });
    await moveFocusTo('textbox Wi-Fi password');
    await phone.page.keyboard.type(HOME_PASSWORD);
    await press('button Connect device', { leadsTo: 'heading All done!' });
    await press('button Finish setup', { leadsTo: 'button Add' });

    await moveFocusTo('button Lamp 6'); // the home already had five lamps
  });

  it('a lamp can be coloured', async ({ home, phone }) => {
    const { press, moveFocusTo, expectFocusOn } = await openScreenReader(phone);
    const lamp = home.device('Sofa lamp');
    lamp.change({ status: 'on', mode: 'rgb', color: { red: 255, green: 0, blue: 0 } });

    await press('button Sofa lamp', { leadsTo: 'heading Sofa lamp' });
    await press('tab Color');
    await moveFocusTo('slider Color');
    await phone.page.keyboard.press('PageUp'); // a step of 30° on the colour wheel, from red to orange
    await expect.poll(() => lamp.state.color).toEqual({ red: 255, green: 128, blue: 0 });

    await phone.page.keyboard.press('Escape');
    await expectFocusOn('button Sofa lamp'); // back in the list
  });

  it('a lamp can be added to a routine', async ({ phone }) => {
    const { press, pressBackwards, moveFocusTo } = await openScreenReader(phone);

    await press('tab Automation Service');
    await press('tab Routine');
    await press('button Create routine', { leadsTo: 'heading Add new routine' });
    await moveFocusTo('textbox Name');
    await phone.page.keyboard.type('Morning');
    await press('button Monday');
    await press('button Add new task', { leadsTo: 'heading Add new task' });
    await press('button Devices please select', { leadsTo: 'heading Select devices' });
    await press('checkbox Sofa lamp');
    await pressBackwards('button Select', { leadsTo: 'button Devices Sofa lamp' });
    await press('button Save task', { leadsTo: 'button Add new task' });

    await press('button Save routine', { leadsTo: 'button Morning' });
  });

  it('a lamp can be removed', async ({ phone }) => {
    const { press, pressBackwards } = await openScreenReader(phone);

    await press('button Sofa lamp', { leadsTo: 'heading Sofa lamp' });
    await pressBackwards('button settings', { leadsTo: 'heading Settings' });
    await press('button Remove device');

    await press('button Yes', { leadsTo: 'button Bedside lamp' }); // the next device in the list
  });
});

/** More than the focusable elements of any screen. */
const MAX_STEPS = 80;

/**
 * Uses the app by keyboard, and reads what a screen reader announces for the focused element: its role and name, such as
 * "slider Color".
 */
async function openScreenReader({ page }: OpenPhone) {
  const devTools = await page.context().newCDPSession(page);

  async function readAnnouncement(): Promise<string> {
    const { result } = await devTools.send('Runtime.evaluate', { expression: 'document.activeElement' });
    const tree = await devTools.send('Accessibility.getPartialAXTree', {
      objectId: result.objectId,
      fetchRelatives: false,
    });
    const [node] = tree.nodes;
    return [node?.role?.value, node?.name?.value].filter(Boolean).join(' ');
  }

  async function moveFocusTo(element: string, key: string): Promise<void> {
    const announcements: string[] = [];
    while (announcements.length < MAX_STEPS) {
      const announcement = await readAnnouncement();
      if (announcement === element) return;
      announcements.push(announcement);
      await page.keyboard.press(key);
    }
    throw new Error(
      `Cannot reach "${element}" with the keyboard, only ${[...new Set(announcements)].join(', ')}`,
    );
  }

  /** Waits until the app itself has moved the focus to an element. */
  const expectFocusOn = (element: string) => expect.poll(readAnnouncement).toBe(element);

  const createPress =
    (key: string) =>
    async (element: string, { leadsTo }: { leadsTo?: string } = {}) => {
      await moveFocusTo(element, key);
      await page.keyboard.press('Enter');
      if (leadsTo) await expectFocusOn(leadsTo);
    };

  return {
    /** Moves the focus forwards to an element with the Tab key. */
    moveFocusTo: (element: string) => moveFocusTo(element, 'Tab'),
    /**
     * Moves the focus forwards to an element, and presses Enter. If `leadsTo` is given, waits until the app has moved the
     * focus to that element.
     */
    press: createPress('Tab'),
    /** The same as `press`, but moves the focus backwards. */
    pressBackwards: createPress('Shift+Tab'),
    expectFocusOn,
  };
}
