import type { DeviceState } from '../../messages/deviceState';
import type { ClientEvent } from '../clientEvents';
import type { StateChannel } from '../clientOptions';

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
    /** What the account's other phones have received, as it was sent to them. */
    published,
    /** Returns the states that this phone has shown, oldest first. */
    shownStates: (): DeviceState[] =>
      events.flatMap((event) => (event.type === 'update_device_state' ? [event.payload.state] : [])),
    /** Returns the states that the account's other phones have received, oldest first. */
    publishedStates: (): DeviceState[] =>
      published.flatMap(({ deviceState }) => deviceState.map(({ state }) => state)),
  };
}
