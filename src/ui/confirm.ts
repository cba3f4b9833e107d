import { i18n } from '#/i18n/i18n';
import { answerDialog, showDialog } from '#/platform/dialogs';

/** The id of the last question. There is only one at a time, because a question covers the app. */
let openQuestionId: number | undefined;

/**
 * Asks a yes-or-no question. Closing it without an answer counts as no. Use "destructive" for actions that can't be
 * undone. The dialog then opens with the focus on "No", so that holding Enter for too long doesn't confirm.
 */
export function confirm(
  title: string,
  message: string | undefined,
  onYes: () => void,
  style?: 'destructive',
): void {
  openQuestionId = showDialog(title, message, [
    { text: i18n.t('common:no'), style: 'cancel' },
    { text: i18n.t('common:yes'), onPress: onYes, style },
  ]);
}

/** Closes the question without an answer, for example because its subject has been removed. */
export function dismissQuestion(): void {
  if (openQuestionId !== undefined) answerDialog(openQuestionId);
}
