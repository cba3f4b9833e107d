/** Devices from hardware revision 2 on have a local REST interface and announce it by mDNS. */
export const hasRESTCapability = (hardwareRevision: string | undefined): boolean =>
  Number.parseInt(hardwareRevision ?? '', 10) >= 2;
