import { vi } from 'vitest';
import { AutomationService } from '#/communication/cloud/api/automationService';
import { cloudService } from '#/communication/cloud/api/cloudService';
import { sleep } from '#/core/time';
import type { Automation } from '#/devices/schedules/automation';
import { automationActions } from '#/devices/schedules/automationsSlice';
import { openTestHome } from './openTestHome';

/** Opens a home with these automations, which the app and the cloud know. They are switched on. */
export function openHomeWithAutomations(...ids: string[]) {
  const home = openTestHome();
  for (const id of ids) home.store.dispatch(automationActions.addAutomation(createAutomation(id)));
  return { ...home, cloud: new AutomationCloud(ids), listInApp: () => describeList(getAutomations(home)) };
}

const getAutomations = ({ store }: ReturnType<typeof openTestHome>) =>
  Object.values(store.getState().automations);

/** Simulates the cloud's list of automations. Lists are described as "porch on, hall off". */
class AutomationCloud {
  /** All lists that the app has sent, including refused ones. */
  readonly receivedLists: string[] = [];
  /** How long the cloud takes to store a list. */
  secondsToStore = 0;
  isDown = false;
  #refusesNextList = false;
  #automations: readonly Automation[];

  constructor(ids: string[]) {
    this.#automations = ids.map(createAutomation);
    vi.spyOn(cloudService, 'syncDataFromCloud').mockImplementation(async () => {
      if (this.isDown) throw new Error('the cloud is down');
      return { configuration: {}, automations: [...this.#automations] };
    });
    vi.spyOn(AutomationService, 'saveAutomation').mockImplementation(async (_token, { automations }) => {
      this.receivedLists.push(describeList(automations));
      const isRefused = this.#refusesNextList;
      this.#refusesNextList = false;
      if (isRefused) throw new Error('refused');
      if (this.secondsToStore > 0) await sleep(this.secondsToStore * 1000);
      this.#automations = automations;
    });
  }

  refuseNextList(): void {
    this.#refusesNextList = true;
  }

  /** Replaces the list by one from another phone, in which these automations are switched on. */
  storeListOfOtherPhone(...ids: string[]): void {
    this.#automations = ids.map(createAutomation);
  }
}

export function createAutomation(id: string): Automation {
  return { id, name: id, isEnabled: true, triggers: [], actions: [], conditions: [] };
}

const describeList = (automations: readonly Automation[]): string =>
  automations.map(({ id, isEnabled }) => `${id} ${isEnabled ? 'on' : 'off'}`).join(', ');
