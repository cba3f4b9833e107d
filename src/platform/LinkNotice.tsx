import { type CSSProperties, useSyncExternalStore } from 'react';
import { restartApp } from './appState';
import { OpenDialog } from './DialogView';
import { phoneLink } from './phoneLink';
import type { PhoneTexts } from './phoneLook';

/** Shows that the phone is disconnected, or that another page is using it. */
export function LinkNotice({ colors, texts }: { colors: CSSProperties; texts: PhoneTexts }) {
  const state = useSyncExternalStore(phoneLink.onStateChange, () => phoneLink.state);
  if (state === 'lost')
    return (
      <div role="status" className="phone-lost" style={colors}>
        {texts.lost}
      </div>
    );
  if (state !== 'taken-over') return null;
  // The button restarts the app, because its data is out of date after another page has used the phone.
  const buttons = [{ text: texts.takeBack, onPress: restartApp }];
  return <OpenDialog dialog={{ id: 0, title: texts.takenOver, buttons }} colors={colors} />;
}
