import { call, put, select, takeEvery } from 'redux-saga/effects';
import { getAccountToken } from '#/core/account/accountSlice';
import { warnS } from '#/core/logging/log';
import { describeFailure } from '#/core/requests/request';
import { type DeviceRecord, deviceActions, getDeviceById, removeDeviceSignal } from '#/devices/devicesSlice';
import { deleteInCloud } from './deleteInCloud';

export function* deleteDeviceSagas() {
  yield takeEvery(removeDeviceSignal, removeDeviceSaga);
}

/**
 * Deletes a device from the cloud, and then from the app, even if the cloud has failed. A device that was set up again
 * in the meantime stays.
 */
function* removeDeviceSaga({ payload: device }: ReturnType<typeof removeDeviceSignal>) {
  const token: string = yield select(getAccountToken);
  const find = getDeviceById(device.localDeviceId);
  const before: DeviceRecord | undefined = yield select(find);
  try {
    yield call(deleteInCloud, token, device);
  } catch (error) {
    warnS('removeDeviceSaga', 'error deleting device from cloud', describeFailure(error).message);
  }
  const current: DeviceRecord | undefined = yield select(find);
  // Each setup gives the device a new token.
  const isSetUpAgain = current && current.accessToken !== before?.accessToken;
  if (!isSetUpAgain) yield put(deviceActions.removeDevice(device));
}
