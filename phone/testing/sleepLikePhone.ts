import { setTimeout as sleep } from 'node:timers/promises';

/**
 * Blocks this thread once it has sent its requests, as a phone's sleep does. After the sleep, Node first runs overdue
 * timers, and only then reads what has arrived from the network.
 */
export async function sleepLikePhone(milliseconds: number): Promise<void> {
  await sleep(100); // the requests are sent
  await new Promise(setImmediate); // Node runs timers next, and reads from the network after that
  blockThread(milliseconds);
}

function blockThread(milliseconds: number) {
  const neverChanged = new Int32Array(new SharedArrayBuffer(4));
  Atomics.wait(neverChanged, 0, 0, milliseconds); // waits for a change of the first number
}
