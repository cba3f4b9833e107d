import { combineReducers, configureStore, type UnknownAction } from '@reduxjs/toolkit';
import createSagaMiddleware from 'redux-saga';
import { noteOwnChanges } from '#/communication/cloud/sync/noteOwnChanges';
import { CONFIG_BASE_URL } from '#/core/environment';
import { isInSafeMode } from '#/core/failedRuns';
import { followNetworkState, networkActions } from '#/core/networkSlice';
import { cloudQueries } from '#/core/requests/cloudQueries';
import { createStateStorage } from '#/core/store/stateStorage';
import { provideStore } from '#/core/store/storeAccess';
import { i18n } from '#/i18n/i18n';
import { onAppStateChange } from '#/platform/appState';
import { showDialog } from '#/platform/dialogs';
import { restoreSlice, stateRestored, withoutCachedData } from './restoreState';
import { rootSaga } from './rootSaga';
import { reducers, unstoredSlices } from './slices';
import { storedSecrets } from './storedSecrets';
import { completeLogout, withWaitingHome } from './waitingHome';

const rootReducer = withWaitingHome(combineReducers(reducers));
type RootState = ReturnType<typeof rootReducer>;

const stateStorage = createStateStorage('persist:tovra', {
  secrets: storedSecrets,
  onRepeatedFailure: () => showDialog(i18n.t('error:storage:title'), i18n.t('error:storage:message')),
});

async function readState(): Promise<Record<string, unknown>> {
  const [state = {}, skipsCache] = await Promise.all([stateStorage.read(), isInSafeMode()]);
  // `toldBy` is the cloud that sent the cached data. A newer build may use another cloud, and the old one may be gone.
  return skipsCache || state.toldBy !== CONFIG_BASE_URL ? withoutCachedData(state) : state;
}

/** Merges the stored state into the current one. Slices that have changed while it was being read stay as they are. */
function restore(stored: Record<string, unknown>, current: RootState): RootState {
  const state: Record<string, unknown> = { ...current };
  for (const name of Object.keys(reducers) as (keyof RootState)[]) {
    const slice = stored[name];
    if (slice === undefined || unstoredSlices.includes(name) || current[name] !== initialState[name])
      continue;
    state[name] = restoreSlice(name, slice, { ...current[name] });
  }
  return completeLogout(state as RootState, rootReducer);
}

const sagas = createSagaMiddleware();

export const store = configureStore({
  reducer: (state: RootState | undefined, action: UnknownAction) =>
    state && stateRestored.match(action) ? restore(action.payload, state) : rootReducer(state, action),
  // Both checks traverse the whole state on every action, which is slow with hundreds of devices.
  middleware: (defaults) =>
    defaults({ serializableCheck: false, immutableCheck: false }).concat(
      sagas,
      noteOwnChanges,
      cloudQueries.middleware,
    ),
  // Actions marked with `SHOULD_AUTOBATCH` notify subscribers together, at most once per frame. This uses a timer,
  // because a hidden page renders no frames, but still runs its background tasks.
  enhancers: (defaults) => defaults({ autoBatch: { type: 'timer', timeout: 16 } }),
  // A browser's developer extension would show the login and the keys of all devices.
  devTools: false,
});

const initialState: RootState = store.getState();

provideStore(store);
sagas.run(rootSaga);
followNetworkState(({ isConnected }) => store.dispatch(networkActions.setConnectivity(isConnected)));

function storeState(): void {
  const slices = Object.entries(store.getState()).filter(([name]) => !unstoredSlices.includes(name));
  stateStorage.write({ ...Object.fromEntries(slices), toldBy: CONFIG_BASE_URL });
}

/**
 * Resolves once the stored state has been restored. Until then, the app renders nothing and stores nothing: the empty
 * state would overwrite the stored one.
 */
export const restored = readState().then((stored) => {
  store.dispatch(stateRestored(stored));
  store.subscribe(storeState);
  storeState();
  onAppStateChange((appState) => {
    if (appState !== 'background') return;
    storeState(); // subscribers are notified of some changes a frame later
    void stateStorage.flush();
  });
});
