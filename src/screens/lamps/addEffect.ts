import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { hasScreen } from '#/core/navigation/screenNames';
import type { EffectFamily } from './lampTabs';

/** Opens the editor of a new effect, where the app has it. */
export const getEffectAdder = (family: EffectFamily): (() => void) | undefined =>
  hasScreen(ModalRoute.ADD_EFFECT) ? () => navigate(ModalRoute.ADD_EFFECT, { [family]: true }) : undefined;
