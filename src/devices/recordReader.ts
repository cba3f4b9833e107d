import { z } from 'zod';
import { canBecomeText } from '#/core/canBecomeText';
import { isRecord } from '#/core/isRecord';
import { nonNullable } from '#/core/lists';
import { sameData } from '#/core/sameData';

/*
 * Records come from the cloud and from the phone's storage, where other versions of the app, and
 * slips, have written them. Each kind of record has a table of its fields; a field that a type
 * gains wants its line there.
 */

/** Texts and numbers that stand for each other are put right. */
export const text = z.union([z.string(), z.number().transform(String)]);
/** No map of records can hold an entry under the second one. */
export const id = text.refine((value) => value !== '' && value !== '__proto__');
export const number = z.union([
  z.number(),
  z
    .string()
    .regex(/^-?\d+(\.\d+)?$/)
    .transform(Number),
]);
export const flag = z.boolean();
/** What the app reads of them, it takes as it comes. */
export const fields = z.looseObject({}).refine(canBecomeText);

/** A list that is not there is empty; the nulls are what a phone leaves for things it no longer found. */
export const listOf = <T extends z.ZodType>(entry: T) =>
  z.preprocess((list) => (Array.isArray(list) ? list.filter(nonNullable) : (list ?? [])), z.array(entry));

interface FieldRule {
  schema: z.ZodType;
  /** What stands in the place of a value that makes no sense; without it, nobody can use the record. */
  instead?: { value: unknown };
}

export const needed = (schema: z.ZodType): FieldRule => ({ schema });
export const optional = (schema: z.ZodType, value?: unknown): FieldRule => ({
  schema: schema.optional(),
  instead: { value },
});

/** A value of the record that the app does not use, perhaps one that only newer apps know. */
export interface OddValue {
  given: unknown;
  /** What the app sees in its place. */
  shown: unknown;
}

export interface ReadRecord<R> {
  /** With the fields that this app does not know. */
  record: R;
  oddValues: Record<string, OddValue>;
}

export type RecordReader<R> = (value: unknown) => ReadRecord<R> | undefined;

/** Answers a function that reads one record, or answers nothing for one that nobody can use. */
export function createRecordReader<R extends object>(
  rules: Record<keyof Required<R>, FieldRule>,
): RecordReader<R> {
  const entries = Object.entries<FieldRule>(rules);
  return (value) => {
    if (!isRecord(value)) return undefined;
    const record = { ...value };
    const oddValues: Record<string, OddValue> = {};
    for (const [name, { schema, instead }] of entries) {
      const given = value[name];
      const { success, data: shown = instead?.value } = schema.safeParse(given ?? undefined);
      if (!success && !instead) return undefined;
      if (sameData(shown, given)) continue;
      if (shown === undefined) delete record[name];
      else record[name] = shown;
      if (!success || given === undefined) oddValues[name] = { given, shown };
    }
    return { record: record as R, oddValues };
  };
}

/** The readable ones of a stored list. */
export const readAll = <R>(read: RecordReader<R>, values: readonly unknown[]): R[] =>
  values.flatMap((value) => read(value)?.record ?? []);
