import { z } from 'zod';
import { getAccountToken, resendConfirmationEmailSignal } from '#/core/account/accountSlice';
import { limitDepth } from '#/core/limitDepth';
import { listOfValid } from '#/core/listOfValid';
import { logS } from '#/core/logging/log';
import { logger } from '#/core/logging/logger';
import { ownEntry } from '#/core/ownEntry';
import { dispatch, getState } from '#/core/store/storeAccess';
import { getDeviceById, UpdateState } from '#/devices/devicesSlice';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { getDeviceTypeId } from '#/devices/products/productConfigs/localConfigs';
import { updateExistingDevice } from '#/devices/updateExistingDevice';
import { FWUpdateEvent, reportFirmware } from '../clients/firmwareReports';
import { ConnectionType } from '../connections/connection';
import { useConnectionStore } from '../connections/connectionStore';
import { useDeviceStateStore } from '../connections/deviceStateStore';
import { pendingCommandsOf } from '../connections/pendingCommandsOf';
import { takeReport } from '../connections/takeReport';
import { repeatBroadcastSignal } from '../discovery/broadcastSagas';
import { takeOwnEcho } from '../pendingCommands/ownEchoes';
import { SocketEvents } from '../socketEvents';
import { effectListSchema } from './api/cloudAnswers';
import { handleMissingAnswer } from './api/errorPolicy';
import { createPurifierDebounce } from './createPurifierDebounce';
import { readSettingsPart } from './document/settingsRecords';
import { applyEffects } from './sync/applyEffects';
import { applyReceivedSettings } from './sync/applySettings';
import { effectsSync, homeSync } from './sync/sharedLists';
import { channelOpenSignal } from './sync/syncSignals';

export interface CloudChannel {
  readonly connected?: boolean;
  on(event: string, handler: (payload: unknown) => void): unknown;
  off(event: string, handler: (payload: unknown) => void): unknown;
}

/** Searches the home network for a device that the cloud has just reported as connected. */
export type RestDiscovery = (localDeviceId: string, reason: string) => void;

const state = z.record(z.string(), z.unknown());
const deviceState = z.looseObject({ deviceId: z.string().min(1), state });
const deviceStates = z.looseObject({ deviceState: listOfValid(deviceState) });

const connectionOf = (localDeviceId: string) => useConnectionStore.getState().getConnection(localDeviceId);

/** Returns a function that removes the handlers. */
export function handleCloudEvents(channel: CloudChannel, discoverRestDevice: RestDiscovery): () => void {
  const installed: [event: string, handler: (payload: unknown) => void][] = [];
  const always = (event: string, handler: (payload: unknown) => void) => {
    channel.on(event, handler);
    installed.push([event, handler]);
  };
  /**
   * Handles an event, unless it is invalid or nobody is logged in. After a logout, events may still arrive for the
   * previous user.
   */
  const on = <T>(event: string, schema: z.ZodType<T>, handle: (payload: T) => void) =>
    always(event, (payload) => {
      if (!getAccountToken(getState())) return;
      const { data, success } = schema.safeParse(limitDepth(payload));
      if (success) handle(data);
      else logger.warn('SocketProvider', 'ignored invalid event', event);
    });

  const reportOpen = () => dispatch(channelOpenSignal());
  always(SocketEvents.CONNECT, reportOpen);
  // The channel may already have opened while the app was loading its stored data.
  if (channel.connected) reportOpen();
  // While the app sends nothing to the cloud, a failed connection is the only sign that the cloud is down.
  always(SocketEvents.CONNECT_ERROR, () => void handleMissingAnswer());

  on(SocketEvents.DEVICE_STATE, deviceState, ({ deviceId, state }) => {
    if (state.connected === true) discoverRestDevice(deviceId, 'handleConnected');
    const known = ownEntry(useDeviceStateStore.getState().deviceState, deviceId)?.connected;
    logger.log('SocketProvider', 'connected', state.connected, 'before', known);
    const client = connectionOf(deviceId)?.client;
    const hasChanged = state.connected !== known;
    // The link at home should have reported this change as well, so it may have stalled.
    if (hasChanged || client?.isSilent) void client?.ping();
    if (hasChanged) dispatch(repeatBroadcastSignal());
    takeReport(deviceId, state);
  });

  on(SocketEvents.SYNC_DEVICE_STATE, deviceStates, (payload) => {
    for (const { deviceId, state } of payload.deviceState) {
      logger.log('SOCKETPROVIDER', payload);
      if (takeOwnEcho(deviceId, state)) continue;
      pendingCommandsOf(deviceId).dropReplacedBy(state);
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
    homeSync.expectChanges();
    // An empty message means that any change may have been missed (`makeOthersRead`), so the effects are read as well.
    if (Object.keys(settings).length === 0) effectsSync.expectChanges();
  });

  on(SocketEvents.EMAIL_APPROVED, z.unknown(), () => dispatch(resendConfirmationEmailSignal()));

  on(SocketEvents.SYNC_EFFECTS, effectListSchema, (effects) => {
    applyEffects(effects);
    effectsSync.expectChanges();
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
      updateUtils: { updateDevice: updateExistingDevice },
    }).catch((error) => logS('SocketProvider', error));
  });

  const holdPurifierState = createPurifierDebounce();
  const purifier = z.looseObject({ localDeviceId: z.string().min(1) });
  on(SocketEvents.SYNC_AIR_PUVRA_STATE, purifier, ({ localDeviceId, ...update }) =>
    holdPurifierState(localDeviceId, update),
  );

  return () => {
    for (const [event, handler] of installed) channel.off(event, handler);
  };
}
