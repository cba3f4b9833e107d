import { z } from 'zod';
import { HttpError, type Route } from '../../server/httpRouter.ts';
import { forAccount } from '../accounts/accounts.ts';
import type { Cloud } from '../cloud.ts';
import { parseBody } from '../parseBody.ts';
import { hasDuplicateTrigger, runAutomation } from './automations.ts';

const Ref = z.looseObject({
  localDeviceId: z.string(),
  cloudDeviceId: z.string().default(''),
  productId: z.string(),
});
const Service = z.looseObject({
  entityInfo: z.array(Ref).optional(),
  service: z.looseObject({ state: z.record(z.string(), z.unknown()).optional() }).optional(),
});
const days = z.array(z.number());
const timeZone = z.string().refine(isTimeZone);
const Shift = z.looseObject({ offset: z.string(), dayOfWeek: days });
const Trigger = z.looseObject({
  timer: z.looseObject({ dayOfWeek: days, hour: z.string(), minute: z.string(), timeZone }).optional(),
  sun: z
    .looseObject({
      latitude: z.number(),
      longitude: z.number(),
      timeZone,
      sunRise: Shift.optional(),
      sunSet: Shift.optional(),
    })
    .optional(),
  device: Service.optional(),
});
const Automations = z.object({
  automations: z.array(
    z.looseObject({
      id: z.string(),
      name: z.string().optional(),
      isEnabled: z.boolean().optional(),
      triggers: z.array(Trigger).optional(),
      actions: z.array(Service).optional(),
    }),
  ),
});

function isTimeZone(timeZone: string): boolean {
  try {
    return Boolean(new Intl.DateTimeFormat('en', { timeZone }));
  } catch {
    return false;
  }
}

export const automationRoutes: readonly Route<Cloud>[] = [
  {
    method: 'POST',
    path: '/automation-service',
    handle: forAccount(({ body }, { cloud, account }) => {
      const { automations } = parseBody(Automations, body);
      if (hasDuplicateTrigger(automations)) {
        const message = 'Duplicate device state trigger found';
        throw new HttpError(400, message, { statusCode: 400, message });
      }
      cloud.data.change(() => {
        account.settings.automations = automations;
      });
      return { json: { success: true } };
    }),
  },
  {
    method: 'POST',
    path: '/automation-service/webhook/:id',
    handle: forAccount(async ({ params }, { cloud, account }) => {
      const automation = account.settings.automations.find(({ id }) => String(id) === params.id);
      if (!automation) throw new HttpError(404, 'Unknown automation');
      await runAutomation(cloud, account, automation);
      return { json: { success: true } };
    }),
  },
];
