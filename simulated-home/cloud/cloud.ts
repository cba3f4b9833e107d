import type { Server as SocketServer } from 'socket.io';
import type { DataFile } from '../dataFile.ts';
import type { Household } from '../householdRecords.ts';
import type { Faults } from '../server/faults.ts';
import type { Journal } from '../server/journal.ts';
import type { Account, CloudData } from './cloudData.ts';
import type { DeviceLinks } from './deviceLinks.ts';

export interface Cloud {
  /** The base URL for REST requests and the WebSocket. */
  readonly url: string;
  /** The base URL over TLS, for clients that trust `certificate`. */
  readonly secureUrl: string;
  /** The cloud's self-signed certificate as PEM text. */
  readonly certificate: string;
  readonly data: DataFile<CloudData>;
  readonly devices: DeviceLinks;
  /** The demo household, which is created at the first start. */
  readonly household: Household;
  readonly demoAccount: { email: string; password: string };
  /** What the cloud has stored for the demo account. Its `settings` are the home that the account's phones share. */
  readonly storedAccount: Account;
  /** The handlers of the app's events are in `socketEvents`. */
  readonly io: SocketServer;
  readonly journal: Journal;
  readonly faults: Faults;
  readonly now: () => number;
  readonly log: (line: string) => void;
  /** Whether the cloud can be reached. */
  readonly connected: boolean;
  unplug(): Promise<void>;
  plugIn(): Promise<void>;
  close(): Promise<void>;
}
