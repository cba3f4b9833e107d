import { beforeEach, expect, it } from 'vitest';
import type { DeviceClient } from '../clients/deviceClient';
import { beginHandshake, confirmLink, connectAtHome } from './connectionRules';
import { useConnectionStore } from './connectionStore';

/*
 * The store has one connection for each lamp: its status, and the client that sends the lamp's commands.
 * `beginHandshake` sets the status to "connecting", and returns a function that undoes this if the handshake fails.
 */

const ADDRESS = '127.0.20.1';
const { getConnection, setConnection, setAllConnections } = useConnectionStore.getState();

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

it('a new connection stays if another handshake of the lamp fails afterwards', () => {
  const client = createClient();
  beginHandshake('lamp', ADDRESS);
  const undoOtherHandshake = beginHandshake('lamp', ADDRESS);

  connectAtHome(client, ADDRESS); // called when a handshake has succeeded
  undoOtherHandshake();

  expect(getConnection('lamp')).toMatchObject({ status: 'connected', client });
});

it('a lamp that has answered through the cloud during a failed handshake is connected through the cloud', () => {
  const cloudClient = createClient();
  setConnection({ localDeviceId: 'lamp', type: 'cloud', status: 'offline', client: cloudClient });
  const undoHandshake = beginHandshake('lamp', ADDRESS);

  confirmLink(cloudClient); // the lamp has answered a ping through the cloud
  expect(getConnection('lamp')?.status).toBe('connecting'); // the handshake at home still goes on

  undoHandshake();
  expect(getConnection('lamp')).toEqual({
    localDeviceId: 'lamp',
    type: 'cloud',
    status: 'connected',
    client: cloudClient,
  });
});
