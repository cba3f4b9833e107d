import { isDeepStrictEqual } from 'node:util';
import type { Cloud } from '../cloud.ts';
import type { Account, Automation, DeviceService, Effect } from '../cloudData.ts';
import type { DeviceState } from '../deviceLinks.ts';
import { askDevice, findDevice } from '../devices/registeredDevices.ts';

type Message = Record<string, unknown>;

/** How devices call what an automation names otherwise. Its fade is for this one switching. */
const KEYS: Record<string, string> = {
  working_mode: 'workingmode',
  suction_power: 'suction',
  fade: 'temp_fade',
};

const deviceKey = (key: string): string => KEYS[key] ?? key;

/** The vacuum's working mode on its way home. */
const GO_CHARGE = 9;

/** A lamp keeps the colour and the white that it doesn't show at the moment. */
const SHOWN_IN: Record<string, string> = { color: 'rgb', temperature: 'cct' };

/** Whether a device is in the state that a trigger or a condition names. */
export function isIn({ service }: DeviceService, state: DeviceState): boolean {
  const { sceneId, ...wishes } = service?.state ?? {};
  // Apps say that a vacuum on its way home cleans; it says that it doesn't.
  if (wishes.working_mode === GO_CHARGE) delete wishes.cleaning;
  if (sceneId !== undefined && String(state.active_scene) !== String(sceneId)) return false;
  return Object.entries(wishes).every(
    ([key, wish]) =>
      isDeepStrictEqual(state[deviceKey(key)], wish) && (!SHOWN_IN[key] || state.mode === SHOWN_IN[key]),
  );
}

const SCENE_SLOT = '0';

/** The message by which a device plays an effect, again and again unless it has an end. */
function playEffect({ id, commands, duration }: Effect): Message {
  const isLoop = !duration && commands.split(';').length > 2;
  return {
    type: 'routine',
    action: 'routine_run',
    id: SCENE_SLOT,
    scene: String(id),
    commands: isLoop ? `${commands}l 0;` : commands,
  };
}

/** The messages that bring a device into the state that an action describes. */
function toMessages({ sceneId, option: _, ...state }: Message, effects: Effect[]): Message[] {
  const wishes = Object.entries(state).map(([key, value]) => [deviceKey(key), value]);
  const messages: Message[] = [{ type: 'request', action: 'set', ...Object.fromEntries(wishes) }];
  const effect = effects.find(({ id }) => id === sceneId);
  return effect ? [...messages, playEffect(effect)] : messages;
}

/** Carries out the actions of an automation; a device that cannot be reached is left out. */
export async function runAutomation(
  cloud: Cloud,
  account: Account,
  { actions = [] }: Automation,
): Promise<void> {
  for (const { entityInfo = [], service } of actions) {
    const messages = toMessages(service?.state ?? {}, account.effects);
    const ids = entityInfo.map(({ cloudDeviceId }) => cloudDeviceId);
    const owned = cloud.data.value.devices.filter(
      ({ id, accountId }) => accountId === account.id && ids.includes(id),
    );
    await Promise.all(
      owned.map(async ({ id }) => {
        for (const message of messages) await askDevice(cloud, findDevice(cloud, account, id).line, message);
      }),
    );
  }
}

const deviceTriggers = ({ triggers = [] }: Automation) =>
  triggers.flatMap(({ device }) => (device ? statesOf(device) : []));

const statesOf = ({ entityInfo = [], service }: DeviceService) =>
  entityInfo.map(({ localDeviceId }) => ({ localDeviceId, state: service?.state }));

/** Whether two automations wait for the same device to reach the same state. */
export function hasDuplicateTrigger(automations: Automation[]): boolean {
  const triggers = automations.map(deviceTriggers);
  return triggers.some((own, index) =>
    triggers
      .slice(index + 1)
      .some((others) => others.some((other) => own.some((trigger) => isDeepStrictEqual(trigger, other)))),
  );
}
