import { troubles } from './troubles';
import { VirtualHome } from './VirtualHome';
import { startVirtualTime } from './virtualTime';

/** So often somebody takes his phone. */
const DEEDS = 14;

/** Three people live in a home for some minutes, while this and that goes wrong (`troubles.ts`). */
export async function playHome(seed: number, active: readonly string[]) {
  const endTime = startVirtualTime(seed);
  const home = new VirtualHome(seed);
  try {
    for (const name of active) troubles[name]!.begin?.(home);
    await home.start();
    for (let count = 0; count < DEEDS; count++) await home.live(active);
    const late = await home.settle();
    const faults = home.findFaults();
    if (late > 0) faults.push(`The cloud was asked ${late} times although all was quiet`);
    const { log, flickers } = home.chronicle;
    return { faults, log, flickers, requests: home.cloud.requests };
  } finally {
    home.end();
    endTime();
  }
}
