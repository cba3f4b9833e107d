import { all, call, put, select, takeLatest } from 'redux-saga/effects';
import { getAccountToken } from '#/core/account/accountSlice';
import { homeTime } from '#/core/homeTime';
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

/** Learns from the cloud where the devices are at home. */
export function* deviceIpSagas() {
  yield takeLatest(deviceIpUpdateSignal, deviceIpUpdateSaga);
}

const isInstalling = ({ updateState }: DeviceRecord) => updateState === UpdateState.Installing;

/** An update counts as failed when its device stays away too long; the device may run it all the same. */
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
    if (currentToken !== token) return; // the answer belongs to a user who has left
    // Of a device that is linked at home this phone knows better.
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

/** Ends a device's firmware update that the cloud knows to be over. */
export function updateDeviceBySystemInfo({ device_id, app_ver }: BatchSystemInfo): void {
  const device = getRESTCapabilityDevices(getState()).find(
    ({ localDeviceId }) => localDeviceId === device_id,
  );
  if (!device) return;
  const { localDeviceId, name, firmwareUpdateRunningUntil } = device;
  if (firmwareUpdateRunningUntil && firmwareUpdateRunningUntil < homeTime()) return;
  logS('connectionsSaga', 'update finished', name);
  dispatch(
    deviceActions.updateDevice({
      localDeviceId,
      updateState: UpdateState.Installed,
      firmwareVersion: app_ver,
    }),
  );
}
