import { useConnectionStore } from '#/communication/connections/connectionStore';
import { deviceOperations } from '#/control/deviceOperations';
import { voiceShortcuts } from '#/platform/voiceShortcuts';
import { SiriEventHandler } from './SiriEventHandler';

/** Runs shortcuts that the phone's voice service reports, if it has one. Returns a function that unsubscribes. */
export function startShortcuts(): () => void {
  if (!voiceShortcuts) return () => {};
  const { getConnection } = useConnectionStore.getState();
  return new SiriEventHandler(voiceShortcuts, { ...deviceOperations, getConnection }).start();
}
