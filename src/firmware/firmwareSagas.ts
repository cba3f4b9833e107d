import type { Action } from '@reduxjs/toolkit';
import { all, call, delay, takeEvery } from 'redux-saga/effects';
import { handleFirmwareReports } from '#/communication/clients/firmwareReports';
import { getState } from '#/core/store/storeAccess';
import { devicesSlice, getDeviceById } from '#/devices/devicesSlice';
import { FirmwareUpdateService } from './engine/FirmwareUpdateService';
import { httpServerManagementSagas } from './fileServer/httpServerManagementSagas';
import { isWaiting, useUpdateQueueStore } from './updateQueueStore';

/** For so long the user sees that an update was installed. */
const SUCCESS_MS = 2000;

const changesDevices = ({ type }: Action) => type.startsWith(`${devicesSlice.name}/`);

export function* firmwareSagas() {
  handleFirmwareReports(FirmwareUpdateService.processUpdateResultFromEvent);
  yield all([call(httpServerManagementSagas), takeEvery(changesDevices, tidyQueue)]);
}

/** The queue lets go of devices that were removed, or run by now what they were offered. */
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
