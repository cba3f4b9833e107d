import { expect, it, vi } from 'vitest';
import { useConnectionStore } from '../connections/connectionStore';
import { createRandom } from './testing/createRandom';
import { PretendHome } from './testing/PretendHome';

const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);

/** `npm run bench` does the same over real sockets (`endurance.ts`). */
it('reconnects a hundred devices over their best route, however they were disconnected', async () => {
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
      home.cloud.sendEvent('deviceState', { deviceId: device.id, state: { connected: true } });
    await pass(1_000);
  }
  home.delay = () => 0;
  home.move('wifi', 'Home');
  const bestRoutes = devices.map((device, at) => {
    // One third of the devices can be reached at home, one third only through the cloud, and one third has no power.
    if (device.isFrozen) device.thaw();
    device.isServing = at % 3 !== 1;
    if (device.callsBack) device.isFrozen = at % 3 === 1;
    home.setPower(device, at % 3 !== 2);
    return ['local connected', 'cloud connected', 'cloud offline'][at % 3];
  });
  // A stalled link is noticed only when it is used, for example when the user opens the app again.
  useConnectionStore.getState().fetchState();
  await pass(90_000);
  expect(devices.map((device) => home.routeTo(device))).toEqual(bestRoutes);
  expect(home.sockets.size).toBe(devices.filter((one, at) => one.callsBack && at % 3 === 0).length);
  expect(vi.getTimerCount()).toBeLessThan(timers + 5);
  home.stop();
});
