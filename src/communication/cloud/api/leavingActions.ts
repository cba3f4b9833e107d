import type { UnknownAction } from '@reduxjs/toolkit';
import { accountActions } from '#/core/account/accountSlice';
import { appActions } from '#/core/appSlice';
import { deviceGroupActions } from '#/devices/deviceGroupsSlice';
import { deviceActions } from '#/devices/devicesSlice';
import { musicSyncActions } from '#/devices/effects/musicSyncSlice';
import { deviceConfigActions } from '#/devices/products/deviceConfigSlice';
import { roomActions } from '#/devices/roomsSlice';
import { automationActions } from '#/devices/schedules/automationsSlice';
import { routineActions } from '#/devices/schedules/routinesSlice';
import { timerActions } from '#/devices/schedules/timersSlice';
import { clientActions } from '../../clientSlice';

/**
 * What ends the login and takes the account's home out of the store, so that the next user saves none of
 * it. The home of one who was thrown out waits for him.
 */
export const leavingActions = (isThrownOut: boolean): UnknownAction[] => [
  clientActions.reset(),
  accountActions.logout({ isThrownOut }),
  deviceActions.resetDeviceList(),
  roomActions.resetRooms(),
  deviceGroupActions.resetDeviceGroups(),
  routineActions.resetRoutines(),
  timerActions.resetTimer(),
  automationActions.resetAutomations(),
  deviceConfigActions.resetDeviceConfigs(),
  appActions.setIsVanteriBlackSkinUserState(false),
  musicSyncActions.logOutReset(),
];
