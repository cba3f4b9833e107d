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
 * it. A home that the cloud has yet to take waits for its owner, unless the account itself is gone.
 */
export const leavingActions = ({ isAccountGone = false } = {}): UnknownAction[] => [
  clientActions.reset(),
  accountActions.logout({ isAccountGone }),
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
