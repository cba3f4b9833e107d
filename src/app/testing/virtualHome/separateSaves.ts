import { expect } from 'vitest';
import { sleep } from '#/core/time';
import type { Automation } from '#/devices/schedules/automation';
import { findNamed } from '../findNamed';
import { createAutomation } from '../newRecords';
import { interceptRequests } from './interceptRequests';
import { SECOND, untilDone } from './virtualTime';
import { cloud } from './virtualUsers';

/*
 * Automations and effects are saved separately from the rest of the home. A phone shows a change only once the cloud has
 * saved it.
 */

/** Waits until the user sees an error for a change. Fails if the cloud accepts the change. */
export async function untilRefused(change: Promise<unknown>): Promise<void> {
  const isAccepted = change.then(
    (result) => result !== false,
    () => false,
  );
  expect(await untilDone(isAccepted), 'whether the cloud has accepted the change').toBe(false);
}

/** Waits until the cloud has accepted or refused each of the changes. */
export const untilSavedOrRefused = (...changes: Promise<unknown>[]): Promise<unknown> =>
  untilDone(Promise.allSettled(changes));

/** Makes changes of automations take this long to reach the cloud. */
export function delayAutomations({ seconds }: { seconds: number }): void {
  interceptRequests(cloud, async ({ method, url, proceed }) => {
    if (method !== 'GET' && url.includes('automation-service')) await sleep(seconds * SECOND);
    return proceed();
  });
}

/** Creates an automation that starts when the lamp in 'Room 1' is switched on. */
export function whenLampIsSwitchedOn({ id, name }: { id: string; name: string }): Automation {
  const [lamp] = findNamed(cloud.shared.settings.rooms, 'Room 1').devices;
  const lampIsOn = { deviceType: 'light', state: { status: 'on' as const } };
  const trigger = { name: 'Lamp 1 is switched on', device: { entityInfo: [lamp!], service: lampIsOn } };
  return { ...createAutomation(id), name, triggers: [trigger] };
}
