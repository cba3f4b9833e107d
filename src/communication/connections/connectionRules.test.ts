import { beforeEach, expect, it } from 'vitest';
import type { DeviceClient } from '../clients/deviceClient';
import { beginHandshake, confirmLink, connectAtHome } from './connectionRules';
import { useConnectionStore } from './connectionStore';

const { getConnection, setConnection, setAllConnections } = useConnectionStore.getState();

const createClient = () =>
  ({ device: { localDeviceId: 'lamp' }, release: () => {} }) as unknown as DeviceClient;

beforeEach(() => setAllConnections({}));

it('forgets two handshakes of one device that both come to nothing', () => {
  const takeBacks = [beginHandshake('lamp', '127.0.20.1'), beginHandshake('lamp', '127.0.20.1')];
  for (const takeBack of takeBacks) takeBack();
  expect(getConnection('lamp')).toBeUndefined();
});

it('keeps the link that the faster of two handshakes has made', () => {
  const client = createClient();
  beginHandshake('lamp', '127.0.20.1');
  const takeBack = beginHandshake('lamp', '127.0.20.1');
  connectAtHome(client, '127.0.20.1');
  takeBack();
  expect(getConnection('lamp')).toMatchObject({ status: 'connected', client });
});

it('remembers an answer that came over the cloud during a failed handshake', () => {
  const client = createClient();
  setConnection({ localDeviceId: 'lamp', type: 'cloud', status: 'offline', client });
  const takeBack = beginHandshake('lamp', '127.0.20.1');
  confirmLink(client);
  expect(getConnection('lamp')?.status).toBe('connecting');
  takeBack();
  expect(getConnection('lamp')).toEqual({
    localDeviceId: 'lamp',
    type: 'cloud',
    status: 'connected',
    client,
  });
});
