/*
 * Gathers the reducers of the app's state in one map and names the parts that start afresh each
 * time. The two exports are linked only by their keys: an entry of `unstoredSlices` has to equal a
 * key of `reducers`. As the list is typed as plain strings, the compiler doesn't report an entry
 * that no longer matches after a key has been renamed.
 */
import { clientSlice } from '#/communication/clientSlice';
import { settingsSyncSlice } from '#/communication/cloud/sync/settingsSyncSlice';
import { presetsSlice } from '#/control/lamps/presetsSlice';
import { accountSlice } from '#/core/account/accountSlice';
import { introSlice } from '#/core/account/introSlice';
import { appSlice } from '#/core/appSlice';
import { homeClockSlice } from '#/core/cloudTime';
import { networkSlice } from '#/core/networkSlice';
import { cloudQueries } from '#/core/requests/cloudQueries';
import { connectionsSlice } from '#/devices/connectionsSlice';
import { deviceGroupsSlice } from '#/devices/deviceGroupsSlice';
import { devicesSlice } from '#/devices/devicesSlice';
import { effectsSlice } from '#/devices/effects/effectsSlice';
import { musicSyncSlice } from '#/devices/effects/musicSyncSlice';
import { homeSlice } from '#/devices/homeSlice';
import { deviceConfigSlice } from '#/devices/products/deviceConfigSlice';
import { roomsSlice } from '#/devices/roomsSlice';
import { automationsSlice } from '#/devices/schedules/automationsSlice';
import { routinesSlice } from '#/devices/schedules/routinesSlice';
import { timersSlice } from '#/devices/schedules/timersSlice';
import { wifiSlice } from '#/devices/wifiSlice';
import { historySlice } from '#/screens/appliances/vacuum/history/historySlice';
import { waitingHomeReducer } from './waitingHome';

/**
 * Each key is the name under which code finds that part of the state, such as `devices` in
 * `getState().devices`. A new part counts as stored unless its key is also added to
 * `unstoredSlices`. The key of `cloudQueries` is computed because RTK Query looks for its own
 * state under `reducerPath`; with a different key, its hooks and selectors wouldn't find their
 * data.
 */
export const reducers = {
  account: accountSlice.reducer,
  app: appSlice.reducer,
  connections: connectionsSlice.reducer,
  deviceConfig: deviceConfigSlice.reducer,
  deviceGroups: deviceGroupsSlice.reducer,
  devices: devicesSlice.reducer,
  homeClock: homeClockSlice.reducer,
  intro: introSlice.reducer,
  network: networkSlice.reducer,
  presets: presetsSlice.reducer,
  rooms: roomsSlice.reducer,
  routines: routinesSlice.reducer,
  automations: automationsSlice.reducer,
  timers: timersSlice.reducer,
  effects: effectsSlice.reducer,
  wifi: wifiSlice.reducer,
  history: historySlice.reducer,
  musicSync: musicSyncSlice.reducer,
  client: clientSlice.reducer,
  home: homeSlice.reducer,
  settingsSync: settingsSyncSlice.reducer,
  waitingHome: waitingHomeReducer,
  [cloudQueries.reducerPath]: cloudQueries.reducer,
};

/** Slices that aren't stored. They begin with their initial state at each start of the app. */
export const unstoredSlices: readonly string[] = ['connections', 'network', cloudQueries.reducerPath];
