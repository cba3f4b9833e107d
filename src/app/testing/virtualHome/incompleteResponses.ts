import type { SettingsDocument } from '../../../../simulated-home/cloud/cloudData';
import { changeResponses, withEmptyLists } from './interceptRequests';
import { cloud } from './virtualUsers';

/*
 * The cloud still has the whole home, but its responses lack a part. Each function returns another one, which makes the
 * responses complete again.
 */

export const leaveOutDevice = (name: string): (() => void) =>
  changeResponses(cloud, '/settings', (settings: SettingsDocument) => ({
    ...settings,
    devices: settings.devices.filter((device) => device.name !== name),
  }));

export const returnEmptyHome = (): (() => void) => changeResponses(cloud, '/settings', withEmptyLists);

export const returnNoEffects = (): (() => void) => changeResponses(cloud, '/effects', () => []);
