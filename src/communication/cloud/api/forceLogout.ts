import type { UnknownAction } from '@reduxjs/toolkit';
import { accountActions } from '#/core/account/accountSlice';
import { automationActions } from '#/devices/automationsSlice';
import { deviceConfigActions } from '#/devices/deviceConfigSlice';
import { deviceGroupActions } from '#/devices/deviceGroupsSlice';
import { deviceActions } from '#/devices/devicesSlice';
import { roomActions } from '#/devices/roomsSlice';
import { routineActions } from '#/devices/routinesSlice';
import { timerActions } from '#/devices/timersSlice';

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
