import { ConnectionStatus } from '#/communication/connections/connection';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { warnS } from '#/core/logging/log';
import { logger } from '#/core/logging/logger';
import { describeFailure } from '#/core/requests/request';
import { dispatch, getState } from '#/core/store/storeAccess';
import { type DeviceRecord, deviceActions, getAllDevices, UpdateState } from '#/devices/devicesSlice';
import { hasRESTCapability } from '#/devices/hasRESTCapability';
import { configUpdateSignal } from '#/devices/products/deviceConfigSlice';

const TAG = 'AppLaunchManager';

/** Requests the product ids of connected devices that have a REST interface. Doesn't wait for the answers. */
export function checkProductIds(): void {
  for (const device of getAllDevices(getState())) {
    checkProductId(device).catch((error) =>
      warnS(TAG, 'checkDeviceSystemInfo', describeFailure(error).message),
    );
  }
}

async function checkProductId({ localDeviceId, productId, updateState, hardwareRevision }: DeviceRecord) {
  const connection = useConnectionStore.getState().getConnection(localDeviceId);
  if (updateState === UpdateState.Installing || connection?.status !== ConnectionStatus.connected) return;
  if (!hasRESTCapability(hardwareRevision)) return;

  const answer = await connection.client?.getSystemInfoLegacy?.();
  const reported = (answer?.data as { product_id?: unknown } | undefined)?.product_id;
  if (typeof reported !== 'string' || !reported || reported === productId) return;
  // The device may have been removed in the meantime.
  if (!(localDeviceId in getState().devices)) return;
  logger.log(TAG, 'isProductIdUpdateRequire', reported);
  dispatch(deviceActions.updateDevice({ localDeviceId, productId: reported }));
  // Without the configuration of the new product, the app would show nothing for the device.
  dispatch(configUpdateSignal());
}
