import type { Task } from 'redux-saga';
import { type ActionPattern, cancel, fork, take } from 'redux-saga/effects';

/** Runs a task at once and again on every such action; a new run cancels the one before it. */
export function* runNowAndOnEach(pattern: ActionPattern, task: () => Generator) {
  let run: Task = yield fork(task);
  while (true) {
    yield take(pattern);
    yield cancel(run);
    run = yield fork(task);
  }
}
