import type { ToastVariant } from '#/ui/alerts/toastVariants';
import type { StateChannel } from '../clients/clientOptions';
import type { CloudDeviceApi } from '../clients/cloudDeviceApi';

/** The live channel to the cloud, as far as the managers need it. */
export interface CloudChannel extends StateChannel {
  readonly connected: boolean;
  on(event: 'connect', handler: () => void): unknown;
  off(event: 'connect', handler: () => void): unknown;
}

/** What the managers are given by the app around them. */
export interface Surroundings {
  /** The cloud in the name of whoever is logged in at this moment. */
  cloudApi(): CloudDeviceApi;
  channel: CloudChannel;
  showToast(toast: { type: ToastVariant; text1: string; text2: string }): void;
}
