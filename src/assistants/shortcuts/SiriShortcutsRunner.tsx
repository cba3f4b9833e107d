import { useEffect } from 'react';
import { warnS } from '#/core/logging/log';
import { voiceShortcuts } from '#/platform/voiceShortcuts';

/** Carries out what the user tells the phone's voice service; draws nothing. */
export function SiriShortcutsRunner() {
  useEffect(() => {
    if (!voiceShortcuts) return;
    const starting = import('./startShortcuts').then(({ startShortcuts }) => startShortcuts());
    starting.catch((error) => warnS('SiriShortcutsRunner', error));
    return () => void starting.then((end) => end()).catch(() => {}); // told of above
  }, []);
  return null;
}
