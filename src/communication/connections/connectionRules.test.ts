import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { DeviceClient } from '../clients/deviceClient';
import { beginHandshake, confirmLink, connectAtHome, handleLinkEnd } from './connectionRules';
import { useConnectionStore } from './connectionStore';

const ADDRESS = '127.0.20.1';
const { getConnection, setConnection, setAllConnections } = useConnectionStore.getState();

/** Creates a client, which sends the lamp's commands over one connection. */
const createClient = () =>
  ({ device: { localDeviceId: 'lamp' }, release: () => {} }) as unknown as DeviceClient;

const connectedAtHome = (client: DeviceClient) =>
  ({ localDeviceId: 'lamp', type: 'local', status: 'connected', client, ipAddress: ADDRESS }) as const;

beforeEach(() => setAllConnections({}));

it('a lamp that has connected again stays connected when its old connection ends', async () => {
  const [oldClient, newClient] = [createClient(), createClient()];
  connectAtHome(oldClient, ADDRESS);
  connectAtHome(newClient, ADDRESS);

  const findOtherRoute = vi.fn();
  await handleLinkEnd(oldClient, findOtherRoute);

  expect(getConnection('lamp')).toEqual(connectedAtHome(newClient));
  expect(findOtherRoute).not.toHaveBeenCalled();
});

describe('when the only connection of a lamp ends, the app searches for another route, and the lamp', () => {
  it('is offline if there is none', async () => {
    const client = createClient();
    connectAtHome(client, ADDRESS);

    await handleLinkEnd(client, async () => {});

    expect(getConnection('lamp')).toEqual({ localDeviceId: 'lamp', type: 'local', status: 'offline' });
  });

  it('has the new connection if the search succeeds', async () => {
    const [oldClient, newClient] = [createClient(), createClient()];
    connectAtHome(oldClient, ADDRESS);

    await handleLinkEnd(oldClient, async () => connectAtHome(newClient, ADDRESS));

    expect(getConnection('lamp')).toEqual(connectedAtHome(newClient));
  });
});

it('the app searches for another route only once if the end of a connection is reported twice', async () => {
  const client = createClient();
  connectAtHome(client, ADDRESS);

  const findOtherRoute = vi.fn(async () => {});
  await Promise.all([handleLinkEnd(client, findOtherRoute), handleLinkEnd(client, findOtherRoute)]);

  expect(findOtherRoute).toHaveBeenCalledOnce();
});

// Before a lamp is connected at home, it has to prove its identity in a handshake.
describe('after a failed handshake,', () => {
  it('a lamp that had no connection before has none again', () => {
    const fail = beginHandshake('lamp', ADDRESS);
    expect(getConnection('lamp')?.status).toBe('connecting');

    fail();
    expect(getConnection('lamp')).toBeUndefined();
  });

  it('a lamp has no connection even if it had begun a second handshake, which fails too', () => {
    const failFirst = beginHandshake('lamp', ADDRESS);
    const failSecond = beginHandshake('lamp', ADDRESS);

    failFirst();
    failSecond();

    expect(getConnection('lamp')).toBeUndefined();
  });

  it('a lamp that has connected in the meantime stays connected', () => {
    const client = createClient();
    const fail = beginHandshake('lamp', ADDRESS);
    connectAtHome(client, ADDRESS);

    fail();

    expect(getConnection('lamp')).toEqual(connectedAtHome(client));
  });

  it('a lamp that has answered through the cloud in the meantime is connected through the cloud', () => {
    const client = createClient();
    const offline = { localDeviceId: 'lamp', type: 'cloud', status: 'offline', client } as const;
    setConnection(offline);
    const fail = beginHandshake('lamp', ADDRESS);

    confirmLink(client);
    expect(getConnection('lamp')?.status).toBe('connecting'); // at home, until the handshake is over

    fail();
    expect(getConnection('lamp')).toEqual({ ...offline, status: 'connected' });
  });
});
