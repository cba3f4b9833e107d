import type { Task } from 'redux-saga';
import { type ActionPattern, cancel, fork, take } from 'redux-saga/effects';

/** Each new run cancels the previous one. */
export function* runNowAndOnEach(pattern: ActionPattern, task: () => Generator) {
  let run: Task = yield fork(task);
  while (true) {
    yield take(pattern);
    yield cancel(run);
    run = yield fork(task);
  }
}
