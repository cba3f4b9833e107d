import { vi } from 'vitest';

/** The keys that encrypt stored traces. */
export const TRACE_KEYS = { TRACE_ENCRYPTION_KEY: 'k'.repeat(24), TRACE_ENCRYPTION_IV: 'v'.repeat(16) };

/**
 * Starts the app's trace log on a phone that keeps its files in `folder`. The app's code is loaded again, so that a
 * second start works like a restart of the app.
 */
export async function startTraceLog(folder: string, keys: Partial<typeof TRACE_KEYS> = TRACE_KEYS) {
  vi.resetModules();
  vi.doMock('#/platform/buildSettings', () => ({
    getBuildSetting: (name: keyof typeof TRACE_KEYS) => keys[name],
  }));
  const { startTestPhone } = await import('#/platform/testing/startTestPhone');
  const phone = await startTestPhone({ folder });
  const { documents } = await import('#/platform/documents');
  const { addTrace } = await import('../trace');
  const { traceManager, useTraceStore } = await import('../traceLog');
  await traceManager.setup();

  /** The phone answers in order, so it has written all traces when it answers this question. */
  const waitUntilWritten = async () => void (await documents.exists('trace.txt'));

  return {
    waitUntilWritten,
    deleteAllLogs: traceManager.deleteAllLogs,
    /** Recording is off at first, so toggling it switches it on. */
    switchRecordingOn: traceManager.toggleTraceState,
    record: (title: string, data = {}) => addTrace('Test', { title, data }),
    /** Returns the titles of the traces that the app shows. */
    shownTraces: () => useTraceStore.getState().traces.map(({ title }) => title),
    async stop() {
      await waitUntilWritten();
      await phone.close();
    },
  };
}
