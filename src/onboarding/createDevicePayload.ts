/*
 * Builds the first record of a device from what it has reported during setup. The product id leads
 * to a product family, and the family to an `Assistant`, which supplies the name's text key and
 * any fields that differ from the defaults. The name also depends on the store, where devices of
 * the same family are counted, so the store must exist before the call. The record is only
 * returned here, not stored.
 */
import { cloudTime } from '#/core/cloudTime';
import { numberName } from '#/core/duplicateNames';
import { ProductIds } from '#/core/productIds';
import { getState } from '#/core/store/storeAccess';
import { compare } from '#/core/versions';
import { type DeviceRecord, getDeviceList, SlotTrackStatus } from '#/devices/devicesSlice';
import { getLocalConfigByProductId } from '#/devices/products/productConfigs/localConfigs';
import { getIdentTypeByProductId, type IdentVariants } from '#/devices/products/productFamily';
import { getMaxSlotCount, LAST_LIGHT_FW_VERSION_OF_W600 } from '#/devices/schedules/routineSlots';
import { i18n } from '#/i18n/i18n';
import type { DeviceIdent } from './deviceAnswers';
import type { OnboardingContext } from './onboardingContext';

interface Assistant {
  /** The key of the text that is used as the name of the first device. */
  nameKey: string;
  /** Returns fields that replace the default ones in the device's record. */
  getOwnFields?(ident: DeviceIdent): Partial<DeviceRecord>;
}

const bulbAssistant: Assistant = {
  nameKey: 'device:lamp',
  // A lamp with exactly the version of the constant already counts its slots itself, since only
  // lower versions are left to the app.
  getOwnFields: ({ fw_version }) => ({
    slotTrackStatus: compare(fw_version, LAST_LIGHT_FW_VERSION_OF_W600, '<')
      ? SlotTrackStatus.local
      : SlotTrackStatus.device,
  }),
};

/** Product families without an entry are treated like lamps. */
const assistants: Partial<Record<IdentVariants, Assistant>> = {
  zr2: {
    nameKey: 'device:vacuum',
    getOwnFields: () => ({ notificationPermissions: { errors: true } }),
  },
  ledshield: { nameKey: 'device:led_shield' },
  'tr-vqmx5': { nameKey: 'device:led_strip' },
  airpurifier: { nameKey: 'device:air_puvra' },
};

/**
 * An unknown product is looked up as 'lighting', which has no entry either, so both fallbacks end
 * at `bulbAssistant`.
 */
const findAssistant = (productId: string): Assistant =>
  assistants[getIdentTypeByProductId(productId) ?? 'lighting'] ?? bulbAssistant;

/** Products that report a wrong manufacturer. */
const productIdWithProblem: readonly string[] = [
  ProductIds.VANTERI_BLACK_SHIELD,
  ProductIds.ZR2,
  ProductIds.ZR2_DEV,
  ProductIds.ZR2_DEV_EVK,
];

/** Returns a name for a new device, such as "Lamp", or "Lamp 3" if there are already two. */
function getDeviceName(productId: string): string {
  const name = i18n.t(findAssistant(productId).nameKey);
  const family = getIdentTypeByProductId(productId);
  // Without a family there is nothing to count, so the name stays without a number.
  if (!family) return name;
  const devices = getDeviceList(getState());
  // A device belongs to the family if its product id contains the family's name, so one device can
  // count for several families.
  const { length } = devices.filter((device) => device.productId.includes(family));
  return length === 0 ? name : numberName(devices, name, length + 1);
}

export function createDevicePayload({
  device,
  ssid,
  accessToken,
  aesKey,
}: Pick<OnboardingContext, 'device' | 'ssid' | 'accessToken' | 'aesKey'>): DeviceRecord {
  const { unit_id, product_id, manufacturer_id, hw_version, fw_version } = device;
  const now = cloudTime();
  // Only the listed products need the local configuration. For others `config` is undefined, and
  // the reported manufacturer is kept.
  const config = productIdWithProblem.includes(product_id)
    ? getLocalConfigByProductId(product_id)
    : undefined;
  // The assistant's own fields are spread last so that they win over the defaults: an old lamp's
  // `slotTrackStatus` replaces the `device` set above. Without `getOwnFields`, undefined is
  // spread, which adds nothing.
  return {
    createdAt: now,
    updatedAt: now,
    openSlotCount: getMaxSlotCount(hw_version),
    slotTrackStatus: SlotTrackStatus.device,
    accessToken,
    aesKey,
    localDeviceId: unit_id,
    productId: product_id,
    manufacturerId: config?.manufacturerId ?? manufacturer_id,
    ssid,
    hardwareRevision: hw_version,
    firmwareVersion: fw_version,
    onboardingComplete: false,
    name: getDeviceName(product_id),
    state: {},
    ...findAssistant(product_id).getOwnFields?.(device),
  };
}
