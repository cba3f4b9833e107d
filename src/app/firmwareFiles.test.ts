import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { type AppWithUpdates, startAppWithUpdates } from './testing/startAppWithUpdates';

// The phone downloads new firmware from the cloud, and shares the file with the lamps at home.

let home: AppWithUpdates;
beforeEach(async () => {
  home = await startAppWithUpdates();
});
afterEach(() => home.close());

it('two lamps of the same model get one file from the phone, one after the other', async () => {
  const left = await home.addOutdatedLamp('Left lamp');
  const right = await home.addOutdatedLamp('Right lamp');

  await home.userUpdates([left, right]);

  expect(home.countDownloads()).toBe(1);
  const leftUpdate = getUpdate(left);
  const rightUpdate = getUpdate(right);
  expect(leftUpdate.source).toBe('phone');
  expect(rightUpdate.source).toBe('phone');

  const pause = rightUpdate.startedAt - leftUpdate.startedAt;
  expect(pause).toBeGreaterThan(1000); // a lamp needs two seconds to store the file
  expect(pause).toBeLessThan(10_000); // the app only waits that long after a failure
});

it('the phone stops sharing files when the user logs out', async () => {
  const requestFile = () => fetch(`http://${home.app.phone.address}:49159/ping.json`);
  expect((await requestFile()).status).toBe(403); // the phone shares files, but only with its devices

  home.app.store.dispatch(home.app.accountActions.logout());

  await vi.waitFor(() => expect(requestFile()).rejects.toThrow());
});

/** Returns when the lamp's only update has started, and where the file came from. */
function getUpdate({ journal }: SimulatedDevice) {
  const commands = journal.list('fw_update');
  expect(commands).toHaveLength(1);
  const { at, body } = commands[0]!;
  const { url } = body as { url: string };
  const isFromPhone = url.startsWith(`http://${home.app.phone.address}:49159/`);
  return { source: isFromPhone ? 'phone' : url, startedAt: at };
}
