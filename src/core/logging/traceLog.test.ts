import { createDecipheriv } from 'node:crypto';
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { TestPhone } from '#/platform/testing/startTestPhone';

const KEYS = { TRACE_ENCRYPTION_KEY: 'k'.repeat(24), TRACE_ENCRYPTION_IV: 'v'.repeat(16) };

let folder: string;
let phone: TestPhone | undefined;
/** Waits for all writes. The phone handles files in order, so an answer means that all earlier calls are done. */
let finishWriting: () => Promise<unknown> = async () => {};
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'trace-'));
});
afterEach(async () => {
  await phone?.close();
  finishWriting = async () => {};
  await rm(folder, { recursive: true });
});

/** Ends the app if it is running, and starts it with the files that are on the phone. */
async function start(settings: Record<string, string> = KEYS) {
  await finishWriting();
  await phone?.close();
  vi.resetModules();
  vi.doMock('#/platform/buildSettings', () => ({ getBuildSetting: (key: string) => settings[key] }));
  phone = await (await import('#/platform/testing/startTestPhone')).startTestPhone({ folder });
  const { addTrace } = await import('./trace');
  const { traceManager, useTraceStore } = await import('./traceLog');
  const { documents } = await import('#/platform/documents');
  finishWriting = () => documents.exists('trace.txt');
  await traceManager.setup();
  const titles = () => useTraceStore.getState().traces.map(({ title }) => title);
  return { ...traceManager, addTrace, titles };
}

const traceFile = () => join(folder, 'documents', 'trace.txt');

/** Decrypts the trace file as support does, without the app's own code. */
const readLines = async () =>
  (await readFile(traceFile(), 'utf8'))
    .trimEnd()
    .split('\n')
    .map((line) => {
      const decipher = createDecipheriv('aes-192-cbc', KEYS.TRACE_ENCRYPTION_KEY, KEYS.TRACE_ENCRYPTION_IV);
      return JSON.parse(decipher.update(line, 'base64', 'utf8') + decipher.final('utf8'));
    });

it('records traces in order while it is switched on, and after a restart as well', async () => {
  const app = await start();
  expect(await readFile(traceFile(), 'utf8')).toBe('');
  app.addTrace('Test', { title: 'too early', data: {} });
  app.toggleTraceState();
  const titles = Array.from({ length: 20 }, (_, index) => `Step ${index} – größer`);
  for (const title of titles) app.addTrace('Test', { title, data: { title } });
  expect(app.titles()).toEqual(titles);

  const next = await start();
  expect(next.titles()).toEqual(titles);
  expect(await readLines()).toMatchObject(titles.map((title) => ({ tag: 'Test', title, data: { title } })));
  next.addTrace('Test', { title: 'still on', data: {} });
  expect(next.titles()).toContain('still on');

  await next.deleteAllLogs();
  next.addTrace('Test', { title: 'new', data: {} });
  expect(next.titles()).toEqual(['new']);
  expect((await start()).titles()).toEqual(['ALL TRACES ARE DELETED', 'new']);
});

it("shows no records at all if one of them can't be read", async () => {
  const app = await start();
  app.toggleTraceState();
  app.addTrace('Test', { title: 'readable', data: {} });
  await start();
  await writeFile(traceFile(), `${await readFile(traceFile(), 'utf8')}bm90IG91cnM=\n`);
  expect((await start()).titles()).toEqual([]);
});

it('stores nothing without a key', async () => {
  const app = await start({});
  app.toggleTraceState();
  app.addTrace('Test', { title: 'private', data: {} });
  expect(app.titles()).toEqual(['private']);
  await start({});
  await expect(readFile(traceFile())).rejects.toThrow('ENOENT');
});
