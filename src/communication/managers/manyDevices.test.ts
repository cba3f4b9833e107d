import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import { useConnectionStore } from '../connections/connectionStore';
import { createRandom } from './testing/createRandom';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';
import { repairEverything } from './testing/repairEverything';

// `npm run bench` tests the same over real sockets (`endurance.ts`).
describe('after half an hour of power cuts, silent devices and lost Wi-Fi,', () => {
  const random = createRandom(7);
  let home: PretendHome;
  let workingDevices: PretendDevice[];
  let devicesOnlyInCloud: PretendDevice[];
  let unpluggedDevices: PretendDevice[];
  let timersBefore: number;

  beforeAll(async () => {
    home = new PretendHome();
    workingDevices = addDevices({ older: 17, newer: 17 });
    devicesOnlyInCloud = addDevices({ older: 16, newer: 17 });
    unpluggedDevices = addDevices({ older: 17, newer: 16 });

    home.start();
    await vi.advanceTimersByTimeAsync(30_000);
    for (const device of home.devices.values())
      expect(home.routeTo(device), device.id).toBe('local connected');
    timersBefore = vi.getTimerCount();

    home.delay = () => random() * 300; // of each answer, in milliseconds
    for (let second = 0; second < 1_800; second++) {
      breakOrRepairRandomDevice(second);
      await vi.advanceTimersByTimeAsync(1_000);
    }

    repairEverything(home);
    for (const device of devicesOnlyInCloud) cutOffAtHome(device);
    for (const device of unpluggedDevices) home.unplug(device);
    useConnectionStore.getState().fetchState(); // as if the user opened the app again
    await vi.advanceTimersByTimeAsync(90_000); // the app finds out how it can reach each device
  });
  afterAll(() => home.stop());

  it('working devices are connected at home', () => {
    for (const device of workingDevices)
      expect(home.routeTo(device), historyOf(device)).toBe('local connected');
  });

  it('devices that don’t answer at home are connected through the cloud', () => {
    for (const device of devicesOnlyInCloud)
      expect(home.routeTo(device), historyOf(device)).toBe('cloud connected');
  });

  it('devices without power are offline', () => {
    for (const device of unpluggedDevices)
      expect(home.routeTo(device), historyOf(device)).toBe('cloud offline'); // reported by the cloud
  });

  it('only the 17 older working devices have a socket', () => {
    expect(home.sockets.size).toBe(17); // newer devices serve requests instead
  });

  it('no more timers are running than before', () => {
    const tolerance = 5; // some timers only run now and then, but a leak would leave many more
    expect(vi.getTimerCount()).toBeLessThan(timersBefore + tolerance);
  });

  /** The state of the chosen device in each second, for the message of a failed test. */
  const history: { second: number; id: string; state: string }[] = [];

  /** Older devices open a socket to the phone. Newer ones serve requests. */
  function addDevices({ older, newer }: { older: number; newer: number }): PretendDevice[] {
    const nextId = () => `device-${1000 + home.devices.size}`;
    return [
      ...Array.from({ length: older }, () => home.addDevice(nextId())),
      ...Array.from({ length: newer }, () => home.addNewerDevice(nextId())),
    ];
  }

  function breakOrRepairRandomDevice(second: number): void {
    const devices = [...home.devices.values()];
    const device = devices[Math.floor(random() * devices.length)]!;
    breakOrRepair(device, random());
    const { id, isOn, answersAtHome, isServing } = device;
    const state = JSON.stringify({ isOn, answersAtHome, isServing, isPhoneAtHome: home.isAtHome });
    history.push({ second, id, state });
  }

  /** Chooses what happens by a random number from 0 to 1. */
  function breakOrRepair(device: PretendDevice, choice: number): void {
    if (choice < 0.5) device.isOn ? home.unplug(device) : home.plugIn(device);
    else if (choice < 0.8) device.answersAtHome = !device.answersAtHome;
    else if (choice < 0.99) device.isServing = !device.isServing;
    else home.isAtHome ? home.leaveWifi() : home.joinWifi('Home');
    // The app only notices a silent device when the cloud reports something about it.
    if (!device.answersAtHome) home.cloud.reportConnection(device);
  }

  function historyOf({ id }: PretendDevice): string {
    const events = history.filter((event) => event.id === id);
    return [id, ...events.map(({ second, state }) => `${second} s: ${state}`)].join('\n');
  }

  function cutOffAtHome(device: PretendDevice): void {
    if (device.connectsToPhone) device.answersAtHome = false;
    else device.isServing = false;
  }
});
