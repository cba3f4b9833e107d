import { createEmitter } from '#/platform/emitter';

export interface Trace {
  title: string;
  data: Record<string, unknown>;
}

const traces = createEmitter<[tag: string, trace: Trace]>();

/** Records what a part of the app does, if the trace log is listening. Never pass it a token or key. */
export const addTrace = traces.emit;
export const onTrace = traces.listen;
