import type { TFunction } from 'i18next';
import { TIMEOUT } from '#/control/CommandQueue';
import { isRefusal, Refusal } from '#/control/routines/slotCommands';

export function describeTimerFailure(error: unknown, t: TFunction): string {
  if (isRefusal(error, Refusal.FULL)) return t('timer:error:max_count');
  if (isRefusal(error, 'unknown')) return t('error:default:title');
  if (error === TIMEOUT) return t('device:not_reachable');
  return error instanceof Error ? error.message : String(error);
}
