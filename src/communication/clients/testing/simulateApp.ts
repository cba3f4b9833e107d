import { vi } from 'vitest';
import { accountSlice } from '#/core/account/accountSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { devicesSlice } from '#/devices/devicesSlice';
import type { DeviceState } from '../../messages/deviceState';
import type { ClientEvent } from '../clientEvents';
import type { StateChannel } from '../clientOptions';

interface PublishedStates {
  deviceState: { deviceId: string; state: DeviceState }[];
}

/**
 * Simulates the app around a client, with a new, empty store. A client has to work even if its device isn't in the store,
 * because the user may have removed the device in the meantime.
 */
export function simulateApp() {
  createTestStore([accountSlice, devicesSlice]);

  const events: ClientEvent[] = [];
  const published: PublishedStates[] = [];
  const wsClient: StateChannel = {
    emit(event, payload) {
      if (event === 'publishState') published.push(payload as PublishedStates);
    },
  };
  return {
    /** Options of the client that record its reports. */
    callbacks: { wsClient, storeDispatcher: (event: ClientEvent) => void events.push(event) },
    /** The route through the cloud, for messages that the client can't deliver at home. */
    fallBackApi: {
      sendCommand: vi.fn(async (..._request: unknown[]): Promise<unknown> => ({ type: 'success' })),
      setDeviceState: vi.fn(async (..._request: unknown[]): Promise<unknown> => undefined),
    },
    reports: {
      events,
      /** What the account's other phones have received, as it was sent to them. */
      published,
      /** Returns the states that this phone has shown, oldest first. */
      shownStates: (): DeviceState[] =>
        events.flatMap((event) => (event.type === 'update_device_state' ? [event.payload.state] : [])),
      /** Returns the states that the account's other phones have received, oldest first. */
      publishedStates: (): DeviceState[] =>
        published.flatMap(({ deviceState }) => deviceState.map(({ state }) => state)),
    },
  };
}
