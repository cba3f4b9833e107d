import { delayRequests } from './cloudTroubles';

/** Delays requests to the cloud by 100 ms and 40 ms in turn, so that a fast one can overtake the slow one before it. */
export function letRequestsOvertakeEachOther(): void {
  let requests = 0;
  delayRequests(() => (requests++ % 2 === 0 ? 100 : 40));
}
