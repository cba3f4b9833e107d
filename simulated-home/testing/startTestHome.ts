import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Home } from '../home.ts';
import { type HomeOptions, startHome } from '../startHome.ts';
import { testSubnet } from './testSubnet.ts';

export interface TestHome extends Home {
  /** A folder that the test can also use. It is deleted with the home. */
  readonly folder: string;
}

/** Starts the demo household on addresses that no other test uses. */
export async function startTestHome(options: Pick<HomeOptions, 'timezone'> = {}): Promise<TestHome> {
  const folder = await mkdtemp(join(tmpdir(), 'home-'));
  const subnet = testSubnet();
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
    async close() {
      await home.close();
      await rm(folder, { recursive: true });
    },
  };
}
