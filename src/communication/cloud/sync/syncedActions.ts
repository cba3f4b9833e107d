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

/** Changes of the user that go to the cloud at once, each with its type in the request id. */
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
  // The automation service has these already; the other phones learn of them.
  automationActions.addAutomation,
  automationActions.updateAutomation,
  automationActions.deleteAutomation,
  automationActions.setAutomationsWithSync,
  musicSyncActions.setIsEnabled,
  musicSyncActions.updateAudioStreamSensitity,
  musicSyncActions.updateNetworkState,
].map(({ type }) => type);

/** The cloud keeps these in a list of their own. */
export const effectChanges: readonly string[] = [
  effectActions.addEffect,
  effectActions.updateEffect,
  effectActions.deleteEffect,
  effectActions.resetEffects,
].map(({ type }) => type);

/** Changes that travel with the next ones: until then they must survive what comes from the cloud. */
const savedLater: readonly string[] = [
  deviceActions.setDeviceState,
  roomActions.setDevicesOfRoom,
  wifiActions.setWifiCredentials,
].map(({ type }) => type);

export const ownChangeTypes: ReadonlySet<string> = new Set([...savedAtOnce, ...effectChanges, ...savedLater]);
