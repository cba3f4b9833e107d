import { ownEntry } from '#/core/ownEntry';

export interface FieldAction {
  type: string;
  payload: unknown;
}

export type FieldDispatch = (action: FieldAction) => void;

/** Creates a reducer and its action creators. `fields` maps each action type to the field that it sets. */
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
