import { RequestFailure } from '#/core/requests/request';
import { i18n } from '#/i18n/i18n';
import { getNetworkState } from '#/platform/network';
import { successSchema } from './cloudAnswers';
import { cloudHealthCheck } from './cloudHealthCheck';
import { type LoginContext, recheckRefusal, showLoginExpired } from './refusedLogin';

/** Failures without one of these HTTP statuses are passed on to the caller. */
const knownStatuses: ReadonlySet<number> = new Set([
  400, 401, 403, 404, 405, 406, 408, 409, 410, 412, 413, 415, 418, 422, 500, 501, 502, 503, 504, 505,
]);

/** Operations whose callers handle some of the refusals themselves. */
export type SpecialOperation = 'register' | 'changePassword' | 'setDeviceState';

function statusOf({ answer }: RequestFailure): number | undefined {
  const body = answer?.data as { statusCode?: unknown } | null | undefined;
  return Number(body?.statusCode) || answer?.status;
}

/**
 * Call this if a request gets no answer, or the live channel can't be opened. If the phone has a network, the cloud may
 * be down, so it is probed until it answers.
 */
export async function handleMissingAnswer(): Promise<void> {
  const state = await getNetworkState().catch(() => undefined);
  if (state?.isConnected) cloudHealthCheck.startUnlessRunning();
}

/** Call this if a request in the background fails. If the cloud is down, all screens show that. */
export function handleBackgroundFailure(failure: unknown): void {
  if (!(failure instanceof RequestFailure)) return;
  if (!failure.answer) void handleMissingAnswer();
  else if (failure.answer.status >= 500) cloudHealthCheck.startUnlessRunning();
}

const textOf = (status: number, part: 'title' | 'message') =>
  i18n.t([`error:${status}:${part}`, `error:default:${part}`]);

/**
 * Runs a call to the cloud. If it is refused for a reason that concerns the user, an alert is shown here, and the call
 * resolves to undefined. Callers treat that as a failure that the user already knows of.
 */
export async function callWithErrorPolicy<T>(
  call: () => Promise<T>,
  loginContext: LoginContext,
  operation?: SpecialOperation,
): Promise<T | undefined> {
  const { boundToken, readAccountToken, show } = loginContext;
  try {
    return await call();
  } catch (failure) {
    if (failure instanceof RequestFailure && !failure.answer) void handleMissingAnswer();
    const status = failure instanceof RequestFailure ? statusOf(failure) : undefined;
    if (!(failure instanceof RequestFailure) || status === undefined || !knownStatuses.has(status))
      throw failure;
    // Screens handle these refusals: the registration offers the login if the account exists, and the password screen
    // shows what was wrong.
    if (operation === 'register' && status === 409) throw failure.answer?.data;
    if (operation === 'changePassword' && status === 400)
      return successSchema.parse(failure.answer?.data) as T;
    if (status >= 500) {
      cloudHealthCheck.start();
      throw failure.message;
    }
    if (status === 401 && boundToken) {
      // The answer is too late: the user has logged out, or has logged in again with another token.
      if (readAccountToken() !== boundToken) throw failure;
      // A command to a device fails at once. Checking the login first would take so long that the command is outdated.
      if (operation === 'setDeviceState') {
        void recheckRefusal(boundToken);
        throw failure;
      }
      if (!(await recheckRefusal(boundToken))) return call();
      if (readAccountToken() === boundToken) showLoginExpired(loginContext);
      return undefined;
    }
    if (operation === 'setDeviceState') throw failure;
    show({ title: textOf(status, 'title'), message: textOf(status, 'message') });
    return undefined;
  }
}
