import type { Faults } from '../../server/faults.ts';
import type { Journal } from '../../server/journal.ts';
import type { IdentifiedDevice } from '../ident.ts';

export interface ProvisioningData {
  ssid: string;
  password: string;
  aesKey: string;
  accessToken: string;
  timezone: string;
}

/** Resolves to false if the Wi-Fi network refuses the device. */
export type Join = (data: ProvisioningData) => Promise<boolean>;

/** The fields and methods of a device that the setup uses. */
export interface OwnerlessDevice extends IdentifiedDevice {
  readonly name: string;
  readonly hostName: string;
  readonly address: string;
  readonly connected: boolean;
  readonly hardwareRevision: number;
  readonly journal: Journal;
  readonly faults: Faults;
  adopt(data: ProvisioningData): void;
  plugIn(): Promise<void>;
}
