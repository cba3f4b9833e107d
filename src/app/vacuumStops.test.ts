import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import { startVacuumAtHome, type VacuumAtHome } from './testing/startVacuumAtHome';

// The user drives a vacuum with the app, and then stops it. The app repeats the command to stop until the vacuum obeys.

let vacuum: VacuumAtHome;
beforeAll(async () => {
  vacuum = await startVacuumAtHome();
});
afterAll(() => vacuum.close());

describe.each([
  ['at home', { route: 'local' }],
  ['through the cloud', { route: 'cloud' }],
  // An echo of the app's own command looks like a command of another phone, which would replace it.
  ['at home while the cloud echoes all commands', { route: 'local', hasEcho: true }],
  ['through a cloud that echoes all commands', { route: 'cloud', hasEcho: true }],
] as const)('a vacuum that is steered %s stops', (_, situation) => {
  it('even if the command to drive arrives last', async () => {
    await vacuum.connect(situation);
    vacuum.delayNextCommand();

    vacuum.userDrives();
    vacuum.userStops();

    await vi.waitFor(() => expect(vacuum.movements.slice(-2)).toEqual(['drives', 'stops']));
  });

  it('even if it refuses the first command to stop', async () => {
    await vacuum.connect(situation);
    vacuum.userDrives();
    await vi.waitFor(() => expect(vacuum.movements.at(-1)).toBe('drives'));

    vacuum.refuseNextStop();
    vacuum.userStops();

    await vi.waitFor(() => expect(vacuum.movements.slice(-2)).toEqual(['drives', 'stops']));
  });
});
