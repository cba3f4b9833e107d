import { z } from 'zod';
import { canBecomeText } from '#/core/canBecomeText';
import { isDeepEqual } from '#/core/isDeepEqual';
import { isRecord } from '#/core/isRecord';
import { nonNullable } from '#/core/lists';

/*
 * Reads records from the cloud and from the phone's storage. Some were written by other versions of the app, and some
 * contain mistakes. Each kind of record has a table of its fields. If a type gets a new field, add it to the table.
 */

/** Also accepts a number, and converts it to text. */
export const text = z.union([z.string(), z.number().transform(String)]);
/** "__proto__" isn't a valid id, because objects that store records by id can't have such a key. */
export const id = text.refine((value) => value !== '' && value !== '__proto__');
/** Also accepts text such as "12.5", and converts it to a number. */
export const number = z.union([
  z.number(),
  z
    .string()
    .regex(/^-?\d+(\.\d+)?$/)
    .transform(Number),
]);
export const flag = z.boolean();
/** An object with any fields. It is invalid if a value in it can't be converted to text. */
export const fields = z.looseObject({}).refine(canBecomeText);

/** Treats a missing list as empty, and skips nulls, which phones store in place of missing records. */
export const listOf = <T extends z.ZodType>(entry: T) =>
  z.preprocess((list) => (Array.isArray(list) ? list.filter(nonNullable) : (list ?? [])), z.array(entry));

interface FieldRule {
  schema: z.ZodType;
  /** Replaces a missing or invalid value. Without a fallback, an invalid value makes the whole record unusable. */
  fallback?: { value: unknown };
}

export const required = (schema: z.ZodType): FieldRule => ({ schema });
export const optional = (schema: z.ZodType, value?: unknown): FieldRule => ({
  schema: schema.optional(),
  fallback: { value },
});

/** A missing or invalid value that the app replaces. It may be valid for newer versions of the app. */
export interface OddValue {
  given: unknown;
  /** The value that the app uses instead. */
  shown: unknown;
}

export interface ReadRecord<R> {
  /** Includes fields that this app doesn't know. */
  record: R;
  oddValues: Record<string, OddValue>;
}

export type RecordReader<R> = (value: unknown) => ReadRecord<R> | undefined;

export function createRecordReader<R extends object>(
  rules: Record<keyof Required<R>, FieldRule>,
): RecordReader<R> {
  const entries = Object.entries<FieldRule>(rules);
  return (value) => {
    if (!isRecord(value)) return undefined;
    const record = { ...value };
    const oddValues: Record<string, OddValue> = {};
    for (const [name, { schema, fallback }] of entries) {
      const given = value[name];
      const { success, data: shown = fallback?.value } = schema.safeParse(given ?? undefined);
      if (!success && !fallback) return undefined;
      if (isDeepEqual(shown, given)) continue;
      if (shown === undefined) delete record[name];
      else record[name] = shown;
      if (!success || given === undefined) oddValues[name] = { given, shown };
    }
    return { record: record as R, oddValues };
  };
}

/** Returns the readable records in a list. */
export const readAll = <R>(read: RecordReader<R>, values: readonly unknown[]): R[] =>
  values.flatMap((value) => read(value)?.record ?? []);
