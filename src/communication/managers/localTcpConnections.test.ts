import { beforeEach, describe, expect, it, vi } from 'vitest';
import { appActions } from '#/core/appSlice';
import { connectionActions } from '#/devices/connectionsSlice';
import { repeatBroadcastSignal } from '../discovery/broadcastSagas';
import { closeTcpServer } from './tcpServer';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

/*
 * First-generation lamps connect to the phone, over a socket that stays open. The phone can't connect to them, but it
 * can broadcast a call that makes them connect.
 */

/** How long a lamp may take to answer a ping before its link is closed. */
const PING_TIMEOUT = 1_000;

let home: PretendHome;
let lamp: PretendDevice;

beforeEach(() => {
  home = new PretendHome();
  lamp = home.addDevice('lamp');
});

describe('a lamp that has lost its power', () => {
  it('is unreachable after 45 seconds at the latest, even if the cloud is down', async () => {
    await home.startAndConnect();
    home.cloud.isUp = false;

    home.unplug(lamp);
    await vi.advanceTimersByTimeAsync(45_000);

    expect(home.routeTo(lamp)).toBe('cloud unreachable');
  });

  it('gets a new link if its power is back before the app has noticed', async () => {
    await home.startAndConnect();
    const oldLink = home.connectionTo(lamp)?.client;
    home.cloud.isUp = false; // so that it can't report the power cut

    home.unplug(lamp);
    home.plugIn(lamp); // the lamp looks for a phone again, so the app pings it over the old link
    await vi.advanceTimersByTimeAsync(PING_TIMEOUT - 100); // the lamp could still answer
    expect(home.connectionTo(lamp)?.client).toBe(oldLink);

    await vi.advanceTimersByTimeAsync(3_000); // time for the ping to fail, and for a new link
    expect(home.routeTo(lamp)).toBe('local connected');
    expect(home.connectionTo(lamp)?.client).not.toBe(oldLink);
    expect(home.sockets.size).toBe(1);
  });

  it('gets a new link even if the cloud does not know the lamp', async () => {
    const unregistered = home.addDevice('unregistered', { cloudDeviceId: undefined });
    await home.startAndConnect();
    home.unplug(unregistered);
    void home.connectionTo(unregistered)!.client!.ping(); // as the app does now and then
    await vi.advanceTimersByTimeAsync(PING_TIMEOUT + 100);
    expect(home.connectionTo(unregistered)).toEqual({
      localDeviceId: 'unregistered',
      type: 'local',
      status: 'offline',
    });

    home.plugIn(unregistered);
    await vi.advanceTimersByTimeAsync(1_000);

    expect(home.routeTo(unregistered)).toBe('local connected');
  });
});

describe('a lamp whose link stalls', () => {
  /** Makes the lamp stop answering at home, and waits until the app has noticed. */
  async function stallLink(): Promise<void> {
    await vi.advanceTimersByTimeAsync(30_000); // the app only checks links that have been silent for a while
    home.takeSignals(repeatBroadcastSignal);
    lamp.answersAtHome = false;
    home.cloud.reportConnection(lamp); // makes the app ping the lamp
    await vi.advanceTimersByTimeAsync(PING_TIMEOUT + 1);
  }

  async function endStall(): Promise<void> {
    lamp.answersAtHome = true;
    await vi.advanceTimersByTimeAsync(1_001); // until the next call
  }

  beforeEach(async () => {
    await home.startAndConnect();
    await stallLink();
  });

  it('is reached through the cloud, and called every second, 15 times', () => {
    expect(home.routeTo(lamp)).toBe('cloud connected');
    expect(home.connectionTo(lamp)?.ipAddress).toBeUndefined(); // only links at home have one
    expect(home.takeSignals(repeatBroadcastSignal).at(-1)).toEqual({ repeat: 15, interval: 1_000 });
  });

  it('connects at home again as soon as it answers a call, even if its new link stalls too', async () => {
    await endStall();
    expect(home.routeTo(lamp)).toBe('local connected');

    await stallLink();
    expect(home.routeTo(lamp)).toBe('cloud connected');

    await endStall();
    expect(home.routeTo(lamp)).toBe('local connected');
  });
});

it('a lamp that gets a new address connects from there, which replaces its old link', async () => {
  await home.startAndConnect();

  home.giveNewAddress(lamp);
  await vi.advanceTimersByTimeAsync(PING_TIMEOUT + 100); // the app first makes sure that the old link is dead

  expect(home.receiverFor(lamp)).toBe('lamp');
  expect(home.sockets.size).toBe(1);
});

describe('of two lamps with the same address', () => {
  beforeEach(() => {
    const twin = home.addDevice('twin');
    twin.address = lamp.address;
  });

  it('only one is connected', async () => {
    await home.startAndConnect();
    expect(home.sockets.size).toBe(1);
  });

  it('both are connected if the settings allow that', async () => {
    home.store.dispatch(appActions.setAllowMultipleVirtualDeviceConnections(true));
    await home.startAndConnect();
    expect(home.sockets.size).toBe(2);
  });
});

it('no lamp is connected at home if the user has chosen to use only the cloud', async () => {
  home.store.dispatch(appActions.setCloudOnly(true));
  await home.startAndConnect();

  expect(home.sockets.size).toBe(0);
});

describe('once the setup of a new device has begun,', () => {
  let otherLamp: PretendDevice;
  beforeEach(async () => {
    await home.startAndConnect();
    home.store.dispatch(connectionActions.setOnboardingMode('running'));
    await closeTcpServer(); // the setup does this too, because it needs the port
    otherLamp = home.addDevice('other-lamp');
  });

  it('no lamp can connect', () => {
    home.connect(otherLamp);

    expect(otherLamp.sockets.size).toBe(0);
  });

  it.each([
    ['waits for the new device to connect', 'start-listener'],
    ['is over', 'idle'],
  ] as const)('lamps can connect again as soon as the setup %s', async (_, mode) => {
    home.store.dispatch(connectionActions.setOnboardingMode(mode));
    await vi.advanceTimersByTimeAsync(0);
    home.connect(otherLamp);

    expect(otherLamp.sockets.size).toBe(1);
  });
});
