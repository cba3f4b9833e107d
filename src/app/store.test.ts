import { SHOULD_AUTOBATCH } from '@reduxjs/toolkit';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions } from '#/core/account/accountSlice';
import { networkActions } from '#/core/networkSlice';
import { deviceActions, getDeviceById, getDevicesByIdList } from '#/devices/devicesSlice';
import { createColourLamp } from '#/devices/testing/records';
import { wifiActions } from '#/devices/wifiSlice';
import { createStoringPhone, type StoringPhone, startStore } from './testing/startStore';

/* The app stores its state on the phone soon after each change, but at most once a second. */

let phone: StoringPhone;
let app: Awaited<ReturnType<typeof startStore>>;

/** Waits for longer than the app waits between two writes. */
const letAppWrite = () => vi.advanceTimersByTimeAsync(3000);
/** Completes the writes that have already started, but lets no time pass in which others could start. */
const completeStartedWrites = () => vi.advanceTimersByTimeAsync(0);

beforeEach(async () => {
  vi.useFakeTimers();
  phone = createStoringPhone();
  app = await startStore(phone);
  await letAppWrite();
  phone.writes = 0;
});

const joinWifi = (ssid: string) => app.store.dispatch(wifiActions.setWifiSsid(ssid));

describe('the state', () => {
  it('is written at once when the app goes into the background', async () => {
    const addition = deviceActions.addDevice(createColourLamp('kitchen-lamp'));

    // The store reports changes by such an action only a frame later, when the app is already in the background.
    app.store.dispatch({ ...addition, meta: { [SHOULD_AUTOBATCH]: true } });
    phone.hideApp();
    await completeStartedWrites();

    expect(phone.getStoredState().devices).toHaveProperty('kitchen-lamp');
  });

  it('is not written if only something has changed that the app never stores', async () => {
    app.store.dispatch(networkActions.setConnectivity(false));
    phone.hideApp();
    await letAppWrite();

    expect(phone.writes).toBe(0);
  });

  it('is written without values that can’t be serialised', async () => {
    const circular: Record<string, unknown> = {};
    circular.self = circular;

    app.store.dispatch(
      deviceActions.setDevices({
        'kitchen-lamp': createColourLamp('kitchen-lamp', { name: 'Kitchen', state: circular }),
        'sofa-lamp': createColourLamp('sofa-lamp', { name: 'Sofa' }),
      }),
    );
    joinWifi('Home');
    await letAppWrite();

    const { devices, wifi } = phone.getStoredState();
    expect(devices).toMatchObject({ 'kitchen-lamp': { name: 'Kitchen' }, 'sofa-lamp': { name: 'Sofa' } });
    expect(devices['kitchen-lamp'].state).toEqual({});
    expect(wifi.ssid).toBe('Home');
  });
});

describe('if the phone is full', () => {
  const acceptTerms = () => app.store.dispatch(accountActions.setTermsAccepted(true));

  beforeEach(() => {
    phone.writeError = new Error('The phone is full');
  });

  it('the app writes the state and its secrets again later', async () => {
    app.store.dispatch(accountActions.setAccountToken('the-account-token'));
    acceptTerms();
    await letAppWrite();
    expect(phone.writes).toBeGreaterThan(0);

    phone.writeError = undefined;
    await letAppWrite();

    expect(phone.getStoredState().account.terms).toBe(true);
    expect([...phone.secrets.values()]).toEqual(['the-account-token']);
  });

  it('the user is warned after five failed attempts, but only once', async () => {
    acceptTerms();
    await vi.advanceTimersByTimeAsync(4000);
    expect(phone.writes).toBe(4);
    expect(app.getAlerts()).toEqual([]);

    await vi.advanceTimersByTimeAsync(1000);
    expect(phone.writes).toBe(5);
    expect(app.getAlerts()).toHaveLength(1);

    await vi.advanceTimersByTimeAsync(15_000);
    expect(app.getAlerts()).toHaveLength(1);
  });
});

it('if another window has taken over the phone, failed writes cause no warning', async () => {
  const { PhoneLostError } = await import('#/platform/phoneLink');
  phone.writeError = new PhoneLostError();

  for (let change = 0; change < 10; change++) {
    joinWifi(`Home ${change}`);
    await letAppWrite();
  }

  expect(phone.writes).toBeGreaterThanOrEqual(10);
  expect(app.getAlerts()).toEqual([]);
});

describe('a slow write that fails in the end', () => {
  it('is repeated', async () => {
    const write = phone.holdNextWrite();
    joinWifi('Home');
    phone.hideApp();
    await letAppWrite();

    write.fail();
    await letAppWrite();

    expect(phone.getStoredState().wifi.ssid).toBe('Home');
  });

  it('does not replace a newer one', async () => {
    const write = phone.holdNextWrite();
    joinWifi('Old home');
    phone.hideApp();
    await letAppWrite();

    joinWifi('New home');
    phone.hideApp();
    write.fail();
    await letAppWrite();

    expect(phone.getStoredState().wifi.ssid).toBe('New home');
  });
});

describe('while one of 500 devices changes 400 times within two seconds', () => {
  const ids = Array.from({ length: 500 }, (_, index) => `lamp-${index}`);
  const [changingId = '', ...otherIds] = ids;

  beforeEach(async () => {
    const lamps = Object.fromEntries(ids.map((id) => [id, createColourLamp(id)]));
    app.store.dispatch(deviceActions.setDevices(lamps));
    await letAppWrite();
    phone.writes = 0;
  });

  /** `openSlotCount` stands for any value that devices report. */
  async function changeDevice() {
    for (let openSlotCount = 1; openSlotCount <= 400; openSlotCount++) {
      app.store.dispatch(deviceActions.updateDevice({ localDeviceId: changingId, openSlotCount }));
      await vi.advanceTimersByTimeAsync(5);
    }
    await letAppWrite();
  }

  it('the state is written at most four times', async () => {
    await changeDevice();

    expect(phone.writes).toBeLessThanOrEqual(4);
  });

  it('components that show other devices have no reason to render again', async () => {
    const selectOthers = getDevicesByIdList(otherIds);
    const selectNeighbour = getDeviceById('lamp-1');
    const others = selectOthers(app.store.getState());
    const neighbour = selectNeighbour(app.store.getState());

    await changeDevice();

    expect(selectOthers(app.store.getState())).toBe(others);
    expect(selectNeighbour(app.store.getState())).toBe(neighbour);
  });

  it('all changes are restored after a restart', async () => {
    await changeDevice();
    const { devices } = app.store.getState();
    expect(devices[changingId]).toMatchObject({ openSlotCount: 400 });

    const restartedApp = await startStore(phone);

    expect(restartedApp.store.getState().devices).toEqual(devices);
  });
});
