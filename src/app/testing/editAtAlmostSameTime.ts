import { setTimeout as sleep } from 'node:timers/promises';
import { delayRequests } from './cloudTroubles';

/** When each record is edited, in milliseconds. */
const EDIT_TIMES = [
  { alice: 80, bob: 0 },
  { alice: 60, bob: 0 },
  { alice: 40, bob: 0 },
  { alice: 20, bob: 0 },
  { alice: 0, bob: 0 },
  { alice: 0, bob: 20 },
  { alice: 0, bob: 40 },
  { alice: 0, bob: 60 },
  { alice: 0, bob: 80 },
  { alice: 0, bob: 100 },
];

/**
 * Lets Alice and Bob edit ten records, one after the other. Both edit each record within 100 ms, while their requests to
 * the cloud take 100 ms and 40 ms in turn. So the requests overlap, and a fast one can overtake the slow one before it.
 */
export async function editAtAlmostSameTime<Id>(
  ids: readonly Id[],
  edit: Record<'alice' | 'bob', (id: Id) => unknown>,
): Promise<void> {
  let requests = 0;
  delayRequests(() => (requests++ % 2 === 0 ? 100 : 40));
  for (const [index, times] of EDIT_TIMES.entries()) {
    const id = ids[index]!;
    const editByAlice = sleep(times.alice).then(() => edit.alice(id));
    const editByBob = sleep(times.bob).then(() => edit.bob(id));
    await Promise.all([editByAlice, editByBob]);
  }
}
