/*
 * Picks the client class by the variant of the options.
 */
import { CloudClient } from './CloudClient';
import { type ClientOptions, ClientVariants } from './clientOptions';
import type { DeviceClient } from './deviceClient';
import { LocalRestClient } from './LocalRestClient';
import { LocalTcpClient } from './LocalTcpClient';

/** All clients of the app are created here. */
export function createClient(options: ClientOptions): DeviceClient {
  // Each case narrows `options` to the type its constructor takes. With strict null checks, a
  // variant without a case fails to compile.
  switch (options.variant) {
    case ClientVariants.LOCAL_TCP:
      return new LocalTcpClient(options);
    case ClientVariants.LOCAL_REST:
      return new LocalRestClient(options);
    case ClientVariants.CLOUD:
      return new CloudClient(options);
  }
}
