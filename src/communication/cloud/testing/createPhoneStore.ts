import type { UnknownAction } from '@reduxjs/toolkit';
import { accountActions, accountSlice } from '#/core/account/accountSlice';
import { appSlice } from '#/core/appSlice';
import type { RecordTimes } from '#/core/changeTimes';
import { dispatch } from '#/core/store/storeAccess';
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
import { noteOwnChanges } from '../sync/noteOwnChanges';
import { settingsSyncSlice } from '../sync/settingsSyncSlice';

interface Home {
  rooms?: Room[];
  devices?: Record<string, DeviceRecord>;
  automations?: Record<string, Automation>;
}

/** The token of the user who is logged in on this phone. */
export const ACCOUNT_TOKEN = 'token';

/** Creates this phone's store with these lists. `actions` lists the actions that are dispatched from then on. */
export function createPhoneStore({ rooms = [], devices = {}, automations = {} }: Home = {}) {
  const actions: UnknownAction[] = [];
  const schedules = [automationsSlice, routinesSlice, timersSlice];
  const home = [deviceGroupsSlice, devicesSlice, effectsSlice, roomsSlice, ...schedules];
  const phone = [accountSlice, appSlice, connectionsSlice, musicSyncSlice, wifiSlice];
  // The app notes what its user changes until the cloud has it.
  const sync = { ...settingsSyncSlice, middleware: noteOwnChanges };
  createTestStore([...home, ...phone, sync], (action) => actions.push(action));
  // Records that the app can't read are kept outside the store. Another account's settings delete those of earlier tests.
  keepLeftOut('another account', {});
  dispatch(accountActions.setAccountToken(ACCOUNT_TOKEN));
  dispatch(roomActions.setRooms(rooms));
  dispatch(deviceActions.setDevices(devices));
  dispatch(automationActions.setAutomations(automations));
  actions.length = 0;
  return { actions };
}

/** Returns the change times of a record that was removed at this time. Its creation time isn't known, so it is 0. */
export const removedAt = (time: number): RecordTimes => ({ removed: { 0: time } });

/** Simulates a message from another phone that has changed these settings. */
export const receiveFromOtherPhone = (settings: object): void =>
  applyReceivedSettings(readSettingsPart(ACCOUNT_TOKEN, settings));
