import { expect, it, vi } from 'vitest';
import { cloudTime, homeClockSlice, restoreHomeClock } from '#/core/cloudTime';
import { createTestStore } from '#/core/store/testing/createTestStore';
import type { HttpAnswer } from '#/platform/http';
import { requestFromCloud } from './requestFromCloud';

const { answer } = vi.hoisted(() => ({ answer: { current: {} as HttpAnswer } }));
vi.mock('#/platform/http', () => ({ sendHttp: async () => answer.current }));
vi.mock('#/core/environment', () => ({ getApiEndpoint: async () => 'http://cloud' }));

const HOUR_MS = 3_600_000;

it.each<[string, number, { status?: number; body?: string; headers?: Record<string, string> }]>([
  ['the cloud', 2, { body: '{"rooms":[]}' }],
  ['a cloud with an empty answer', 2, {}],
  ['the page of a hotel’s Wi-Fi', 0, { body: '<html>Welcome!</html>' }],
  ['a gateway that can’t reach the cloud', 0, { status: 502, body: '{}' }],
  ['a refusal with the status of a success', 0, { body: '{"statusCode":503}' }],
  ['a cached answer', 0, { body: '{"rooms":[]}', headers: { age: '7200' } }],
])('%s changes the cloud time by %i hours', async (_, hours, { status = 200, body = '', headers }) => {
  createTestStore([homeClockSlice]);
  restoreHomeClock({ ahead: 0, heardAt: 0 });
  const date = new Date(Date.now() + 2 * HOUR_MS).toUTCString();
  answer.current = { status, headers: { date, ...headers }, body: new TextEncoder().encode(body) };
  await requestFromCloud('token', 'GET', '/settings').catch(() => {});
  expect(Math.round((cloudTime() - Date.now()) / HOUR_MS)).toBe(hours);
});
