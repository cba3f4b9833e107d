import { call, put, select, takeEvery } from 'redux-saga/effects';
import { getAccountToken } from '#/core/account/accountSlice';
import { warnS } from '#/core/logging/log';
import { describeFailure } from '#/core/requests/request';
import { type DeviceRecord, deviceActions, getDeviceById, removeDeviceSignal } from '#/devices/devicesSlice';
import { deleteInCloud } from './deleteInCloud';

export function* deleteDeviceSagas() {
  yield takeEvery(removeDeviceSignal, removeDeviceSaga);
}

/** The device leaves the app even if the cloud keeps it, unless it has been set up again meanwhile. */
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
  // Each set-up gives the device a token of its own.
  const isSetUpAgain = current && current.accessToken !== before?.accessToken;
  if (!isSetUpAgain) yield put(deviceActions.removeDevice(device));
}
