import { ownEntry } from '#/core/ownEntry';

/** Replaces one field of an editor's record. */
export interface FieldAction {
  type: string;
  payload: unknown;
}

export type FieldDispatch = (action: FieldAction) => void;

/** A record's reducer, and the maker of its actions, from the field that each type of action sets. */
export const fieldsOf =
  <State extends object>() =>
  <const Fields extends Record<string, keyof State>>(fields: Fields) => ({
    reducer(state: State, { type, payload }: FieldAction): State {
      const field = ownEntry<keyof State>(fields, type);
      return field === undefined ? state : { ...state, [field]: payload };
    },
    actionOf:
      <Type extends keyof Fields & string>(type: Type) =>
      (payload: State[Fields[Type]]): FieldAction => ({ type, payload }),
  });
