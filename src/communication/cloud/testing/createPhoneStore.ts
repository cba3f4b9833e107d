import type { UnknownAction } from '@reduxjs/toolkit';
import { accountSlice } from '#/core/account/accountSlice';
import { appSlice } from '#/core/appSlice';
import type { RecordTimes } from '#/core/changeTimes';
import { dispatch, getState } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { connectionsSlice } from '#/devices/connectionsSlice';
import { deviceGroupsSlice } from '#/devices/deviceGroupsSlice';
import { type DeviceRecord, deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { effectsSlice } from '#/devices/effects/effectsSlice';
import { musicSyncSlice } from '#/devices/effects/musicSyncSlice';
import { type Room, roomActions, roomsSlice } from '#/devices/roomsSlice';
import type { Automation } from '#/devices/schedules/automation';
import { automationActions, automationsSlice } from '#/devices/schedules/automationsSlice';
import { routinesSlice } from '#/devices/schedules/routinesSlice';
import { timersSlice } from '#/devices/schedules/timersSlice';
import { wifiSlice } from '#/devices/wifiSlice';
import { keepLeftOut, readSettingsPart } from '../document/settingsRecords';
import { applyReceivedSettings } from '../sync/applySettings';
import { findOwnChanges } from '../sync/ownChanges';
import { settingsSyncActions, settingsSyncSlice } from '../sync/settingsSyncSlice';

interface Home {
  rooms?: Room[];
  devices?: Record<string, DeviceRecord>;
  automations?: Record<string, Automation>;
}

/** The token in a store from `createPhoneStore`, because nobody is logged in. */
export const NO_ACCOUNT_TOKEN = '';

/** Creates this phone's store with these lists. Returns a list of the actions that are dispatched from then on. */
export function createPhoneStore({ rooms = [], devices = {}, automations = {} }: Home = {}): UnknownAction[] {
  const actions: UnknownAction[] = [];
  const schedules = [automationsSlice, routinesSlice, timersSlice];
  const home = [deviceGroupsSlice, devicesSlice, effectsSlice, roomsSlice, ...schedules];
  const phone = [accountSlice, appSlice, connectionsSlice, musicSyncSlice, settingsSyncSlice, wifiSlice];
  createTestStore([...home, ...phone], (action) => actions.push(action));
  dispatch(roomActions.setRooms(rooms));
  dispatch(deviceActions.setDevices(devices));
  dispatch(automationActions.setAutomations(automations));
  keepLeftOut('token-of-previous-user', {}); // forgets the data that the app couldn't read in an earlier test
  actions.length = 0;
  return actions;
}

/** Makes a change as the user of this phone. The app notes such changes until the cloud has them. */
export function changeOnThisPhone(action: UnknownAction): void {
  const before = getState();
  dispatch(action);
  dispatch(settingsSyncActions.noteOwnChanges(findOwnChanges(before, getState())));
}

/** Simulates a message from another phone that has changed these settings. */
export const receiveFromOtherPhone = (settings: object): void =>
  applyReceivedSettings(readSettingsPart(NO_ACCOUNT_TOKEN, settings));

/** The change times of a record that was removed at this time. The record's own creation time isn't known, so it is 0. */
export const removedAt = (time: number): RecordTimes => ({ removed: { 0: time } });
