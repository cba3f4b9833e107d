import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { type AppWithUpdates, startAppWithUpdates } from './testing/startAppWithUpdates';

const announce = vi.hoisted(() => vi.fn());
vi.mock('#/platform/announce', () => ({ announce }));

const NEW_VERSION = 'V1.1.1.312';

let home: AppWithUpdates;
beforeEach(async () => {
  announce.mockClear();
  home = await startAppWithUpdates();
});
afterEach(() => home.close());

it('after an update of two lamps, the app and the cloud know their new version', async () => {
  const left = await home.addOutdatedLamp('Left lamp');
  const right = await home.addOutdatedLamp('Right lamp');

  await home.userUpdates([left, right]);

  for (const lamp of [left, right]) {
    const updated = { updateState: 'INSTALLED', firmwareVersion: NEW_VERSION };
    await vi.waitFor(() => expect(home.getRecord(lamp)).toMatchObject(updated));
    await vi.waitFor(() => expect(home.getVersionInCloud(lamp)).toBe(NEW_VERSION)); // for other phones
    await vi.waitFor(() => expect(home.updates.has(lamp)).toBe(false)); // no longer in the list of updates
  }
});

it('screen readers announce the result of each update', async () => {
  const left = await home.addOutdatedLamp('Left lamp');
  const right = await home.addOutdatedLamp('Right lamp');
  home.updates.announceUpdates();

  await home.userUpdates([left, right]);

  await vi.waitFor(() =>
    expect(announce.mock.calls).toEqual([['Left lamp: Update installed'], ['Right lamp: Update installed']]),
  );
});

it('a lamp that was just updated isn’t updated again, even if it is still in the list', async () => {
  const lamp = await home.addOutdatedLamp('Lamp');
  await home.userUpdates([lamp]);
  await vi.waitFor(() => expect(home.getRecord(lamp).firmwareVersion).toBe(NEW_VERSION));

  home.showOldList();
  await home.updates.install();

  expect(lamp.journal.list('fw_update')).toHaveLength(1);
});
