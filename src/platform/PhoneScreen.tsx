import { type ReactNode, useEffect, useSyncExternalStore } from 'react';
import { startBackKey } from './backKey';
import { DialogView } from './DialogView';
import { getColorScheme, getPreferredLocales, onColorSchemeChange } from './device';
import { LinkNotice } from './LinkNotice';
import { colorVariables, defaultColors, defaultTexts, type PhoneColors, type PhoneTexts } from './phoneLook';
import { preventDragScrolling } from './preventDragScrolling';
import { preventTapThrough } from './preventTapThrough';

export interface PhoneScreenProps {
  /** By default, the colours and texts follow the browser's settings. */
  colors?: Partial<PhoneColors>;
  texts?: Partial<PhoneTexts>;
  children: ReactNode;
}

/** The phone's screen: the app, with the phone's own dialogs and notices on top. Use it once, around the whole app. */
export function PhoneScreen({ colors, texts, children }: PhoneScreenProps) {
  const scheme = useSyncExternalStore(onColorSchemeChange, getColorScheme);
  const variables = colorVariables({ ...defaultColors(scheme === 'dark'), ...colors });
  useEffect(startBackKey, []);
  useEffect(preventTapThrough, []);
  useEffect(preventDragScrolling, []);
  return (
    <>
      <style href="phone-screen" precedence="default">
        {STYLES}
      </style>
      <div className="phone-screen">{children}</div>
      <LinkNotice colors={variables} texts={{ ...defaultTexts(getPreferredLocales()[0]), ...texts }} />
      <DialogView colors={variables} />
    </>
  );
}

const STYLES = `
/* On a phone, scroll bars take no space. Those of a browser would make every row narrower than the screen. */
* { scrollbar-width: none; }
/* With "overflow: hidden", focusing an element that is still sliding in would scroll the whole screen. */
.phone-screen { position: fixed; inset: 0; display: flex; flex-direction: column; overflow: clip; }
.phone-dialog, .phone-lost {
  font: 1rem/1.4 'IBM Plex Sans', system-ui, sans-serif; color: var(--phone-text); background: var(--phone-surface);
}
.phone-dialog { box-sizing: border-box; width: min(320px, 86vw); max-height: 86vh; padding: 20px; border: 0; border-radius: 14px; }
.phone-dialog::backdrop { background: rgb(0 0 0 / 45%); }
.phone-dialog h2 { margin: 0; font-size: 1.125rem; overflow-wrap: anywhere; }
.phone-dialog p { margin: 8px 0 0; white-space: pre-line; overflow-wrap: anywhere; }
.phone-dialog-buttons { display: flex; flex-wrap: wrap; justify-content: flex-end; gap: 8px; margin-top: 16px; }
.phone-dialog button {
  min-height: 44px; padding: 0 16px; border: 1px solid var(--phone-line); border-radius: 10px;
  font: inherit; font-weight: 600; color: var(--phone-accent); background: none; cursor: pointer;
}
.phone-dialog button[data-style=cancel] { font-weight: 400; }
.phone-dialog button[data-style=destructive] { color: var(--phone-danger); }
.phone-dialog button:focus-visible { outline: 2px solid var(--phone-accent); outline-offset: 2px; }
/* The notice appears after a second, since most connections are back sooner. */
.phone-lost { position: fixed; z-index: 10000; inset: 0 0 auto; padding: 10px 16px; text-align: center; border-bottom: 1px solid var(--phone-line); animation: phone-appear 0s 1s both; }
@keyframes phone-appear { from { visibility: hidden; } }
`;
