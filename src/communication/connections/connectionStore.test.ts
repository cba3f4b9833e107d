import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { DeviceClient } from '../clients/deviceClient';
import { DisconnectReason } from '../clients/disconnectReason';
import type { Connection } from './connection';
import { useConnectionStore } from './connectionStore';

const store = useConnectionStore.getState();

const createRecordingClient = () =>
  ({ release: vi.fn(), request: vi.fn(), disconnect: vi.fn() }) as unknown as DeviceClient;
const createConnection = (localDeviceId: string, fields: Partial<Connection> = {}): Connection => ({
  localDeviceId,
  type: 'local',
  status: 'connected',
  ...fields,
});

beforeEach(() => store.setAllConnections({}));

describe('a new connection', () => {
  it('replaces the old one of its device as a whole', () => {
    store.setConnection(createConnection('lamp', { ipAddress: '127.0.20.1' }));
    store.setConnection(createConnection('lamp', { status: 'offline' }));

    // The old address is gone.
    expect(store.getConnection('lamp')).toEqual(createConnection('lamp', { status: 'offline' }));
  });

  it('leaves the connections of other devices unchanged', () => {
    const vacuumConnection = createConnection('vacuum');
    store.setConnection(vacuumConnection);
    store.setConnection(createConnection('lamp'));

    expect(store.getConnection('vacuum')).toBe(vacuumConnection);
  });
});

it('an unknown device has no connection, even if its id is the name of a built-in property', () => {
  expect(store.getConnection('constructor')).toBeUndefined();
});

// Releasing a client closes its link.
describe('the client of a connected lamp', () => {
  let client: DeviceClient;
  beforeEach(() => {
    client = createRecordingClient();
    store.setConnection(createConnection('lamp', { client }));
  });

  it('is kept while the lamp is connecting again', () => {
    const connectionDuringHandshake = createConnection('lamp', { status: 'connecting', client });
    store.setConnection(connectionDuringHandshake);

    expect(client.release).not.toHaveBeenCalled();
  });

  it.each([
    [
      'another client replaces it',
      () => store.setConnection(createConnection('lamp', { client: createRecordingClient() })),
    ],
    ['its connection is removed', () => store.removeConnection('lamp')],
    ['all connections are removed', () => store.setAllConnections({})],
  ])('is released when %s', (_, endUse) => {
    endUse();

    expect(client.release).toHaveBeenCalledOnce();
  });
});

describe('the clients of all devices', () => {
  let lampClient: DeviceClient;
  let vacuumClient: DeviceClient;
  beforeEach(() => {
    lampClient = createRecordingClient();
    vacuumClient = createRecordingClient();
    store.setConnection(createConnection('lamp', { client: lampClient }));
    store.setConnection(createConnection('vacuum', { client: vacuumClient }));
    store.setConnection(createConnection('purifier-without-client', { status: 'offline' }));
  });

  it('can be told to request the state of their devices', () => {
    store.fetchState();

    expect(lampClient.request).toHaveBeenCalledOnce();
    expect(vacuumClient.request).toHaveBeenCalledOnce();
  });

  it('are told to disconnect after the phone has switched to another Wi-Fi', () => {
    store.refreshAllConnectionsAfterWifiSwitch(DisconnectReason.WIFI_SWITCH);

    const options = { disconnectReason: DisconnectReason.WIFI_SWITCH };
    expect(lampClient.disconnect).toHaveBeenCalledWith(options);
    expect(vacuumClient.disconnect).toHaveBeenCalledWith(options);
  });
});
