import { vi } from 'vitest';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { DeviceClient } from '../../clients/deviceClient';
import type { ConnectionType } from '../../connections/connection';
import { useConnectionStore } from '../../connections/connectionStore';

/** Connects a device. Returns its client, which sends nothing but records what the app does with it. */
export function connectDevice(device: DeviceRecord, type: ConnectionType) {
  const client = {
    device,
    getLatestSendCommandTimeStamp: vi.fn(() => 0),
    ping: vi.fn(),
    release: vi.fn(),
    request: vi.fn(),
    send: vi.fn(),
  };
  useConnectionStore.getState().setConnection({
    localDeviceId: device.localDeviceId,
    type,
    status: 'connected',
    client: client as Partial<DeviceClient> as DeviceClient,
  });
  return client;
}
