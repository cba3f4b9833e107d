import { expect, it, vi } from 'vitest';
import { useConnectionStore } from '../connections/connectionStore';
import { createRandom } from './testing/createRandom';
import { PretendHome } from './testing/PretendHome';

const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);

/** `npm run bench` does the same over real sockets. */
it('brings a hundred devices back to their best link, however they drop out', async () => {
  const home = new PretendHome();
  const random = createRandom(7);
  const devices = Array.from({ length: 100 }, (_, at) =>
    home.addDevice(`device-${1000 + at}`, { hardwareRevision: at % 2 ? '1' : '3' }),
  );
  home.start();
  await pass(30_000);
  expect(new Set(devices.map((device) => home.routeTo(device)))).toEqual(new Set(['local connected']));
  const timers = vi.getTimerCount();

  home.delay = () => random() * 300;
  for (let second = 0; second < 1_800; second++) {
    const device = devices[Math.floor(random() * devices.length)]!;
    const kind = random();
    if (kind < 0.5) home.setPower(device, !device.isOn);
    else if (kind < 0.8 && device.isFrozen) device.thaw();
    else if (kind < 0.8) device.isFrozen = true;
    else if (kind < 0.99) device.isServing = !device.isServing;
    else home.move(home.isAtHome ? 'cellular' : 'wifi', home.isAtHome ? null : 'Home');
    if (device.isFrozen)
      home.cloud.tellApp('deviceState', { deviceId: device.id, state: { connected: true } });
    await pass(1_000);
  }
  home.delay = () => 0;
  home.move('wifi', 'Home');
  const bestRoads = devices.map((device, at) => {
    // A third each is left at home, with the cloud alone, and without power.
    if (device.isFrozen) device.thaw();
    device.isServing = at % 3 !== 1;
    if (device.callsBack) device.isFrozen = at % 3 === 1;
    home.setPower(device, at % 3 !== 2);
    return ['local connected', 'cloud connected', 'cloud offline'][at % 3];
  });
  // A link that stands still is only noticed when it is used, as by a user who opens the app again.
  useConnectionStore.getState().fetchState();
  await pass(90_000);
  expect(devices.map((device) => home.routeTo(device))).toEqual(bestRoads);
  expect(home.sockets.size).toBe(devices.filter((one, at) => one.callsBack && at % 3 === 0).length);
  expect(vi.getTimerCount()).toBeLessThan(timers + 5);
  home.stop();
});
