import { i18n } from '#/i18n/i18n';
import { announce } from '#/platform/announce';

/** What has become of that which a form is about. */
export type Outcome = 'saved' | 'removed';

/** A form that is done closes without a word; whoever doesn't see that hears it. */
export const sayDone = (outcome: Outcome): void => announce(i18n.t(`spoken:${outcome}`));
