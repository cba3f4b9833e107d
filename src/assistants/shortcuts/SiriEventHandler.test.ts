/*
 * Tests which reported shortcuts run and which are ignored as repeats. startApp builds a handler
 * on a fake service, keeps the listener that it registers and lets the first shortcut be read; a
 * test then calls onShortcut to speak. Time is simulated, so the limit of 100 ms can be met
 * exactly.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { VoiceShortcuts } from '#/platform/voiceShortcuts';
import { type RunnerContext, runShortcut } from './runShortcut';
import { SiriEventHandler } from './SiriEventHandler';

vi.mock('./runShortcut', () => ({ runShortcut: vi.fn(async () => {}) }));

const lampOn = { id: 'lamp', entityType: 'device', msgKey: 'status', value: 'on' };
const lampOff = { ...lampOn, value: 'off' };

const getInitialShortcut = vi.fn();
/** Called by the phone's voice service for each shortcut that the user speaks. */
let onShortcut: (userInfo: unknown) => void;

async function startApp() {
  const service: Partial<VoiceShortcuts> = {
    getInitialShortcut,
    onShortcut(listener) {
      onShortcut = listener;
      return () => {};
    },
  };
  new SiriEventHandler(service as VoiceShortcuts, {} as RunnerContext).start();
  // Advancing by zero moves no time, but lets the promise of getInitialShortcut settle and its
  // callbacks run.
  await vi.advanceTimersByTimeAsync(0);
}

const startedShortcuts = () => vi.mocked(runShortcut).mock.calls.map(([shortcut]) => shortcut);

beforeEach(() => {
  vi.useFakeTimers();
  // Clears only the calls. The mock must go on returning a promise, because the handler calls
  // catch on the result.
  vi.mocked(runShortcut).mockClear();
  getInitialShortcut.mockReset().mockResolvedValue(null);
});
afterEach(() => void vi.useRealTimers());

it('the shortcut that started the app runs once, even if it is reported again within 100 ms', async () => {
  getInitialShortcut.mockResolvedValue({ userInfo: lampOn });
  await startApp();
  expect(startedShortcuts()).toEqual([lampOn]);

  await vi.advanceTimersByTimeAsync(99);
  // A copy, because a repeat is recognised by its content and not by its identity.
  onShortcut({ ...lampOn });

  expect(startedShortcuts()).toEqual([lampOn]);
});

it('two different shortcuts both run, even at the same time', async () => {
  await startApp();

  onShortcut(lampOn);
  onShortcut(lampOff);

  expect(startedShortcuts()).toEqual([lampOn, lampOff]);
});

it('a shortcut runs again if the user repeats it after 100 ms', async () => {
  await startApp();

  onShortcut(lampOn);
  // A gap of exactly 100 ms is no longer below the limit, while 99 ms still is.
  await vi.advanceTimersByTimeAsync(100);
  onShortcut(lampOn);

  expect(startedShortcuts()).toEqual([lampOn, lampOn]);
});

it('shortcuts run even if the one that started the app can’t be read', async () => {
  getInitialShortcut.mockRejectedValue('busy');
  await startApp();

  onShortcut(lampOn);

  expect(startedShortcuts()).toEqual([lampOn]);
});
