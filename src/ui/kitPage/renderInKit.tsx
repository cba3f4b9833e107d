import type { ReactNode } from 'react';
import { PhoneScreen } from '#/platform/PhoneScreen';
import { drawPage } from '#/platform/testing/drawPage';
import { KitSurroundings } from './KitSurroundings';

/** Draws components for a test, in place of those of the test before. They listen when this returns. */
export const renderInKit = (children: ReactNode, themeId?: string): void =>
  drawPage(
    <PhoneScreen>
      <KitSurroundings themeId={themeId}>{children}</KitSurroundings>
    </PhoneScreen>,
  );
