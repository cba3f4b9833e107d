import { useSelector } from 'react-redux';
import { appActions } from '#/core/appSlice';
import { dispatch, getState } from '#/core/store/storeAccess';
import { type DeviceRecord, getDeviceList, UpdateState } from '#/devices/devicesSlice';
import { useUpdateQueueStore } from '../updateQueueStore';

export const isUpdating = ({ updateState }: DeviceRecord): boolean =>
  updateState === UpdateState.Installing || updateState === UpdateState.Downloading;

async function checkForUpdates(): Promise<void> {
  const isComplete = await useUpdateQueueStore.getState().refreshQueue(getDeviceList(getState()));
  if (isComplete) dispatch(appActions.setLastCheckForUpdates(new Date().toString()));
}

export const useCheckForUpdates = () => ({
  checkForUpdates,
  isUpdating: useSelector(getDeviceList).some(isUpdating),
});
