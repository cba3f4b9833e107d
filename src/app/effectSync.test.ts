import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { Cloud } from '../../simulated-home/cloud/cloud';
import { startCloud } from '../../simulated-home/cloud/startCloud';
import { createHousehold } from '../../simulated-home/household';
import { startTestApp, type TestApp } from './testing/startTestApp';

let folder: string;
let cloud: Cloud;
const apps: TestApp[] = [];

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'effects-'));
  const household = createHousehold('127.0.21');
  cloud = await startCloud({ folder, host: '127.0.0.1', port: 0, household, now: Date.now, log: () => {} });
});
afterEach(async () => {
  for (const app of apps.splice(0)) await app.close();
  await cloud.close();
  await rm(folder, { recursive: true });
});

async function logIn(): Promise<TestApp> {
  const app = await startTestApp({ cloudUrl: cloud.url });
  apps.push(app);
  await app.logIn(cloud.demoAccount);
  await cloud.journal.waitFor(({ what }) => what === 'register');
  cloud.journal.clear();
  return app;
}

const effectIds = (app: TestApp) => app.store.getState().effects.list.map(({ id }) => id);

it('takes the effects of the account, and tells its other phones of a change, once', async () => {
  const own = { id: 150, label: 'Mine', colors: ['#ff0000'], commands: 'c' };
  const account = cloud.data.value.accounts.find(({ email }) => email === cloud.demoAccount.email)!;
  account.effects = [own];

  const [one, other] = [await logIn(), await logIn()];
  for (const app of [one, other]) await vi.waitFor(() => expect(effectIds(app)).toEqual([150]));

  one.store.dispatch({ type: 'effects/addEffect', payload: { ...own, id: 151 } });
  await vi.waitFor(() => expect(effectIds(other)).toEqual([150, 151]));
  await new Promise((resolve) => setTimeout(resolve, 200)); // for an echo
  expect(cloud.journal.list('publishEffects')).toHaveLength(1);
});

it('hears after an interruption what other phones changed, before it tells them of its own', async () => {
  const [one, other] = [await logIn(), await logIn()];
  const effect = { id: 150, label: 'Mine', colors: ['#ff0000'], commands: 'c' };
  one.socket.disconnect();
  other.store.dispatch({ type: 'effects/addEffect', payload: effect });
  await cloud.journal.waitFor(({ what }) => what === 'publishEffects');
  expect(effectIds(one)).not.toContain(150);

  one.socket.connect();
  await vi.waitFor(() => expect(effectIds(one)).toContain(150));
  one.store.dispatch({ type: 'effects/addEffect', payload: { ...effect, id: 151 } });
  await vi.waitFor(() => expect(effectIds(other)).toContain(151));
  expect(effectIds(other)).toContain(150);
});
