import { encodeAsSegment } from '#/core/requests/requestPath';
import type { Automation } from '#/devices/schedules/automation';
import { completeSettings } from '../document/settingsRecords';
import { requestFromCloud } from './requestFromCloud';

/** The cloud's service that runs the user's automations. Each save sends all of them. */
export const AutomationService = {
  saveAutomation: (token: string, data: { automations: Automation[] }): Promise<unknown> =>
    requestFromCloud(token, 'POST', '/automation-service', { body: completeSettings(token, data) }),

  runAutomation: (token: string, { id }: Pick<Automation, 'id'>): Promise<unknown> =>
    requestFromCloud(token, 'POST', `/automation-service/webhook/${encodeAsSegment(String(id))}`),
};
