import type { DeviceRecord, DeviceUpdate } from '#/devices/devicesSlice';

/** Who reported the outcome of a firmware update. */
export enum FWUpdateEvent {
  Local_TCP,
  LOCAL_REST,
  WEB_SOCKET,
}

/** A device, or the cloud for it, says which firmware it runs now. */
export interface FirmwareReport {
  eventSource: FWUpdateEvent;
  /** The record as it was before the report. */
  device: DeviceRecord;
  data: { fwVersion?: string; [field: string]: unknown };
  updateUtils: { updateDevice(update: DeviceUpdate): void };
}

type FirmwareReportHandler = (report: FirmwareReport) => unknown;

let handler: FirmwareReportHandler | null = null;

/** The firmware service, which lies above, takes the reports from here. */
export const handleFirmwareReports = (take: FirmwareReportHandler): void => {
  handler = take;
};

export const reportFirmware = async (report: FirmwareReport): Promise<void> => {
  await handler?.(report);
};
