import { z } from 'zod';
import { listOfValid } from '#/core/listOfValid';
import { number } from '#/devices/recordReader';

/** The routine slots that a device uses. */
export const slotListSchema = listOfValid(z.object({ id: number }));

export const slotCountSchema = z.object({ used: number, max: number.optional().catch(undefined) });
