import { userNames } from '../virtualHome/VirtualHome';
import { passTime, startVirtualTime } from '../virtualHome/virtualTime';
import { createChoices } from './choices';
import { moreUserActions } from './moreUserActions';
import { RecordedHome } from './RecordedHome';
import { troubles } from './troubles';
import { cloudActions, userActions } from './userActions';

const allActions = Object.keys({ ...userActions, ...cloudActions, ...moreUserActions });
const allTroubles = Object.keys(troubles);

/** What happens in a home. Leaving out a trouble or a step doesn't change the others. */
interface Script {
  seed: number;
  /** Names from `troubles.ts`. */
  troubles: readonly string[];
  /** The numbers of the steps. In each, somebody uses their phone. */
  steps: readonly number[];
}

/** Simulates some minutes in a home with three users, in which various things go wrong. */
async function simulateHome({ seed, troubles: active, steps }: Script) {
  const endVirtualTime = startVirtualTime(seed);
  const home = new RecordedHome();
  const activeTroubles = active.map((name) => [troubles[name]!, allTroubles.indexOf(name) + 1] as const);
  // The users repeat a few kinds of changes, so that they often change the same things.
  const { pick } = createChoices(seed);
  const habits = Array.from({ length: 6 }, () => pick(allActions));
  try {
    for (const [{ begin }, part] of activeTroubles) begin?.(home, createChoices(seed, 0, part));
    await home.start();
    for (const step of steps) {
      const choices = createChoices(seed, step + 1);
      const phone = await home.open(choices.pick(userNames));
      if (choices.chance(0.7)) await passTime(1500);
      if (!home.cloud.isRefusing(phone.name)) home.cloud.setConditions(phone.name, undefined);
      for (const [{ before }, part] of activeTroubles)
        await before?.(home, createChoices(seed, step + 1, part), phone);
      home.act(phone, choices.pick(habits), choices);
      for (const [{ after }, part] of activeTroubles)
        await after?.(home, createChoices(seed, step + 1, part), phone);
      await passTime(choices.pick([100, 400, 1000, 2500, 6000, 30_000]));
    }
    const late = await home.settle();
    const faults = home.findFaults();
    if (late > 0)
      faults.push(`The phones sent ${late} requests to the cloud after all changes had been synced`);
    const { log, flickers } = home.history;
    return { faults, log, flickers, requests: home.cloud.requests };
  } finally {
    home.end();
    endVirtualTime();
  }
}

/** Shortens a failing script: leaves out every trouble and step without which it still fails. */
async function shrink(script: Script): Promise<Script> {
  let smallest = script;
  const keepIfFailing = async (smaller: Script) => {
    if ((await simulateHome(smaller)).faults.length > 0) smallest = smaller;
  };
  for (const trouble of script.troubles)
    await keepIfFailing({ ...smallest, troubles: smallest.troubles.filter((other) => other !== trouble) });
  for (const step of script.steps)
    await keepIfFailing({ ...smallest, steps: smallest.steps.filter((other) => other !== step) });
  return smallest;
}

/** What has happened in all homes: the requests to the cloud, and the changes that a user saw being undone. */
const totals = { requests: 0, flickers: 0 };
export const logTotals = (): void => console.log(totals);

/**
 * Simulates a home, and returns what is wrong in the end. If something is, also logs the smallest part of the script
 * that still fails, and what happens in it.
 */
export async function findFaultsInRandomHome({
  changes,
  ...home
}: Omit<Script, 'steps'> & { changes: number }): Promise<string[]> {
  const script: Script = { ...home, steps: Array.from({ length: changes }, (_, index) => index) };
  const { faults, requests, flickers } = await simulateHome(script);
  totals.requests += requests;
  totals.flickers += flickers.length;
  if (faults.length > 0) {
    const smallest = await shrink(script);
    const { log, ...result } = await simulateHome(smallest);
    console.log([JSON.stringify(smallest), ...result.faults, ...result.flickers, ...log].join('\n'));
  }
  return faults;
}
