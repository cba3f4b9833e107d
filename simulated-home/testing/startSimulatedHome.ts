import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Home } from '../home.ts';
import { type HomeOptions, startHome } from '../startHome.ts';
import { testSubnet } from './testSubnet.ts';

export interface SimulatedHome extends Home {
  /** A folder that the test can also use. It is deleted with the home. */
  readonly folder: string;
  /** The first three numbers of the devices' addresses. Those from 202 to 250 are free for the test's phones. */
  readonly subnet: string;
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
