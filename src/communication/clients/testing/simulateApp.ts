import { vi } from 'vitest';
import { accountSlice } from '#/core/account/accountSlice';
import { dispatch } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { type DeviceRecord, deviceActions, devicesSlice } from '#/devices/devicesSlice';
import type { DeviceState } from '../../messages/deviceState';
import type { ClientEvent } from '../clientEvents';
import type { StateChannel } from '../clientOptions';

interface PublishedStates {
  deviceState: { deviceId: string; state: DeviceState }[];
}

/** Simulates the app around a client. The app's store contains only the client's device. */
export function simulateApp(record: DeviceRecord) {
  createTestStore([accountSlice, devicesSlice]);
  dispatch(deviceActions.addDevice(record));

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
