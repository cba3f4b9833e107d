import type { CDPSession, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { HOME_PASSWORD } from '../simulated-home/wireless/wifiNetworks.ts';
import { type AppUnderTest, startAppUnderTest } from './appUnderTest.ts';
import { logIn } from './logIn.ts';

let app: AppUnderTest;
let page: Page;
let reader: CDPSession;
let errors: string[];

beforeAll(async () => {
  app = await startAppUnderTest();
  ({ page, errors } = await app.openPhone());
  await logIn(page, app.home.cloud.demoAccount);
  reader = await page.context().newCDPSession(page);
});
afterAll(() => app.close());

/** Returns what a screen reader announces for the focused element: its role, its name and its value. */
async function readAnnouncement(): Promise<string> {
  const { result } = await reader.send('Runtime.evaluate', { expression: 'document.activeElement' });
  const tree = await reader.send('Accessibility.getPartialAXTree', {
    objectId: result.objectId,
    fetchRelatives: false,
  });
  const [node] = tree.nodes;
  const valueText = node?.properties?.find(({ name }) => name === 'valuetext')?.value.value;
  return [node?.role?.value, node?.name?.value, valueText].filter(Boolean).join(' ');
}

/** Presses the Tab key until the announcement of the focused element begins with `what`. */
async function moveFocusTo(what: string, key = 'Tab'): Promise<void> {
  const announcements: string[] = [];
  while (announcements.length < 80) {
    const announcement = await readAnnouncement();
    if (announcement.startsWith(what)) return;
    announcements.push(announcement);
    await page.keyboard.press(key);
  }
  throw new Error(`Cannot reach "${what}" with the keyboard, only ${[...new Set(announcements)].join(', ')}`);
}

async function press(what: string, key?: string): Promise<void> {
  await moveFocusTo(what, key);
  await page.keyboard.press('Enter');
}

const expectFocusOn = (what: string) => expect.poll(readAnnouncement).toMatch(new RegExp(`^${what}`));

it('a lamp can be set up, coloured, added to a routine and removed by keyboard and screen reader', async () => {
  const lamp = await app.home.unpack({
    name: 'Hall lamp',
    productId: '@tovra.lighting.rgb-cw-ww.e27',
    hardwareRevision: '3',
    firmwareVersion: 'V1.1.1.700',
    level: -40,
  });
  await press('button Add');
  await expectFocusOn('button Add device');
  await page.keyboard.press('Enter');
  await expectFocusOn('heading Connection mode');
  await press('button Next');
  await expectFocusOn('heading Device found');
  await press('button Connect device');
  await expectFocusOn('heading Connect device');
  await moveFocusTo('textbox Wi-Fi password');
  await page.keyboard.type(HOME_PASSWORD);
  await press('button Connect device');
  await expectFocusOn('heading All done!');
  await press('button Finish setup');
  await expectFocusOn('button Add');

  await press('button Lamp 6');
  await expectFocusOn('heading Lamp 6');
  await press('tab Color');
  await moveFocusTo('slider Color');
  await page.keyboard.press('PageUp');
  await expect.poll(() => lamp.state.color).toEqual({ red: 255, green: 128, blue: 0 });
  await page.keyboard.press('Escape');
  await expectFocusOn('button Lamp 6');

  await press('tab Automation Service');
  await press('tab Routine');
  await press('button Create routine');
  await expectFocusOn('heading Add new routine');
  await moveFocusTo('textbox Name');
  await page.keyboard.type('Morning');
  await press('button Monday');
  await press('button Add new task');
  await expectFocusOn('heading Add new task');
  await press('button Devices');
  await expectFocusOn('heading Select devices');
  await press('checkbox Lamp 6');
  await press('button Select', 'Shift+Tab');
  await expectFocusOn('button Devices Lamp 6');
  await press('button Save task');
  await expectFocusOn('button Add new task');
  await press('button Save routine');
  await expectFocusOn('button Morning');

  await press('tab Home');
  await press('button Lamp 6');
  await expectFocusOn('heading Lamp 6');
  await press('button settings', 'Shift+Tab');
  await expectFocusOn('heading Settings');
  await press('button Remove device');
  await press('button Yes');
  await expectFocusOn('button Robot vacuum');
  expect(errors).toEqual([]);
});
