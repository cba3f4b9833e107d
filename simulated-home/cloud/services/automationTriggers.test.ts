import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createDeviceService } from '../../testing/createDeviceService.ts';
import { type SimulatedHome, startSimulatedHome } from '../../testing/startSimulatedHome.ts';
import type { AutomationCondition, AutomationTrigger } from '../cloudData.ts';

// Each test stores an automation that switches the sofa lamp on, either at some time or when another device changes.

/** What the home logs as soon as the automation starts. */
const STARTED = 'Cloud: Running the automation "sofa"';

const log = vi.fn();
let home: SimulatedHome;
beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2026-06-21T12:00Z') }); // a Sunday
  log.mockClear();
  home = await startSimulatedHome({ log });
  home.device('Sofa lamp').change({ status: 'off' });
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
    expect(log).not.toHaveBeenCalledWith(STARTED);

    advanceTo('19:30+05:30');
    await expectSofaLampIsOn();
  });

  it('doesn’t run on other days', async () => {
    storeAutomation({ timer: { ...halfPastSeven, dayOfWeek: [MONDAY] } });

    advanceTo('23:59+05:30');

    expect(log).not.toHaveBeenCalledWith(STARTED);
  });
});

// In Berlin, the sun sets at 21:33 on this day.
describe('an automation 90 minutes before sunset in Berlin', () => {
  const beforeSunset: AutomationTrigger = {
    sun: {
      latitude: 52.5,
      longitude: 13.4,
      timeZone: 'Europe/Berlin',
      sunSet: { offset: '-90', dayOfWeek: [1, 2, 3, 4, 5, 6, 7] },
    },
  };

  it('runs at 20:03', async () => {
    storeAutomation(beforeSunset);

    advanceTo('20:02+02:00');
    expect(log).not.toHaveBeenCalledWith(STARTED);

    advanceTo('20:03+02:00');
    await expectSofaLampIsOn();
  });

  it('doesn’t run while it is disabled', async () => {
    storeAutomation(beforeSunset, { isEnabled: false });

    advanceTo('23:59+02:00');

    expect(log).not.toHaveBeenCalledWith(STARTED);
  });
});

it('an automation runs when the kitchen lamp is switched on, but not again while it stays on', async () => {
  storeAutomation({ device: createDeviceService(home.device('Kitchen lamp'), { status: 'on' }) });

  home.device('Kitchen lamp').change({ status: 'on' });
  await expectSofaLampIsOn();

  log.mockClear();
  home.device('Kitchen lamp').change({ brightness: { percentage: 11 } });
  expect(log).not.toHaveBeenCalledWith(STARTED);
});

describe('when the vacuum returns to its dock, an automation', () => {
  // The trigger that apps store has another name and another value than the report of a returning vacuum.
  const storedByApps = { working_mode: 9, cleaning: 'on' };
  const reportedByVacuum = { workingmode: 9, cleaning: 'off' };

  beforeEach(() => {
    const vacuumReturns = createDeviceService(home.device('Robot vacuum'), storedByApps, 'vacuumrobot');
    const kitchenLampIsOn = createDeviceService(home.device('Kitchen lamp'), { status: 'on' });
    storeAutomation({ device: vacuumReturns }, { conditions: [{ device: kitchenLampIsOn }] });
    home.device('Robot vacuum').change({ cleaning: 'on' });
  });

  function dockVacuum() {
    const vacuum = home.device('Robot vacuum');
    vacuum.change({ workingmode: 9 });
    expect(vacuum.state).toMatchObject(reportedByVacuum);
  }

  it('runs if its condition is met', async () => {
    home.device('Kitchen lamp').change({ status: 'on' });

    dockVacuum();

    await expectSofaLampIsOn();
  });

  it('doesn’t run if its condition is not met', async () => {
    dockVacuum();

    expect(log).not.toHaveBeenCalledWith(STARTED);
  });
});

/** Stores an automation that switches the sofa lamp on, with 40 % of its brightness. */
function storeAutomation(
  trigger: AutomationTrigger,
  options: { isEnabled?: boolean; conditions?: AutomationCondition[] } = {},
) {
  const on = { status: 'on', brightness: { percentage: 40 } };
  const actions = [createDeviceService(home.device('Sofa lamp'), on)];
  const { settings } = home.cloud.storedAccount;
  settings.automations = [{ id: 'sofa', isEnabled: true, triggers: [trigger], actions, ...options }];
}

/** Advances the home's clock to a time on this Sunday, in Kolkata (such as "19:30+05:30") or in Berlin ("20:03+02:00"). */
const advanceTo = (time: string) => home.clock.advance(Date.parse(`2026-06-21T${time}`) - home.clock.now());

async function expectSofaLampIsOn() {
  expect(log).toHaveBeenCalledWith(STARTED);
  await expect
    .poll(() => home.device('Sofa lamp').state)
    .toMatchObject({ status: 'on', brightness: { percentage: 40 } });
}
