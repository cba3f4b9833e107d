import { describe, expect } from 'vitest';
import type { Home } from '../simulated-home/home.ts';
import { expectNewCommands } from './expectNewCommands.ts';
import { it } from './fixtures.ts';
import type { OpenPhone } from './testedApp.ts';

// Air purifiers play scenes, and lamps play effects. Both are lists of commands that the user can edit.

// Two built-in scenes of the air purifier, by their ids.
const SMOKING_FOR_10_MINUTES = '201';
const BABY_FOR_AN_HOUR = '204';

const runScene = (scene: string) => ({ type: 'routine', action: 'routine_run', id: '0', scene });
const stopScene = (scene: string) => ({ type: 'routine', action: 'routine_stop', id: '0', scene });

describe('an air purifier', () => {
  it('gets only the last of several quickly tapped scenes', async ({ home, phone }) => {
    await openScenes(phone, home);

    const { button } = phone;
    await phone.tapInTurn(button('play Smoking'), button('play Meeting'), button('play Baby'));

    await expectNewCommands(home.device('Air purifier'), [runScene(BABY_FOR_AN_HOUR)]);
    await phone.openTab('Overview');
    await phone.expectText('Scene: Baby');
  });

  it('counts a scene down until it is stopped', async ({ home, phone }) => {
    await openScenes(phone, home);
    await phone.press('play Baby');
    await phone.expectText(/^5\d:\d\d min\.$/); // almost an hour is left
    await expectNewCommands(home.device('Air purifier'), [runScene(BABY_FOR_AN_HOUR)]);

    await phone.press('stop Baby');

    await phone.button('play Baby').waitFor();
    await expectNewCommands(home.device('Air purifier'), [stopScene(BABY_FOR_AN_HOUR)]);
  });

  it('does not restart a running scene that is renamed', async ({ home, phone }) => {
    await openScenes(phone, home);
    await phone.press('play Smoking');
    await expectNewCommands(home.device('Air purifier'), [runScene(SMOKING_FOR_10_MINUTES)]);

    await phone.press('Smoking');
    await phone.textbox().fill('Cigars');
    await saveScene(phone);

    await phone.openTab('Overview');
    await phone.expectText('Scene: Cigars');
    await phone.expectText(/^0\d:\d\d min\. remaining$/); // less than ten minutes, as before
    await expectNewCommands(home.device('Air purifier'), []);
  });

  it('restarts a running scene that gets another phase, and can still stop it', async ({ home, phone }) => {
    await openScenes(phone, home);
    await phone.press('play Smoking');
    await expectNewCommands(home.device('Air purifier'), [runScene(SMOKING_FOR_10_MINUTES)]);

    await phone.press('Smoking');
    await phone.press('Add phase');
    await saveScene(phone);

    await phone.openTab('Overview');
    await phone.expectText(/^1\d:\d\d min\. remaining$/); // more than ten minutes
    await expectNewCommands(home.device('Air purifier'), [runScene(SMOKING_FOR_10_MINUTES)]);
    await phone.press('stop Scene: Smoking');
    await phone.expectNoText('Scene: Smoking');
  });

  it('is not shown with a scene that it has refused', async ({ home, phone }) => {
    const { faults, atHome } = home.device('Air purifier');
    await openScenes(phone, home);
    faults.add({ what: 'routine', status: 500 });

    atHome.faults.freeze(); // holds back the refusal
    await phone.press('play Meeting');
    await phone.button('stop Meeting').waitFor(); // the app already shows the scene
    atHome.faults.thaw();

    await phone.button('play Meeting').waitFor();
  });
});

describe('the list of effects', () => {
  const playColdWhite = { action: 'routine_run', scene: '102' };
  const ROMANTIC = '110';

  async function openEffects(home: Home, phone: OpenPhone, name: string) {
    const lamp = home.device(name);
    await phone.press(name);
    await phone.openTab('Effects');
    lamp.journal.clear();
    return lamp;
  }

  it('sends only the last effect if several are tapped within a moment', async ({ home, phone }) => {
    const lamp = await openEffects(home, phone, 'Sofa lamp');

    const { button } = phone;
    await phone.tapInTurn(button('Warm White'), button('Daylight'), button('Cold White'));

    await expectNewCommands(lamp, [playColdWhite]);
  });

  it('sends an effect again only after the lamp has played another one', async ({ home, phone }) => {
    const lamp = await openEffects(home, phone, 'Sofa lamp');
    await phone.press('Cold White');
    await expectNewCommands(lamp, [playColdWhite]);

    await phone.press('Cold White');
    await expectNewCommands(lamp, []);

    lamp.change({ mode: 'cmd', active_scene: ROMANTIC }); // as if another phone had started this effect
    await phone.page.getByRole('button', { name: 'Cold White', pressed: false }).waitFor();
    await phone.press('Cold White');
    await expectNewCommands(lamp, [playColdWhite]);
  });

  it('stores an effect on a Vanteri shield before it starts', async ({ home, phone }) => {
    const shield = await openEffects(home, phone, 'Vanteri shield');

    await phone.press('Fireplace');

    await expectNewCommands(shield, [{ action: 'put' }, { action: 'start' }]);
  });
});

describe('a new effect', () => {
  /** Red, green, blue, cold white, warm white, the brightness and the transition time. It is repeated every 5 seconds. */
  const SHOW_ORANGE = '5ch 65535 32896 0 0 0 65535 0;p 5000;l 0;';

  it('can be played on another phone', async ({ home, phones: [phone, otherPhone] }) => {
    await openEffectsOfBedroom(otherPhone);
    await openEffectsOfBedroom(phone);
    await enterCampfire(phone);
    await phone.press('Save');

    await otherPhone.press('Campfire'); // plays the effect

    const { id } = home.cloud.storedAccount.effects.find(({ label }) => label === 'Campfire')!;
    await expectNewCommands(home.device('Bedside lamp'), [
      { action: 'routine_run', id: '0', scene: String(id), commands: SHOW_ORANGE },
    ]);
  });

  it('for the lamps of a room is not sent to its air purifier', async ({ home, phone }) => {
    const purifier = home.device('Air purifier');
    await openEffectsOfBedroom(phone);
    await enterCampfire(phone);
    await phone.press('Save');
    purifier.journal.clear();

    await phone.press('Campfire');

    await expectNewCommands(home.device('Bedside lamp'), [{ action: 'routine_run' }]);
    await expectNewCommands(purifier, []);
  });

  it('causes a single alert if the cloud refuses it, and can be saved again', async ({ home, phone }) => {
    const { faults, journal } = home.cloud;
    await openEffectsOfBedroom(phone);
    await enterCampfire(phone);

    faults.add({ what: 'POST /effects*', status: 422, times: 1 });
    await phone.press('Save');
    await phone.press('OK'); // in the alert
    expect(await phone.alert().count()).toBe(0);

    await phone.press('Save'); // with the same name and colour; a second alert would cover the button
    await phone.button('Campfire').waitFor();
    expect(journal.list('POST /effects/addUpdateEffects')).toHaveLength(2);
  });

  async function openEffectsOfBedroom(phone: OpenPhone) {
    await phone.openRoomControls('Bedroom');
    await phone.openTab('Effects');
  }

  /** Opens the form for a new effect, and enters an orange one with the name "Campfire". */
  async function enterCampfire({ page, press }: OpenPhone) {
    await press('Add');
    await page.getByPlaceholder('i.e. Sunset').fill('Campfire');
    await page.getByRole('button', { name: 'CW' }).click(); // the colour wheel
    await page.getByRole('textbox', { name: 'HEX' }).fill('FF8000');
  }
});

async function openScenes(phone: OpenPhone, home: Home) {
  await phone.press('Air purifier');
  await phone.press('Got it'); // A purifier that is opened for the first time explains its screen.
  await phone.openTab('Scenes');
  home.device('Air purifier').journal.clear();
}

async function saveScene(phone: OpenPhone) {
  await phone.press('Save');
  await phone.text('Edit scene').waitFor({ state: 'detached' });
}
