import type { Server as SocketServer } from 'socket.io';
import type { DataFile } from '../dataFile.ts';
import type { Household } from '../householdRecords.ts';
import type { Faults } from '../server/faults.ts';
import type { Journal } from '../server/journal.ts';
import type { CloudData } from './cloudData.ts';
import type { DeviceLinks } from './deviceLinks.ts';

export interface Cloud {
  /** The base address of the REST interface and the websocket. */
  readonly url: string;
  /** The same over TLS, for those who trust `certificate`. */
  readonly secureUrl: string;
  /** PEM text; nobody but the cloud has signed it. */
  readonly certificate: string;
  readonly data: DataFile<CloudData>;
  readonly devices: DeviceLinks;
  /** The demo household that a first start finds set up. */
  readonly household: Household;
  /** Owns the demo household; a person may log in with it. */
  readonly demoAccount: { email: string; password: string };
  /** The websocket server; handlers of app events stand in `socketEvents`. */
  readonly io: SocketServer;
  readonly journal: Journal;
  readonly faults: Faults;
  readonly now: () => number;
  readonly log: (line: string) => void;
  /** Whether it is on the network. */
  readonly connected: boolean;
  unplug(): Promise<void>;
  plugIn(): Promise<void>;
  close(): Promise<void>;
}
