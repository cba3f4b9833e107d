/*
 * Puts a vacuum through requests and direct state changes, and checks the fields that follow from
 * them, such as the working status after an error. The home's clock is advanced by hand, so hours
 * of cleaning pass at once.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { sendCommand } from '../testing/sendCommand.ts';
import { type SimulatedHome, startSimulatedHome } from '../testing/startSimulatedHome.ts';
import type { SimulatedDevice } from './simulatedDevice.ts';

const HOUR = 3_600_000;

// What the numbers in the state of a vacuum mean:
const cleaningInSmartMode = { cleaning: 'on', workingmode: 3, workingstatus: 4 };
const chargingInDock = { cleaning: 'off', workingmode: 9, workingstatus: 11 };
const stoppedWithError = { workingstatus: 14 };

let home: SimulatedHome;
let vacuum: SimulatedDevice;
beforeEach(async () => {
  home = await startSimulatedHome();
  vacuum = home.device('Robot vacuum');
});
afterEach(() => home.close());

/** Sends a request, and resolves to the vacuum's answer. */
async function request(fields: object) {
  const { body } = await sendCommand(vacuum, { type: 'request', ...fields });
  return body;
}

it('a vacuum only obeys requests with an action', async () => {
  expect(await request({ cleaning: 'on' })).toMatchObject({ type: 'error' });

  expect(await request({ action: 'set', cleaning: 'on' })).toMatchObject(cleaningInSmartMode);
});

it('a vacuum returns to its dock when its battery is low', async () => {
  await request({ action: 'set', cleaning: 'on' });

  // Cleaning uses one percent a minute, so the initial 87 percent are down to about 27 after this
  // hour. The vacuum turns back at 15, after 72 minutes, and is still charging when the second
  // hour ends.
  home.clock.advance(HOUR);
  expect(vacuum.state.cleaning).toBe('on');
  expect(vacuum.state.battery).toBeLessThan(40); // percent

  home.clock.advance(HOUR);
  expect(vacuum.state).toMatchObject(chargingInDock);
});

it('a vacuum resets the condition of a part that was replaced', async () => {
  vacuum.change({ filter: 20 }); // percent

  expect(await request({ action: 'reset', filter: true })).toMatchObject({ filter: 100 });
});

it('a vacuum reports its errors', async () => {
  // Requests can't write `errors`, so the test changes the state directly. The status 14 isn't set
  // here, but has to follow from the error.
  vacuum.change({ errors: ['FAULT_BRUSH'] });

  expect(await request({ action: 'get' })).toMatchObject({ ...stoppedWithError, errors: ['FAULT_BRUSH'] });
});
