/*
 * Plays user journeys through the app against a simulated vacuum. The tests open a page, press
 * what a user would press, and then check both what the page shows and which commands reached the
 * device. Faults are caused on the device's side, by unplugging it or by making it refuse a
 * request. The tests about runtimes both start from the list that `openWornParts` opens.
 */
import { describe, expect } from 'vitest';
import { expectCommands } from './expectCommands.ts';
import { it } from './fixtures.ts';
import type { OpenPhone } from './testedApp.ts';

it('a vacuum with a fault can be located once it is connected again', async ({ home, phone }) => {
  const vacuum = home.device('Robot vacuum');
  await vacuum.unplug();
  // This link opens the page that explains a low battery.
  await phone.page.goto(new URL(`/modal_error/FAULT_LOWPOWER/${vacuum.deviceId}`, phone.url).href);
  await phone.expectText('Low battery');
  const find = phone.button(/find/i);
  expect(await find.isDisabled()).toBe(true);

  await vacuum.plugIn();
  // Polls because the app may notice the reconnection only after a moment.
  await expect.poll(() => find.isEnabled()).toBe(true);
  await find.click();

  await expectCommands(vacuum, [{ beeping: 'on' }]);
});

describe('the runtime of a worn part of the vacuum', () => {
  it('is shown, and reset after the part was replaced', async ({ home, phone }) => {
    const vacuum = home.device('Robot vacuum');
    await openWornParts(phone);
    await phone.button(/^Filter Total runtime 42 hours/).waitFor();
    await phone.button(/^Main Brush Total runtime 57 hours/).waitFor();
    await phone.button(/^Side Brushes Total runtime 72 hours/).waitFor();
    await phone.press(/^Filter/);

    await phone.press('Reset runtime');

    await phone.expectText('Total runtime 0 hours');
    await expectCommands(vacuum, [{ action: 'reset', filter: true }]);
    // Going back checks that the list shows the new runtime too, not just the part's own page.
    await phone.press('back');
    await phone.button(/^Filter Total runtime 0/).waitFor();
  });

  it('stays as it is if the vacuum refuses the reset', async ({ home, phone }) => {
    const vacuum = home.device('Robot vacuum');
    await openWornParts(phone);
    await phone.press(/^Main Brush Total runtime 57 hours/); // devices call it "rollingbrush"

    // Added only now, so that the requests that open the pages don't use up the single failure.
    vacuum.atHome.faults.add({ what: 'request', status: 500, times: 1 });
    await phone.press('Reset runtime');

    // Proves that the reset was really sent. Without this, an unchanged 57 hours could also mean
    // that the button did nothing.
    await expectCommands(vacuum, [{ action: 'reset', rollingbrush: true }]);
    await phone.expectText('Total runtime 57 hours');
    await phone.press('back');
    await phone.button(/^Main Brush Total runtime 57/).waitFor();
  });
});

async function openWornParts(phone: OpenPhone) {
  await phone.press('Robot vacuum');
  await phone.press('settings');
  await phone.press('Care & Maintenance');
}
