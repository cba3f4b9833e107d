import { afterEach, beforeEach, expect, it } from 'vitest';
import { seedHome } from './seedHome.ts';
import { type SimulatedHome, startSimulatedHome } from './testing/startSimulatedHome.ts';

// `npm start` seeds a new home, so that the app has something to show: routines, automations and lamps that are on.

const HOUR = 3_600_000;

let home: SimulatedHome;
beforeEach(async () => {
  home = await startSimulatedHome();
  await seedHome(home);
});
afterEach(() => home.close());

it('a seeded home has a lamp that a routine turns on within a week', () => {
  const lamp = home.device('Bedside lamp');
  lamp.change({ status: 'off' });

  home.clock.advance(7 * 24 * HOUR);

  expect(lamp.state).toMatchObject({ status: 'on', brightness: { percentage: 50 } });
});

it('a seeded home has a strip that follows the music', () => {
  expect(home.device('Shelf strip').state).toMatchObject({ status: 'on', external: { mode: 'EXT_UDP' } });
});

it('a seeded home has a purifier that runs at full power when the vacuum starts', async () => {
  const fullPower = { run_mode: 0, p_level: 3 }; // the mode "as set", at the highest of three levels

  home.device('Robot vacuum').change({ cleaning: 'on' });

  await expect.poll(() => home.device('Air purifier').state).toMatchObject(fullPower);
});
