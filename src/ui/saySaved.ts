import { i18n } from '#/i18n/i18n';
import { announce } from '#/platform/announce';

/** A form that has saved closes without a word; whoever doesn't see that hears it. */
export const saySaved = (): void => announce(i18n.t('spoken:saved'));
