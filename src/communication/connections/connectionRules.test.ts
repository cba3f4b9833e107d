import { beforeEach, expect, it } from 'vitest';
import type { DeviceClient } from '../clients/deviceClient';
import { beginHandshake, confirmLink, connectAtHome } from './connectionRules';
import { useConnectionStore } from './connectionStore';

const { getConnection, setConnection, setAllConnections } = useConnectionStore.getState();

const createClient = () =>
  ({ device: { localDeviceId: 'lamp' }, release: () => {} }) as unknown as DeviceClient;

beforeEach(() => setAllConnections({}));

it('leaves no connection behind if two handshakes of a device fail', () => {
  const undoFirst = beginHandshake('lamp', '127.0.20.1');
  const undoSecond = beginHandshake('lamp', '127.0.20.1');

  undoFirst();
  undoSecond();

  expect(getConnection('lamp')).toBeUndefined();
});

it('keeps the link of the faster of two handshakes', () => {
  const client = createClient();
  beginHandshake('lamp', '127.0.20.1');
  const undoSlowerHandshake = beginHandshake('lamp', '127.0.20.1');

  connectAtHome(client, '127.0.20.1');
  undoSlowerHandshake();

  expect(getConnection('lamp')).toMatchObject({ status: 'connected', client });
});

it('remembers that the cloud reached the device during a failed handshake', () => {
  const client = createClient();
  setConnection({ localDeviceId: 'lamp', type: 'cloud', status: 'offline', client });
  const undoHandshake = beginHandshake('lamp', '127.0.20.1');

  confirmLink(client);
  expect(getConnection('lamp')?.status).toBe('connecting');

  undoHandshake();
  expect(getConnection('lamp')).toEqual({
    localDeviceId: 'lamp',
    type: 'cloud',
    status: 'connected',
    client,
  });
});
