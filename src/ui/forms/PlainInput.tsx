import { AppFormInput, type AppFormInputProps } from './AppFormInput';

export type PlainInputProps = Partial<AppFormInputProps> & { placeholder: string };

/**
 * For names, addresses and passwords: the phone's keyboard leaves them as they are typed. The placeholder is also the
 * field's name; the keyboard's key submits the form from its last field, and leads on from the others.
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
