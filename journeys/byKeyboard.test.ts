import type { CDPSession, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { HOME_PASSWORD } from '../simulated-home/air/air.ts';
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

/** What a screen reader says of the element that has the focus: its role, its name and its value. */
async function hear(): Promise<string> {
  const { result } = await reader.send('Runtime.evaluate', { expression: 'document.activeElement' });
  const tree = await reader.send('Accessibility.getPartialAXTree', {
    objectId: result.objectId,
    fetchRelatives: false,
  });
  const [node] = tree.nodes;
  const valueText = node?.properties?.find(({ name }) => name === 'valuetext')?.value.value;
  return [node?.role?.value, node?.name?.value, valueText].filter(Boolean).join(' ');
}

/** Goes on with the Tab key until the reader says this. */
async function reach(what: string, way = 'Tab'): Promise<void> {
  const heard: string[] = [];
  while (heard.length < 80) {
    const now = await hear();
    if (now.startsWith(what)) return;
    heard.push(now);
    await page.keyboard.press(way);
  }
  throw new Error(`The keyboard does not reach "${what}", only ${[...new Set(heard)].join(', ')}`);
}

async function press(what: string, way?: string): Promise<void> {
  await reach(what, way);
  await page.keyboard.press('Enter');
}

const comesTo = (what: string) => expect.poll(hear).toMatch(new RegExp(`^${what}`));

it('a lamp is set up, coloured, put into a routine and removed by keyboard and by ear alone', async () => {
  const lamp = await app.home.unpack({
    name: 'Hall lamp',
    productId: '@tovra.lighting.rgb-cw-ww.e27',
    hardwareRevision: '3',
    firmwareVersion: 'V1.1.1.700',
    level: -40,
  });
  await press('button Add');
  await comesTo('button Add device');
  await page.keyboard.press('Enter');
  await comesTo('heading Connection mode');
  await press('button Next');
  await comesTo('heading Device found');
  await press('button Connect device');
  await comesTo('heading Connect device');
  await reach('textbox Wi-Fi password');
  await page.keyboard.type(HOME_PASSWORD);
  await press('button Connect device');
  await comesTo('heading All done!');
  await press('button Finish setup');
  await comesTo('button Add');

  await press('button Lamp 6');
  await comesTo('heading Lamp 6');
  await press('tab Color');
  await reach('slider Color');
  await page.keyboard.press('PageUp');
  await expect.poll(() => lamp.state.color).toEqual({ red: 255, green: 128, blue: 0 });
  await page.keyboard.press('Escape');
  await comesTo('button Lamp 6');

  await press('tab Automation Service');
  await press('tab Routine');
  await press('button Create routine');
  await comesTo('heading Add new routine');
  await reach('textbox Name');
  await page.keyboard.type('Morning');
  await press('button Monday');
  await press('button Add new task');
  await comesTo('heading Add new task');
  await press('button Devices');
  await comesTo('heading Select devices');
  await press('checkbox Lamp 6');
  await press('button Select', 'Shift+Tab');
  await comesTo('button Devices Lamp 6');
  await press('button Save task');
  await comesTo('button Add new task');
  await press('button Save routine');
  await comesTo('button Morning');

  await press('tab Home');
  await press('button Lamp 6');
  await comesTo('heading Lamp 6');
  await press('button settings', 'Shift+Tab');
  await comesTo('heading Settings');
  await press('button Remove device');
  await press('button Yes');
  await comesTo('button Robot vacuum');
  expect(errors).toEqual([]);
});
