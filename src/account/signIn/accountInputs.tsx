/*
 * Presets PlainInput for the account forms, with a field name and the hints by which the system
 * fills in known values. The caller's props are spread last, so they replace a preset of the same
 * name.
 */
import { PlainInput, type PlainInputProps as Props } from '#/ui/forms/PlainInput';

/**
 * The name has to equal the key in the form's initial values and schema.
 */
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

/** A password field. By default, Enter submits the form, because the password is usually the form's last field. */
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
