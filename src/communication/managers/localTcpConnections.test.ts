import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { appActions } from '#/core/appSlice';
import { connectionActions } from '#/devices/connectionsSlice';
import { closeTcpServer } from './tcpServer';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

let home: PretendHome;
let lamp: PretendDevice;

beforeEach(() => {
  home = new PretendHome();
  lamp = home.addDevice('lamp');
});
afterEach(() => home.stop());

describe('a lamp that loses power', () => {
  it('is noticed within a minute, even without the cloud', async () => {
    await home.startAndConnect();
    home.cloud.isUp = false;

    home.setPower(lamp, false);
    await vi.advanceTimersByTimeAsync(45_000);

    expect(home.routeTo(lamp)).toBe('cloud unreachable');
  });

  it('reconnects within seconds if it is back before the app has noticed', async () => {
    await home.startAndConnect();
    const oldClient = home.connectionTo(lamp)?.client;
    home.cloud.isUp = false;

    home.setPower(lamp, false);
    home.setPower(lamp, true);
    await vi.advanceTimersByTimeAsync(900);
    expect(home.connectionTo(lamp)?.client).toBe(oldClient);

    await vi.advanceTimersByTimeAsync(3_000);
    expect(home.routeTo(lamp)).toBe('local connected');
    expect(home.connectionTo(lamp)?.client).not.toBe(oldClient);
    expect(home.sockets.size).toBe(1);
  });

  it('reconnects even if the cloud does not know it', async () => {
    const unregistered = home.addDevice('unregistered', { cloudDeviceId: undefined });
    await home.startAndConnect();

    home.setPower(unregistered, false);
    void home.connectionTo(unregistered)?.client?.ping();
    await vi.advanceTimersByTimeAsync(1_100); // a ping may take a second
    expect(home.connectionTo(unregistered)).toEqual({
      localDeviceId: 'unregistered',
      type: 'local',
      status: 'offline',
    });

    home.setPower(unregistered, true);
    await vi.advanceTimersByTimeAsync(1_000);
    expect(home.routeTo(unregistered)).toBe('local connected');
  });
});

it('uses the cloud each time a lamp’s link stalls, and calls the lamp back', async () => {
  await home.startAndConnect();
  for (const _time of ['first', 'second']) {
    await vi.advanceTimersByTimeAsync(30_000);
    home.forgetCalls();

    lamp.isFrozen = true;
    home.cloud.sendEvent('deviceState', { deviceId: lamp.id, state: { connected: true, status: 'on' } });
    await vi.advanceTimersByTimeAsync(1_001);
    expect(home.routeTo(lamp)).toBe('cloud connected');
    expect(home.seriesOfCalls().at(-1)).toEqual({ repeat: 15, interval: 1_000 });

    lamp.thaw();
    await vi.advanceTimersByTimeAsync(1_001);
    expect(home.routeTo(lamp)).toBe('local connected');
  }
});

describe('of two lamps with the same address', () => {
  beforeEach(() => {
    home.addDevice('twin').address = lamp.address;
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

it('connects no lamp at home while only the cloud may be used', async () => {
  home.store.dispatch(appActions.setCloudOnly(true));
  await home.startAndConnect();
  expect(home.sockets.size).toBe(0);
});

it.each([
  ['waits for the new device', 'start-listener'],
  ['has ended', 'idle'],
] as const)('accepts devices again when a setup that closed the server %s', async (_, mode) => {
  await home.startAndConnect();
  home.store.dispatch(connectionActions.setOnboardingMode('running'));
  await closeTcpServer();
  const newLamp = home.addDevice('new-lamp');
  home.connect(newLamp);
  expect(newLamp.sockets.size).toBe(0);

  home.store.dispatch(connectionActions.setOnboardingMode(mode));
  await vi.advanceTimersByTimeAsync(0);
  home.connect(newLamp);

  expect(newLamp.sockets.size).toBe(1);
});

describe('the routines that a lamp lists', () => {
  const listRoutines = (...ids: number[]) =>
    home.connectionTo(lamp)?.client?.handleStateResponse({
      type: 'routine_list',
      routines: ids.map((id) => ({ id })),
    });
  beforeEach(() => home.startAndConnect());

  it('are stored without the empty slots, whose id is -1', () => {
    listRoutines(-1, 201);

    expect(home.recordOf(lamp)).toMatchObject({
      routineInfoList: [{ id: 201 }],
      routineInfoUpdatedAt: Date.now(),
    });
  });

  it('replace those that it listed before', () => {
    listRoutines(201);
    listRoutines();

    expect(home.recordOf(lamp)).toMatchObject({ routineInfoList: [] });
  });
});
