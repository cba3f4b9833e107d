/*
 * Presets a red outline, which the caller's props can still override.
 */
import { AppConfirmationButton, type AppConfirmationButtonProps } from './AppConfirmationButton';

export const AppHeaderRemoveButton = (props: AppConfirmationButtonProps) => (
  <AppConfirmationButton outline red {...props} />
);
