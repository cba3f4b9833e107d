import { createDecipheriv } from 'node:crypto';
import { appendFile, mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { TestPhone } from '#/platform/testing/startTestPhone';

// A trace records one step of the app for support. Traces are shown in the app, and stored in an encrypted file on the phone.

const KEYS = { TRACE_ENCRYPTION_KEY: 'k'.repeat(24), TRACE_ENCRYPTION_IV: 'v'.repeat(16) };

let folder: string;
let traceFile: string;
let phone: TestPhone;
let app: Awaited<ReturnType<typeof importApp>>;

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'trace-'));
  traceFile = join(folder, 'documents', 'trace.txt');
});
afterEach(async () => {
  await stopApp();
  await rm(folder, { recursive: true });
});

/** Loads the app's code again, as a new run of the app does, and connects it to a phone. */
async function startApp(keys: Partial<typeof KEYS> = KEYS) {
  vi.resetModules();
  vi.doMock('#/platform/buildSettings', () => ({ getBuildSetting: (name: keyof typeof KEYS) => keys[name] }));
  const { startTestPhone } = await import('#/platform/testing/startTestPhone');
  phone = await startTestPhone({ folder });
  app = await importApp();
  await app.traceManager.setup();
}

const importApp = async () => ({
  ...(await import('#/platform/documents')),
  ...(await import('./trace')),
  ...(await import('./traceLog')),
});

async function stopApp() {
  await untilWritten();
  await phone.close();
}

async function restartApp() {
  await stopApp();
  await startApp();
}

/** The phone answers in order, so it has written all traces when it answers this question. */
const untilWritten = () => app.documents.exists('trace.txt');

const record = (title: string) => app.addTrace('Test', { title, data: { room: 'Küche' } });
const shownTitles = () => app.useTraceStore.getState().traces.map(({ title }) => title);

it('nothing is recorded until recording is switched on', async () => {
  await startApp();
  record('Too early');
  expect(shownTitles()).toEqual([]);

  await untilWritten();
  expect(await readFile(traceFile, 'utf8')).toBe('');
});

it('a build without keys shows traces, but stores none', async () => {
  await startApp({});
  app.traceManager.toggleTraceState();
  record('Private');
  expect(shownTitles()).toEqual(['Private']);

  await untilWritten();
  await expect(readFile(traceFile)).rejects.toThrow('ENOENT');
});

describe('while recording is switched on', () => {
  beforeEach(async () => {
    await startApp();
    app.traceManager.toggleTraceState(); // it is off at first
  });

  it('traces are stored in order, encrypted so that support can read them', async () => {
    const titles = Array.from({ length: 20 }, (_, index) => `Step ${index} – größer`);
    for (const title of titles) record(title);
    await untilWritten();

    const lines = (await readFile(traceFile, 'utf8')).trimEnd().split('\n');
    const traces = lines.map(decryptLikeSupport);
    expect(traces.map(({ title }) => title)).toEqual(titles);
    expect(traces[0]).toMatchObject({ tag: 'Test', data: { room: 'Küche' } });
  });

  it('traces are shown, even after a restart', async () => {
    record('Küche');
    record('Büro');
    expect(shownTitles()).toEqual(['Küche', 'Büro']);

    await restartApp();
    expect(shownTitles()).toEqual(['Küche', 'Büro']);
  });

  it('a restart doesn’t end the recording', async () => {
    await restartApp();
    record('Still on');
    expect(shownTitles()).toEqual(['Still on']);
  });

  it('a deletion is shown as a trace after the next restart', async () => {
    record('Old');
    await app.traceManager.deleteAllLogs();
    record('New');
    expect(shownTitles()).toEqual(['New']);

    await restartApp();
    expect(shownTitles()).toEqual(['ALL TRACES ARE DELETED', 'New']);
  });

  // Traces with a gap would be misleading.
  it('no traces are shown after a restart if one of them can’t be read', async () => {
    record('Readable');
    await untilWritten();
    const unreadableLine = Buffer.from('not encrypted').toString('base64');
    await appendFile(traceFile, `${unreadableLine}\n`);

    await restartApp();
    expect(shownTitles()).toEqual([]);
  });
});

function decryptLikeSupport(line: string) {
  const decipher = createDecipheriv('aes-192-cbc', KEYS.TRACE_ENCRYPTION_KEY, KEYS.TRACE_ENCRYPTION_IV);
  return JSON.parse(decipher.update(line, 'base64', 'utf8') + decipher.final('utf8'));
}
