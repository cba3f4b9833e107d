import { expect, it, vi } from 'vitest';
import { useConnectionStore } from '../connections/connectionStore';
import { createRandom } from './testing/createRandom';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

/** `npm run bench` does the same over real sockets (`endurance.ts`). */
it('reconnects a hundred devices over their best route, however they were disconnected', async () => {
  const home = new PretendHome();
  const random = createRandom(7);
  const devices = Array.from({ length: 100 }, (_, index) =>
    index % 2 ? home.addDevice(`device-${1000 + index}`) : home.addNewerDevice(`device-${1000 + index}`),
  );
  home.start();
  await vi.advanceTimersByTimeAsync(30_000);
  for (const device of devices) expect(home.routeTo(device), device.id).toBe('local connected');
  const timersBefore = vi.getTimerCount();

  home.delay = () => random() * 300;
  for (let second = 0; second < 1_800; second++) {
    disturb(home, devices[Math.floor(random() * devices.length)]!, random);
    await vi.advanceTimersByTimeAsync(1_000);
  }

  home.delay = () => 0;
  home.joinWifi('Home');
  const groups = {
    atHome: devices.filter((_, index) => index % 3 === 0),
    onlyInCloud: devices.filter((_, index) => index % 3 === 1),
    withoutPower: devices.filter((_, index) => index % 3 === 2),
  };
  for (const device of devices) {
    device.thaw();
    device.isServing = !groups.onlyInCloud.includes(device);
    device.isFrozen = device.callsBack && groups.onlyInCloud.includes(device);
    home.setPower(device, !groups.withoutPower.includes(device));
  }
  // A stalled link is noticed only when it is used, for example when the user opens the app again.
  useConnectionStore.getState().fetchState();
  await vi.advanceTimersByTimeAsync(90_000);

  for (const device of groups.atHome) expect(home.routeTo(device), device.id).toBe('local connected');
  for (const device of groups.onlyInCloud) expect(home.routeTo(device), device.id).toBe('cloud connected');
  for (const device of groups.withoutPower) expect(home.routeTo(device), device.id).toBe('cloud offline');
  expect(home.sockets.size).toBe(groups.atHome.filter(({ callsBack }) => callsBack).length);
  expect(vi.getTimerCount()).toBeLessThan(timersBefore + 5);
  home.stop();
});

/** Makes something happen that interrupts a device's link or restores it. */
function disturb(home: PretendHome, device: PretendDevice, random: () => number): void {
  const kind = random();
  if (kind < 0.5) home.setPower(device, !device.isOn);
  else if (kind < 0.8 && device.isFrozen) device.thaw();
  else if (kind < 0.8) device.isFrozen = true;
  else if (kind < 0.99) device.isServing = !device.isServing;
  else if (home.isAtHome) home.leaveWifi();
  else home.joinWifi('Home');
  if (device.isFrozen)
    home.cloud.sendEvent('deviceState', { deviceId: device.id, state: { connected: true } });
}
