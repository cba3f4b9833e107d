import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import type { DeviceMemory } from './devices/deviceMemory.ts';
import type { Household } from './householdRecords.ts';
import { sendCommand } from './testing/sendCommand.ts';
import { type SimulatedHome, startSimulatedHome } from './testing/startSimulatedHome.ts';

// A home has lamps and other devices, and a cloud. It stores their data in a folder, from which it starts again.

let home: SimulatedHome;
beforeEach(async () => {
  home = await startSimulatedHome();
});
afterEach(() => home.close());

describe('after a restart of the home', () => {
  it('the household still has the same ids and keys', async () => {
    const { household } = home;

    home = await home.restart();

    expect(home.household).toEqual(household);
  });

  it('a lamp still has its state and its routines', async () => {
    const routine = { id: '201', scene: '0', commands: 'C 30 6 * * *;s 1;' }; // any valid one
    await sendCommand(home.device('Dining lamp'), { type: 'request', status: 'on' });
    await sendCommand(home.device('Dining lamp'), { type: 'routine', action: 'put', ...routine });

    home = await home.restart();

    expect(home.device('Dining lamp').state.status).toBe('on');
    const { body } = await sendCommand(home.device('Dining lamp'), { type: 'routine', action: 'count' });
    expect(body).toMatchObject({ type: 'slot_count', used: 1 }); // the stored routine
  });

  it('a lamp that was reset still waits for its setup', async () => {
    await sendCommand(home.device('Sofa lamp'), { type: 'factory_reset' });
    await expect.poll(() => home.device('Sofa lamp').setUp.advertisement).not.toBeNull(); // so phones can find it

    home = await home.restart();

    expect(home.device('Sofa lamp').connected).toBe(false);
    expect(home.device('Sofa lamp').setUp.advertisement).not.toBeNull();
  });

  it('a lamp has the default for a field that an older version of the home hasn’t stored', async () => {
    const { deviceId } = home.device('Dining lamp');
    home.device('Dining lamp').change({ status: 'on', fade: { in: 500, out: 500 } });

    home = await home.restart(() =>
      editStored('devices.json', (memories: Record<string, DeviceMemory>) => {
        delete memories[deviceId]!.state.fade;
      }),
    );

    expect(home.device('Dining lamp').state).toMatchObject({ status: 'on', fade: { in: 0, out: 0 } });
  });

  it('a demo device that is missing in the stored household is added', async () => {
    const otherDevices = home.household.devices.filter(({ name }) => name !== 'Dining lamp');

    home = await home.restart(() =>
      editStored('household.json', (household: Household) => {
        household.devices = otherDevices;
      }),
    );

    expect(home.household.devices).toEqual([
      ...otherDevices,
      expect.objectContaining({ name: 'Dining lamp' }),
    ]);
    const { body } = await sendCommand(home.device('Dining lamp'), { type: 'ping' });
    expect(body).toMatchObject({ type: 'pong' });
  });
});

it('a second device with the same name is refused, because both would have the same id', async () => {
  const added = home.addDevice(home.device('Sofa lamp').record);

  await expect(added).rejects.toThrow('There is already a device "Sofa lamp"');
  expect(home.devices.filter((device) => device.name === 'Sofa lamp')).toHaveLength(1);
});

/** Changes the content of a JSON file in which the home stores its data. */
function editStored<Content>(name: string, change: (content: Content) => void) {
  const file = join(home.folder, name);
  const content = JSON.parse(readFileSync(file, 'utf8'));
  change(content);
  writeFileSync(file, JSON.stringify(content));
}
