import type { Faults } from '../../server/faults.ts';
import type { Journal } from '../../server/journal.ts';
import type { IdentifiedDevice } from '../ident.ts';

/** The data that a phone sends to a device to set it up. */
export interface ProvisioningData {
  ssid: string;
  password: string;
  aesKey: string;
  accessToken: string;
  timezone: string;
}

/** Joins the given Wi-Fi network. Resolves to false if the network refuses the device. */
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
