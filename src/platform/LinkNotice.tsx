import { type CSSProperties, useSyncExternalStore } from 'react';
import { restartApp } from './appState';
import { phoneLink } from './phoneLink';
import type { PhoneTexts } from './phoneLook';

/** Says that the phone is gone, or that another page holds it. */
export function LinkNotice({ colors, texts }: { colors: CSSProperties; texts: PhoneTexts }) {
  const state = useSyncExternalStore(phoneLink.onStateChange, () => phoneLink.state);
  if (state === 'lost')
    return (
      <div role="status" className="phone-lost" style={colors}>
        {texts.lost}
      </div>
    );
  if (state !== 'taken-over') return null;
  // What this page still shows is old by now, so taking the phone back starts the app anew.
  return (
    <div role="alertdialog" aria-label={texts.takenOver} className="phone-taken-over" style={colors}>
      <p>{texts.takenOver}</p>
      {/* biome-ignore lint/a11y/noAutofocus: nothing else on the page can be used any more */}
      <button type="button" autoFocus onClick={restartApp}>
        {texts.takeBack}
      </button>
    </div>
  );
}
