import type { DeviceRecord, DeviceUpdate } from '#/devices/devicesSlice';

/** The source of a report about a firmware update. */
export enum FWUpdateEvent {
  Local_TCP,
  LOCAL_REST,
  WEB_SOCKET,
}

/** A report of the firmware that a device is now running. */
export interface FirmwareReport {
  eventSource: FWUpdateEvent;
  /** The device's record from before the report. */
  device: DeviceRecord;
  data: { fwVersion?: string; [field: string]: unknown };
  updateUtils: { updateDevice(update: DeviceUpdate): void };
}

type FirmwareReportHandler = (report: FirmwareReport) => unknown;

let handler: FirmwareReportHandler | null = null;

/** Sets the handler for firmware reports. It belongs to the firmware service, which this layer must not import. */
export const handleFirmwareReports = (take: FirmwareReportHandler): void => {
  handler = take;
};

export const reportFirmware = async (report: FirmwareReport): Promise<void> => {
  await handler?.(report);
};
