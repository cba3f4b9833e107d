import type { Action } from '@reduxjs/toolkit';
import { all, call, delay, takeEvery } from 'redux-saga/effects';
import { handleFirmwareReports } from '#/communication/clients/firmwareReports';
import { getState } from '#/core/store/storeAccess';
import { devicesSlice, getDeviceById } from '#/devices/devicesSlice';
import { FirmwareUpdateService } from './engine/FirmwareUpdateService';
import { httpServerManagementSagas } from './fileServer/httpServerManagementSagas';
import { isWaiting, useUpdateQueueStore } from './updateQueueStore';

/** How long a device stays in the list after its update was installed. */
const SUCCESS_MS = 2000;

const changesDevices = ({ type }: Action) => type.startsWith(`${devicesSlice.name}/`);

export function* firmwareSagas() {
  handleFirmwareReports(FirmwareUpdateService.processUpdateResultFromEvent);
  yield all([call(httpServerManagementSagas), takeEvery(changesDevices, tidyQueue)]);
}

/** Removes devices from the queue if they no longer exist or now run the offered versions. */
function* tidyQueue() {
  const { queue, getQueueItem, deleteQueueItem } = useUpdateQueueStore.getState();
  for (const item of Object.values(queue)) {
    const { localDeviceId } = item;
    if (isWaiting(item)) continue;
    if (getDeviceById(localDeviceId)(getState())) yield delay(SUCCESS_MS);
    const now = getQueueItem(localDeviceId);
    if (now && !isWaiting(now)) deleteQueueItem(localDeviceId);
  }
}
