import { isRecord } from '#/core/isRecord';
import type { Claim } from './claims';
import { type OwnChanges, type UnsafeChange, WHOLE } from './ownChanges';

/** Of a record, as the first versions of the app stored it. */
interface EarlierChange {
  kind: UnsafeChange['kind'];
  /** Marks of what each part held before. */
  parts: Record<string, string[]>;
  at: number;
  /** It had left the phone. */
  isOut?: boolean;
  /** When the cloud had taken it. */
  savedAt?: number;
}

function readChange({ kind, parts, at, isOut }: EarlierChange): UnsafeChange {
  // Nobody knows when it left: long ago.
  const claimOf = (marks: string[]): Claim => ({ marks, at, ...(isOut && { sentAt: 0 }) });
  const changed = kind === 'changed' ? parts : { [WHOLE]: [''] };
  return {
    kind,
    parts: Object.fromEntries(Object.entries(changed).map(([part, marks]) => [part, claimOf(marks)])),
  };
}

/** What the cloud had yet to take when the app was updated is still to be saved. */
export function readEarlierClaims({ unsafe, ...slice }: Record<string, unknown>): Record<string, unknown> {
  if (!isRecord(unsafe)) return slice;
  const lists = Object.entries(unsafe as OwnChanges<EarlierChange>).map(([name, changes]) => {
    const unsaved = Object.entries(changes).filter(([, { savedAt }]) => savedAt === undefined);
    return [name, Object.fromEntries(unsaved.map(([id, change]) => [id, readChange(change)]))];
  });
  return { ...slice, claims: Object.fromEntries(lists) };
}
