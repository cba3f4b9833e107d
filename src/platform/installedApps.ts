import { callPhone } from './phoneLink';

/** Whether another app is installed. This can change while this app runs. */
export const isInstalled = (packageName: string): Promise<boolean> => callPhone('isInstalled', packageName);
