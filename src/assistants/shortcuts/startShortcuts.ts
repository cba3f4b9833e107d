import { useConnectionStore } from '#/communication/connections/connectionStore';
import { deviceOperations } from '#/control/deviceOperations';
import { voiceShortcuts } from '#/platform/voiceShortcuts';
import { SiriEventHandler } from './SiriEventHandler';

/** Listens to the phone's voice service, if it has one. Returns a function that stops this. */
export function startShortcuts(): () => void {
  if (!voiceShortcuts) return () => {};
  const { getConnection } = useConnectionStore.getState();
  return new SiriEventHandler(voiceShortcuts, { ...deviceOperations, getConnection }).start();
}
