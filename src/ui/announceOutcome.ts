import { i18n } from '#/i18n/i18n';
import { announce } from '#/platform/announce';

export type Outcome = 'saved' | 'removed';

/** Announces the result of a form to screen readers. For all other users, the form just closes. */
export const announceOutcome = (outcome: Outcome): void => announce(i18n.t(`spoken:${outcome}`));
