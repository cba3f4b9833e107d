import type { ToastVariant } from '#/ui/alerts/toastVariants';
import type { StateChannel } from '../clients/clientOptions';
import type { CloudDeviceApi } from '../clients/cloudDeviceApi';

export interface CloudChannel extends StateChannel {
  readonly connected: boolean;
  on(event: 'connect', handler: () => void): unknown;
  off(event: 'connect', handler: () => void): unknown;
}

export interface ManagerDependencies {
  /** Returns the cloud's API for the user who is logged in at the moment. */
  cloudApi(): CloudDeviceApi;
  channel: CloudChannel;
  showToast(toast: { type: ToastVariant; text1: string; text2: string }): void;
}
