import { createEmitter } from '#/platform/emitter';

export interface Trace {
  title: string;
  data: Record<string, unknown>;
}

const traces = createEmitter<[tag: string, trace: Trace]>();

/** Tells the trace log, if one listens, what a part of the app does. Never pass it a token or key. */
export const addTrace = traces.emit;
export const onTrace = traces.listen;
