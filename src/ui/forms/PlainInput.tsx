import { AppFormInput, type AppFormInputProps } from './AppFormInput';

export type PlainInputProps = Partial<AppFormInputProps> & { placeholder: string };

/**
 * An input for names, addresses and passwords, without autocorrection and automatic capitals. The placeholder is also
 * the field's name for screen readers. Set `submitOnEnter` on the last field of a form. In other fields, the return key
 * keeps the keyboard open, and `onSubmitEditing` has to focus the next field.
 */
export const PlainInput = (props: AppFormInputProps & PlainInputProps) => (
  <AppFormInput
    accessibilityLabel={props.placeholder}
    autoCapitalize="none"
    autoCorrect={false}
    returnKeyType={props.submitOnEnter ? 'done' : 'next'}
    submitBehavior={props.submitOnEnter ? 'blurAndSubmit' : 'submit'}
    {...props}
  />
);
