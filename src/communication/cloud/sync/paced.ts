import { type Action, buffers, type Channel } from 'redux-saga';
import { actionChannel, delay, flush, take } from 'redux-saga/effects';
import { connectionTimes } from '../../connectionTimes';

/**
 * Runs the task once for all changes of one moment, and always for the last. While they go on, it rests
 * in between, after the first time only briefly: users change two things in a row, and a whole home of
 * devices goes on reporting for seconds.
 */
export function* paced<A extends Action>(types: readonly string[], task: (latest: A) => Generator) {
  const changes: Channel<A> = yield actionChannel([...types], buffers.sliding<A>(1));
  for (;;) {
    let latest: A | undefined = yield take(changes);
    for (let rest = connectionTimes.uploadRest / 4; latest; rest = connectionTimes.uploadRest) {
      yield delay(connectionTimes.gathering);
      const [later]: A[] = yield flush(changes);
      yield* task(later ?? latest);
      yield delay(rest);
      [latest] = yield flush(changes);
    }
  }
}
