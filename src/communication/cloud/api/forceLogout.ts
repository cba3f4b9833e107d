import type { UnknownAction } from '@reduxjs/toolkit';
import { accountActions } from '#/core/account/accountSlice';
import { deviceGroupActions } from '#/devices/deviceGroupsSlice';
import { deviceActions } from '#/devices/devicesSlice';
import { deviceConfigActions } from '#/devices/products/deviceConfigSlice';
import { roomActions } from '#/devices/roomsSlice';
import { automationActions } from '#/devices/schedules/automationsSlice';
import { routineActions } from '#/devices/schedules/routinesSlice';
import { timerActions } from '#/devices/schedules/timersSlice';

/** Ends the login and takes the account's home out of the store, so that the next user saves none of it. */
export function forceLogout(dispatch: (action: UnknownAction) => unknown): void {
  dispatch(accountActions.logout());
  dispatch(deviceActions.resetDeviceList());
  dispatch(roomActions.resetRooms());
  dispatch(deviceGroupActions.resetDeviceGroups());
  dispatch(routineActions.resetRoutines());
  dispatch(timerActions.resetTimer());
  dispatch(automationActions.resetAutomations());
  dispatch(deviceConfigActions.resetDeviceConfigs());
}
