import { callPhone } from './phoneLink';

/** Whether another app is installed, by its package name. This can change while this app runs. */
export const isInstalled = (packageName: string): Promise<boolean> => callPhone('isInstalled', packageName);
