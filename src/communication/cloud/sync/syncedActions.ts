import { appActions } from '#/core/appSlice';
import { deviceGroupActions } from '#/devices/deviceGroupsSlice';
import { deviceActions } from '#/devices/devicesSlice';
import { effectActions } from '#/devices/effects/effectsSlice';
import { musicSyncActions } from '#/devices/effects/musicSyncSlice';
import { roomActions } from '#/devices/roomsSlice';
import { automationActions } from '#/devices/schedules/automationsSlice';
import { routineActions } from '#/devices/schedules/routinesSlice';
import { timerActions } from '#/devices/schedules/timersSlice';
import { wifiActions } from '#/devices/wifiSlice';

export const savedAtOnce: readonly string[] = [
  appActions.setIsVanteriBlackSkinUser,
  appActions.setIsAlexaLinked,
  deviceActions.updateDevice,
  deviceActions.markReminderAsRead,
  deviceActions.markReminderAsUnread,
  deviceActions.clearReminders,
  deviceActions.removeDevice,
  deviceActions.setDevicesWithSync,
  roomActions.addRoom,
  roomActions.updateRoom,
  roomActions.removeRoom,
  roomActions.addDeviceToRoom,
  roomActions.removeDeviceFromRoom,
  roomActions.setRoomsWithSync,
  deviceGroupActions.addDeviceGroup,
  deviceGroupActions.removeDeviceGroup,
  deviceGroupActions.updateDeviceGroup,
  deviceGroupActions.setDeviceGroupsWithSync,
  routineActions.addRoutine,
  routineActions.updateRoutine,
  routineActions.deleteRoutine,
  routineActions.setRoutinesWithSync,
  timerActions.addTimer,
  timerActions.updateTimer,
  timerActions.deleteTimer,
  timerActions.setTimersWithSync,
  // The automation service already has these changes. They are uploaded for the other phones.
  automationActions.addAutomation,
  automationActions.updateAutomation,
  automationActions.deleteAutomation,
  automationActions.setAutomationsWithSync,
  musicSyncActions.setIsEnabled,
  musicSyncActions.updateAudioStreamSensitity,
  musicSyncActions.updateNetworkState,
].map(({ type }) => type);

/** The cloud stores effects in a separate list. */
export const effectChanges: readonly string[] = [
  effectActions.addEffect,
  effectActions.updateEffect,
  effectActions.deleteEffect,
  effectActions.resetEffects,
].map(({ type }) => type);

/** Changes that are uploaded together with the next ones. Until then, data from the cloud must not overwrite them. */
const savedLater: readonly string[] = [
  deviceActions.setDeviceState,
  roomActions.setDevicesOfRoom,
  wifiActions.setWifiCredentials,
].map(({ type }) => type);

export const ownChangeTypes: ReadonlySet<string> = new Set([...savedAtOnce, ...effectChanges, ...savedLater]);
