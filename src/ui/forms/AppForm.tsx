import { zodResolver } from '@hookform/resolvers/zod';
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { type DefaultValues, type FieldValues, type Path, useForm } from 'react-hook-form';
import { z } from 'zod';
import { joinEdit } from '#/core/joinEdit';
import type { PartRules } from '#/core/recordParts';
import { sameData } from '#/core/sameData';
import { FormContext, type FormContextValue } from './formContext';

export interface AppFormProps<Values extends FieldValues> {
  /** What is edited, as it is stored now: fields that the user has left alone follow it. */
  initialValues: Values;
  /** Which fields count as one. */
  parts?: PartRules;
  /** Gets the values as the schema leaves them, so a schema that trims a name hands it on trimmed. */
  onSubmit(values: Values): unknown;
  /** An empty text counts as missing, so `z.string('…')` is a required field with its message. */
  validationSchema?: z.ZodType;
  /** Counts the form as invalid from the start when it is; otherwise until the first change. */
  validateOnMount?: boolean;
  validateOnChange?: boolean;
  validateOnBlur?: boolean;
  children?: ReactNode;
}

const withoutEmptyTexts = (values: unknown) =>
  Object.fromEntries(Object.entries(values as object).filter(([, value]) => value !== ''));

export function AppForm<Values extends FieldValues>(props: AppFormProps<Values>) {
  const { initialValues, parts, onSubmit, validationSchema, validateOnMount = false, children } = props;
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

  // Known before the first drawing, so that a submit button doesn't change its look right after it.
  const [startsValid] = useState(() => !validateOnMount || schema.safeParse(initialValues).success);
  const [wasValidated, setWasValidated] = useState(false);
  const validate = async () => {
    await form.trigger();
    setWasValidated(true);
  };
  useEffect(() => {
    if (validateOnMount) void validate();
  }, []);

  const opened = useRef(initialValues);
  useEffect(() => {
    if (sameData(opened.current, initialValues)) return;
    const edited = form.getValues();
    const joined = joinEdit(opened.current, edited, initialValues, parts);
    opened.current = initialValues;
    for (const name of Object.keys(joined) as Path<Values>[])
      if (!sameData(edited[name], joined[name])) form.setValue(name, joined[name]);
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
