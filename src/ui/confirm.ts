import { i18n } from '#/i18n/i18n';
import { answerDialog, showDialog } from '#/platform/dialogs';

/** It covers the app, so there is one at most. */
let question: number | undefined;

/**
 * Asks yes or no; leaving the question without an answer counts as no. The yes to something that
 * cannot be undone is destructive: it must be chosen, an Enter held too long doesn't give it.
 */
export function confirm(
  title: string,
  message: string | undefined,
  onYes: () => void,
  style?: 'destructive',
): void {
  question = showDialog(title, message, [
    { text: i18n.t('common:no'), style: 'cancel' },
    { text: i18n.t('common:yes'), onPress: onYes, style },
  ]);
}

/** Closes the question without an answer, when what it was about is gone. */
export function withdrawQuestion(): void {
  if (question !== undefined) answerDialog(question);
}
