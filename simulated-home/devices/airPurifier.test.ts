import { afterEach, beforeEach, expect, it } from 'vitest';
import { sendCommand } from '../testing/sendCommand.ts';
import { type SimulatedHome, startSimulatedHome } from '../testing/startSimulatedHome.ts';
import type { SimulatedDevice } from './simulatedDevice.ts';

const MINUTE = 60_000;

// A purifier can run a scene, which consists of commands for its fan.
const petModeFor10Minutes = 'rm 7 10;p 600000;';
const level2For50Minutes = 'rm 3 50;p 3000000;';

// The purifier's state has other numbers for these modes than the commands.
const inPetMode = { run_mode: 3 };
const atLevel2 = { run_mode: 0, p_level: 2 };

let home: SimulatedHome;
let purifier: SimulatedDevice;
beforeEach(async () => {
  home = await startSimulatedHome();
  purifier = home.device('Air purifier');
});
afterEach(() => home.close());

it('a scene switches the purifier on, and then changes its mode', async () => {
  purifier.change({ status: 'off' });

  await runScene('203', petModeFor10Minutes + level2For50Minutes);
  const playing = { status: 'on', mode: 'scenario', active_scene: '203' };
  expect(purifier.state).toMatchObject({ ...playing, ...inPetMode });

  home.clock.advance(11 * MINUTE);
  expect(purifier.state).toMatchObject({ ...playing, ...atLevel2 });
});

it('a scene has ended after its hour, in which the fan has cleaned the air', async () => {
  purifier.change({ status: 'off', aqi_num: 90 }); // 90 µg of dust in a cubic metre
  expect(purifier.state.aqi).toBe(2); // the rating, from 0 for clean air to 3

  await runScene('203', petModeFor10Minutes + level2For50Minutes);
  home.clock.advance(61 * MINUTE);

  expect(purifier.state).toMatchObject({ mode: 'general', active_scene: '', aqi: 0, aqi_num: 8 });
});

async function runScene(scene: string, commands: string) {
  await sendCommand(purifier, { type: 'routine', action: 'routine_run', id: '0', scene, commands });
}
