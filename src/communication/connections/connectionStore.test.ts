import { beforeEach, expect, it, vi } from 'vitest';
import type { DeviceClient } from '../clients/deviceClient';
import { DisconnectReason } from '../clients/disconnectReason';
import type { Connection } from './connection';
import { useConnectionStore } from './connectionStore';

const store = useConnectionStore.getState();
const client = () => ({ release: vi.fn(), request: vi.fn(), disconnect: vi.fn() }) as unknown as DeviceClient;
const connection = (localDeviceId: string, more: Partial<Connection> = {}): Connection => ({
  localDeviceId,
  type: 'local',
  status: 'connected',
  ...more,
});

beforeEach(() => store.setAllConnections({}));

it('replaces a record as a whole, and leaves the others unchanged', () => {
  store.setConnection(connection('a', { ipAddress: '127.0.20.1' }));
  store.setConnection(connection('b'));
  const other = store.getConnection('b');
  store.setConnection(connection('a', { status: 'offline' }));
  expect(store.getConnection('a')).toEqual(connection('a', { status: 'offline' }));
  expect(store.getConnection('b')).toBe(other);
  expect(store.getConnection('constructor')).toBeUndefined();
});

it('releases a client exactly when no record contains it any more', () => {
  const [kept, replaced, removed, left] = [client(), client(), client(), client()];
  store.setConnection(connection('kept', { client: kept }));
  // During a new handshake, the device's record keeps the client.
  store.setConnection(connection('kept', { status: 'connecting', client: kept }));
  store.setConnection(connection('replaced', { client: replaced }));
  store.setConnection(connection('replaced', { client: client() }));
  store.setConnection(connection('removed', { client: removed }));
  store.removeConnection('removed');
  store.setConnection(connection('left', { client: left }));
  expect(left.release).not.toHaveBeenCalled();
  expect(kept.release).not.toHaveBeenCalled();
  store.setAllConnections({});
  for (const { release } of [kept, replaced, removed, left]) expect(release).toHaveBeenCalledOnce();
});

it('requests the state from all clients, and disconnects all of them', () => {
  const [first, second] = [client(), client()];
  store.setConnection(connection('a', { client: first }));
  store.setConnection(connection('b', { client: second }));
  store.setConnection(connection('c', { type: 'cloud', status: 'offline' }));
  store.fetchState();
  store.refreshAllConnectionsAfterWifiSwitch(DisconnectReason.WIFI_SWITCH);
  for (const { request, disconnect } of [first, second]) {
    expect(request).toHaveBeenCalledOnce();
    expect(disconnect).toHaveBeenCalledWith({ disconnectReason: DisconnectReason.WIFI_SWITCH });
  }
});
