import type { Automation, EntityInfo } from '#/devices/schedules/automation';
import type { cloudDeviceIdUpdateSignal } from './syncSignals';

type CloudIds = ReturnType<typeof cloudDeviceIdUpdateSignal>['payload'];

const getUpdatedEntityInfos = (
  entityInfo: EntityInfo[],
  { localDeviceId, cloudDeviceId }: CloudIds,
): EntityInfo[] =>
  entityInfo.map((entity) =>
    entity.localDeviceId === localDeviceId ? { ...entity, cloudDeviceId } : entity,
  );

export const withCloudId = (automation: Automation, ids: CloudIds): Automation => ({
  ...automation,
  actions: automation.actions.map((action) => ({
    ...action,
    entityInfo: getUpdatedEntityInfos(action.entityInfo, ids),
  })),
  triggers: automation.triggers.map((trigger) =>
    trigger.device?.entityInfo
      ? {
          ...trigger,
          device: { ...trigger.device, entityInfo: getUpdatedEntityInfos(trigger.device.entityInfo, ids) },
        }
      : trigger,
  ),
});
