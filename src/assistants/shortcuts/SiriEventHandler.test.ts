import { expect, it, vi } from 'vitest';
import type { VoiceShortcuts } from '#/platform/voiceShortcuts';
import { runShortcut } from './runShortcut';
import { SiriEventHandler } from './SiriEventHandler';

vi.mock('./runShortcut', () => ({ runShortcut: vi.fn(async () => {}) }));

const userInfo = { id: 'lamp', entityType: 'device', msgKey: 'status', value: 'on' };

it('runs the shortcut that started the app only once, and runs later ones even if the first can’t be read', async () => {
  vi.useFakeTimers();
  let speak = (_userInfo: unknown) => {};
  const getInitialShortcut = vi.fn().mockResolvedValueOnce({ userInfo }).mockRejectedValueOnce('busy');
  const onShortcut = (listener: typeof speak) => {
    speak = listener;
    return () => {};
  };
  const service = { getInitialShortcut, onShortcut } as unknown as VoiceShortcuts;
  const context = {} as ConstructorParameters<typeof SiriEventHandler>[1];

  new SiriEventHandler(service, context).start();
  await vi.advanceTimersByTimeAsync(99);
  speak({ ...userInfo });
  expect(runShortcut).toHaveBeenCalledOnce();
  speak({ ...userInfo, value: 'off' });
  expect(runShortcut).toHaveBeenCalledTimes(2);

  new SiriEventHandler(service, context).start();
  await vi.advanceTimersByTimeAsync(0);
  speak(userInfo);
  expect(runShortcut).toHaveBeenCalledTimes(3);
});
