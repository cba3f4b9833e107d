/** Whether the device has a local REST interface and announces it over mDNS. */
export const hasRESTCapability = (hardwareRevision: string | undefined): boolean =>
  Number.parseInt(hardwareRevision ?? '', 10) >= 2;
