import { setTimeout as sleep } from 'node:timers/promises';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { startTestHome, type TestHome } from '../../testing/startTestHome.ts';
import type { AutomationCondition, AutomationTrigger } from '../cloudData.ts';

// Each test stores an automation that switches the sofa lamp on, and then causes its trigger.

const SUNDAY_NOON = Date.parse('2026-06-21T12:00Z');
const SUNDAY = 7;
const MONDAY = 1;
const EVERY_DAY = [1, 2, 3, 4, 5, 6, 7];

let home: TestHome;
beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: SUNDAY_NOON }); // the home's clock starts at this time
  home = await startTestHome();
  home.device('Sofa lamp').change({ status: 'off' });
  home.device('Kitchen lamp').change({ status: 'off' });
});
afterEach(async () => {
  await home.close();
  vi.useRealTimers();
});

describe('an automation at a time of day', () => {
  const halfPastSeven = { hour: '19', minute: '30', timeZone: 'Asia/Kolkata' };

  it('runs at that time in its own time zone', async () => {
    storeAutomation({ timer: { ...halfPastSeven, dayOfWeek: [SUNDAY] } });

    advanceTo('19:29+05:30');
    await expectSofaLampStaysOff();

    advanceTo('19:30+05:30');
    await expectSofaLampIsOn();
  });

  it('doesn’t run on other days', async () => {
    storeAutomation({ timer: { ...halfPastSeven, dayOfWeek: [MONDAY] } });

    advanceTo('23:00Z');

    await expectSofaLampStaysOff();
  });
});

describe('an automation 90 minutes before sunset', () => {
  // On this day, the sun sets at 21:33 in Berlin. 90 minutes earlier, it is 20:03.
  const beforeSunset: AutomationTrigger = {
    sun: {
      latitude: 52.5,
      longitude: 13.4,
      timeZone: 'Europe/Berlin',
      sunSet: { offset: '-90', dayOfWeek: EVERY_DAY },
    },
  };

  it('runs at that minute', async () => {
    storeAutomation(beforeSunset);

    advanceTo('20:02+02:00');
    await expectSofaLampStaysOff();

    advanceTo('20:03+02:00');
    await expectSofaLampIsOn();
  });

  it('doesn’t run while it is disabled', async () => {
    storeAutomation(beforeSunset, { isEnabled: false });

    advanceTo('23:00Z');

    await expectSofaLampStaysOff();
  });
});

describe('an automation that is triggered by switching a lamp on', () => {
  beforeEach(() =>
    storeAutomation({
      device: { entityInfo: [refTo('Kitchen lamp')], service: { state: { status: 'on' } } },
    }),
  );

  it('runs when the lamp is switched on', async () => {
    home.device('Kitchen lamp').change({ status: 'on' });

    await expectSofaLampIsOn();
  });

  it('doesn’t run again while the lamp stays on', async () => {
    home.device('Kitchen lamp').change({ status: 'on' });
    await expectSofaLampIsOn();
    home.device('Sofa lamp').change({ status: 'off' });

    home.device('Kitchen lamp').change({ brightness: { percentage: 11 } });

    await expectSofaLampStaysOff();
  });
});

describe('an automation that runs when the vacuum returns, if a lamp is on', () => {
  const GO_CHARGE = 9;

  beforeEach(() => {
    // Apps describe a returning vacuum as cleaning. The vacuum itself reports { workingmode: GO_CHARGE, cleaning: 'off' }.
    const returning = { state: { working_mode: GO_CHARGE, cleaning: 'on' } };
    const switchedOn = { state: { status: 'on' } };
    storeAutomation(
      { device: { entityInfo: [refTo('Robot vacuum')], service: returning } },
      { conditions: [{ device: { entityInfo: [refTo('Kitchen lamp')], service: switchedOn } }] },
    );
    home.device('Robot vacuum').change({ cleaning: 'on' });
  });

  it('runs while the lamp is on', async () => {
    home.device('Kitchen lamp').change({ status: 'on' });

    home.device('Robot vacuum').change({ workingmode: GO_CHARGE });

    await expectSofaLampIsOn();
  });

  it('doesn’t run while the lamp is off', async () => {
    home.device('Robot vacuum').change({ workingmode: GO_CHARGE });

    await expectSofaLampStaysOff();
  });
});

function refTo(name: string) {
  const { localDeviceId, cloudDeviceId, productId } = home.device(name).record;
  return { localDeviceId, cloudDeviceId, productId };
}

/** Stores an automation that switches the sofa lamp on, with 40 % of its brightness. */
function storeAutomation(
  trigger: AutomationTrigger,
  options: { isEnabled?: boolean; conditions?: AutomationCondition[] } = {},
) {
  const state = { status: 'on', brightness: { percentage: 40 } };
  const actions = [{ entityInfo: [refTo('Sofa lamp')], service: { deviceType: 'light', state } }];
  const { settings } = home.cloud.storedAccount;
  settings.automations = [{ id: 'sofa', isEnabled: true, triggers: [trigger], actions, ...options }];
}

/** Advances the home's clock to a time on the same day, such as "19:30+05:30" for 19:30 in Kolkata. */
const advanceTo = (time: string) => home.clock.advance(Date.parse(`2026-06-21T${time}`) - home.clock.now());

const expectSofaLampIsOn = () =>
  expect
    .poll(() => home.device('Sofa lamp').state)
    .toMatchObject({ status: 'on', brightness: { percentage: 40 } });

async function expectSofaLampStaysOff() {
  await sleep(100); // an automation needs less time to switch the lamp
  expect(home.device('Sofa lamp').state.status).toBe('off');
}
