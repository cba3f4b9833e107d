/**
 * What a device is for, as its product's configuration says: decides on screens, controls and icons
 * (`getDeviceTypeId`, `isLight`). The pet fountain's "drinu" is treated as none of them.
 *
 * There are two finer questions. Which family, such as an LED strip among the lights: `IdentVariants`.
 * Which very product, with its development units: the beginning of the id (`ProductIds`).
 */
export const DeviceTypes = { ZR2: 'vacuumrobot', LIGHT: 'light', PQ3: 'airpurifier' } as const;
export type DeviceTypes = (typeof DeviceTypes)[keyof typeof DeviceTypes];

/** Values of the state "status", which every product has. */
export const DevicePowerStatus = { ON: 'on', OFF: 'off' } as const;
export type DevicePowerStatus = (typeof DevicePowerStatus)[keyof typeof DevicePowerStatus];
