import { createDecipheriv } from 'node:crypto';
import { appendFile, mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { TestPhone } from '#/platform/testing/startTestPhone';

/*
 * A trace records one step of the app for support. The administrator switches recording on. Traces are shown in the app
 * and stored in a file on the phone, one encrypted line each.
 */

const KEYS = { TRACE_ENCRYPTION_KEY: 'k'.repeat(24), TRACE_ENCRYPTION_IV: 'v'.repeat(16) };

/** Contains the phone's files. */
let folder: string;
let phone: TestPhone;
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'trace-'));
});
afterEach(async () => {
  await stopApp();
  await rm(folder, { recursive: true });
});

it('nothing is recorded until recording is switched on', async () => {
  const app = await startApp();
  app.record('Too early');
  expect(app.shownTraces()).toEqual([]);
  await waitUntilWritten();
  expect(await readFile(traceFile(), 'utf8')).toBe('');
});

describe('while recording is switched on', () => {
  let app: Awaited<ReturnType<typeof startApp>>;
  beforeEach(async () => {
    app = await startApp();
    app.switchRecordingOn();
  });

  it('traces are stored in order, encrypted so that support can read them', async () => {
    const titles = Array.from({ length: 20 }, (_, index) => `Step ${index} – größer`);
    for (const title of titles) app.record(title, { room: 'Küche' });
    await waitUntilWritten();

    const traces = (await readFile(traceFile(), 'utf8')).trimEnd().split('\n').map(decrypt);
    expect(traces.map(({ title }) => title)).toEqual(titles);
    expect(traces[0]).toMatchObject({ tag: 'Test', data: { room: 'Küche' } });
  });

  it('traces are shown, even after a restart', async () => {
    app.record('Küche');
    app.record('Büro');
    expect(app.shownTraces()).toEqual(['Küche', 'Büro']);

    const restarted = await restartApp();
    expect(restarted.shownTraces()).toEqual(['Küche', 'Büro']);
  });

  it('a restart doesn’t end the recording', async () => {
    const restarted = await restartApp();
    restarted.record('Still on');
    expect(restarted.shownTraces()).toEqual(['Still on']);
  });

  // The deletion is noted in the file, not in the list on the screen. The app reads the file when it starts.
  it('a deletion is shown as a trace, but only after the next restart', async () => {
    app.record('Old');
    await app.deleteAllLogs();
    app.record('New');
    expect(app.shownTraces()).toEqual(['New']);

    const restarted = await restartApp();
    expect(restarted.shownTraces()).toEqual(['ALL TRACES ARE DELETED', 'New']);
  });

  // Traces with a gap would be misleading.
  it('no traces are shown after a restart if one of them can’t be read', async () => {
    app.record('Readable');
    await waitUntilWritten();
    const unreadableLine = Buffer.from('not encrypted').toString('base64');
    await appendFile(traceFile(), `${unreadableLine}\n`);

    const restarted = await restartApp();
    expect(restarted.shownTraces()).toEqual([]);
  });
});

it('a build without keys shows traces, but stores none', async () => {
  const app = await startApp({ keys: {} });
  app.switchRecordingOn();
  app.record('Private');
  expect(app.shownTraces()).toEqual(['Private']);
  await waitUntilWritten();
  await expect(readFile(traceFile())).rejects.toThrow('ENOENT');
});

/** Starts a phone with the files in `folder`, and the app's trace log on it. */
async function startApp({ keys = KEYS }: { keys?: Partial<typeof KEYS> } = {}) {
  vi.resetModules(); // the imports below load the app's code again, as a restart does
  vi.doMock('#/platform/buildSettings', () => ({
    getBuildSetting: (name: keyof typeof KEYS) => keys[name],
  }));
  phone = await (await import('#/platform/testing/startTestPhone')).startTestPhone({ folder });
  const { addTrace } = await import('./trace');
  const { traceManager, useTraceStore } = await import('./traceLog');
  await traceManager.setup();
  return {
    deleteAllLogs: traceManager.deleteAllLogs,
    /** Recording is off at first, so toggling it switches it on. */
    switchRecordingOn: traceManager.toggleTraceState,
    record: (title: string, data = {}) => addTrace('Test', { title, data }),
    /** Returns the titles of the traces that the app shows. */
    shownTraces: () => useTraceStore.getState().traces.map(({ title }) => title),
  };
}

/** Waits until the phone has written all traces to the file. */
async function waitUntilWritten() {
  const { documents } = await import('#/platform/documents');
  await documents.exists('trace.txt'); // the phone answers only after it has written the traces
}

async function stopApp() {
  await waitUntilWritten();
  await phone.close();
}

async function restartApp() {
  await stopApp();
  return startApp();
}

function traceFile() {
  return join(folder, 'documents', 'trace.txt');
}

/** Decrypts a line as support does, without the app's own code. */
function decrypt(line: string) {
  const decipher = createDecipheriv('aes-192-cbc', KEYS.TRACE_ENCRYPTION_KEY, KEYS.TRACE_ENCRYPTION_IV);
  return JSON.parse(decipher.update(line, 'base64', 'utf8') + decipher.final('utf8'));
}
