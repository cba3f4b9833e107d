import { type Action, buffers, type Channel } from 'redux-saga';
import { actionChannel, delay, flush, take } from 'redux-saga/effects';
import { connectionTimeouts } from '../../connectionTimeouts';

/**
 * Changes at almost the same time cause only one run, and there is always a run after the last change. While changes
 * keep coming, there is a pause after each run. The first pause is short, because users often make two changes in quick
 * succession. All further pauses are longer, because the devices of a whole home may go on reporting for seconds.
 */
export function* takeThrottled<A extends Action>(types: readonly string[], task: (latest: A) => Generator) {
  const changes: Channel<A> = yield actionChannel([...types], buffers.sliding<A>(1));
  for (;;) {
    let latest: A | undefined = yield take(changes);
    for (let rest = connectionTimeouts.uploadRest / 4; latest; rest = connectionTimeouts.uploadRest) {
      yield delay(connectionTimeouts.gathering);
      const [later]: A[] = yield flush(changes);
      yield* task(later ?? latest);
      yield delay(rest);
      [latest] = yield flush(changes);
    }
  }
}
