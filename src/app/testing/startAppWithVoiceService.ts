import { vi } from 'vitest';
import type { ShortcutInfo } from '#/assistants/shortcuts/shortcutConfig';
import type { SimulatedDevice } from '../../../simulated-home/devices/simulatedDevice';
import type { TestHome } from '../../../simulated-home/testing/startTestHome';
import { startAppAtHome } from './startAppAtHome';

/** What a shortcut does: it changes a property (`msgKey`) to a value. Some have an `option`, such as the brightness. */
export type ShortcutAction = Pick<ShortcutInfo, 'msgKey' | 'value' | 'option'>;

/** Starts the app on a phone whose voice service is simulated. */
export async function startAppWithVoiceService(home: TestHome) {
  const speak = replaceVoiceService();
  // On a busy machine, answers may be late. The app must not repeat its commands because of that.
  const app = await startAppAtHome(home, { times: { lateCommand: 15_000 } });
  const { startShortcuts } = await import('#/assistants/shortcuts/startShortcuts');
  startShortcuts();

  /** Returns a saved shortcut as the voice service sends it back. */
  async function createShortcut({ deviceId }: SimulatedDevice, { msgKey, value, option }: ShortcutAction) {
    const { getShortcutConfig } = await import('#/assistants/shortcuts/shortcutConfig');
    const record = app.store.getState().devices[deviceId]!;
    const { userInfo } = getShortcutConfig(record, msgKey, value, 'Now', option);
    return JSON.parse(JSON.stringify(userInfo));
  }

  /** Waits until the device has answered a request, and so all commands before. */
  const untilAnswered = ({ deviceId }: SimulatedDevice) => app.connectionOf(deviceId)!.client!.request();

  return { app, speak, createShortcut, untilAnswered };
}

/** Returns the changes that the app has sent to a device, without the fields that all messages have. */
export const getChanges = ({ journal }: SimulatedDevice): object[] =>
  journal
    .list('request')
    .map(({ body }) => {
      const { type, id, ts, action, ...change } = body as Record<string, unknown>;
      return change;
    })
    .filter((change) => Object.keys(change).length > 0);

/** Replaces the phone's voice service. Returns a function that runs a shortcut, as if the service had recognised it. */
function replaceVoiceService(): (shortcut: unknown) => void {
  let runShortcut: (shortcut: unknown) => void;
  vi.doMock('#/platform/voiceShortcuts', () => ({
    voiceShortcuts: {
      onShortcut(listener: typeof runShortcut) {
        runShortcut = listener;
        return () => {};
      },
      getInitialShortcut: async () => null,
    },
  }));
  return (shortcut) => runShortcut(shortcut);
}
