import { createContext, type ReactNode, useContext } from 'react';
import { showDialog } from '#/platform/dialogs';

export const AlertType = { SUCCESS: 'success', ERROR: 'error', WARN: 'warn', INFO: 'info' } as const;
export type AlertType = (typeof AlertType)[keyof typeof AlertType];

export interface AlertRequest {
  title: string;
  message: string;
  onPress?(): void;
  /** Says what the caller means; every kind looks the same. */
  type?: AlertType;
}

interface Alerts {
  /** Returns at once; the dialog stays until its "OK" is pressed. */
  show(request: AlertRequest): void;
}

const AlertContext = createContext<Alerts>({ show: () => {} });

const alerts: Alerts = {
  show: ({ title, message, onPress }) => showDialog(title, message, [{ text: 'OK', onPress }]),
};

export const AlertProvider = ({ children }: { children: ReactNode }) => (
  <AlertContext value={alerts}>{children}</AlertContext>
);

export const useAlert = (): Alerts => useContext(AlertContext);
