import { z } from 'zod';
import { getAccountToken, resendConfirmationEmailSignal } from '#/core/account/accountSlice';
import { limitDepth } from '#/core/limitDepth';
import { listOfReadable } from '#/core/listOfReadable';
import { logS } from '#/core/logging/log';
import { logger } from '#/core/logging/logger';
import { ownEntry } from '#/core/ownEntry';
import { dispatch, getState } from '#/core/store/storeAccess';
import { getDeviceById, UpdateState } from '#/devices/devicesSlice';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { getDeviceTypeId } from '#/devices/products/productConfigs/localConfigs';
import { updateKnownDevice } from '#/devices/updateKnownDevice';
import { FWUpdateEvent, reportFirmware } from '../clients/firmwareReports';
import { ConnectionType } from '../connections/connection';
import { useConnectionStore } from '../connections/connectionStore';
import { useDeviceStateStore } from '../connections/deviceStateStore';
import { ordersOf } from '../connections/ordersOf';
import { takeReport } from '../connections/takeReport';
import { repeatBroadcastSignal } from '../discovery/broadcastSagas';
import { takeOwnWord } from '../orders/ownWords';
import { SocketEvents } from '../socketEvents';
import { effectListSchema } from './api/cloudAnswers';
import { noteSilence } from './api/errorPolicy';
import { createPurifierHold } from './createPurifierHold';
import { readSettingsPart } from './document/settingsRecords';
import { applyEffects } from './sync/applyEffects';
import { applyReceivedSettings } from './sync/applySettings';
import { effectsExchange, homeExchange } from './sync/sharedLists';
import { channelOpenSignal } from './sync/syncSignals';

/** The part of the channel that the handlers need. */
export interface CloudChannel {
  readonly connected?: boolean;
  on(event: string, handler: (payload: unknown) => void): unknown;
  off(event: string, handler: (payload: unknown) => void): unknown;
}

/** Looks for a device at home that the cloud has just heard of. */
export type RestDiscovery = (localDeviceId: string, reason: string) => void;

const state = z.record(z.string(), z.unknown());
const deviceState = z.looseObject({ deviceId: z.string().min(1), state });
const deviceStates = z.looseObject({ deviceState: listOfReadable(deviceState) });

const connectionOf = (localDeviceId: string) => useConnectionStore.getState().getConnection(localDeviceId);

/** Installs what the app does when the cloud speaks; answers how to take it out again. */
export function handleCloudEvents(channel: CloudChannel, discoverRestDevice: RestDiscovery): () => void {
  const installed: [event: string, handler: (payload: unknown) => void][] = [];
  const always = (event: string, handler: (payload: unknown) => void) => {
    channel.on(event, handler);
    installed.push([event, handler]);
  };
  /** Without a login an event is meant for a user who has left; one without sense is no event. */
  const on = <T>(event: string, schema: z.ZodType<T>, handle: (payload: T) => void) =>
    always(event, (payload) => {
      if (!getAccountToken(getState())) return;
      const { data, success } = schema.safeParse(limitDepth(payload));
      if (success) handle(data);
      else logger.warn('SocketProvider', 'makes no sense', event);
    });

  const tellOpen = () => dispatch(channelOpenSignal());
  always(SocketEvents.CONNECT, tellOpen);
  // It opens while the app is still reading what it has stored.
  if (channel.connected) tellOpen();
  // While nobody changes anything, nothing else would tell that the cloud is away.
  always(SocketEvents.CONNECT_ERROR, () => void noteSilence());

  on(SocketEvents.DEVICE_STATE, deviceState, ({ deviceId, state }) => {
    if (state.connected === true) discoverRestDevice(deviceId, 'handleConnected');
    const known = ownEntry(useDeviceStateStore.getState().deviceState, deviceId)?.connected;
    logger.log('SocketProvider', 'connected', state.connected, 'before', known);
    const client = connectionOf(deviceId)?.client;
    const hasChanged = state.connected !== known;
    // A link at home that has not told the same may have frozen.
    if (hasChanged || client?.isSilent) void client?.ping();
    if (hasChanged) dispatch(repeatBroadcastSignal());
    takeReport(deviceId, state);
  });

  on(SocketEvents.SYNC_DEVICE_STATE, deviceStates, (payload) => {
    for (const { deviceId, state } of payload.deviceState) {
      logger.log('SOCKETPROVIDER', payload);
      if (takeOwnWord(deviceId, state)) continue;
      ordersOf(deviceId).yieldTo(state);
      takeReport(deviceId, state);
    }
  });

  on(SocketEvents.SYNC_CLEANING_DEVICE_STATE, deviceState, ({ deviceId, state }) => {
    const connection = connectionOf(deviceId);
    if (connection?.type !== ConnectionType.cloud || !connection.client) return;
    if (getDeviceTypeId(connection.client.device.productId) !== DeviceTypes.ZR2) return;
    takeReport(deviceId, state);
  });

  on(SocketEvents.SYNC_SETTINGS, z.looseObject({}), (payload) => {
    const settings = readSettingsPart(getAccountToken(getState()), payload);
    applyReceivedSettings(settings);
    homeExchange.expectNews();
    // Somebody who names nothing can't tell what was missed (`askOthersToLook`).
    if (Object.keys(settings).length === 0) effectsExchange.expectNews();
  });

  on(SocketEvents.EMAIL_APPROVED, z.unknown(), () => dispatch(resendConfirmationEmailSignal()));

  on(SocketEvents.SYNC_EFFECTS, effectListSchema, (effects) => {
    applyEffects(effects);
    effectsExchange.expectNews();
  });

  const firmware = z.looseObject({ localDeviceId: z.string(), fwversion: z.string() });
  on(SocketEvents.SYNC_FW_VERSION, firmware, ({ localDeviceId, fwversion, ...rest }) => {
    const device = getDeviceById(localDeviceId)(getState());
    if (device?.updateState !== UpdateState.Installing) return;
    if (device.firmwareUpdateTargetVersion?.toLowerCase() !== fwversion.toLowerCase()) return;
    reportFirmware({
      eventSource: FWUpdateEvent.WEB_SOCKET,
      device,
      data: { ...rest, fwVersion: fwversion },
      updateUtils: { updateDevice: updateKnownDevice },
    }).catch((error) => logS('SocketProvider', error));
  });

  const holdPurifierState = createPurifierHold();
  const purifier = z.looseObject({ localDeviceId: z.string().min(1) });
  on(SocketEvents.SYNC_AIR_PUVRA_STATE, purifier, ({ localDeviceId, ...update }) =>
    holdPurifierState(localDeviceId, update),
  );

  return () => {
    for (const [event, handler] of installed) channel.off(event, handler);
  };
}
