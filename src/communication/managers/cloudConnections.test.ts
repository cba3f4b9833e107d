/*
 * Checks how the app connects devices through a simulated cloud: which status a check ends with,
 * which devices it leaves out, and what happens when a link ends or the live channel opens again.
 * Most tests start a check directly, without starting the home's managers, and then compare the
 * stored connection and the requests that the cloud received. The last group starts everything,
 * because there the app has to react to the channel by itself. Time is simulated, so waiting
 * periods are tested to the millisecond.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions } from '#/core/account/accountSlice';
import { connectionActions } from '#/devices/connectionsSlice';
import { CloudClient } from '../clients/CloudClient';
import { DisconnectReason } from '../clients/disconnectReason';
import { useConnectionStore } from '../connections/connectionStore';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

/*
 * To check a device, the app first requests its state from the cloud. If the cloud is connected to the device, the app
 * also makes the cloud ping it.
 */

const { setConnection } = useConnectionStore.getState();

let home: PretendHome;
let lamp: PretendDevice;

beforeEach(() => {
  home = new PretendHome();
  lamp = home.addDevice('lamp');
});

/**
 * This check isn't forced, so it only sends requests if the lamp has no connection yet or one that
 * needs a check.
 */
const checkLamp = () => home.managers.cloud.initCloudConnection(lamp.record);
const checkAllDevices = () => home.managers.cloud.initiateCloudConnections();

describe('after a check through the cloud, a lamp is', () => {
  const inCloud = { localDeviceId: 'lamp', type: 'cloud' };
  const client = expect.any(CloudClient);

  it('connected if it answers a ping', async () => {
    await checkLamp();
    expect(home.connectionTo(lamp)).toEqual({ ...inCloud, status: 'connected', client });
  });

  it('offline if it has no power', async () => {
    home.unplug(lamp);
    await checkLamp();
    // The cloud did answer the state request, so the connection gets a client even though the lamp
    // is offline.
    expect(home.connectionTo(lamp)).toEqual({ ...inCloud, status: 'offline', client });
    // The cloud's answer is also stored as a report, which is where this value comes from.
    expect(home.shownState(lamp)).toEqual({ connected: false });
  });

  it('offline if the cloud refuses access to it', async () => {
    // Only this status counts as a refusal and leads to offline. Other errors of the state request
    // lead to unreachable.
    const FORBIDDEN = 403;
    home.cloud.emptyAnswer = { path: '/state', status: FORBIDDEN };
    await checkLamp();
    // The check ends before it creates a client. An entry with a client would fail this
    // comparison.
    expect(home.connectionTo(lamp)).toEqual({ ...inCloud, status: 'offline' });
  });

  it('unreachable if the cloud is down', async () => {
    home.cloud.isUp = false;
    await checkLamp();
    expect(home.connectionTo(lamp)).toEqual({ ...inCloud, status: 'unreachable' });
  });

  // A successful status alone doesn't prove that the lamp is there. What counts is the pong in the
  // answer, so both cases must end alike.
  const [OK, GATEWAY_TIMEOUT] = [200, 504];
  it.each([
    ['it does not answer the ping', GATEWAY_TIMEOUT],
    ['the cloud answers the ping itself, without a "pong" from the lamp', OK],
  ])('unreachable if %s', async (_, status) => {
    // Only the ping is affected. The state request still reports the lamp as connected, otherwise
    // no ping would follow.
    home.cloud.emptyAnswer = { path: '/ping', status };
    await checkLamp();
    expect(home.connectionTo(lamp)).toEqual({ ...inCloud, status: 'unreachable', client });
  });
});

it('a check through the cloud does not replace a link at home that works', async () => {
  await home.startAndConnect();
  const connection = home.connectionTo(lamp);
  expect(connection).toMatchObject({ type: 'local', status: 'connected' });

  // Without force, the check would stop at once because the lamp is connected, and the test would
  // not show that the later steps spare the link.
  const evenIfConnected = true; // as the app does when a link has ended
  await home.managers.cloud.initCloudConnection(lamp.record, evenIfConnected);

  // Compares identity, so even replacing the entry with an equal one would fail.
  expect(home.connectionTo(lamp)).toBe(connection);
});

describe('the cloud gets no request', () => {
  it.each([
    ['whose setup is not complete', { onboardingComplete: false }],
    ['that is not registered with the cloud', { cloudDeviceId: undefined }],
  ])('about a device %s', async (_, fields) => {
    const device = home.addDevice('other-lamp', fields);
    // A forced check skips the question whether one is needed, so only the missing setup or
    // registration can hold the requests back.
    const evenIfConnected = true; // as the app does when a link has ended
    await home.managers.cloud.initCloudConnection(device.record, evenIfConnected);

    expect(home.cloud.takeRequests()).toEqual([]);
  });

  // The two cases stop at different points: without a login the check of the single device ends,
  // while a setup ends the check of all devices before it looks at any of them.
  it.each([
    ['nobody is logged in', accountActions.setAccountToken('')],
    ['another device is being set up', connectionActions.setOnboardingMode('running')],
  ])('while %s', async (_, action) => {
    home.store.dispatch(action);
    await checkAllDevices();

    expect(home.cloud.takeRequests()).toEqual([]);
  });
});

describe('a check of all devices', () => {
  it('marks a device as unreachable if it is not registered with the cloud', async () => {
    const unregistered = home.addDevice('unregistered', { cloudDeviceId: undefined });
    await checkAllDevices();

    // Such a device can't be asked about, but it still gets a status, so that the app stops
    // waiting for it.
    expect(home.routeTo(unregistered)).toBe('cloud unreachable');
    expect(home.routeTo(lamp)).toBe('cloud connected');
  });

  it('marks devices as unreachable if the internet is down, unless they are connecting at home', async () => {
    const connectingLamp = home.addDevice('connecting-lamp');
    // Without internet, only devices that have no connection entry are marked. This entry
    // therefore protects the second lamp, while the first one has none.
    setConnection({ localDeviceId: connectingLamp.id, type: 'local', status: 'connecting' });
    home.loseInternet();
    await checkAllDevices();

    expect(home.routeTo(lamp)).toBe('cloud unreachable');
    expect(home.routeTo(connectingLamp)).toBe('local connecting');
    expect(home.takeRequestedUrls()).toEqual([]);
  });

  // These are the states that need a check: unreachable in either way, or offline at home, which
  // says nothing about the cloud.
  it.each([
    ['that was offline at home', { type: 'local', status: 'offline' }],
    ['that was unreachable at home', { type: 'local', status: 'unreachable' }],
    ['that the cloud could not reach', { type: 'cloud', status: 'unreachable' }],
  ] as const)('includes a lamp %s', async (_, connection) => {
    setConnection({ localDeviceId: lamp.id, ...connection });
    await checkAllDevices();

    // The order matters: the ping is only sent after the state request has reported the lamp as
    // connected.
    expect(home.cloud.takeRequests()).toEqual([
      'GET /device/cloud-lamp/state',
      'GET /device/cloud-lamp/ping',
    ]);
  });

  it.each([
    ['that is offline, because the cloud reports its return', { type: 'cloud', status: 'offline' }],
    ['that is connected through the cloud', { type: 'cloud', status: 'connected' }],
    ['that is connected at home', { type: 'local', status: 'connected' }],
    ['that is connecting at home', { type: 'local', status: 'connecting' }],
  ] as const)('skips a lamp %s', async (_, connection) => {
    setConnection({ localDeviceId: lamp.id, ...connection });
    await checkAllDevices();

    expect(home.cloud.takeRequests()).toEqual([]);
  });
});

describe('a connection through the cloud', () => {
  beforeEach(async () => {
    await checkLamp();
    // A successful check starts loading the initial state without waiting for it. This lets that
    // work get under way before a test empties the list of requests.
    await vi.advanceTimersByTimeAsync(0);
    expect(home.routeTo(lamp)).toBe('cloud connected');
  });

  it('is kept when the phone changes its network, and checked after two seconds', async () => {
    const client = home.connectionTo(lamp)!.client!;
    home.cloud.takeRequests();
    client.disconnect({ disconnectReason: DisconnectReason.WIFI_SWITCH });

    // One millisecond before the two seconds are over, nothing may have happened. The next
    // millisecond completes them and starts a forced check, since a connected lamp would otherwise
    // be skipped.
    await vi.advanceTimersByTimeAsync(1_999);
    expect(home.connectionTo(lamp)?.client).toBe(client);
    expect(home.cloud.takeRequests()).toEqual([]);

    await vi.advanceTimersByTimeAsync(1);
    expect(home.cloud.takeRequests()[0]).toBe('GET /device/cloud-lamp/state');
  });

  it('is given up if it fails', () => {
    // Without the reason of a network change there is no waiting period. The connection is marked
    // at once, so no time has to pass here.
    home.connectionTo(lamp)!.client!.disconnect();

    expect(home.connectionTo(lamp)).toEqual({ localDeviceId: 'lamp', type: 'cloud', status: 'unreachable' });
  });
});

describe('when the live channel opens again, the app', () => {
  /** How often the app checks devices that it can't reach. */
  const CHECK_INTERVAL = 7_000;

  beforeEach(() => {
    lamp.answersAtHome = false; // only the cloud reaches it
  });

  it('detects that a lamp was plugged in while the channel was down', async () => {
    // Unplugged before the start, so the app first learns from the cloud that the lamp is offline.
    home.unplug(lamp);
    await home.startAndFinishSearching();
    home.cloud.isUp = false;
    home.plugIn(lamp);
    // Two rounds of checks change nothing, because a lamp that the cloud has reported as offline
    // is skipped until the cloud reports its return, and that report is lost here.
    await vi.advanceTimersByTimeAsync(2 * CHECK_INTERVAL);
    expect(home.routeTo(lamp)).toBe('cloud offline');

    home.cloud.reopenChannel();
    await vi.advanceTimersByTimeAsync(CHECK_INTERVAL);

    expect(home.routeTo(lamp)).toBe('cloud connected');
  });

  it('detects that a lamp was unplugged while the channel was down', async () => {
    await home.startAndFinishSearching();
    home.cloud.isUp = false;
    home.unplug(lamp);
    // The opposite case: a lamp that counts as connected is skipped as well, so the outdated
    // status stays until the channel opens.
    await vi.advanceTimersByTimeAsync(2 * CHECK_INTERVAL);
    expect(home.routeTo(lamp)).toBe('cloud connected');

    home.cloud.reopenChannel();
    await vi.advanceTimersByTimeAsync(CHECK_INTERVAL);

    expect(home.routeTo(lamp)).toBe('cloud offline');
  });

  it('shows what another phone has changed while the channel was down', async () => {
    await home.startAndFinishSearching();
    home.cloud.isUp = false;
    lamp.state = { status: 'on' };

    home.cloud.reopenChannel();
    // No time passes, so the new state can't come from a regular check. It has to be requested as
    // soon as the channel opens.
    await vi.advanceTimersByTimeAsync(0);

    expect(home.shownState(lamp)?.status).toBe('on');
  });

  it('calls its lamps, so that a lamp that answers at home again connects there', async () => {
    await home.startAndFinishSearching();
    lamp.isLookingForPhone = false; // it is connected to another phone, so it waits for a call
    lamp.answersAtHome = true;
    await vi.advanceTimersByTimeAsync(60_000); // the app doesn't call its lamps without a reason
    expect(home.routeTo(lamp)).toBe('cloud connected');

    // The call to the lamps is only repeated if at least one device is connected through the
    // cloud, as this lamp is.
    home.cloud.reopenChannel();
    await vi.advanceTimersByTimeAsync(3_000); // the first call follows after two seconds

    expect(home.routeTo(lamp)).toBe('local connected');
  });
});
