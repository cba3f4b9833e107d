/*
 * A button that asks first: a press calls `confirm`, and the caller's `onPress` runs only from the
 * callback given to it, with the event of that press.
 */
import { Button, type ButtonProps } from './Button';
import { confirm } from './confirm';

export interface ConfirmationButtonProps extends ButtonProps {
  confirmationTitle: string;
  confirmationMessage?: string;
}

export const ConfirmationButton = ({
  confirmationTitle,
  confirmationMessage,
  onPress,
  ...button
}: ConfirmationButtonProps) => (
  <Button
    {...button}
    onPress={(event) => confirm(confirmationTitle, confirmationMessage, () => onPress?.(event))}
  />
);
