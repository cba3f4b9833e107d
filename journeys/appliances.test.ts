import { describe, expect } from 'vitest';
import type { Home } from '../simulated-home/home.ts';
import type { OpenPhone } from './appUnderTest.ts';
import { expectCommands } from './expectCommands.ts';
import { it, openLoggedInPhone } from './fixtures.ts';
import { tapInTurn } from './tapInTurn.ts';

/** The id of a built-in scene that lasts ten minutes. */
const SMOKING = '201';
/** The id of a built-in scene that lasts an hour. */
const BABY = '204';

/** The remaining times that the app shows. */
const ALMOST_AN_HOUR = /^5\d:\d\d min\. remaining$/;
const ALMOST_AN_HOUR_IN_LIST = /^5\d:\d\d min\.$/;
const LESS_THAN_TEN_MINUTES = /^0\d:\d\d min\. remaining$/;
const MORE_THAN_TEN_MINUTES = /^1\d:\d\d min\. remaining$/;

const runScene = (scene: string) => ({ type: 'routine', action: 'routine_run', id: '0', scene });
const stopScene = (scene: string) => ({ type: 'routine', action: 'routine_stop', id: '0', scene });

describe('an air purifier', () => {
  it('gets only the last of several quickly tapped scenes', async ({ home, phone }) => {
    await openScenes(phone, home);

    await tapInTurn(phone, ['play Smoking', 'play Meeting', 'play Baby']);

    await expectCommands(home.device('Air purifier'), [runScene(BABY)]);
    await phone.openTab('Overview');
    await phone.expectText('Scene: Baby');
  });

  it('counts a scene down until it is stopped', async ({ home, phone }) => {
    await openScenes(phone, home);
    await phone.press('play Baby');
    await phone.expectText(ALMOST_AN_HOUR_IN_LIST);
    await expectCommands(home.device('Air purifier'), [runScene(BABY)]);

    await phone.press('stop Baby');

    await phone.button('play Baby').waitFor();
    await expectCommands(home.device('Air purifier'), [stopScene(BABY)]);
  });

  it('does not restart a running scene that is renamed', async ({ home, phone }) => {
    await openScenes(phone, home);
    await phone.press('play Smoking');
    await expectCommands(home.device('Air purifier'), [runScene(SMOKING)]);

    await phone.press('Smoking');
    await phone.textbox().fill('Cigars');
    await saveScene(phone);

    await phone.openTab('Overview');
    await phone.expectText('Scene: Cigars');
    await phone.expectText(LESS_THAN_TEN_MINUTES);
    await expectCommands(home.device('Air purifier'), []);
  });

  it('restarts a running scene that gets another phase, and can still stop it', async ({ home, phone }) => {
    await openScenes(phone, home);
    await phone.press('play Smoking');
    await expectCommands(home.device('Air purifier'), [runScene(SMOKING)]);

    await phone.press('Smoking');
    await phone.press('Add phase');
    await saveScene(phone);

    await phone.openTab('Overview');
    await phone.expectText(MORE_THAN_TEN_MINUTES);
    await expectCommands(home.device('Air purifier'), [runScene(SMOKING)]);
    await phone.press('stop Scene: Smoking');
    await phone.expectNoText('Scene: Smoking');
  });

  it('is not shown with a scene that it has refused', async ({ home, phone }) => {
    const { faults, atHome } = home.device('Air purifier');
    await openScenes(phone, home);
    faults.add({ what: 'routine', status: 500 });
    // Holds back the refusal until the scene is shown as running. Otherwise, the test could find the "play" button from
    // before the press.
    atHome.faults.freeze();
    await phone.press('play Meeting');
    await phone.button('stop Meeting').waitFor();

    atHome.faults.thaw();

    await phone.button('play Meeting').waitFor();
  });

  it('shows at once that its filter was taken out, and put back', async ({ home, phone }) => {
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
});

describe('a group of two purifiers', () => {
  it('shows their average air quality', async ({ app, home }) => {
    const { purifier, officePurifier } = await addCleanAirGroup(home);
    const phone = await openLoggedInPhone(app);
    purifier.change({ aqi_num: 30 });
    officePurifier.change({ aqi_num: 50 });

    await phone.openTab('Groups');
    await phone.press('Clean air');

    await phone.expectText('40');
    await phone.expectText('Light pollution');
  });

  it('leaves a scene running on the purifier that refuses to stop it', async ({ app, home }) => {
    const { officePurifier } = await addCleanAirGroup(home);
    const phone = await openLoggedInPhone(app);
    await phone.openTab('Groups');
    await phone.press('Clean air');
    await phone.openTab('Scenes');
    await phone.press('play Baby');
    await phone.expectText(ALMOST_AN_HOUR_IN_LIST);

    officePurifier.atHome.faults.add({ what: 'routine', status: 500 });
    await phone.press('stop Baby');
    await phone.button('play Baby').waitFor();
    await phone.goBack();

    await phone.openTab('Devices');
    await openPurifier(phone, 'Air purifier');
    await phone.expectText('Sleep mode');
    await phone.goBack();
    await openPurifier(phone, 'Office purifier');
    await phone.expectText('Scene: Baby');
    await phone.expectText(ALMOST_AN_HOUR);
  });
});

it('a link explains a fault of the vacuum, which can be located once it is connected again', async ({
  home,
  phone,
}) => {
  const vacuum = home.device('Robot vacuum');
  await vacuum.unplug();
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

async function openScenes(phone: OpenPhone, home: Home) {
  await openPurifier(phone, 'Air purifier');
  await phone.openTab('Scenes');
  home.device('Air purifier').journal.clear();
}

async function saveScene(phone: OpenPhone) {
  await phone.press('Save');
  await phone.text('Edit scene').waitFor({ state: 'detached' });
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
