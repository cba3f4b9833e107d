import { createContext, type ReactNode, useContext } from 'react';
import { showDialog } from '#/platform/dialogs';

export const AlertType = { SUCCESS: 'success', ERROR: 'error', WARN: 'warn', INFO: 'info' } as const;
export type AlertType = (typeof AlertType)[keyof typeof AlertType];

export interface AlertRequest {
  title: string;
  message: string;
  onPress?(): void;
  /** Only documents what the caller means. All types look the same. */
  type?: AlertType;
}

interface Alerts {
  /** Shows a dialog with an "OK" button, and returns immediately. */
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
