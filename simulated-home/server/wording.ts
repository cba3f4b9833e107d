import type { Answer } from './answer.ts';

/** The same answer as another server would write it. */
export interface Wording {
  /** Members that are never named. */
  without?: string[];
  /** Lists without entries are not named. */
  isSparse?: boolean;
  /** What stands for an answer that holds nothing: `null`, no body at all, or a status that has none. */
  nothing?: null | '' | 204;
  /** The records of an answered list come from a table: whatever they lack holds this. */
  columns?: Record<string, unknown>;
}

type Json = Record<string, unknown>;

const isObject = (value: unknown): value is Json =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

const holdsNothing = (value: unknown): boolean =>
  typeof value === 'object' && Object.values(value ?? {}).every(holdsNothing);

export function reword(answer: Answer, { without = [], isSparse, nothing, columns }: Wording): Answer {
  const { json } = answer;
  if (nothing !== undefined && json !== undefined && holdsNothing(json))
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
