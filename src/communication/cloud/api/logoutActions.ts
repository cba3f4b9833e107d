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
 * Returns the actions that log the user out and remove the account's home from the store, so that it isn't saved to the
 * next user's account. Changes that the cloud doesn't have yet are kept for their owner, unless `discardsHome` is set.
 */
export const logoutActions = ({ discardsHome = false } = {}): UnknownAction[] => [
  clientActions.reset(),
  accountActions.logout({ discardsHome }),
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
