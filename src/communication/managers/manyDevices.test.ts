import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import { useConnectionStore } from '../connections/connectionStore';
import { createRandom } from './testing/createRandom';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

// First-generation devices connect to the phone, and newer ones serve requests. The cloud can reach both.
// `npm run bench` tests the same over real sockets (`endurance.ts`).
describe('after half an hour of random failures in a home with a hundred devices', () => {
  const random = createRandom(7);
  let home: PretendHome;
  // In the half hour, any device can fail. These are the situations in which the devices end up afterwards.
  let workingInTheEnd: PretendDevice[];
  let onlyInCloudInTheEnd: PretendDevice[];
  let unpluggedInTheEnd: PretendDevice[];
  /** What has happened, for the message of a failed test. */
  const history: string[] = [];
  let timersBefore: number;

  beforeAll(async () => {
    home = new PretendHome();
    workingInTheEnd = addDevices(34);
    onlyInCloudInTheEnd = addDevices(33);
    unpluggedInTheEnd = addDevices(33);
    await startAndConnectAll();
    timersBefore = vi.getTimerCount();

    for (let second = 0; second < 1_800; second++) {
      history.push(`${second} s: ${breakOrRepairSomething()}`);
      await vi.advanceTimersByTimeAsync(1_000);
    }

    repairEverything();
    for (const device of onlyInCloudInTheEnd) cutOffAtHome(device);
    for (const device of unpluggedInTheEnd) home.unplug(device);
    useConnectionStore.getState().fetchState(); // as if the user opened the app again
    await vi.advanceTimersByTimeAsync(90_000); // more than enough for the app to notice all this
  });
  afterAll(() => home.stop());

  it('all devices that answer at home are connected there', () => {
    for (const device of workingInTheEnd)
      expect(home.routeTo(device), historyOf(device)).toBe('local connected');
  });

  it('all devices that don’t answer at home are connected through the cloud', () => {
    for (const device of onlyInCloudInTheEnd)
      expect(home.routeTo(device), historyOf(device)).toBe('cloud connected');
  });

  it('all devices without power are offline', () => {
    // "cloud offline" means that the cloud has reported the device as offline.
    for (const device of unpluggedInTheEnd)
      expect(home.routeTo(device), historyOf(device)).toBe('cloud offline');
  });

  it('only working devices of the first generation have a socket', () => {
    // The app closes the socket of a device that no longer answers.
    const devicesWithSocket = workingInTheEnd.filter((device) => device.connectsToPhone);
    expect(home.sockets.size).toBe(devicesWithSocket.length);
  });

  it('no more timers are running than before', () => {
    const tolerance = 5; // some timers only run now and then, but a leak would leave many more
    expect(vi.getTimerCount()).toBeLessThan(timersBefore + tolerance);
  });

  /** Adds first-generation and newer devices in turn. */
  function addDevices(count: number): PretendDevice[] {
    return Array.from({ length: count }, () => {
      const id = `device-${1000 + home.devices.size}`;
      return home.devices.size % 2 ? home.addDevice(id) : home.addNewerDevice(id);
    });
  }

  async function startAndConnectAll(): Promise<void> {
    home.start();
    await vi.advanceTimersByTimeAsync(30_000);
    for (const device of home.devices.values())
      expect(home.routeTo(device), device.id).toBe('local connected');
    home.delay = () => random() * 300; // from now on, the network is slow
  }

  /** Returns what has happened, as a sentence. */
  function breakOrRepairSomething(): string {
    const device = [...home.devices.values()][Math.floor(random() * home.devices.size)]!;
    const event = breakOrRepair(device, random());
    // The link to a device that ignores messages stays open. The app only notices this failure when a report from the
    // cloud makes it test the link.
    if (!device.answersAtHome) home.cloud.reportConnection(device);
    return event;
  }

  /** Chooses the event by a random number from 0 to 1. The Wi-Fi rarely changes, because that affects all devices. */
  function breakOrRepair(device: PretendDevice, choice: number): string {
    if (choice < 0.5) {
      if (device.isOn) home.unplug(device);
      else home.plugIn(device);
      return `${device.id} ${device.isOn ? 'gets power' : 'loses its power'}`;
    }
    if (choice < 0.8) {
      device.answersAtHome = !device.answersAtHome;
      return `${device.id} ${device.answersAtHome ? 'answers' : 'ignores'} all messages at home`;
    }
    if (choice < 0.99) {
      device.isServing = !device.isServing; // has no effect on the first generation, which serves no requests
      return `${device.id} ${device.isServing ? 'accepts' : 'refuses'} requests at home`;
    }
    if (home.isAtHome) home.leaveWifi();
    else home.joinWifi('Home');
    return `the phone ${home.isAtHome ? 'joins' : 'leaves'} the Wi-Fi`;
  }

  /** Returns what has happened to a device and to the phone, one event per line. */
  function historyOf({ id }: PretendDevice): string {
    const events = history.filter((event) => event.includes(id) || event.includes('the phone'));
    return [id, ...events].join('\n');
  }

  /** Makes a device unreachable at home. The cloud still reaches it. */
  function cutOffAtHome(device: PretendDevice): void {
    if (device.connectsToPhone) device.answersAtHome = false;
    else device.isServing = false; // refuses all requests
  }

  function repairEverything(): void {
    home.delay = () => 0;
    home.joinWifi('Home');
    for (const device of home.devices.values()) {
      device.answersAtHome = true;
      device.isServing = true;
      home.plugIn(device);
    }
  }
});
