/** Whether the device has a local REST interface and announces it over mDNS. True from hardware revision 2 on. */
export const hasRESTCapability = (hardwareRevision: string | undefined): boolean =>
  Number.parseInt(hardwareRevision ?? '', 10) >= 2;
