import { useEffect } from 'react';
import { warnS } from '#/core/logging/log';
import { voiceShortcuts } from '#/platform/voiceShortcuts';

/** Runs the shortcuts that the user speaks to the phone's voice service. */
export function SiriShortcutsRunner() {
  useEffect(() => {
    if (!voiceShortcuts) return;
    const starting = import('./startShortcuts').then(({ startShortcuts }) => startShortcuts());
    starting.catch((error) => warnS('SiriShortcutsRunner', error));
    return () => void starting.then((end) => end()).catch(() => {}); // logged above
  }, []);
  return null;
}
