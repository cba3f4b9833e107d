import type { Action } from 'redux-saga';
import { all, call, put, select, takeEvery } from 'redux-saga/effects';
import { truthy } from '#/core/lists';
import { logS } from '#/core/logging/log';
import { describeFailure } from '#/core/requests/request';
import type { StoreState } from '#/core/store/storeAccess';
import { ageOf, MS_IN_A_MINUTE } from '#/core/time';
import { deviceActions, getFullDeviceList } from '../devicesSlice';
import { configUpdateSignal, deviceConfigActions, getDeviceConfigById } from './deviceConfigSlice';
import { fetchDeviceConfig } from './fetchDeviceConfig';
import type { ProductConfig, StoredDeviceConfig } from './productConfig';
import { getLocalConfigByProductId } from './productConfigs/localConfigs';

const { addDeviceConfig, updateDeviceConfig } = deviceConfigActions;

/** When the cloud last answered a request for a product's configuration, by product id. */
type FetchTimes = Map<string, number>;

export function* configUpdatesSagas() {
  const fetchTimes: FetchTimes = new Map();
  yield takeEvery([configUpdateSignal.type, deviceActions.setDevices.type], configUpdatesSaga, fetchTimes);
  yield takeEvery([deviceActions.setDevicesFromSocket, deviceActions.setDevicesWithSync], newProductsSaga);
  // The app may have been closed before it had all configurations. Without them, controls do nothing.
  yield call(newProductsSaga);
}

/**
 * Fetches configurations only if there is a new product. Other phones often send lists of devices, and most of these
 * contain no new product.
 */
function* newProductsSaga() {
  const { added }: Products = yield select(getProducts);
  if (added.length > 0) yield put(configUpdateSignal());
}

function* configUpdatesSaga(fetchTimes: FetchTimes, { type }: Action) {
  const { known, added }: Products = yield select(getProducts);
  // A list of devices arrives each time the live channel opens, which can be every few seconds.
  const isStale = (productId: string) => ageOf(fetchTimes.get(productId) ?? 0) >= MS_IN_A_MINUTE;
  const stale = type === configUpdateSignal.type ? known : known.filter(isStale);
  yield all(stale.map((productId) => call(updateConfig, fetchTimes, productId, addDeviceConfig)));
  yield all(added.map((productId) => call(updateConfig, fetchTimes, productId, updateDeviceConfig)));
}

interface Products {
  known: string[];
  added: string[];
}

function getProducts(state: Pick<StoreState, 'devices' | 'deviceConfig'>): Products {
  // A late answer can create a record for a device that was removed. Such a record has no product.
  const productIds = [...new Set(getFullDeviceList(state).map((device) => device.productId))].filter(truthy);
  const isKnown = (productId: string) => getDeviceConfigById(productId)(state) !== undefined;
  return {
    known: productIds.filter(isKnown),
    added: productIds.filter((productId) => !isKnown(productId)),
  };
}

type StoreAction = typeof addDeviceConfig | typeof updateDeviceConfig;

/** Fetches the configuration of a product. If the cloud doesn't respond, the one that came with the app is used. */
function* updateConfig(fetchTimes: FetchTimes, productId: string, storeConfig: StoreAction) {
  const before: StoredDeviceConfig | undefined = yield select(getDeviceConfigById(productId));
  try {
    const config: ProductConfig | undefined = yield call(fetchDeviceConfig, productId);
    fetchTimes.set(productId, Date.now());
    if (config) yield put(storeConfig(config));
  } catch (error) {
    logS('updateConfig', productId, describeFailure(error).message);
    const now: StoredDeviceConfig | undefined = yield select(getDeviceConfigById(productId));
    if (now !== before) return; // fetched by another run
    yield put(addDeviceConfig(getLocalConfigByProductId(productId) ?? before ?? { productId, error: true }));
  }
}
