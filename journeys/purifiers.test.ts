import { describe } from 'vitest';
import type { Home } from '../simulated-home/home.ts';
import { expectCommands, expectOnlyCommands } from './expectCommands.ts';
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
  await phone.press('back');
  await phone.expectText('Filter life time');
});

// A scene is a list of commands for the fan, which the user can edit.
describe('an air purifier', () => {
  // Two built-in scenes, by their ids.
  const SMOKING_FOR_10_MINUTES = '201';
  const BABY_FOR_AN_HOUR = '204';

  const runScene = (scene: string) => ({ type: 'routine', action: 'routine_run', id: '0', scene });
  const stopScene = (scene: string) => ({ type: 'routine', action: 'routine_stop', id: '0', scene });

  it('gets only the last of several quickly tapped scenes', async ({ home, phone }) => {
    await openScenes(phone);

    const { button } = phone;
    await phone.tapInTurn(button('play Smoking'), button('play Meeting'), button('play Baby'));

    await expectOnlyCommands(home.device('Air purifier'), [runScene(BABY_FOR_AN_HOUR)]);
    await phone.tab('Overview').click();
    await phone.expectText('Scene: Baby');
  });

  it('counts a scene down until it is stopped', async ({ home, phone }) => {
    await openScenes(phone);
    await phone.press('play Baby');
    await phone.expectText(/^5\d:\d\d min\.$/); // almost an hour is left
    await expectCommands(home.device('Air purifier'), [runScene(BABY_FOR_AN_HOUR)]);

    await phone.press('stop Baby');

    await phone.button('play Baby').waitFor();
    await expectOnlyCommands(home.device('Air purifier'), [
      runScene(BABY_FOR_AN_HOUR),
      stopScene(BABY_FOR_AN_HOUR),
    ]);
  });

  it('does not restart a running scene that is renamed, and can still stop it', async ({ home, phone }) => {
    await openScenes(phone);
    await phone.press('play Smoking');
    await expectCommands(home.device('Air purifier'), [runScene(SMOKING_FOR_10_MINUTES)]);

    await phone.press('Smoking');
    await phone.textbox().fill('Cigars');
    await saveScene(phone);

    await phone.tab('Overview').click();
    await phone.expectText(/^0\d:\d\d min\. remaining$/); // less than ten minutes, as before
    await expectOnlyCommands(home.device('Air purifier'), [runScene(SMOKING_FOR_10_MINUTES)]);
    await phone.press('stop Scene: Cigars');
    await phone.text('Scene: Cigars').waitFor({ state: 'hidden' });
  });

  it('is not shown with a scene that it has refused', async ({ home, phone }) => {
    const { faults, atHome } = home.device('Air purifier');
    await openScenes(phone);
    faults.add({ what: 'routine', status: 500 });

    atHome.faults.freeze(); // holds back the refusal
    await phone.press('play Meeting');
    await phone.button('stop Meeting').waitFor(); // the app already shows the scene
    atHome.faults.thaw();

    await phone.button('play Meeting').waitFor();
  });
});

describe('a group of two purifiers', () => {
  it('shows their average air quality', async ({ home, openPhone }) => {
    const { purifier, officePurifier } = await addCleanAirGroup(home);
    purifier.change({ aqi_num: 30 });
    officePurifier.change({ aqi_num: 50 });
    const phone = await openPhone();

    await phone.tab('Groups').click();
    await phone.press('Clean air');

    await phone.expectText('40');
    await phone.expectText('Light pollution');
  });

  it('leaves a scene running on the purifier that refuses to stop it', async ({ home, openPhone }) => {
    const { officePurifier } = await addCleanAirGroup(home);
    const phone = await openPhone();
    await phone.tab('Groups').click();
    await phone.press('Clean air');
    await phone.tab('Scenes').click();
    await phone.press('play Baby');
    await phone.button('stop Baby').waitFor();

    officePurifier.atHome.faults.add({ what: 'routine', status: 500 });
    await phone.press('stop Baby');
    await phone.button('play Baby').waitFor();
    await phone.press('back');

    await phone.tab('Devices').click();
    await openPurifier(phone, 'Air purifier');
    await phone.expectText('Sleep mode'); // shown instead of a scene
    await phone.press('back');
    await openPurifier(phone, 'Office purifier');
    await phone.expectText('Scene: Baby');
    await phone.expectText(/^5\d:\d\d min\. remaining$/); // almost an hour
  });
});

/** Opens a purifier for the first time, which explains the screen. */
async function openPurifier(phone: OpenPhone, name: string) {
  await phone.press(name);
  await phone.press('Got it');
}

async function openScenes(phone: OpenPhone) {
  await openPurifier(phone, 'Air purifier');
  await phone.tab('Scenes').click();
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

async function saveScene(phone: OpenPhone) {
  await phone.press('Save');
  await phone.text('Edit scene').waitFor({ state: 'detached' });
}
