import { useConnectionStore } from '#/communication/connections/connectionStore';
import { deviceOperations } from '#/control/deviceOperations';
import { voiceShortcuts } from '#/platform/voiceShortcuts';
import { SiriEventHandler } from './SiriEventHandler';

/** Listens to the phone's voice service, where it has one; returns what ends that. */
export function startShortcuts(): () => void {
  if (!voiceShortcuts) return () => {};
  const { getConnection } = useConnectionStore.getState();
  return new SiriEventHandler(voiceShortcuts, { ...deviceOperations, getConnection }).start();
}
