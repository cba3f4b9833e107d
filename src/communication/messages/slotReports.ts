import { z } from 'zod';
import { listOfReadable } from '#/core/listOfReadable';
import { number } from '#/devices/recordReader';

/** The slots that a device has in use. */
export const slotListSchema = listOfReadable(z.object({ id: number }));

/** How many those are, and how many there can be. */
export const slotCountSchema = z.object({ used: number, max: number.optional().catch(undefined) });
