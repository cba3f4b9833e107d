import { homeExchange } from '#/communication/cloud/sync/sharedLists';
import { warnS } from '#/core/logging/log';
import { describeFailure } from '#/core/requests/request';
import { dispatch, getState } from '#/core/store/storeAccess';
import { deviceActions, getDeviceById, getDeviceList } from '#/devices/devicesSlice';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { getDeviceTypeId } from '#/devices/products/productConfigs/localConfigs';
import { useUpdateQueueStore } from '#/firmware/updateQueueStore';
import { showSheet } from '#/ui/sheets/sheets';
import '../appliances/airPuvra/sheets';

/** Makes a new device known to the account's other phones, and looks for its updates. Never fails. */
export async function handOver(localDeviceId: string): Promise<void> {
  const find = () => getDeviceById(localDeviceId)(getState());
  try {
    if (!(await homeExchange.run('onboardingSuccessView')))
      throw new Error('The cloud does not have the device yet');
    const { checkUpdateReminder, refreshQueue } = useUpdateQueueStore.getState();
    await checkUpdateReminder(find());
    void refreshQueue(getDeviceList(getState()));
    if (getDeviceTypeId(find()?.productId) === DeviceTypes.PQ3) showSheet('loyalty_program');
  } catch (error) {
    warnS('onboardingSuccessView', describeFailure(error).message);
    // The next exchange with the cloud that succeeds adds the device there.
    if (find())
      dispatch(deviceActions.updateDeviceWithoutSync({ localDeviceId, onBoardingError: 'cloudSync' }));
  }
}
