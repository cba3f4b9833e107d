import { beforeEach, expect, it } from 'vitest';
import type { DeviceClient } from '../clients/deviceClient';
import { beginHandshake, confirmLink, connectAtHome } from './connectionRules';
import { useConnectionStore } from './connectionStore';

/*
 * When a lamp connects to the phone, a handshake begins. `beginHandshake` marks the lamp as connecting, and returns a
 * function that undoes this if the handshake fails.
 */

const ADDRESS = '127.0.20.1';
const { getConnection, setConnection, setAllConnections } = useConnectionStore.getState();

/** Creates the client that sends the lamp's commands. It is released when it is no longer used. */
const createClient = () =>
  ({ device: { localDeviceId: 'lamp' }, release: () => {} }) as unknown as DeviceClient;

beforeEach(() => setAllConnections({}));

it('no connection is left if two handshakes of a lamp fail', () => {
  const undoFirst = beginHandshake('lamp', ADDRESS);
  const undoSecond = beginHandshake('lamp', ADDRESS);

  undoFirst();
  undoSecond();

  expect(getConnection('lamp')).toBeUndefined();
});

it('the link of the faster of two handshakes stays when the slower one fails', () => {
  const client = createClient();
  beginHandshake('lamp', ADDRESS); // the faster handshake, which succeeds
  const undoSlowerHandshake = beginHandshake('lamp', ADDRESS);

  connectAtHome(client, ADDRESS); // the end of the faster handshake
  undoSlowerHandshake();

  expect(getConnection('lamp')).toMatchObject({ status: 'connected', client });
});

it('a lamp falls back to its link through the cloud if a handshake at home fails', () => {
  const cloudClient = createClient();
  setConnection({ localDeviceId: 'lamp', type: 'cloud', status: 'offline', client: cloudClient });
  const undoHandshake = beginHandshake('lamp', ADDRESS);

  confirmLink(cloudClient); // the lamp has answered a ping through the cloud
  expect(getConnection('lamp')?.status).toBe('connecting');

  undoHandshake();
  expect(getConnection('lamp')).toEqual({
    localDeviceId: 'lamp',
    type: 'cloud',
    status: 'connected',
    client: cloudClient,
  });
});
