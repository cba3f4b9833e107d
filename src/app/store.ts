import { combineReducers, configureStore, type UnknownAction } from '@reduxjs/toolkit';
import createSagaMiddleware from 'redux-saga';
import { noteOwnChanges } from '#/communication/cloud/sync/noteOwnChanges';
import { CONFIG_BASE_URL } from '#/core/environment';
import { isStartingAfresh } from '#/core/failedRuns';
import { followNetworkState, networkActions } from '#/core/networkSlice';
import { cloudQueries } from '#/core/requests/cloudQueries';
import { createStateStorage } from '#/core/store/stateStorage';
import { provideStore } from '#/core/store/storeAccess';
import { i18n } from '#/i18n/i18n';
import { onAppStateChange } from '#/platform/appState';
import { showDialog } from '#/platform/dialogs';
import { restoreSlice, stateRestored, withoutWhatIsToldAgain } from './restoreState';
import { rootSaga } from './rootSaga';
import { reducers, unstoredSlices } from './slices';
import { storedSecrets } from './storedSecrets';
import { endLogout, withWaitingHome } from './waitingHome';

const rootReducer = withWaitingHome(combineReducers(reducers));
type RootState = ReturnType<typeof rootReducer>;

const stateStorage = createStateStorage('persist:tovra', {
  secrets: storedSecrets,
  tellTrouble: () => showDialog(i18n.t('error:storage:title'), i18n.t('error:storage:message')),
});

async function readState(): Promise<Record<string, unknown>> {
  const [state = {}, isAfresh] = await Promise.all([stateStorage.read(), isStartingAfresh()]);
  // What a cloud has told is full of its addresses. A newer build may ask another one, and the old one be gone.
  return isAfresh || state.toldBy !== CONFIG_BASE_URL ? withoutWhatIsToldAgain(state) : state;
}

/** A slice that changed while the stored state was being read keeps the change alone. */
function restore(stored: Record<string, unknown>, current: RootState): RootState {
  const state: Record<string, unknown> = { ...current };
  for (const name of Object.keys(reducers) as (keyof RootState)[]) {
    const slice = stored[name];
    if (slice === undefined || unstoredSlices.includes(name) || current[name] !== createdState[name])
      continue;
    state[name] = restoreSlice(name, slice, { ...current[name] });
  }
  return endLogout(state as RootState, rootReducer);
}

const sagas = createSagaMiddleware();

export const store = configureStore({
  reducer: (state: RootState | undefined, action: UnknownAction) =>
    state && stateRestored.match(action) ? restore(action.payload, state) : rootReducer(state, action),
  // The checks walk through the whole state at every action, which hundreds of devices make slow.
  middleware: (defaults) =>
    defaults({ serializableCheck: false, immutableCheck: false }).concat(
      sagas,
      noteOwnChanges,
      cloudQueries.middleware,
    ),
  // A frame long, but by the clock: a hidden page draws no frames, and its background tasks go on.
  enhancers: (defaults) => defaults({ autoBatch: { type: 'timer', timeout: 16 } }),
  // A browser's developer extension would be shown the login and the keys of all devices.
  devTools: false,
});

const createdState: RootState = store.getState();

provideStore(store);
sagas.run(rootSaga);
followNetworkState(({ isConnected }) => store.dispatch(networkActions.setConnectivity(isConnected)));

function keepState(): void {
  const slices = Object.entries(store.getState()).filter(([name]) => !unstoredSlices.includes(name));
  stateStorage.write({ ...Object.fromEntries(slices), toldBy: CONFIG_BASE_URL });
}

/** Until then the app draws nothing and stores nothing: the empty state would replace the stored one. */
export const restored = readState().then((stored) => {
  store.dispatch(stateRestored(stored));
  store.subscribe(keepState);
  keepState();
  onAppStateChange((appState) => {
    if (appState !== 'background') return;
    keepState(); // it hears of some changes a frame later
    void stateStorage.flush();
  });
});
