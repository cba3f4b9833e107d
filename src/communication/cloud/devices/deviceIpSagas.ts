import { all, call, put, select, takeLatest } from 'redux-saga/effects';
import { getAccountToken } from '#/core/account/accountSlice';
import { cloudTime } from '#/core/cloudTime';
import { nonNullable } from '#/core/lists';
import { logS, warnS } from '#/core/logging/log';
import { describeFailure } from '#/core/requests/request';
import { dispatch, getState } from '#/core/store/storeAccess';
import {
  type DeviceRecord,
  deviceActions,
  getRESTCapabilityDevices,
  UpdateState,
} from '#/devices/devicesSlice';
import { clientActions, deviceIpUpdateSignal } from '../../clientSlice';
import { findLinkAtHome } from '../../connections/connectionRules';
import { type BatchSystemInfo, cloudService } from '../api/cloudService';

export function* deviceIpSagas() {
  yield takeLatest(deviceIpUpdateSignal, deviceIpUpdateSaga);
}

const isInstalling = ({ updateState }: DeviceRecord) => updateState === UpdateState.Installing;

/**
 * Whether a device has finished an update. This includes updates that were marked as failed because the device was
 * offline for too long, but have succeeded after all.
 */
const hasFinished = (device: DeviceRecord, version: string | undefined) =>
  Boolean(version) &&
  (isInstalling(device) ||
    (device.updateState === UpdateState.Error &&
      device.firmwareVersion?.toLowerCase() !== version?.toLowerCase()));

function* deviceIpUpdateSaga() {
  const token: string = yield select(getAccountToken);
  if (!token) return;
  try {
    const devices: DeviceRecord[] = yield select(getRESTCapabilityDevices);
    const deviceIds = devices
      .filter((device) => !isInstalling(device))
      .map(({ cloudDeviceId }) => cloudDeviceId || undefined)
      .filter(nonNullable);
    if (deviceIds.length === 0) return;

    const { data }: { data: BatchSystemInfo[] } = yield call(cloudService.requestBatchSystemInfo, token, {
      deviceIds,
    });
    const currentToken: string = yield select(getAccountToken);
    if (currentToken !== token) return; // the user has logged out in the meantime
    // If a device is connected at home, this phone's address for it is more reliable than the cloud's.
    const unlinked = data.filter(({ device_id }) => !findLinkAtHome(device_id));
    yield put(
      clientActions.setMultiClientIP(
        unlinked.map(({ device_id, local }) => ({
          localDeviceId: device_id,
          connectionIP: local?.ip_address,
        })),
      ),
    );
    const finished = data.filter(({ device_id, app_ver }) =>
      devices.some((device) => device.localDeviceId === device_id && hasFinished(device, app_ver)),
    );
    yield all(finished.map((entry) => call(updateDeviceBySystemInfo, entry)));
  } catch (error) {
    const { message } = describeFailure(error);
    logS('getLocalRestClientSystemInfoSaga', message);
    warnS('getLocalRestClientSystemInfoSaga', 'while getting sys info', message);
  }
}

/** Marks a device's firmware update as installed, after the cloud has reported that it is over. */
export function updateDeviceBySystemInfo({ device_id, app_ver }: BatchSystemInfo): void {
  const device = getRESTCapabilityDevices(getState()).find(
    ({ localDeviceId }) => localDeviceId === device_id,
  );
  if (!device) return;
  const { localDeviceId, name, firmwareUpdateRunningUntil } = device;
  if (firmwareUpdateRunningUntil && firmwareUpdateRunningUntil < cloudTime()) return;
  logS('connectionsSaga', 'update finished', name);
  dispatch(
    deviceActions.updateDevice({
      localDeviceId,
      updateState: UpdateState.Installed,
      firmwareVersion: app_ver,
    }),
  );
}
