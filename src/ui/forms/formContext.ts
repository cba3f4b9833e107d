import { createContext, useContext } from 'react';

/** What every element inside a form can read and do. */
export interface FormContextValue {
  values: Readonly<Record<string, unknown>>;
  /** The error text of each invalid field, whether the user has been there or not. */
  errors: Readonly<Record<string, string | undefined>>;
  touched: Readonly<Record<string, boolean>>;
  isValid: boolean;
  setFieldValue(name: string, value: unknown): void;
  setFieldTouched(name: string): void;
  /** Validates, then hands the values to the form's owner. */
  handleSubmit(): void;
}

export const FormContext = createContext<FormContextValue | null>(null);

export function useFormContext(): FormContextValue {
  const form = useContext(FormContext);
  if (!form) throw new Error('This element must lie inside an AppForm');
  return form;
}
