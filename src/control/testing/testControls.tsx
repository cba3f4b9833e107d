import type { ReactNode } from 'react';
import { Provider } from 'react-redux';
import { vi } from 'vitest';
import type { DeviceClient, DeviceMessage, SendOptions } from '#/communication/clients/deviceClient';
import type { DeviceState } from '#/communication/clients/deviceState';
import type { Connection } from '#/communication/connections/connection';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { accountSlice } from '#/core/account/accountSlice';
import { appSlice } from '#/core/appSlice';
import { ProductIds } from '#/core/productIds';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { type DeviceGroup, deviceGroupActions, deviceGroupsSlice } from '#/devices/deviceGroupsSlice';
import { type DeviceRecord, deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { effectsSlice } from '#/devices/effects/effectsSlice';
import { deviceConfigActions, deviceConfigSlice } from '#/devices/products/deviceConfigSlice';
import { getLocalConfigByProductId } from '#/devices/products/productConfigs/localConfigs';
import { roomsSlice } from '#/devices/roomsSlice';
import { routinesSlice } from '#/devices/schedules/routinesSlice';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { deviceOperations } from '../deviceOperations';
import { DeviceSetValueContext, DeviceStateContext } from '../deviceStateContext';
import { presetsSlice } from '../lamps/presetsSlice';

const slices = [
  accountSlice,
  appSlice,
  deviceConfigSlice,
  devicesSlice,
  deviceGroupsSlice,
  roomsSlice,
  routinesSlice,
  effectsSlice,
  presetsSlice,
] as const;

/**
 * Controls drawn on a page, over devices at home that take every message and report what a test
 * says. The test mocks the socket of the cloud.
 */
export function openTestControls() {
  const store = createTestStore(slices);
  // Both of these stores are module-wide and not part of the Redux store, so a new Redux store
  // alone would leave devices of an earlier test connected, with their old states.
  useConnectionStore.getState().setAllConnections({});
  useDeviceStateStore.getState().resetAllState();
  // The recipient comes first in each recorded call, because all devices share this mock.
  // `takeSent` cuts the calls out of its list, so each message is returned once.
  const send = vi.fn(async (_to: string, _message: DeviceMessage, _options?: SendOptions) => {});

  const connect = (localDeviceId: string, change: Partial<Connection> = {}) => {
    const client: Partial<DeviceClient> = {
      send: (message, options) => send(localDeviceId, message, options),
      // Reports success as soon as a callback is registered, without waiting for an answer.
      // `onError` drops its callback, so a command never fails here.
      onSuccess: (succeed) => succeed(),
      onError: () => {},
      release: () => {},
    };
    // `change` is spread last, so a test can override any field, for example with `{ status:
    // 'offline' }`. The cast hides from the compiler that the client has four members only; code
    // that calls another one needs it added above.
    useConnectionStore.getState().setConnection({
      localDeviceId,
      type: 'local',
      status: 'connected',
      client: client as DeviceClient,
      ...change,
    });
  };
  const report = (localDeviceId: string, state: DeviceState) =>
    useDeviceStateStore.getState().updateDeviceState({ localDeviceId, state });

  return {
    store,
    connect,
    report,
    /** A connected colour lamp unless told otherwise. */
    addDevice(localDeviceId: string, state: DeviceState, record: Partial<DeviceRecord> = {}) {
      // Resolved first because it also selects the config. A product without a local config is
      // still added, just without one.
      const productId = record.productId ?? ProductIds.E27_RGB;
      const config = getLocalConfigByProductId(productId);
      if (config) store.dispatch(deviceConfigActions.addDeviceConfig(config));
      store.dispatch(deviceActions.addDevice({ localDeviceId, name: localDeviceId, productId, ...record }));
      connect(localDeviceId);
      report(localDeviceId, state);
    },
    /** A group of devices that were added before. */
    addGroup(id: string, localDeviceIds: readonly string[], fields: Partial<DeviceGroup> = {}) {
      const records = store.getState().devices;
      const devices = localDeviceIds.map((localDeviceId) => {
        // Throws for an id that `addDevice` hasn't stored yet.
        const { productId } = records[localDeviceId]!;
        return { localDeviceId, productId };
      });
      store.dispatch(deviceGroupActions.addDeviceGroup({ id, name: id, type: 'group', devices, ...fields }));
    },
    /** What the devices were sent since the last call: to whom, what and with which options. */
    takeSent: () => send.mock.calls.splice(0),
    show: (children: ReactNode, themeId?: string) =>
      renderInKit(
        <Provider store={store}>
          <DeviceStateContext value={deviceOperations}>
            <DeviceSetValueContext value={deviceOperations.setValue}>{children}</DeviceSetValueContext>
          </DeviceStateContext>
        </Provider>,
        themeId,
      ),
  };
}
