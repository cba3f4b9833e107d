/** Device types that the code tells apart. The pet fountain's "drinu" is treated as none of them. */
export const DeviceTypes = { ZR2: 'vacuumrobot', LIGHT: 'light', PQ3: 'airpurifier' } as const;
export type DeviceTypes = (typeof DeviceTypes)[keyof typeof DeviceTypes];

/** Values of the state "status", which every product has. */
export const DevicePowerStatus = { ON: 'on', OFF: 'off' } as const;
export type DevicePowerStatus = (typeof DevicePowerStatus)[keyof typeof DevicePowerStatus];
