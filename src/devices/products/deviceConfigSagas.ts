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

/** When the cloud has last told of a product. */
type ToldAt = Map<string, number>;

/** Keeps a configuration for every product among the user's devices. */
export function* configUpdatesSagas() {
  const toldAt: ToldAt = new Map();
  yield takeEvery([configUpdateSignal.type, deviceActions.setDevices.type], configUpdatesSaga, toldAt);
  yield takeEvery([deviceActions.setDevicesFromSocket, deviceActions.setDevicesWithSync], newProductsSaga);
}

/** These lists come often, and most bring no product that this phone does not know. */
function* newProductsSaga() {
  const { added }: Products = yield select(getProducts);
  if (added.length > 0) yield put(configUpdateSignal());
}

function* configUpdatesSaga(toldAt: ToldAt, { type }: Action) {
  const { known, added }: Products = yield select(getProducts);
  // A list of devices arrives each time that the live channel opens, which may be every few seconds.
  const isOld = (productId: string) => ageOf(toldAt.get(productId) ?? 0) >= MS_IN_A_MINUTE;
  const old = type === configUpdateSignal.type ? known : known.filter(isOld);
  yield all(old.map((productId) => call(updateConfig, toldAt, productId, addDeviceConfig)));
  yield all(added.map((productId) => call(updateConfig, toldAt, productId, updateDeviceConfig)));
}

interface Products {
  known: string[];
  added: string[];
}

function getProducts(state: Pick<StoreState, 'devices' | 'deviceConfig'>): Products {
  // A late answer can leave the record of a removed device behind, without a product.
  const productIds = [...new Set(getFullDeviceList(state).map((device) => device.productId))].filter(truthy);
  const isKnown = (productId: string) => getDeviceConfigById(productId)(state) !== undefined;
  return {
    known: productIds.filter(isKnown),
    added: productIds.filter((productId) => !isKnown(productId)),
  };
}

type Store = typeof addDeviceConfig | typeof updateDeviceConfig;

/** Without an answer of the cloud, a product works by the configuration that came with the app. */
function* updateConfig(toldAt: ToldAt, productId: string, store: Store) {
  const before: StoredDeviceConfig | undefined = yield select(getDeviceConfigById(productId));
  try {
    const config: ProductConfig | undefined = yield call(fetchDeviceConfig, productId);
    toldAt.set(productId, Date.now());
    if (config) yield put(store(config));
  } catch (error) {
    logS('updateConfig', productId, describeFailure(error).message);
    const now: StoredDeviceConfig | undefined = yield select(getDeviceConfigById(productId));
    if (now !== before) return; // another run has had more luck
    yield put(addDeviceConfig(getLocalConfigByProductId(productId) ?? before ?? { productId, error: true }));
  }
}
