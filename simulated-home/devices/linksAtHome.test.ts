/*
 * Exercises the three ways to reach a device: connections that a first-generation lamp opens to a
 * phone, requests sent to newer devices, and commands through the cloud. A new home starts before
 * each test and is closed after it. The first group also runs a bare phone at an address in the
 * home's subnet. Most tests compare both the answer and the device's state or events, so that a
 * correct answer alone isn't enough.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { sendCommand } from '../testing/sendCommand.ts';
import { startBarePhone } from '../testing/startBarePhone.ts';
import { type SimulatedHome, startSimulatedHome } from '../testing/startSimulatedHome.ts';
import type { SimulatedDevice } from './simulatedDevice.ts';

// The simulated devices talk to phones at home, and to the cloud.

let home: SimulatedHome;
/**
 * One mock serves all tests in the file, so lines from several homes can collect in it. That is
 * why the check below looks at the last call.
 */
const log = vi.fn();

beforeEach(async () => {
  home = await startSimulatedHome({ log });
});
afterEach(() => home.close());

// It is the lamp that opens the connection. Either it answers a phone's broadcast, or a phone answers the lamp's.
describe('a lamp of the first generation', () => {
  let lamp: SimulatedDevice;
  let phone: Awaited<ReturnType<typeof startBarePhone>>;

  beforeEach(async () => {
    lamp = home.device('Kitchen lamp');
    phone = await startBarePhone(`${home.subnet}.202`);
  });
  afterEach(() => phone.close());

  it('connects to a phone that broadcasts the lamp’s id, and reports its state', async () => {
    const connection = await phone.broadcastIdAndAccept(lamp.record);

    // Apps add the time to all messages. Without other values, a request asks for the state.
    const answer = await connection.request({ type: 'request', ts: Date.now() });

    // A loose match, because the full state has many more fields than the status.
    expect(answer).toMatchObject({ type: 'status', status: 'off' });
  });

  it('changes its state for the phone, and logs the new one', async () => {
    const connection = await phone.broadcastIdAndAccept(lamp.record);
    const newState = { status: 'on', brightness: { percentage: 45 } };

    const answer = await connection.request({ type: 'request', ts: Date.now(), ...newState });

    // The exact match shows that the answer holds only the changed fields, without the time or the
    // untouched temperature.
    expect(answer).toEqual({ type: 'status', ...newState });
    expect(lamp.state).toMatchObject(newState);
    // The log line describes the whole state, so it also has the default 2700 K that the request
    // left alone.
    expect(log).toHaveBeenLastCalledWith('Kitchen lamp: on, 45 %, 2700 K');
  });

  it('reports to the phone that its wall switch was pressed', async () => {
    const connection = await phone.broadcastIdAndAccept(lamp.record);

    // Called directly, the change has no phone as its requester, so the connected phone gets a
    // "statechange" instead of an answer.
    lamp.change({ status: 'on' }); // as the wall switch does

    expect(await connection.next()).toEqual({ type: 'statechange', status: 'on' });
  });

  it('looks for phones after a power cut, and connects to the one that answers', async () => {
    const connection = await phone.broadcastIdAndAccept(lamp.record);
    await lamp.unplug();
    // Waits until the phone's end has closed too, so that the old connection is gone before the
    // lamp returns.
    await connection.closed;

    // The phone has to be ready to answer before the lamp is plugged in, because the lamp looks
    // for phones as it starts.
    const { acceptLamp } = await phone.answerBroadcastsOf(lamp.record, lamp.address);
    await lamp.plugIn();
    const newConnection = await acceptLamp();

    expect(await newConnection.request({ type: 'ping' })).toEqual({ type: 'pong' });
    expect(lamp.journal.list('ping')).toHaveLength(1); // the lamp got the message only once
  });
});

// Phones send these lamps HTTP requests.
describe('a newer lamp', () => {
  it('also reports its new mode when a request changes its colour', async () => {
    const newState = { status: 'on', color: { red: 255, green: 0, blue: 0 } };

    const answer = await sendCommand(home.device('Sofa lamp'), { type: 'request', ...newState });

    // The request has no mode. The lamp derives "rgb" from the colour and reports it along with
    // the requested fields.
    expect(answer.body).toEqual({ type: 'status', ...newState, mode: 'rgb' });
  });

  it('refuses a wrong access token', async () => {
    const lamp = home.device('Sofa lamp');

    const answer = await sendCommand(lamp, { type: 'request', status: 'on' }, { accessToken: 'guessed' });

    expect(answer.status).toBe(401);
    // The status code alone wouldn't show that the command had no effect.
    expect(lamp.state.status).toBe('off');
  });

  it('refuses invalid values', async () => {
    const lamp = home.device('Sofa lamp');
    const brightness = 40; // instead of { percentage: 40 }

    const answer = await sendCommand(lamp, { type: 'request', brightness });

    expect(answer.body).toMatchObject({ type: 'error', error: 'Invalid value for brightness' });
    // The brightness is still the default, so the invalid value was not stored.
    expect(lamp.state.brightness).toEqual({ percentage: 50 });
  });
});

describe('through the cloud', () => {
  it('a device can be switched on, and reports its new state', async () => {
    const { deviceId } = home.device('Kitchen lamp');
    // The list only gets events from now on, so it must be created before the command.
    const events = listEventsInCloud();

    await home.cloud.devices.get(deviceId)!.command({ type: 'request', status: 'on' });

    expect(events).toEqual([{ deviceId, state: { status: 'on' } }]);
  });

  it('a device can’t be reached once it is unplugged', async () => {
    const lamp = home.device('Kitchen lamp');
    const events = listEventsInCloud();

    await lamp.unplug();
    // Not awaited here, so that the next expectation can receive the rejection.
    const answer = lamp.command({ type: 'ping' }); // as the cloud sends it

    await expect(answer).rejects.toThrow('not connected');
    // Exactly one event is expected: unplugging reports the lost connection, and the failed ping
    // adds nothing.
    expect(events).toEqual([{ deviceId: lamp.deviceId, connected: false }]);
  });

  it('a newer device also answers REST requests', async () => {
    const strip = home.device('Shelf strip');

    // Calls the device's REST entry directly, with the path and method as values, so no HTTP
    // request to the device's address is involved.
    const answer = await strip.rest({ path: 'system/info', method: 'GET' });

    expect(answer).toMatchObject({ status: 200, body: { device_id: strip.deviceId } });
  });
});

/** Returns a list to which all later events of devices in the cloud are added. */
function listEventsInCloud(): object[] {
  // The listeners keep adding to this array after it is returned, so callers can compare it later
  // without asking again.
  const events: object[] = [];
  const { devices } = home.cloud;
  devices.on('state', ({ deviceId }, state) => events.push({ deviceId, state }));
  devices.on('connected', ({ deviceId }, connected) => events.push({ deviceId, connected }));
  return events;
}
