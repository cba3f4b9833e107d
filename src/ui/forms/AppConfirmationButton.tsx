/*
 * Puts the current value of a form field into the title of a confirmation dialog, so the title
 * follows the user's edits.
 */
import { useTranslation } from 'react-i18next';
import { ConfirmationButton, type ConfirmationButtonProps } from '../ConfirmationButton';
import { useFormContext } from './formContext';

export interface AppConfirmationButtonProps extends Omit<ConfirmationButtonProps, 'confirmationTitle'> {
  /** The name of the form field that contains the dialog's title. */
  name: string;
}

export function AppConfirmationButton({ name, ...button }: AppConfirmationButtonProps) {
  const { t } = useTranslation();
  const value = useFormContext().values[name];
  // With `??`, an empty text would stay as an empty title. `String` turns a number such as 2 into
  // "2".
  return <ConfirmationButton confirmationTitle={String(value || t('common:confirm'))} {...button} />;
}
