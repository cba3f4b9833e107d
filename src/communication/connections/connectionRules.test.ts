import { beforeEach, expect, it, vi } from 'vitest';
import type { DeviceClient } from '../clients/deviceClient';
import { beginHandshake, confirmLink, connectAtHome, handleLinkEnd } from './connectionRules';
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

it('a new connection stays if an older handshake fails afterwards', () => {
  const client = createClient();
  const undoHandshake = beginHandshake('lamp', ADDRESS);

  connectAtHome(client, ADDRESS);
  undoHandshake();

  expect(getConnection('lamp')).toMatchObject({ status: 'connected', client });
});

it('a connection stays if a link ends that it has replaced', async () => {
  const [oldClient, newClient] = [createClient(), createClient()];
  connectAtHome(oldClient, ADDRESS);
  connectAtHome(newClient, ADDRESS);

  const findOtherRoute = vi.fn(async () => {});
  await handleLinkEnd(oldClient, findOtherRoute);

  expect(findOtherRoute).not.toHaveBeenCalled();
  expect(getConnection('lamp')).toMatchObject({ status: 'connected', client: newClient });
});

it('a lamp that answers through the cloud during a handshake at home is connected if the handshake fails', () => {
  const client = createClient();
  setConnection({ localDeviceId: 'lamp', type: 'cloud', status: 'offline', client });

  const undoHandshake = beginHandshake('lamp', ADDRESS);
  confirmLink(client); // the lamp has answered through the cloud
  expect(getConnection('lamp')?.status).toBe('connecting');

  undoHandshake();
  const connection = { localDeviceId: 'lamp', type: 'cloud', status: 'connected', client };
  expect(getConnection('lamp')).toEqual(connection);
});
