import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { hasScreen } from '#/core/navigation/screenNames';
import type { EffectFamily } from './lampTabs';

/** Returns a function that opens the editor for a new effect. Returns undefined if the app has no editor. */
export const getEffectEditorOpener = (family: EffectFamily): (() => void) | undefined =>
  hasScreen(ModalRoute.ADD_EFFECT) ? () => navigate(ModalRoute.ADD_EFFECT, { [family]: true }) : undefined;
