import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import { useConnectionStore } from '../connections/connectionStore';
import { createRandom } from './testing/createRandom';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

// `npm run bench` does the same over real sockets (`endurance.ts`).
describe('after half an hour of random failures in a home with a hundred devices', () => {
  const random = createRandom(7);
  let home: PretendHome;
  // Everything is repaired in the end, except for the last two groups.
  let working: PretendDevice[];
  let cutOffAtHome: PretendDevice[];
  let unplugged: PretendDevice[];
  /** What has happened, for the message of a failed test. */
  const history: string[] = [];
  let timersBefore: number;

  beforeAll(async () => {
    home = new PretendHome();
    working = addDevices(34);
    cutOffAtHome = addDevices(33);
    unplugged = addDevices(33);
    await startAndConnectAll();
    timersBefore = vi.getTimerCount();

    for (let second = 0; second < 1_800; second++) {
      history.push(`${second} s: ${breakOrRepairSomething()}`);
      await vi.advanceTimersByTimeAsync(1_000);
    }

    repairEverything();
    for (const device of cutOffAtHome) cutOff(device);
    for (const device of unplugged) home.unplug(device);
    useConnectionStore.getState().fetchState(); // as if the user opened the app again
    await vi.advanceTimersByTimeAsync(90_000); // more than enough for the app to notice all this
  });
  afterAll(() => home.stop());

  it('all devices that answer at home are connected there', () => {
    for (const device of working) expect(home.routeTo(device), historyOf(device)).toBe('local connected');
  });

  it('all devices that don’t answer at home are connected through the cloud', () => {
    for (const device of cutOffAtHome)
      expect(home.routeTo(device), historyOf(device)).toBe('cloud connected');
  });

  it('all devices without power are offline', () => {
    // The app has tried the cloud last, which reports that they are offline.
    for (const device of unplugged) expect(home.routeTo(device), historyOf(device)).toBe('cloud offline');
  });

  it('no socket is left over', () => {
    const firstGeneration = working.filter((device) => device.connectsToPhone);
    expect(home.sockets.size).toBe(firstGeneration.length); // newer devices need no socket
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
    // When the cloud reports something about a device, the app tests the link at home, and notices if it has ended.
    if (!device.answersAtHome) home.cloud.reportConnection(device);
    return event;
  }

  function breakOrRepair(device: PretendDevice, kind: number): string {
    if (kind < 0.5) {
      if (device.isOn) home.unplug(device);
      else home.plugIn(device);
      return `${device.id} ${device.isOn ? 'gets power' : 'loses its power'}`;
    }
    if (kind < 0.8) {
      device.answersAtHome = !device.answersAtHome;
      return `${device.id} ${device.answersAtHome ? 'answers' : 'ignores'} all messages at home`;
    }
    if (kind < 0.99) {
      device.isServing = !device.isServing; // only matters for newer devices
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
  function cutOff(device: PretendDevice): void {
    if (device.connectsToPhone) device.answersAtHome = false;
    else device.isServing = false;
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
