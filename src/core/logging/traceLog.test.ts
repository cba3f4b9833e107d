import { createDecipheriv } from 'node:crypto';
import { appendFile, mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { startTraceLog, TRACE_KEYS } from './testing/startTraceLog';

// A trace records one step of the app for support. Traces are shown in the app, and stored in an encrypted file.

let folder: string;
let traceFile: string;
let app: Awaited<ReturnType<typeof startTraceLog>>;

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'trace-'));
  traceFile = join(folder, 'documents', 'trace.txt');
});
afterEach(async () => {
  await app.stop();
  await rm(folder, { recursive: true });
});

async function restartApp() {
  await app.stop();
  app = await startTraceLog(folder);
}

it('nothing is recorded until recording is switched on', async () => {
  app = await startTraceLog(folder);
  app.record('Too early');
  expect(app.shownTraces()).toEqual([]);

  await app.waitUntilWritten();
  expect(await readFile(traceFile, 'utf8')).toBe('');
});

it('a build without keys shows traces, but stores none', async () => {
  const noKeys = {};
  app = await startTraceLog(folder, noKeys);
  app.switchRecordingOn();
  app.record('Private');
  expect(app.shownTraces()).toEqual(['Private']);

  await app.waitUntilWritten();
  await expect(readFile(traceFile)).rejects.toThrow('ENOENT');
});

describe('while recording is switched on', () => {
  beforeEach(async () => {
    app = await startTraceLog(folder);
    app.switchRecordingOn();
  });

  it('traces are stored in order, encrypted so that support can read them', async () => {
    const titles = Array.from({ length: 20 }, (_, index) => `Step ${index} – größer`);
    for (const title of titles) app.record(title, { room: 'Küche' });
    await app.waitUntilWritten();

    const lines = (await readFile(traceFile, 'utf8')).trimEnd().split('\n');
    const traces = lines.map(decryptLikeSupport);
    expect(traces.map(({ title }) => title)).toEqual(titles);
    expect(traces[0]).toMatchObject({ tag: 'Test', data: { room: 'Küche' } });
  });

  it('traces are shown, even after a restart', async () => {
    app.record('Küche');
    app.record('Büro');
    expect(app.shownTraces()).toEqual(['Küche', 'Büro']);

    await restartApp();
    expect(app.shownTraces()).toEqual(['Küche', 'Büro']);
  });

  it('a restart doesn’t end the recording', async () => {
    await restartApp();
    app.record('Still on');
    expect(app.shownTraces()).toEqual(['Still on']);
  });

  it('a deletion is shown as a trace after the next restart', async () => {
    app.record('Old');
    await app.deleteAllLogs();
    app.record('New');
    expect(app.shownTraces()).toEqual(['New']);

    await restartApp();
    expect(app.shownTraces()).toEqual(['ALL TRACES ARE DELETED', 'New']);
  });

  // Traces with a gap would be misleading.
  it('no traces are shown after a restart if one of them can’t be read', async () => {
    app.record('Readable');
    await app.waitUntilWritten();
    const unreadableLine = Buffer.from('not encrypted').toString('base64');
    await appendFile(traceFile, `${unreadableLine}\n`);

    await restartApp();
    expect(app.shownTraces()).toEqual([]);
  });
});

function decryptLikeSupport(line: string) {
  const { TRACE_ENCRYPTION_KEY: key, TRACE_ENCRYPTION_IV: iv } = TRACE_KEYS;
  const decipher = createDecipheriv('aes-192-cbc', key, iv);
  return JSON.parse(decipher.update(line, 'base64', 'utf8') + decipher.final('utf8'));
}
