import { ageOf } from '#/core/time';
import { connectionTimes } from '../../connectionTimes';

/** What this phone says of one part of a record, because its user has changed that. */
export interface Claim {
  /** Marks of what the part held before, the latest last. */
  marks: string[];
  /** The number of the latest change, so that one made during an upload still counts as unsaved. */
  at: number;
  /** When it left this phone for the first time, by its clock: others may know it since then. */
  sentAt?: number;
  /** When the upload left that the cloud has taken; absent while it has to be saved, for the first time or again. */
  takenAt?: number;
  /** When a list first lacked it after that. */
  lostAt?: number;
  /**
   * The app was closed before it had noted that it has left this phone, if it has. Others may have told devices
   * what held before.
   */
  isFromEarlierRun?: boolean;
  /** How often it had to be saved again. */
  repeats?: number;
  /** Another phone's version holds, which may have given way as well: the next look at the cloud tells. */
  hasYielded?: boolean;
}

/** So far the cloud's answers may be behind what it has taken. */
export const getReadLag = (): number => connectionTimes.settling / 3;

/** After that time everything that was on its way has arrived, and the cloud's answers tell of it. */
export const getLookAge = (): number => connectionTimes.settling + getReadLag();

/** Tells when the cloud was asked for a list; nothing for one that another phone has told. */
export type AskedAt = number | undefined;

/** The cloud still holds it after everything that was on its way has arrived. */
export const isSafe = ({ takenAt }: Claim, askedAt: AskedAt): boolean =>
  askedAt !== undefined && takenAt !== undefined && ageOf(takenAt, askedAt) >= getLookAge();

/**
 * What a list can say against a claim. Nothing while it may have been written in ignorance, and
 * everything later on; in doubt, only what was not there before the change. Another phone's word is news
 * for the screen, and speaks against nothing.
 */
export function standingOf(
  { hasYielded, isFromEarlierRun, sentAt, takenAt, lostAt }: Claim,
  askedAt?: AskedAt,
): 'firm' | 'doubtful' | 'over' {
  if (hasYielded) return 'over';
  if (askedAt === undefined) return 'firm';
  if (sentAt === undefined) return isFromEarlierRun ? 'doubtful' : 'firm';
  // A look at the cloud may begin later than planned.
  const patience = getLookAge() + getReadLag();
  if (ageOf(takenAt ?? lostAt ?? sentAt, askedAt) < patience) return 'firm';
  return (takenAt ?? lostAt) === undefined ? 'doubtful' : 'over';
}
