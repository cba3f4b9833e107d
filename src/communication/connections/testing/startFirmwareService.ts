import { type FirmwareReport, handleFirmwareReports } from '../../clients/firmwareReports';

/** Simulates the app's firmware service, to which devices' reports of their firmware are passed. */
export function startFirmwareService() {
  const reports: FirmwareReport[] = [];
  handleFirmwareReports((report) => void reports.push(report));
  return {
    /** Returns the reports that the service has received, without the function that stores new versions. */
    receivedReports: () => reports.map(({ updateUtils: _, ...report }) => report),
    /** Stores a version in the record of the device that has sent the only report. */
    storeVersion(firmwareVersion: string): void {
      const [report, ...others] = reports;
      if (!report || others.length > 0) throw new Error(`Expected one report, not ${reports.length}`);
      const { localDeviceId } = report.device;
      report.updateUtils.updateDevice({ localDeviceId, firmwareVersion });
    },
  };
}
