import { isDeepStrictEqual } from 'node:util';
import type { Cloud } from '../cloud.ts';
import type { Account, Automation, DeviceService, Effect } from '../cloudData.ts';
import type { DeviceState } from '../deviceLinks.ts';
import { findDevice, sendToDevice } from '../devices/registeredDevices.ts';

type Message = Record<string, unknown>;

/**
 * Maps state fields of automations to the devices' names for them. `fade` becomes `temp_fade`, because an automation
 * must not replace the fade that is set on the lamp.
 */
const KEYS: Record<string, string> = {
  working_mode: 'workingmode',
  suction_power: 'suction',
  fade: 'temp_fade',
};

const deviceKey = (key: string): string => KEYS[key] ?? key;

/** The vacuum's working mode while it returns to the dock. */
const GO_CHARGE = 9;

/**
 * The mode in which a lamp shows each of these fields. A lamp reports both fields, but the one that it isn't showing
 * must not count as its state.
 */
const SHOWN_IN: Record<string, string> = { color: 'rgb', temperature: 'cct' };

/** Whether a device is in the state that a trigger or a condition names. */
export function isInState({ service }: DeviceService, state: DeviceState): boolean {
  const { sceneId, ...expectedState } = service?.state ?? {};
  // Apps describe a returning vacuum as cleaning, but the vacuum itself reports that it isn't.
  if (expectedState.working_mode === GO_CHARGE) delete expectedState.cleaning;
  if (sceneId !== undefined && String(state.active_scene) !== String(sceneId)) return false;
  return Object.entries(expectedState).every(
    ([key, expected]) =>
      isDeepStrictEqual(state[deviceKey(key)], expected) && (!SHOWN_IN[key] || state.mode === SHOWN_IN[key]),
  );
}

const SCENE_SLOT = '0';

/**
 * Returns the message that plays an effect on a device. Effects with several commands are repeated, unless they have a
 * duration.
 */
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

/** Returns the messages that set a device to the state of an action. */
function toMessages({ sceneId, option: _, ...state }: Message, effects: Effect[]): Message[] {
  const fields = Object.entries(state).map(([key, value]) => [deviceKey(key), value]);
  const messages: Message[] = [{ type: 'request', action: 'set', ...Object.fromEntries(fields) }];
  const effect = effects.find(({ id }) => id === sceneId);
  return effect ? [...messages, playEffect(effect)] : messages;
}

/** Skips devices that can't be reached. */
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
        for (const message of messages)
          await sendToDevice(cloud, findDevice(cloud, account, id).linkedDevice, message);
      }),
    );
  }
}

const deviceTriggers = ({ triggers = [] }: Automation) =>
  triggers.flatMap(({ device }) => (device ? statesOf(device) : []));

const statesOf = ({ entityInfo = [], service }: DeviceService) =>
  entityInfo.map(({ localDeviceId }) => ({ localDeviceId, state: service?.state }));

/** Whether two automations are triggered by the same state of the same device. */
export function hasDuplicateTrigger(automations: Automation[]): boolean {
  const triggers = automations.map(deviceTriggers);
  return triggers.some((own, index) =>
    triggers
      .slice(index + 1)
      .some((others) => others.some((other) => own.some((trigger) => isDeepStrictEqual(trigger, other)))),
  );
}
