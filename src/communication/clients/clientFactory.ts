/*
 * Makes the client for a link by looking up the variant of the options in a table of constructors.
 */
import { CloudClient } from './CloudClient';
import { type ClientOptions, ClientVariants } from './clientOptions';
import type { DeviceClient } from './deviceClient';
import { LocalRestClient } from './LocalRestClient';
import { LocalTcpClient } from './LocalTcpClient';

type Makers = {
  [V in ClientVariants]?: (options: Extract<ClientOptions, { variant: V }>) => DeviceClient;
};

const makers: Makers = {
  [ClientVariants.LOCAL_TCP]: (options) => new LocalTcpClient(options),
  [ClientVariants.LOCAL_REST]: (options) => new LocalRestClient(options),
  [ClientVariants.CLOUD]: (options) => new CloudClient(options),
};

/** The only place where device clients are made. */
export function createClient(options: ClientOptions): DeviceClient | undefined {
  // The compiler can't tell that the entry found matches these options, hence the cast. A variant
  // without an entry gives undefined, which is then returned.
  const make = makers[options.variant] as ((options: ClientOptions) => DeviceClient) | undefined;
  return make?.(options);
}
