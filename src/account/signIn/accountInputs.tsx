import { AppFormInput, type AppFormInputProps } from '#/ui/forms/AppFormInput';

type Props = Partial<AppFormInputProps> & { placeholder: string };

/** Its placeholder is also its name, and the phone leaves what is typed alone. */
const PlainInput = (props: AppFormInputProps & Props) => (
  <AppFormInput
    accessibilityLabel={props.placeholder}
    autoCapitalize="none"
    autoCorrect={false}
    returnKeyType="next"
    submitBehavior="submit"
    {...props}
  />
);

export const FirstNameInput = (props: Props) => (
  <PlainInput name="firstName" autoComplete="given-name" textContentType="givenName" {...props} />
);

export const LastNameInput = (props: Props) => (
  <PlainInput name="lastName" autoComplete="family-name" textContentType="familyName" {...props} />
);

export const EmailInput = (props: Props) => (
  <PlainInput
    name="email"
    keyboardType="email-address"
    autoComplete="email"
    textContentType="emailAddress"
    {...props}
  />
);

/** The last field of its form: the keyboard's key submits it. */
export const PasswordInput = ({ isNew = false, ...props }: Props & { isNew?: boolean }) => (
  <PlainInput
    name="password"
    secureTextEntry
    submitOnEnter
    returnKeyType="done"
    submitBehavior="blurAndSubmit"
    autoComplete={isNew ? 'new-password' : 'current-password'}
    textContentType={isNew ? 'newPassword' : 'password'}
    {...props}
  />
);
