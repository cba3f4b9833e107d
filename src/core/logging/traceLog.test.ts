import { createDecipheriv } from 'node:crypto';
import { appendFile, mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { TestPhone } from '#/platform/testing/startTestPhone';

const KEYS = { TRACE_ENCRYPTION_KEY: 'k'.repeat(24), TRACE_ENCRYPTION_IV: 'v'.repeat(16) };

let folder: string;
let phone: TestPhone;
/** The phone handles files in order, so an answer means that everything before has been written. */
let untilWritten: () => Promise<unknown>;
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'trace-'));
});
afterEach(async () => {
  await stopApp();
  await rm(folder, { recursive: true });
});

describe('a trace', () => {
  it('is not recorded while recording is switched off', async () => {
    const app = await startApp();
    app.addTrace('Test', { title: 'too early', data: {} });
    expect(app.titles()).toEqual([]);
    expect(await readFile(traceFile(), 'utf8')).toBe('');
  });

  it('is stored after all earlier ones, encrypted so that support can read it', async () => {
    const app = await startApp();
    app.toggleTraceState();
    const titles = Array.from({ length: 20 }, (_, index) => `Step ${index} – größer`);
    for (const title of titles) app.addTrace('Test', { title, data: { title } });
    await untilWritten();

    const lines = (await readFile(traceFile(), 'utf8')).trimEnd().split('\n');
    const records = lines.map(decrypt);
    expect(records.map(({ title }) => title)).toEqual(titles);
    expect(records[0]).toMatchObject({ tag: 'Test', data: { title: 'Step 0 – größer' } });
  });

  it('is shown after a restart as well', async () => {
    const app = await startApp();
    app.toggleTraceState();
    app.addTrace('Test', { title: 'Küche', data: {} });
    app.addTrace('Test', { title: 'Büro', data: {} });
    expect(app.titles()).toEqual(['Küche', 'Büro']);
    expect((await restartApp()).titles()).toEqual(['Küche', 'Büro']);
  });

  it('is still recorded after a restart', async () => {
    const app = await startApp();
    app.toggleTraceState();
    const restarted = await restartApp();
    restarted.addTrace('Test', { title: 'still on', data: {} });
    expect(restarted.titles()).toEqual(['still on']);
  });
});

it('replaces deleted traces with a record of the deletion', async () => {
  const app = await startApp();
  app.toggleTraceState();
  app.addTrace('Test', { title: 'old', data: {} });
  await app.deleteAllLogs();
  app.addTrace('Test', { title: 'new', data: {} });
  expect(app.titles()).toEqual(['new']);
  expect((await restartApp()).titles()).toEqual(['ALL TRACES ARE DELETED', 'new']);
});

it("shows no traces at all if one of them can't be read", async () => {
  const app = await startApp();
  app.toggleTraceState();
  app.addTrace('Test', { title: 'readable', data: {} });
  await untilWritten();
  await appendFile(traceFile(), 'bm90IG91cnM=\n');
  expect((await restartApp()).titles()).toEqual([]);
});

it('shows traces without a key, but stores nothing', async () => {
  const app = await startApp({});
  app.toggleTraceState();
  app.addTrace('Test', { title: 'private', data: {} });
  expect(app.titles()).toEqual(['private']);
  await untilWritten();
  await expect(readFile(traceFile())).rejects.toThrow('ENOENT');
});

/** Starts a phone with the files in `folder`, and the app's trace log. */
async function startApp(buildSettings: Record<string, string> = KEYS) {
  vi.resetModules();
  vi.doMock('#/platform/buildSettings', () => ({ getBuildSetting: (key: string) => buildSettings[key] }));
  phone = await (await import('#/platform/testing/startTestPhone')).startTestPhone({ folder });
  const { addTrace } = await import('./trace');
  const { traceManager, useTraceStore } = await import('./traceLog');
  const { documents } = await import('#/platform/documents');
  untilWritten = () => documents.exists('trace.txt');
  await traceManager.setup();
  const titles = () => useTraceStore.getState().traces.map(({ title }) => title);
  return { ...traceManager, addTrace, titles };
}

async function stopApp() {
  await untilWritten();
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
