/*
 * Checks which action a vacuum receives over each route: the encrypted link, requests to its own
 * address, and the cloud, either directly or as the fallback. A test connects a client over one
 * route, sends a command or requests the state, and compares what the simulated device or cloud
 * was given. Some tests also compare the states shown on this phone and published to the others,
 * which must lack the added action.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createVacuum } from '#/devices/testing/records';
import { connectOverCloud, connectOverRest, noAnswer } from './testing/connectOverRequests';
import { connectOverTcp, lamp } from './testing/connectOverTcp';

// Unlike other devices, vacuums need an action in each message. Each route to a vacuum adds it, but the phones don't show it.

const vacuum = createVacuum('vacuum', {
  cloudDeviceId: 'cloud-vacuum',
  accessToken: 'the-token',
  aesKey: lamp.aesKey,
});
const command = { type: 'request', cleaning: 'on' };
const sentCommand = { ...command, action: 'set' };
const ts = 1000; // when the messages are sent

// Starts the clock at `ts`, so that the time stamp in a message is exactly 1000.
beforeEach(() => void vi.useFakeTimers({ now: ts }));
afterEach(() => vi.useRealTimers());

describe('a command is sent to a vacuum with the action "set"', () => {
  it('over an encrypted link', async () => {
    // The simulated device uses the key of the recorded lamp, which is why the vacuum's record has
    // the same `aesKey`.
    const { client, received, shownStates, publishedStates } = connectOverTcp(vacuum);

    await client.send(command);

    expect(received).toEqual([{ ...sentCommand, ts }]);
    expect(shownStates()).toEqual([command]);
    expect(publishedStates()).toEqual([command]);
  });

  it('through the cloud if the encrypted link has ended', async () => {
    const { client, socket, fallBackApi } = connectOverTcp(vacuum);
    // Ends the link normally from the device's side before the command is sent, so nothing can be
    // written to the socket any more.
    socket.fail(null);

    await client.send(command);

    expect(fallBackApi.setDeviceState.mock.calls).toEqual([['cloud-vacuum', { payload: sentCommand }]]);
  });

  it('in a request to its own address', async () => {
    const { client, device, shownStates } = connectOverRest(vacuum, { sendCommandToDedicatedEndpoint: {} });

    await client.send(command);

    const message = { ...sentCommand, ts };
    expect(device.sendCommandToDedicatedEndpoint).toHaveBeenCalledWith(expect.objectContaining({ message }));
    // Over this route the shown state keeps the time stamp, while the action is still left out.
    expect(shownStates()).toEqual([{ ...command, ts }]);
  });

  it('through the cloud if it doesn’t answer at its own address', async () => {
    // The ping needs an entry as well, because the client pings the device after a request without
    // an answer.
    const { client, fallBackApi } = connectOverRest(vacuum, {
      sendCommandToDedicatedEndpoint: noAnswer,
      getDevicePingLocal: noAnswer,
    });

    await client.send(command);

    const payload = { ...sentCommand, ts };
    expect(fallBackApi.setDeviceState.mock.calls).toEqual([['cloud-vacuum', { payload }]]);
  });

  it('through the cloud if the phone is not at home', async () => {
    const { client, cloud, shownStates, publishedStates } = connectOverCloud(vacuum, { setDeviceState: {} });

    await client.send(command);

    // The cloud gets neither `type` nor `ts`, though the states reported below still contain the
    // `type`.
    const payload = { cleaning: 'on', action: 'set' };
    expect(cloud.setDeviceState.mock.calls).toEqual([['cloud-vacuum', { payload }]]);
    expect(shownStates()).toEqual([command]);
    expect(publishedStates()).toEqual([command]);
  });
});

describe('a command for a vacuum keeps an action of its own', () => {
  // The action "reset" must arrive unchanged. If "set" overwrote it, the vacuum would get a
  // different command.
  const reset = { type: 'request', action: 'reset', filter: true };

  it('over an encrypted link', async () => {
    const { client, received } = connectOverTcp(vacuum);

    await client.send(reset);

    expect(received).toEqual([{ ...reset, ts }]);
  });

  it('in a request to the vacuum’s own address', async () => {
    const { client, device } = connectOverRest(vacuum, { sendCommandToDedicatedEndpoint: {} });

    await client.send(reset);

    const message = { ...reset, ts };
    expect(device.sendCommandToDedicatedEndpoint).toHaveBeenCalledWith(expect.objectContaining({ message }));
  });
});

it('the state of a vacuum is requested with the action "get"', async () => {
  const { client, received } = connectOverTcp(vacuum);

  await client.request();

  expect(received).toEqual([{ type: 'request', action: 'get', ts }]);
});
