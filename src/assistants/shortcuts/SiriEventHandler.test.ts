import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { VoiceShortcuts } from '#/platform/voiceShortcuts';
import { type RunnerContext, runShortcut } from './runShortcut';
import { SiriEventHandler } from './SiriEventHandler';

vi.mock('./runShortcut', () => ({ runShortcut: vi.fn(async () => {}) }));

const lampOn = { id: 'lamp', entityType: 'device', msgKey: 'status', value: 'on' };
const lampOff = { ...lampOn, value: 'off' };

/** Reports of the same shortcut within this time, in milliseconds, come from the service, not from the user. */
const REPEATED_REPORT = 100;

const getInitialShortcut = vi.fn();
/** Reports a shortcut that the user has just spoken. */
let speak: (userInfo: unknown) => void;
beforeEach(() => {
  vi.useFakeTimers();
  vi.mocked(runShortcut).mockClear();
  getInitialShortcut.mockReset().mockResolvedValue(null);
});
afterEach(() => void vi.useRealTimers());

it('the shortcut that started the app runs only once, although the service reports it twice', async () => {
  getInitialShortcut.mockResolvedValue({ userInfo: lampOn });
  await startApp();
  expect(startedShortcuts()).toEqual([lampOn]);

  await vi.advanceTimersByTimeAsync(REPEATED_REPORT - 1);
  speak({ ...lampOn });
  expect(startedShortcuts()).toEqual([lampOn]);
});

it('another shortcut that follows at once runs, too', async () => {
  await startApp();
  speak(lampOn);
  speak(lampOff);
  expect(startedShortcuts()).toEqual([lampOn, lampOff]);
});

it('the same shortcut runs again if the user repeats it', async () => {
  await startApp();
  speak(lampOn);
  await vi.advanceTimersByTimeAsync(1000);
  speak(lampOn);
  expect(startedShortcuts()).toEqual([lampOn, lampOn]);
});

it('later shortcuts run even if the one that started the app can’t be read', async () => {
  getInitialShortcut.mockRejectedValue('busy');
  await startApp();
  speak(lampOn);
  expect(startedShortcuts()).toEqual([lampOn]);
});

const startedShortcuts = () => vi.mocked(runShortcut).mock.calls.map(([shortcut]) => shortcut);

async function startApp() {
  const service: Partial<VoiceShortcuts> = {
    getInitialShortcut,
    onShortcut(listener) {
      speak = listener;
      return () => {};
    },
  };
  new SiriEventHandler(service as VoiceShortcuts, {} as RunnerContext).start();
  await vi.advanceTimersByTimeAsync(0);
}
