import { createContext, useContext } from 'react';

export interface FormContextValue {
  values: Readonly<Record<string, unknown>>;
  /** The error text of each invalid field, even if the user hasn't been in that field yet. */
  errors: Readonly<Record<string, string | undefined>>;
  touched: Readonly<Record<string, boolean>>;
  isValid: boolean;
  setFieldValue(name: string, value: unknown): void;
  setFieldTouched(name: string): void;
  /** Validates the form, and passes the values to its `onSubmit` if they are valid. */
  handleSubmit(): void;
}

export const FormContext = createContext<FormContextValue | null>(null);

export function useFormContext(): FormContextValue {
  const form = useContext(FormContext);
  if (!form) throw new Error('This component must be inside an AppForm');
  return form;
}
