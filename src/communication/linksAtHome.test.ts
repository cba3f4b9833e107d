/*
 * Lets the app's communication code talk to simulated lamps and compares both ends: the device
 * state store on the phone's side, and the lamp's own state and journal on the other. One network
 * is started before the tests and closed after them, and each test asks it for a lamp. The same
 * basic behaviour, a state request and a command, is checked for both generations of lamps.
 */
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { useDeviceStateStore } from './connections/deviceStateStore';
import { readAnnouncedState } from './discovery/readAnnouncedState';
import { startRealNetwork } from './testing/startRealNetwork';

/** Contains a phone with the app, and simulated lamps. They communicate over real sockets. */
let network: Awaited<ReturnType<typeof startRealNetwork>>;
beforeAll(async () => {
  network = await startRealNetwork();
});
afterAll(() => network.close());

/** Returns the lamp's state that the app shows. Undefined if the lamp hasn't sent any. */
const shownState = ({ deviceId }: SimulatedDevice) => useDeviceStateStore.getState().deviceState[deviceId];

describe('a first-generation lamp, which connects to the phone when the app calls it,', () => {
  it('sends its state when the app requests it', async () => {
    const { lamp, client } = await network.connectOldLamp();
    expect(shownState(lamp)).toBeUndefined();

    await client.request();

    // The state may arrive after `request` has resolved, so the store is polled until it shows the
    // lamp's answer.
    await vi.waitFor(() => expect(shownState(lamp)).toMatchObject({ status: 'off', mode: 'cct' }));
  });

  it('carries out a command, which it receives once', async () => {
    const { lamp, client } = await network.connectOldLamp();

    await client.send({ type: 'request', status: 'on' });

    await vi.waitFor(() => expect(lamp.state.status).toBe('on'));
    // The command above was sent without `ts`, so the lamp's journal also shows that the time was
    // added on the way.
    const received = { type: 'request', status: 'on', ts: expect.any(Number) }; // the time of the command
    // Comparing the whole list, instead of searching it, makes a duplicate in the journal fail the
    // test.
    expect(lamp.journal.list('request')).toEqual([expect.objectContaining({ body: received })]);
  });

  it('reports its own changes', async () => {
    const { lamp } = await network.connectOldLamp();

    lamp.change({ status: 'on' });

    await vi.waitFor(() => expect(shownState(lamp)).toMatchObject({ status: 'on' }));
  });

  it('still receives a command if the app closes the connection right after sending it', async () => {
    const { lamp, client, socket } = await network.connectOldLamp();

    // Awaiting this call would let the sending finish before `release`, and the case in question
    // would no longer be tested.
    void client.send({ type: 'factory_reset' });
    client.release();

    await vi.waitFor(() => expect(lamp.journal.list('factory_reset')).toHaveLength(1));
    // The arrival of the command isn't enough: a released client must also give up its socket,
    // even though it had something left to send.
    await vi.waitFor(() => expect(socket.isClosed).toBe(true));
  });
});

describe('a newer lamp, to whose address the app sends its requests,', () => {
  it('announces its address and its state', async () => {
    const orange = { red: 255, green: 90, blue: 0 };
    const { lamp, announcement } = await network.findNewLamp({ color: orange });

    expect(announcement.addresses[0]).toBe(lamp.address);
    // The state is taken from the announcement and read with the lamp's own key, so the test needs
    // no client for it.
    const state = await readAnnouncedState(announcement.txt.state, lamp.record.aesKey);
    expect(state).toMatchObject({ type: 'status', mode: 'rgb', color: orange });
  });

  it('sends its state when the app requests it', async () => {
    const { lamp, client } = await network.findNewLamp({ color: { red: 255, green: 90, blue: 0 } });
    expect(shownState(lamp)).toBeUndefined();

    await client.request();

    // There is no polling here, unlike for the older lamps: the store must already hold the answer
    // when `request` resolves.
    expect(shownState(lamp)).toMatchObject({ status: 'off', mode: 'rgb', fwversion: 'V1.1.1.310' });
  });

  it('carries out a command, which it receives once', async () => {
    const { lamp, client } = await network.findNewLamp();

    await client.send({ type: 'request', status: 'on' });

    expect(lamp.state.status).toBe('on');
    expect(lamp.journal.list('request')).toHaveLength(1);
  });
});
