import { PlainInput, type PlainInputProps as Props } from '#/ui/forms/PlainInput';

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

/** By default, this is the last field of a form, so the keyboard's submit key submits the form. */
export const PasswordInput = ({ isNew = false, ...props }: Props & { isNew?: boolean }) => (
  <PlainInput
    name="password"
    secureTextEntry
    submitOnEnter
    autoComplete={isNew ? 'new-password' : 'current-password'}
    textContentType={isNew ? 'newPassword' : 'password'}
    {...props}
  />
);
