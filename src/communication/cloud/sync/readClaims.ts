import { z } from 'zod';
import { isRecord } from '#/core/isRecord';
import type { Claim } from './claims';
import { keptNames, listNames } from './homeLists';
import type { UnsafeChange } from './ownChanges';

const claim: z.ZodType<Claim> = z
  .object({
    marks: z.array(z.string()),
    at: z.number(),
    sentAt: z.number().optional(),
    takenAt: z.number().optional(),
    lostAt: z.number().optional(),
    repeats: z.number().optional(),
    hasYielded: z.boolean().optional(),
  })
  .transform((stored) => (stored.sentAt === undefined ? { ...stored, isFromEarlierRun: true } : stored));

const change: z.ZodType<UnsafeChange> = z.object({
  kind: z.enum(['new', 'changed', 'removed']),
  parts: z.record(z.string(), claim),
});

function readEach<T>(schema: z.ZodType<T>, values: unknown): Record<string, T> {
  const read = Object.entries(isRecord(values) ? values : {}).flatMap(([key, value]) => {
    const { success, data } = schema.safeParse(value);
    return success ? [[key, data]] : [];
  });
  return Object.fromEntries(read);
}

/** What this phone stands up for, as it was stored; one odd claim costs no more than itself. */
export function readClaims({
  claims,
  heard,
  untold,
  ...slice
}: Record<string, unknown>): Record<string, unknown> {
  const given = isRecord(claims) ? claims : {};
  const lists = keptNames.map((name) => [name, readEach(change, given[name])] as const);
  return {
    ...slice,
    claims: Object.fromEntries(lists.filter(([, changes]) => Object.keys(changes).length > 0)),
    heard: readEach(z.number(), heard),
    untold: listNames.filter((name) => Array.isArray(untold) && untold.includes(name)),
  };
}
