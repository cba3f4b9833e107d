import { RequestFailure } from '#/core/requests/request';
import { i18n } from '#/i18n/i18n';
import { showDialog } from '#/platform/dialogs';

const REFUSALS = {
  'Duplicate device state trigger found': [
    'automation:triggers:error:duplicate_trigger_title',
    'automation:triggers:error:duplicate_trigger',
  ],
  'ThrottlerException: Too Many Requests': ['error:429:title', 'error:429:message'],
} as const;

/** Refusals that the user can do something about. */
export type Refusal = keyof typeof REFUSALS;

/** Tells the user that automations could not be saved, and why if it is among the `known` reasons. */
export function showAutomationFailure(failure: unknown, known: readonly Refusal[] = []): void {
  const answer = failure instanceof RequestFailure ? failure.answer?.data : undefined;
  const message = (answer as { message?: unknown } | null | undefined)?.message;
  const reason = known.find((refusal) => refusal === message);
  const [title, text] = reason
    ? REFUSALS[reason]
    : ['automation:error:default:title', 'automation:error:default:message'];
  showDialog(i18n.t(title), i18n.t(text));
}
