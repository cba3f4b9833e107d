import { RequestFailure } from '#/core/requests/request';
import { i18n } from '#/i18n/i18n';
import { getNetworkState } from '#/platform/network';
import { successSchema } from './cloudAnswers';
import { cloudHealthCheck } from './cloudHealthCheck';
import { isRefusedAgain, type LoginSurroundings, tellRefusedLogin } from './refusedLogin';

/** The answers that the app has something to say about; every other failure is the caller's affair. */
const knownStatuses: ReadonlySet<number> = new Set([
  400, 401, 403, 404, 405, 406, 408, 409, 410, 412, 413, 415, 418, 422, 500, 501, 502, 503, 504, 505,
]);

/** Operations of which some refusals belong to their callers. */
export type SpecialOperation = 'register' | 'changePassword' | 'setDeviceState';

function statusOf({ answer }: RequestFailure): number | undefined {
  const body = answer?.data as { statusCode?: unknown } | null | undefined;
  return Number(body?.statusCode) || answer?.status;
}

/** No answer, or no live channel: with a network around the phone, it is the cloud that is away. */
export async function noteSilence(): Promise<void> {
  const state = await getNetworkState().catch(() => undefined);
  if (state?.isConnected) cloudHealthCheck.startUnlessRunning();
}

/** For what runs in the background: a cloud that is away shows on every screen. */
export function noteTrouble(failure: unknown): void {
  if (!(failure instanceof RequestFailure)) return;
  if (!failure.answer) void noteSilence();
  else if (failure.answer.status >= 500) cloudHealthCheck.startUnlessRunning();
}

const textOf = (status: number, part: 'title' | 'message') =>
  i18n.t([`error:${status}:${part}`, `error:default:${part}`]);

/**
 * Runs a call to the cloud. A refusal that concerns the user is shown once, here: the call then
 * completes with nothing, which callers take for a failure that the user knows of.
 */
export async function callWithErrorPolicy<T>(
  call: () => Promise<T>,
  surroundings: LoginSurroundings,
  operation?: SpecialOperation,
): Promise<T | undefined> {
  const { boundToken, readAccountToken, show } = surroundings;
  try {
    return await call();
  } catch (failure) {
    if (failure instanceof RequestFailure && !failure.answer) void noteSilence();
    const status = failure instanceof RequestFailure ? statusOf(failure) : undefined;
    if (!(failure instanceof RequestFailure) || status === undefined || !knownStatuses.has(status))
      throw failure;
    // The registration screen offers the login; the password screen tells what was wrong.
    if (operation === 'register' && status === 409) throw failure.answer?.data;
    if (operation === 'changePassword' && status === 400)
      return successSchema.parse(failure.answer?.data) as T;
    if (status >= 500) {
      cloudHealthCheck.start();
      throw failure.message;
    }
    if (status === 401 && boundToken) {
      // A late answer to a user who has left, or come back with another token, concerns nobody.
      if (readAccountToken() !== boundToken) throw failure;
      // An order is late by then; it has failed at once.
      if (operation === 'setDeviceState') {
        void isRefusedAgain(boundToken);
        throw failure;
      }
      if (!(await isRefusedAgain(boundToken))) return call();
      if (readAccountToken() === boundToken) tellRefusedLogin(surroundings);
      return undefined;
    }
    if (operation === 'setDeviceState') throw failure;
    show({ title: textOf(status, 'title'), message: textOf(status, 'message') });
    return undefined;
  }
}
