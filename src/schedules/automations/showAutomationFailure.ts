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

/** The cloud's error messages for problems that users can solve. Only these problems are explained to the user. */
export type Refusal = keyof typeof REFUSALS;

/** Shows that an automation could not be saved. The reason is also shown if it is one of `known`. */
export function showAutomationFailure(failure: unknown, known: readonly Refusal[] = []): void {
  const answer = failure instanceof RequestFailure ? failure.answer?.data : undefined;
  const message = (answer as { message?: unknown } | null | undefined)?.message;
  const reason = known.find((refusal) => refusal === message);
  const [title, text] = reason
    ? REFUSALS[reason]
    : ['automation:error:default:title', 'automation:error:default:message'];
  showDialog(i18n.t(title), i18n.t(text));
}
