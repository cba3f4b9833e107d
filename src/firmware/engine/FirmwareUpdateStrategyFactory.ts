import type { DeviceRecord, UpdateTarget } from '#/devices/devicesSlice';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { getDeviceTypeId } from '#/devices/products/productConfigs/localConfigs';
import { BaseFirmwareUpdateStrategy } from './BaseFirmwareUpdateStrategy';

export class PQ3UpdateStrategy extends BaseFirmwareUpdateStrategy {
  readonly deviceType = DeviceTypes.PQ3;
  protected readonly clearsTarget = false;

  protected getMainChip(): UpdateTarget {
    return 'esp';
  }
}

export class LightUpdateStrategy extends BaseFirmwareUpdateStrategy {
  readonly deviceType = DeviceTypes.LIGHT;
  protected readonly clearsTarget = true;

  protected getMainChip({ hardwareRevision = '' }: DeviceRecord): UpdateTarget {
    return Number.parseInt(hardwareRevision, 10) >= 3 ? 'esp' : 'w600';
  }
}

export class ZR2UpdateStrategy extends BaseFirmwareUpdateStrategy {
  readonly deviceType = DeviceTypes.ZR2;
  protected readonly clearsTarget = true;

  protected getMainChip(): UpdateTarget {
    return 'w600';
  }
}

/** Thrown for devices whose firmware this app can't update. This doesn't count as a failed check for updates. */
export class UnsupportedDeviceError extends Error {
  override name = 'UnsupportedDeviceError';
}

const strategies = {
  [DeviceTypes.ZR2]: ZR2UpdateStrategy,
  [DeviceTypes.LIGHT]: LightUpdateStrategy,
  [DeviceTypes.PQ3]: PQ3UpdateStrategy,
};

export const FirmwareUpdateStrategyFactory = {
  createStrategy(deviceType: string, localDeviceId: string): BaseFirmwareUpdateStrategy {
    if (!FirmwareUpdateStrategyFactory.isDeviceTypeSupported(deviceType))
      throw new UnsupportedDeviceError(`Unsupported device type for firmware update: ${deviceType}`);
    return new strategies[deviceType](localDeviceId);
  },

  isDeviceTypeSupported: (deviceType: string): deviceType is DeviceTypes =>
    Object.hasOwn(strategies, deviceType),

  createStrategyFor({ productId, localDeviceId }: DeviceRecord): BaseFirmwareUpdateStrategy {
    const deviceType = getDeviceTypeId(productId);
    if (!deviceType) throw new UnsupportedDeviceError(`Unsupported device type for product: ${productId}`);
    return FirmwareUpdateStrategyFactory.createStrategy(deviceType, localDeviceId);
  },
};
