import { randomUUID } from 'node:crypto';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { SimulatedDevice } from '../devices/simulatedDevice.ts';
import type { Home } from '../home.ts';
import { type HomeOptions, startHome } from '../startHome.ts';
import { testSubnet } from './testSubnet.ts';

export interface SimulatedHome extends Home {
  /** A folder that the test can also use. It is deleted with the home. */
  readonly folder: string;
  /** The first three numbers of the devices' addresses. Those from 202 to 250 are free for the test's phones. */
  readonly subnet: string;
  /**
   * Adds a new lamp that has to be set up. `level` is the signal strength of its own Wi-Fi. Phones set up a lamp of
   * revision 1 over this Wi-Fi, and a later one over Bluetooth.
   */
  unpackLamp(options?: { hardwareRevision?: string; level?: number }): Promise<SimulatedDevice>;
  /** Stops the home, and starts it again with the data in its folder, which `change` can edit in between. */
  restart(change?: () => void): Promise<SimulatedHome>;
}

type SimulatedHomeOptions = Pick<HomeOptions, 'timezone' | 'timeZoneName' | 'log'>;

/** Starts the demo household on addresses that no other test uses. */
export async function startSimulatedHome(options: SimulatedHomeOptions = {}): Promise<SimulatedHome> {
  const folder = await mkdtemp(join(tmpdir(), 'home-'));
  return startIn(folder, testSubnet(), options);
}

async function startIn(
  folder: string,
  subnet: string,
  options: SimulatedHomeOptions,
): Promise<SimulatedHome> {
  const home = await startHome({
    folder,
    cloudAddress: `${subnet}.200:0`,
    controlAddress: `${subnet}.201:0`,
    deviceSubnet: subnet,
    ticksOnlyWhenAdvanced: true,
    ...options,
  });
  return {
    ...home,
    folder,
    subnet,
    unpackLamp: ({ hardwareRevision = '3', level } = {}) =>
      home.unpack({
        name: randomUUID(), // the home refuses a second device with the same name
        productId: '@tovra.lighting.rgb-cw-ww.e27',
        hardwareRevision,
        firmwareVersion: 'V1.1.1.310',
        level,
      }),
    async restart(change) {
      await home.close();
      change?.();
      return startIn(folder, subnet, options);
    },
    async close() {
      await home.close();
      await rm(folder, { recursive: true });
    },
  };
}
