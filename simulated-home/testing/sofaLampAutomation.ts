import { setTimeout as sleep } from 'node:timers/promises';
import { expect } from 'vitest';
import type { AutomationCondition, AutomationTrigger } from '../cloud/cloudData.ts';
import type { TestHome } from './startTestHome.ts';

/** Switches the sofa lamp off, and stores an automation that switches it on, with 40 % of its brightness. */
export function storeAutomation(
  home: TestHome,
  trigger: AutomationTrigger,
  options: { isEnabled?: boolean; conditions?: AutomationCondition[] } = {},
): void {
  home.device('Sofa lamp').change({ status: 'off' });
  const state = { status: 'on', brightness: { percentage: 40 } };
  const actions = [{ entityInfo: [refTo(home, 'Sofa lamp')], service: { deviceType: 'light', state } }];
  const { settings } = home.cloud.storedAccount;
  settings.automations = [{ id: 'sofa', isEnabled: true, triggers: [trigger], actions, ...options }];
}

/** Returns the ids by which automations refer to a device. */
export function refTo(home: TestHome, name: string) {
  const { localDeviceId, cloudDeviceId, productId } = home.device(name).record;
  return { localDeviceId, cloudDeviceId, productId };
}

export async function expectSofaLampIsOn(home: TestHome): Promise<void> {
  await expect
    .poll(() => home.device('Sofa lamp').state)
    .toMatchObject({ status: 'on', brightness: { percentage: 40 } });
}

export async function expectSofaLampStaysOff(home: TestHome): Promise<void> {
  await sleep(100); // an automation needs less time to switch the lamp
  expect(home.device('Sofa lamp').state.status).toBe('off');
}
