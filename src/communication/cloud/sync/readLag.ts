import { connectionTimeouts } from '../../connectionTimeouts';

/** How long the cloud's answers may lack a change after it was saved. */
export const getReadLag = (): number => connectionTimeouts.settling / 3;

/** How long it takes until everything that was in flight has arrived and shows in the cloud's answers. */
export const getSettlingTime = (): number => connectionTimeouts.settling + getReadLag();
