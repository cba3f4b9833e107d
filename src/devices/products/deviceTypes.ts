/**
 * The device types, as in the configurations of products. They determine the screens, controls and icons
 * (`getDeviceTypeId`, `isLight`). The pet fountain's type, "drinu", isn't listed.
 *
 * Two other lists are more specific:
 * - `IdentVariants` has the product families, such as LED strips among the lights.
 * - `ProductIds` has the ids of single products and of their development units.
 */
export const DeviceTypes = { ZR2: 'vacuumrobot', LIGHT: 'light', PQ3: 'airpurifier' } as const;
export type DeviceTypes = (typeof DeviceTypes)[keyof typeof DeviceTypes];

/** The values of a device's `status` field, which every product has. */
export const DevicePowerStatus = { ON: 'on', OFF: 'off' } as const;
export type DevicePowerStatus = (typeof DevicePowerStatus)[keyof typeof DevicePowerStatus];
