import { callPhone } from './phoneLink';

/** Whether another app is on the phone, by the name of its package. That can change while this app runs. */
export const isInstalled = (packageName: string): Promise<boolean> => callPhone('isInstalled', packageName);
