import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import {
  expectSofaLampIsOn,
  expectSofaLampStaysOff,
  refTo,
  storeAutomation,
} from '../../testing/sofaLampAutomation.ts';
import { startTestHome, type TestHome } from '../../testing/startTestHome.ts';

// Each test stores an automation that switches the sofa lamp on when another device changes.

let home: TestHome;
beforeEach(async () => {
  home = await startTestHome();
  home.device('Kitchen lamp').change({ status: 'off' });
});
afterEach(() => home.close());

describe('when the kitchen lamp is switched on, an automation', () => {
  beforeEach(() => {
    storeAutomation(home, stateOf('Kitchen lamp', { status: 'on' }));
  });

  it('runs', async () => {
    home.device('Kitchen lamp').change({ status: 'on' });

    await expectSofaLampIsOn(home);
  });

  it('doesn’t run again while the lamp stays on', async () => {
    home.device('Kitchen lamp').change({ status: 'on' });
    await expectSofaLampIsOn(home);
    home.device('Sofa lamp').change({ status: 'off' });

    home.device('Kitchen lamp').change({ brightness: { percentage: 11 } });

    await expectSofaLampStaysOff(home);
  });
});

describe('when the vacuum returns to its dock, an automation', () => {
  // The trigger that apps store has another name and another value than the report of a returning vacuum.
  const storedByApps = { working_mode: 9, cleaning: 'on' };
  const reportedByVacuum = { workingmode: 9, cleaning: 'off' };

  beforeEach(() => {
    storeAutomation(home, stateOf('Robot vacuum', storedByApps), {
      conditions: [stateOf('Kitchen lamp', { status: 'on' })],
    });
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

    await expectSofaLampIsOn(home);
  });

  it('doesn’t run if its condition is not met', async () => {
    dockVacuum();

    await expectSofaLampStaysOff(home);
  });
});

/** Creates a trigger or condition that is met when the device has this state. */
function stateOf(device: string, state: Record<string, unknown>) {
  return { device: { entityInfo: [refTo(home, device)], service: { state } } };
}
