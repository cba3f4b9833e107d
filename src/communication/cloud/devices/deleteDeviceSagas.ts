import { call, put, select, takeEvery } from 'redux-saga/effects';
import { getAccountToken } from '#/core/account/accountSlice';
import { warnS } from '#/core/logging/log';
import { describeFailure } from '#/core/requests/request';
import { deviceActions, removeDeviceSignal } from '#/devices/devicesSlice';
import { cloudService } from '../api/cloudService';

export function* deleteDeviceSagas() {
  yield takeEvery(removeDeviceSignal, removeDeviceSaga);
}

/** The device leaves the app even if the cloud keeps it. */
function* removeDeviceSaga({ payload: device }: ReturnType<typeof removeDeviceSignal>) {
  const token: string = yield select(getAccountToken);
  try {
    if (device.cloudDeviceId) yield call(cloudService.deleteDevice, token, device.cloudDeviceId);
  } catch (error) {
    warnS('removeDeviceSaga', 'error deleting device from cloud', describeFailure(error).message);
  }
  yield put(deviceActions.removeDevice(device));
}
