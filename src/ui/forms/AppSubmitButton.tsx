import { Button, type ButtonProps } from '../Button';
import { useFormContext } from './formContext';

interface AppSubmitButtonProps extends Omit<ButtonProps, 'onPress' | 'loading'> {
  disableWhenInvalid?: boolean;
  /** Whether the submission is still running. The form itself has no information about that. */
  isSubmitting?: boolean;
}

export function AppSubmitButton({
  disableWhenInvalid,
  disabled,
  isSubmitting,
  ...button
}: AppSubmitButtonProps) {
  const { isValid, handleSubmit } = useFormContext();
  return (
    <Button
      {...button}
      loading={isSubmitting}
      disabled={disabled || (disableWhenInvalid && !isValid)}
      onPress={handleSubmit}
    />
  );
}
