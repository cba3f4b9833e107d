import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { SimulatedDevice } from '../../devices/simulatedDevice.ts';
import { createDeviceService } from '../../testing/createDeviceService.ts';
import { type SimulatedHome, startSimulatedHome } from '../../testing/startSimulatedHome.ts';
import type { AutomationCondition, AutomationTrigger } from '../cloudData.ts';

// Each test stores an automation that switches the sofa lamp on, either at some time or when another device changes.

let home: SimulatedHome;
let sofaLamp: SimulatedDevice;
beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2026-06-21T12:00Z') }); // a Sunday
  home = await startSimulatedHome();
  sofaLamp = home.device('Sofa lamp');
  sofaLamp.change({ status: 'off' });
  home.device('Kitchen lamp').change({ status: 'off' });
});
afterEach(async () => {
  await home.close();
  vi.useRealTimers();
});

describe('an automation at 19:30 in Kolkata', () => {
  const SUNDAY = 7;
  const MONDAY = 1;
  const halfPastSeven = { hour: '19', minute: '30', timeZone: 'Asia/Kolkata' };

  it('runs at that time', async () => {
    storeAutomation({ timer: { ...halfPastSeven, dayOfWeek: [SUNDAY] } });

    advanceTo('19:29+05:30');
    expectNotStarted();

    advanceTo('19:30+05:30');
    await expectSofaLampIsOn();
  });

  it('doesn’t run on other days', async () => {
    storeAutomation({ timer: { ...halfPastSeven, dayOfWeek: [MONDAY] } });

    advanceTo('23:59+05:30');

    expectNotStarted();
  });
});

// In Berlin, the sun sets at 21:33 on this day.
it('an automation 90 minutes before sunset in Berlin runs at 20:03', async () => {
  const everyDay = [1, 2, 3, 4, 5, 6, 7];
  const sunSet = { offset: '-90', dayOfWeek: everyDay };
  storeAutomation({ sun: { latitude: 52.5, longitude: 13.4, timeZone: 'Europe/Berlin', sunSet } });

  advanceTo('20:02+02:00');
  expectNotStarted();

  advanceTo('20:03+02:00');
  await expectSofaLampIsOn();
});

it('an automation runs when the vacuum returns to its dock', async () => {
  // The trigger that apps store has another name and another value than the report of a returning vacuum.
  const storedByApps = { working_mode: 9, cleaning: 'on' };
  const reportedByVacuum = { workingmode: 9, cleaning: 'off' };
  const vacuum = home.device('Robot vacuum');
  storeAutomation({ device: createDeviceService(vacuum, storedByApps) });
  vacuum.change({ cleaning: 'on' });
  expectNotStarted();

  vacuum.change({ workingmode: 9 });

  expect(vacuum.state).toMatchObject(reportedByVacuum);
  await expectSofaLampIsOn();
});

describe('when the kitchen lamp is switched on, an automation', () => {
  let kitchenLampIsOn: AutomationTrigger;
  beforeEach(() => {
    kitchenLampIsOn = { device: createDeviceService(home.device('Kitchen lamp'), { status: 'on' }) };
  });

  it('runs, but not again while the lamp stays on', async () => {
    storeAutomation(kitchenLampIsOn);

    home.device('Kitchen lamp').change({ status: 'on' });
    await expectSofaLampIsOn();

    sofaLamp.journal.clear();
    home.device('Kitchen lamp').change({ brightness: { percentage: 11 } });
    expectNotStarted();
  });

  it('doesn’t run while it is disabled', () => {
    storeAutomation(kitchenLampIsOn, { isEnabled: false });

    home.device('Kitchen lamp').change({ status: 'on' });

    expectNotStarted();
  });

  it('runs only if its condition is met', async () => {
    const vacuumIsCleaning = createDeviceService(home.device('Robot vacuum'), { cleaning: 'on' });
    storeAutomation(kitchenLampIsOn, { conditions: [{ device: vacuumIsCleaning }] });

    home.device('Kitchen lamp').change({ status: 'on' });
    expectNotStarted();

    home.device('Kitchen lamp').change({ status: 'off' });
    home.device('Robot vacuum').change({ cleaning: 'on' });
    home.device('Kitchen lamp').change({ status: 'on' });
    await expectSofaLampIsOn();
  });
});

/** Stores an automation that switches the sofa lamp on, with 40 % of its brightness. */
function storeAutomation(
  trigger: AutomationTrigger,
  options: { isEnabled?: boolean; conditions?: AutomationCondition[] } = {},
) {
  const on = { status: 'on', brightness: { percentage: 40 } };
  const actions = [createDeviceService(sofaLamp, on)];
  const { settings } = home.cloud.storedAccount;
  settings.automations = [{ id: 'sofa', isEnabled: true, triggers: [trigger], actions, ...options }];
}

/** Advances the home's clock to a time on this Sunday, in Kolkata (such as "19:30+05:30") or in Berlin ("20:03+02:00"). */
const advanceTo = (time: string) => home.clock.advance(Date.parse(`2026-06-21T${time}`) - home.clock.now());

/** The sofa lamp gets its command as soon as the automation starts, so this needn't wait for late commands. */
const expectNotStarted = () => expect(sofaLamp.journal.list('request')).toEqual([]);

async function expectSofaLampIsOn() {
  expect(sofaLamp.journal.list('request')).toHaveLength(1); // at once, as `expectNotStarted` assumes
  await expect.poll(() => sofaLamp.state).toMatchObject({ status: 'on', brightness: { percentage: 40 } });
}
