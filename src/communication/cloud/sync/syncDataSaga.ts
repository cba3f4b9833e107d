import type { PayloadAction } from '@reduxjs/toolkit';
import { delay, fork, select, takeLatest } from 'redux-saga/effects';
import { accountActions, getAccountToken, loggedInSignal } from '#/core/account/accountSlice';
import { useAppLaunchStore } from '#/core/appLaunchStore';
import { isDeepEqual } from '#/core/isDeepEqual';
import { runNowAndOnEach } from '#/core/store/runNowAndOnEach';
import { dispatch, getState } from '#/core/store/storeAccess';
import { hasSleptSince } from '#/core/time';
import { syncDevicesRoomsSignal } from '#/devices/devicesSlice';
import { automationActions, getAutomations } from '#/devices/schedules/automationsSlice';
import { getAppState } from '#/platform/appState';
import { findOwnChanges } from './ownChanges';
import { settingsSyncActions } from './settingsSyncSlice';
import { AUTOMATIONS_UPDATE, effectsSync, homeSync, makeOthersRead } from './sharedLists';
import { effectChanges, savedAtOnce } from './syncedActions';
import { channelOpenSignal, cloudDeviceIdUpdateSignal, syncDataFromCloudSignal } from './syncSignals';
import { takeThrottled } from './takeThrottled';
import { withCloudId } from './withCloudId';

/** Decides when the home is synced with the cloud and the other phones. `CloudSync.ts` describes how. */
export function* syncDataSaga() {
  yield fork(takeThrottled<ChangeAction>, savedAtOnce, syncDataSagaToCloud);
  yield takeLatest(syncDevicesRoomsSignal, () => readAllAgain());
  yield takeLatest(channelOpenSignal, function* () {
    yield Promise.all(readAllAgain());
    makeOthersRead(); // by now, the channel is registered
  });
  yield takeLatest(cloudDeviceIdUpdateSignal, updateCloudDeviceIdsOnStore);
  yield fork(readAfterSleep);
  yield fork(runNowAndOnEach, [loggedInSignal, syncDataFromCloudSignal], syncDataFromCloud);
}

export function* syncEffectsSaga() {
  yield fork(takeThrottled<ChangeAction>, effectChanges, save(effectsSync));
  yield fork(runNowAndOnEach, loggedInSignal, function* () {
    yield readAgain(effectsSync);
  });
}

type ChangeAction = PayloadAction<{ debugId?: string } | undefined>;

const tagOf = ({ type, payload }: ChangeAction): string =>
  payload?.debugId ? `${type}-${payload.debugId}` : type;

/** If saving fails, it is retried later. */
const save = (lists: Pick<typeof homeSync, 'save'>) =>
  function* (action: ChangeAction): Generator {
    yield lists.save(tagOf(action)).catch(() => {});
  };

const syncDataSagaToCloud = save(homeSync);

/**
 * Reads lists in which this phone may have missed a change. They are read again some seconds later, because the cloud's
 * answers may lag behind.
 */
function readAgain(lists: typeof homeSync | typeof effectsSync): Promise<unknown> {
  lists.expectChanges();
  return lists.run().catch(() => {}); // it is retried later
}

const readAllAgain = () => [homeSync, effectsSync].map(readAgain);

const BEAT_MS = 1_000;

/**
 * Reads the lists again after the phone has slept. A hidden page can't detect that, because its timers run slowly
 * anyway, so the lists are read when it is visible again.
 */
function* readAfterSleep(): Generator {
  for (let awakeAt = Date.now(); ; ) {
    yield delay(BEAT_MS);
    if (getAppState() === 'background') continue;
    if (hasSleptSince(awakeAt)) readAllAgain();
    awakeAt = Date.now();
  }
}

/** The first read after a start or a login, for which the app waits. */
function* syncDataFromCloud(): Generator {
  const token = yield select(getAccountToken);
  yield readAgain(homeSync);
  if ((yield select(getAccountToken)) !== token) return; // the next user's login starts a read of its own
  useAppLaunchStore.getState().setUserSettingsReadyState('loaded');
  dispatch(accountActions.setLoading(false));
}

function updateCloudDeviceIdsOnStore({ payload }: ReturnType<typeof cloudDeviceIdUpdateSignal>): void {
  const before = getState();
  if (!getAccountToken(before)) return;
  const automations = getAutomations(before).map((automation) => withCloudId(automation, payload));
  if (isDeepEqual(automations, getAutomations(before))) return;
  dispatch(automationActions.setAutomations(Object.fromEntries(automations.map((each) => [each.id, each]))));
  dispatch(settingsSyncActions.noteOwnChanges(findOwnChanges(before, getState()), { isDerived: true }));
  homeSync.run(AUTOMATIONS_UPDATE).catch(() => {});
}
