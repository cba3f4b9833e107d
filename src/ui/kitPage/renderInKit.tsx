import type { ReactNode } from 'react';
import { createRoot, type Root } from 'react-dom/client';
import { PhoneScreen } from '#/platform/PhoneScreen';
import { KitSurroundings } from './KitSurroundings';

let root: Root | undefined;

/** Draws components for a test, in place of those of the test before. */
export function renderInKit(children: ReactNode, themeId?: string): void {
  root?.unmount();
  document.body.innerHTML = '<div id="root"></div>';
  root = createRoot(document.getElementById('root')!);
  root.render(
    <PhoneScreen>
      <KitSurroundings themeId={themeId}>{children}</KitSurroundings>
    </PhoneScreen>,
  );
}
