import { useTranslation } from 'react-i18next';
import { ConfirmationButton, type ConfirmationButtonProps } from '../ConfirmationButton';
import { useFormContext } from './formContext';

export interface AppConfirmationButtonProps extends Omit<ConfirmationButtonProps, 'confirmationTitle'> {
  /** The field whose value is the question's title. */
  name: string;
}

export function AppConfirmationButton({ name, ...button }: AppConfirmationButtonProps) {
  const { t } = useTranslation();
  const value = useFormContext().values[name];
  return <ConfirmationButton confirmationTitle={String(value || t('common:confirm'))} {...button} />;
}
