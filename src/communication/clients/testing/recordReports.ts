import type { DeviceState } from '../../messages/deviceState';
import type { ClientEvent } from '../clientEvents';
import type { BaseClientOptions, StateChannel } from '../clientOptions';

interface PublishedStates {
  deviceState: { deviceId: string; state: DeviceState }[];
}

/** Records what a client reports. `callbacks` belong to the client's options. */
export function recordReports() {
  const events: ClientEvent[] = [];
  const published: PublishedStates[] = [];
  const wsClient: StateChannel = {
    emit(event, payload) {
      if (event === 'publishState') published.push(payload as PublishedStates);
    },
  };
  return {
    callbacks: { wsClient, storeDispatcher: (event: ClientEvent) => void events.push(event) },
    events,
    published,
    /** Returns the states that this phone has shown, oldest first. */
    shownStates: (): DeviceState[] =>
      events.flatMap((event) => (event.type === 'update_device_state' ? [event.payload.state] : [])),
    /** Returns the states that the account's other phones have received, oldest first. */
    publishedStates: (): DeviceState[] =>
      published.flatMap(({ deviceState }) => deviceState.map(({ state }) => state)),
  };
}

/** Records what a client that sends requests reports about its link. As in the app, it is released when that ends. */
export function recordLinkReports() {
  const linkReports: ('the device answers' | 'the link has ended')[] = [];
  const linkCallbacks: Pick<BaseClientOptions, 'onDisconnect' | 'onConnectionStatusResponse'> = {
    onDisconnect(_device, _options, client) {
      linkReports.push('the link has ended');
      client.release();
    },
    onConnectionStatusResponse(_client, isReachable) {
      if (isReachable) linkReports.push('the device answers');
    },
  };
  return { linkCallbacks, linkReports };
}
