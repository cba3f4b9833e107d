import { homeSync } from '#/communication/cloud/sync/sharedLists';
import { warnS } from '#/core/logging/log';
import { describeFailure } from '#/core/requests/request';
import { dispatch, getState } from '#/core/store/storeAccess';
import { deviceActions, getDeviceById, getDeviceList } from '#/devices/devicesSlice';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { getDeviceTypeId } from '#/devices/products/productConfigs/localConfigs';
import { useUpdateQueueStore } from '#/firmware/updateQueueStore';
import { showSheet } from '#/ui/sheets/sheets';
import '../appliances/airPuvra/sheets';

/** Syncs a new device with the cloud and the user's other phones, and checks for updates. Never rejects. */
export async function syncNewDevice(localDeviceId: string): Promise<void> {
  const find = () => getDeviceById(localDeviceId)(getState());
  try {
    if (!(await homeSync.run('onboardingSuccessView')))
      throw new Error('The cloud does not have the device yet');
    const { checkUpdateReminder, refreshQueue } = useUpdateQueueStore.getState();
    await checkUpdateReminder(find());
    void refreshQueue(getDeviceList(getState()));
    if (getDeviceTypeId(find()?.productId) === DeviceTypes.PQ3) showSheet('loyalty_program');
  } catch (error) {
    warnS('onboardingSuccessView', describeFailure(error).message);
    // Marks the device, so that the next successful sync adds it to the cloud.
    if (find())
      dispatch(deviceActions.updateDeviceWithoutSync({ localDeviceId, onBoardingError: 'cloudSync' }));
  }
}
