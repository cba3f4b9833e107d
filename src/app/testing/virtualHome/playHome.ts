import { deeds, savedDeeds } from '../homeDeeds';
import { createChoices } from './choices';
import { moreDeeds } from './moreDeeds';
import { troubles } from './troubles';
import { names, VirtualHome } from './VirtualHome';
import { pass, startVirtualTime } from './virtualTime';

const allDeeds = Object.keys({ ...deeds, ...savedDeeds, ...moreDeeds });
const allTroubles = Object.keys(troubles);

/** What becomes of a home. Whatever is left out changes nothing about the rest. */
export interface Script {
  seed: number;
  troubles: readonly string[];
  /** How often somebody takes his phone; each time has a number of its own. */
  steps: readonly number[];
}

/** Three people live in a home for some minutes, while this and that goes wrong. */
export async function playHome({ seed, troubles: active, steps }: Script) {
  const endTime = startVirtualTime(seed);
  const home = new VirtualHome();
  const meet = active.map((name) => [troubles[name]!, allTroubles.indexOf(name) + 1] as const);
  // People care for a few things, and so they often meet at the same.
  const { pick } = createChoices(seed);
  const habits = Array.from({ length: 6 }, () => pick(allDeeds));
  try {
    for (const [{ begin }, part] of meet) begin?.(home, createChoices(seed, 0, part));
    await home.start();
    for (const step of steps) {
      const choices = createChoices(seed, step + 1);
      const phone = await home.open(choices.pick(names));
      if (choices.chance(0.7)) await pass(1500);
      if (!home.cloud.isRefusing(phone.name)) home.cloud.setMood(phone.name, undefined);
      for (const [{ before }, part] of meet) await before?.(home, createChoices(seed, step + 1, part), phone);
      home.act(phone, choices.pick(habits), choices);
      for (const [{ after }, part] of meet) await after?.(home, createChoices(seed, step + 1, part), phone);
      await pass(choices.pick([100, 400, 1000, 2500, 6000, 30_000]));
    }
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

/** As little of a home that goes wrong as it needs for that. */
export async function shrink(script: Script): Promise<Script> {
  let smallest = script;
  const keepRed = async (smaller: Script) => {
    if ((await playHome(smaller)).faults.length > 0) smallest = smaller;
  };
  for (const trouble of script.troubles)
    await keepRed({ ...smallest, troubles: smallest.troubles.filter((other) => other !== trouble) });
  for (const step of script.steps)
    await keepRed({ ...smallest, steps: smallest.steps.filter((other) => other !== step) });
  return smallest;
}
