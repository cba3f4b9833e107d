import { zodResolver } from '@hookform/resolvers/zod';
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { type DefaultValues, type FieldValues, type Path, useForm } from 'react-hook-form';
import { z } from 'zod';
import { isDeepEqual } from '#/core/isDeepEqual';
import { mergeEdit } from '#/core/mergeEdit';
import type { PartRules } from '#/core/recordParts';
import { FormContext, type FormContextValue } from './formContext';

export interface AppFormProps<Values extends FieldValues> {
  /** The stored values. If they change while the form is open, fields that the user hasn't edited are updated. */
  initialValues: Values;
  /** Defines which fields belong together, and are updated or kept as a whole. */
  mergeRules?: PartRules;
  /** Receives the values after the schema's transformations. Names are already trimmed, for example. */
  onSubmit(values: Values): unknown;
  /** Empty texts count as missing, so `z.string('…')` is a required field with that error message. */
  validationSchema?: z.ZodType;
  /** Validates the form when it opens. By default, it counts as valid until it is validated for the first time. */
  validateOnMount?: boolean;
  validateOnChange?: boolean;
  validateOnBlur?: boolean;
  children?: ReactNode;
}

const withoutEmptyTexts = (values: unknown) =>
  Object.fromEntries(Object.entries(values as object).filter(([, value]) => value !== ''));

export function AppForm<Values extends FieldValues>(props: AppFormProps<Values>) {
  const { initialValues, onSubmit, validationSchema, validateOnMount = false, children } = props;
  const { validateOnChange = true, validateOnBlur = true } = props;

  const schema = useMemo(
    () => z.preprocess(withoutEmptyTexts, validationSchema ?? z.looseObject({})) as z.ZodType<Values, Values>,
    [validationSchema],
  );
  const form = useForm<Values>({
    defaultValues: initialValues as DefaultValues<Values>,
    resolver: zodResolver(schema),
    shouldFocusError: false,
  });
  const { errors, touchedFields, submitCount } = form.formState;
  const values = form.watch();

  // Computed before the first render, so that the submit button doesn't change right after it.
  const [startsValid] = useState(() => !validateOnMount || schema.safeParse(initialValues).success);
  const [wasValidated, setWasValidated] = useState(false);
  const validate = async () => {
    await form.trigger();
    setWasValidated(true);
  };
  useEffect(() => {
    if (validateOnMount) void validate();
  }, []);

  const lastInitialValues = useRef(initialValues);
  useEffect(() => {
    if (isDeepEqual(lastInitialValues.current, initialValues)) return;
    const edited = form.getValues();
    const merged = mergeEdit(lastInitialValues.current, edited, initialValues, props.mergeRules);
    lastInitialValues.current = initialValues;
    for (const name of Object.keys(merged) as Path<Values>[])
      if (!isDeepEqual(edited[name], merged[name])) form.setValue(name, merged[name]);
    if (validateOnMount) void validate();
  });

  const context: FormContextValue = {
    values,
    errors: Object.fromEntries(
      Object.entries(errors).map(([name, error]) => [name, error?.message as string | undefined]),
    ),
    touched: Object.fromEntries(
      Object.keys(values).map((name) => [name, submitCount > 0 || Boolean(touchedFields[name as never])]),
    ),
    isValid: wasValidated || submitCount > 0 ? Object.keys(errors).length === 0 : startsValid,
    setFieldValue(name, value) {
      form.setValue(name as Path<Values>, value as never, { shouldDirty: true });
      if (validateOnChange) void validate();
    },
    setFieldTouched(name) {
      const field = name as Path<Values>;
      form.setValue(field, form.getValues(field), { shouldTouch: true });
      if (validateOnBlur) void validate();
    },
    handleSubmit() {
      void form.handleSubmit((parsed) => onSubmit({ ...form.getValues(), ...parsed }))();
    },
  };

  return <FormContext value={context}>{children}</FormContext>;
}
