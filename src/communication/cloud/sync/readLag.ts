import { connectionTimes } from '../../connectionTimes';

/** So far the cloud's answers may be behind what it has taken. */
export const getReadLag = (): number => connectionTimes.settling / 3;

/** After that time everything that was on its way has arrived, and the cloud's answers tell of it. */
export const getLookAge = (): number => connectionTimes.settling + getReadLag();
