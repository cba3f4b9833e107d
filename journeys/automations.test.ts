import { expect } from 'vitest';
import type { Home } from '../simulated-home/home.ts';
import { createDeviceService } from '../simulated-home/testing/createDeviceService.ts';
import { it } from './fixtures.ts';
import type { OpenPhone } from './testedApp.ts';

const DAY = 24 * 3_600_000;
/** While the days get longer, the sun sets up to two minutes later each day, so 24 hours may not include a sunset. */
const UNTIL_AFTER_SUNSET = DAY + 5 * 60_000;

it('an automation at sunset keeps its place when a phone that doesn’t know its own place changes it', async ({
  home,
  openPhone,
}) => {
  const [phoneInBerlin, phoneWithoutLocation] = await Promise.all([
    openPhone(),
    openPhone({ phone: { locationPermission: 'denied' } }),
  ]);
  home.device('Sofa lamp').change({ status: 'off' });
  await openNewAutomation(phoneInBerlin);
  await phoneInBerlin.textbox().fill('Dusk');
  await addSunsetTrigger(phoneInBerlin);
  await addLampAction(phoneInBerlin, 'Sofa lamp');
  await phoneInBerlin.press('Save automation');
  await phoneInBerlin.button('Dusk').waitFor();

  await renameTrigger(phoneWithoutLocation, { automation: 'Dusk', trigger: 'Lights on' });

  const berlin = { latitude: 52.52, longitude: 13.405 };
  await expect
    .poll(() => storedAutomations(home))
    .toMatchObject([{ triggers: [{ name: 'Lights on', sun: berlin }] }]);
  home.clock.advance(UNTIL_AFTER_SUNSET);
  await expect.poll(() => home.device('Sofa lamp').state.status).toBe('on');
});

it('an automation that a lamp triggers switches other devices', async ({ home, phone }) => {
  home.device('Kitchen lamp').change({ status: 'off' });
  home.device('Bedside lamp').change({ status: 'off' });
  await openNewAutomation(phone);
  await addLampTrigger(phone, 'Kitchen lamp');
  await phone.press('Add new action');
  await chooseDevices(phone, ['Bedside lamp', 'Robot vacuum']);
  await phone.switch(/Start/).click(); // of the vacuum
  await phone.press('Save action');
  await phone.press('Save automation');
  await phone.button('Automation 1').waitFor();

  home.device('Kitchen lamp').change({ status: 'on' });

  await expect.poll(() => home.device('Bedside lamp').state.status).toBe('on');
  await expect.poll(() => home.device('Robot vacuum').state.cleaning).toBe('on');
});

it('a new automation is refused if another one has the same trigger', async ({ home, openPhone }) => {
  storeAutomation(home, { name: 'Evening', trigger: 'Kitchen lamp' });
  const phone = await openPhone();
  await openNewAutomation(phone);
  await addLampTrigger(phone, 'Kitchen lamp');
  await addLampAction(phone, 'Bedside lamp');

  await phone.press('Save automation');

  await phone.expectText('Duplicate trigger');
  expect(storedAutomations(home)).toMatchObject([{ name: 'Evening' }]);
});

it('two automations that are switched off at the same time are both stored as disabled', async ({
  home,
  openPhone,
}) => {
  storeAutomation(home, { name: 'Evening', trigger: 'Kitchen lamp' });
  storeAutomation(home, { name: 'Night', trigger: 'Dining lamp' });
  const phone = await openPhone();
  await phone.tab('Automation Service').click();
  home.cloud.faults.add({ what: 'POST /automation-service', delay: 1000 }); // so that both are being saved

  await phone.expectSwitch('Evening', 'on');
  await phone.expectSwitch('Night', 'on');
  // Clicks both before the app can render the first change.
  await phone
    .switch('Evening')
    .or(phone.switch('Night'))
    .evaluateAll((switches) => {
      for (const each of switches) (each as HTMLElement).click();
    });

  await expect
    .poll(() => storedAutomations(home))
    .toMatchObject([{ isEnabled: false }, { isEnabled: false }]);
  await phone.expectSwitch('Evening', 'off');
  await phone.expectSwitch('Night', 'off');
});

const storedAutomations = (home: Home) => home.cloud.storedAccount.settings.automations;

/** Stores an automation that switches the sofa lamp on when another lamp is switched on. */
function storeAutomation(home: Home, { name, trigger }: { name: string; trigger: string }) {
  const turnsOn = (lamp: string) => createDeviceService(home.device(lamp), { status: 'on' });
  const automation = {
    id: name,
    name,
    isEnabled: true,
    triggers: [{ name: trigger, device: turnsOn(trigger) }],
    conditions: [],
    actions: [{ name: 'Sofa lamp', ...turnsOn('Sofa lamp') }],
  };
  home.cloud.data.change(() => storedAutomations(home).push(automation));
}

async function openNewAutomation(phone: OpenPhone) {
  await phone.tab('Automation Service').click();
  await phone.press('Add');
  await phone.press('Create automation');
}

/** Adds the trigger that the lamp is switched on. */
async function addLampTrigger(phone: OpenPhone, lamp: string) {
  await phone.press('Add new trigger');
  await phone.press('Device');
  await chooseDevices(phone, [lamp]);
  await phone.press('Save trigger');
}

/** Adds a trigger for every day after sunset. */
async function addSunsetTrigger(phone: OpenPhone) {
  await phone.press('Add new trigger');
  await phone.press('Sun');
  await phone.switch('Every day').click();
  await phone.checkbox('After').click();
  await phone.checkbox('Sunset').click();
  await phone.press('Save trigger');
}

/** Adds the action that switches the lamp on. */
async function addLampAction(phone: OpenPhone, lamp: string) {
  await phone.press('Add new action');
  await chooseDevices(phone, [lamp]);
  await phone.press('Save action');
}

async function chooseDevices(phone: OpenPhone, names: string[]) {
  await phone.press(/^Devices/);
  for (const name of names) await phone.checkbox(name).click();
  await phone.press('Select');
}

/** Opens an automation with a single trigger, and gives the trigger a new name. */
async function renameTrigger(
  phone: OpenPhone,
  { automation, trigger }: { automation: string; trigger: string },
) {
  await phone.tab('Automation Service').click();
  await phone.press(automation);
  await phone.press(/^Triggers 1/);
  await phone.textbox().fill(trigger);
  await phone.press('Save trigger');
  await phone.press('Save automation');
}
