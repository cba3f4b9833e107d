import { vi } from 'vitest';
import { cloudService } from '#/communication/cloud/api/cloudService';
import type { SettingsPart } from '#/communication/cloud/document/settingsDocument';

/** Keeps the app from reading the changes of other phones. */
export function breakCloud(): void {
  vi.mocked(cloudService.syncDataFromCloud).mockRejectedValue(new Error('offline'));
}

/** Sets what the app gets when it next reads the home from the cloud. */
export function letCloudReturn(settings: SettingsPart): void {
  vi.mocked(cloudService.syncDataFromCloud).mockResolvedValue({ configuration: {}, ...settings });
}
