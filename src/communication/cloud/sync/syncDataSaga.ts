import type { PayloadAction } from '@reduxjs/toolkit';
import { delay, fork, select, takeLatest } from 'redux-saga/effects';
import { accountActions, getAccountToken, loggedInSignal } from '#/core/account/accountSlice';
import { useAppLaunchStore } from '#/core/appLaunchStore';
import { sameData } from '#/core/sameData';
import { runNowAndOnEach } from '#/core/store/runNowAndOnEach';
import { dispatch, getState } from '#/core/store/storeAccess';
import { hasSleptSince } from '#/core/time';
import { syncDevicesRoomsSignal } from '#/devices/devicesSlice';
import { automationActions, getAutomations } from '#/devices/schedules/automationsSlice';
import { getAppState } from '#/platform/appState';
import { findOwnChanges } from './ownChanges';
import { paced } from './paced';
import { settingsSyncActions } from './settingsSyncSlice';
import { AUTOMATIONS_UPDATE, askOthersToLook, effectsExchange, homeExchange } from './sharedLists';
import { effectChanges, savedAtOnce } from './syncedActions';
import { channelOpenSignal, cloudDeviceIdUpdateSignal, syncDataFromCloudSignal } from './syncSignals';
import { withCloudId } from './withCloudId';

/** When the home is exchanged with the cloud and the other phones; how, tells `Exchange.ts`. */
export function* syncDataSaga() {
  yield fork(paced<ChangeAction>, savedAtOnce, syncDataSagaToCloud);
  yield takeLatest(syncDevicesRoomsSignal, () => lookAround());
  yield takeLatest(channelOpenSignal, function* () {
    yield Promise.all(lookAround());
    askOthersToLook(); // by now the cloud knows whose channel it is
  });
  yield takeLatest(cloudDeviceIdUpdateSignal, updateCloudDeviceIdsOnStore);
  yield fork(lookAfterSleep);
  yield fork(runNowAndOnEach, [loggedInSignal, syncDataFromCloudSignal], syncDataFromCloud);
}

/** The same for the effects. */
export function* syncEffectsSaga() {
  yield fork(paced<ChangeAction>, effectChanges, save(effectsExchange));
  yield fork(runNowAndOnEach, loggedInSignal, function* () {
    yield lookAt(effectsExchange);
  });
}

type ChangeAction = PayloadAction<{ debugId?: string } | undefined>;

const tagOf = ({ type, payload }: ChangeAction): string =>
  payload?.debugId ? `${type}-${payload.debugId}` : type;

/** What fails is tried again. */
const save = (lists: Pick<typeof homeExchange, 'save'>) =>
  function* (action: ChangeAction): Generator {
    yield lists.save(tagOf(action)).catch(() => {});
  };

const syncDataSagaToCloud = save(homeExchange);

/** This phone may have missed something. A cloud that answers late tells of it only some seconds later. */
function lookAt(lists: typeof homeExchange | typeof effectsExchange): Promise<unknown> {
  lists.expectNews();
  return lists.run().catch(() => {}); // it is tried again
}

const lookAround = () => [homeExchange, effectsExchange].map(lookAt);

const BEAT_MS = 1_000;

/** The timers of a page that nobody sees run slowly, and tell no sleep: it looks when it is seen again. */
function* lookAfterSleep(): Generator {
  for (let awakeAt = Date.now(); ; ) {
    yield delay(BEAT_MS);
    if (getAppState() === 'background') continue;
    if (hasSleptSince(awakeAt)) lookAround();
    awakeAt = Date.now();
  }
}

/** The first fetch after a start or a login, for which the app waits. */
function* syncDataFromCloud(): Generator {
  const token = yield select(getAccountToken);
  yield lookAt(homeExchange);
  if ((yield select(getAccountToken)) !== token) return; // the next user's login ends with a fetch of its own
  useAppLaunchStore.getState().setUserSettingsReadyState('loaded');
  dispatch(accountActions.setLoading(false));
}

function updateCloudDeviceIdsOnStore({ payload }: ReturnType<typeof cloudDeviceIdUpdateSignal>): void {
  const before = getState();
  if (!getAccountToken(before)) return;
  const automations = getAutomations(before).map((automation) => withCloudId(automation, payload));
  if (sameData(automations, getAutomations(before))) return;
  dispatch(automationActions.setAutomations(Object.fromEntries(automations.map((each) => [each.id, each]))));
  dispatch(settingsSyncActions.noteOwnChanges(findOwnChanges(before, getState()), { isConclusion: true }));
  homeExchange.run(AUTOMATIONS_UPDATE).catch(() => {});
}
