/*
 * Connects a text input to one field of the surrounding form: value, error and touched state come
 * from the context, and typing or leaving the input reports back under the same `name`. Other
 * props are spread last, so a caller's `onBlur` replaces the form's.
 */
import type { TextInputProps } from 'react-native';
import { Input, type InputProps } from '../Input';
import { useFormContext } from './formContext';

export interface AppFormInputProps extends InputProps {
  name: string;
  /** Whether the keyboard's return key submits the form if it is valid. */
  submitOnEnter?: boolean;
}

export function AppFormInput({
  name,
  submitOnEnter,
  onSubmitEditing,
  editable = true,
  ...rest
}: AppFormInputProps) {
  const form = useFormContext();
  const submit: TextInputProps['onSubmitEditing'] = (event) => {
    onSubmitEditing?.(event);
    // A form that hasn't been validated yet can count as valid here, but `handleSubmit` validates
    // it before it submits.
    if (submitOnEnter && form.isValid) form.handleSubmit();
  };
  return (
    <Input
      value={String(form.values[name] ?? '')}
      touched={form.touched[name]}
      errors={form.errors[name]}
      onChangeText={(text) => form.setFieldValue(name, text)}
      onBlur={() => form.setFieldTouched(name)}
      onSubmitEditing={submit}
      editable={editable}
      {...rest}
    />
  );
}
