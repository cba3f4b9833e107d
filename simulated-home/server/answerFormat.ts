import type { Answer } from './answer.ts';

/** Ways in which another server may format the same answer. */
export interface AnswerFormat {
  /** Fields that are left out. */
  without?: string[];
  /** Whether empty lists are left out. */
  isSparse?: boolean;
  /** How to send an answer without content: as `null`, as an empty body, or with the status 204. */
  nothing?: null | '' | 204;
  /** Default values for fields that are missing in the records of a list. */
  columns?: Record<string, unknown>;
}

type Json = Record<string, unknown>;

const isObject = (value: unknown): value is Json =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

const isEmpty = (value: unknown): boolean =>
  typeof value === 'object' && Object.values(value ?? {}).every(isEmpty);

export function reformatAnswer(
  answer: Answer,
  { without = [], isSparse, nothing, columns }: AnswerFormat,
): Answer {
  const { json } = answer;
  if (nothing !== undefined && json !== undefined && isEmpty(json))
    return nothing === null
      ? { ...answer, json: null }
      : { status: nothing || answer.status, content: nothing ? undefined : '' };
  if (Array.isArray(json))
    return columns ? { ...answer, json: json.map((record) => ({ ...columns, ...record })) } : answer;
  if (!isObject(json)) return answer;
  const isNamed = ([name, value]: [string, unknown]) =>
    !without.includes(name) && !(isSparse && Array.isArray(value) && value.length === 0);
  return { ...answer, json: Object.fromEntries(Object.entries(json).filter(isNamed)) };
}
