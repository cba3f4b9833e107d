import type { Faults } from '../../server/faults.ts';
import type { Journal } from '../../server/journal.ts';
import type { IdentifiedDevice } from '../ident.ts';

/** What a phone hands a device that has no owner. */
export interface Belongings {
  ssid: string;
  password: string;
  aesKey: string;
  accessToken: string;
  timezone: string;
}

/** Tries the network it was given; false when that does not let it in. */
export type Join = (belongings: Belongings) => Promise<boolean>;

/** What setting up needs of a device. */
export interface OwnerlessDevice extends IdentifiedDevice {
  readonly name: string;
  readonly hostName: string;
  readonly address: string;
  readonly connected: boolean;
  readonly hardwareRevision: number;
  readonly journal: Journal;
  readonly faults: Faults;
  adopt(belongings: Belongings): void;
  plugIn(): Promise<void>;
}
