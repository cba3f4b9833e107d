import { createDecipheriv } from 'node:crypto';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { untilIdle } from '../testing/untilIdle';

// A trace records one step of the app for support. Traces are shown in the app, and stored in an encrypted file on the phone.

const KEYS = { TRACE_ENCRYPTION_KEY: 'k'.repeat(24), TRACE_ENCRYPTION_IV: 'v'.repeat(16) };
let buildSettings: Partial<typeof KEYS>;
vi.mock('#/platform/buildSettings', () => ({
  getBuildSetting: (name: keyof typeof KEYS) => buildSettings[name],
}));

/** The content of the app's files on the phone, by name. The tests of `documents` prove that texts are appended in order. */
const files = new Map<string, string>();
vi.mock('#/platform/documents', () => ({
  documents: {
    exists: async (name: string) => files.has(name),
    readText: async (name: string) => files.get(name),
    write: async (name: string, text: string) => void files.set(name, text),
    append: async (name: string, text: string) => void files.set(name, (files.get(name) ?? '') + text),
  },
}));

/** Starts the app, or starts it again without what it had in memory. */
async function startApp() {
  await untilIdle(); // by now, an earlier run has written its files
  vi.resetModules();
  const { addTrace } = await import('./trace');
  const { traceManager, useTraceStore } = await import('./traceLog');
  await traceManager.setup();
  const shownTitles = () => useTraceStore.getState().traces.map(({ title }) => title);
  return { addTrace, traceManager, shownTitles };
}

beforeEach(() => {
  buildSettings = KEYS;
  files.clear();
});

it('nothing is recorded until recording is switched on', async () => {
  const { addTrace, shownTitles } = await startApp();

  addTrace('Test', { title: 'Too early', data: {} });
  await untilIdle();

  expect(shownTitles()).toEqual([]);
  expect(files.get('trace.txt')).toBe('');
});

it('a build without keys shows traces, but stores none', async () => {
  buildSettings = {};
  const { addTrace, traceManager, shownTitles } = await startApp();
  traceManager.toggleTraceState();

  addTrace('Test', { title: 'Private', data: {} });
  await untilIdle();

  expect(shownTitles()).toEqual(['Private']);
  expect(files.has('trace.txt')).toBe(false);
});

describe('while recording is switched on', () => {
  let app: Awaited<ReturnType<typeof startApp>>;
  beforeEach(async () => {
    app = await startApp();
    app.traceManager.toggleTraceState(); // it is off at first
  });

  it('traces are stored encrypted, in lines that support can read', async () => {
    app.addTrace('Test', { title: 'größer', data: { room: 'Küche' } });
    app.addTrace('Test', { title: 'kleiner', data: { room: 'Büro' } });
    await untilIdle();

    const lines = files.get('trace.txt')!.trimEnd().split('\n');
    expect(lines.map(decryptLikeSupport)).toEqual([
      { tag: 'Test', ts: expect.any(String), title: 'größer', data: { room: 'Küche' } },
      { tag: 'Test', ts: expect.any(String), title: 'kleiner', data: { room: 'Büro' } },
    ]);
  });

  it('traces are shown, even after a restart', async () => {
    app.addTrace('Test', { title: 'Küche', data: {} });
    app.addTrace('Test', { title: 'Büro', data: {} });
    expect(app.shownTitles()).toEqual(['Küche', 'Büro']);

    app = await startApp();
    expect(app.shownTitles()).toEqual(['Küche', 'Büro']);
  });

  it('a restart doesn’t end the recording', async () => {
    app = await startApp();
    app.addTrace('Test', { title: 'Still on', data: {} });
    expect(app.shownTitles()).toEqual(['Still on']);
  });

  it('a deletion is shown as a trace after the next restart', async () => {
    app.addTrace('Test', { title: 'Old', data: {} });
    await app.traceManager.deleteAllLogs();
    app.addTrace('Test', { title: 'New', data: {} });
    expect(app.shownTitles()).toEqual(['New']);

    app = await startApp();
    expect(app.shownTitles()).toEqual(['ALL TRACES ARE DELETED', 'New']);
  });

  // Traces with a gap would be misleading.
  it('no traces are shown after a restart if one of them can’t be read', async () => {
    app.addTrace('Test', { title: 'Readable', data: {} });
    await untilIdle();
    const unreadableLine = btoa('not encrypted');
    files.set('trace.txt', `${files.get('trace.txt')}${unreadableLine}\n`);

    app = await startApp();
    expect(app.shownTitles()).toEqual([]);
  });
});

function decryptLikeSupport(line: string) {
  const decipher = createDecipheriv('aes-192-cbc', KEYS.TRACE_ENCRYPTION_KEY, KEYS.TRACE_ENCRYPTION_IV);
  return JSON.parse(decipher.update(line, 'base64', 'utf8') + decipher.final('utf8'));
}
