import { describe, expect } from 'vitest';
import type { Home } from '../simulated-home/home.ts';
import { it } from './fixtures.ts';
import type { OpenPhone } from './testedApp.ts';

it('an air purifier shows at once that its filter was taken out, and put back', async ({ home, phone }) => {
  const purifier = home.device('Air purifier');
  await openPurifier(phone, 'Air purifier');

  purifier.change({ fremoval_status: 1 });
  await phone.text('Please insert filter!').click();
  await phone.expectText('No filter recognized');
  await phone.expectText('0%');

  purifier.change({ fremoval_status: 0 });
  await phone.expectText('HEPA Pet Hair');
  await phone.expectText('180 days remaining');
  await phone.goBack();
  await phone.expectText('Filter life time');
});

describe('a group of two purifiers', () => {
  it('shows their average air quality', async ({ home, openPhone }) => {
    const { purifier, officePurifier } = await addCleanAirGroup(home);
    const phone = await openPhone();
    purifier.change({ aqi_num: 30 });
    officePurifier.change({ aqi_num: 50 });

    await phone.openTab('Groups');
    await phone.press('Clean air');

    await phone.expectText('40');
    await phone.expectText('Light pollution');
  });

  it('leaves a scene running on the purifier that refuses to stop it', async ({ home, openPhone }) => {
    const { officePurifier } = await addCleanAirGroup(home);
    const phone = await openPhone();
    await phone.openTab('Groups');
    await phone.press('Clean air');
    await phone.openTab('Scenes');
    await phone.press('play Baby');
    await phone.button('stop Baby').waitFor();

    officePurifier.atHome.faults.add({ what: 'routine', status: 500 });
    await phone.press('stop Baby');
    await phone.button('play Baby').waitFor();
    await phone.goBack();

    await phone.openTab('Devices');
    await openPurifier(phone, 'Air purifier');
    await phone.expectText('Sleep mode'); // shown instead of a scene
    await phone.goBack();
    await openPurifier(phone, 'Office purifier');
    await phone.expectText('Scene: Baby');
    await phone.expectText(/^5\d:\d\d min\. remaining$/); // almost an hour
  });
});

it('a vacuum with a fault can be located once it is connected again', async ({ home, phone }) => {
  const vacuum = home.device('Robot vacuum');
  await vacuum.unplug();
  // This link opens the page that explains a low battery.
  await phone.page.goto(new URL(`/modal_error/FAULT_LOWPOWER/${vacuum.deviceId}`, phone.url).href);
  await phone.expectText('Low battery');
  const find = phone.button(/find/i);
  expect(await find.isDisabled()).toBe(true);

  await vacuum.plugIn();
  await expect.poll(() => find.isEnabled()).toBe(true);
  await find.click();

  await vacuum.journal.waitFor(({ body }) => (body as { beeping?: string }).beeping === 'on');
});

/** Opens a purifier for the first time, which explains the screen. */
async function openPurifier(phone: OpenPhone, name: string) {
  await phone.press(name);
  await phone.press('Got it');
}

/** Adds a second purifier, and a group of both. */
async function addCleanAirGroup(home: Home) {
  const purifier = home.device('Air purifier');
  const officePurifier = await home.addDevice({ ...purifier.record, name: 'Office purifier' });
  home.cloud.data.change(() => {
    const devices = [purifier.record, officePurifier.record];
    home.cloud.storedAccount.settings.deviceGroups.push({
      id: 'clean-air',
      name: 'Clean air',
      type: 'group',
      devices,
    });
  });
  return { purifier, officePurifier };
}
