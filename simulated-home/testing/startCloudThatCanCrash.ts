import { fork } from 'node:child_process';
import { once } from 'node:events';
import type { CloudOptions } from '../cloud/startCloud.ts';

/** Starts the cloud in a separate process, which can kill itself. */
export async function startCloudThatCanCrash(options: Omit<CloudOptions, 'log'>) {
  const program = 'simulated-home/testing/cloudThatCanCrash.ts';
  const cloud = fork(program, [JSON.stringify(options)], { execArgv: ['--import', 'tsx'] });
  const url = await new Promise<string>((resolve, reject) => {
    cloud.once('message', (message) => resolve(String(message)));
    cloud.once('exit', (code) => reject(new Error(`The cloud ended with ${code}`)));
  });
  return {
    url,
    /** Resolves once the cloud is ready to crash. The crash follows when the next save begins. */
    async crashAtNextSave(): Promise<void> {
      cloud.send('crash at the next save');
      await once(cloud, 'message');
    },
  };
}
