import type { ReactNode } from 'react';
import { PhoneScreen } from '#/platform/PhoneScreen';
import { drawPage } from '#/platform/testing/drawPage';
import { KitProviders } from './KitProviders';

/** Renders components for a test, and removes the previous ones. All listeners are attached when this returns. */
export const renderInKit = (children: ReactNode, themeId?: string): void =>
  drawPage(
    <PhoneScreen>
      <KitProviders themeId={themeId}>{children}</KitProviders>
    </PhoneScreen>,
  );
